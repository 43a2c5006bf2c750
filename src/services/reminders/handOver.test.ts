import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { handRemindersTo } from './handOver'

const NOW = Date.parse('2026-05-03T12:00:00Z')
const HOUR = 3_600_000
const REFUSED = new Error('refused')

const content = (owner?: string) => ({ title: '豆卷', body: '交房租', data: { kind: 'butler_note', owner } })
const remind = (id: string, owner?: string, hours = 5) =>
  notifications.schedule(content(owner), { type: 'date', at: NOW + hours * HOUR }, id)
const ringing = async () => (await notifications.scheduled()).map(({ id }) => id).sort()

beforeEach(() => void vi.useFakeTimers({ now: NOW, toFake: ['Date'] }))
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test("a member's reminders wait while another one is signed in, and come back unless their time has passed", async () => {
  await Promise.all([remind('alarm'), remind('guest', 'guest'), remind('later', 'u:1'), remind('soon', 'u:1', 1)])
  const yearly = { type: 'yearly', month: 0, day: 2, hour: 10, minute: 0 } as const
  await notifications.schedule(content('u:1'), yearly, 'birthday')
  await handRemindersTo('u:2')
  expect(await ringing()).toEqual(['alarm', 'guest'])

  await remind('other', 'u:2')
  vi.setSystemTime(NOW + 2 * HOUR)
  await handRemindersTo('u:1')
  expect(await ringing()).toEqual(['alarm', 'birthday', 'guest', 'later'])
  expect(await notifications.scheduled()).toContainEqual(
    expect.objectContaining({ trigger: yearly, content: { ...content('u:1'), channelId: 'doujuan-butler' } }),
  )

  // One that its owner withdraws afterwards stays away.
  await notifications.cancel('later')
  await handRemindersTo('u:1')
  expect(await ringing()).not.toContain('later')
})

test.each([
  ['reading', () => vi.spyOn(storage, 'get').mockRejectedValue(REFUSED)],
  ['writing', () => vi.spyOn(storage, 'set').mockResolvedValue()],
  ['cancelling', () => vi.spyOn(notifications, 'cancel').mockRejectedValue(REFUSED)],
  ['scheduling', () => vi.spyOn(notifications, 'schedule').mockRejectedValue(REFUSED)],
])('no reminder is lost or doubled while %s fails', async (_, fail) => {
  await remind('first', 'u:1')
  await handRemindersTo('u:2')
  await remind('second', 'u:1')
  const fault = fail()
  for (const user of ['u:2', 'u:1']) await handRemindersTo(user)
  fault.mockRestore()
  await handRemindersTo('u:1')
  expect(await ringing()).toEqual(['first', 'second'])
})
