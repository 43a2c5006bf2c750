import { expect, test } from 'vitest'
import { paragraphsOf, piecesFrom, piecesOf } from './ttsPieces'

test.each([
  ['no marks', '字'.repeat(250), [110, 110, 30]],
  ['short sentences', '三个字。'.repeat(40), [108, 52]],
  ['a long sentence between short ones', `你好。${'字'.repeat(111)}。你好。`, [3, 110, 5]],
  ['a run of marks stays with its sentence', `${'字'.repeat(100)}。${'字'.repeat(8)}……`, [101, 10]],
  ['marks at the very start', `……${'字'.repeat(109)}`, [2, 109]],
  ['a character of two units at the cut', `${'字'.repeat(109)}🐫好`, [109, 3]],
])('pieces: %s', (_name, line, lengths) => {
  expect(piecesOf(line).map((piece) => piece.length)).toEqual(lengths)
  expect(piecesOf(line).join('')).toBe(line)
})

test('lines are trimmed, and empty ones dropped', () => {
  expect(paragraphsOf(' 题 ', '\u3000一 \t 二\r\n\n \n三')).toEqual(['题', '一 二', '三'])
  expect(piecesFrom(' ', '\n', 0.5)).toEqual([])
})

test.each([
  [-1, '题目'],
  [Number.NaN, '题目'],
  [0.19, '题目'],
  [0.2, '一二三四'],
  [0.6, '五六七八'],
  [1, '五六七八'],
])('at %s of the text the reading starts with %s', (fraction, first) => {
  const pieces = piecesFrom('题目', '一二三四\n五六七八', fraction)
  expect([pieces[0], pieces.at(-1)]).toEqual([first, '五六七八'])
})
