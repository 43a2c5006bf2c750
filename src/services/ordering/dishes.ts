import { type MenuItem, type PictureRef, priceText } from '@/api/menu'
import { isDiscount, zheOf } from '@/lib/money'
import { numberOf } from '@/lib/shape'
import { DISH_IMAGES } from './dishImages'
import { fixedMemberOf, memberPriceYuan } from './pricing'

// How a dish is shown everywhere: its price, its photos, and the options picked for it.

export interface PriceLines {
  /** What the guest pays. */
  main: string
  tag?: string
  /** The plain price, while a member price is shown. */
  sub: string
  strike?: boolean
}

/** A visitor sees the member's price too, labelled with what joining would give. */
export function priceLines(
  price: number | null | undefined,
  rate: number | null | undefined,
  isMember: boolean,
  id?: string,
): PriceLines {
  const plain = { main: priceText(price), sub: '' }
  const yuan = numberOf(price)
  if (yuan === null || yuan <= 0) return plain
  const memberLines = (member: number, tag: string) => ({ main: `¥ ${member}`, tag, sub: `¥${price}`, strike: true })

  const fixed = fixedMemberOf(id)
  if (fixed) {
    const label = fixed.zhe ? `${isMember ? '会员' : '注册'} ${fixed.zhe} 折` : '会员价'
    return memberLines(fixed.price, label)
  }
  const member = memberPriceYuan(price, rate)
  if (!isDiscount(rate) || member >= yuan) return plain
  return memberLines(member, isMember ? '会员价' : `注册 ${zheOf(rate)} 折`)
}

/** A photo on the server, or one that ships with the app. */
export type DishImage = { uri: string } | number

type Pictured = Pick<MenuItem, 'id' | 'image' | 'images'>

const addressOf = (picture: PictureRef | null | undefined): string => {
  const address = typeof picture === 'string' ? picture : picture?.url
  return typeof address === 'string' ? address.trim() : ''
}

/** Every photo of a dish once, the gallery's first; the shipped one only when the server has none. */
export function dishImageSources(item: Pictured | null | undefined, base = ''): DishImage[] {
  if (!item) return []
  const addresses = [...(Array.isArray(item.images) ? item.images : []), item.image]
    .map(addressOf)
    .filter(Boolean)
    .map((address) => (/^https?:\/\//i.test(address) ? address : base + address))
  if (addresses.length) return [...new Set(addresses)].map((uri) => ({ uri }))
  const shipped = Object.hasOwn(DISH_IMAGES, item.id) && DISH_IMAGES[item.id]
  return shipped ? [shipped] : []
}

export const dishCoverSource = (item: Pictured | null | undefined, base = ''): DishImage | null =>
  dishImageSources(item, base)[0] ?? null

/** The choice for each option group, by the group's title. */
export type DishOptions = Record<string, string>

/** One set for each dish, for this run of the app: the last that was put into the cart. */
const picked = new Map<string, DishOptions>()

export const optionGroups = (item: Pick<MenuItem, 'options'> | null | undefined) =>
  Array.isArray(item?.options) ? item.options : []

/** What stands chosen when a dish is opened. A choice that is no longer offered falls back to the first. */
export function optsFor(item: Pick<MenuItem, 'id' | 'options'>): DishOptions {
  const before = picked.get(item.id) ?? {}
  const chosen = optionGroups(item).flatMap(({ title, choices = [] }) => {
    const known = Object.hasOwn(before, title) ? before[title] : undefined
    const choice = known !== undefined && choices.includes(known) ? known : choices[0]
    return choice === undefined ? [] : [[title, choice] as const]
  })
  return Object.fromEntries(chosen)
}

export const setOpts = (itemId: string, opts: DishOptions): void => void picked.set(itemId, { ...opts })

export const forgetOpts = (): void => picked.clear()

export const savedOpts = (itemId: string): DishOptions | null => picked.get(itemId) ?? null

export const savedText = (itemId: string): string => Object.values(picked.get(itemId) ?? {}).join(' · ')
