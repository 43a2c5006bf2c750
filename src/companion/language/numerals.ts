// Numbers as people say them. One reader; its variants differ in how much they forgive.

export const CN_NUMERALS = '零〇一二两三四五六七八九十'

/**
 * Pattern of the small number in a time or a date, as `cnToNum` reads it. It is never a piece of a longer number.
 * The 千万 of 千万六点叫我 is none: it means "by all means".
 */
export const NUMERAL = `(?:(?<!\\d\\.?)\\d{1,2}(?!\\d)|(?<![${CN_NUMERALS}百千]|(?<!千)万)[${CN_NUMERALS}]{1,3})`

const ARABIC = /^\d+$/
const WELL_FORMED = /^(?:[零〇两]|[零〇]?[一二三四五六七八九]|[一二两三四五六七八九]?十[一二三四五六七八九]?)$/

/** The value of one digit word; -1 for anything else. */
function digitOf(sign: string | undefined): number {
  if (sign === '〇') return 0
  if (sign === '两') return 2
  return sign ? '零一二三四五六七八九'.indexOf(sign) : -1
}

/** Digit words with 十 and 百, left to right; NaN when the text is empty or holds anything else. */
function readWhole(text: string): number {
  let total = 0
  let pending = 0
  for (const sign of text) {
    if (sign === '十' || sign === '百') {
      total += (pending || 1) * (sign === '十' ? 10 : 100)
      pending = 0
    } else {
      pending = digitOf(sign)
      if (pending < 0) return Number.NaN
    }
  }
  // 一百三 is short for 一百三十; 103 is said with a 零.
  if (text.at(-2) === '百') pending *= 10
  return text ? total + pending : Number.NaN
}

/** Strict, for times and dates: digits, 半, or a well-formed number below 100. 十十 and 二零 are null. */
export function cnToNum(value: string | number | null | undefined): number | null {
  const text = String(value ?? '').trim()
  if (ARABIC.test(text)) return Number(text)
  if (text === '半') return 0.5
  return WELL_FORMED.test(text) ? readWhole(text) : null
}

/** Digits, or any run of digit words and 十; NaN for anything else. */
export function cnMinutes(text: string): number {
  if (ARABIC.test(text)) return Number(text)
  return text.includes('百') ? Number.NaN : readWhole(text)
}

/** NaN for a guess: who says 十七八 may not be 18. */
export const cnAge = (text: string): number => cnToNum(text) ?? Number.NaN

/** A weight in Chinese words, with hundreds and decimals: 一百二十五, 七十五点五. */
export function cnToNumber(text: string): number | null {
  // 一百二三 is about 123.
  const [whole = '', fraction = ''] = text
    .replace(/(?<=百[一二三四五六七八九])(?=[一二三四五六七八九](?!十))/, '十')
    .split('点', 2)
  const value = readWhole(whole)
  const decimals = [...fraction].map(digitOf)
  if (Number.isNaN(value) || decimals.includes(-1)) return null
  return Number(`${value}.${decimals.join('')}`)
}

/** How many portions; one when that can't be told. Of 两三 the last digit counts. */
export function cnCount(text: string): number {
  if (/^\d/.test(text)) return Number.parseFloat(text) || 1
  if (text === '半') return 0.5
  const ten = text.indexOf('十')
  if (ten < 0) return Math.max(digitOf(text.at(-1)), 1)
  return Math.max(digitOf(text[ten - 1]), 1) * 10 + Math.max(digitOf(text[ten + 1]), 0)
}
