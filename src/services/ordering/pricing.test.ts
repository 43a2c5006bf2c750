/*
 * Checks the sums and sentences shown to members and guests, and the text that stands for a
 * basket. Fixed member prices are the one shared state: they sit in a map inside the pricing
 * module, so a price set by one test would reach the next without the clean-up. The fries cases
 * share one rate, 0.85, which turns 18 yuan into 15.
 */
import { afterEach, expect, test } from 'vitest'
import { canonItems, canonPayload } from './cartItems'
import {
  FRIES_ID,
  friesFreeYuan,
  joinPitch,
  memberPriceYuan,
  perkLines,
  setFixedMemberPrices,
  weeklyFriesSaveYuan,
} from './pricing'

afterEach(() => setFixedMemberPrices([{ id: 'fixed', member_price: null }]))

// With a discount the sum runs in whole fen and is cut to whole yuan: 1990 × 8800 / 1,000,000 =
// 17.512 gives 17. Plain 100 * 0.57 falls just below 57 in floating point and would be cut to 56.
test.each([
  [38, 0.85, 32],
  [19.9, 0.88, 17],
  [12, 0.9, 10],
  [100, 0.57, 57],
  [19.9, undefined, 19.9],
  [19.9, 1, 19.9],
  [19.9, 0, 19.9],
])('%d yuan at the rate %s is %d', (price, rate, member) => expect(memberPriceYuan(price, rate)).toBe(member))

test('a fixed member price holds for members until a menu takes it back', () => {
  setFixedMemberPrices([{ id: 'fixed', member_price: 29 }])
  setFixedMemberPrices([{ id: 'other' }])
  // The fixed price needs both the id and a discount rate; without the id the rate gives 32,
  // without a rate the list price stays.
  expect([memberPriceYuan(38, 0.85, 'fixed'), memberPriceYuan(38, 0.85), memberPriceYuan(38, null, 'fixed')]).toEqual([
    29, 32, 38,
  ])
  setFixedMemberPrices([{ id: 'fixed', member_price: null }])
  expect(memberPriceYuan(38, 0.85, 'fixed')).toBe(32)
})

test('what members and guests are told of the opening gifts', () => {
  expect(perkLines({ founder_no: 12, founder_rate: 0.88, fries: 'used' })).toEqual([
    '开业福利：你是第 12 位会员，永久8.8折',
    '送的薯条已经用过啦',
  ])
  expect(perkLines({ founder_full: true, founder_quota: 3000, founder_rate: 0.855, member_rate: 1 })).toEqual([
    '前 3000 名 8.6折名额已满，会员会员价',
  ])
  expect(perkLines({ enabled: false, founder_no: 1 })).toEqual([])
  expect(joinPitch({})).toBe('注册就送一份薯条，前 3000 名永久8.5折')
  expect(joinPitch({ founder_quota: 3000, founder_taken: 2990 })).toBe(
    '注册就送一份薯条，前 3000 名永久8.5折（还剩 10 个）',
  )
  expect(joinPitch({ founder_full: true, member_rate: 0.9 })).toBe('注册就送一份薯条，会员9折')
})

const fries = (qty: number) => ({ id: FRIES_ID, price: 18, qty })
const tea = { id: 'milk_tea', price: 9, qty: 1 }
const gift = { fries: 'claimed' } as const
const coupon = { can_use: true, benefit: {} }

test('free fries may make an order free at the counter, never one that is brought', () => {
  // Delivered alone, 15 less 15 leaves nothing to pay, so the gift does not count; the tea adds 7
  // and brings it back.
  expect(friesFreeYuan([fries(1)], gift, 0.85, 'takeout')).toBe(15)
  expect(friesFreeYuan([fries(1)], gift, 0.85, 'delivery')).toBe(0)
  expect(friesFreeYuan([fries(1), tea], gift, 0.85, 'delivery')).toBe(15)
  expect(friesFreeYuan([fries(1)], { fries: 'used' }, 0.85)).toBe(0)
})

test('the weekly coupon wants another dish and a portion that is not free already', () => {
  expect(weeklyFriesSaveYuan([fries(1), tea], coupon, 0.85)).toBe(14)
  expect(weeklyFriesSaveYuan([fries(1)], coupon, 0.85)).toBe(0)
  expect(weeklyFriesSaveYuan([fries(1)], { ...coupon, solo_ok: true }, 0.85)).toBe(14)
  // The gift already covers the single portion; only a second one leaves the coupon something to
  // take off.
  expect(weeklyFriesSaveYuan([fries(1), tea], coupon, 0.85, 'dine_in', 15)).toBe(0)
  expect(weeklyFriesSaveYuan([fries(2), tea], coupon, 0.85, 'dine_in', 15)).toBe(14)
  expect(weeklyFriesSaveYuan([fries(1), tea], coupon, 0.85, 'shipping')).toBe(0)
})

test('the same dishes give the same text', () => {
  // The number 7 and the text '7' are one dish, and lines without a quantity or an id drop out.
  const lines = [{ id: 'b', qty: 1 }, { id: 'a', qty: 2 }, { id: 7, qty: '1' }, { id: 'b', qty: 0 }, null, { qty: 3 }]
  expect(canonItems([...lines, { id: 'a', qty: 1 }, { id: '7', qty: 1 }])).toBe('[["7",2],["a",3],["b",1]]')
  const payload = { note: 'x', items: lines, source: 'app_menu' }
  expect(JSON.stringify(canonPayload(payload))).toBe(
    '{"note":"x","items":[{"id":"7","qty":1},{"id":"a","qty":2},{"id":"b","qty":1}],"source":"app_menu"}',
  )
})
