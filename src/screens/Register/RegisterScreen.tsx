import type { NavigationProp } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { Image, ScrollView, StyleSheet, Text, TextInput, useWindowDimensions, View } from 'react-native'
import { registerUser, sendCode } from '@/api/account'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { Pressable } from '@/components/basic/Pressable'
import { useKeyboardUp } from '@/components/basic/useKeyboardUp'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { appStates } from '@/platform/appStates'
import { auth } from '@/services/account/auth'
import { createHoldToTalk, type HoldToTalk } from '@/services/listening/holdToTalk'
import type { RouteParams } from '@/services/navigation'
import { sayLine } from '@/services/speaking/sayLine'
import { speech } from '@/services/speaking/speech'
import hero from '../../../assets/doujuan/hero.webp'
import { createRegisterFlow, type RegisterFlow } from './registerFlow'

const MIC_REASON = '念一遍手机号，豆卷要用麦克风听你说。'
const VOICE = 'register'

interface Props {
  navigation: NavigationProp<RouteParams>
}

export function RegisterScreen({ navigation }: Props) {
  const [{ flow, hold }] = useState(() => {
    const hold = createHoldToTalk(MIC_REASON)
    const flow = createRegisterFlow({
      sendCode,
      registerUser,
      loginDone: auth.loginDone,
      hold,
      speak: (text) => void sayLine(text, { owner: VOICE }),
      leave: () => {
        if (navigation.isFocused() && navigation.canGoBack()) navigation.goBack()
      },
    })
    return { flow, hold }
  })
  const { lines, step } = useStore(flow)
  const list = useRef<ScrollView>(null)
  const typing = useKeyboardUp()
  const showLast = () => list.current?.scrollToEnd({ animated: true })

  useEffect(() => {
    // A phone call takes the app away from under the finger.
    const stop = appStates.onChange((state) => state === 'background' && flow.cut())
    return () => {
      stop()
      flow.close()
      speech.stop(VOICE)
    }
  }, [flow])

  return (
    <KeyboardSafeView safeBottom style={styles.ground}>
      {!typing && (
        <View style={styles.header}>
          <Image source={hero} style={styles.hero} resizeMode="contain" accessibilityIgnoresInvertColors />
          <View style={styles.headings}>
            <Text maxFontSizeMultiplier={1.5} style={styles.title}>
              岚禾 · 帮你办会员
            </Text>
            <Text maxFontSizeMultiplier={1.5} style={styles.hint}>
              念一遍手机号就行 · 内容由 AI 提示引导
            </Text>
          </View>
        </View>
      )}
      <ScrollView
        ref={list}
        style={styles.lines}
        contentContainerStyle={styles.linesContent}
        keyboardShouldPersistTaps="handled"
        onContentSizeChange={showLast}
        // The keyboard comes up just when the latest line says what to type.
        onLayout={showLast}
      >
        {lines.map(({ id, from, text }) => (
          <View key={id} style={[styles.bubble, from === 'me' ? styles.mine : styles.theirs]}>
            <Text style={styles.bubbleText}>{text}</Text>
          </View>
        ))}
      </ScrollView>
      {step === 'code' && <CodePanel flow={flow} />}
      <InputBar flow={flow} hold={hold} />
    </KeyboardSafeView>
  )
}

/** What the code step asks for besides the code itself. Where the keyboard leaves too little room, this gives way. */
function CodePanel({ flow }: { flow: RegisterFlow }) {
  const { busy, countdown, referrer } = useStore(flow)
  const waits = countdown > 0
  return (
    <ScrollView keyboardShouldPersistTaps="handled" style={styles.panel} contentContainerStyle={styles.panelContent}>
      <View style={styles.row}>
        <Text style={styles.hint}>短信验证码 5 分钟内有效</Text>
        <Pressable
          accessibilityRole="button"
          style={styles.resend}
          disabled={waits || busy}
          onPress={() => void flow.resendCode()}
        >
          <Text style={[styles.link, waits && styles.linkOff]}>
            {waits ? `${countdown} 秒后可重发` : '重新发送验证码'}
          </Text>
        </Pressable>
      </View>
      <View style={styles.row}>
        <Text style={styles.label}>推荐人手机号</Text>
        <TextInput
          accessibilityLabel="推荐人手机号"
          style={[styles.field, styles.referrer]}
          value={referrer}
          onChangeText={flow.typeReferrer}
          placeholder="朋友推荐的就填他的手机号（选填）"
          placeholderTextColor={colors.muted}
          keyboardType="number-pad"
          maxFontSizeMultiplier={1.7}
          editable={!busy}
        />
      </View>
      <Pressable
        accessibilityRole="button"
        disabled={busy}
        onPress={() => void flow.confirmRegister()}
        style={({ pressed }) => [styles.confirm, (pressed || busy) && styles.faded]}
      >
        <Text style={styles.confirmText}>{busy ? '验证中…' : '✓ 验证并登录'}</Text>
      </Pressable>
    </ScrollView>
  )
}

