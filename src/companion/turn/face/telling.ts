import type { ActionEnvelope } from '@/api/companion'
import { isOvertaken } from '@/companion/alarms/messageNumbers'
import { isWithdrawn } from '@/companion/butler/butlerBook'
import { petText } from '@/companion/mascot/activity'
import { addFaceLog } from '@/companion/mascot/faceLog'
import type { FaceName } from '@/companion/mascot/stageFace'
import { mayAskToPay } from '@/companion/safety/askToPay'
import { dangerOf } from '@/companion/safety/safetyState'
import { fixedLine, type WrittenOut } from '@/lib/fixedLine'
import { identityNow } from '@/services/account/auth'
import type { FaceState } from './faceState'
import type { Talk, Turn } from './scene'
import type { Voice } from './voice'

const ASIDE_AFTER_MS = 300
/** In an answer of the server's, too. */
const TELLS_WHOM_TO_CALL = /打 ?1(?:[12]0|19)|12356/

/** A line as it is to be shown, with the user's form of address in it. */
interface Told {
  shown: string
  /** Given when `shown` must not leave the phone: speech is made on the server. */
  spoken?: string
  cards?: ActionEnvelope[]
  /** What stays readable below it, and is neither spoken nor logged. */
  below?: string
  /** It can be read before its sound begins. */
  atOnce?: boolean
  /** The user's words that it answers. */
  heard?: string
}

export type Telling = ReturnType<typeof createTelling>

/** The ways in which the phone gives an answer of its own: logged, shown and spoken, and then it waits again. */
export function createTelling(state: FaceState, voice: Voice, talk: Talk) {
  /**
   * Whom to call stays on the screen until the user's next words are answered. 豆卷 then says nothing by itself, and a
   * touch only moves it.
   */
  const keepsText = () => dangerOf(identityNow()) !== null || TELLS_WHOM_TO_CALL.test(state.getSnapshot().caption)
  /** The last answer of the safety gate, and the number of its turn. */
  let warning = { number: 0, shown: '' }
  /** 停 was said in this turn: what came of older ones is no longer told. */
  let stoppedAt = 0

  /** The last line that was only shown: 网络打了个盹，再说一遍。 Nobody has heard it, so no older answer takes its place. */
  let unspoken = ''

  /** Only the answer to newer words takes the place of a warning on the screen. */
  const standsAbove = ({ number }: Turn) =>
    number < warning.number && state.getSnapshot().caption.startsWith(warning.shown)

  // A touch may cut a warning's sound off before it begins, and the text would never show.
  function sayLocal(
    { shown, spoken = shown, below = '', cards = [], atOnce = below !== '' || keepsText(), heard }: Told,
    face: FaceName = 'happy',
  ) {
    if (shown) talk.lastLine = shown
    void addFaceLog('dj', shown)
    if (!state.getSnapshot().active) {
      // Whoever left right behind 明早七点叫我 finds on return that nothing will ring.
      if (face === 'think') state.change({ caption: shown })
      return
    }
    const caption = shown + below
    state.change({ cards, caption: atOnce ? caption : '' })
    // While the bar is held, the words that are being said show there. What stays below answers those that show already.
    if (heard && !below && state.phase() !== 'hearing') state.change({ heard })
    const pose = { phase: 'speaking', face } as const
    const line = { text: spoken, caption, captionShown: () => atOnce, pose }
    // Who falls silent has emptied the caption; other words in it have taken this line's place.
    voice.speakText(line, voice.rest, () => state.getSnapshot().caption || state.change({ caption }))
  }

  /**
   * Waits until nothing else is being said or recognised, and outlasts a touch. The turn's cards that show already stay.
   * What no longer holds by then is dropped.
   */
  function whenQuiet(turn: Turn, line: Told, face?: FaceName, afterMs = ASIDE_AFTER_MS) {
    setTimeout(() => {
      const told = { ...line, heard: turn.words }
      const isOldNews = isOvertaken(turn.number) || isWithdrawn(turn.number)
      if (!turn.belongs() || (face !== 'think' && isOldNews)) return
      const { phase, cards, caption } = state.getSnapshot()
      const below = unspoken && caption.endsWith(unspoken) ? `\n${unspoken}` : ''
      if (phase === 'speaking' || phase === 'thinking') whenQuiet(turn, told, face)
      else if (turn.number < stoppedAt || standsAbove(turn)) void addFaceLog('dj', told.shown)
      // Of several answers that never came the user is told once.
      else if (turn.isLatest()) sayLocal({ ...told, below, cards: [...cards, ...(told.cards ?? [])] }, face)
      else if (caption !== told.shown + below) sayLocal({ cards, ...told, below }, face)
    }, afterMs)
  }

  /** A turn's answer. One that a newer turn has overtaken follows the newer one's. */
  function answer(turn: Turn, told: Told, face?: FaceName) {
    if (!turn.isLatest()) whenQuiet(turn, told, face)
    else if (turn.belongs()) sayLocal({ ...told, heard: turn.words }, face)
  }

  /** A word that follows a turn. */
  const aside = (turn: Turn, shown: string, face?: FaceName, afterMs?: number) =>
    whenQuiet(turn, { shown }, face, afterMs)

  return {
    keepsText,
    sayLocal,
    answer,

    /** The safety gate's answer. */
    warn(turn: Turn, told: Told, face?: FaceName) {
      warning = { number: turn.number, shown: told.shown }
      if (!mayAskToPay()) state.change({ basketLine: '' })
      answer(turn, told, face)
    },

    /** Whom to call, while the answer is still awaited. It waits for no other turn. */
    warnNow(turn: Turn, shown: string) {
      warning = { number: turn.number, shown }
      sayLocal({ shown, atOnce: true }, 'think')
    },

    /** For words that got no answer: a warning stays readable above that. */
    belowWarning(line: string) {
      const isShown = state.getSnapshot().caption.startsWith(warning.shown)
      return isShown && !line.startsWith(warning.shown) ? warning.shown + line : line
    },

    noMoreOf(turn: Turn) {
      stoppedAt = turn.number
    },

    whenQuiet,
    aside,

    /** Answers with one of the screen's own lines, which still say 主人. */
    say: <Line extends string>(turn: Turn, line: Line & WrittenOut<Line>, face?: FaceName) =>
      answer(turn, { shown: petText(fixedLine<Line>(line)) }, face),

    /** The same for a line that tells the user's own things back. */
    tellBack: (turn: Turn, line: string, face?: FaceName) => answer(turn, { shown: petText(line) }, face),

    /** Falls silent. The text of an answer that this cuts off stays, and a reply goes on writing. */
    hush() {
      if (!keepsText() && !talk.writing?.isLatest()) state.change({ caption: '' })
      voice.stopAudio()
    },

    /** Neither spoken nor logged. */
    show(caption: string) {
      unspoken = caption
      voice.stopAudio()
      state.change({ caption })
      voice.rest()
    },

    /** Neither spoken nor logged; the face stays for a moment. */
    showWith(face: FaceName, ms: number, caption: string) {
      unspoken = caption
      voice.stopAudio()
      state.change({ caption })
      state.pose({ phase: 'off' })
      voice.holdFace(face, ms)
    },

    think: (turn: Turn) => turn.isLatest() && state.pose({ phase: 'thinking', face: 'think' }),
  }
}
