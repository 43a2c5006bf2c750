import { daysBetween } from '@/lib/clock'
import { CN_NUMERALS, cnToNum, cnToNumber, NUMERAL } from '../numerals'
import { HOUR_START, MINUTE_END, minuteOf, PART_OF_DAY } from './hourOfDay'

// Finds the single words for a time in a text: a day, a part of the day, a clock.

export interface Clock {
  hour: number
  minute: number
}

export interface Span {
  start: number
  end: number
}

/** The text with `mark` in the place of each span. */
export const withoutSpans = (text: string, spans: readonly Span[], mark = ''): string =>
  spans.reduceRight((rest, { start, end }) => rest.slice(0, start) + mark + rest.slice(end), text)

interface TimeWords {
  /** Days ahead. null: a day that can't be worked out, as 改天 or 发工资那天. */
  days?: number | null
  /** It was called 明天. false takes that back: 明天，不对，周五. */
  isTomorrow?: boolean
  period?: string
  /** null: several were named (三点或者四点), or one that no clock shows. */
  clock?: Clock | null
  /** 十分钟后. null: 一会儿, 下班后, 提前十分钟. */
  minutesLater?: number | null
  /** 提前十分钟: so many minutes before the time that was told, and 0 for 到点. */
  ahead?: number
}

export interface TimePhrase extends TimeWords, Span {
  /** 八点，不对，九点 */
  isCorrected?: true
  /** The day was said of another time. */
  isDayTaken?: true
}

// ---- How long

const IN_A_NUMBER = `[\\d${CN_NUMERALS}百千万]`
const ARABIC_AMOUNT = '(?<!\\d\\.?)\\d{1,4}(?:\\.\\d{1,2})?'
const CHINESE_AMOUNT = `(?<!${IN_A_NUMBER})(?:[${CN_NUMERALS}]点[一二三四五六七八九]|[${CN_NUMERALS}百]{1,5})`
/** 10, 1.5, 十五, 三点五, 俩, 半 */
const AMOUNT = `(${ARABIC_AMOUNT}|${CHINESE_AMOUNT}|俩|(?<!${IN_A_NUMBER}个?)半)`
const HOURS = '(?:小时|钟头)'
/** What one does for a while. */
export const LASTS = '睡眯躺歇趴焖煮炖蒸'
/** The time that was told before: 七点半视频，到时候提醒我. */
export const TOLD_TIME = '到(?:时候?|点儿?|时间|那会儿?)(?![了就])|时间到了|那(?:会儿|时候?)'
const LENGTH = `[\\d.${CN_NUMERALS}百点俩半个]+(?:分钟|刻钟|${HOURS})`
/** 眯十分钟，叫我 */
const UNTIL_CALLED = `(?:(?<=(?:^|[，,。！!\\s就呢${LASTS}])${LENGTH})(?=[，,。！!\\s]*(?:[你再]|记得|一定)*(?:[叫喊催]醒?|提醒)[我俺](?!一次))|(?=[，,。！!\\s]*(?:[^，,。！!\\s]{1,6}[，,。！!\\s]+)?(?:${TOLD_TIME}).{0,4}(?:[叫喊催响吱]|提醒)))`
/** 十分钟后, 过十分钟 */
const LATER = `(?:[之以]?后|(?<=过.{2,9})|${UNTIL_CALLED})`

function amountOf(words = ''): number | null {
  if (/^\d/.test(words)) return Number(words)
  if (words === '俩') return 2
  // 一个小时零十分钟
  return /[百点]/.test(words) ? cnToNumber(words) : cnToNum(words.replace(/^零(?=.)/, ''))
}

const UNIT_MINUTES: Record<string, number> = { '分钟': 1, '刻钟': 15, '天': 24 * 60 }

function minutesIn([words, half, unit = '']: (string | undefined)[]): number | undefined {
  const amount = amountOf(words)
  return amount === null ? undefined : (amount + (half ? 0.5 : 0)) * (UNIT_MINUTES[unit] ?? 60)
}

// ---- Which day

const DAYS_AHEAD: Record<string, number> = { '大后': 3, '后': 2, '明': 1, '今': 0, '昨': -1, '前': -2 }

const named = (day: string): TimeWords => ({ days: DAYS_AHEAD[day], isTomorrow: day === '明' })

/** 三号楼 and 七号电池 name no day. */
const NUMBERED_THING =
  '座(?!谈)|[楼线桌院店厅馆仓柜床球台站游内]|房(?![租贷])|包[厢间]|[汽柴]油|库(?!存)|[出入窗]口|门(?!诊)|电池|技师|[会教]议?室|车[厢库间位]|机[位器]|选手'

/** What people do every day, at an hour that the phone does not know. */
const HABITS = '(?:[上下]班|[上下放]学|下课|散会|出门|到家|回家|起床|睡[觉醒]?|(?:吃完?)?[早午晚]?饭)'

