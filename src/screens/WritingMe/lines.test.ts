/*
 * Checks the pure helpers that sort cards into columns and word the figures. The cases sit at the
 * edges: values that round up to the next unit, fields left out and numbers out of range.
 */
import { expect, test } from 'vitest'
import { CARD_TONES } from '@/constants/squareStyles'
import { benefitsOf, buzzOf, draftLines, ratioOf, toneOf } from './lines'
import { splitColumns } from './splitColumns'

const words = (length: number) => '字'.repeat(length)

test('each card goes under the column that is guessed to be shorter', () => {
  // `a`, with a cover and long texts, outweighs `b`, so `c` joins `b` on the right. After that the
  // right is no longer the shorter side and `d` goes left.
  const cards = [
    { id: 'a', cover: { url: '/a' }, excerpt: words(80), title: words(12) },
    { id: 'b', excerpt: words(40), title: words(8) },
    { id: 'c' },
    { id: 'd' },
  ]
  expect(splitColumns(cards).map((column) => column.map(({ id }) => id).join(''))).toEqual(['ad', 'bc'])
  expect(splitColumns()).toEqual([[], []])
})

// 99,960 rounds to 10.0 in units of 万 and must lose its ".0"; a rate of 0.875 is 8.75 and rounds
// to 8.8.
test.each([
  [{ points: 9999, discount_rate: 0.875 }, ['9999', '8.8 折']],
  [{ points: 123_456, discount_rate: 0.9, coupon: { name: '满50减10券' } }, ['12.3万', '9 折', '满50减10']],
  [{ points: 99_960, discount_rate: 0 }, ['10万', '会员']],
])('the member strip of %j', (member, values) => {
  expect(benefitsOf(member).map(([value]) => value)).toEqual(values)
})

test.each([
  [{ ai_comments: 3, coming: true }, 'AI 在聊 3'],
  [{ ai_comments: 0, coming: true }, 'AI 网友赶来中'],
  [{ human_comments: 2 }, '💬 2 ♡ 0'],
])('the foot of a card with %j', (card, text) => {
  expect(buzzOf({ id: 'a', ...card }).text).toBe(text)
})

// 18:00 UTC is already 02:00 of the next day in Beijing, hence 05-07.
test('what the server leaves out or overdoes', () => {
  expect(toneOf({ id: 'a', tone: 6 })).toBe(CARD_TONES[2])
  expect(ratioOf({ url: '/a', w: 0 })).toBe(4 / 3)
  expect(draftLines({ id: 'a', excerpt: words(30) }).title).toBe(words(20))
  expect(draftLines({ id: 'a', updated_at: '2025-05-06T18:00:00Z' })).toEqual({
    title: '无题',
    note: '0 字 · 05-07 · 接着写 ›',
  })
})
