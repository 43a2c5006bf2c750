/*
 * Checks the voice room against a made-up component: what works without one or with an unwilling
 * one, and how a join can end. `roomThat` hands out its set of handlers along with the room, so a
 * test can see whether the join took its listener away.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { VoiceRoomBridge } from './contract'
import { createVoiceRoom } from './voiceRoom'

afterEach(() => void vi.useRealTimers())

/** A component whose `join` does this with the way to report a room state. */
function roomThat(join: (report: (state: object) => void) => Promise<unknown>, isAvailable = (): unknown => true) {
  const handlers = new Set<(payload: unknown) => void>()
  const bridge: Partial<VoiceRoomBridge> = {
    isAvailable,
    addListener(_event, handler) {
      handlers.add(handler)
      return { remove: () => void handlers.delete(handler) }
    },
    join: () =>
      join((state) => {
        for (const handler of handlers) handler(state)
      }),
  }
  return { ...createVoiceRoom(bridge as VoiceRoomBridge), handlers }
}

test('without the component a room can be left, but not joined, muted or interrupted', async () => {
  const room = createVoiceRoom(null)
  room.addRtcListener('onRtcError', () => {}).remove()
  expect([await room.leaveRtcRoom(), await room.resumeRtcAudio()]).toEqual([{ ok: true }, { ok: true }])
  // "yes" is not `true`, and `JSON.parse('')` throws: both must count as unavailable.
  const unwilling = [() => 'yes', () => JSON.parse('')].map((isAvailable) => roomThat(async () => {}, isAvailable))
  const steps = [room, ...unwilling].map(
    ({ joinRtcRoom }) =>
      () =>
        joinRtcRoom({}),
  )
  // The steps are functions, so each promise is made only when its rejection is awaited.
  for (const step of [...steps, () => room.setRtcMuted(true), room.beginRtcBargeIn]) {
    await expect(step()).rejects.toThrow('RTC_NATIVE_UNAVAILABLE')
  }
})

// The last two run out of time for different reasons: "remote-left" settles nothing, and in the
// other the room is joined but the request never settles.
test.each<[string, Parameters<typeof roomThat>[0]]>([
  ['joined', async (report) => report({ state: 'joined' })],
  ['RTC_JOIN_5', async (report) => report({ state: 'error', code: 5 })],
  ['RTC_JOIN_ERROR', async (report) => report({ state: 'error' })],
  ['RTC_JOIN_TIMEOUT', async (report) => report({ state: 'remote-left' })],
  ['RTC_JOIN_TIMEOUT', (report) => new Promise(() => report({ state: 'joined' }))],
])('a join ends with %s, and leaves no listener or timer', async (outcome, join) => {
  vi.useFakeTimers()
  const room = roomThat(join)
  // Both outcomes become text at once, so a rejection is handled before the clock moves.
  const ended = room.joinRtcRoom({}).then(
    ({ state }) => state,
    ({ message }) => message,
  )
  // 8000 is the default limit. Moving by 0 lets the promises settle long before it, so the timer
  // count shows that the limit was cancelled.
  await vi.advanceTimersByTimeAsync(outcome === 'RTC_JOIN_TIMEOUT' ? 8000 : 0)
  expect([await ended, room.handlers.size, vi.getTimerCount()]).toEqual([outcome, 0, 0])
})
