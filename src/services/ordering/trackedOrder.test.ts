/*
 * Pins down the rules for a followed order with plain records: which day it belongs to, whether
 * two records mean the same order, what news may change and how many orders are ahead. The cases
 * build on one order placed at nine in the morning in Beijing. It names no store and so counts as
 * one of the default store.
 */
import { expect, test } from 'vitest'
import { businessDay, isMyOrder, mergeTrackedOrder, ordersAhead } from './trackedOrder'

const MORNING = '2026-03-02T01:00:00Z'
const MINE = { id: 'o1', pickup_no: '12', created_at: MORNING }

test.each([
  ['2026-03-02T15:59:59Z', '2026-03-02'],
  ['2026-03-02T16:00:00Z', '2026-03-03'],
  [Date.UTC(2026, 2, 2), '2026-03-02'],
  ['soon', ''],
  [null, ''],
])('the business day of %s is %s', (timestamp, day) => expect(businessDay(timestamp)).toBe(day))

test.each([
  ['the same id', { id: 'o1', pickup_no: '99' }, true],
  ['another id', { id: 'o2', pickup_no: '12', created_at: MORNING }, false],
  ['no id but the same number today', { pickup_no: '12', created_at: MORNING }, true],
  ['the same number yesterday', { pickup_no: '12', created_at: '2026-03-01T01:00:00Z' }, false],
  ['the same number in another store', { pickup_no: '12', store_id: 'x' }, false],
  ['no number', { id: 'o1' }, false],
])('an order with %s is mine: %s', (_case, other, mine) => expect(isMyOrder(MINE, other)).toBe(mine))

test('news about an order changes what it names and nothing else', () => {
  const items = [{ name: '奶茶', qty: 1 }]
  const paid = { ...MINE, items, payment_method: 'wechat', payment_status: 'paid', amount_cents: 900 }
  expect(mergeTrackedOrder(paid, { id: 'o1', status: 'making', payment_status: 'unpaid' })).toMatchObject({
    ...paid,
    status: 'making',
  })
  // A blank status counts as unsaid; the default 'placed' must not replace 'making'.
  expect(mergeTrackedOrder({ ...paid, status: 'making' }, { id: 'o1', status: ' ' }).status).toBe('making')
  // A different id makes it another order, so nothing of the old one, its payment included, is
  // carried over.
  const next = mergeTrackedOrder(paid, { id: 'o2', pickup_no: '13' })
  expect(next).toMatchObject({ id: 'o2', status: 'placed', items: [] })
  expect(next.payment_status).toBeUndefined()
})

test('only earlier orders that the same kitchen still has to do today are ahead', () => {
  const order = (status: string, created_at: string, store_id?: string) => ({ status, created_at, store_id })
  const orders = [
    order('placed', '2026-03-02T00:10:00Z'),
    order('making', '2026-03-02T00:20:00Z', 'weixizhuang'),
    order('ready', '2026-03-02T00:05:00Z'),
    order('placed', '2026-03-02T02:00:00Z'),
    order('placed', '2026-03-02T00:30:00Z', 'another'),
    order('making', '2026-03-01T10:00:00Z'),
    MINE,
  ]
  // The first two count, the second because it names the default store; the order itself is not
  // earlier than itself.
  expect(ordersAhead(MINE, MINE, { orders })).toBe(2)
})
