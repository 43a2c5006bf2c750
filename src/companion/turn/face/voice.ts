import { ttsUrl } from '@/api/addresses'
import { petText } from '@/companion/mascot/activity'
import { createMouth, type FaceName } from '@/companion/mascot/stageFace'
import { LOCAL_VOICE_GIRL } from '@/companion/mascot/voiceLines'
import { stillSame } from '@/lib/stillSame'
import { createTimers } from '@/lib/timers'
import type { AppStateName, MediaSource } from '@/platform/contract'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer } from '@/platform/sound/contract'
import { isCoveredByQuestion } from '@/services/reminders/byKind'
import { sayLine } from '@/services/speaking/sayLine'
import { speech } from '@/services/speaking/speech'
import { quietSessionOn } from '../quietSession'
import type { FaceState, FaceView } from './faceState'

const OWNER = 'face'
const VOICE_MISS_HINT = '声音没出来，字在这儿。'

/** Between a line's end and the return to waiting. */
const GUARD_MS = 450
/** How long a line takes that is shown without sound. */
const SHOWN_MS = 600
const BEGIN_WITHIN_MS = 20_000
/** A line that can be read already gets less time to begin to sound. */
const SHOWN_BEGINS_WITHIN_MS = 8000
const END_WITHIN_MS = 20_000
const MS_PER_CHARACTER = 260

export interface Line {
  /** What is spoken. */
  text: string
  /** What is shown, when that is something else. */
  caption?: string
  /** Whether the caption shows already. Asked only when the line begins, since the reply may be painted until then. */
  captionShown?: () => boolean
  /** A player from `preloadSay`. It plays once. */
  player?: AudioPlayer | null
  pose?: Partial<Pick<FaceView, 'phase' | 'face'>>
  /** The face stays while the line is spoken, and the mouth does not move. */
  hold?: FaceName
}

/** null: the line is only shown. */
const voiceSource = (text: string): MediaSource | null => LOCAL_VOICE_GIRL.get(text) ?? ttsUrl(text)

/** The players that have failed. A player reports that only once, so whoever uses it later must look here. */
const failed = new WeakSet<AudioPlayer>()

/** A player that fetches the line's sound now. Whoever does not hand it to `speakText` must remove it. */
export function preloadSay(text: string): AudioPlayer | null {
  const source = quietSessionOn() ? null : voiceSource(text)
  if (source === null) return null
  try {
    const player = audio.createPlayer(source)
    player.onStatus(({ error }) => error && failed.add(player))
    return player
  } catch {
    return null
  }
}

export type Voice = ReturnType<typeof createVoice>

/** What the face says, one line at a time, with the timers and the held face that end when it is silenced. */
export function createVoice(state: FaceState) {
  const timers = createTimers()
  let audioEpoch = 0
  let current: { sounds(): boolean; stop(): void; onCut?(): void } | null = null
  let heldBy: object | null = null
  let cancelGuard = () => {}
  /** Another voice of the app broke in. The rest of this answer is only shown, or it would cut that voice off. */
  let hushed = false
  /** The app was left. The phone would answer from a pocket. */
  let away = false
  const acting = () => heldBy !== null
  const mouth = createMouth({ loudness: () => speech.level(), acting })

  function cutOff() {
    const line = current
    current = null
    heldBy = null
    cancelGuard()
    mouth.stopMouth()
    line?.stop()
    line?.onCut?.()
  }

  function stopAudio() {
    audioEpoch++
    hushed = false
    timers.clear()
    cutOff()
  }

  /** Shows a face until `ms` have passed, or until the next line or silence. */
  function holdFace(face: FaceName, ms: number) {
    const holder = {}
    heldBy = holder
    state.pose({ face })
    timers.after(ms, () => {
      if (heldBy !== holder) return
      heldBy = null
      state.pose({ face: 'idle' })
    })
  }

  function startEars() {
    hushed = false
    state.pose(heldBy ? { phase: 'off' } : { phase: 'off', face: 'idle' })
  }

  function listenAfterGuard() {
    cancelGuard()
    cancelGuard = timers.after(GUARD_MS, startEars)
  }

  /** Speaks a line in place of the one before. `onDone` runs at its end, heard or not; `onCut` when it is cut off. */
  function speakText(line: Line, onDone: () => void, onCut?: () => void) {
    const { text, caption = text, captionShown, pose, hold } = line
    cutOff()
    const mine = { sounds: () => false, stop() {}, onCut }
    current = mine
    if (hold) heldBy = mine
    state.pose({ ...pose, ...(hold && { face: hold }) })

    function show() {
      if (!captionShown?.()) state.change({ caption: state.getSnapshot().caption + caption })
    }

    function finish() {
      if (current !== mine) return
      current = null
      heldBy = null
      onDone()
    }

    hushed ||= away
    const silent = hushed || quietSessionOn() || state.phase() === 'hearing'
    const player = line.player && !silent && !failed.has(line.player) ? line.player : undefined
    if (!player) line.player?.remove()
    if (silent) {
      show()
      return void timers.after(SHOWN_MS, finish)
    }

    const spoken = sayLine(text, {
      owner: OWNER,
      source: LOCAL_VOICE_GIRL.get(text),
      player,
      beginWithinMs: captionShown?.() ? SHOWN_BEGINS_WITHIN_MS : BEGIN_WITHIN_MS,
      endWithinMs: END_WITHIN_MS + text.length * MS_PER_CHARACTER,
      onBegin() {
        state.change({ voiceMissHint: '' })
        show()
        if (hold) return
        state.pose({ face: 'talk_closed' })
        mouth.startMouth()
      },
      onSilenced() {
        hushed = true
      },
    })
    Object.assign(mine, spoken)
    void spoken.done.then((heard) => {
      if (current !== mine) return
      mouth.stopMouth()
      if (!heard) {
        show()
        state.change({ voiceMissHint: petText(VOICE_MISS_HINT) })
      }
      // A press on the talk bar silences this line a moment before `stopAudio` comes. Until then no line may begin.
      if (hushed) timers.after(SHOWN_MS, finish)
      else finish()
    })
  }

  function followApp(now: AppStateName) {
    away = now === 'background' && !isCoveredByQuestion()
    // A phone pauses what sounds, and lets it go on afterwards. A line that is still loading would begin all the same.
    if (away && !current?.sounds()) speech.stop(OWNER)
  }

  /** Whoever comes back late reads what is still to come of an answer. */
  function comeBackLate() {
    if (state.phase() === 'thinking' || state.phase() === 'speaking') hushed = true
  }

  return {
    followApp,
    comeBackLate,
    /** How far the mouth is open. It changes without the state, so the screen is not drawn for it. */
    mouth,
    speakText,
    stopAudio,
    holdFace,
    startEars,
    listenAfterGuard,
    /** A timer that `stopAudio` cancels. */
    later: timers.after,
    acting,
    /** Gives a test that holds until the next `stopAudio`. */
    floor: () => stillSame(() => audioEpoch),

    /** Call this after a line: the face rests. */
    rest() {
      state.pose({ face: 'idle' })
      listenAfterGuard()
    },
  }
}

/** Leaves the recording mode, in which a phone plays through the earpiece. Never rejects. */
export async function stopRecorder(state: FaceState): Promise<void> {
  if (state.phase() !== 'hearing') await audio.setMode({ recording: false, playsInSilentMode: true }).catch(() => {})
}
