/*
 * Animates the camel by arithmetic alone: a clip is a function from seconds to the parts of the
 * pose that differ from rest. The clips build envelopes with during or smooth, which rise from 0
 * to 1 and fall back, and multiply their oscillations by them, so that motion grows out of
 * stillness and dies away into it. Eyes and mouths cannot be blended, so they switch when an
 * envelope or the time passes a threshold. Nothing is remembered between calls, so frames can be
 * computed in any order.
 */
import { type Pose, REST } from './pose'
import { BEAT } from './tune'

export interface Clip {
  seconds: number
  /**
   * Takes seconds since the start of the clip. Fields left out of the result fall back to REST
   * when camel draws the pose.
   */
  at: (t: number) => Partial<Pose>
  /** beats of the dance music */
  beats?: number
}

const TAU = Math.PI * 2
/**
 * Cutting off at 0 and 1 lets smooth and during take times far outside their window; without it
 * the cubic in smooth would run away.
 */
const clamp = (v: number) => Math.max(0, Math.min(1, v))
/** From 0 to 1 with a soft start and end. */
export const smooth = (v: number) => clamp(v) ** 2 * (3 - 2 * clamp(v))

/** 0 before `from`, 1 between, 0 after `to`, with soft shoulders. */
export const during = (t: number, from: number, to: number, soft = 0.18) =>
  Math.min(smooth((t - from) / soft), smooth((to - t) / soft))
/**
 * The phase counts whole turns, not radians: 0.25 starts at the crest and 0.5 runs opposite to
 * phase 0. Math.abs around a wave doubles its rate.
 */
export const wave = (t: number, perSecond: number, phase = 0) => Math.sin(TAU * (t * perSecond + phase))
/**
 * Takes in `from` but not `to`, so two windows that touch never hold at the same instant.
 */
const between = (t: number, from: number, to: number) => t >= from && t < to

/** A blink at `at`, else the given eyes. */
export const blinks = (t: number, ...at: number[]): Pose['eyes'] =>
  at.some((b) => between(t, b, b + 0.13)) ? 'closed' : 'open'

/**
 * Does not limit k. Callers pass envelopes that stay within 0 and 1, so lids and blush begin and
 * end at their resting values.
 */
const mix = (from: number, to: number, k: number) => from + (to - from) * k
/**
 * Makes a left and right pair, one value serving both sides; some clips use it for browUp too.
 */
const ears = (left: number, right = left): [number, number] => [left, right]