const SPAN_OF_DAYS = '个?(?:周|星期|礼拜|月|季度|学期)'
/** Days that can't be worked out: 改天, 过两天, 这周, 月底. */
const SOME_DAY = [
  '[那哪改某当][天日周晚]|[前后]一天|第[一二三两几]天|(?:工作|休息|节假)日',
  '过(?:.{1,2}天|一?阵子?|一?段时间)|月[之以]?后',
  `(?:(?<!一)下{1,2}|[上这本])${SPAN_OF_DAYS}|周末|[月年][底初末中]|[中下]旬|[去明后]年`,
].join('|')
/** So are these, unless the day was named before them: 明天开学, 周五是我妈生日. Words that were read show as □. */
const EVENT_DAY =
  '(?<!□[^，,。]{0,4})(?:元旦|春节|过年|年三十|除夕|元宵|清明|端午|七夕|中秋|国庆|重阳|冬至|平安夜|圣诞|放[寒暑]?假|[寒暑]假|开学|生日(?=提醒|[早上中下晚]|\\d))'

/** null for no date, as 6月31号. */
function daysToDate(now: Date, month: number, day: number, year?: number): number | null {
  const inYear = (any: number) => new Date(any, month - 1, day)
  const thisYear = now.getFullYear()
  const date = inYear(year ?? (daysBetween(now, inYear(thisYear)) < 0 ? thisYear + 1 : thisYear))
  return date.getMonth() === month - 1 && date.getDate() === day ? daysBetween(now, date) : null
}

/** How many days until the next 31号, which not every month has. */
function daysToMonthDay(now: Date, day: number | null, monthsOn: number): number | null {
  if (!day || day > 31) return null
  const date = new Date(now.getFullYear(), now.getMonth() + monthsOn, day)
  const days = daysBetween(now, date)
  return date.getDate() === day && days >= 0 ? days : daysToMonthDay(now, day, monthsOn + 1)
}

function daysToWeekday(now: Date, name: string | undefined, last?: string, next = ''): number {
  const ahead = (cnToNum(name) ?? 7) - (now.getDay() || 7)
  if (last || next) return ahead + 7 * (last ? -1 : next.length)
  return ahead < 0 ? ahead + 7 : ahead
}

// ---- What hour

const SPOKEN_HOUR = `${HOUR_START}(${NUMERAL})\\s*点`
/** What may end a clock time: 三点钟, 三点左右. In 三点整理房间 the 整 is none. */
const CLOCK_END = '(?:钟|整(?!理)|左右|[之以]后)*'

function clockOf(hourWords: string | undefined, minute: number): TimeWords {
  const hour = cnToNum(hourWords)
  return { clock: hour === null ? null : { hour, minute } }
}

// ---- Finding them

type Read = (match: (string | undefined)[], now: Date) => TimeWords | null

const days = (ahead: number | null | undefined): TimeWords | null =>
  ahead == null || ahead % 1 ? null : { days: ahead, isTomorrow: false }

