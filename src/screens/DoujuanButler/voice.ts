import type { ButlerMood } from '@/companion/butler/butlerVoice/butlerVoice'
import { BUTLER_ASK, QUIET_TIP } from '@/companion/butler/routeButler'
import { petText } from '@/companion/mascot/activity'
import { addFaceLog } from '@/companion/mascot/faceLog'
import { LOCAL_VOICE_GIRL } from '@/companion/mascot/voiceLines'
import { quietSessionOn } from '@/companion/turn/quietSession'
import { createSpeechQueue, type Floor } from '@/companion/turn/speechQueue'
import type { Turn } from '@/companion/turn/turns'
import { createStore } from '@/lib/store'
import { createTimers } from '@/lib/timers'
import { storage } from '@/platform/storage'

const BUTLER_SPEECH_OWNER = 'butler'
const QUIET_TIP_KEY = 'lanhe_doujuan_quiet_tip_said_v1'
const QUIET_TIP_AFTER_MS = 400
/** The mouth stops after this, also when no sound ever came. */
const TALKS_FOR_MS = 5000
const THINKING = '…'

type Mood = ButlerMood | 'idle'

export type Voice = ReturnType<typeof createVoice>

/** The speech box, the mascot's mood, and the lines that wait to be spoken. */
export function createVoice(inFront: () => boolean) {
  const said = createStore<{ sayText: string; mood: Mood }>({ sayText: petText(BUTLER_ASK), mood: 'idle' })
  const timers = createTimers()
  const queue = createSpeechQueue({
    owner: BUTLER_SPEECH_OWNER,
    clipOf: (line) => LOCAL_VOICE_GIRL.get(line),
    muted: () => !inFront() || quietSessionOn(),
    onQuiet: () => calm('talking', 'happy'),
  })
  /**
   * What the box shows, in the order in which it was asked. Each turn's lines stand together: the sentences of two answers
   * may come by turns.
   */
  let answers = [{ number: 0, text: petText(BUTLER_ASK) }]
  /** Those that have made room for newer ones. */
  let cleared: typeof answers = []
  /** The number of the turn that has the floor. */
  let speaker = 0
  /** null: silenced. What is still told of this answer is only shown. */
  let floor: Floor | null = null
  /** Nothing of the answer has been told yet. */
  let thinking = false
  /** The turn that the safety gate has answered, while its warning stands in the box. */
  let warned = 0

  const setMood = (mood: Mood) => said.update((now) => ({ ...now, mood }))
  const lastAnswer = () => answers.map(({ text }) => text).join('')
  const show = (mood = said.getSnapshot().mood) => said.set({ sayText: lastAnswer(), mood })

  function calm(...from: Mood[]) {
    if (from.includes(said.getSnapshot().mood)) setMood('idle')
  }

  function stopVoice() {
    timers.clear()
    queue.stop()
    floor = null
  }

  /** An answer begins, in place of whatever was being said. */
  function begin(mood: Mood, number = speaker) {
    speaker = number
    stopVoice()
    floor = queue.takeFloor()
    // The mascot rests whenever it has nothing to say, also between two lines.
    floor.finish()
    setMood(mood)
  }

  /** Newer words take the box. An answer that still goes on comes back whole, but no warning does. */
  function clear() {
    if (!warned) cleared = [...answers, ...cleared]
    answers = []
    thinking = false
    warned = 0
  }

  /** The whole answer. `spoken` differs where the text must not reach the speech service. */
  function speak(sayText: string, mood: Mood, spoken = sayText) {
    clear()
    answers = [{ number: speaker, text: sayText }]
    show()
    if (!floor) return
    begin(mood)
    floor.say(spoken)
    timers.after(TALKS_FOR_MS, () => calm('talking'))
  }

  /** One more line of an answer that comes piece by piece. Of an older turn's answer nothing is spoken. */
  function add(turn: Turn, line: string, spoken = line) {
    if (!line) return
    // Only the answer to newer words takes the place of a warning.
    if (turn.number < warned) return void addFaceLog('dj', line)
    const speaks = floor !== null && turn.isLatest()
    if (thinking || warned) clear()
    const isOwn = ({ number }: { number: number }) => number === turn.number
    const own = answers.find(isOwn) ?? cleared.find(isOwn) ?? { number: turn.number, text: '' }
    own.text += line
    answers = [...answers.filter((one) => one !== own), own].sort((a, b) => a.number - b.number)
    show(speaks ? 'talking' : undefined)
    if (speaks) floor?.say(spoken)
  }

  /** A whole answer. Where another turn's stands already, it follows that one. */
  function tell(turn: Turn, line: string, mood: Mood) {
    if (turn.isLatest() && thinking && line) speak(line, mood)
    else add(turn, line)
  }

  /** What someone in danger must hear. It shows also when a newer turn has overtaken it. */
  function warn(turn: Turn, line: string, mood: Mood, spoken = line) {
    speak(line, mood, spoken)
    warned = turn.number
  }

  /** Newer words got no answer. A warning stays readable above that. */
  function fail(turn: Turn, line: string) {
    if (!warned) return tell(turn, line, 'thinking')
    thinking = false
    answers = [...answers.filter(({ text }) => text !== line), { number: turn.number, text: line }]
    show('thinking')
  }

  /** The tip is marked as said before it is said: a phone that can't store the mark would repeat it for ever. */
  async function quietTipOnce() {
    try {
      if ((await storage.get(QUIET_TIP_KEY)) === '1') return
      await storage.set(QUIET_TIP_KEY, '1')
      timers.after(QUIET_TIP_AFTER_MS, () => floor?.say(petText(QUIET_TIP)))
    } catch {
      // The storage failed: the tip is left out, and nobody has to know.
    }
  }

  return {
    getSnapshot: said.getSnapshot,
    /** Also while 豆卷 thinks about the next. */
    lastAnswer,
    subscribe: said.subscribe,
    begin,
    speak,
    add,
    tell,
    fail,
    stopVoice,
    setMood,
    quietTipOnce,
    silenced: () => floor === null,
    /** A timer that ends when the voice is stopped or another answer begins. */
    later: timers.after,
    think() {
      thinking = true
      if (!warned) said.update((now) => ({ ...now, sayText: THINKING }))
    },
    stillThinking: () => thinking,
    warn,
  }
}
