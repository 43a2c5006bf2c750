import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { haptics } from '@/platform/haptics'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer } from '@/platform/sound/contract'
import { leavableApp } from '@/services/speaking/lateReturn.testing'
import { speech } from '@/services/speaking/speech'
import { alertReady } from './readyAlert'
import { normalizeTrackedOrder } from './trackedOrder'

/** The numbers that were begun, in their order. No sound ends by itself. */
const called: string[] = []
const fetched = new Set<string>()
let leaveFor: (ms: number) => void

beforeEach(() => {
  vi.useFakeTimers()
  called.length = 0
  leaveFor = leavableApp()
  vi.spyOn(haptics, 'vibrate').mockReturnValue()
  vi.spyOn(audio, 'createPlayer').mockImplementation((source) => {
    const [number] = /(?<=取餐号 )\d+/.exec(decodeURIComponent(String(source))) ?? []
    if (number) called.push(number)
    return { play() {}, pause() {}, remove() {}, onStatus: () => () => {} } as unknown as AudioPlayer
  })
})
afterEach(async () => {
  speech.stop()
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const aSecond = () => vi.advanceTimersByTimeAsync(1000)

async function callMeal(pickup_no: string) {
  alertReady(normalizeTrackedOrder({ id: pickup_no, pickup_no }), () => !fetched.has(pickup_no))
  await aSecond()
  expect(called.at(-1)).toBe(pickup_no)
}

function answerAloud() {
  const answer = { pause() {} }
  speech.claim(answer, 'chat')
  return () => speech.release(answer)
}

test.each<[string, string[], (endAnswer: () => void) => void]>([
  ['is said again once that is through', ['1', '1'], (endAnswer) => endAnswer()],
  ['is not, if the meal was fetched meanwhile', ['2'], (endAnswer) => [endAnswer(), fetched.add('2')]],
  ['is not to whoever comes back after an hour', ['3'], () => [leaveFor(3_600_000), speech.stop()]],
])('a number that an answer has cut off %s', async (_case, numbers, happen) => {
  await callMeal(numbers[0] ?? '')
  const endAnswer = answerAloud()
  await aSecond()
  expect(called).toHaveLength(1)
  happen(endAnswer)
  await aSecond()
  expect(called).toEqual(numbers)
})

test('whoever ends the call with the talk bar has heard enough', async () => {
  await callMeal('4')
  speech.stop()
  await aSecond()
  expect(called).toEqual(['4'])
})

test('a second meal does not wait for the first number', async () => {
  await callMeal('5')
  answerAloud()
  await callMeal('6')
  speech.stop()
  await aSecond()
  expect(called).toEqual(['5', '6', '5'])
})
