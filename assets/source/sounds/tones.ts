import { wav } from '../../../server/media/voice'

/** The two tones of the app, computed sample by sample: a struck bar for the chime, a soft hum for the ring. */

interface Note {
  at: number
  hz: number
  gain: number
}

/** A struck wooden bar: its overtones are not whole multiples, and the higher ones die first. */
function struck(t: number, hz: number): number {
  if (t < 0) return 0
  const attack = Math.min(1, t / 0.004)
  const wave = (ratio: number, gain: number, decay: number) =>
    gain * Math.exp(-t * decay) * Math.sin(2 * Math.PI * hz * ratio * t)
  return attack * (wave(1, 1, 5) + wave(2, 0.22, 8) + wave(3.93, 0.2, 22) + wave(9.2, 0.05, 60))
}

/** "Your meal is ready", and a call that was answered: two rising notes and a light third above them. */
export function chime(): Buffer {
  const notes: Note[] = [
    { at: 0, hz: 659.26, gain: 0.8 },
    { at: 0.13, hz: 880, gain: 0.85 },
    { at: 0.26, hz: 1318.51, gain: 0.6 },
  ]
  return tone(22050, 1.25, 0.7, (t) => notes.reduce((sum, n) => sum + n.gain * struck(t - n.at, n.hz), 0))
}

/** 嘟——嘟——: two warm hums and a rest, long enough for the slowest answer. */
export function ring(): Buffer {
  const period = 2.2
  const hums = [0, 0.62]
  return tone(11025, 3 * period, 0.4, (t) => {
    const inPeriod = t % period
    return hums.reduce((sum, start) => {
      const age = inPeriod - start
      if (age < 0 || age > 0.5) return sum
      const swell = Math.sin((Math.PI / 2) * Math.min(1, age / 0.06, (0.5 - age) / 0.12)) ** 2
      const hz = 440
      const hum = Math.sin(2 * Math.PI * hz * t) + 0.5 * Math.sin(2 * Math.PI * hz * 1.25 * t)
      return sum + swell * (hum + 0.12 * Math.sin(4 * Math.PI * hz * t))
    }, 0)
  })
}

/** 16-bit mono with the given peak, faded out over the last 80 ms so that it never ends in a click. */
function tone(rate: number, seconds: number, loudest: number, sample: (t: number) => number): Buffer {
  const count = Math.round(rate * seconds)
  const values = Float64Array.from({ length: count }, (_, i) => {
    const left = (count - i) / rate
    return sample(i / rate) * Math.min(1, left / 0.08)
  })
  const peak = values.reduce((max, v) => Math.max(max, Math.abs(v)), 0)
  const samples = Buffer.alloc(count * 2)
  values.forEach((v, i) => {
    samples.writeInt16LE(Math.round((v / peak) * loudest * 32767), i * 2)
  })
  return wav(samples, rate)
}
