import { wav } from '../../../server/media/voice'

/**
 * The music under a letter at bedtime: wind over grass, slow chords and a few plucked notes of a five-tone
 * scale. Everything is written onto a ring, so that what sounds on past the end is heard at the beginning.
 */

const RATE = 22_050
const BAR_S = 8

/** MIDI numbers. Each chord swells and fades over two bars, so two are heard at a time. */
const CHORDS = [
  [50, 57, 66],
  [47, 54, 62],
  [52, 59, 62],
  [50, 57, 64],
  [47, 57, 66],
  [45, 57, 64],
]

// biome-ignore format: one phrase a line
const TUNE: [second: number, note: number][] = [
  [2.5, 69], [4.5, 74], [6, 76], [8.5, 78], [12, 74],
  [16.5, 76], [18.5, 71], [20, 69], [24.5, 66],
  [28, 69], [30, 71], [32.5, 74], [36, 71], [38, 69], [40.5, 64],
]

const SECONDS = CHORDS.length * BAR_S
const COUNT = SECONDS * RATE
/** A player may leave a short gap where the loop closes. The music takes a breath there, so the gap is silent. */
const BREATH_S = 2.5

const hzOf = (note: number) => 440 * 2 ** ((note - 69) / 12)
const sine = (hz: number, t: number) => Math.sin(2 * Math.PI * hz * t)

/** Two voices a little apart, which beat slowly. The overtones are all that a phone's speaker gives of the bass. */
const held = (hz: number) => (t: number) =>
  Math.sin((Math.PI * t) / (2 * BAR_S)) ** 2 *
  (sine(hz, t) + 0.5 * sine(hz + 0.23, t) + 0.45 * sine(2 * hz, t) + 0.15 * sine(3 * hz, t))

const plucked = (hz: number) => (t: number) =>
  (1 - Math.exp(-t / 0.015)) * (Math.exp(-t * 1.1) * sine(hz, t) + 0.18 * Math.exp(-t * 2.6) * sine(2 * hz, t))

/** Noise through a band that rises and falls with the gusts; the same noise at every run. */
function wind(): (t: number) => number {
  let seed = 1
  let low = 0
  let band = 0
  return (t) => {
    seed = (seed * 16_807) % 2_147_483_647
    const gust = 0.55 + 0.3 * sine(3 / SECONDS, t) + 0.15 * sine(7 / SECONDS, t)
    const step = (2 * Math.PI * (260 + 320 * gust)) / RATE
    low += step * band
    band += step * (seed / 2 ** 30 - 1 - low - 0.9 * band)
    return low * gust
  }
}

export function nightMusic(): Buffer {
  const ring = new Float64Array(COUNT)
  const write = (from: number, seconds: number, gain: number, sound: (t: number) => number) => {
    for (let i = 0; i < seconds * RATE; i++) {
      const at = (Math.round(from * RATE) + i + COUNT) % COUNT
      ring[at] = (ring[at] ?? 0) + gain * sound(i / RATE)
    }
  }
  write(0, SECONDS, 0.3, wind())
  CHORDS.forEach((chord, bar) => {
    for (const note of chord) write((bar - 0.5) * BAR_S, 2 * BAR_S, 0.07, held(hzOf(note)))
  })
  for (const [second, note] of TUNE) {
    for (const echo of [0, 1, 2]) write(second + 0.6 * echo, 8, 0.3 * 0.3 ** echo, plucked(hzOf(note)))
  }

  const peak = ring.reduce((max, value) => Math.max(max, Math.abs(value)), 0)
  const samples = Buffer.alloc(COUNT * 2)
  ring.forEach((value, i) => {
    const breath = Math.sin((Math.PI / 2) * Math.min(1, Math.min(i, COUNT - i) / RATE / BREATH_S))
    samples.writeInt16LE(Math.round((value / peak) * breath * 0.8 * 32767), i * 2)
  })
  return wav(samples, RATE)
}
