/*
 * Checks that a share card is built from fixed phrases chosen by field name, and that no text from
 * the diff itself gets onto it.
 */
import { expect, test } from 'vitest'
import { safeShareCardOf } from './shareCard'

const LABELS = { from_label: 'v1.3', to_label: 'v1.4' }
const cardOf = (...lines: string[]) => safeShareCardOf({ ...LABELS, diff: lines.map((line) => ({ op: '+', line })) })

// A value cut off in mid-JSON can't show that weather is hidden, so the opposite phrase is chosen.
// "constructor" yields nothing because the phrase table is asked for own keys only.
test.each([
  ['"call": "阿墨"', ['我给自己换了个称呼']],
  ['"ui.home.hidden": ["weather"]', ['我把首页天气收起来了']],
  ['"ui.home.hidden": [weather', ['我把首页天气放出来了']],
  ['"ui.face.pet_size":"s"', ['我把豆卷调小了']],
  ['call: 阿墨', []],
  ['"阿墨": 1', []],
  ['"constructor": 1', []],
])('%s says %j', (line, lines) => expect(cardOf(line).lines).toEqual(lines))

test('five phrases at most, each once, and nothing that was removed', () => {
  const fields = ['rules', 'call', 'catchphrase', 'wake_style', 'bedtime', 'ui.home.order', 'ui.cards.labels']
  // "rules" goes in twice, so eight lines give seven fields. These fit under the cap of eight,
  // while their phrases are cut to five.
  const card = cardOf(...['rules', ...fields].map((field) => `"${field}": "阿墨"`))
  expect(card).toMatchObject({ from: 'v1.3', to: 'v1.4', fields, lines: { length: 5 } })
  expect(JSON.stringify(card)).not.toContain('阿墨')
  expect(safeShareCardOf({ diff: [{ op: '-', line: '"call": ""' }] }).lines).toEqual([])
})

test('an undo names the version returned to', () => {
  // After an undo, `from` is the rewrite's to_label, because that is the version being left.
  expect(safeShareCardOf(LABELS, { undone: true, label: 'v1.5' })).toEqual({
    from: 'v1.4',
    to: 'v1.5',
    lines: ['我把豆卷退回到了 v1.5'],
    fields: [],
    undone: true,
  })
})
