/**
 * The dance music, computed sample by sample: a plucked five-tone melody over open strings, with hoof beats
 * like an ambling horse. Mono, 32-bit floats.
 */
export const RATE = 44100
export const BEAT = 0.5
const TAU = Math.PI * 2

/** Degrees of the five-tone scale on F, counted from the low F. */
const pitch = (degree: number) => {
  const steps = [0, 2, 4, 7, 9]
  const octave = Math.floor(degree / 5)
  return 174.61 * 2 ** ((12 * octave + (steps[degree - octave * 5] ?? 0)) / 12)
}

/** Beat and degree of every note, four beats to a phrase. */
const MELODY = `
0:7 0.5:8 0.75:9 1:10 1.5:9 2:8 2.5:7 2.75:8 3:5 3.5:7
4:8 4.5:9 4.75:8 5:7 5.5:5 6:6 6.5:7 6.75:6 7:5
8:10 8.5:11 8.75:12 9:10 9.5:9 10:10 10.5:9 10.75:8 11:7 11.5:8
12:9 12.5:8 12.75:7 13:8 13.5:7 14:5 14.5:4 14.75:5`
  .trim()
  .split(/\s+/)
  .map((note) => note.split(':').map(Number) as [beat: number, degree: number])

/** Adds a sound that starts at `at` and is a function of its own time. */
function add(out: Float32Array, at: number, seconds: number, sound: (t: number) => number) {
  const start = Math.round(at * RATE)
  const end = Math.min(out.length, start + Math.round(seconds * RATE))
  for (let i = start; i < end; i++) out[i] = (out[i] ?? 0) + sound((i - start) / RATE)
}

/** A gut string under a soft fingertip: the higher an overtone, the weaker it starts and the sooner it dies. */
function pluck(out: Float32Array, at: number, hz: number, gain: number, ring = 1) {
  const overtones = Array.from({ length: 9 }, (_, i) => i + 1).filter((k) => k * hz < 6000)
  add(out, at, ring * 1.5, (t) => {
    const attack = Math.min(1, t / 0.003) * Math.min(1, (ring * 1.5 - t) / 0.05)
    const wave = overtones.reduce(
      (sum, k) =>
        sum +
        (Math.sin(k * 0.72) / k ** 1.35) *
          Math.exp((-t * (2.2 + 1.7 * k)) / ring) *
          Math.sin(TAU * k * hz * t * (1 + 0.0002 * k * k)),
      0,
    )
    return gain * attack * wave
  })
}

/** A hoof on dry ground: a short knock that falls in pitch. */
function hoof(out: Float32Array, at: number, hz: number, gain: number) {
  add(out, at, 0.1, (t) => gain * Math.min(1, t / 0.001) * Math.exp(-t * 55) * Math.sin(TAU * hz * t * (1 - t)))
}

/** `beats` of the dance; the last two end on a chord that rings out. */
export function dance(beats: number): Float32Array {
  const out = new Float32Array(Math.round((beats * BEAT + 0.4) * RATE))
  const end = beats - 1.5
  for (const [beat, degree] of MELODY) if (beat < end) pluck(out, beat * BEAT, pitch(degree), 0.5)
  for (let beat = 0; beat < end; beat++) {
    pluck(out, beat * BEAT, pitch(beat % 4 === 2 ? 3 : 0) / (beat % 2 ? 1 : 2), 0.42, 0.8)
    hoof(out, beat * BEAT, 430, 0.16)
    hoof(out, (beat + 0.5) * BEAT, 560, 0.1)
    hoof(out, (beat + 0.75) * BEAT, 560, 0.07)
  }
  for (const [i, degree] of [0, 3, 5, 7, 10].entries()) {
    pluck(out, end * BEAT + i * 0.035, pitch(degree), 0.36, 1.4)
  }
  // soft knees bring the strings forward without making them loud
  const peak = out.reduce((m, v) => Math.max(m, Math.abs(v)), 0)
  return out.map((v, i) => 0.85 * Math.tanh((1.3 * v) / peak) * Math.min(1, (out.length - i) / 6000))
}
