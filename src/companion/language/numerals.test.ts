import { expect, test } from 'vitest'
import { cnCount, cnMinutes, cnToNum, cnToNumber } from './numerals'

const readAll = (read: (text: string) => number | null, texts: string) => texts.split('|').map(read)

test('a time takes only well-formed numbers', () => {
  expect(readAll(cnToNum, '两|十|十五|两十|九十九|零七|半| 07 ')).toEqual([2, 10, 15, 20, 99, 7, 0.5, 7])
  expect(readAll(cnToNum, '一百|二零|十十|零零| ')).toEqual([null, null, null, null, null])
})

test('minutes and ages have no hundreds', () => {
  expect(readAll(cnMinutes, '十五|二十三|三十|零五|45|一百|')).toEqual([15, 23, 30, 5, 45, Number.NaN, Number.NaN])
})

test('a weight has hundreds and decimals, and 一百三 is 130', () => {
  expect(readAll(cnToNumber, '一百二十五|七十五点五|两百|一百三|一百零三')).toEqual([125, 75.5, 200, 130, 103])
  expect(readAll(cnToNumber, '点五|七十点十|七斤')).toEqual([null, null, null])
})

test('a count is one when it cannot be told', () => {
  expect(readAll(cnCount, '1.5|半|两三|二十|十二|0|几')).toEqual([1.5, 0.5, 3, 20, 12, 1, 1])
})
