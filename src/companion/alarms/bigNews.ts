import { getBigNews } from '@/api/notices'
import { getActivity, petText, whenLoaded } from '@/companion/mascot/activity'
import { allows } from '@/companion/mascot/mascotRules'
import { CARE_CHANNEL, KIND_BIG_NEWS } from '@/constants/notificationKinds'
import { createChain } from '@/lib/chain'
import { fieldsOf, numberOf, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { cutText } from '@/lib/text'
import { timeOf } from '@/lib/timeOf'
import { isPermitted, remindersOf, withdrawAll } from '@/services/reminders/byKind'
import { readFailed, readRecord, valueOr, writeRecord } from '@/services/storage/record'

// News that the restaurant announces ahead. There is no push channel, so the phone places each one itself, once.

const REGISTRY_KEY = 'lanhe_big_news_v1'
const LEAST_AHEAD_MS = 60_000
const MOST_PENDING = 2
const MOST_ENTRIES = 50
const QUIET_FROM = 22
const QUIET_TO = 8

interface Entry {
  /** The notification's id. */
  nid: string | null
  at: number
  /** A missed one is never scheduled later, even when the server moves its time. */
  state: 'scheduled' | 'missed'
}

export type BigNewsRegistry = Record<string, Entry>

export interface BigNewsPlan {
  schedule: { id: string; title: string; body: string; at: number }[]
  cancel: { id: string; nid: string | null }[]
  /** Without the entries of `schedule`, which have no notification yet. */
  registry: BigNewsRegistry
}

function entryOf(value: unknown): Entry {
  const { nid, at, state } = fieldsOf(value)
  return { nid: textOf(nid) || null, at: numberOf(at) ?? 0, state: state === 'scheduled' ? state : 'missed' }
}

/** The usable items in the server's order, each id once. `at` is 0 for a time that can't be read. */
function newsOf(items: readonly unknown[]): Map<string, BigNewsPlan['schedule'][number]> {
  const news: ReturnType<typeof newsOf> = new Map()
  for (const { id, title, body, notify_at } of items.map(fieldsOf)) {
    if (typeof id !== 'string' || !id || typeof body !== 'string' || !body.trim() || news.has(id)) continue
    const at = timeOf(textOf(notify_at)) || 0
    news.set(id, { id, title: cutText(textOf(title) || '豆卷', 30), body: cutText(body.trim(), 120), at })
  }
  return news
}

function isGoodMoment(at: number, now: number): boolean {
  const hour = new Date(at).getHours()
  return at - now >= LEAST_AHEAD_MS && hour >= QUIET_TO && hour < QUIET_FROM
}

export function planBigNews(items: readonly unknown[], registry: unknown, now: number): BigNewsPlan {
  const news = newsOf(items)
  const entries = new Map(Object.entries(fieldsOf(registry)).map(([id, entry]) => [id, entryOf(entry)]))
  const isPending = ({ state, at }: Entry) => state === 'scheduled' && at > now

  const cancel: BigNewsPlan['cancel'] = []
  for (const [id, entry] of entries) {
    if (news.has(id) || !isPending(entry)) continue
    cancel.push({ id, nid: entry.nid })
    entries.set(id, { nid: null, at: entry.at, state: 'missed' })
  }

  const room = MOST_PENDING - [...entries.values()].filter(isPending).length
  const schedule: BigNewsPlan['schedule'] = []
  for (const item of news.values()) {
    if (entries.has(item.id)) continue
    if (!isGoodMoment(item.at, now)) entries.set(item.id, { nid: null, at: item.at, state: 'missed' })
    else if (schedule.length < room) schedule.push(item)
  }

  const latest = [...entries].sort(([, a], [, b]) => b.at - a.at).slice(0, MOST_ENTRIES)
  return { schedule, cancel, registry: Object.fromEntries(latest) }
}

const reminders = remindersOf(KIND_BIG_NEWS, CARE_CHANNEL)
const inTurn = createChain()

/** The news that the phone holds. If the registry was lost, only this list lets an item be withdrawn. */
async function placedEntries(): Promise<BigNewsRegistry> {
  const placed = await reminders.list().catch(() => [])
  return Object.fromEntries(
    placed.flatMap(({ id, content, trigger }) =>
      trigger.type === 'date' ? [[textOf(content.data?.id), { nid: id, at: trigger.at, state: 'scheduled' }]] : [],
    ),
  )
}

type BigNewsResult = { ok: true; scheduled: number; cancelled: number } | { ok: false; reason: 'offline' | 'bad_data' }

async function refresh(): Promise<BigNewsResult> {
  const reply = await getBigNews().catch(() => null)
  if (!reply) return { ok: false, reason: 'offline' }
  if (!Array.isArray(reply.items)) return { ok: false, reason: 'bad_data' }

  await whenLoaded()
  const stored = await readRecord(REGISTRY_KEY, fieldsOf)
  const known = { ...valueOr(stored, null), ...(await placedEntries()) }
  const { schedule, cancel, registry } = planBigNews(reply.items, known, Date.now())
  await withdrawAll(cancel.flatMap(({ nid }) => nid ?? []))

  const placed: [string, Entry][] = []
  if ((await isPermitted()) && allows(getActivity(), 'notify')) {
    for (const { id, title, body, at } of schedule) {
      const content = { title, body: petText(body), data: { id } }
      // Under an id of its own, so that it rings once even where neither registry nor list knows of it.
      const nid = await reminders.schedule(content, { type: 'date', at }, `${KIND_BIG_NEWS}:${id}`).catch(() => null)
      if (nid) placed.push([id, { nid, at, state: 'scheduled' }])
    }
  }
  if (!readFailed(stored)) await succeeds(writeRecord(REGISTRY_KEY, { ...registry, ...Object.fromEntries(placed) }))
  return { ok: true, scheduled: placed.length, cancelled: cancel.length }
}

/** One at a time, since two that overlap would both find an item new. Never rejects. */
export const refreshBigNews = (): Promise<BigNewsResult> => inTurn(refresh)

/** For someone who wants quiet. It is forgotten, not missed: what is still ahead when the quiet ends is placed again. */
export const withdrawBigNews = (): Promise<void> =>
  inTurn(async () => {
    const placed = await placedEntries()
    await withdrawAll(Object.values(placed).flatMap(({ nid }) => nid ?? []))
    const stored = await readRecord(REGISTRY_KEY, fieldsOf)
    if (stored.state !== 'value') return
    const kept = Object.entries(stored.value).filter(([id]) => !Object.hasOwn(placed, id))
    await succeeds(writeRecord(REGISTRY_KEY, Object.fromEntries(kept)))
  })
