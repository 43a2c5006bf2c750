import { StyleSheet, Text, View } from 'react-native'
import type { MemberPerks } from '@/api/menu'
import { CardButton } from '@/components/basic/DimmedCard'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors, dark, led, radii } from '@/constants/theme'
import { yuanOfCents } from '@/lib/money'
import { numberOf, textOf } from '@/lib/shape'
import type { User } from '@/services/account/auth'
import { joinPitch, perkLines } from '@/services/ordering/pricing'

interface MemberProps {
  user: User
  perks: MemberPerks | null
  balance: number | null
  onBalance(): void
}

export function MemberCard({ user, perks, balance, onBalance }: MemberProps) {
  const rate = numberOf(user.member_discount_rate)
  return (
    <View style={styles.card}>
      <Text style={styles.name}>
        {textOf(user.name) || '岚禾会员'} <Text style={styles.phone}>{textOf(user.phone)}</Text>
      </Text>
      <View style={styles.figures}>
        <Figure value={String(numberOf(user.points) ?? 0)} label="积分 · 1 积分抵 1 元" lit />
        {/* Not `zheText`: this figure keeps its decimal, as in "9.0折". */}
        <Figure value={rate ? `${(rate * 10).toFixed(1)}折` : '会员价'} label="全场折扣" />
        <Figure value="每周" label="红包可领取" />
      </View>
      <View style={styles.hints}>
        {[...perkLines(perks ?? user.opening), '积分下单时直接抵钱，不能充值、提现'].map((hint) => (
          <Text key={hint} style={styles.hint}>
            {hint}
          </Text>
        ))}
      </View>
      {balance !== null && balance > 0 && (
        <Pressable
          accessibilityRole="button"
          onPress={onBalance}
          style={({ pressed }) => [styles.strip, pressed && styles.pressed]}
        >
          <View style={styles.words}>
            <Text style={styles.stripName}>现金储值余额</Text>
            <Text style={styles.label}>和积分分开算 · 不能互转</Text>
          </View>
          <Text style={styles.balance}>{`¥ ${yuanOfCents(balance)}\u3000›`}</Text>
        </Pressable>
      )}
    </View>
  )
}

function Figure({ value, label, lit = false }: { value: string; label: string; lit?: boolean }) {
  return (
    <View style={styles.figure}>
      <Text style={[styles.value, lit && styles.lit]}>{value}</Text>
      <Text style={styles.label}>{label}</Text>
    </View>
  )
}

export function GuestCard({ perks, onRegister }: { perks: MemberPerks | null; onRegister(): void }) {
  return (
    <View style={styles.card}>
      <Text style={styles.name}>还没注册</Text>
      <Text style={[styles.hint, styles.pitch]}>
        注册即会员：{joinPitch(perks) ?? '享会员价'}；首页每周有红包可亲手领取
      </Text>
      <CardButton label="手机号一分钟注册 →" onPress={onRegister} />
    </View>
  )
}

export function CouponCard({ name, used }: { name: string; used: boolean }) {
  return (
    <View style={[styles.coupon, used && styles.used]}>
      <Text style={styles.fries}>🍟</Text>
      <View style={styles.words}>
        <Text style={styles.couponName}>{name}</Text>
        <Text style={styles.couponNote}>
          {used ? '这周的用过了，下周一刷新' : '本周可用 · 点餐时说"用一元薯条"，岚禾帮你放购物车'}
        </Text>
      </View>
      <Text style={[styles.state, used && styles.stateUsed]}>{used ? '已用' : '可用'}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 14, padding: 20, borderRadius: radii.xl, backgroundColor: food.basket },
  name: { color: food.onBasket, fontSize: 20, lineHeight: 28, fontWeight: '800' },
  phone: { color: dark.muted, fontSize: 14, fontWeight: '400' },
  figures: { flexDirection: 'row', justifyContent: 'space-between', gap: 8 },
  figure: { flexShrink: 1, alignItems: 'center', gap: 2 },
  value: { color: colors.gold, fontSize: 24, lineHeight: 32, fontWeight: '800' },
  lit: { color: led.amber, ...led.glow },
  label: { color: dark.muted, fontSize: 12, lineHeight: 18 },
  hints: { gap: 4 },
  hint: { color: colors.gold, fontSize: 12, lineHeight: 18 },
  // As high as with the opening offer, which arrives later: the button must not move under a finger.
  pitch: { minHeight: 66, fontSize: 14, lineHeight: 22 },
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    padding: 12,
    borderRadius: radii.md,
    backgroundColor: dark.darkBg,
  },
  pressed: { opacity: 0.85 },
  words: { flex: 1, gap: 2 },
  stripName: { color: food.onBasket, fontSize: 14, fontWeight: '700' },
  balance: { color: colors.gold, fontSize: 16, fontWeight: '800' },
  coupon: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 16,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: colors.gold,
    backgroundColor: food.goldTint,
  },
  used: { opacity: 0.55 },
  fries: { fontSize: 28 },
  couponName: { color: colors.white, fontSize: 16, fontWeight: '700' },
  couponNote: { color: food.softInk, fontSize: 12, lineHeight: 18 },
  state: { color: food.goldInk, fontSize: 15, fontWeight: '800' },
  stateUsed: { color: colors.muted },
})
