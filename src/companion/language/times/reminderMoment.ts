import { daysBetween } from '@/lib/clock'
import { PERIOD_HOURS, type Span, type TimePhrase } from './findTimeWords'
import { hourOfDay } from './hourOfDay'

// Which of the times in a text is the reminder's: 今晚九点提醒我准备明天的材料 names two days.

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const DEFAULT_HOUR = 9
const NIGHT = /晚|夜/

type TimeOfDay = Partial<Pick<TimePhrase, 'days' | 'period' | 'clock'>>

// By the calendar and not by milliseconds: a day on which the clocks change has 23 or 25 hours.
const dayAt = (day: Date, daysLater = 0, hour = 0, minute = 0): Date =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate() + daysLater, hour, minute)

const hourIn = ({ period = '', clock }: TimeOfDay): number =>
  clock ? hourOfDay(clock.hour, period) : (PERIOD_HOURS[period] ?? DEFAULT_HOUR)

function momentOf({ days, period = '', clock }: TimeOfDay, now: Date): Date {
  const hour = hourIn({ period, clock })
  const on = (daysLater: number, hoursMore = 0) => dayAt(now, daysLater, hour + hoursMore, clock?.minute)
  // 明天晚上一点 is in the night that follows tomorrow.
  const pastMidnight = NIGHT.test(period) && hour < 6
  const mayBeAfternoon = clock && !period && hour > 0 && hour < 12
  // 明天三点 is in the afternoon, not at night.
  if (days) return on(pastMidnight ? days + 1 : days, mayBeAfternoon && hour < 6 ? 12 : 0)
  if (on(0) > now) return on(0)

  // Today's hour has passed. 3点, said at 14:00, means 15:00. A day that was named stays, even if the hour is over.
  if (mayBeAfternoon && on(0, 12) > now) return on(0, 12)
  return days === undefined || pastMidnight ? on(1) : on(0)
}

/** The moment of a time without a day. In 明天三点开会，两点半提醒我 the `event` lends its own. null: the day is open. */
function momentBeside(event: TimeOfDay, time: TimeOfDay, now: Date): Date | null {
  const { days, period, clock } = event
  if (days === null) return null
  if (days === undefined) {
    const at = momentOf(time, now)
    // 四点放学，三点半提醒我 is for today. And who says 两点提醒我 when it is past two doesn't mean the night.
    const isAfternoon = now.getHours() >= 12 && now.getHours() < 18
    const isOver = clock ? daysBetween(now, at) > 0 : isAfternoon && at.getHours() > 0 && at.getHours() < 6
    return isOver && !time.period ? null : at
  }
  // 明天出差，晚上八点提醒我收拾行李 may mean tonight.
  if (!clock && !period) return days && NIGHT.test(time.period ?? '') ? null : momentOf({ ...time, days }, now)

  // 明早八点出发，晚上十点提醒我 is the evening before. A bare hour is the one that lies nearest to the event.
  const eventAt = momentOf(event, now)
  const hour = hourIn(time)
  const hoursPast = (dayAt(eventAt, 0, hour, time.clock?.minute).getTime() - eventAt.getTime()) / HOUR_MS
  const isSure = !!time.period || hour === 0 || hour > 12
  const hoursBack = isSure ? (hoursPast > 12 ? 24 : 0) : 12 * Math.round(hoursPast / 12)
  return dayAt(eventAt, 0, hour - hoursBack, time.clock?.minute)
}

// ---- What the errand says about a bare hour

const ERRAND_PERIODS: [errand: RegExp, period: string][] = [
  [/起床|[做吃买]早[饭餐点]|晨[跑练]|早操|日出|升旗/, '早上'],
  [/[做吃]晚[饭餐]|晚自习/, '下午'],
]
/** Whoever sets out on another day does so in the morning: 明天五点提醒我去机场. */
const SETS_OUT =
  /出发|动身|启程|登机|去(?:旅[游行]|爬山)|[去往赶][^，,。]{0,6}(?:机场|车站|高铁站)(?![接的])|[赶坐乘搭][^，,。]{0,4}(?:飞机|航班|火车|高铁|动车|大巴|班车|船)/

function periodOfErrand({ days, clock }: TimeOfDay, text: string): string | undefined {
  if (!clock || clock.hour < 3 || clock.hour > 11 || days === 0) return undefined
  const behind = text.replace(/^.*提醒我?(?:一下)?/, '')
  const errand = behind.length > 1 ? behind : text
  if (days && SETS_OUT.test(errand)) return '早上'
  return ERRAND_PERIODS.find(([words]) => words.test(errand))?.[1]
}

// ---- Whose time it is

