import { cnToNum } from '../numerals'

// What hour of the day a spoken hour is, for everything that reads or compares a time.

/**
 * The parts of the day: their words, the short one that stands in 明早 and 晚八点, the hours that people call so, and the one
 * that is meant when none is said. The night reaches past midnight.
 */
const PARTS: [words: string, short: string, from: number, to: number, usual: number][] = [
  ['凌晨', '', 0, 6, 6],
  ['清晨|早[上晨]|一大?早|大?清早', '早', 4, 12, 8],
  ['上午|[前头]晌', '', 6, 13, 10],
  ['[中晌]午', '', 11, 16, 12],
  ['下午|午后|后晌', '', 12, 19, 15],
  ['傍晚', '', 16, 21, 18],
  ['晚[上间]', '晚', 18, 29, 20],
  ['夜里|[半深]夜', '夜', 18, 30, 22],
]
/** Pattern of the words for a part of the day. */
export const PART_OF_DAY = PARTS.map(([words]) => words).join('|')

const HOURS = PARTS.map(([words, short, from, to, usual]) => ({
  name: new RegExp(`^(?:${words}${short && `|${short}`})$`),
  from,
  to,
  usual,
}))
/** When no part of the day is said. */
const ANY_HOUR = { from: 0, to: 24, usual: 9 }

const hoursOf = (period: string) => HOURS.find(({ name }) => name.test(period)) ?? ANY_HOUR

export const usualHour = (period: string): number => hoursOf(period).usual

/** 晚上 and 夜里: their last hours are tomorrow's by the calendar. */
export const isNight = (period: string): boolean => hoursOf(period).to > 24

export const isMorning = (period: string): boolean => hoursOf(period).to <= 13

export const isLate = (period: string): boolean => hoursOf(period).from >= 12

export function isIn(period: string, hour: number): boolean {
  const { from, to } = hoursOf(period)
  return [hour, hour + 24].some((hour) => hour >= from && hour < to)
}

/** The hour from 0 to 23 that `hour` means in this part of the day. One above 12 stays as it is. */
export function hourOfDay(hour: number, period: string): number {
  if (!period || hour === 0 || hour > 12) return hour
  const afternoon = (hour % 12) + 12
  // 晚上两点 is deep in the night, 晚上五点 before dinner.
  return [hour % 12, afternoon].find((one) => isIn(period, one)) ?? (isLate(period) ? afternoon : hour)
}

const LEADS_TO_A_TIME = '[天晨午夜里日号到成为是在就对定设个钟我俺你]|[早晚]上|[明今][早晚]|(?:周|星期|礼拜).|然后|会儿'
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

const QUARTERS: Record<string, number> = { '半': 30, '一刻': 15, '三刻': 45 }

/** The minutes said after 点; 0 when there are none or they can't be read. */
export const minuteOf = (words = ''): number => QUARTERS[words] ?? cnToNum(words) ?? 0
