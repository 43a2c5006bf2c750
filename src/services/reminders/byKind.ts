import { ToldError } from '@/lib/errorText'
import { succeeds } from '@/lib/succeeds'
import type {
  NotificationChannel,
  NotificationContent,
  NotificationTrigger,
  ScheduledNotification,
} from '@/platform/contract'
import { device } from '@/platform/device'
import { notifications } from '@/platform/notifications'

// The phone's notifications, one kind at a time. The phone's own list is the truth about what will
// ring; an id that a service stored is only a handle, and may be stale.

/** Never asks. A phone that won't tell counts as a refusal. */
export const isPermitted = (): Promise<boolean> =>
  notifications.permission().then(
    ({ granted }) => granted,
    () => false,
  )

export const NOT_PERMITTED = '手机没给通知权限，去系统设置里打开「岚禾」的通知再来。'

/** The user can switch each channel off by itself, in Android's settings. */
export const channelOffLine = (...channels: NotificationChannel[]): string =>
  `「${channels.map(({ name }) => name).join('」「')}」的通知在手机里没打开，去系统设置里「岚禾」的通知下打开再来。`

export const channelMutedLine = (...channels: NotificationChannel[]): string =>
  `「${channels.map(({ name }) => name).join('」「')}」在手机里设成了静音，到点不出声，去系统设置里「岚禾」的通知下打开声音。`

/** What to add to a reminder that was placed, and won't be heard; else "". */
export async function mutedLine(...channels: NotificationChannel[]): Promise<string> {
  const isMuted = await Promise.all(channels.map((channel) => notifications.isMuted(channel).catch(() => false)))
  const muted = channels.filter((_channel, at) => isMuted[at])
  return muted.length > 0 ? channelMutedLine(...muted) : ''
}

/** Why nothing comes through these channels; "" when all of them work, though maybe without a sound. */
export async function closedLine(...channels: NotificationChannel[]): Promise<string> {
  if (channels.length > 0 && !(await isPermitted())) return NOT_PERMITTED
  const canRing = await Promise.all(channels.map((channel) => succeeds(notifications.ensureChannel(channel))))
  const off = channels.filter((_channel, at) => !canRing[at])
  return off.length > 0 ? channelOffLine(...off) : ''
}

/**
 * What to add where the phone shows or tells what will ring: the user may have silenced it since. "" when all of the
 * `channels` can ring; they are those of what is on.
 */
export const silencedLine = async (...channels: NotificationChannel[]): Promise<string> =>
  (await closedLine(...channels)) || mutedLine(...channels)

let asking: Promise<boolean> | null = null

/** Asks the user unless it is granted: one question, however many wait for it. Rejects when the phone fails. */
export function askPermission(): Promise<boolean> {
  const ask = async () =>
    (await notifications.permission()).granted || (await notifications.requestPermission()).granted
  asking ??= ask().finally(() => {
    asking = null
  })
  return asking
}

/** Android shows its question over the app, and tells the app that it was left. On an iPhone, left is left. */
export const isCoveredByQuestion = (): boolean => device.os === 'android' && asking !== null

let mayDisturb = Promise.resolve()

/** Holds back the questions that can wait, until the returned function is called. */
export function putOffNotifyQuestion(): () => void {
  let allow = () => {}
  mayDisturb = new Promise((resolve) => {
    allow = resolve
  })
  return allow
}

/** Before a question that can wait. Settles at once when there is nothing to ask. */
export async function untilMayAsk(): Promise<void> {
  if (!(await isPermitted())) await mayDisturb
}

/** Cancels one scheduled notification of any kind. False: it may still ring. One that is gone is no failure. */
export const withdraw = (id: string): Promise<boolean> => succeeds(notifications.cancel(id))

/** Cancels one after another and gives the ids that may still ring. */
export async function withdrawAll(ids: Iterable<string>): Promise<string[]> {
  const left: string[] = []
  for (const id of [...ids]) if (!(await withdraw(id))) left.push(id)
  return left
}

