import type { Clock } from '../times/findTimeWords'
import { hourOfDay } from '../times/hourOfDay'
import { mayBeToday, momentOf } from '../times/moment'
import type { Alarm } from './forms'
import type { ParsedNote } from './notes'
import type { ParsedPerson } from './people'
import { piecesOf } from './pieces'
import { type AlarmWish, type Wish, wishesIn } from './wishes'

// What a sentence asks the phone to do. The phone understands an errand only in one of a few plain forms, from end to
// end. A mere remark beside it (我怕睡过头, 明天有会) changes nothing. Any other words may, so they stay a part of their own.

export interface WakeTimes {
  off?: undefined
  /** Both null when only a bedtime was given. */
  hour: number | null
  minute: number | null
  bed?: Clock
}

export interface WakeOff {
  off: true
  /** The bedtime reminder is to stop. */
  bedOff?: boolean
  /** The wake-up call stays all the same. */
  wakeKeep?: boolean
}

export type WakePlan = WakeTimes | WakeOff

export type Errand =
  /** `once`: the reminder that is rather meant. 四点叫我, said by day, asks for a single call, and the alarm rings daily. */
  | { kind: 'alarm'; plan: WakePlan; once?: ParsedNote }
  /** 定个闹钟 */
  | { kind: 'ask_wake' }
  | { kind: 'note'; note: ParsedNote }
  | { kind: 'delete'; target: string }
  | { kind: 'person'; person: ParsedPerson }

export interface Part {
  text: string
  /** null: not understood. */
  errand: Errand | null
  /** It means nothing else, and can be done as it was asked: 睡前提醒我吃药 can't ring. */
  isSure: boolean
}

/** Nobody says a longer request. The limit keeps the rules quick. */
const LONGEST = 200

/** A bedtime without a part of the day is in the evening: 十一点提醒我睡觉. */
function planFor({ alarm, time, isWrong }: AlarmWish): WakeTimes | null {
  const { clock, period = '' } = time ?? {}
  if (!clock || isWrong || clock.hour > 23 || clock.minute > 59) return null
  const hour = hourOfDay(clock.hour, period)
  const isEvening = alarm === 'bed' && !period && hour >= 6 && hour <= 12
  // 差五分七点 has -5 minutes.
  const minutes = (hour + (isEvening ? 12 : 0)) * 60 + clock.minute + 24 * 60
  const at = { hour: Math.floor(minutes / 60) % 24, minute: minutes % 60 }
  return alarm === 'bed' ? { hour: null, minute: null, bed: at } : at
}

/**
 * There is one wake call, and it rings each morning. 四点叫我 asks for a single one, and so may 七点叫我 while it is seven
 * only later today, and 周六加班，六点叫我.
 */
function isDaily({ time, namesMorning, namesAlarm, dayBeside }: AlarmWish, { hour }: WakeTimes, now: Date): boolean {
  if (hour === null) return true
  if (hour >= 12 || /[早晨夜]/.test(time?.period ?? '')) return hour < 12
  if (namesMorning || time?.days === 1) return hour >= 4
  const hoursAhead = (hour + 24 - now.getHours()) % 12
  const isLaterToday = now.getHours() >= 5 && now.getHours() + hoursAhead < 24
  return hour >= 6 && (!!namesAlarm || (dayBeside ? dayBeside === 1 : !isLaterToday))
}

const offPlan = (alarms: Alarm[]): WakePlan => ({
  off: true,
  ...(alarms.includes('bed') && { bedOff: true }),
  ...(!alarms.includes('wake') && { wakeKeep: true }),
})

type Understood = Omit<Part, 'text'>
const UNCLEAR: Understood = { errand: null, isSure: false }

