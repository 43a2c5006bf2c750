import { clausesOf } from '../clauses'
import { cnToNum, NUMERAL } from '../numerals'
import { everyOf } from '../patterns'
import { HOUR_START, hourOfDay, MINUTE_END, minuteOf } from './hourOfDay'

// Recognised speech lacks commas. These functions cut it so that each clause holds one time and its purpose.

export interface Clock {
  hour: number
  minute: number
}

/** Its groups are the hour and the minutes, as `parseClock` takes them. */
export const CLOCK_TIME = new RegExp(
  `${HOUR_START}(${NUMERAL})\\s*[点:：]\\s*(?:过(?=.{1,3}分))?(半|一刻|三刻|${NUMERAL}${MINUTE_END})?`,
  'g',
)

/** One `CLOCK_TIME` match in the light of the day-part words of `context`; null when no clock shows such a time. */
export function parseClock([, hourWords, minuteWords]: readonly (string | undefined)[], context: string): Clock | null {
  const hour = cnToNum(hourWords)
  const minute = minuteOf(minuteWords)
  return hour === null || hour > 23 || minute > 59 ? null : { hour: hourOfDay(hour, context), minute }
}

const SLIP = '(?:改口|说岔|口误|[说讲]错)[了啦]?是?'
/** In 八点再叫我 the 再 means "not before". */
const TURN = '(?<![别甭莫用要])再(?![叫喊催提])|然后|顺便|还有|另外|不对|不是|错了|改成|换成|算了|还是|改为|改到'
/** 七点不用叫我了八点叫我 */
const NEXT_TIME = `(?<=(?<!成)了)(?=[明早晚下]|${HOUR_START}${NUMERAL}点)`
/** 十一点睡觉七点起床, 早点睡帮我定个七点的闹钟. As one clause it would give the bedtime to the alarm. */
const NEXT_ERRAND =
  '(?<=[睡觉床来](?:了|一下)?|躺下|叫醒|[叫喊催醒]我|闹钟)' +
  `(?=[帮给替]我|再?提醒我|[定设]个|[今明每早晚上中下午夜晨凌半深里天]{0,6}${HOUR_START}${NUMERAL}\\s*[点:：])|` +
  `(?<=[点半刻分]|点${NUMERAL})(?=睡觉改|睡[觉前]提醒|闹钟[改定调])`
const CLAUSE_OPENER = everyOf(SLIP, TURN, NEXT_TIME, NEXT_ERRAND)

/** The clauses, cut at the marks and before each word that brings a new time or a correction. Not trimmed. */
export const splitTimeClauses = (text: string): string[] => clausesOf(text.replace(CLAUSE_OPENER, '，$&'))

const QUARTER_OR_MINUTES = `(一刻|${NUMERAL})(?:分钟?)?`
const TO_THE_HOUR = everyOf(`差${QUARTER_OR_MINUTES}[到就]?(${NUMERAL})点`)
const HOUR_LESS = everyOf(`(${NUMERAL})点差${QUARTER_OR_MINUTES}`)

function minutesTo(said: string, hourWords: string, minuteWords: string): string {
  const [hour, minute] = [cnToNum(hourWords), minuteOf(minuteWords)]
  return hour && minute && minute < 60 ? `${hour === 1 ? 12 : hour - 1}点${60 - minute}分` : said
}

/** Says 差十分七点 and 七点差十分 as 6点50分. */
export const withFullTimes = (text: string): string =>
  text.replace(TO_THE_HOUR, (words, minutes, hour) => minutesTo(words, hour, minutes)).replace(HOUR_LESS, minutesTo)
