import { CLAUSE_MARKS, clausesOf } from '../clauses'
import { CN_NUMERALS, cnToNum, NUMERAL } from '../numerals'
import { everyOf, upTo } from '../patterns'
import { HOUR_START, hourOfDay, MINUTE_END, minuteOf } from './hours'

// Recognised speech lacks commas. These functions cut it so that each clause holds one time and its purpose.

export interface Clock {
  hour: number
  minute: number
}

/** Its groups are the hour and the minutes, as `parseClock` takes them. */
export const CLOCK_TIME = new RegExp(
  `${HOUR_START}(${NUMERAL})\\s*[点:：]\\s*(半|一刻|三刻|${NUMERAL}${MINUTE_END})?`,
  'g',
)

/** One `CLOCK_TIME` match in the light of the day-part words of `context`; null when no clock shows such a time. */
export function parseClock([, hourWords, minuteWords]: readonly (string | undefined)[], context: string): Clock | null {
  const hour = cnToNum(hourWords)
  const minute = minuteOf(minuteWords)
  return hour === null || hour > 23 || minute > 59 ? null : { hour: hourOfDay(hour, context), minute }
}

const SLIPS = '改口了是|改口了|改口是|说错了是|说错啦是|说错啦|讲错了是|讲错啦是|说岔了是|口误是|口误了是'
const DAY_PARTS = '明天早上|明早|早上|早晨|上午|中午|下午|傍晚|晚上|今晚|明晚|夜里'
const TURNS = '然后|顺便|还有|另外|再|不对|不是|错了|改成|换成|算了|还是|改为|改到'
/** In 今晚定个明天七点的闹钟 the evening is not the alarm's. */
const NEXT_DAY = `明天(?<=(?:晚上|今晚)${upTo(10)}明天)(?=${NUMERAL})`
const CLAUSE_OPENER = everyOf(SLIPS, DAY_PARTS, TURNS, NEXT_DAY)

/** The clauses, cut at the marks and before each word that brings a new time or a correction. Not trimmed. */
export const splitTimeClauses = (text: string): string[] => clausesOf(text.replace(CLAUSE_OPENER, '，$&'))

const BED = '睡|躺下|上床'
export const BED_WORDS = new RegExp(BED)
/** Words for the wake call. The 叫我 of 叫我睡觉 is none. */
const WAKE = `起床|起来|叫醒|闹钟|叫我(?![^${CLAUSE_MARKS}点]{0,2}(?:${BED}))`
/** A bed word, a wake word or a time. */
const SIGN = new RegExp(`(${BED})|(${WAKE})|(?:凌晨|半夜|深夜)?${HOUR_START}${NUMERAL}\\s*[点:：]`, 'g')

/** Orders of time (T), bed word (B) and wake word (W) that hold two errands, with the sign that begins the second. */
const SECOND_ERRAND_AT = new Map([
  ['TBTW', 2],
  ['TWTB', 2],
  ['BTWT', 2],
  ['WTBT', 2],
  ['BTW', 1],
])

/** Cuts 十一点睡觉七点起床 in two. As one clause it would give the bedtime to the alarm. */
export function partBedAndWake(clause: string): string[] {
  let order = ''
  const starts: number[] = []
  for (const sign of clause.matchAll(SIGN)) {
    const kind = sign[1] ? 'B' : sign[2] ? 'W' : 'T'
    if (order.at(-1) === kind) continue
    order += kind
    starts.push(sign.index)
  }
  const second = SECOND_ERRAND_AT.get(order)
  return second ? [clause.slice(0, starts[second]), clause.slice(starts[second])] : [clause]
}

const PAST_THE_HOUR = `点(?:半|[一三]刻|${NUMERAL}分?)?钟?`
const TIME = NUMERAL + PAST_THE_HOUR

/** 不是七点，是八点 */
const WRONG_TIME = everyOf(`不是${TIME}[，,]而?是`)
/** 别七点叫我, 七点不用叫我，八点 */
const REFUSED_CALL = everyOf(
  `(?:别|不要|不用|甭|莫)(?:[定设]|[叫喊]我)?${TIME}(?:[叫喊](?:我(?:起床)?)?|(?=了?[，,]))`,
  `${TIME}(?:别|不要|不用)叫我了?[，,]?(?=${TIME})`,
)
/** A correction that stands alone: 七点，啊不，八点. */
const SLIP = /(?<![\u4e00-\u9fa5])[啊哦噢哎呃嗯欸诶]{0,3}不(?:是|对)?(?![\u4e00-\u9fa5])/g
/** In 八点再叫我 the 再 means "not before"; elsewhere it begins a new clause. */
const NOT_BEFORE = new RegExp(`(?<=[点半刻分钟\\d${CN_NUMERALS}])再(?=[叫喊催]我|提醒)`, 'g')

/** The 改 of 改六点, which is short for 改成. */
const BARE_CHANGE = everyOf(`改(?=${TIME})`)
const QUARTER_OR_MINUTES = `(一刻|${NUMERAL})(?:分钟?)?`
const TO_THE_HOUR = everyOf(`差${QUARTER_OR_MINUTES}[到就]?(${NUMERAL})点`)
const HOUR_LESS = everyOf(`(${NUMERAL})点差${QUARTER_OR_MINUTES}`)

/** 差十分七点 and 七点差十分 are 6:50. */
function minutesTo(said: string, hourWords: string, minuteWords: string): string {
  const [hour, minute] = [cnToNum(hourWords), minuteOf(minuteWords)]
  return hour && minute && minute < 60 ? `${hour === 1 ? 12 : hour - 1}点${60 - minute}分` : said
}

/** Takes out wrong and refused times, because the first time of a text is taken for the alarm. */
export function onlyTimesAskedFor(said: string): string {
  const text = said
    .replace(TO_THE_HOUR, (words, minutes, hour) => minutesTo(words, hour, minutes))
    .replace(HOUR_LESS, minutesTo)
    .replace(BARE_CHANGE, '改成')
    .replace(/([叫喊催])一[下声](?=[我俺])/g, '$1')
    .replace(NOT_BEFORE, '')
    .replace(SLIP, '不对')
    .replace(WRONG_TIME, '不是，')
  // Beside a bedtime a refused call stays: it says that only the bedtime is wanted.
  return BED_WORDS.test(text) ? text : text.replace(REFUSED_CALL, '，')
}
