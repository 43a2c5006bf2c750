import { expect, test } from 'vitest'
import { buttonTo, normalizeCta } from './cta'
import { cardsIn } from './envelopes'
import { shownRows } from './summary'

const go = (route: string, params?: unknown) => ({ kind: 'navigate', route, params })

test.each([
  [
    { kind: ' navigate ', route: 'Cart', params: [1] },
    { ...go('Cart', {}), label: '打开页面' },
  ],
  [
    { kind: 'reply', text: ' 再来\n一份 ' },
    { kind: 'reply', text: '再来 一份', label: '就这样说' },
  ],
  [
    { kind: 'claim', label: `${'领'.repeat(23)}🧧` },
    { kind: 'claim', label: '领'.repeat(23) },
  ],
  [go('MapNav', { name: '岚禾' }), go('MapNav', { name: '岚禾' })],
  [go('Legal', { path: '/terms' }), go('Legal', { path: '/terms' })],
  [go('DishDetail', { id: 'salad' }), go('Menu', {})],
])('%j becomes a button', (cta, button) => {
  expect(normalizeCta(cta)).toMatchObject(button)
})

test.each([
  ['Cart'],
  [{ kind: 'Reply', text: '好' }],
  [{ kind: 'constructor' }],
  [{ kind: 'reply', text: '  ' }],
  [go('Home')],
  [go('toString')],
  [go('DoujuanRewrite')],
  [go('Legal', { path: '.evil.example/terms' })],
])('%j becomes none', (cta) => {
  expect(normalizeCta(cta)).toBeNull()
})

test("a card's own button stands in for a missing one, never for a wrong one", () => {
  expect(buttonTo('Cart', '去买单', undefined)).toEqual({ ...go('Cart', {}), label: '去买单' })
  for (const wrong of ['Cart', go('Menu'), { kind: 'reply', text: '买单' }]) {
    expect(buttonTo('Cart', '去买单', wrong)).toBeNull()
  }
})

test('a message shows the cards of our protocol, each action once', () => {
  const card = (more: object) => ({ protocol: 'lanhe.actions.v1', type: 'notice', ...more })
  const actions = [
    card({ action_id: 'a b' }),
    card({ id: 'same' }),
    card({ id: 'same' }),
    card({ action_id: '1' }),
    card({ action_id: ' a  b' }),
    card({ protocol: 'lanhe.actions.v2' }),
    card({ type: 'companion.exec' }),
    card({ type: 'constructor' }),
    null,
  ]
  const table = { notice: true }
  expect(cardsIn(actions, table).map(({ action }) => action)).toEqual(actions.slice(0, 4))
  expect(cardsIn(actions[0], table)).toEqual([])
})

test('six rows that say something are shown, each within its limits', () => {
  const given = [null, { value: '  ' }, { value: {} }, { value: 0, lines: -1 }, { value: '一二三', max: 2, lines: 3 }]
  const rows = shownRows([...given, ...[...'abcde'].map((value) => ({ value }))])
  expect(rows.map(({ value, lines }) => `${value}/${lines}`)).toEqual(['0/2', '一二/3', 'a/2', 'b/2', 'c/2', 'd/2'])
})
