import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAiConsent } from '@/api/consent'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer } from '@/platform/sound/contract'
import { leavableApp } from '@/services/speaking/lateReturn.testing'
import { sayLine } from '@/services/speaking/sayLine'
import { speech } from '@/services/speaking/speech'
import { createSpeechQueue } from './speechQueue'
import { LINE_MS, listenToSpeaker } from './turn.testing'

let spoken: string[]
let leaveFor: (ms: number) => void

beforeEach(async () => {
  await setAiConsent(true)
  vi.useFakeTimers()
  spoken = listenToSpeaker()
  leaveFor = leavableApp()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function speaking(...lines: string[]) {
  const around = { muted: () => false, userOwnsTurn: vi.fn(() => false), onLine() {}, onQuiet: vi.fn() }
  const voice = createSpeechQueue({ owner: 'chat', ...around })
  const floor = voice.takeFloor()
  lines.forEach(floor.say)
  return { ...around, voice, floor }
}

const pass = vi.advanceTimersByTimeAsync

test('it is quiet only when the turn is finished and its last line is over', async () => {
  const { floor, onQuiet } = speaking('一')
  await pass(2 * LINE_MS)
  floor.say('二')
  floor.finish()
  expect(onQuiet).not.toHaveBeenCalled()
  await pass(LINE_MS)
  expect(onQuiet).toHaveBeenCalledOnce()
})

test('a player that never reports anything holds the queue only for a while', async () => {
  const mute: Partial<AudioPlayer> = { play() {}, remove() {}, onStatus: () => () => {} }
  vi.mocked(audio.createPlayer).mockReturnValueOnce(mute as AudioPlayer)
  speaking('四个字的', '二')
  await pass(2500 + 4 * 250 - 1)
  expect(spoken).toEqual([])
  await pass(1)
  expect(spoken).toEqual(['二'])
})

test.each<[string, () => unknown, string[]]>([
  ['another voice of the app', () => sayLine('餐好了', { owner: 'pickup' }), ['一', '餐好了']],
  ['a press of a talk bar', () => speech.stop(), ['一']],
  ['the quiet after an hour away', () => leaveFor(3_600_000), ['一']],
  ['that quiet, when nothing was being said', () => pass(5 * LINE_MS).then(() => leaveFor(3_600_000)), ['一', '二']],
])('the next line does not cut into %s', async (_what, breakIn, expected) => {
  const { floor } = speaking('一', '二')
  await breakIn()
  await pass(10)
  floor.say('三')
  await pass(5 * LINE_MS)
  expect(spoken).toEqual(expected)
})

test('a late line waits while the user speaks, and opens the next spoken turn of its conversation', async () => {
  const { voice, userOwnsTurn } = speaking()
  userOwnsTurn.mockReturnValue(true)
  voice.speakLate('别人的篮子')
  voice.dropParked()
  voice.speakLate('篮子')
  const next = voice.takeFloor()
  next.takeParked()
  expect(spoken).toEqual([])
  next.say('一')
  await pass(3 * LINE_MS)
  expect(spoken).toEqual(['篮子', '一'])
})
