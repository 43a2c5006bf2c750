import { BUTLER_CHANNEL, KIND_PRE_ORDER } from '@/constants/notificationKinds'
import { createChain } from '@/lib/chain'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import type { NotificationContent, NotificationTrigger } from '@/platform/contract'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { hasLapsed } from '@/services/account/auth'
import { deletedAccounts, GUEST, type Identity } from '@/services/account/identity'
import { readFailed, readRecord, valueOr, writeChecked } from '@/services/storage/record'
import { kindOf, listScheduled, remindersOf, withdrawAll } from './byKind'

// A notification whose data names an `owner` is that member's own affair. It rings, also once they are signed out, until
// another member signs in. Then it is put aside, and when they sign in again it comes back under its old id, so that
// whoever placed it can still withdraw it. The phone's alarms name nobody and a guest may be anybody: those ring for
// everyone.

interface Reminder {
  id: string
  content: NotificationContent
  trigger: NotificationTrigger
}

const keyOf = (owner: Identity) => `lanhe_reminders_aside_v1:${owner}`

const inTurn = createChain()

const ownerOf = ({ content }: Pick<Reminder, 'content'>): Identity => textOf(content.data?.owner) || GUEST

function isReminder(value: unknown): value is Reminder {
  const { id, content, trigger } = fieldsOf(value)
  return (
    Boolean(textOf(id) && textOf(fieldsOf(content).body)) && ['date', 'yearly'].includes(textOf(fieldsOf(trigger).type))
  )
}

const readAside = (owner: Identity) => readRecord(keyOf(owner), (value) => listOf(value).filter(isReminder))

const writeAside = (owner: Identity, reminders: Reminder[]): Promise<boolean> =>
  succeeds(reminders.length > 0 ? writeChecked(keyOf(owner), reminders) : storage.remove(keyOf(owner)))

/** Stored first, then withdrawn: what could not be stored rings rather than being lost. */
async function putAside(owner: Identity, reminders: Reminder[]) {
  const ids = reminders.map(({ id }) => id)
  if (deletedAccounts.has(owner)) return void (await withdrawAll(ids))
  const stored = await readAside(owner)
  if (readFailed(stored)) return
  const earlier = valueOr(stored, []).filter(({ id }) => !ids.includes(id))
  if (await writeAside(owner, [...earlier, ...reminders])) await withdrawAll(ids)
}

/** The phone's list of notifications doesn't say which channel one had, so it follows from the kind. */
function placeAgain(reminder: Reminder): Promise<string> {
  const kind = textOf(kindOf(reminder))
  const channel = kind === KIND_PRE_ORDER ? undefined : BUTLER_CHANNEL
  return remindersOf(kind, channel).schedule(reminder.content, reminder.trigger, reminder.id)
}

/** What the phone refuses waits for the next start. */
async function bringBack(owner: Identity) {
  const stored = await readAside(owner)
  if (stored.state !== 'value') return
  const refused: Reminder[] = []
  for (const reminder of stored.value) {
    const over = reminder.trigger.type === 'date' && reminder.trigger.at <= Date.now()
    if (!over && !(await succeeds(placeAgain(reminder)))) refused.push(reminder)
  }
  await writeAside(owner, refused)
}

/**
 * For reminders that their owner has deleted. One that waits to be brought back, or is still in the record of those
 * that did, would return at the next start. Gives the ids that may still ring.
 */
export const withdrawOwn = (owner: Identity, ids: Iterable<string>): Promise<string[]> =>
  inTurn(async () => {
    const gone = [...ids]
    const stored = valueOr(await readAside(owner), [])
    const staying = stored.filter(({ id }) => !gone.includes(id))
    if (staying.length < stored.length) await writeAside(owner, staying)
    return withdrawAll(gone)
  })

async function dismissShown(isMeant: (one: Pick<Reminder, 'content'>) => boolean) {
  const shown = await notifications.shown().catch(() => [])
  await Promise.allSettled(shown.filter(isMeant).map(({ id }) => notifications.dismiss(id)))
}

/**
 * Whose reminders ring beside the user's own, and are the user's to read and delete. Those of a member are only while
 * their sign-in has lapsed. Rejects when the phone won't tell.
 */
export async function ringBeside(user: Identity): Promise<Identity[]> {
  if (user !== GUEST) return [GUEST]
  if (!(await hasLapsed())) return []
  const owners = new Set((await notifications.scheduled()).map(ownerOf))
  return [...owners].filter((owner) => owner !== GUEST)
}

/** Leaves on the phone, to ring or to be read in the tray, only what this member may see. Never rejects. */
export const handRemindersTo = (member: Identity): Promise<void> =>
  inTurn(async () => {
    const isAnothers = (one: Pick<Reminder, 'content'>) => ![member, GUEST].includes(ownerOf(one))
    const scheduled: unknown[] = (await listScheduled()) ?? []
    const others = scheduled.filter(isReminder).filter(isAnothers)
    for (const owner of new Set(others.map(ownerOf))) {
      const theirs = others.filter((one) => ownerOf(one) === owner)
      await putAside(owner, theirs)
    }
    await dismissShown(isAnothers)
    await bringBack(member)
  })

/** For a deleted account. Rejects while one of its reminders may still ring. */
export const forgetRemindersOf = (owner: Identity): Promise<void> =>
  inTurn(async () => {
    const isTheirs = (one: Pick<Reminder, 'content'>) => ownerOf(one) === owner
    const ids = (await notifications.scheduled()).filter(isTheirs).map(({ id }) => id)
    if ((await withdrawAll(ids)).length > 0) throw new Error('reminders_left')
    await dismissShown(isTheirs)
    await storage.remove(keyOf(owner))
  })