function InputBar({ flow, hold }: { flow: RegisterFlow; hold: HoldToTalk }) {
  const { busy, mode, step, text } = useStore(flow)
  const recording = useStore(hold) === 'recording'
  // Eleven digits at the usual size fill the field of the narrowest phone.
  const largest = { maxFontSizeMultiplier: Math.max(1, (useWindowDimensions().width - 160) / 160) }

  if (step === 'phone' && mode === 'voice') {
    return (
      <View style={styles.bar}>
        <SideButton label="打字输入" sign="⌨" onPress={() => flow.setMode('keyboard')} />
        {/* Only lifting the finger ends the press, wherever it has slid to. */}
        <View
          accessible
          accessibilityRole="button"
          aria-disabled={busy}
          onStartShouldSetResponderCapture={() => !busy}
          onResponderTerminationRequest={() => false}
          onResponderGrant={() => void flow.press()}
          onResponderRelease={() => void flow.release()}
          onResponderTerminate={flow.cut}
          style={[styles.talk, recording && styles.talking, busy && styles.faded]}
        >
          <Text style={styles.talkText}>{busy ? '岚禾在听…' : recording ? '松开 结束' : '按住 说话'}</Text>
        </View>
      </View>
    )
  }

  const code = step === 'code'
  return (
    <View style={styles.bar}>
      {code ? (
        <SideButton label="换个手机号" sign="↩" onPress={flow.changePhone} disabled={busy} />
      ) : (
        <SideButton label="按住说话" sign="🎙" onPress={() => flow.setMode('voice')} />
      )}
      <TextInput
        {...largest}
        key={step}
        accessibilityLabel={code ? '短信验证码' : '手机号'}
        style={[styles.field, styles.typed]}
        value={text}
        onChangeText={flow.type}
        onSubmitEditing={() => void flow.submitTyped()}
        submitBehavior="submit"
        placeholder={code ? '6 位短信验证码…' : '11 位手机号…'}
        placeholderTextColor={colors.muted}
        keyboardType="number-pad"
        autoComplete={code ? 'one-time-code' : 'tel'}
        // Not for the code: a pasted 验证码：123456 would lose its digits before they are looked for.
        maxLength={code ? undefined : 20}
        returnKeyType="send"
        editable={!busy}
        autoFocus={code}
      />
      <Pressable
        accessibilityRole="button"
        disabled={busy}
        onPress={() => void flow.submitTyped()}
        style={({ pressed }) => [styles.send, (pressed || busy) && styles.faded]}
      >
        <Text {...largest} style={styles.sendText}>
          {code ? '确认' : '发送'}
        </Text>
      </Pressable>
    </View>
  )
}

interface SideButtonProps {
  label: string
  sign: string
  onPress: () => void
  disabled?: boolean
}

function SideButton({ label, sign, onPress, disabled = false }: SideButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.side, pressed && styles.faded]}
    >
      <Text allowFontScaling={false} style={styles.sideSign}>
        {sign}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  ground: { backgroundColor: colors.darkBg },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 20,
    paddingVertical: 12,
    backgroundColor: colors.panel,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.line,
  },
  hero: { width: 64, height: 92 },
  headings: { flex: 1, gap: 4 },
  title: { color: colors.white, fontSize: 20, fontWeight: '800' },
  hint: { color: colors.muted, fontSize: 13, lineHeight: 19 },
  lines: { flex: 1 },
  linesContent: { flexGrow: 1, padding: 16, gap: 12 },
  bubble: { maxWidth: '84%', paddingHorizontal: 14, paddingVertical: 10, borderRadius: radii.lg },
  theirs: { alignSelf: 'flex-start', backgroundColor: colors.panel, borderTopLeftRadius: 4 },
  mine: { alignSelf: 'flex-end', backgroundColor: colors.gold, borderTopRightRadius: 4 },
  bubbleText: { color: colors.white, fontSize: 16, lineHeight: 24 },
  panel: {
    flexGrow: 0,
    backgroundColor: colors.panel,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.line,
  },
  panelContent: { gap: 10, paddingHorizontal: 16, paddingTop: 12, paddingBottom: 4 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  label: { color: colors.white, fontSize: 13 },
  resend: { margin: -6, padding: 6 },
  link: { color: colors.white, fontSize: 14, fontWeight: '600', paddingVertical: 4 },
  linkOff: { color: colors.muted, fontWeight: '400' },
  field: {
    flex: 1,
    minWidth: 0,
    color: colors.white,
    backgroundColor: colors.panelSoft,
    borderRadius: radii.md,
    paddingHorizontal: 12,
  },
  // Wide enough for eleven digits: with large type it goes below its label.
  referrer: { minWidth: 170, height: 42, fontSize: 13, paddingHorizontal: 10 },
  typed: { height: 50, fontSize: 18 },
  confirm: {
    minHeight: 50,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: colors.gold,
  },
  confirmText: { color: colors.white, fontSize: 17, fontWeight: '800' },
  faded: { opacity: 0.6 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 16,
    paddingVertical: 12,
    backgroundColor: colors.panel,
  },
  side: {
    width: 50,
    height: 50,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 25,
    backgroundColor: colors.panelSoft,
  },
  sideSign: { color: colors.white, fontSize: 22 },
  talk: {
    flex: 1,
    height: 54,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 27,
    backgroundColor: colors.gold,
    cursor: 'pointer',
    userSelect: 'none',
  },
  talking: { backgroundColor: colors.goldDeep, transform: [{ scale: 0.98 }] },
  talkText: { color: colors.white, fontSize: 18, fontWeight: '800', userSelect: 'none' },
  send: {
    height: 50,
    paddingHorizontal: 18,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: colors.gold,
  },
  sendText: { color: colors.white, fontSize: 16, fontWeight: '700' },
})
