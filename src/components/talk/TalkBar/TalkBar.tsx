import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { ScrollView, type StyleProp, StyleSheet, Text, type TextInput, View, type ViewStyle } from 'react-native'
import type { TalkBarState } from '@/companion/turn/talkStates'
import { Icon, type IconName } from '@/components/basic/Icon'
import { OutcomeText } from '@/components/basic/OutcomeText'
import { Pressable } from '@/components/basic/Pressable'
import { NIGHT, PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'
import { createStore, useStore } from '@/lib/store'
import { useDrawn } from '@/lib/useDrawn'
import { useTimers } from '@/lib/useTimers'
import { appStates } from '@/platform/appStates'
import { haptics } from '@/platform/haptics'
import { keyboards } from '@/platform/keyboards'
import { storage } from '@/platform/storage'
import { speech } from '@/services/speaking/speech'
import { BAR_STYLES, NIGHT_KEY, type TalkVariant } from './barStyles'
import { liftOver, modeFrom, type TalkMode } from './rules'
import { TalkButton } from './TalkButton'
import { TypingField } from './TypingField'
import { createTalkVoice } from './voice'

interface TalkChip {
  label: string
  icon?: IconName
  onPress: () => void
}

interface TalkBarProps {
  /**
   * `voice` tells speech from typing; a tapped suggestion comes without it. If it resolves to false, nobody has heard the
   * words, and typed ones come back into the field.
   */
  onText?: (text: string, how?: { voice: boolean }) => unknown
  /** Loudness of the speech, 0 to 1, while recording; 0 when it ends. */
  onLevel?: (level: number) => void
  onState?: (state: TalkBarState) => void
  /** The words so far, while the user still speaks. */
  onPartial?: (text: string) => void
  hint?: string
  /** In place of `hint`. */
  label?: string
  placeholder?: string
  autoFocusTyping?: boolean
  defaultMode?: TalkMode
  /** Storage key under which the chosen mode is kept. */
  rememberMode?: string
  showKeyboard?: boolean
  /** Takes over the mode button; the bar then keeps its mode. */
  onKeyboard?: () => void
  suggestions?: string[]
  onSuggest?: (text: string) => void
  chips?: TalkChip[]
  variant?: TalkVariant
  radius?: number
  accent?: string
  night?: boolean
  style?: StyleProp<ViewStyle>
}

/** Speak to the companion, or type. */
export function TalkBar(props: TalkBarProps) {
  const {
    hint = '按住说话',
    label = hint,
    placeholder = '打字也行',
    autoFocusTyping = false,
    defaultMode = 'talk',
    rememberMode,
    showKeyboard = true,
    onKeyboard,
    suggestions = [],
    onSuggest,
    chips = [],
    variant = 'dark',
    radius,
    accent,
    night = false,
    style,
  } = props
  const latest = useRef(props)
  useLayoutEffect(() => {
    latest.current = props
  })

  const [voice] = useState(() =>
    createTalkVoice({
      onText: (text) => latest.current.onText?.(text, { voice: true }),
      onLevel: (level) => latest.current.onLevel?.(level),
      onPartial: (text) => latest.current.onPartial?.(text),
    }),
  )
  const { state, error } = useStore(voice)
  const drawn = useDrawn()
  useEffect(() => (drawn ? voice.open() : undefined), [drawn, voice])
  useFocusEffect(
    useCallback(() => {
      if (!drawn) return
      voice.focus()
      return voice.blur
    }, [drawn, voice]),
  )
  // A phone call or the home button takes the app away from under the finger.
  useEffect(() => appStates.onChange((next) => next === 'background' && voice.cut()), [voice])
  useEffect(() => latest.current.onState?.(state), [state])

  const [mode, setMode] = useState<TalkMode>(autoFocusTyping ? 'type' : defaultMode)
  const [wantsFocus, setWantsFocus] = useState(autoFocusTyping)
  // In a store: a busy phone draws the last word later than it is sent.
  const [typed] = useState(() => createStore(''))
  const typedText = useStore(typed)
  const { bar, field, lift, settle } = useKeyboardLift()

  useEffect(() => {
    if (!rememberMode) return
    let gone = false
    storage.get(rememberMode).then(
      (stored) => {
        const remembered = modeFrom(stored)
        if (remembered && !gone) setMode(remembered)
      },
      () => {},
    )
    return () => {
      gone = true
    }
  }, [rememberMode])

  function switchTo(next: TalkMode) {
    if (next === mode) return
    if (next === 'type') setWantsFocus(true)
    setMode(next)
    if (rememberMode) storage.set(rememberMode, next).catch(() => {})
  }

  function press() {
    speech.stop()
    haptics.tap('light')
    voice.down()
  }

  async function send() {
    const text = typed.getSnapshot().trim()
    if (!text) return
    typed.set('')
    const heard = await latest.current.onText?.(text, { voice: false })
    if (heard === false) typed.update((typedMeanwhile) => typedMeanwhile || text)
  }

  function suggest(text: string) {
    switchTo('talk')
    if (onSuggest) onSuggest(text)
    else latest.current.onText?.(text)
  }

  const barStyle = BAR_STYLES[variant]
  const paper = night ? NIGHT : PAPER

  return (
    <View ref={bar} style={[styles.bar, { transform: [{ translateY: -lift }] }, style]}>
      {error !== '' && <OutcomeText style={styles.error}>{error}</OutcomeText>}
      {chips.length > 0 && (
        <Row>
          {chips.map((chip) => (
            <Pressable
              key={chip.label}
              accessibilityRole="button"
              accessibilityLabel={chip.label}
              style={({ pressed }) => [
                styles.pill,
                { backgroundColor: paper.bgSoft, borderColor: paper.line },
                pressed && styles.pressed,
              ]}
              onPress={chip.onPress}
            >
              {chip.icon && <Icon name={chip.icon} size={15} color={paper.inkSoft} />}
              <Text style={[styles.pillText, { color: paper.ink }]}>{chip.label}</Text>
            </Pressable>
          ))}
        </Row>
      )}
      {mode === 'type' && suggestions.length > 0 && (
        <Row>
          {suggestions.map((text) => (
            <Pressable
              key={text}
              accessibilityRole="button"
              accessibilityLabel={`跟豆卷说：${text}`}
              style={({ pressed }) => [styles.pill, styles.suggestion, pressed && styles.pressed]}
              onPress={() => suggest(text)}
            >
              <Text style={[styles.pillText, { color: PAPER.ink }]}>{text}</Text>
            </Pressable>
          ))}
        </Row>
      )}
      <View style={[styles.row, barStyle.reversed && styles.reversed]}>
        {mode === 'talk' ? (
          <TalkButton
            state={state}
            variant={variant}
            idleLabel={label}
            radius={radius}
            accent={accent}
            onDown={press}
            onUp={voice.up}
            onCut={voice.cut}
          />
        ) : (
          <TypingField
            field={field}
            text={typedText}
            placeholder={placeholder}
            autoFocus={wantsFocus}
            night={night}
            onChange={typed.set}
            onSend={send}
            // The keyboard stays when another field is touched.
            onFocusMoved={settle}
          />
        )}
        {showKeyboard && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={mode === 'talk' ? '打字' : '说话'}
            hitSlop={barStyle.modeSlop}
            style={({ pressed }) => [styles.mode, barStyle.mode, night && styles.nightMode, pressed && styles.pressed]}
            onPress={onKeyboard ?? (() => switchTo(mode === 'talk' ? 'type' : 'talk'))}
          >
            <Icon
              name={mode === 'talk' ? 'keyboard-outline' : 'microphone-outline'}
              size={22}
              color={barStyle.modeInk}
            />
          </Pressable>
        )}
      </View>
    </View>
  )
}