/** Read from top to bottom: words that one row has read are hidden from the next. With null, `read` leaves them. */
const ROWS: [pattern: string, read: Read][] = [
  // A student's first class is no part of the number behind it: 明天早八六点五十叫我, 早八二十分钟后提醒我.
  [`早八(?=[五六七]点|[${CN_NUMERALS}]+分钟)`, () => ({ period: '早' })],
  // 二十分钟后, 一个小时零十分钟后, 过两个半小时. In 吃完饭半小时后 nobody knows the hour from which it counts.
  [
    `((?:[完毕]|结束|(?<!没)${HABITS})[^，,。\\s]{0,2})?(?:再?过)?(?:(${NUMERAL})个?${HOURS}(?=[^小]{1,4}[分刻]钟))?(?<!提前)${AMOUNT}\\s*个?(半)?(分钟|刻钟|小时|钟头)${LATER}`,
    ([, after, hours, words, half, unit]) => {
      const minutes = minutesIn([words, half, unit])
      if (minutes === undefined) return null
      return { minutesLater: after && after !== '睡' ? null : minutes + (cnToNum(hours) ?? 0) * 60 }
    },
  ],
  // 三天后, 两周后
  [
    `${AMOUNT}(?:天|个?(周|星期|礼拜))[之以]?后`,
    ([, words, weeks]) => {
      const amount = amountOf(words)
      return days(amount && amount * (weeks ? 7 : 1))
    },
  ],
  // 明早, 今晚上. In 今晚上班 the 上 belongs to 上班.
  ['([明今])([早晚夜])(?:上(?![班学课车船飞机楼门台网街]))?', ([, day = '', period]) => ({ ...named(day), period })],
  // 大后天, 明儿. In 然后天天 there is no 后天.
  ['((?<![然以之往])大?后|[前昨今明])天(?!气)|([今明])(?:个?儿个?|日)', ([, day, other = '']) => named(day ?? other)],
  // 周三, 下下周日. In 晚上周三 and 提醒我一下周三开会 the 上 and the 下 belong to other words.
  [
    '(?:(?<![早晚])(上)个?|((?<!一)下{1,2})个?|[这本]个?)?(?:周|星期|礼拜)([一二三四五六日天])',
    ([, last, next, name], now) => days(daysToWeekday(now, name, last, next)),
  ],
  // 12月5号, 明年三月一日, 12月25
  [
    `(?:(\\d{4}|[今明])年)?(${NUMERAL})月(${NUMERAL})(?:[日号]|(?<=\\d)(?![\\d个份天人斤块元点]))`,
    ([, year, month, day], now) => {
      const asked = year ? Number(year) || now.getFullYear() + (DAYS_AHEAD[year] ?? 0) : undefined
      return { days: daysToDate(now, cnToNum(month) ?? 0, cnToNum(day) ?? 0, asked), isTomorrow: false }
    },
  ],
  [
    // 12/25 and 12.25 are dates only beside a time.
    '(?<![\\d/.])(\\d{1,2})[/.](\\d{1,2})(?=\\s*(?:提醒|[早晚上下中][上午]|\\d{1,2}[点:：]))',
    ([, month, day], now) => days(daysToDate(now, Number(month), Number(day))),
  ],
  // 25号, 下个月5号; but not 三号楼
  [
    `(?:(下)个?月|这个?月|本月)?(?<![在位柜座牌号层栋幢排]|[A-Za-z]区?)(${NUMERAL})[号日](?!${NUMBERED_THING})`,
    ([, next, day], now) => days(daysToMonthDay(now, cnToNum(day), next ? 1 : 0)),
  ],
  // 上周 and 去年 are over.
  [`(?:${SOME_DAY}|${EVENT_DAY})(?:节|的?最后一天)?`, ([day = '']) => ({ days: /^[上去]/.test(day) ? -1 : null })],
  [
    `提前${AMOUNT}个?(半)?(分钟|刻钟|小时|钟头|天)`,
    ([, ...amount]) => ({ minutesLater: null, ahead: minutesIn(amount) }),
  ],
  // 一会儿, 下班后
  [
    `[一待等过]会儿?(?!议)|晚些时候|晚点儿?(?=提醒)|稍后|${HABITS}(?:[之以]?[后前]|的?时候?)`,
    () => ({ minutesLater: null }),
  ],
  // 下午, 晚八点, 早提醒我. The 半 of 十点半夜跑 belongs to the clock.
  [
    `(?!(?<=点)半)(?:${PART_OF_DAY})(?!茶)|(?<![得太睡起最])[早晚](?=\\s*(?:${SPOKEN_HOUR}|\\d{1,2}[:：]|提醒))`,
    ([period]) => ({ period }),
  ],
  // 8:30
  ['(?<!\\d)(\\d{1,2})[:：](\\d{2})(?!\\d)', ([, hour, minute]) => clockOf(hour, minuteOf(minute))],
  // 差一刻三点, 三点差五分
  [
    `差(一刻|${NUMERAL}分)钟?[到就]?(${NUMERAL})点${CLOCK_END}|(${NUMERAL})点差(一刻|${NUMERAL}分)${CLOCK_END}`,
    ([, before, hour, hourFirst, after]) => clockOf(hour ?? hourFirst, -minuteOf((before ?? after)?.replace('分', ''))),
  ],
  // 三点, 三点半, 三点二十分左右
  [
    `${SPOKEN_HOUR}\\s*(?:过(?=.{1,3}分))?(?:(半|一刻|三刻)|(${NUMERAL})${MINUTE_END}\\s*分?)?${CLOCK_END}`,
    ([, hour, quarters, minutes]) => clockOf(hour, minuteOf(quarters ?? minutes)),
  ],
]
const FINDERS = ROWS.map(([pattern, read]) => [new RegExp(pattern, 'g'), read] as const)

/** A text with more is a timetable, and none of its times is the one of an errand. */
const MOST_TIMES = 50

/** From left to right, without overlap. */
export function timeWordsOf(text: string, now: Date): TimePhrase[] {
  const found: TimePhrase[] = []
  let unread = text
  for (const [pattern, read] of FINDERS) {
    let covered = ''
    let from = 0
    for (const match of unread.matchAll(pattern)) {
      const words = read(match, now)
      if (!words) continue
      if (found.length === MOST_TIMES) return []
      const start = match.index
      const end = start + match[0].length
      found.push({ ...words, start, end })
      covered += unread.slice(from, start) + '□'.repeat(end - start)
      from = end
    }
    if (from) unread = covered + unread.slice(from)
  }
  return found.sort((a, b) => a.start - b.start)
}
