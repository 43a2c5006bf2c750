import { expect, test } from 'vitest'
import { PAIRED_QUOTES, type QuoteMarks, replaceQuoted } from './quotes'

const ANY = { open: '“「"', close: '”」"' }

test.each<[string, QuoteMarks, string]>([
  ['他说“好”又说"行"', ANY, '他说_又说_'],
  ['甲“乙」丙”丁', ANY, '甲_丙”丁'],
  ['甲“乙」丙”丁', PAIRED_QUOTES, '甲_丁'],
  ['甲“乙「丙」丁', PAIRED_QUOTES, '甲“乙_丁'],
  ['甲“乙', ANY, '甲“乙'],
  ['甲“乙', { ...ANY, openEnded: true }, '甲_'],
  ['“”“一二三「四」', { ...ANY, longest: 2 }, '“”“一二三_'],
])('%s with %j', (text, marks, rest) => {
  expect(replaceQuoted(text, marks, '_')).toBe(rest)
})
