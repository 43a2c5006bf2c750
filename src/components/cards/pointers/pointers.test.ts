import { expect, test } from 'vitest'
import { shownRows } from '../common/summary'
import { pageOffer, pointsSummary, signInRequest } from './pointers'

test('a page is offered by its name, and one that may not be opened not at all', () => {
  expect(pageOffer({ route: 'Menu' })).toMatchObject({ title: '要打开看图点餐吗？', intent: { label: '打开看图点餐' } })
  expect(pageOffer({ route: 'Menu', cta: { route: 'Cart', label: '去' } })?.intent).toMatchObject({ route: 'Menu' })
  expect(pageOffer({ route: 'DoujuanAlarm' })).toBeNull()
  expect(pageOffer({ route: 'Legal', params: { path: '@evil.example' } })).toBeNull()
})

test('a request to sign in leads to signing in or nowhere', () => {
  expect(signInRequest({ reason: 'claim_promotion' })).toMatchObject({
    note: '登录后才能把红包放进你自己的账户。',
    intent: { route: 'Register', label: '去登录' },
  })
  expect(signInRequest({ route: 'Profile' }).intent).toBeNull()
})

test.each([
  [{ balance: 0, points: 120 }, '现有 0 分', ['可用积分 0 分']],
  [{ balance: '', points: 120, expires_at: '12月31日' }, '积分摘要', ['到期时间 12月31日']],
  [
    { ledger: [{ reason: '抵扣', delta: -50 }, { amount: '约20' }, { title: '晒单', points: '5' }, { amount: 1 }] },
    '积分摘要',
    ['抵扣 -50 分', '积分变动 约20', '晒单 5 分'],
  ],
])('the points %j', (payload, title, rows) => {
  const summary = pointsSummary(payload)
  expect(summary.title).toBe(title)
  expect(shownRows(summary.rows).map(({ label, value }) => `${label} ${value}`)).toEqual(rows)
})
