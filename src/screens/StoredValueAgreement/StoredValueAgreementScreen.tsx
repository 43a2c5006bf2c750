/*
 * Shows a fixed heading and a notice that sends customers to the shop for stored value; it reads
 * no params, loads nothing and offers no action.
 */
import { ScrollView, StyleSheet, Text } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { colors } from '@/constants/theme'

/** Stands in for the agreement until stored value can be bought in the app. */
export function StoredValueAgreementScreen() {
  // The inset is added to the page's usual 24, so the end of the notice can be scrolled clear of
  // the system's bar at the bottom.
  const { bottom } = useSafeAreaInsets()
  return (
    <ScrollView style={styles.ground} contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}>
      <Text accessibilityRole="header" style={styles.heading}>
        岚禾会员储值
      </Text>
      <Text style={styles.notice}>
        线上储值暂未开通，现在请到门店办理。线上储值开通时，会在这里公布正式的会员储值协议（发卡主体、充值限额、退款规则），开通前不会从你这里收任何储值款。
      </Text>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  ground: { flex: 1, backgroundColor: colors.darkBg },
  page: { padding: 24, gap: 14 },
  heading: { color: colors.white, fontSize: 26, fontWeight: '800' },
  notice: { color: '#755A2E', fontSize: 14, lineHeight: 24 },
})
