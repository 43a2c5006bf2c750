/*
 * Checks the weigh-in reminder by comparing what is still scheduled, what is stored under KEY and
 * what the user is told. The clock is faked, so a permission answer can be held back for five
 * seconds while a stop gives up after its own three. The module's memory of a running switch-on or
 * a residue lives on from test to test, so a switch-on has to be let through before its test ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { notifications } from '@/platform/notifications'
import { getSlimRemind, pauseRemindLine, setSlimRemind, slimLateResidue, stopSlimRemind } from './slimRemind'

const KEY = 'lanhe:doujuan-slim-remind:v1'
const GRANTED = { granted: true, canAskAgain: true }

const scheduled = async () =>
  (await notifications.scheduled()).map(
    ({ content, trigger }) => `${content.data?.kind} ${'hour' in trigger && trigger.hour}`,
  )
const schedule = (kind: string) =>
  notifications.schedule({ title: '', body: '', data: { kind } }, { type: 'daily', hour: 5, minute: 0 })
const fails = (step: 'cancel' | 'scheduled') => vi.spyOn(notifications, step).mockRejectedValue(new Error('no'))

/** The user looks at the permission question for five seconds. */
const hesitate = (answer = GRANTED) =>
  vi.mocked(notifications.permission).mockImplementationOnce(() => new Promise((ok) => setTimeout(ok, 5000, answer)))

/**
 * Advancing by 0 lets the switch-on reach the permission question; a stop called sooner would turn
 * it back before it asked. The 3000 ms are the stop's whole wait, which leaves two of the user's
 * five seconds for the caller to advance.
 */
async function stopAfterItsWait() {
  await vi.advanceTimersByTimeAsync(0)
  const stop = stopSlimRemind()
  await vi.advanceTimersByTimeAsync(3000)
  return stop
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(notifications, 'permission').mockResolvedValue(GRANTED)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('quick switches take effect in order, and leave one reminder or none', async () => {
  await Promise.all([setSlimRemind(true, 6, 30), setSlimRemind(true, 8, 0)])
  expect(await scheduled()).toEqual(['doujuan_slim 8'])
  expect(await getSlimRemind()).toMatchObject({ on: true, hour: 8 })
  await Promise.all([setSlimRemind(true), setSlimRemind(false)])
  expect([await scheduled(), (await getSlimRemind())?.on]).toEqual([[], false])
})

test('a stop is confirmed, and then needs no words', async () => {
  await setSlimRemind(true)
  const result = await stopSlimRemind()
  expect([result, pauseRemindLine(result)]).toEqual([{ state: 'off', at: '07:30', steps: [] }, null])
})

test.each([
  ['switching off', () => setSlimRemind(false), null],
  ['a stop', stopSlimRemind, { state: 'off', at: '07:30', steps: ['foreign_id'] }],
])('%s sweeps its own kind and spares the alarm that a stale id names', async (_name, off, result) => {
  // No hour or minute is stored, so the state is read as 07:30, and that is the time the stop
  // reports.
  localStorage.setItem(KEY, JSON.stringify({ on: true, id: await schedule('wake') }))
  await schedule('doujuan_slim')
  expect([await off(), await scheduled()]).toEqual([result, ['wake 5']])
})

test.each([
  [['cancel'], 'residue', '不过早上06:45 那个称体重的提醒没关掉'],
  [['scheduled'], 'unknown', '还没确认关掉'],
  [['cancel', 'scheduled'], 'unknown', '我没撤成，手机也不让我核对'],
] as const)('when %j fails, a stop does not say "off"', async (steps, state, words) => {
  await setSlimRemind(true, 6, 45)
  for (const step of steps) fails(step)
  const result = await stopSlimRemind()
  expect([result.state, pauseRemindLine(result)]).toEqual([state, expect.stringContaining(words)])
  // Holds even when only the listing failed and the cancel went through: without a fresh, empty
  // list nothing counts as off.
  expect((await getSlimRemind())?.on).toBe(true)
})

test('a reminder that will not go is not doubled', async () => {
  const id = await setSlimRemind(true)
  fails('cancel')
  expect(await setSlimRemind(true, 8, 0)).toEqual({ error: 'cancel_failed', id })
  expect(await scheduled()).toEqual(['doujuan_slim 7'])
})

test('a stop overtakes the switch-on that waits for the permission, and the one behind it', async () => {
  hesitate()
  const switches = [setSlimRemind(true, 6, 30), setSlimRemind(true, 8, 0)]
  // The time is 08:00 because only the latest switch-on is remembered as on its way, though the
  // first one holds the queue.
  expect(await stopAfterItsWait()).toEqual({ state: 'pending', at: '08:00', steps: ['inflight'] })
  await vi.advanceTimersByTimeAsync(2000)
  expect(await Promise.all(switches)).toEqual([null, null])
  expect([await scheduled(), (await getSlimRemind())?.on]).toEqual([[], false])
})

test('a permission refused after the stop leaves the reminder shown as off', async () => {
  hesitate({ granted: false, canAskAgain: false })
  vi.spyOn(notifications, 'requestPermission').mockResolvedValue({ granted: false, canAskAgain: false })
  void setSlimRemind(true)
  await stopAfterItsWait()
  await vi.advanceTimersByTimeAsync(2000)
  // The stop stored "on" when it gave up waiting, and a refused switch-on stores nothing. The off
  // comes from the check behind it, which finds no reminder listed.
  expect((await getSlimRemind())?.on).toBe(false)
})

test('what an overtaken switch-on could not take back, the next stop finds', async () => {
  hesitate()
  const switching = setSlimRemind(true)
  await stopAfterItsWait()
  const cancel = fails('cancel')
  await vi.advanceTimersByTimeAsync(2000)
  expect(await getSlimRemind()).toMatchObject({ on: true, id: await switching, residue: true })
  cancel.mockRestore()
  // Now only the residue kept in memory knows the time. The sweep would find the notification
  // without it, but `at` would be null.
  localStorage.removeItem(KEY)
  expect(await stopSlimRemind()).toEqual({ state: 'off', at: '07:30', steps: [] })
  expect([await scheduled(), slimLateResidue()]).toEqual([[], null])
})

test('a switch-on right after a stop holds', async () => {
  await setSlimRemind(true)
  // The stop looks for a switch-on before this one registers, and this one waits until the stop
  // has ended. In the other order the stop would overtake it.
  await Promise.all([stopSlimRemind(), setSlimRemind(true, 8, 0)])
  expect([await scheduled(), (await getSlimRemind())?.on]).toEqual([['doujuan_slim 8'], true])
})
