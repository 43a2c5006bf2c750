/*
 * Two timer chains run side by side from `start` until the function it returns clears them: one
 * plays idle acts, the other blinks. Both hold back unless the phase is "off", the voice is not
 * acting and the app is in front. Acts are also spaced by the time of the last act or `stir`,
 * which blinking ignores.
 */
import { getActivity } from '@/companion/mascot/activity'
import { ACTIVITY, allows } from '@/companion/mascot/mascotRules'
import type { FaceName } from '@/companion/mascot/stageFace'
import { isNight } from '@/constants/nightHours'
import { createTimers } from '@/lib/timers'
import { appStates } from '@/platform/appStates'
import type { Scene } from './scene'

interface IdleAct {
  face: FaceName
  line?: string
}

const DAY_ACTS: IdleAct[] = [
  { face: 'lookaround' },
  { face: 'lookaround', line: '人呢？' },
  { face: 'yawn' },
  { face: 'lick' },
  { face: 'stomp' },
  { face: 'yawn', line: '再不说话我要睡了。' },
]

const NIGHT_ACTS: IdleAct[] = [
  { face: 'yawn' },
  { face: 'yawn' },
  { face: 'yawn', line: '困了……你也早点睡。' },
  { face: 'lookaround' },
  { face: 'lick' },
]

const TICK_MS = 3000
/** The usual pause of a mascot that may not talk by itself. */
const QUIET_PAUSE_MS = 30_000
const SILENT_ACT_MS = 5000
const BLINK_MS = 140

/** What the mascot does while nobody talks to it. */
export function createIdling({ state, voice, tell }: Scene) {
  const timers = createTimers()
  let lastIdleAt = Date.now()
  const waiting = () => state.phase() === 'off' && !voice.acting() && appStates.current() === 'active'

  function actWhenDue() {
    // Rearmed before anything else, so that the early returns below don't end the chain.
    timers.after(TICK_MS, actWhenDue)
    const level = getActivity()
    const talks = allows(level, 'talk') && !tell.keepsText()
    // The factor lies between 0.6 and 1.4, so the quiet pause of 30 s becomes 18 to 42 s. It is
    // drawn anew at each tick, so one short draw is enough to let an act through.
    const pause = (talks ? ACTIVITY[level].idleTalkMs : QUIET_PAUSE_MS) * (0.6 + 0.8 * Math.random())
    if (!waiting() || Date.now() - lastIdleAt < pause) return

    lastIdleAt = Date.now()
    const acts = (isNight() ? NIGHT_ACTS : DAY_ACTS).filter(({ line }) => talks || !line)
    const { face = 'yawn', line } = acts[Math.floor(Math.random() * acts.length)] ?? {}
    if (!line) return voice.holdFace(face, SILENT_ACT_MS)
    state.change({ caption: '' })
    voice.speakText({ text: line, hold: face }, voice.startEars)
  }

  function blinkLater() {
    timers.after(3000 + 2200 * Math.random(), () => {
      blinkLater()
      if (!waiting()) return
      state.pose({ face: 'blink' })
      // Another face may have been set within these 140 ms, and must not be wiped by the end of
      // the blink.
      timers.after(BLINK_MS, () => state.getSnapshot().face === 'blink' && state.pose({ face: 'idle' }))
    })
  }

  /** The user did something: the pause begins anew. */
  function stir() {
    lastIdleAt = Date.now()
  }

  return {
    stir,

    /** Gives the function that stops it. */
    start(): () => void {
      stir()
      timers.after(TICK_MS, actWhenDue)
      blinkLater()
      return timers.clear
    },
  }
}
