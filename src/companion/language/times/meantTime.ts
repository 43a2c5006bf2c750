import { daysBetween } from '@/lib/clock'
import { hourOfDay } from './hours'
import { HABITS, PERIOD_HOURS, type Span, type TimePhrase } from './timeWords'

// Which of the times in a text is the reminder's: 今晚九点提醒我准备明天的材料 names two days.

const MINUTE_MS = 60_000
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

/** 提醒我七点叫孩子起床 is no time of the evening, and 明天六点提醒我做晚饭 none of the morning. */
const MEALS_AND_RISING: [words: RegExp, period: string][] = [
  [/^[^，,。明]{0,12}(?:起床|[做吃买]早[饭餐点]|晨[跑练]|早操)/, '早上'],
  [/^[^，,。明]{0,12}(?:[做吃]晚[饭餐]|晚自习)/, '晚上'],
]

function periodOfErrand({ days, clock }: TimeOfDay, errand: string): string | undefined {
  if (!clock || clock.hour < 5 || clock.hour > 11 || days === 0) return undefined
  return MEALS_AND_RISING.find(([words]) => words.test(errand))?.[1]
}

/** 下午一点开会，十一点提醒我: the reading that lies nearest to the event. */
function momentNear(event: Date, time: TimeOfDay): Date {
  const hour = hourIn(time)
  const at = (hoursMore: number) => dayAt(event, 0, hour + hoursMore, time.clock?.minute)
  const isSure = !!time.period || hour === 0 || hour > 12
  if (isSure && at(0) <= event) return at(0)
  const distance = (moment: Date) => Math.abs(moment.getTime() - event.getTime())
  return (isSure ? [-24, 0] : [-24, -12, 0, 12]).map(at).reduce((a, b) => (distance(b) < distance(a) ? b : a))
}

/** The moment of `time`, which names no day, after an event: 明天三点开会，两点半提醒我. null: it may be this day or that. */
function momentBeside(event: TimeOfDay, time: TimeOfDay, now: Date): Date | null {
  if (event.days === null) return null
  const eventAt = momentOf(event, now)
  if (event.days === undefined) {
    return time.period || daysBetween(now, eventAt) === 0 ? momentOf(time, now) : null
  }
  if (event.clock || event.period) return momentNear(eventAt, time)
  // 明天出差，晚上八点提醒我收拾行李 may mean tonight.
  return event.days && NIGHT.test(time.period ?? '') ? null : momentOf({ ...time, days: event.days }, now)
}

// ---- Whose time it is

