import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pause } from '@/lib/pause'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { putOffNotifyQuestion } from './byKind'
import { cancelScheduled, remindScheduled } from './preOrders'

const NOW = Date.parse('2030-05-01T00:00:00Z')
const GRANTED = { granted: true, canAskAgain: true }

beforeEach(() => {
  vi.spyOn(Date, 'now').mockReturnValue(NOW)
  vi.spyOn(notifications, 'permission').mockResolvedValue(GRANTED)
})
afterEach(() => void vi.restoreAllMocks())

const address = (line: string) => line.replace('主人', '老板')
const booking = (id: number, inSeconds: number) => ({ id, deliver_at: new Date(NOW + inSeconds * 1000).toISOString() })
const remind = (id: number, inSeconds: number) => remindScheduled(booking(id, inSeconds), address)
const keptKeys = async () => Object.keys(JSON.parse((await storage.get('lanhe_sched_reminders')) ?? '{}'))
const ringing = async () =>
  (await notifications.scheduled()).map(
    ({ content, trigger }) => `${content.data?.scheduleId} in ${'at' in trigger && (trigger.at - NOW) / 1000}`,
  )

test('a meal is announced once, when it is due, in the words of its way', async () => {
  const schedule = { ...booking(1, 61), fulfillment: 'delivery' }
  const id = await remindScheduled(schedule, address)
  expect(await remindScheduled(schedule, address)).toBe(id)
  expect(await notifications.scheduled()).toMatchObject([
    {
      content: { body: '老板，早点送到门口啦，快去开门拿～趁热吃！', data: { kind: 'doujuan_sched', scheduleId: 1 } },
      trigger: { at: NOW + 61_000 },
    },
  ])
  expect(await keptKeys()).toEqual([`1@${schedule.deliver_at}`])
})

test('nothing is set for a meal that is due now, has no time, or without the permission', async () => {
  const set = [await remind(1, 60), await remindScheduled({ id: 2, deliver_at: '明早' }, address)]
  vi.spyOn(notifications, 'permission').mockResolvedValue({ ...GRANTED, granted: false })
  vi.spyOn(notifications, 'requestPermission').mockRejectedValue(new Error())
  expect([...set, await remind(3, 600)]).toEqual([null, null, null])
  expect(await ringing()).toEqual([])
})

test('a meal that is booked in a call and cancelled in it brings no question during the call, and no reminder', async () => {
  const permission = vi.spyOn(notifications, 'permission').mockResolvedValue({ ...GRANTED, granted: false })
  const ask = vi.spyOn(notifications, 'requestPermission').mockImplementation(async () => {
    permission.mockResolvedValue(GRANTED)
    return GRANTED
  })
  const endCall = putOffNotifyQuestion()
  const acts = [remind(1, 600), remind(2, 600), cancelScheduled({ id: 2 }, null, address)]
  await pause(10)
  expect(ask).not.toHaveBeenCalled()
  endCall()
  await Promise.all(acts)
  expect(await ringing()).toEqual(['1 in 600'])
})

test('five at once are all kept, also behind one that the phone refuses', async () => {
  vi.spyOn(notifications, 'schedule').mockRejectedValueOnce(new Error())
  const outcomes = await Promise.allSettled([0, 1, 2, 3, 4, 5].map((id) => remind(id + 1, 600)))
  expect(outcomes[0]?.status).toBe('rejected')
  expect(await keptKeys()).toHaveLength(5)
})

test("a cancellation takes all of the booking's times but its next one, and nobody else's", async () => {
  await Promise.all([remind(1, 100), remind(1, 200), remind(1, 300), remind(12, 100)])
  expect(await cancelScheduled({ id: 1 }, booking(1, 300), address)).toBe(2)
  expect(await ringing()).toEqual(['1 in 300', '12 in 100'])
  expect(await cancelScheduled({ id: 1 }, booking(2, 400), address)).toBe(1)
  expect(await ringing()).toEqual(['12 in 100', '2 in 400'])
})

test('storage that fails for a moment loses no entry, doubles no reminder and leaves none behind', async () => {
  await remind(1, 100)
  vi.spyOn(storage, 'get').mockRejectedValueOnce(new Error())
  await remind(2, 100)
  expect(await keptKeys()).toEqual([`1@${booking(1, 100).deliver_at}`])
  await remind(2, 100)
  expect(await ringing()).toEqual(['1 in 100', '2 in 100'])
  await cancelScheduled({ id: 2 }, null, address)
  expect(await ringing()).toEqual(['1 in 100'])
})
