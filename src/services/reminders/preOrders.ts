import { KIND_PRE_ORDER } from '@/constants/notificationKinds'
import { createChain } from '@/lib/chain'
import { isFields, textOf } from '@/lib/shape'
import { timeOf } from '@/lib/timeOf'
import { storage } from '@/platform/storage'
import { identityNow } from '@/services/account/auth'
import { readFailed, readRecord, valueOr, writeRecord } from '@/services/storage/record'
import { remindersOf, untilMayAsk, withdrawAll } from './byKind'
import { withdrawOwn } from './handOver'

// One notification for each meal booked ahead, at the time when it is due. The stored map tells which
// belongs to which booking; the phone's own list stands in for what the map failed to keep.

const MAP_KEY = 'lanhe_sched_reminders'
const SHORTEST_NOTICE_MS = 60_000

const AT_THE_DOOR = '主人，早点送到门口啦，快去开门拿～趁热吃！'
const AT_THE_STORE = '主人，约好的早点做好啦，可以去店里拿了～'

/** A booking as a notice carries it. */
export interface PreorderSchedule {
  id?: unknown
  deliver_at?: unknown
  /** "delivery", or anything else for pickup at the store. */
  fulfillment?: unknown
}

/** Puts the user's form of address into a line. */
type Address = (line: string) => string

const reminders = remindersOf(KIND_PRE_ORDER)
/** Every call writes the whole map back, so they go one after another. */
const inTurn = createChain()

const keyOf = ({ id, deliver_at }: PreorderSchedule) => `${textOf(id)}@${textOf(deliver_at)}`

const dueAt = ({ deliver_at }: PreorderSchedule) => timeOf(textOf(deliver_at))

const reminderKeysFor = (map: Map<string, string>, id: unknown) =>
  [...map.keys()].filter((key) => key.startsWith(`${textOf(id)}@`))

async function openMap() {
  const stored = await readRecord(MAP_KEY, (value) => (isFields(value) ? value : null))
  const map = new Map(Object.entries(valueOr(stored, {})).map(([key, id]) => [key, textOf(id)]))
  const save = async () => {
    if (!readFailed(stored)) await writeRecord(MAP_KEY, Object.fromEntries(map)).catch(() => {})
  }
  return { map, save }
}

/** What the phone will ring for a booking, and when. */
async function ringingFor({ id: booking }: PreorderSchedule) {
  const all = await reminders.list().catch(() => [])
  return all
    .filter(({ content }) => textOf(content.data?.scheduleId) === textOf(booking))
    .map(({ id, trigger }) => ({ id, at: trigger.type === 'date' ? trigger.at : null }))
}

async function remind(schedule: PreorderSchedule, address: Address): Promise<string | null> {
  // A meal may be booked in a call.
  await untilMayAsk()
  const at = dueAt(schedule)
  const data = { scheduleId: schedule.id, owner: identityNow() }
  if (!textOf(schedule.id) || !(at - Date.now() > SHORTEST_NOTICE_MS)) return null
  const { map, save } = await openMap()
  const known = map.get(keyOf(schedule)) || (await ringingFor(schedule)).find((one) => one.at === at)?.id
  if (known) return known
  if ((await reminders.ready({ ask: true })) !== 'ready') return null
  const body = address(schedule.fulfillment === 'delivery' ? AT_THE_DOOR : AT_THE_STORE)
  const id = await reminders.schedule({ title: '豆卷', body, data }, { type: 'date', at })
  map.set(keyOf(schedule), id)
  await save()
  return id
}

/** Gives the notification's id, or null when none is set. Rejects only when the phone refuses to schedule it. */
export const remindScheduled = (schedule: PreorderSchedule, address: Address): Promise<string | null> =>
  inTurn(() => remind(schedule, address))

/** Removes a booking's reminders and gives their number. `next` replaces the booking; a reminder that fits it stays. */
export const cancelScheduled = (schedule: PreorderSchedule, next: PreorderSchedule | null, address: Address) =>
  inTurn(async (): Promise<number> => {
    if (!textOf(schedule.id)) return 0
    const { map, save } = await openMap()
    const stays = next && textOf(next.id) === textOf(schedule.id) ? next : null
    const gone = new Set<string>()
    for (const key of reminderKeysFor(map, schedule.id)) {
      if (stays && key === keyOf(stays)) continue
      gone.add(map.get(key)!)
      map.delete(key)
    }
    const kept = new Set(map.values())
    for (const { id, at } of await ringingFor(schedule)) {
      if (!kept.has(id) && !(stays && at === dueAt(stays))) gone.add(id)
    }
    await withdrawOwn(identityNow(), gone)
    await save()
    if (next) await remind(next, address).catch(() => {})
    return gone.size
  })

/** For a deleted account, whose meals nobody will make. Rejects while one of the reminders may still ring. */
export const forgetPreOrders = (): Promise<void> =>
  inTurn(async () => {
    const left = await withdrawAll((await reminders.list()).map(({ id }) => id))
    if (left.length > 0) throw new Error('reminders_left')
    await Promise.all([storage.remove(MAP_KEY), reminders.dismissShown()])
  })