function understood(wish: Wish, said: string, isAlone: boolean, now: Date): Understood {
  if ('errand' in wish) return wish
  // 我在开会，别叫我 is for now.
  if ('off' in wish) {
    // 三点的闹钟 is the single call of this afternoon.
    const set: AlarmWish = { alarm: 'wake', time: wish.time, namesAlarm: true }
    const at = wish.time && planFor(set)
    if (at && !isDaily(set, at, now)) return UNCLEAR
    return wish.isBare && !isAlone ? UNCLEAR : { errand: { kind: 'alarm', plan: offPlan(wish.off) }, isSure: true }
  }
  const { time, isTold, isWrong } = wish.set
  const plan = planFor(wish.set)
  if (!plan) return time || isWrong || !wish.set.namesAlarm ? UNCLEAR : { errand: { kind: 'ask_wake' }, isSure: true }
  // 我七点起床 may as well tell of a plan.
  if (isTold || isDaily(wish.set, plan, now)) return { errand: { kind: 'alarm', plan }, isSure: !isTold }
  // 周六加班，六点叫我
  if ((wish.set.dayBeside ?? 0) > 1 || (time && mayBeToday(time, now))) return UNCLEAR
  const mayBeDaily = (plan.hour ?? 0) >= 6 && (said.includes('闹') || (!time?.period && plan.hour! < 12))
  const at = time && !mayBeDaily && momentOf(time, now)
  return { errand: { kind: 'alarm', plan, ...(at && { once: { title: '起来', at } }) }, isSure: false }
}

/** 七点叫我，十一点提醒我睡觉 is one errand, and so are two alarms that are switched off. */
function together(a: Errand | null, b: Errand | null): WakePlan | null {
  if (a?.kind !== 'alarm' || b?.kind !== 'alarm') return null
  if (a.plan.off && b.plan.off) return !a.plan.wakeKeep === !b.plan.wakeKeep ? null : { off: true, bedOff: true }
  if (a.plan.off || b.plan.off || !a.plan.bed === !b.plan.bed) return null
  const [wake, { bed }] = a.plan.bed ? [b.plan, a.plan] : [a.plan, b.plan]
  return { ...wake, bed }
}

/** 能七点叫我吗 is a polite request. 闹钟关了吗 is a question. */
const ASKS_POLITELY = /^(?=[^，,]{0,6}(?:能|可以|麻烦))(.*)[吗么不][？?]?$/

/** The parts of a sentence, in the order in which they were said, without greetings and mere remarks. */
export function partsOf(text: string, now = new Date()): Part[] {
  if (text.length > LONGEST) return [{ text, ...UNCLEAR }]
  const said = text.trim().replace(ASKS_POLITELY, '$1')
  const pieces = piecesOf(said, now)
  // 算了，不用叫了
  const isAlone = pieces.filter(({ said }) => said?.says !== 'slip').length === 1
  const parts: Part[] = []
  let start = 0
  for (const wish of wishesIn(pieces, now)) {
    const { errand, isSure } = understood(wish, said.slice(wish.start, wish.end), isAlone, now)
    const last = parts.at(-1)
    const plan = last && together(last.errand, errand)
    const joined = plan || (!last?.errand && !errand) ? parts.pop() : undefined
    if (!joined) start = wish.start
    const text = said.slice(start, wish.end)
    parts.push({ text, errand: plan ? { kind: 'alarm', plan } : errand, isSure: isSure && joined?.isSure !== false })
  }
  return parts
}

const MAY_TAKE_BACK =
  /算了|留着|保留|除外|照旧|恢复|平时|改[成到天]|假的|玩|逗|不[是行对算用要]|别|等|如果|要是|万一|下[雨雪]|[只仅才]/

/**
 * What is understood and yet left alone where no model can tell what the other words mean: nothing is taken away beside
 * them, and nothing at all is done where they may take the request back.
 */
export function withheldIn(parts: readonly Part[]): Part[] {
  const unclear = parts.filter(({ errand }) => !errand)
  const isTakenBack = unclear.some(({ text }) => MAY_TAKE_BACK.test(text))
  const takesAway = ({ errand }: Part) =>
    errand?.kind === 'delete' || (errand?.kind === 'alarm' && errand.plan.off === true)
  // There is one call a day: beside 六点叫我 nothing rings at half past.
  const calls = parts.filter(({ errand }) => errand?.kind === 'alarm' && !errand.plan.off && !errand.once)
  const isSecond = (part: Part) => calls.indexOf(part) > 0
  return parts.filter(
    (part) => part.errand && (isSecond(part) || (unclear.length > 0 && (isTakenBack || takesAway(part)))),
  )
}
