import type { DineMode } from '@/constants/dineMode'
import { zheOf } from '@/lib/money'
import type { CartLine } from '@/services/ordering/cartItems'
import { friesFreeYuan, memberPriceYuan, weeklyFriesSaveYuan } from '@/services/ordering/pricing'
import type { Offers } from './offers'

// What the basket costs, in yuan, before it is ordered. The server works it out again and asks when it differs.

/** A free meal to try the delivery with. */
const DELIVERY_TRIAL = 'set_ai_delivery_trial'

export const holdsTrial = (lines: readonly CartLine[]): boolean => lines.some(({ id }) => id === DELIVERY_TRIAL)

const hasPrice = ({ price }: CartLine) => price !== null && price !== undefined

export const isAllFree = (lines: readonly CartLine[]): boolean =>
  lines.length > 0 && lines.every((line) => hasPrice(line) && Number(line.price) === 0)

export interface Sums {
  subtotal: number
  /** null for a guest and without a discount. */
  memberTotal: number | null
  friesFree: number
  weeklySave: number
  /** Points that this order could take. */
  pointsAvailable: number
  usingPoints: boolean
  pointsYuan: number
  payable: number
}

export interface SumsOf {
  lines: CartLine[]
  mode: DineMode
  isMember: boolean
  offers: Offers
  usePoints: boolean
}

/** null while a dish has no price. */
export function sumsOf({ lines, mode, isMember, offers, usePoints }: SumsOf): Sums | null {
  if (!lines.length || !lines.every(hasPrice)) return null
  const { opening, coupon, points } = offers
  const rate = isMember ? offers.rate : null
  const sum = (priceOf: (line: CartLine) => number) => lines.reduce((all, line) => all + priceOf(line) * line.qty, 0)

  const subtotal = sum(({ price }) => Number(price))
  const memberTotal = rate === null ? null : sum(({ price, id }) => memberPriceYuan(price, rate, id))
  const friesFree = isMember ? friesFreeYuan(lines, opening, rate, mode) : 0
  const weeklySave = isMember ? weeklyFriesSaveYuan(lines, coupon, rate, mode, friesFree) : 0
  const total = (memberTotal ?? subtotal) - friesFree - weeklySave

  const payablePoints = points ? Math.floor(Math.floor(Math.round(total * 100) * points.cap) / points.cents) : 0
  const pointsAvailable = points && total > 0 ? Math.min(points.balance, payablePoints) : 0
  const usingPoints = usePoints && pointsAvailable > 0
  const pointsYuan = usingPoints && points ? (pointsAvailable * points.cents) / 100 : 0
  const payable = total - pointsYuan
  return { subtotal, memberTotal, friesFree, weeklySave, pointsAvailable, usingPoints, pointsYuan, payable }
}

/** At most two decimals, and no more than it takes: 76, 38.4, 12.5. */
const yuan = (amount: number) => `¥ ${Number(amount.toFixed(2))}`
const off = (amount: number) => `- ${yuan(amount)}`

interface SumRow {
  label: string
  amount: string
  /** This row takes something off the price. */
  gift?: boolean
}

/** The lines of the bill; the last is the total. */
export function sumRows(sums: Sums | null, count: number, mode: DineMode, rate: number | null): SumRow[] {
  const subtotal = { label: `小计 · ${count} 件`, amount: sums ? yuan(sums.subtotal) : '¥ --' }
  const asked = '门店确认后告知'
  const bringing =
    mode === 'delivery'
      ? { label: '配送费', amount: sums ? '免配送费 · 店里出' : asked }
      : mode === 'shipping' && { label: '快递费', amount: sums ? '以门店为准' : asked }
  if (!sums) return [subtotal, ...(bringing ? [bringing] : []), { label: '合计', amount: '¥ -- 待定' }]

  const { memberTotal, friesFree, weeklySave, usingPoints, pointsAvailable, pointsYuan, payable } = sums
  const rows: (SumRow | false | null)[] = [
    subtotal,
    memberTotal !== null && rate !== null && { label: `会员价 (${zheOf(rate)}折)`, amount: yuan(memberTotal) },
    friesFree > 0 && { label: '开业福利 · 送一份薯条', amount: off(friesFree), gift: true },
    weeklySave > 0 && { label: '🍟 1 元薯条红包', amount: off(weeklySave), gift: true },
    bringing,
    usingPoints && { label: `积分抵扣 · ${pointsAvailable} 分`, amount: off(pointsYuan), gift: true },
    { label: '应付合计', amount: yuan(payable) },
  ]
  return rows.filter((row) => row !== false && row !== null)
}