/** Every clip starts and ends in the resting pose, so that it fades into the still face unseen. */
export const CLIPS: Record<string, Clip> = {
  happy: {
    seconds: 2.4,
    // The absolute wave touches zero every 0.4 s, which makes the landings. At t = 1.0 hop is 1:
    // lift 26, headY 5, no squash. At t = 1.2 hop is 0: feet down, headY 14, squash -0.045, which
    // camel turns into a shorter, wider body.
    at: (t) => {
      const on = during(t, 0.08, 2.15)
      const hop = on * Math.abs(wave(t, 1.25, 0)) ** 0.8
      return {
        lift: 26 * hop,
        headY: on * (14 * (1 - hop) ** 2 + 5 * hop),
        squash: -0.045 * on * (1 - hop) ** 2,
        feet: [0.3 * hop, 0.3 * hop, 0.4 * hop, 0.4 * hop],
        eyes: on > 0.5 ? 'smile' : 'open',
        mouth: on > 0.5 ? 'laugh' : 'smile',
        blush: mix(REST.blush, 0.8, on),
        ears: ears(on * (20 + 22 * wave(t, 2.5, 0.2))),
        tuft: on * 0.6 * wave(t, 2.5),
        tail: on * wave(t, 2.5),
        headTurn: on * 4 * wave(t, 1.25, 0.25),
      }
    },
  },
  ouch: {
    seconds: 2.4,
    // Two envelopes share a start: jolt is the short recoil, on the lasting misery. The tear waits
    // until the squint ends at 0.75 and then falls with time, at 1.75 s it stands at 0.9, and it
    // is gone at 2.05, before the face recovers.
    at: (t) => {
      const jolt = during(t, 0.05, 0.5, 0.1)
      const on = during(t, 0.05, 2.1)
      return {
        headX: -14 * jolt,
        headY: 12 * jolt + 5 * on,
        headTurn: -5 * jolt + on * 2.2 * wave(t, 3.2),
        squash: -0.03 * jolt,
        eyes: between(t, 0.1, 0.75) ? 'squint' : blinks(t, 1.5),
        mouth: on > 0.5 ? 'wail' : 'smile',
        lids: mix(REST.lids, 0.1, on),
        browSlant: 1.1 * on,
        ears: ears(-26 * on),
        tear: t > 0.75 && t < 2.05 ? clamp((t - 0.75) * 0.9) : 0,
        tuft: 0.7 * jolt * wave(t, 6),
      }
    },
  },
  shy: {
    seconds: 2.8,
    // While peek is up it cancels most of the turning away: faceX goes from -0.5 to -0.1 and gazeX
    // from -0.6 to 0.5. The eyes must open in that same window, because closed eyes show no gaze.
    at: (t) => {
      const on = during(t, 0.1, 2.5, 0.35)
      const peek = during(t, 1.35, 1.95, 0.12)
      return {
        headTurn: -7 * on,
        headX: -9 * on,
        headY: 8 * on,
        faceX: -0.5 * on + 0.4 * peek,
        faceY: 0.35 * on,
        lids: mix(REST.lids, 0.3, on),
        gazeX: -0.6 * on + 1.1 * peek,
        gazeY: 0.6 * on - 0.6 * peek,
        browSlant: 0.8 * on,
        mouth: on > 0.5 ? 'coy' : 'smile',
        blush: mix(REST.blush, 1, on),
        ears: ears(-18 * on),
        lean: -1.2 * on + 0.8 * on * wave(t, 0.8),
        feet: [0, 0, 0, 0.28 * on * Math.abs(wave(t, 0.8))],
        tail: on * 0.5 * wave(t, 1.6),
        eyes: on > 0.6 && peek < 0.5 ? 'closed' : 'open',
      }
    },
  },
  earflick: {
    seconds: 2,
    // The left ear's window closes at 0.75 before the right one's opens at 0.8, so they flick in
    // turn. The blink at 0.78 covers the moment when the gaze crosses from one side to the other.
    at: (t) => {
      const left = during(t, 0.1, 0.75, 0.08) * wave(t, 7)
      const right = during(t, 0.8, 1.5, 0.08) * wave(t, 7)
      const on = during(t, 0.1, 1.7)
      return {
        ears: [46 * left + 6 * on, 46 * right + 6 * on],
        headTurn: 4 * during(t, 0.1, 0.8) - 4 * during(t, 0.8, 1.6),
        gazeX: -0.8 * during(t, 0.15, 0.8, 0.1) + 0.8 * during(t, 0.85, 1.55, 0.1),
        gazeY: -0.2 * on,
        browUp: [0.9 * during(t, 0.1, 0.8), 0.9 * during(t, 0.8, 1.6)],
        eyes: blinks(t, 0.78, 1.6),
        mouth: on > 0.5 ? 'coy' : 'smile',
        tuft: 0.25 * (left - right),
      }
    },
  },
  giggle: {
    seconds: 2.6,
    // A quick tremble of 5 per second rides on a slow sway of 0.8 per second. The mouth follows
    // the sign of a wave, changing between laugh and open every 0.2 s.
    at: (t) => {
      const on = during(t, 0.08, 2.3)
      const shake = on * wave(t, 5)
      return {
        headX: 5 * shake + 8 * on * wave(t, 0.8),
        headY: 5 * on * Math.abs(wave(t, 5)) - 4 * on,
        headTurn: 7 * on * wave(t, 0.8),
        squash: 0.012 * shake,
        lean: 1.2 * on * wave(t, 0.8),
        eyes: on > 0.4 ? 'smile' : 'open',
        mouth: on > 0.4 ? (wave(t, 2.5) > 0 ? 'laugh' : 'open') : 'smile',
        blush: mix(REST.blush, 0.95, on),
        ears: ears(on * (8 + 12 * wave(t, 5, 0.2))),
        tuft: 0.5 * shake,
        tail: on * wave(t, 2.5),
      }
    },
  },
  squint: {
    seconds: 2.2,
    // The wince ends at 1.25 and the doubtful look starts at 1.3, so the two never mix; the blinks
    // at 1.4 and 1.65 belong to the second part.
    at: (t) => {
      const on = during(t, 0.05, 1.25, 0.1)
      const after = during(t, 1.3, 2, 0.12)
      return {
        headX: 8 * on,
        headY: 6 * on,
        headTurn: 6 * on,
        eyes: on > 0.3 ? 'squint' : blinks(t, 1.4, 1.65),
        mouth: on > 0.3 ? 'wail' : after > 0.4 ? 'aside' : 'smile',
        ears: ears(-20 * on),
        lids: mix(REST.lids, 0.42, after),
        browSlant: -0.7 * after,
        browUp: [0, 0.8 * after],
        tuft: 0.4 * on * wave(t, 4),
      }
    },
  },
  stomp: {
    seconds: 2.4,
    // Left and right are opposite halves of one wave, so one side is down while the other lifts.
    // The thud runs at twice that rate, once per stomp, and the fourth power narrows it to a short
    // knock.
    at: (t) => {
      const on = during(t, 0.05, 2.15)
      const left = on * Math.max(0, wave(t, 1.45)) ** 0.7
      const right = on * Math.max(0, wave(t, 1.45, 0.5)) ** 0.7
      const thud = on * Math.max(0, wave(t, 2.9, 0.45)) ** 4
      return {
        feet: [0.25 * left, 0.25 * right, right, left],
        lean: on * 1.3 * wave(t, 1.45),
        squash: -0.018 * thud,
        headY: 7 * thud,
        headTurn: on * -3 * wave(t, 1.45),
        browSlant: -1 * on,
        lids: mix(REST.lids, 0.2, on),
        mouth: on > 0.5 ? 'aside' : 'smile',
        ears: ears(10 * on - 16 * thud),
        tuft: 0.5 * on * wave(t, 2.9),
        tail: on * wave(t, 1.45),
        eyes: blinks(t, 2.05),
      }
    },
  },
  shake: {
    seconds: 2.2,
    // All parts swing at 3.6 per second but with different phases: the face runs slightly ahead of
    // the head and the tuft trails by 0.14 of a turn, about 0.04 s, which makes it look loose.
    at: (t) => {
      const on = during(t, 0.1, 1.45, 0.2)
      const swing = on * wave(t, 3.6)
      return {
        headTurn: 9 * swing,
        headX: 12 * swing,
        faceX: 0.8 * on * wave(t, 3.6, 0.06),
        ears: [24 * on * wave(t, 3.6, 0.3) + 8 * on, -24 * on * wave(t, 3.6, 0.3) + 8 * on],
        tuft: 1.5 * on * wave(t, 3.6, -0.14),
        eyes: on > 0.3 ? 'closed' : blinks(t, 1.75),
        mouth: on > 0.3 ? 'closed' : 'smile',
        lean: 0.7 * swing,
        browUp: ears(0.5 * during(t, 1.5, 2, 0.12)),
      }
    },
  },
  lick: {
    seconds: 2.2,
    // The tongue shows in three separate windows; in the gaps the mouth returns to coy, so that
    // three licks are seen and not one long one.
    at: (t) => {
      const on = during(t, 0.1, 1.9)
      const tongue = between(t, 0.25, 0.6) || between(t, 0.8, 1.15) || between(t, 1.35, 1.65)
      return {
        mouth: tongue ? 'lick' : on > 0.3 ? 'coy' : 'smile',
        headTurn: 3.5 * on * wave(t, 0.9),
        headY: -4 * on,
        gazeX: 0.5 * on,
        gazeY: 0.5 * on,
        eyes: t > 1.15 && t < 1.85 ? 'smile' : blinks(t, 0.65),
        ears: ears(12 * on),
        blush: mix(REST.blush, 0.75, on),
        browUp: ears(0.5 * on),
      }
    },
  },
  yawn: {
    seconds: 3.2,
    // The order of the mouth tests matters: the wide yawn wins over the half-open mouth, which is
    // therefore seen only from 0.1 to about 0.4 s, as the yawn begins. The nested mix first lowers
    // the lids to 0.5, then settles them at 0.42.
    at: (t) => {
      const on = during(t, 0.2, 2.2, 0.5)
      const after = during(t, 2.15, 3.05, 0.25)
      return {
        mouth: on > 0.35 ? 'yawn' : after > 0.3 ? 'closed' : t > 0.1 && t < 1 ? 'half' : 'smile',
        eyes: on > 0.45 ? 'closed' : blinks(t, 2.62),
        lids: mix(mix(REST.lids, 0.5, on), 0.42, after),
        headY: -3 * on + 6 * after,
        headTurn: -5 * on,
        squash: 0.018 * on - 0.006 * after,
        ears: ears(-16 * on - 8 * after),
        browUp: ears(0.9 * on),
        tear: t > 2 && t < 2.9 ? 0.2 : 0,
        faceY: -0.5 * on,
      }
    },
  },
  lookaround: {
    seconds: 3.2,
    // The two windows do not overlap, so side stays within -1 and 1 and left + right never exceeds
    // 1. The blink at 1.4 falls into the gap between them.
    at: (t) => {
      const left = during(t, 0.15, 1.35, 0.3)
      const right = during(t, 1.45, 2.85, 0.3)
      const side = right - left
      return {
        faceX: side,
        headX: 12 * side,
        headTurn: 4 * side,
        gazeX: side,
        headY: -4 * (left + right),
        browUp: [0.8 * left, 0.8 * right],
        ears: [20 * left + 4 * right, 4 * left + 20 * right],
        mouth: left + right > 0.5 ? 'closed' : 'smile',
        eyes: blinks(t, 0.75, 1.4, 2.3),
        lids: mix(REST.lids, 0.06, left + right),
        lean: 0.8 * side,
        tuft: -0.3 * side,
      }
    },
  },
  dance_zouma: { seconds: 16 * BEAT + 0.3, beats: 16, at: (t) => step(t, 16) },
}

