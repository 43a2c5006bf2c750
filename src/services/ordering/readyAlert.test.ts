/*
 * Plays through the spoken call of a ready meal on fake timers, with a player that only records
 * which number was begun. Each case calls a meal, lets another voice, a stop or an open microphone
 * interfere, and then looks at the recorded numbers. The alert remembers called orders for as long
 * as its module lives, so every meal here needs a number of its own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { haptics } from '@/platform/haptics'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer } from '@/platform/sound/contract'
import { setMicOpen } from '@/services/listening/openMic'
import { speech } from '@/services/speaking/speech'
import { alertReady } from './readyAlert'
import { normalizeTrackedOrder } from './trackedOrder'

/** The numbers that were begun, in their order. No sound ends by itself. */
const called: string[] = []
const fetched = new Set<string>()
const caller = {}

beforeEach(() => {
  vi.useFakeTimers()
  called.length = 0
  vi.spyOn(haptics, 'vibrate').mockReturnValue()
  vi.spyOn(audio, 'createPlayer').mockImplementation((source) => {
    // The connecting sound has no number in its source, so it leaves no trace in the list.
    const [number] = /(?<=取餐号 )\d+/.exec(decodeURIComponent(String(source))) ?? []
    if (number) called.push(number)
    return { play() {}, pause() {}, remove() {}, onStatus: () => () => {} } as unknown as AudioPlayer
  })
})
// Voices and microphone are ended before the timers run out, because a waiting repeat looks again
// every 200 ms for as long as either is active.
afterEach(async () => {
  speech.stop()
  setMicOpen(caller, false)
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/**
 * Long enough for the 700 ms before the number is spoken, and for several looks of a waiting
 * repeat.
 */
const aSecond = () => vi.advanceTimersByTimeAsync(1000)

async function callMeal(pickup_no: string) {
  alertReady(normalizeTrackedOrder({ id: pickup_no, pickup_no }), () => !fetched.has(pickup_no))
  await aSecond()
  expect(called.at(-1)).toBe(pickup_no)
}

function speakAs(owner: string) {
  const voice = { pause() {} }
  speech.claim(voice, owner)
  return () => speech.release(voice)
}

test.each<[string, string[], (endAnswer: () => void) => void]>([
  ['is said again once that is through', ['1', '1'], (endAnswer) => endAnswer()],
  ['is not, if the meal was fetched meanwhile', ['2'], (endAnswer) => [endAnswer(), fetched.add('2')]],
  [
    'is not to whoever comes back after an hour',
    ['3'],
    () => [vi.setSystemTime(Date.now() + 3_600_000), speech.stop()],
  ],
  ['is not to a caller who speaks', ['4'], (endAnswer) => [setMicOpen(caller, true, true), endAnswer()]],
])('a number that an answer has cut off %s', async (_case, numbers, happen) => {
  await callMeal(numbers[0] ?? '')
  const endAnswer = speakAs('chat')
  await aSecond()
  expect(called).toHaveLength(1)
  happen(endAnswer)
  await aSecond()
  expect(called).toEqual(numbers)
})

test.each<[string, string, () => void]>([
  ['ends it with the talk bar', '5', () => speech.stop()],
  ['lets a letter be read on', '6', () => setTimeout(speakAs('reader'), 100)],
])('whoever %s has heard enough', async (_how, number, press) => {
  await callMeal(number)
  press()
  await aSecond()
  expect(called).toEqual([number])
})

test('a second meal does not wait for the first number', async () => {
  await callMeal('7')
  speakAs('chat')
  await callMeal('8')
  // Nothing else sounds when 8 is stopped, so it is not repeated, while 7 was still waiting for
  // quiet.
  speech.stop()
  await aSecond()
  expect(called).toEqual(['7', '8', '7'])
})
