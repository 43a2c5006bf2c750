import { expect, test, vi } from 'vitest'
import { notifications } from '@/platform/notifications'
import { orderWatch } from '@/services/ordering/orderWatch'
import { actOnNotice } from './noticeEffects'
import { noticeSummary, tuningSummary } from './notices'

vi.mock('@/api/feeds', () => ({ subscribeBoard: () => () => {} }))
vi.mock('@/api/orders', () => ({ fetchBoard: async () => ({}) }))
vi.spyOn(notifications, 'permission').mockResolvedValue({ granted: true, canAskAgain: true })

test.each([
  [{ event: 'memory.saved', preference: { key: '不吃辣' }, title: '别的' }, { title: '已记住：不吃辣' }],
  [
    { event: 'schedule.created', message: '明早八点', note: '别的' },
    { title: '已约好', note: '明早八点' },
  ],
  [
    { event: 'constructor', icon: 'abcdef', description: '说明' },
    { icon: 'abcd', title: '状态提醒', note: '说明' },
  ],
  [{ cta: { kind: 'claim' } }, { intent: null }],
  [['a list'], { icon: 'i', eyebrow: '岚禾提示' }],
])('the notice %j', (payload, summary) => {
  expect(noticeSummary({ payload })).toMatchObject(summary)
})

test('only a preference that waits for its confirmation has the button that gives it', () => {
  const buttonOf = (event: string, requires_confirmation?: boolean) =>
    noticeSummary({ payload: { event }, requires_confirmation }).intent
  expect(buttonOf('memory.confirmation_required', true)).toMatchObject({ kind: 'reply', text: '确认记住' })
  expect([buttonOf('memory.confirmation_required'), buttonOf('memory.saved', true)]).toEqual([null, null])
})

test.each([
  [{ v15: true, label: 'v1.6', creator_no: 7 }, '现在是 v1.6 · 创造者 #7'],
  [{ label: 'v1.6', creator_no: 7 }, '创造者 #7'],
  [{ waitlist: '排在第 3 位', creator_no: 7 }, '排在第 3 位'],
])('the persona %j', (payload, note) => {
  expect(tuningSummary(payload, '').note).toBe(note)
})

test('old cards drawn again do not bring a cancelled reminder back', async () => {
  const booking = (id: number) => ({ id, deliver_at: new Date(Date.now() + 3_600_000).toISOString() })
  const named = { action_id: 'booked', payload: { event: 'schedule.created', schedule: booking(1) } }
  const unnamed = { payload: { event: 'schedule.created', schedule: booking(2) } }
  await Promise.all([named, unnamed].map(actOnNotice))
  expect(await notifications.scheduled()).toHaveLength(2)
  for (const id of [1, 2]) await actOnNotice({ payload: { event: 'schedule.cancelled', schedule: { id } } })
  await Promise.all([{ ...named }, unnamed].map(actOnNotice))
  expect(await notifications.scheduled()).toEqual([])
})

test('a notice neither sets a ready order back nor takes the place of another', async () => {
  const notice = (id: string) => ({ action_id: id, payload: { event: 'order.watch', order: { id, status: 'placed' } } })
  await actOnNotice(notice('mine'))
  expect(orderWatch.getSnapshot().active?.id).toBe('mine')
  orderWatch.watch({ id: 'mine', status: 'ready' })
  await actOnNotice(notice('mine'))
  await actOnNotice(notice('other'))
  expect(orderWatch.getSnapshot().active).toMatchObject({ id: 'mine', status: 'ready' })
})
