/*
 * Runs the booking and withdrawal of reminders against the platform's notifications and storage,
 * with the clock and the permission held fixed. A promotion passes through its key and the coming
 * Sunday at six to the phone's list, which the tests read back. All bookings share that list, so
 * the expectations cover the whole of it and not just the new entry.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Promotion } from '@/api/promotions'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { schedulePromoExpiryReminder, withdrawPromoExpiryReminders } from './expiryReminders'

/**
 * Repeats the key that the module keeps to itself. The two must stay equal, or the garbled value
 * below would lie where nobody reads it.
 */
const REGISTRY = 'lanhe:promo-reminder-schedules:v1'
/** By the phone's clock. The 5th is a Sunday. */
const may = (day: number, ...time: number[]) => new Date(2030, 4, day, ...time).getTime()
const SIX = may(5, 18)
const iso = (time: number) => new Date(time).toISOString()

// The 1st is a Wednesday, so the reminder falls (7 - 3) % 7 = 4 days later, at SIX, unless a test
// moves the clock.
beforeEach(() => {
  vi.spyOn(Date, 'now').mockReturnValue(may(1))
  vi.spyOn(notifications, 'permission').mockResolvedValue({ granted: true, canAskAgain: true })
})
afterEach(() => void vi.restoreAllMocks())

// A number is the time that was booked, a string the reason for refusing. Monday the 6th adds (7 -
// 1) % 7 = 6 days and gives the 12th. The row without an id is also too late, which shows that the
// missing id is reported first.
test.each<[string, number, Promotion, number | string]>([
  ['Saturday night', may(4, 23, 59), { id: 'p' }, SIX],
  ['Sunday, just in time', SIX - 1, { id: 'p' }, SIX],
  ['Sunday at six', SIX, { id: 'p' }, 'this_week_reminder_passed'],
  ['Monday', may(6), { id: 'p' }, may(12, 18)],
  ['no id', SIX, { campaignId: 'c' }, 'missing_promotion_id'],
  ['ends at six', may(1), { id: 'p', use_ends_at: iso(SIX) }, 'promotion_expires_before_reminder'],
  ['ends just after', may(1), { id: 'p', use_ends_at: iso(SIX + 1), ends_at: iso(SIX) }, SIX],
  ['an end that is no date', may(1), { id: 'p', expires_at: '周日' }, SIX],
])('claimed: %s', async (_name, now, promo, outcome) => {
  vi.spyOn(Date, 'now').mockReturnValue(now)
  const result = await schedulePromoExpiryReminder(promo)
  expect(result.scheduled ? result.reminderAt.getTime() : result.reason).toBe(outcome)
  // Once for a booking and not at all for a refusal: the user isn't bothered about a packet that
  // gets no reminder.
  expect(notifications.permission).toHaveBeenCalledTimes(Number(result.scheduled))
})

test('claims at once leave one reminder, also behind one that failed and over a garbled registry', async () => {
  await storage.set(REGISTRY, '[1]')
  // Hits the first job where it lists what is booked. The second must still get its turn and book,
  // and the third must find that booking.
  vi.spyOn(notifications, 'scheduled').mockRejectedValueOnce(new Error())
  const promo = { id: 'p', benefit_id: 7, name: '薯条' }
  expect(await Promise.allSettled([promo, promo, promo].map(schedulePromoExpiryReminder))).toMatchObject([
    { status: 'rejected' },
    { value: { duplicate: false } },
    { value: { duplicate: true } },
  ])
  const [only, ...more] = await notifications.scheduled()
  expect([only?.trigger, more]).toEqual([{ type: 'date', at: SIX }, []])
  // The empty campaign_id is left out, and the number 7 has become a text.
  expect(only?.content.data).toEqual({
    kind: 'promo_expiry_reminder',
    schedule_key: '7:current',
    promotion_id: 'p',
    benefit_id: '7',
  })
  expect(JSON.parse((await storage.get(REGISTRY)) ?? '')).toEqual({
    '7:current': { notificationId: only?.id, scheduledFor: iso(SIX) },
  })
})

test('of two for one packet the first stays; withdrawing takes all, but no other kind', async () => {
  const book = (id: string, kind: string, schedule_key: string) =>
    notifications.schedule({ title: '', body: '', data: { kind, schedule_key } }, { type: 'date', at: SIX }, id)
  const ids = async () => (await notifications.scheduled()).map(({ id }) => id)
  // Has the same key as the packet but another kind, so it must survive both the clearing of
  // duplicates and the withdrawal.
  await book('alarm', 'wake', 'p:w1')
  await book('first', 'promo_expiry_reminder', 'p:w1')
  await book('second', 'promo_expiry_reminder', 'p:w1')
  await book('other', 'promo_expiry_reminder', 'q:w1')
  expect(await schedulePromoExpiryReminder({ id: 'p', period_key: 'w1' })).toMatchObject({ notificationId: 'first' })
  expect(await ids()).toEqual(['alarm', 'first', 'other'])
  // Goes by kind and not by key, so the reminder of packet q goes too.
  await withdrawPromoExpiryReminders()
  expect(await ids()).toEqual(['alarm'])
})

test('without the permission nothing is booked', async () => {
  const refused = { granted: false, canAskAgain: false }
  vi.spyOn(notifications, 'permission').mockResolvedValue(refused)
  vi.spyOn(notifications, 'requestPermission').mockResolvedValue(refused)
  expect(await schedulePromoExpiryReminder({ id: 'p' })).toEqual({ scheduled: false, reason: 'permission_denied' })
  expect(await notifications.scheduled()).toEqual([])
})
