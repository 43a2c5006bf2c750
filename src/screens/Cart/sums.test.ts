/*
 * Checks the rules of the cart's money and choices without drawing a screen: sums, the payment
 * method and the values taken from route parameters. Most bills go through one helper that runs
 * sumsOf and sumRows together, so the tests compare the very rows a guest would read.
 */
import { expect, test } from 'vitest'
import type { Offers } from './offers'
import { partySizeOf, reserveTimeOf } from './params'
import { type SumsOf, sumRows, sumsOf } from './sums'
import { chosenMethod, onlineState } from './ways'

/**
 * A member price of 85% and nothing else, so each test adds only the offer it is about.
 */
const NO_OFFERS: Offers = { rate: 0.85, opening: null, points: null, coupon: null, availability: null }
const dish = (id: string, price: number | null, qty = 1) => ({ id, name: id, emoji: '', qty, price })

/**
 * part comes last in the spread and so overrides the defaults. The count is the sum of quantities,
 * not of lines: one burger and two fries make 3.
 */
function bill(part: Partial<SumsOf> & Pick<SumsOf, 'lines'>) {
  const given = { mode: 'dine_in', isMember: true, offers: NO_OFFERS, usePoints: false, ...part } satisfies SumsOf
  const count = given.lines.reduce((sum, { qty }) => sum + qty, 0)
  return sumRows(sumsOf(given), count, given.mode, given.offers.rate).map(({ label, amount }) => `${label}: ${amount}`)
}

// One burger costs a member 38 * 0.85 = 32.3, cut to 32, so two make 64. The cap of one half
// allows 32 points of the 100, and 32 is left.
test('a member pays the member price, half of it in points', () => {
  const offers = { ...NO_OFFERS, points: { balance: 100, cents: 100, cap: 0.5 } }
  expect(bill({ lines: [dish('burger', 38, 2)], offers, usePoints: true })).toEqual([
    '小计 · 2 件: ¥ 76',
    '会员价 (8.5折): ¥ 64',
    '积分抵扣 · 32 分: - ¥ 32',
    '应付合计: ¥ 32',
  ])
  // Now the balance is the limit, not the cap: 64 - 10 = 54.
  const few = { ...offers, points: { ...offers.points, balance: 10 } }
  expect(bill({ lines: [dish('burger', 38, 2)], offers: few, usePoints: true }).at(-1)).toBe('应付合计: ¥ 54')
})

// Fries at 19.9 * 0.85 = 16.915 count as 16, so the member price is 32 + 2 * 16 = 64. The gift
// takes off one portion, 16; the coupon brings the other down to 1, taking off 15; 64 - 16 - 15 =
// 33.
test('gifts come off once each; a guest sees the list price', () => {
  const lines = [dish('burger', 38), dish('fries_wuchuan', 19.9, 2)]
  const offers = {
    ...NO_OFFERS,
    opening: { fries: 'claimed' as const },
    coupon: { can_use: true, benefit: { price_fen: 100 } },
  }
  expect(bill({ lines, offers })).toEqual([
    '小计 · 3 件: ¥ 77.8',
    '会员价 (8.5折): ¥ 64',
    '开业福利 · 送一份薯条: - ¥ 16',
    '🍟 1 元薯条红包: - ¥ 15',
    '应付合计: ¥ 33',
  ])
  expect(bill({ lines, offers, isMember: false, mode: 'delivery' })).toEqual([
    '小计 · 3 件: ¥ 77.8',
    '配送费: 免配送费 · 店里出',
    '应付合计: ¥ 77.8',
  ])
})

test('nothing is summed up while a dish has no price', () => {
  expect(bill({ lines: [dish('lamb', null)], mode: 'shipping' })).toEqual([
    '小计 · 1 件: ¥ --',
    '快递费: 门店确认后告知',
    '合计: ¥ -- 待定',
  ])
})

// The second seller takes wechat alone, which is why shipping settles on it while delivery settles
// on alipay.
test('the way to pay settles by itself, and stays where a hand put it', () => {
  const open = { available: true }
  const availability = { enabled: true, sellers: { weixizhuang: { alipay: open, wechat: open }, hq: { wechat: open } } }
  const states = (mode: 'delivery' | 'shipping', isMember = true) => ({
    alipay: onlineState('alipay', availability, isMember, mode, () => true),
    wechat: onlineState('wechat', availability, isMember, mode, () => true),
  })
  expect(chosenMethod(null, false, states('delivery'))).toBe('alipay')
  expect(chosenMethod(null, false, states('shipping'))).toBe('wechat')
  // A pick by hand stands even where that way is closed, so callers have to check its state as
  // well.
  expect(chosenMethod('alipay', false, states('shipping'))).toBe('alipay')
  expect(chosenMethod('wechat', true, states('delivery'))).toBe('pay_at_store')
  expect(chosenMethod(null, false, states('delivery', false))).toBe('pay_at_store')
  expect(states('delivery', false).alipay.note).toBe('登录后可用')
  expect(onlineState('alipay', availability, true, 'delivery', () => false).note).toBe('即将开放（更新 App 后可用）')
})

// 12 is folded into '7+', while 21 lies beyond the accepted range and counts as nothing.
test('only what can be chosen here is taken from outside', () => {
  expect([1, 6, 12, 0, 21, 2.5, '3'].map(partySizeOf)).toEqual([1, 6, '7+', null, null, null, null])
  expect(['09:05', '23:59', '24:00', '9:05', 905].map(reserveTimeOf)).toEqual(['09:05', '23:59', '', '', ''])
})
