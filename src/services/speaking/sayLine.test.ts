/*
 * Speaks lines through a fake player on a fake clock and checks, for each way a line can end, that
 * its promise settles with the right answer, its player is removed once and no timer is left. The
 * speech arbiter itself takes part; the player and the app's state are replaced. A second table
 * withdraws consent to the AI and looks at which texts still end up in the address of a sound.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTtsUrl } from '@/api/addresses'
import { setAiConsent } from '@/api/consent'
import { addressed, fixedLine } from '@/lib/fixedLine'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer, PlayerStatus } from '@/platform/sound/contract'
import { leavableApp } from './lateReturn.testing'
import { sayLine } from './sayLine'
import { speech } from './speech'

function fakePlayer() {
  let listener: (status: PlayerStatus) => void = () => {}
  const player = { play: vi.fn(), pause: vi.fn(), remove: vi.fn(), setSampling: vi.fn(), onSamples: () => () => {} }
  return Object.assign(player as Partial<AudioPlayer> as AudioPlayer, {
    // sayLine hands its listener over here, and `report` then calls it in place of the platform.
    onStatus: (next: typeof listener) => {
      listener = next
      return () => {}
    },
    // Whatever a test leaves out describes a loaded player, playing at 0 of 3 seconds. That
    // already counts as a beginning, unless an error comes with it.
    report: (status: Partial<PlayerStatus>) =>
      listener({ loaded: true, playing: true, finished: false, currentTime: 0, duration: 3, error: null, ...status }),
  })
}

let player: ReturnType<typeof fakePlayer>
let leaveFor: (ms: number) => void

beforeEach(async () => {
  await setAiConsent(true)
  vi.useFakeTimers()
  player = fakePlayer()
  vi.spyOn(audio, 'createPlayer').mockImplementation(() => player)
  // Must come before a line is spoken, because sayLine subscribes to the app's state as it starts.
  leaveFor = leavableApp()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const begun = () => player.report({ currentTime: 0.2 })

// The flag tells whether a sound came before the end. For the stall, five characters may sound for
// 8000 + 5 × 300 = 9500 ms, so 10 seconds are too long.
test.each<[string, boolean, (line: { stop(): void }) => unknown]>([
  ['it was spoken to its end', true, () => [begun(), player.report({ finished: true, playing: false })]],
  ['it stands at its end without saying so', true, () => [begun(), player.report({ playing: false, currentTime: 3 })]],
  ['the sound failed', false, () => player.report({ error: 'no network' })],
  ['its screen stopped it', true, (line) => [begun(), line.stop()]],
  ['someone else speaks', true, () => [begun(), speech.claim(fakePlayer(), 'face')]],
  ['the user begins to talk', false, () => speech.stop()],
  ['no sound ever comes', false, () => vi.advanceTimersByTime(12_000)],
  ['the user comes back after an hour', true, () => [begun(), leaveFor(3_600_000)]],
  ['the sound stalls', true, () => [begun(), vi.advanceTimersByTime(10_000)]],
])('a line is over and its player gone when %s', async (_when, heard, happen) => {
  const line = sayLine('你的餐好了', { owner: 'pickup' })
  expect(player.play).toHaveBeenCalledOnce()
  expect(player.remove).not.toHaveBeenCalled()
  happen(line)
  expect(await line.done).toBe(heard)
  expect(player.remove).toHaveBeenCalledOnce()
  // Whichever watchdog was running, for the beginning or for the end, has to be cleared.
  expect(vi.getTimerCount()).toBe(0)
})

// The error is thrown inside sayLine's own `try`, so the caller gets false and no rejection.
test('a player that can not be made ends the line, too', async () => {
  vi.mocked(audio.createPlayer).mockImplementation(() => {
    throw new Error('no audio')
  })
  expect(await sayLine('好', { owner: 'chat' }).done).toBe(false)
})

const GREETING = fixedLine('主人，我在呢。')

test.each([
  ['what the user said', '明天15:00提醒你给王秀兰还五万块', {}, null],
  ['a fixed line', GREETING, {}, GREETING],
  ['a fixed line with the form of address that the user chose', addressed(GREETING, '阿墨，我在呢。'), {}, GREETING],
  ['what is no secret', 'A12 号，你的餐好了', { source: openTtsUrl('A12 号，你的餐好了') }, 'A12 号，你的餐好了'],
])('without consent to the AI: %s', async (_what, text, options, sent) => {
  await setAiConsent(false)
  const line = sayLine(text, { owner: 'butler', ...options })
  // Nothing has sounded yet, so `done` gives false even for a line that did get a player.
  line.stop()
  expect(await line.done).toBe(false)
  const addresses = vi.mocked(audio.createPlayer).mock.calls.map(([source]) => new URL(String(source)))
  expect(addresses.map(({ searchParams }) => searchParams.get('text'))).toEqual(sent === null ? [] : [sent])
})
