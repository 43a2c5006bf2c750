import type { Promotion } from '@/api/promotions'
import { KIND_PROMO_EXPIRY } from '@/constants/notificationKinds'
import { createChain } from '@/lib/chain'
import { fieldsOf } from '@/lib/shape'
import { timeOf } from '@/lib/timeOf'
import { storage } from '@/platform/storage'
import { askPermission, remindersOf, withdrawAll } from '@/services/reminders/byKind'
import { readFailed, readRecord, valueOr, writeRecord } from '@/services/storage/record'
import { firstOf, promoTitle } from './promotion'

// One notification for each claimed red packet, on the Sunday evening on which it ends. Whether there is
// one already is asked of the phone; the registry only keeps a note of what was booked.

const REGISTRY_KEY = 'lanhe:promo-reminder-schedules:v1'

type Refusal =
  'missing_promotion_id' | 'this_week_reminder_passed' | 'promotion_expires_before_reminder' | 'permission_denied'

export type PromoReminderResult =
  | { scheduled: false; reason: Refusal }
  | { scheduled: true; duplicate: boolean; notificationId: string; reminderAt: Date }

const reminders = remindersOf(KIND_PROMO_EXPIRY, {
  id: 'promo-reminders',
  name: '红包到期提醒',
  description: '提醒已经领取、即将在本周结束的岚禾红包',
  importance: 'default',
  vibrate: [0, 220, 140, 220],
  sound: true,
})
/** A job must see the notification of the job before it. */
const inTurn = createChain()

function scheduleKey(promo: Promotion): string | null {
  const id = firstOf(promo, 'benefit_id', 'id', 'campaign_id', 'campaign_key')
  return id ? `${id}:${firstOf(promo, 'period_key') || 'current'}` : null
}

/** By the phone's clock; the week ends with Sunday. null once that hour has come. */
function thisSundayAtSix(now: number): Date | null {
  const day = new Date(now)
  const sunday = new Date(day.getFullYear(), day.getMonth(), day.getDate() + ((7 - day.getDay()) % 7), 18)
  return sunday.getTime() > now ? sunday : null
}

function expiresBeforeReminder(promo: Promotion, reminderAt: Date): boolean {
  const end = promo.use_ends_at || promo.expires_at || promo.ends_at
  const endsAt = typeof end === 'string' ? timeOf(end) : end
  return typeof endsAt === 'number' && endsAt <= reminderAt.getTime()
}

function notificationContent(promo: Promotion, key: string) {
  const ids = Object.entries({
    promotion_id: firstOf(promo, 'id'),
    campaign_id: firstOf(promo, 'campaign_id'),
    benefit_id: firstOf(promo, 'benefit_id'),
  })
  return {
    title: '🧧 你领的红包周日到期',
    body: `「${promoTitle(promo)}」还没用，需要的话今晚点餐别忘了。`,
    data: { schedule_key: key, ...Object.fromEntries(ids.filter(([, id]) => id)) },
    sound: true,
  }
}

async function register(key: string, notificationId: string, reminderAt: Date) {
  const stored = await readRecord(REGISTRY_KEY, fieldsOf)
  if (readFailed(stored)) return
  const entry = { notificationId, scheduledFor: reminderAt.toISOString() }
  await writeRecord(REGISTRY_KEY, { ...valueOr(stored, {}), [key]: entry }).catch(() => {})
}

async function schedule(promo: Promotion): Promise<PromoReminderResult> {
  const key = scheduleKey(promo)
  const reminderAt = thisSundayAtSix(Date.now())
  if (!key) return { scheduled: false, reason: 'missing_promotion_id' }
  if (!reminderAt) return { scheduled: false, reason: 'this_week_reminder_passed' }
  if (expiresBeforeReminder(promo, reminderAt)) return { scheduled: false, reason: 'promotion_expires_before_reminder' }
  await reminders.ensureChannel()
  if (!(await askPermission())) return { scheduled: false, reason: 'permission_denied' }

  const booked = (await reminders.list()).filter(({ content }) => content.data?.schedule_key === key)
  const [kept, ...surplus] = booked.map(({ id }) => id)
  await withdrawAll(surplus)
  const notificationId =
    kept ?? (await reminders.schedule(notificationContent(promo, key), { type: 'date', at: reminderAt.getTime() }))
  await register(key, notificationId, reminderAt)
  return { scheduled: true, duplicate: kept !== undefined, notificationId, reminderAt }
}

/** Takes the claimed record. Rejects when the phone fails; a reason not to remind is an answer. */
export const schedulePromoExpiryReminder = (promo: Promotion): Promise<PromoReminderResult> =>
  inTurn(() => schedule(promo))

/** For a member who leaves the phone: the next person has claimed none of these packets. Never rejects. */
export const withdrawPromoExpiryReminders = (): Promise<void> =>
  inTurn(async () => {
    const booked = await reminders.list().catch(() => [])
    await withdrawAll(booked.map(({ id }) => id))
    await Promise.allSettled([storage.remove(REGISTRY_KEY), reminders.dismissShown()])
  })
