import { trimMarksEnd } from '../clauses'
import { cnMinutes } from '../numerals'
import { coverQuoted, PAIRED_QUOTES } from '../quotes'
import { TIME } from './alarmWords'
import { HOUR_START, MINUTE_END, minuteOf } from './hours'

// Reads the time in the user's words, to compare it with the alarm that was ordered or set. What the words leave
// open stays open, unlike in a wake plan: 七点 agrees with both 07:00 and 19:00.

export interface ClockTime {
  /** The hour; 12 more than was said when `pm` holds. */
  h: number
  mi: number
  /** The words name the afternoon or later. */
  pm: boolean
  /** The words name the morning. */
  am: boolean
  /** The words name the evening or the night, which reach past midnight. */
  night: boolean
}

const NIGHT_WORDS = /晚上|夜里|今晚|明晚/
const AFTERNOON_WORDS = /下午|傍晚/
const AM_WORDS = /早上|早晨|上午|明早|凌晨/

const DIGITAL = /(?<![\d:：])([01]?\d|2[0-3])[:：]([0-5]\d)(?!\d)/
const HOUR = '\\d{1,2}|二十[一二三四]?|十[一二三四五六七八九]|[零一二两三四五六七八九十]'
const MINUTE = `半|一刻|三刻|\\d{1,2}|[零〇一二三四五六七八九十]{1,3}${MINUTE_END}`
const SPOKEN = new RegExp(`${HOUR_START}(${HOUR})\\s*点\\s*(${MINUTE})?`)

const lifted = (time: ClockTime): ClockTime => (time.pm && time.h < 12 ? { ...time, h: time.h + 12 } : time)

/** The first clock time in the text. */
export function timeIn(text: string): ClockTime | null {
  const [, hour = '', minute] = DIGITAL.exec(text) ?? SPOKEN.exec(text) ?? []
  const h = cnMinutes(hour)
  if (Number.isNaN(h) || h > 23) return null
  const night = NIGHT_WORDS.test(text)
  const pm = night || AFTERNOON_WORDS.test(text)
  return lifted({ h, mi: minuteOf(minute, cnMinutes), pm, am: AM_WORDS.test(text), night })
}

/** Whether the spoken time can mean this time of day. 晚上十二点 is midnight; 晚上一点 may be 01:00. */
export function timeAgrees({ h, mi, pm, am, night }: ClockTime, hour: number, minute: number): boolean {
  if (mi !== minute || h % 12 !== hour % 12) return false
  if (night && h === 12) return hour === 0
  if (night && hour >= 1 && hour <= 5) return true
  return hour < 12 ? !pm && h <= 12 : !am
}

const FOR_ME = '(?:帮我|给我|替我)?'
const AFTER_CONNECTIVE = '打开|开一下|记|定|叫我|查|搜|买|发|打电话|打给|导航|提醒'
const AFTER_COMMA =
  '叫我|提醒我睡|打开|导航|打电话|打给|发短信|查(?:一下)?天气|定(?:一?个)?闹钟|给[^，,。]{1,6}(?:打电话|发短信)'
/** Where the next task begins: 七点叫我，然后帮我查天气; 七点叫我，打开淘宝. */
const TASK_BREAK = new RegExp(
  `(?:再|然后|还有|顺便|另外|并且|接着)\\s*${FOR_ME}(?:${AFTER_CONNECTIVE})|[，,；;]\\s*${FOR_ME}(?:${AFTER_COMMA})`,
)

const TIMES = new RegExp(TIME, 'g')

/** In 七点叫我，两点再提醒我取快递 the last time is the next task's. */
function withoutNextTime(task: string): string {
  const last = Math.max(...['，', ',', '；', ';'].map((mark) => task.lastIndexOf(mark)))
  return last > 0 &&
    !task
      .slice(last + 1)
      .replace(TIMES, '')
      .trim()
    ? task.slice(0, last)
    : task
}

/** The first of several tasks asked for in one breath. Nothing inside quotes is cut. */
export function firstTaskOf(text: string): string {
  const end = coverQuoted(text, PAIRED_QUOTES).search(TASK_BREAK)
  return trimMarksEnd(end < 0 ? text : withoutNextTime(text.slice(0, end)), '，,；;、').trim()
}
