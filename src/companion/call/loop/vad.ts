// Finds the beginning and the end of an utterance from nothing but the recorder's level.

/** The time between two readings of the meter. */
export const METER_EVERY_MS = 120

const SPEECH_DB = -38
const SILENCE_DB = -46
const SPEECH_OVER_NOISE_DB = 10
const SILENCE_OVER_NOISE_DB = 5
/** No room is so quiet. A meter says less, as -120 or -160, before the first sound has reached it. */
const NO_SIGNAL_DB = -100

const SILENCE_HANG_MS = 900
const MAX_UTTERANCE_MS = 20_000
const MIN_UTTERANCE_MS = 400
const NOISE_WINDOW_MS = 800
const FEWEST_NOISE_SAMPLES = 3
const NO_METER_MS = 3000
const IDLE_RESTART_MS = 45_000

/**
 * "dropped": too short to be words, as a cough is. "idle": the recording has grown long without any.
 * "no-meter": this recorder gives no level.
 */
export type VadEvent = 'began' | 'ended' | 'dropped' | 'idle' | 'no-meter'

/** For one recording. Gives the step that takes each reading of the meter, with its time. */
export function createVad(recStart: number): (level: number | null, now: number) => VadEvent | null {
  const quietSamples: number[] = []
  let thresholds: { speech: number; silence: number } | null = null
  let utterance: { speechStart: number; lastVoice: number } | null = null
  let meterSeen = false

  function overNoise() {
    if (quietSamples.length < FEWEST_NOISE_SAMPLES) return { speech: SPEECH_DB, silence: SILENCE_DB }
    const noise = quietSamples.reduce((sum, level) => sum + level) / quietSamples.length
    return {
      speech: Math.max(SPEECH_DB, noise + SPEECH_OVER_NOISE_DB),
      silence: Math.max(SILENCE_DB, noise + SILENCE_OVER_NOISE_DB),
    }
  }

  return function vadTick(level, now) {
    const age = now - recStart
    if (level === null) return !meterSeen && age > NO_METER_MS ? 'no-meter' : null
    meterSeen = true

    if (!thresholds && age < NOISE_WINDOW_MS && level < SPEECH_DB) {
      if (level > NO_SIGNAL_DB) quietSamples.push(level)
      return null
    }
    thresholds ??= overNoise()
    const loud = level > thresholds.speech

    if (!utterance) {
      if (!loud) return age > IDLE_RESTART_MS ? 'idle' : null
      utterance = { speechStart: now, lastVoice: now }
      return 'began'
    }

    if (loud) utterance.lastVoice = now
    const { speechStart, lastVoice } = utterance
    const paused = level < thresholds.silence && now - lastVoice > SILENCE_HANG_MS
    if (!paused && now - speechStart <= MAX_UTTERANCE_MS) return null
    utterance = null
    // The last loud reading stands for the time until the next: without it 好 would pass for a cough.
    return lastVoice + METER_EVERY_MS - speechStart < MIN_UTTERANCE_MS ? 'dropped' : 'ended'
  }
}
