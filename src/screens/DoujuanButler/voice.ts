import type { ButlerMood } from '@/companion/butler/butlerVoice/butlerVoice'
import { BUTLER_ASK, QUIET_TIP } from '@/companion/butler/routeButler'
import { petText } from '@/companion/mascot/activity'
import { LOCAL_VOICE_GIRL } from '@/companion/mascot/voiceLines'
import type { Turn } from '@/companion/turn/latestTurn'
import { createSpeechQueue, type Floor } from '@/companion/turn/speechQueue'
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
    muted: () => !inFront(),
    onQuiet: () => calm('talking', 'happy'),
  })
  /** null: silenced. What is still told of this answer is only shown. */
  let floor: Floor | null = null

  const setMood = (mood: Mood) => said.update((now) => ({ ...now, mood }))

  function calm(...from: Mood[]) {
    if (from.includes(said.getSnapshot().mood)) setMood('idle')
  }

  function stopVoice() {
    timers.clear()
    queue.stop()
    floor = null
  }

  /** An answer begins, in place of whatever was being said. */
  function begin(mood: Mood) {
    stopVoice()
    floor = queue.takeFloor()
    // The mascot rests whenever it has nothing to say, also between two lines.
    floor.finish()
    setMood(mood)
  }

  /** The whole answer. `spoken` differs where the text must not reach the speech service. */
  function speak(sayText: string, mood: Mood, spoken = sayText) {
    said.update((now) => ({ ...now, sayText }))
    if (!floor) return
    begin(mood)
    floor.say(spoken)
    timers.after(TALKS_FOR_MS, () => calm('talking'))
  }

  /** One more line of an answer that comes piece by piece. */
  function add(line: string) {
    if (!line) return
    said.update(({ sayText, mood }) => ({
      sayText: sayText === THINKING ? line : sayText + line,
      mood: floor ? 'talking' : mood,
    }))
    floor?.say(line)
  }

  /** An answer that a newer turn has overtaken stands before the newer one's. */
  const tell = (turn: Turn, line: string, mood: Mood) => (turn.isLatest() ? speak(line, mood) : add(line))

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
    subscribe: said.subscribe,
    begin,
    speak,
    add,
    tell,
    stopVoice,
    setMood,
    quietTipOnce,
    silenced: () => floor === null,
    /** A timer that ends when the voice is stopped or another answer begins. */
    later: timers.after,
    think: () => said.update((now) => ({ ...now, sayText: THINKING })),
    /** Nothing of the answer has been told since `think`. */
    stillThinking: () => said.getSnapshot().sayText === THINKING,
  }
}
