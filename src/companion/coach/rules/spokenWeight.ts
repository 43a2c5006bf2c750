import { clausesWithMarks } from '@/companion/language/clauses'
import { CN_NUMERALS, cnToNumber } from '@/companion/language/numerals'
import { round1 } from './units'

export const WEIGHT_NOT_HEARD = '豆卷没听清是多少，比如「98.5 公斤」或者「197 斤」。'

const UNIT = '公斤|kg|KG|千克|斤'
const IN_WORDS = `[${CN_NUMERALS}百]{2,6}(?:点[零〇一二两三四五六七八九]{1,2})?`

const WEIGHT_IN_WORDS = new RegExp(`(${IN_WORDS})\\s*(${UNIT})`)
const WEIGHT_IN_DIGITS = new RegExp(`(\\d{2,3}(?:\\.\\d{1,2})?)\\s*(${UNIT})?`)
const WITH_UNIT = new RegExp(`(?:\\d{2,3}(?:\\.\\d+)?|${IN_WORDS})\\s*(?:${UNIT})`)

/** The weight in a text, in kg; null for none, or for one that nobody weighs. */
export function parseWeight(text: string): number | null {
  const inWords = WEIGHT_IN_WORDS.exec(text)
  const [, said, unit] = inWords ?? WEIGHT_IN_DIGITS.exec(text) ?? []
  if (!said) return null
  const value = (inWords ? cnToNumber(said) : Number(said)) ?? 0
  const isJin = unit ? unit === '斤' : value > 160
  const kg = isJin ? value / 2 : value
  return kg >= 30 && kg <= 250 ? round1(kg) : null
}

export const holdsWeightWithUnit = (text: string) => WITH_UNIT.test(text)

export const SOMEONE_ELSE = /他|她|我妈|我爸|朋友|同事|孩子|儿子|女儿|老婆|老公|别人/
const WISH = /瘦到|减到|降到|目标/
/** Even with a 了, a weight after one of these has not been reached. */
const STILL_AHEAD = /(?<!没)想|没(?!想到)|要|快|等|希望|打算|准备|争取|如果|[改定设]/

const NUMBER = new RegExp(`(?:\\d+(?:\\.\\d+)?|[${CN_NUMERALS}百]+(?:点[${CN_NUMERALS}]+)?)(?:\\s*(?:${UNIT}))?`, 'g')
const CLOCK_TIME = new RegExp(`(?<![\\d.])[012]?\\d(?:[:：]\\d\\d|点(?:\\d\\d?(?![\\d.]|\\s*(?:${UNIT})))?)`, 'g')

// What stands directly before or behind a number.
const CHANGE = /[胖瘦多少涨掉]了\s*$/
const REACHED_BEFORE = /到了\s*$/
const REACHED_BEHIND = /^\s*(?:多|左右)?[了啦]/
const OTHER_UNIT = /^\s*(?:大卡|千卡|克|块|元|分|岁|厘米|cm|号|日|月|天|个|步|%)/
const NEAR = 8

const firstAt = (words: RegExp, text: string) => words.exec(text)?.index ?? text.length

function withoutForeignNumbers(clause: string): string {
  const someoneAt = firstAt(SOMEONE_ELSE, clause)
  const wishAt = firstAt(WISH, clause)
  const aheadAt = firstAt(STILL_AHEAD, clause)
  return clause.replace(NUMBER, (number: string, at: number) => {
    const before = clause.slice(Math.max(0, at - NEAR), at)
    const behind = clause.slice(at + number.length, at + number.length + NEAR)
    const isWish = wishAt < at && (aheadAt < at || !(REACHED_BEFORE.test(before) || REACHED_BEHIND.test(behind)))
    const measuresElse = OTHER_UNIT.test(behind) && /\d/.test(number.slice(-1))
    return someoneAt < at || isWish || CHANGE.test(before) || measuresElse ? '…' : number
  })
}

/**
 * The text with only those numbers that may be the speaker's weight now. A wish (想瘦到100斤), a change (瘦了20斤),
 * someone else's weight, a time or another measure would otherwise be stored as today's weigh-in.
 */
export const withOwnNumbers = (text: string): string =>
  clausesWithMarks(text.replace(CLOCK_TIME, '…')).map(withoutForeignNumbers).join('')
