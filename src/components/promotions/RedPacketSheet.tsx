import { ActivityIndicator, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import type { Promotion } from '@/api/promotions'
import { BottomSheet } from '@/components/basic/BottomSheet'
import { Icon } from '@/components/basic/Icon'
import { MainButton } from '@/components/basic/MainButton'
import { OutcomeText } from '@/components/basic/OutcomeText'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors } from '@/constants/theme'
import { promoKey, promoState, promotionItems } from '@/services/promotions/promotion'
import { PromoRow } from './PromoRow'
import { packet, packetStyles } from './packetStyles'

interface Props {
  visible: boolean
  promos?: Promotion[]
  loading?: boolean
  /** The `promoKey` of the packet that is being claimed. */
  claimingKey?: string | null
  error?: string
  onClose: () => void
  onClaim: (promo: Promotion) => void
  onOpenWallet: () => void
}

/** Shows red packets and reports taps; the list and the claim are its owner's. */
export function RedPacketSheet({ visible, loading = false, error = '', claimingKey, onClose, ...props }: Props) {
  const { height } = useWindowDimensions()
  const promos = promotionItems({ items: props.promos })
  // Two weeks' packets of one campaign have the same `promoKey`.
  const rows = promos.map((promo, index) => ({ promo, index, key: `${index}:${promoKey(promo, index)}` }))

  return (
    <BottomSheet
      label="红包"
      closeLabel="关闭红包"
      visible={visible}
      onClose={onClose}
      style={{ minHeight: 360, maxHeight: height * 0.78 }}
    >
      <View style={styles.head}>
        <View>
          <Text style={[packetStyles.eyebrow, styles.eyebrow]}>岚禾给你的心意</Text>
          <Text accessibilityRole="header" style={styles.title}>
            红包
          </Text>
        </View>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="关闭红包"
          hitSlop={8}
          onPress={onClose}
          style={({ pressed }) => [styles.close, pressed && packetStyles.pressed]}
        >
          <Icon name="close" size={20} color={food.softInk} />
        </Pressable>
      </View>
      <Text style={styles.rule}>红包不会自动到账。喜欢哪个就亲手领，领完会放进“我的”。</Text>

      {rows.length ? (
        <>
          {/* Above the list, where it is seen however far that is scrolled. */}
          {error !== '' && <ErrorLine error={error} />}
          <ScrollView contentContainerStyle={styles.list}>
            {rows.map(({ key, promo, index }) => (
              <PromoRow key={key} promo={promo} index={index} claimingKey={claimingKey} onClaim={props.onClaim} />
            ))}
          </ScrollView>
        </>
      ) : (
        <View style={styles.middle}>
          <NoPackets loading={loading} error={error} />
        </View>
      )}

      {promos.some((promo) => promoState(promo) === 'claimed') && (
        <MainButton label="去“我的”看已领取红包 ›" onPress={props.onOpenWallet} style={styles.wallet} />
      )}
    </BottomSheet>
  )
}

const ErrorLine = ({ error }: { error: string }) => (
  <OutcomeText accessibilityRole="alert" aria-live="assertive" style={styles.error}>
    {error}
  </OutcomeText>
)

function NoPackets({ loading, error }: { loading: boolean; error: string }) {
  if (loading) {
    return (
      <>
        <ActivityIndicator color={packet.red} />
        <Text style={styles.quiet}>正在看看有什么红包…</Text>
      </>
    )
  }
  if (error) return <ErrorLine error={error} />
  return (
    <>
      <Text aria-hidden style={styles.emoji}>
        🧧
      </Text>
      <Text style={styles.nothing}>现在还没有新红包</Text>
      <Text style={styles.quiet}>有新的，岚禾会放在这里等你亲手领。</Text>
    </>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  eyebrow: { fontSize: 12 },
  title: { color: colors.white, fontSize: 26, lineHeight: 36, fontWeight: '800' },
  close: { padding: 8, borderRadius: 18, backgroundColor: colors.panelSoft },
  // So wide that the line breaks at its comma.
  rule: { maxWidth: 240, marginTop: 4, marginBottom: 14, color: food.softInk, fontSize: 13, lineHeight: 20 },
  list: { gap: 10 },
  middle: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 8, paddingBottom: 16 },
  emoji: { fontSize: 44, lineHeight: 56 },
  nothing: { color: colors.white, fontSize: 16, fontWeight: '700' },
  quiet: { color: food.softInk, fontSize: 13, lineHeight: 20, textAlign: 'center' },
  error: {
    marginBottom: 12,
    color: colors.danger,
    fontSize: 16,
    lineHeight: 23,
    fontWeight: '700',
    textAlign: 'center',
  },
  wallet: { minHeight: 50, marginTop: 12 },
})
