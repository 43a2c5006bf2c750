/*
 * Lays out the talk under the mascot, from the user's last words down to the bar for the answer.
 * Each part takes its own slice of `face.state`, so a growing caption doesn't draw the cards or
 * the bar again. The user's words, the hint, the pay button and the cards take no room while they
 * have nothing to show, whereas the caption falls back to an invitation. What the user does goes
 * to the handlers of `face`, whose new state then comes back through the same slices.
 */
import { useRef } from 'react'
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { petText } from '@/companion/mascot/activity'
import type { Face } from '@/companion/turn/face/face'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { Pressable } from '@/components/basic/Pressable'
import { ActionCards, hasCards } from '@/components/cards/ActionCards'
import { TalkBar } from '@/components/talk/TalkBar/TalkBar'
import { useStore } from '@/lib/store'
import { DEEP_GREEN, type FaceLook } from './faceLook'

interface Props {
  face: Face
  look: FaceLook
}

/**
 * Serves as the padding of the area and in the count of characters per line, so the two can't
 * drift apart.
 */
const MARGIN = 16
const CAPTION_SIZE = 19
const CAPTION_LINES = 3

/** Below the mascot: what the two say, what it shows, and the bar to answer with. */
export function TalkArea({ face, look }: Props) {
  return (
    <View style={styles.area}>
      <Heard face={face} look={look} />
      <Caption face={face} look={look} />
      <AiGenLabel voice dark={look.dark} style={styles.aiLabel} />
      <VoiceMissHint face={face} look={look} />
      <PayButton face={face} />
      <Cards face={face} />
      <TalkBar
        variant="glass"
        hint="按住，说给豆卷听"
        {...look.bar}
        onPartial={face.onPartial}
        onText={(text) => void face.onTalkText(text)}
        onState={face.onTalkBar}
        style={styles.bar}
      />
    </View>
  )
}

function Heard({ face, look }: Props) {
  const heard = useStore(face.state, (view) => view.heard)
  if (!heard) return null
  return (
    <Pressable accessibilityRole="button" accessibilityHint="点开看前面聊过的话" onPress={face.openLog}>
      <Text numberOfLines={2} style={[styles.heard, { color: look.dark ? look.ink : look.dim }]}>
        你：{heard}
      </Text>
    </Pressable>
  )
}

/**
 * What does not fit into three lines is set smaller, and then scrolls: a hotline's number, or a note that is
 * never spoken, must not be cut off. A caption that grows keeps its newest words in sight.
 */
function Caption({ face, look }: Props) {
  const caption = useStore(face.state, (view) => view.caption)
  // While an answer is being thought out, an empty caption stays blank instead of inviting the
  // user to speak.
  const thinking = useStore(face.state, (view) => view.phase === 'thinking')
  const lines = useRef<ScrollView>(null)
  const measured = useRef('')
  // Counts characters as wide as the font size, as Chinese ones are. A window 390 wide gives 358 /
  // 19, so 18 per line, and a caption of more than 54 characters gets the smaller type. It's an
  // estimate: line breaks aren't counted, but the box scrolls if the text turns out taller.
  const perLine = Math.floor((useWindowDimensions().width - 2 * MARGIN) / CAPTION_SIZE)
  const long = caption.length > CAPTION_LINES * perLine

  // Runs when the size of the content changes. A caption that begins with the one measured before
  // has grown, so the view moves to its end; another one is read from its top, without animation.
  // The check for an empty `measured` is needed because any string starts with an empty one, and
  // the first caption would open at its end.
  function follow() {
    if (measured.current && caption.startsWith(measured.current)) lines.current?.scrollToEnd()
    else lines.current?.scrollTo({ y: 0, animated: false })
    // Growth within a line may not change the size and so leaves an older, shorter text here,
    // which the longer caption still begins with.
    measured.current = caption
  }

  return (
    <ScrollView ref={lines} persistentScrollbar onContentSizeChange={follow} style={styles.captionBox}>
      <Text
        testID="face-caption"
        style={[styles.caption, long && styles.long, { color: look.ink }, !caption && styles.faint]}
      >
        {caption || (thinking ? '' : petText('有事就按着我说'))}
      </Text>
    </ScrollView>
  )
}

function VoiceMissHint({ face, look }: Props) {
  // An empty caption makes this an empty string, so the hint appears only together with a caption.
  const hint = useStore(face.state, (view) => view.caption && view.voiceMissHint)
  if (!hint) return null
  return (
    <Text numberOfLines={1} style={[styles.missHint, styles.faint, { color: look.ink }]}>
      {hint}
    </Text>
  )
}

function PayButton({ face }: { face: Face }) {
  // Selects a boolean rather than the line itself, so a basket line that merely changes its words
  // doesn't draw the button again.
  if (!useStore(face.state, (view) => view.basketLine !== '')) return null
  return (
    <Pressable
      accessibilityRole="button"
      onPress={face.pay}
      style={({ pressed }) => [styles.pay, pressed && styles.pressed]}
    >
      <Text style={styles.payText}>确认买单</Text>
    </Pressable>
  )
}

/**
 * `handled` lets a tap on a card work at once while the keyboard is up; by default the first tap
 * would just close the keyboard.
 */
function Cards({ face }: { face: Face }) {
  const cards = useStore(face.state, (view) => view.cards)
  if (!hasCards(cards)) return null
  return (
    <ScrollView showsVerticalScrollIndicator={false} keyboardShouldPersistTaps="handled" style={styles.cards}>
      <ActionCards actions={cards} onSendText={face.sendText} onNavigate={face.navigateFromAction} />
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  // With the keyboard up there may be no room for all of it: the cards then give way.
  area: { flexShrink: 1, paddingHorizontal: MARGIN, paddingBottom: 10 },
  heard: { marginBottom: 4, fontSize: 14, lineHeight: 20, textAlign: 'center' },
  // Five small lines and a half: the half tells that there is more.
  captionBox: { flexGrow: 0, flexShrink: 0, maxHeight: 115 },
  long: { fontSize: 15, lineHeight: 21 },
  caption: { minHeight: 27, fontSize: CAPTION_SIZE, lineHeight: 27, fontWeight: '600', textAlign: 'center' },
  faint: { opacity: 0.55 },
  aiLabel: { alignSelf: 'center' },
  missHint: { marginTop: 4, fontSize: 13, lineHeight: 18, textAlign: 'center' },
  pay: {
    alignSelf: 'center',
    justifyContent: 'center',
    height: 44,
    marginTop: 10,
    paddingHorizontal: 40,
    borderRadius: 22,
    backgroundColor: DEEP_GREEN,
  },
  payText: { color: '#FFFFFF', fontSize: 16, fontWeight: '700' },
  pressed: { opacity: 0.8 },
  cards: { flexGrow: 0, flexShrink: 1, maxHeight: 230 },
  bar: { marginTop: 12 },
})
