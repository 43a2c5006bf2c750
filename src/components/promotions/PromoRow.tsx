import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import type { Promotion } from '@/api/promotions'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { firstOf, promoKey, promoLine, promoState, promoTitle } from '@/services/promotions/promotion'
import { Envelope } from './Envelope'
import { packet, packetStyles } from './packetStyles'

interface Props {
  promo: Promotion
  index: number
  claimingKey?: string | null
  onClaim: (promo: Promotion) => void
}

const GREY = { backgroundColor: '#E6E4DF', color: '#4A524D' }

const PILLS = {
  claimed: { word: '已领取', backgroundColor: '#DFF0E3', color: '#256B42' },
  expired: { word: '已过期', ...GREY },
  used: { word: '已使用', ...GREY },
}

/** One red packet in the sheet. */
export function PromoRow({ promo, index, claimingKey, onClaim }: Props) {
  const state = promoState(promo)
  const title = promoTitle(promo)
  const expiry = firstOf(promo, 'expires_text', 'expire_text', 'valid_until_text')
  const claiming = claimingKey === promoKey(promo, index)
  const pill = state !== 'unclaimed' && PILLS[state]
  return (
    <View style={[styles.row, packetStyles.paper, (state === 'used' || state === 'expired') && styles.over]}>
      <Envelope width={50} height={64} named />
      <View style={styles.words}>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.line}>{promoLine(promo, '打开领取，领到后放进“我的”。')}</Text>
        {expiry !== '' && <Text style={styles.expiry}>{expiry}</Text>}
      </View>
      {pill ? (
        <View style={[styles.end, styles.pill, { backgroundColor: pill.backgroundColor }]}>
          <Text style={[styles.pillText, { color: pill.color }]}>{pill.word}</Text>
        </View>
      ) : (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`领取${title}`}
          aria-busy={claiming}
          disabled={claiming}
          hitSlop={6}
          onPress={() => onClaim(promo)}
          style={({ pressed }) => [styles.end, styles.claim, (pressed || claiming) && packetStyles.pressed]}
        >
          {claiming ? <ActivityIndicator color="#FFFFFF" /> : <Text style={styles.claimText}>领取</Text>}
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12, borderRadius: radii.lg, borderWidth: 1 },
  over: { opacity: 0.58, borderColor: '#F0E2CC' },
  words: { flex: 1, gap: 2 },
  title: { color: colors.white, fontSize: 16, lineHeight: 22, fontWeight: '700' },
  line: { color: food.softInk, fontSize: 13, lineHeight: 19 },
  expiry: { color: packet.ink, fontSize: 12, lineHeight: 18 },
  // Button and pill are equally wide, so that a claim does not set the words anew.
  end: { alignItems: 'center', justifyContent: 'center', minWidth: 60, paddingHorizontal: 8, borderRadius: 19 },
  claim: { minHeight: 38, backgroundColor: packet.red },
  claimText: { color: '#FFFFFF', fontSize: 15, fontWeight: '700' },
  pill: { minHeight: 28 },
  pillText: { fontSize: 13, fontWeight: '600' },
})
