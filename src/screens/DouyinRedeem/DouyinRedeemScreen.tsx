import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { MainButton } from '@/components/basic/MainButton'
import { OutcomeText } from '@/components/basic/OutcomeText'
import { Pressable } from '@/components/basic/Pressable'
import { colors, radii } from '@/constants/theme'
import type { RouteParams } from '@/services/navigation'
import type { Redeemed } from './redeem'
import { failedLine, useRedeem } from './useRedeem'

export function DouyinRedeemScreen() {
  const redeem = useRedeem()
  return (
    <KeyboardSafeView safeBottom style={styles.screen}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
        {redeem.result ? <Result {...redeem.result} onAgain={redeem.again} /> : <Form {...redeem} />}
      </ScrollView>
    </KeyboardSafeView>
  )
}

function Form({ code, busy, message, type, go, paste }: ReturnType<typeof useRedeem>) {
  return (
    <>
      <Text accessibilityRole="header" style={styles.title}>
        抖音券在这里兑换
      </Text>
      <Text style={styles.how}>抖音「我的订单」→ 点开这张券 → 复制券码，粘贴到下面</Text>
      <View style={styles.row}>
        <TextInput
          accessibilityLabel="抖音券码"
          value={code}
          onChangeText={type}
          onSubmitEditing={go}
          editable={!busy}
          placeholder="粘贴抖音券码"
          placeholderTextColor={colors.muted}
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="done"
          style={styles.field}
        />
        <Pressable
          accessibilityRole="button"
          disabled={busy}
          onPress={() => void paste()}
          style={({ pressed }) => [styles.paste, pressed && styles.pressed]}
        >
          <Text style={styles.pasteText}>粘贴</Text>
        </Pressable>
      </View>
      <Text style={styles.note}>买的什么套餐就出什么，不用再选。</Text>
      {message !== '' && <OutcomeText style={styles.message}>{message}</OutcomeText>}
      <MainButton label="兑换，马上出餐" busy={busy} onPress={go} />
      <Text style={styles.note}>抖音券只限店里吃。兑换完就是岚禾会员，下次在 App 里点全场 7 折。</Text>
    </>
  )
}

function Result({ orders, failed, onAgain }: Redeemed & { onAgain: () => void }) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const [first] = orders
  const numbers = orders.map(({ pickup_no }) => pickup_no).filter(Boolean)
  return (
    <View style={styles.result}>
      <View style={styles.tick}>
        <Text allowFontScaling={false} style={styles.tickText}>
          ✓
        </Text>
      </View>
      <Text accessibilityRole="header" style={[styles.title, styles.centred]}>
        兑换好了，后厨已经在做
      </Text>
      {numbers.length > 0 && <Text style={styles.numbers}>取餐号 {numbers.join('、')}</Text>}
      {failed > 0 && <Text style={[styles.message, styles.centred]}>{failedLine(failed)}</Text>}
      <View style={styles.ways}>
        <MainButton label="看取餐进度" onPress={() => navigation.navigate('Pickup', { order: { ...first } })} />
        <Pressable
          accessibilityRole="button"
          onPress={onAgain}
          style={({ pressed }) => [styles.quiet, pressed && styles.pressed]}
        >
          <Text style={styles.quietText}>还有券，接着兑换</Text>
        </Pressable>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { backgroundColor: colors.darkBg },
  content: { flexGrow: 1, gap: 14, padding: 20, paddingTop: 28 },
  title: { color: colors.white, fontSize: 24, lineHeight: 32, fontWeight: '800' },
  how: { color: colors.muted, fontSize: 15, lineHeight: 23 },
  row: { flexDirection: 'row', gap: 10, marginTop: 6 },
  field: {
    flex: 1,
    minWidth: 0,
    height: 52,
    paddingHorizontal: 14,
    borderRadius: radii.md,
    color: colors.white,
    backgroundColor: colors.panel,
    fontSize: 17,
  },
  paste: {
    height: 52,
    justifyContent: 'center',
    paddingHorizontal: 18,
    borderRadius: radii.md,
    backgroundColor: colors.gold,
  },
  pasteText: { color: colors.white, fontSize: 16, fontWeight: '700' },
  note: { color: colors.muted, fontSize: 13, lineHeight: 20 },
  message: { color: colors.danger, fontSize: 15, lineHeight: 22, fontWeight: '600' },
  pressed: { opacity: 0.85 },
  result: { flex: 1, justifyContent: 'center', gap: 14, paddingBottom: 40 },
  centred: { textAlign: 'center' },
  tick: {
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    width: 84,
    height: 84,
    borderRadius: 42,
    backgroundColor: colors.success,
  },
  tickText: { color: colors.panel, fontSize: 46, lineHeight: 56, fontWeight: '800' },
  numbers: { color: colors.white, fontSize: 22, lineHeight: 30, fontWeight: '700', textAlign: 'center' },
  ways: { gap: 6, marginTop: 14 },
  quiet: { alignItems: 'center', justifyContent: 'center', minHeight: 48 },
  quietText: { color: colors.muted, fontSize: 15, fontWeight: '600' },
})
