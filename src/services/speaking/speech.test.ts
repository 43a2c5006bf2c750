/*
 * Checks who may sound beside whom, and how the loudness of the speaking player becomes the
 * opening of a mouth. The fake players record their pauses and pass made-up samples to the meter,
 * while the fake clock decides when a voice counts as silent.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { speech } from './speech'

function player() {
  let listener: ((frames: ArrayLike<number>) => void) | undefined
  return {
    pause: vi.fn(),
    setSampling: vi.fn(),
    onSamples: (next: (frames: ArrayLike<number>) => void) => {
      listener = next
      return () => {
        listener = undefined
      }
    },
    /** Sounds at a constant loudness. */
    sound: (loudness: number) => listener?.(Array(64).fill(loudness)),
  }
}

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  // Claims live in the module and would otherwise reach into the next test.
  speech.stop()
  vi.useRealTimers()
})

test('a voice silences all but the background sounds of its own owner', () => {
  const [chime, call, reader] = [player(), player(), player()]
  expect(speech.claim(chime, 'pickup', { ambient: true })).toBe(true)
  expect(speech.claim(call, 'pickup')).toBe(true)
  // A second claim replaces the player's first one, so a player never pauses itself.
  speech.claim(call, 'pickup')
  expect([chime.pause, call.pause].map((pause) => pause.mock.calls.length)).toEqual([0, 0])
  speech.claim(reader, 'reader')
  expect([chime.pause, call.pause].map((pause) => pause.mock.calls.length)).toEqual([1, 1])
  speech.stop('pickup')
  expect(reader.pause).not.toHaveBeenCalled()
  speech.stop('reader')
  expect(reader.pause).toHaveBeenCalledOnce()
  expect(speech.claim(null)).toBe(false)
})

test('the mouth follows the latest voice, relative to its loudest moments', () => {
  const [voice, music] = [player(), player()]
  speech.claim(voice, 'face')
  expect(speech.level()).toBeNull()
  speech.claim(music, 'face', { ambient: true })
  voice.sound(0.4)
  // An ambient claim starts no meter, so this louder sound reaches nobody.
  music.sound(0.9)
  expect(speech.level()).toBe(1)
  voice.sound(0.2)
  // The peak has decayed to 0.4 × 0.995 = 0.398, and 0.2 / 0.398 is about 0.503, which opens the
  // mouth to about 0.55.
  expect(speech.level()).toBeCloseTo((0.5 / 0.995 - 0.12) / 0.7)
  voice.sound(0.04)
  expect(speech.level()).toBe(0)
  // A level is still given at exactly 350 ms, so it takes one more.
  vi.advanceTimersByTime(351)
  expect(speech.level()).toBeNull()
  voice.sound(0.4)
  speech.release(voice)
  expect(speech.level()).toBeNull()
  expect(voice.setSampling).toHaveBeenLastCalledWith(false)
})
