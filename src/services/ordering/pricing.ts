import type { MemberPerks, MenuItem } from '@/api/menu'
import type { WeeklyCoupon } from '@/api/promotions'
import { type DineMode, isSentOut } from '@/constants/dineMode'
import { isDiscount, zheText } from '@/lib/money'
import { fieldsOf, numberOf, textOf } from '@/lib/shape'

// Member prices, in yuan. The server works out what is really paid; these rules show the same sums before.

/** The portion that the opening gift and the weekly coupon are about. */
export const FRIES_ID = 'fries_wuchuan'

export type WeeklyFriesCoupon = Pick<WeeklyCoupon, 'can_use' | 'benefit' | 'solo_ok'>

type Price = number | string | null | undefined
type Rate = number | null | undefined

/** A cart or order line as far as prices go; without a price it does not count yet. */
export interface PricedLine {
  id?: string | number
  item_id?: string | number
  price?: Price
  qty?: number
}

const fixedPrices = new Map<string, { price: number; zhe: unknown }>()

/** Notes what a menu says of its own dishes; dishes of other menus keep theirs. */
export function setFixedMemberPrices(items: readonly Pick<MenuItem, 'id' | 'member_price' | 'member_zhe'>[]): void {
  for (const { id: given, member_price, member_zhe: zhe } of items.map(fieldsOf)) {
    const id = textOf(given)
    const price = numberOf(member_price)
    if (price === null) fixedPrices.delete(id)
    else if (id) fixedPrices.set(id, { price, zhe })
  }
}

export const fixedMemberOf = (id: string | number | null | undefined) => fixedPrices.get(textOf(id)) ?? null

/** With a rate: whole yuan, rounded down. Without: the list price to the cent. */
function ratePrice(price: Price, rate: Rate): number {
  const fen = Math.round((numberOf(price) ?? 0) * 100)
  return isDiscount(rate) ? Math.floor((fen * Math.round(rate * 10_000)) / 1_000_000) : fen / 100
}

export function memberPriceYuan(price: Price, rate: Rate, id?: string | number | null): number {
  const fixed = isDiscount(rate) ? fixedMemberOf(id) : null
  return fixed ? fixed.price : ratePrice(price, rate)
}

export function perkLines(perks: MemberPerks | null | undefined): string[] {
  if (!perks || perks.enabled === false) return []
  const lines: string[] = []
  if (perks.founder_no) {
    lines.push(`开业福利：你是第 ${perks.founder_no} 位会员，永久${zheText(perks.founder_rate)}`)
  } else if (perks.founder_full && perks.founder_quota) {
    lines.push(`前 ${perks.founder_quota} 名 ${zheText(perks.founder_rate)}名额已满，会员${zheText(perks.member_rate)}`)
  }
  if (perks.fries === 'claimed') lines.push('开业福利：送你一份草原现切薯条，下单车里有薯条自动免一份')
  if (perks.fries === 'used') lines.push('送的薯条已经用过啦')
  return lines
}

/** What a guest is told about joining. */
export function joinPitch(perks: MemberPerks | null | undefined): string | null {
  if (!perks || perks.enabled === false) return null
  const pitch = '注册就送一份薯条，'
  if (perks.founder_full) return `${pitch}会员${zheText(perks.member_rate)}`
  const left = Number(perks.founder_quota) - Number(perks.founder_taken)
  const places = left > 0 ? `（还剩 ${left} 个）` : ''
  return `${pitch}前 ${perks.founder_quota || 3000} 名永久${zheText(perks.founder_rate || 0.85)}${places}`
}

const idOf = (line: PricedLine) => textOf(line.id ?? line.item_id)
const hasPrice = (line: PricedLine) => numberOf(line.price) !== null
const pricedLineOf = (lines: readonly PricedLine[], id: string) =>
  lines.find((line) => idOf(line) === id && hasPrice(line) && (line.qty ?? 0) > 0)

/** What the free portion of the opening gift takes off. */
export function friesFreeYuan(
  lines: readonly PricedLine[],
  perks: MemberPerks | null | undefined,
  rate: Rate,
  mode: DineMode = 'dine_in',
): number {
  const fries = perks?.fries === 'claimed' && pricedLineOf(lines, FRIES_ID)
  if (!fries) return 0
  const off = ratePrice(fries.price, rate)
  if (!isSentOut(mode)) return off
  // The gift alone is not delivered: it is free only if something else has to be paid for.
  const total = lines
    .filter(hasPrice)
    .reduce((sum, line) => sum + memberPriceYuan(line.price, rate, idOf(line)) * (line.qty ?? 0), 0)
  return total - off <= 0 ? 0 : off
}

/** What the weekly coupon takes off. `friesFree` is what the opening gift already does. */
export function weeklyFriesSaveYuan(
  lines: readonly PricedLine[],
  coupon: WeeklyFriesCoupon | null | undefined,
  rate: Rate,
  mode: DineMode = 'dine_in',
  friesFree = 0,
): number {
  if (!coupon?.can_use || !coupon.benefit || isSentOut(mode)) return 0
  const id = coupon.benefit.product_id || FRIES_ID
  const line = pricedLineOf(lines, id)
  if (!line || (friesFree > 0 && (line.qty ?? 0) <= 1)) return 0
  const besides = lines.some((other) => idOf(other) !== id && (other.qty ?? 0) > 0 && (numberOf(other.price) ?? 0) > 0)
  if (!coupon.solo_ok && !besides) return 0
  return Math.max(0, ratePrice(line.price, rate) - (coupon.benefit.price_fen || 100) / 100)
}