function Row({ children }: { children: React.ReactNode }) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.scroll}
      contentContainerStyle={styles.pills}
    >
      {children}
    </ScrollView>
  )
}

/**
 * Keeps the bar just above the keyboard while its field is typed in, wherever on the screen it stands. A screen may
 * make room for the keyboard too: the bar looks where it stands after that, and once more for a slow phone.
 */
const MEASURE_AFTER_MS = [50, 300]

function useKeyboardLift() {
  const bar = useRef<View>(null)
  const field = useRef<TextInput>(null)
  const keyboardTop = useRef<number | null>(null)
  const [lift, setLift] = useState(0)
  const { after, clear } = useTimers()

  const settle = useCallback(() => {
    const measure = () => {
      const top = keyboardTop.current
      if (top === null || !field.current?.isFocused()) return setLift(0)
      bar.current?.measureInWindow((_x, y, _width, height) => {
        setLift((now) => liftOver({ top: y, height, lift: now }, top))
      })
    }
    clear()
    for (const ms of MEASURE_AFTER_MS) after(ms, measure)
  }, [after, clear])

  useEffect(() => {
    const stopShown = keyboards.onShown((top) => {
      keyboardTop.current = top
      settle()
    })
    const stopHidden = keyboards.onHidden(() => {
      keyboardTop.current = null
      clear()
      setLift(0)
    })
    return () => {
      stopShown()
      stopHidden()
    }
  }, [settle, clear])
  return { bar, field, lift, settle }
}

const styles = StyleSheet.create({
  bar: { gap: 8 },
  scroll: { flexGrow: 0 },
  pills: { gap: 8, paddingRight: 4 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    minHeight: 38,
    paddingHorizontal: 14,
    borderRadius: 19,
    borderWidth: 1,
  },
  suggestion: { backgroundColor: PAPER.bg, borderColor: PAPER.line },
  pillText: { fontSize: 14 },
  pressed: { opacity: 0.6 },
  error: { color: colors.danger, fontSize: 14, lineHeight: 20, textAlign: 'center' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  reversed: { flexDirection: 'row-reverse' },
  mode: { alignItems: 'center', justifyContent: 'center' },
  nightMode: { backgroundColor: NIGHT_KEY },
})