/** The ambling-horse dance: shoulders roll, hooves lift in turn, the head nods on every beat. */
export function step(t: number, beats: number): Partial<Pose> {
  const beat = t / BEAT
  // Counted in beats from here on. The last one and a half beats are kept for the bow: with 16
  // beats it starts at 14.5.
  const end = beats - 1.5
  const on = Math.min(smooth(beat / 0.6), smooth((beats + 0.4 - beat) / 0.7))
  // Drops from 1 to 0 between 0.24 beats before `end` and 0.16 after it, while `on` holds longer,
  // so the legs stop but the cheerful face lasts through the bow.
  const moving = on * smooth((end - beat) / 0.4 + 0.4)
  const bow = during(beat, end, beats, 0.3)
  // One full sway takes four beats, and the nod peaks every two, at 0.5, 2.5 and so on.
  const swing = moving * Math.sin((TAU * beat) / 4)
  const nod = moving * Math.abs(Math.sin((TAU * beat) / 4 + Math.PI / 4)) ** 2
  const left = moving * Math.max(0, Math.sin((TAU * beat) / 2))
  const right = moving * Math.max(0, -Math.sin((TAU * beat) / 2))
  // The sine is zero on whole beats, so hopping starts at 8 and ends at 12 with the feet on the
  // ground and no jump in the picture.
  const hop = between(beat, 8, 12) ? moving * Math.abs(Math.sin((TAU * beat) / 2)) : 0
  const laugh = between(beat, 3.5, 6) || between(beat, 8, 12)
  // The head moves and turns against the lean, which keeps it steadier than the body.
  return {
    lean: 5.5 * swing,
    shiftX: 12 * moving + 16 * swing,
    lift: 22 * hop,
    squash: -0.02 * moving * (1 - Math.cos(TAU * beat)) - 0.03 * bow,
    feet: [0.7 * right, 0.7 * left, 1.5 * left, 1.5 * right],
    headX: -12 * swing,
    headY: 9 * nod + 10 * hop + 8 * bow,
    headTurn: -8 * swing + 4 * moving * Math.sin(TAU * beat),
    faceX: 0.5 * swing,
    ears: [moving * (12 + 18 * Math.sin(TAU * beat)) + 24 * bow, moving * (12 - 18 * Math.sin(TAU * beat)) + 24 * bow],
    tuft: moving * 0.8 * Math.sin(TAU * beat + 1),
    tail: moving * Math.sin(TAU * beat) + bow * 0.8,
    eyes:
      (laugh && on > 0.5) || bow > 0.5 ? 'smile' : between(beat, 2, 2.3) || between(beat, 7, 7.3) ? 'closed' : 'open',
    mouth: on < 0.4 ? 'smile' : laugh || bow > 0.5 ? 'laugh' : Math.floor(beat) % 2 ? 'half' : 'smile',
    blush: mix(REST.blush, 0.8, on),
    browUp: ears(0.5 * on),
  }
}
