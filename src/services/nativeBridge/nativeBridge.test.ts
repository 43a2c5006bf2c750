/*
 * Checks the rules that turn the alarm plan, notes and an order into what the widget and live
 * activities show, then the bridge that sends those states on. The rule tests pass in a fixed time
 * and compare returned values. The bridge test replaces the native calls with recorders and
 * follows one order from placed to done. Its steps depend on their order, because the bridge
 * remembers the last order state and what the activity last showed between calls.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { DoujuanNative } from '@/native/doujuanNative'
import { syncOrderActivity } from './nativeBridge'
import { buildWidgetState, orderActivityState, wakeActivityPlan } from './nativeStates'

/**
 * Months count from 0, so this is March, in local time as the alarm rule uses.
 */
const at = (hour: number, minute: number, day = 2) => new Date(2026, 2, day, hour, minute).getTime()
const SEVEN = { wakeOn: true, wakeHour: 7, wakeMinute: 0 }
const order = (given: object) => ({
  id: 'o1',
  pickup_no: '12',
  status: 'placed',
  items: [{ name: '酸奶（大杯）' }],
  ...given,
})

// The limit is 11 h 59 min. At 07:00 sharp the next ring is tomorrow, 24 hours off; at 19:00 it is
// 720 minutes off, one too many; at 19:01 it is 719 and the activity starts.
test.each([
  ['at the very minute', at(7, 0), { action: 'none' }],
  ['12 hours before', at(19, 0), { action: 'none' }],
  ['a minute later', at(19, 1), { action: 'start', wakeAt: at(7, 0, 3) }],
])('the wake activity for 07:00 %s', (_when, now, plan) => {
  expect(wakeActivityPlan(SEVEN, now)).toEqual(plan)
  expect(wakeActivityPlan({ ...SEVEN, wakeOn: false }, now)).toEqual({ action: 'end' })
})

// 0.4 rounds to 0 and is raised to 1, while an unknown wait becomes -1. A dish named only by a
// bracketed size has nothing left once that is cut, so the general wording stands in.
test.each([
  [{ status: 'making' }, 0.4, 1, '酸奶在做了，还有1分钟'],
  [{ status: 'making' }, null, -1, '酸奶在做了'],
  [{ status: 'placed', items: [{ title: '(大)' }] }, 7, 7, '你的餐还有7分钟'],
  [{ status: 'ready', pickup_no: '' }, 7, 0, '做好啦！取餐号'],
])('an order %o with %s minutes to go', (given, minutes, etaMinutes, line) => {
  expect(orderActivityState(order(given), null, minutes)).toMatchObject({ etaMinutes, line, ahead: -1 })
})

test('the widget shows the next note that is still to come', () => {
  const now = at(12, 0)
  // Only the last two qualify, and the one 5 ms ahead wins over the one 9 ms ahead though it is
  // listed later.
  const notes = [
    { title: '过去', at: now - 1 },
    { title: '办完', at: now + 1, done: true },
    { title: '没有时间' },
    { title: '晚些', at: now + 9 },
    { title: '下一件', at: now + 5 },
  ]
  const state = buildWidgetState({ plan: SEVEN, weather: '', notes, call: '', order: null, now })
  expect(state).toMatchObject({
    call: '主人',
    wakeText: '07:00',
    weather: null,
    note: { title: '下一件' },
    order: null,
  })
})

afterEach(() => vi.restoreAllMocks())

test('the live activity of an order begins, follows and ends with it', async () => {
  const shown: string[] = []
  const note = (step: string) => async () => shown.push(step)
  Object.assign(DoujuanNative, { available: true })
  vi.spyOn(DoujuanNative, 'setWidgetState').mockImplementation(() => shown.push('widget') > 0)
  vi.spyOn(DoujuanNative, 'startOrderActivity').mockImplementation(note('start'))
  vi.spyOn(DoujuanNative, 'updateOrderActivity').mockImplementation(note('update'))
  vi.spyOn(DoujuanNative, 'endOrderActivity').mockImplementation(async (_id, last, seconds) =>
    shown.push(`end ${last?.line} ${seconds}`),
  )
  const tell = async (status: string, ahead: number) => {
    // Emptied in place, since the mocks hold this same array.
    shown.length = 0
    await syncOrderActivity(order({ status }), ahead, 10)
    // The widget update is not awaited by the bridge, so this lets it finish before the calls are
    // read.
    await new Promise((resolve) => setTimeout(resolve))
    return [...shown].sort()
  }
  expect(await tell('placed', 2)).toEqual(['start', 'widget'])
  expect(await tell('placed', 2)).toEqual([])
  // The number of orders ahead counts for the activity but not for the widget, so only one of them
  // is told.
  expect(await tell('placed', 1)).toEqual(['update'])
  expect(await tell('making', 1)).toEqual(['update', 'widget'])
  expect(await tell('done', 0)).toEqual(['end 取到啦，慢慢吃 60', 'widget'])
  // The activity has ended and the order state was already null, so a repeat sends nothing.
  expect(await tell('done', 0)).toEqual([])
  Object.assign(DoujuanNative, { available: false })
})
