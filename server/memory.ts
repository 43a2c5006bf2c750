import { bjDate } from '@/lib/bjDate'
import { cartOf } from './ordering/carts'
import { keptFor, type Member, type World } from './world'

// What the companion remembers of a member, who may read all of it and have any of it forgotten.

export interface MemoryItem {
  id: string
  kind: 'nickname' | 'last_order' | 'taste' | 'dietary_restriction' | 'allergy' | 'favorite_product'
  key: string
  value?: unknown
}

interface Day {
  turns: number
  topics: Set<string>
}

/** What a talk was about, by the kind of answer. The words themselves are not kept, and nothing about the body. */
const TOPICS = new Map([
  ['recommend', '吃什么'],
  ['dish', '菜'],
  ['note', '记事'],
  ['weather', '天气'],
  ['packets', '红包'],
  ['points', '积分'],
])

export const memoryOf = keptFor((_member: Member) => ({
  items: [] as MemoryItem[],
  days: new Map<string, Day>(),
  personalised: true,
}))

const isAvoided = ({ kind }: MemoryItem) => kind === 'allergy' || kind === 'dietary_restriction'

/** The basket refuses what is remembered as not to be eaten, and takes it again once that is forgotten. */
export function keepOnly(world: World, member: Member, items: MemoryItem[]): void {
  const memory = memoryOf(member)
  const cart = cartOf(world, '', member)
  const before = memory.items.filter(isAvoided).map(({ key }) => key)
  cart.avoids = [
    ...cart.avoids.filter((part) => !before.includes(part)),
    ...items.filter(isAvoided).map(({ key }) => key),
  ]
  memory.items = items
}

/** Takes the place of the item with the same kind and key. */
export function remember(world: World, member: Member, item: Omit<MemoryItem, 'id'>): void {
  const others = memoryOf(member).items.filter(({ kind, key }) => kind !== item.kind || key !== item.key)
  keepOnly(world, member, [{ id: world.newId('m'), ...item }, ...others])
}

/** `leftOf` tells what is left of a food that is avoided; an empty text forgets it. */
export function changeAvoided(world: World, member: Member, leftOf: (food: string) => string): void {
  const items = memoryOf(member).items.flatMap((item) => {
    const key = isAvoided(item) ? leftOf(item.key) : item.key
    return key ? { ...item, key } : []
  })
  keepOnly(world, member, items)
}

export function noteTurn(world: World, member: Member, road: string): void {
  const { days } = memoryOf(member)
  const today = bjDate(world.now())
  const day = days.get(today) ?? { turns: 0, topics: new Set() }
  const topic = TOPICS.get(road)
  day.turns++
  if (topic) day.topics.add(topic)
  days.set(today, day)
}

/** Past days only, the newest first. */
export const summariesOf = (world: World, member: Member) =>
  [...memoryOf(member).days]
    .filter(([day]) => day < bjDate(world.now()))
    .reverse()
    .map(([day, { turns, topics }]) => ({
      id: day,
      day,
      summary: `聊了 ${turns} 句${topics.size ? `，说到${[...topics].join('、')}` : ''}。`,
    }))

/** Names of the dishes that a member likes or had last; none for one who wants no personal advice. */
export function likedDishes(member: Member | null): string[] {
  const memory = member && memoryOf(member)
  if (!memory?.personalised) return []
  return memory.items.flatMap(({ kind, key, value }) =>
    kind === 'favorite_product' ? [key] : kind === 'last_order' ? (value as { items: string[] }).items : [],
  )
}
