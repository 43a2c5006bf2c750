import { simplified } from '@/lib/simplified'
import { cnToNum } from '../numerals'
import { anyOf, BLANKS } from '../patterns'
import { spokenWeight, withPoint } from '../spokenWeight/spokenWeight'
import { setAsideHarmless } from './harmless'
import {
  AMOUNT,
  ARABIC,
  COUNTING,
  everywhere,
  MEASURE_WORDS,
  NUMBER,
  NUMERAL,
  WEIGHING,
  WEIGHT_UNITS,
} from './numberWords'

// Finds the numbers in a text that tell about the speaker's body, and puts placeholders in their place.
// Orders ("来两斤羊肉"), counts and clock times must come through whole: the server still has to act on them.

const WEIGHT = '〔体重〕'
const FAT = '〔体脂〕'
const ENERGY = '〔热量〕'
const HEIGHT = '〔身高〕'
/** Stands for any other body number. */
export const SOME_NUMBER = '〔数〕'

/** The part of a pattern where one of `words` may stand, with the blanks behind it. */
const maybe = (words: string) => String.raw`(?:(?:${words})\s*)?`

const ENERGY_UNITS = '大卡|千卡|卡路里|kcal'
const LENGTH_UNITS = '厘米|cm|公分'
const BODY_TERMS = '体重|体脂率|体脂|腰围|臀围|胸围|身高|bmi'
const ABOUT = '目前|现在|大概|大约'

/** Also finds 〔体重〕, 〔体脂〕 and 〔身高〕, on purpose: a text that holds one speaks of the body. */
const BODY_WORD = new RegExp(`${BODY_TERMS}|脂肪率|[腿臂三]围|${WEIGHT_UNITS}|${ENERGY_UNITS}|${LENGTH_UNITS}`, 'i')

const METRES = String.raw`(?:\d(?:\.\d{1,3})?|[一二两三四五六七八九])\s*米(?![饭线粉])`
const CENTIMETRES = String.raw`\s*(?:\d{1,2}|[一二两三四五六七八九十]{1,3})`

/** Large enough for a person's weight, whatever the unit. */
const TENS_OR_HUNDREDS = String.raw`(?=\d{2,3}(?!\d)|${NUMERAL}[十百])${AMOUNT}`

/** Numbers that the words around them give away, in the order in which they are replaced. */
const PLAIN_RULES: [pattern: RegExp, replacement: string][] = [
  // 63公斤半, but not 63公斤半小时后
  [everywhere(AMOUNT, `(?:${WEIGHT_UNITS})(?:半(?![个天年月小点夜]))?|`, TENS_OR_HUNDREDS, '磅'), WEIGHT],
  [
    everywhere(
      `(${WEIGHING}|[瘦胖][到回成]|减到)${BLANKS}`,
      maybe('[是了]|显示|一看'),
      TENS_OR_HUNDREDS,
      String.raw`(?![\d.克])`,
    ),
    `$1${WEIGHT}`,
  ],
  [
    everywhere(
      String.raw`(体重|重(?!\s*一[点些]))\s*`,
      maybe(ABOUT),
      maybe('[是为有到才都约]'),
      String.raw`(?:${ARABIC}|${NUMERAL}{1,8})(?!${NUMERAL}|[\d点公斤千克k])`,
    ),
    `$1${WEIGHT}`,
  ],
  [
    everywhere(
      `体脂率?${BLANKS}`,
      maybe(`${ABOUT}|差不多`),
      maybe('[是为有到在才都约]'),
      maybe('百分之'),
      String.raw`${NUMBER}(?:\s*%)?(?:个点|左右|上下)?`,
    ),
    `体脂${SOME_NUMBER}`,
  ],
  [everywhere(`百分之${BLANKS}`, AMOUNT, maybe('的'), '(?:体脂|脂肪)'), FAT],
  [everywhere(AMOUNT, `%${BLANKS}(?:体脂|的脂肪)`), FAT],
  [
    everywhere(AMOUNT, `(?:${ENERGY_UNITS})`, String.raw`|(?<![\d.．]|[张办充])\d{2,4}\s*卡(?![路里片号券包座])`),
    ENERGY,
  ],
  // The last digit of 500米 is nobody's height.
  [everywhere(METRES, CENTIMETRES, String.raw`|(?<!\d|${NUMERAL})`, METRES), HEIGHT],
  [
    everywhere(
      `(腰围|胸围|臀围|身高|腿长|臂围)${BLANKS}`,
      maybe(`${ABOUT}|差不多`),
      maybe('[是为有才都约]'),
      String.raw`${NUMBER}(?:\s*(?:${LENGTH_UNITS}|米|尺))?(?:\s*(?:左右|上下))?`,
    ),
    `$1${SOME_NUMBER}`,
  ],
  [everywhere(String.raw`(?:1[4-9]|2[01])\d(?:\.\d)?\s*(?:${LENGTH_UNITS}|高(?![度级速低了]))`), HEIGHT],
]

