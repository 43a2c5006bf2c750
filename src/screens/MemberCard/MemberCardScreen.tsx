import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { MainButton } from '@/components/basic/MainButton'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { useAuth } from '@/services/account/auth'
import { identityOf } from '@/services/account/identity'
import type { RouteParams } from '@/services/navigation'
import { PROVIDER_NAMES, type Provider } from '@/services/ordering/payment'
import { Heading, Ledger, Recharges } from './History'
import { actionLabel, moneyText, RECHARGE_AMOUNTS, RECHARGE_PROVIDERS, wayNote, wayOf } from './recharge'
import { useStoredValue } from './useStoredValue'

/** Another member's card is another card: nothing of the one before stays or arrives late. */
export function MemberCardScreen() {
  const user = useAuth((state) => state.user)
  return user ? <MemberCard key={identityOf(user)} /> : <SignIn />
}

function SignIn() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  return (
    <View style={[styles.screen, styles.signIn]}>
      <Text accessibilityRole="header" style={styles.signInTitle}>
        登录后使用会员卡
      </Text>
      <Text style={styles.signInText}>现金储值与草原金分别记账，不会互相转换。</Text>
      <MainButton label="去登录 / 注册" onPress={() => navigation.navigate('Register')} style={styles.signInButton} />
    </View>
  )
}

function MemberCard() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const { bottom } = useSafeAreaInsets()
  const stored = useStoredValue()
  const { summary, loadError } = stored
  return (
    <ScrollView style={styles.screen} contentContainerStyle={[styles.content, { paddingBottom: bottom + 24 }]}>
      <View style={styles.balance}>
        <Text style={styles.balanceLabel}>现金储值余额</Text>
        <Text numberOfLines={1} adjustsFontSizeToFit style={styles.balanceText}>
          {summary ? moneyText(summary.account?.balance_cents) : '¥ --'}
        </Text>
        <Text style={styles.balanceNote}>独立现金账户 · 与草原金完全分账 · 禁止互转</Text>
      </View>
      {summary?.recharge?.enabled ? (
        <Recharge {...stored} />
      ) : (
        <Text style={styles.closed}>线上充值暂未开放，现有余额可在门店消费。</Text>
      )}
      {loadError !== '' && <Text style={styles.error}>加载失败：{loadError}</Text>}
      <Pressable
        accessibilityRole="link"
        onPress={() => navigation.navigate('StoredValueAgreement')}
        style={({ pressed }) => [styles.agreement, pressed && styles.pressed]}
      >
        <View style={styles.words}>
          <Text style={styles.name}>会员储值协议</Text>
          <Text style={styles.note}>查看储值与退款规则</Text>
        </View>
        <Text style={styles.arrow}>›</Text>
      </Pressable>
      <Ledger entries={summary?.ledger ?? []} />
      <Recharges recharges={summary?.recharges ?? []} />
    </ScrollView>
  )
}

function Recharge({ summary, busy, sandboxHeld, startRecharge, finishSandbox }: ReturnType<typeof useStoredValue>) {
  const [amount, setAmount] = useState<number>(10_000)
  const [provider, setProvider] = useState<Provider>('wechat')
  const recharge = summary?.recharge
  return (
    <>
      <Heading text="充值金额" />
      <View style={styles.amounts}>
        {RECHARGE_AMOUNTS.map((cents) => (
          <Pressable
            key={cents}
            accessibilityRole="radio"
            aria-checked={cents === amount}
            onPress={() => setAmount(cents)}
            style={[styles.choice, styles.amount, cents === amount && styles.chosen]}
          >
            <Text style={[styles.name, cents === amount && styles.chosenText]}>{moneyText(cents)}</Text>
          </Pressable>
        ))}
      </View>
      <Heading text="支付方式" />
      {RECHARGE_PROVIDERS.map((key) => (
        <Pressable
          key={key}
          accessibilityRole="radio"
          aria-checked={key === provider}
          onPress={() => setProvider(key)}
          style={[styles.choice, styles.provider, key === provider && styles.chosen]}
        >
          <Text style={[styles.name, key === provider && styles.chosenText]}>{PROVIDER_NAMES[key].name}</Text>
          <Text style={[styles.note, styles.state]}>
            {wayNote(wayOf(recharge, key), recharge?.providers?.[key]?.reason)}
          </Text>
        </Pressable>
      ))}
      <MainButton
        label={actionLabel(wayOf(recharge, provider), provider, amount)}
        busy={busy}
        onPress={() => startRecharge(amount, provider)}
        style={styles.action}
      />
      {sandboxHeld && (
        <Pressable
          accessibilityRole="button"
          onPress={finishSandbox}
          style={({ pressed }) => [styles.sandbox, pressed && styles.pressed]}
        >
          <Text style={styles.sandboxText}>完成沙箱支付（仅演示/测试）</Text>
        </Pressable>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.darkBg },
  signIn: { alignItems: 'center', justifyContent: 'center', gap: 12, padding: 24 },
  signInTitle: { color: colors.white, fontSize: 22, fontWeight: '800', textAlign: 'center' },
  signInText: { color: colors.muted, fontSize: 15, lineHeight: 23, textAlign: 'center' },
  signInButton: { alignSelf: 'stretch', marginTop: 12 },
  content: { gap: 10, padding: 16 },
  balance: { gap: 8, padding: 22, borderRadius: radii.xl, backgroundColor: food.basket },
  balanceLabel: { color: colors.gold, fontSize: 14, fontWeight: '600' },
  balanceText: { color: food.onBasket, fontSize: 38, lineHeight: 48, fontWeight: '800' },
  balanceNote: { color: colors.gold, fontSize: 12, lineHeight: 18 },
  closed: { paddingHorizontal: 4, paddingVertical: 8, color: colors.muted, fontSize: 14, lineHeight: 22 },
  error: { paddingHorizontal: 4, color: colors.danger, fontSize: 14, lineHeight: 21 },
  amounts: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  choice: {
    minHeight: 54,
    paddingHorizontal: 16,
    borderRadius: radii.md,
    borderWidth: 1.5,
    borderColor: colors.panel,
    backgroundColor: colors.panel,
  },
  amount: { flexGrow: 1, flexBasis: '40%', alignItems: 'center', justifyContent: 'center' },
  provider: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  chosen: { borderColor: colors.goldDeep, backgroundColor: food.goldTint },
  name: { color: colors.white, fontSize: 16, fontWeight: '600' },
  chosenText: { color: food.goldInk, fontWeight: '800' },
  note: { color: colors.muted, fontSize: 13, lineHeight: 18 },
  state: { flexShrink: 1, textAlign: 'right' },
  action: { marginTop: 6 },
  sandbox: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 50,
    borderRadius: 25,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: colors.goldDeep,
  },
  sandboxText: { color: food.goldInk, fontSize: 15, fontWeight: '700' },
  pressed: { opacity: 0.85 },
  agreement: {
    flexDirection: 'row',
    alignItems: 'center',
    marginTop: 10,
    padding: 16,
    borderRadius: radii.lg,
    backgroundColor: colors.panel,
  },
  words: { flex: 1, gap: 2 },
  arrow: { color: colors.muted, fontSize: 22 },
})
