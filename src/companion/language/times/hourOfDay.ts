import { cnToNum, NUMERAL } from '../numerals'

// What hour of the day a spoken hour is, for everything that reads or compares a time.

const DEEP_NIGHT = /凌晨|半夜|深夜|夜里|午夜|夜间/
const EVENING = /晚上|今晚|明晚|今夜/
const AFTER_NOON = /下午|傍晚|晚上|晚间|今晚|明晚|今夜|夜里|半夜|深夜|午夜|夜间/
const NOON = /中午|午[睡觉]/
const DAY_PART = new RegExp(`凌晨|早上|早晨|上午|明早|今早|白天|午饭|${NOON.source}|${AFTER_NOON.source}`, 'g')

/** The hour from 0 to 23 that `hour` means beside the day-part words of `context`. One above 12 stays as it is. */
export function hourOfDay(hour: number, context: string): number {
  if (hour === 0 || hour > 12) return hour
  if (hour === 12) return DEEP_NIGHT.test(context) || EVENING.test(context) ? 0 : 12
  if (hour <= 5 && DEEP_NIGHT.test(context)) return hour
  // 晚上两点 is deep in the night, 晚上五点 is before dinner.
  if (hour <= 4 && EVENING.test(context) && !context.includes('下午')) return hour
  if (hour <= 3 && NOON.test(context)) return hour + 12
  return AFTER_NOON.test(context) ? hour + 12 : hour
}

/** The text's words for a part of the day, each once: a context that stays short however long the text is. */
export const dayPartsIn = (text: string): string => [...new Set(text.match(DAY_PART))].join(' ')

const LEADS_TO_A_TIME = '[天晨午夜里日号到成为是在就对定设个钟我俺你]|[早晚]上|[明今][早晚]|(?:周|星期|礼拜).|然后'
/** 早一点, 响一点 and 喝一点 mean "a bit". It is one o'clock only where a time can stand: 明早一点, 改到一点. */
const A_BIT = `(?<=[\\u4e00-\\u9fa5])(?<!${LEADS_TO_A_TIME})一点(?!钟|半(?!个?小时))`

/** Pattern to put in front of a spoken hour, so that 周二十点 is not read as 20:00, nor 早一点 as 1:00. */
export const HOUR_START = `(?!${A_BIT}|(?<=周|星期|礼拜)二十)`

/**
 * Pattern to put behind a spoken minute, so that it takes no numeral of other words: 八点一定叫我, 八点三楼见, 七点十一点.
 * The 一 of 八点十一起床 and 八点十一定个闹钟 does belong to the minute.
 */
export const MINUTE_END =
  '(?!(?<=一)定(?!一?个|闹钟)|(?<=[^十零〇]一)起|(?<=点[一二两三四五六七八九])[个位楼层号到]|[一二三四五六七八九]?点)'

/** Its first group is the hour. */
export const CLOCK_TIME = new RegExp(
  `${HOUR_START}(${NUMERAL})\\s*[点:：]\\s*(?:过(?=.{1,3}分))?(?:半|一刻|三刻|${NUMERAL}${MINUTE_END})?`,
  'g',
)

const QUARTERS = new Map([
  ['半', 30],
  ['一刻', 15],
  ['三刻', 45],
])

/** The minutes said after 点; 0 when there are none or they can't be read. */
export const minuteOf = (words: string | undefined, read: (text: string) => number | null = cnToNum): number =>
  words ? (QUARTERS.get(words) ?? (read(words) || 0)) : 0