// Once a text speaks of the body, every other number in it is suspect, unless it is plainly a count or a time.

const ANY_NUMBER = everywhere(
  maybe('百分之'),
  // 65点5 is no time of day.
  String.raw`((?:[3-9]\d|\d{3})点\d+|${ARABIC}|(?:${NUMERAL}|点)+)\s*`,
  `([%％米尺]|${WEIGHT_UNITS}|${LENGTH_UNITS}|大卡|千卡|卡|个点)?`,
)
const COUNTS = new RegExp(String.raw`\d|${COUNTING}`)
const ENDS_IN_TERM = new RegExp(`(?:${BODY_TERMS}|脂肪率)(?:${ABOUT})?[是为:：]?$`, 'i')
const CHINESE_CLOCK =
  /^(?:[零一二两三四五六七八九十]|十[一二三四五六七八九]|二十[一二三])点(?:零|[二三四五]?十)?[一二三四五六七八九]?$/
const DIGITAL_CLOCK = /(?<![\d:：])(?:[01]?\d|2[0-3])[:：][0-5]\d(?!\d)/
const SPAN_OR_HOUSE_NUMBER = /^(?:分钟|小时|号(?!称))/
const HOUR_OR_DATE = /^[点时半日月]/
const COUNTED = anyOf(`^(?:${MEASURE_WORDS}|[元位桌人名楼层栋室]|包[间厢]|单元|公里)`)
/** Its number is a price, a door or a name. */
const ENDS_IN_OTHER = /叫我.?$|人均$|价格?$|[楼栋室]$|单元$|房间$|周$|星期$|礼拜$/
/** A telephone or card number. */
const TOO_LONG = /^\d{7,}$/
const ENDS_IN_DAY_PART = /(?:明早|早上|早晨|上午|中午|下午|晚上|今晚|明晚|凌晨)\s*$/
const LEFTOVER_PERCENT = /百分之\s*(?=〔(?:数|体重|体脂|身高|热量)〕)/g
/** One number leaves one placeholder: 二尺三 */
const LEFTOVER_PART = /〔(?:数|体重|身高)〕[.．](?=〔(?:数|体重|身高)〕)|〔数〕(?=〔数〕)/g

/** Only a number that a clock or a calendar can show: 晚上132 is what the scale said. */
function tellsATime(number: string, before: string, after: string): boolean {
  if (CHINESE_CLOCK.test(number) || SPAN_OR_HOUSE_NUMBER.test(after)) return true
  const touchesColon = /[:：]$/.test(before) || /^[:：]/.test(after)
  if (touchesColon && DIGITAL_CLOCK.test(before + number + after)) return true

  const value = cnToNum(number.replace(/^点/, '')) ?? Number(number)
  if (after.startsWith('分') || before.endsWith('点')) return value < 60
  return value <= 31 && (HOUR_OR_DATE.test(after) || ENDS_IN_DAY_PART.test(before))
}

const isSuspect = (number: string, before: string, after: string): boolean =>
  !tellsATime(number, before, after) && !TOO_LONG.test(number) && !COUNTED.test(after) && !ENDS_IN_OTHER.test(before)