/** What stands between a time and its request: 三点提醒我, 三点的时候再提醒我. */
const BEFORE_ASKING = /^(?:[\s，,]|的?时候?|[之以]?后|准时|就|再|请|麻烦|豆卷|你|[帮给]我|记得|[要得都来吧])*提醒/
/** What stands between a request and its time: 提醒我三点开会, 提醒我一下，三点开会. */
const AFTER_ASKING = /提醒(?:我们?|俺)?(?:一下|一声|下)?(?:[\s，,：:“"「在到等于说我要得该就从]|记得)*$/
/** Nothing but particles follows the time: 提醒我开会，三点吧. */
const IS_LAST = /^(?:[的吧啊哈呢哦噢了\s。！!？?]){0,5}$/

/** The time is what is told, not when: 提醒我把会议改到三点. */
const IS_OBJECT = /[到是成为说问]$/
/** The time belongs to what is bought or done: 提醒我买三点的票. Not asked for a time at the end: 提醒我理发明天三点. */
const HAS_OBJECT =
  /[买订定约抢退改取拿领付还缴交写做填报查看选带备认排理印发送换读背练习拾算记找接坐等讲把将从的掉上下好完《“「『"]$/
/** The time is part of a message: 提醒我告诉小王三点开会. */
const TELLS = /告诉|通知|转告|问|说|讲|确认|核对|回复|提醒|[叫喊催约让]/

/** 三点前交报告 is when the errand must be done, not when to remind. */
const DEADLINE = /^[之以]?前(?![天面后台])/
/** 吃完饭半小时后 and 明天下班后 count from an hour that nobody knows. */
const AFTER_SOMETHING = new RegExp(`(?:[完毕]|结束|${HABITS})[^，,。\\s]{0,2}$`)
const SOMETHING_FIRST = new RegExp(`^(?:吃完)?${HABITS}(?:[之以]?[后前]|的?时候?|了?提醒)`)
/** 半小时后, 两天后 */
const LATER = /[钟时头天周期拜][之以]?后/

/** Words are looked at this far from a time, so that a long text stays quick. */
const REACH = 16

/**
 * What a time is in its sentence; the first role is the likeliest moment of the reminder. called: 三点提醒我.
 * told: 提醒我三点开会. aside: 三点开会，提醒我. last: 提醒我开会，三点. topic: 明天的会，九点提醒我. errand: 提醒我买三点的票.
 */
const ROLES = ['called', 'told', 'aside', 'last', 'topic', 'errand'] as const
type Role = (typeof ROLES)[number]

const hasHour = ({ period, clock }: TimePhrase) => !!period || clock !== undefined

function roleOf(phrase: TimePhrase, text: string, askedAt: number): Role {
  const { start, end } = phrase
  const before = text.slice(Math.max(0, start - REACH), start)
  const after = text.slice(end, end + REACH)
  const isOnlyDay = !hasHour(phrase)
  if (DEADLINE.test(after) || (isOnlyDay && SOMETHING_FIRST.test(after))) return 'errand'
  if (!IS_LAST.test(after) && AFTER_SOMETHING.test(before) && LATER.test(text.slice(start, end))) return 'errand'
  if (BEFORE_ASKING.test(after)) return 'called'
  if (start < askedAt) return isOnlyDay && /^[^，,。]{0,6}的/.test(after) ? 'topic' : 'aside'
  if (IS_LAST.test(after) && !IS_OBJECT.test(before)) return AFTER_ASKING.test(before) ? 'told' : 'last'
  if (AFTER_ASKING.test(before)) return isOnlyDay && after.startsWith('的') ? 'errand' : 'told'
  const isInside = IS_OBJECT.test(before) || HAS_OBJECT.test(before) || TELLS.test(before.replace(/^.*提醒我?/, ''))
  return isInside || /^[^，,。]*的/.test(after) ? 'errand' : 'aside'
}

interface Heard extends TimePhrase {
  role: Role
}

function heardIn(text: string, phrases: TimePhrase[]): Heard[] {
  const askedAt = text.indexOf('提醒')
  const hour = phrases.find(hasHour)
  // In 明早八点上班提醒我 the clock says when, so 上班 is not read as a time.
  const exact = phrases.filter(({ minutesLater, start }) => minutesLater !== null || !hour || hour.start > start)
  // Where nobody asks to be reminded, the first time counts, and the others may add to it.
  if (askedAt < 0) return exact.map((phrase, place) => ({ ...phrase, role: place ? 'last' : 'told' }))
  // A day that is over is no time for a reminder.
  const toCome = exact.filter(({ days }) => !days || days >= 0)
  const heard = toCome.map((phrase) => ({ ...phrase, role: roleOf(phrase, text, askedAt) }))
  return ROLES.flatMap((role) => heard.filter((one) => one.role === role))
}

// ---- The moment

export interface Meant {
  at: Date
  /** Where the words for this moment stand in the text. */
  words: Span[]
}

/** 三点提醒我喝水，五点提醒我下楼: two times that could each be the moment. */
const isRival = (main: Heard, { role, clock, start }: Heard): boolean =>
  clock !== undefined && (role === 'last' || (role === main.role && role !== 'told') || start === main.end)

/** 明天提醒我三点开会 names one moment, and so does 提醒我晚上遛狗，八点. */
function completes(time: TimeOfDay, { role, days, period, clock }: Heard): boolean {
  const addsDay = days !== undefined && role === 'last'
  if ((days !== undefined && !(addsDay && time.days === undefined)) || (period && time.period)) return false
  return clock === undefined ? addsDay || (!!period && time.clock === undefined) : time.clock === undefined
}

/** The event that was named before `main`: the 明天三点 of 明天三点开会，两点半提醒我. The nearest words count most. */
function eventBefore(main: Heard, times: Heard[]) {
  const earlier = times.filter(({ start }) => start < main.start).sort((a, b) => b.start - a.start)
  const ofDay = earlier.find(({ days }) => days !== undefined)
  const ofClock = earlier.find(({ clock }) => clock)
  if (!ofDay && !ofClock) return null
  const { period } = ofClock ?? ofDay ?? {}
  return { days: ofDay?.days, period, clock: ofClock?.clock, dayWords: ofDay?.words.slice(0, 1) ?? [] }
}

/** null: no time is named, or it is open which one is meant. */
export function meantTime(text: string, phrases: TimePhrase[], now: Date): Meant | null {
  const heard = heardIn(text, phrases)
  const ahead = heard.find(({ minutesAhead, role }) => minutesAhead !== undefined && role !== 'aside')
  const times = heard.filter(({ minutesAhead, role }) => minutesAhead === undefined && role !== 'errand')
  const [main, ...others] = times.filter(({ role }) => ahead || role !== 'topic')
  if (!main || main.minutesLater === null) return null

  const time: TimeOfDay = {}
  const words: Span[] = []
  function take({ days, period, clock, end, ...other }: Heard) {
    if (time.days === undefined) time.days = days
    if (time.clock === undefined) time.clock = clock
    time.period ??= period
    words.push(...other.words)
    // The 吧 of 三点吧 belongs to the time.
    if (end < text.length && IS_LAST.test(text.slice(end, end + REACH))) words.push({ start: end, end: text.length })
  }
  take(main)
  if (main.minutesLater !== undefined) return { at: new Date(now.getTime() + main.minutesLater * MINUTE_MS), words }

  const isAsked = text.includes('提醒')
  if (main.clock !== undefined && isAsked && others.some((other) => isRival(main, other))) return null
  for (const other of others) if (other.start > main.start && completes(time, other)) take(other)
  if (time.days === null || time.clock === null) return null
  time.period ??= periodOfErrand(time, text.slice(main.end, main.end + 2 * REACH))

  const event = time.days === undefined ? eventBefore(main, times) : null
  const moment = event ? momentBeside(event, time, now) : momentOf(time, now)
  if (!moment) return null
  if (isAsked && time.days === undefined && !time.period && !event) {
    // 两点半提醒我明天三点开会 may mean today or tomorrow.
    if (others.some(({ days, clock }) => days && clock)) return null
    // Who says 两点提醒我 in the afternoon, when it is past two, doesn't mean the night.
    if (moment.getHours() > 0 && moment.getHours() < 6 && now.getHours() >= 12 && now.getHours() < 18) return null
  }
  const at = new Date(moment.getTime() - (ahead?.minutesAhead ?? 0) * MINUTE_MS)
  if (event && daysBetween(now, at) === event.days) words.push(...event.dayWords)
  // 提前一小时提醒我下午四点的牙医: the hour of the event stays in the note.
  if (ahead) return { at, words: [...ahead.words, ...(main.days === undefined ? [] : main.words.slice(0, 1))] }
  return { at, words }
}