/** Between a time and its request: 三点提醒我, 三点的时候再提醒我. */
const BEFORE_ASKING = /^[\s，,的时候之以后准就再请麻烦豆卷你帮给我记得要都来吧]*提醒/
/** Between a request and its time: 提醒我三点开会, 提醒我一下，三点开会. */
const AFTER_ASKING = /提醒[我们俺一下声\s，,：:“"「在到等于说要得该就从记]*$/
/** Nothing but particles follows the time: 提醒我开会，三点吧. */
const IS_LAST = /^[的吧啊哈呢哦噢了\s。！!？?]{0,5}$/

/** 三点前交报告 is when the errand must be done, not when to remind. */
const DEADLINE = /^[之以]?前(?![天面后台])/
/** 提醒我把会议改到三点 */
const IS_RESULT = /[到是成为说问]$/
/** The time belongs to what is bought or done, or to a message: 提醒我买三点一刻奶茶, 提醒我告诉小王三点开会. */
const HAS_TIME = /[到是成为买订定约抢看查写交取还接带备]$|告诉|通知|转告|问|说|讲|确认|核对|回复|[叫喊催约让]/
/** 提醒我看今晚七点的新闻 */
const OF_IT = /^[^，,。]*的/

/** Words are looked at this far from a time, so that a long text stays quick. */
const REACH = 16

interface Heard extends TimePhrase {
  /** The nearest words on both sides. */
  before: string
  after: string
}

const isLast = ({ after }: Heard) => IS_LAST.test(after)
const isCalled = ({ after }: Heard) => BEFORE_ASKING.test(after)
/** The 明天 of 明天的会，九点提醒我 */
const isTopic = (time: Heard) =>
  !time.period && time.clock === undefined && time.after.startsWith('的') && !isCalled(time)

/** Whether a time may say when to remind, or belongs to the errand. */
function mayRemind(time: Heard, isBehindRequest: boolean): boolean {
  const { before, after, days } = time
  // A day that is over is no time for a reminder.
  if ((days && days < 0) || DEADLINE.test(after)) return false
  if (!isBehindRequest || AFTER_ASKING.test(before)) return true
  return isLast(time) ? !IS_RESULT.test(before) : !HAS_TIME.test(before.replace(/^.*提醒/, '')) && !OF_IT.test(after)
}

// ---- The moment

export interface Meant {
  at: Date
  /** Where the words for this moment stand in the text. */
  words: Span[]
}

/** Two times that could each be the moment: 三点提醒我喝水，五点提醒我下楼, 两点半提醒我明天三点开会. */
const isRival = (main: Heard, other: Heard): boolean =>
  !!main.clock &&
  !!other.clock &&
  (isLast(other) || isCalled(other) || (!!other.days && main.days === undefined && !main.period))

/** 明天提醒我三点开会 names one moment, and so does 提醒我三点去取快递，明天吧. */
const completes = (time: TimeOfDay, other: Heard): boolean =>
  other.minutesLater === undefined &&
  (other.days === undefined || (time.days === undefined && isLast(other))) &&
  !(other.period && time.period) &&
  (time.clock === undefined || (other.clock === undefined && other.days !== undefined))

/** null: no time is named, or it is open which one is meant. */
export function reminderMoment(text: string, phrases: TimePhrase[], now: Date): Meant | null {
  const askedAt = text.indexOf('提醒')
  const isAsked = askedAt >= 0
  const heard = phrases
    .map((phrase) => ({
      ...phrase,
      before: text.slice(Math.max(0, phrase.start - REACH), phrase.start),
      // Where nobody asks to be reminded, the first time counts, and any other may add to it.
      after: isAsked ? text.slice(phrase.end, phrase.end + REACH) : '',
    }))
    .filter((time) => !isAsked || mayRemind(time, time.start > askedAt))
  const ahead = heard.find((time) => time.minutesAhead !== undefined && (isCalled(time) || isLast(time)))
  const times = heard.filter(({ minutesAhead }) => minutesAhead === undefined)

  // The time next to the request counts. Those before it belong to what it is for.
  const main =
    times.filter((time) => time.start < askedAt && !isTopic(time)).at(-1) ?? times.find(({ start }) => start > askedAt)
  if (!main || main.minutesLater === null) return null
  const words = [...main.words]
  if (main.minutesLater !== undefined) return { at: new Date(now.getTime() + main.minutesLater * MINUTE_MS), words }

  const events = times.slice(0, times.indexOf(main)).reverse()
  const ofDay = events.find(({ days }) => days !== undefined)
  const ofClock = events.find(({ clock }) => clock)
  const others = times.slice(times.indexOf(main) + 1)
  const isUnclear = others.some((other) => isRival(main, other)) || (ofClock && main.clock && !isCalled(main))
  if (isAsked && isUnclear) return null

  const time: TimeOfDay = { days: main.days, period: main.period, clock: main.clock }
  for (const other of others) {
    if (!completes(time, other)) continue
    if (other.days !== undefined) time.days = other.days
    if (other.clock !== undefined) time.clock = other.clock
    time.period ??= other.period
    words.push(...other.words)
  }
  if (time.days === null || time.clock === null) return null

  const event: TimeOfDay = { ...(ofClock ?? ofDay), days: ofDay?.days }
  const days = time.days ?? (event.clock || event.period ? undefined : event.days)
  time.period ??= periodOfErrand({ ...time, days }, text)
  const isDayOpen = isAsked && time.days === undefined
  const moment = isDayOpen ? momentBeside(event, time, now) : momentOf(time, now)
  if (!moment) return null
  const at = new Date(moment.getTime() - (ahead?.minutesAhead ?? 0) * MINUTE_MS)
  if (isDayOpen && ofDay && daysBetween(now, at) === ofDay.days) words.push(...ofDay.words.slice(0, 1))
  // 提前一小时提醒我下午四点的牙医: the hour of the event stays in the note.
  if (ahead) return { at, words: [...ahead.words, ...(main.days === undefined ? [] : main.words.slice(0, 1))] }
  return { at, words }
}