function maskNumbers(text: string): string {
  const masked = PLAIN_RULES.reduce((now, [pattern, replacement]) => now.replace(pattern, replacement), text)
  if (!BODY_WORD.test(masked)) return masked
  return masked
    .replace(ANY_NUMBER, (token: string, number: string, unit: string | undefined, at: number) => {
      if (!COUNTS.test(number)) return token
      const before = masked.slice(Math.max(0, at - 16), at)
      const after = masked.slice(at + token.length, at + token.length + 3)
      return unit || ENDS_IN_TERM.test(before) || isSuspect(number, before, after) ? SOME_NUMBER : token
    })
    .replace(LEFTOVER_PERCENT, '')
    .replace(LEFTOVER_PART, '')
}

/** What the speaker weighs is told by more than the number. Where something was asked, a bare number answers that. */
function withoutOwnWeight(text: string, isAnswer: boolean): string {
  const weight = spokenWeight(text)
  const isMeant = weight?.is === 'told' || (weight?.is === 'likely' && !isAnswer)
  return isMeant ? text.replace(weight.said, WEIGHT) : text
}

/** The 3 that answers 羊肉要多少斤？ is an order, and no person's weight or height. */
const SIZE_OF_A_PERSON = /(?<![\d.])(?:1\.\d|[3-9]\d(?!\d)|[1-3]\d\d(?!\d))|[三四五六七八九]十|百/

/** The text as it may leave the phone without consent to share body data. `question`: what it answers. */
export function scrubBodyText(text: string, question = ''): string {
  const said = withPoint(simplified(text))
  const lead = asksForBodyNumber(question) && SIZE_OF_A_PERSON.test(said) ? '体重，' : ''
  const { rest, restore } = setAsideHarmless(lead + withoutOwnWeight(said, !!question))
  const masked = restore(maskNumbers(rest)).slice(lead.length)
  return masked === said ? text : masked
}

/** Two may stand for one number: 两尺七. */
const PLACEHOLDER = /(?:〔(?:体重|体脂|热量|身高|数)〕)+/g

/** The server sees only placeholders, and may repeat them. None is for the user's eyes or ears. */
export const withoutPlaceholders = (text: string): string => text.replace(PLACEHOLDER, '…')

/** The numbers that masking took out of a text, each with its placeholder and the character before it. */
function maskedIn(said: string) {
  const text = simplified(said)
  const masked = scrubBodyText(text)
  const kept = masked.split(PLACEHOLDER)
  let end = kept[0]?.length ?? 0
  return (masked.match(PLACEHOLDER) ?? []).map((placeholder, at) => {
    const next = kept[at + 1] ?? ''
    const start = end
    const found = next ? text.indexOf(next, start + 1) : text.length
    const until = found < 0 ? text.length : found
    end = until + next.length
    return { placeholder, after: kept[at]?.at(-1), number: text.slice(start, until).trim() }
  })
}

/** What the server made of a masked text, with the user's own numbers back in their places: 老婆身高162厘米. */
export function unmasked(words: string, said: string): string {
  // In an answer, a bare number may have been masked, too.
  const numbers = [said, `体重，${said}`].map(maskedIn).find((found) => found.length > 0) ?? []
  return words.replace(PLACEHOLDER, (placeholder, at: number) => {
    const fits = numbers.filter((one) => one.placeholder === placeholder)
    const number = fits.find(({ after }) => after === words[at - 1]) ?? fits[0]
    if (!number) return placeholder
    numbers.splice(numbers.indexOf(number), 1)
    return number.number
  })
}

const ASKS_FOR_BODY_NUMBER = anyOf(
  `(?:多少(?!${MEASURE_WORDS}|[人位桌块元钱])|多[重高]|几公?斤|体重|身高|体脂|[腰臀胸]围)[^。！!]{0,20}[？?]`,
)
export const asksForBodyNumber = (line: string): boolean => ASKS_FOR_BODY_NUMBER.test(line)

/**
 * Stricter than "masking changes the text": beside a body word any number counts, also a clock time
 * that masking would leave.
 */
export function hasBodyNumbers(text: string): boolean {
  const { rest } = setAsideHarmless(simplified(text))
  return scrubBodyText(text) !== text || (BODY_WORD.test(rest) && COUNTS.test(rest))
}