/** What is scheduled, of every kind, in the phone's order. null when the phone won't tell: that is not "nothing". */
export const listScheduled = (): Promise<ScheduledNotification[] | null> => notifications.scheduled().catch(() => null)

export const kindOf = ({ content }: { content: NotificationContent }): unknown => content.data?.kind

/** The time of day of a daily or yearly notification. */
export const clockOf = ({ trigger }: ScheduledNotification): { hour: number; minute: number } | null =>
  'hour' in trigger ? { hour: trigger.hour, minute: trigger.minute } : null

/** An iPhone keeps so many notifications, and drops any further one in silence. */
const MOST_ON_IPHONE = 64
/** What rings daily, as the wake call, always finds a place, also while it is placed anew beside the old one. */
const KEPT_FOR_DAILY = 6

export const NO_ROOM = '手机里的提醒排满了，到点叫不了你；删掉几条再跟我说一次。'

async function checkRoom({ type }: NotificationTrigger) {
  if (device.os !== 'ios') return
  const all = (await listScheduled()) ?? []
  const others = all.filter(({ trigger }) => trigger.type !== 'daily')
  const isFull = type !== 'daily' && others.length >= MOST_ON_IPHONE - KEPT_FOR_DAILY
  if (isFull || all.length >= MOST_ON_IPHONE) throw new ToldError(NO_ROOM)
}

/** "ready", or what stands in the way. */
export type Readiness = 'ready' | 'permission' | 'channel'

export interface Reminders {
  /** The permission, asked for only with `ask`, then the channel. Never rejects. */
  ready(options: { ask: boolean }): Promise<Readiness>
  /** Creates or updates the channel. Rejects when the phone refuses, or the user has switched it off. */
  ensureChannel(): Promise<void>
  /**
   * Adds the kind and the channel, and sees to it that the channel exists. Gives the id; rejects when
   * refused, and says so with a `ToldError` where too many are scheduled. With an `id` it takes the place of the
   * notification that has it.
   */
  schedule(content: Omit<NotificationContent, 'channelId'>, trigger: NotificationTrigger, id?: string): Promise<string>
  /** The scheduled ones of this kind, in the phone's order. Rejects when the phone won't tell. */
  list(): Promise<ScheduledNotification[]>
  /** Takes the shown ones of this kind out of the tray. Never rejects. */
  dismissShown(): Promise<{ dismissed: number; ok: boolean }>
}

/** Without a channel the notifications go to the platform's default one. */
export function remindersOf(kind: string, channel?: NotificationChannel): Reminders {
  let channelMade = false
  const ensureChannel = async () => {
    if (channel) await notifications.ensureChannel(channel)
    channelMade = true
  }
  const isOurs = (one: { content: NotificationContent }) => kindOf(one) === kind

  return {
    ensureChannel,
    ready: async ({ ask }) => {
      if (!(await (ask ? askPermission().catch(() => false) : isPermitted()))) return 'permission'
      return (await succeeds(ensureChannel())) ? 'ready' : 'channel'
    },
    schedule: async (content, trigger, id) => {
      // The channel may be there from an earlier run, so a failure here is no reason to give up.
      if (!channelMade) await succeeds(ensureChannel())
      await checkRoom(trigger)
      const data = { kind, ...content.data }
      return notifications.schedule({ ...content, data, ...(channel && { channelId: channel.id }) }, trigger, id)
    },
    list: async () => (await notifications.scheduled()).filter(isOurs),
    dismissShown: async () => {
      const shown = await notifications.shown().catch(() => null)
      if (!shown) return { dismissed: 0, ok: false }
      const outcomes = await Promise.all(shown.filter(isOurs).map(({ id }) => succeeds(notifications.dismiss(id))))
      return { dismissed: outcomes.filter(Boolean).length, ok: outcomes.every(Boolean) }
    },
  }
}
