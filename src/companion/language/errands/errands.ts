import type { Clock, TimePhrase } from '../times/findTimeWords'
import { hourOfDay } from '../times/hourOfDay'
import { mayBeToday, momentOf } from '../times/moment'
import { namedTime } from '../times/namedTime'
import { withDays } from './days'
import type { Alarm } from './forms'
import { withFurtherNotes } from './furtherNotes'
import type { ParsedNote } from './notes'
import type { ParsedPerson } from './people'
import { piecesOf } from './pieces'
import { DAWN } from './signs'
import { withToldTimes } from './toldTimes'
import { type AlarmWish, type Wish, wishesIn } from './wishes'

// What a sentence asks the phone to do. The phone understands an errand only in one of a few plain forms, from end to
// end. A mere remark beside it (我怕睡过头, 明天有会) changes nothing about a time. Any other words may, so they stay a part
// of their own, and so does any remark where an alarm or an entry is to go.
//
// The text becomes signs, one for each word that matters (`signs`). They fit forms (`forms`), which cut the text into
// pieces (`pieces`). A piece takes what it leaves out from those before it: its time (`toldTimes`), 提醒我 (`furtherNotes`)
// and its day (`days`). They are put together into wishes (`wishes`, with `notes`, `people` and `deletions` for what has
// words of its own), and the wishes, seen at this hour, are the parts below.

export interface WakeTimes {
  off?: undefined
  /** Both null when only a bedtime was given. */
  hour: number | null
  minute: number | null
  bed?: Clock
}

export interface WakeOff {
  off: true
  /** 七点的闹钟: a call at another time stays. */
  at?: Clock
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

/** 九点的闹钟, said at half past eight, is for today, and so is 十一点的闹钟, said in the evening. */
function isStillAhead({ time, getsUp }: AlarmWish, { hour, minute }: WakeTimes, now: Date): boolean {
  const ahead = hour! * 60 + minute! - now.getHours() * 60 - now.getMinutes()
  const isTonight = now.getHours() >= 18 && !getsUp && !time?.period && ahead + 12 * 60 > 0
  return now.getHours() >= DAWN && (ahead > 0 || isTonight)
}

/**
 * There is one wake call, and it rings each morning, or at any hour that was called 每天. 四点叫我 asks for a single one,
 * and so may 七点叫我 while it is seven only later today.
 */
function isDaily(wish: AlarmWish, at: WakeTimes, now: Date): boolean {
  const { time, isEvery, moves, namesMorning, namesAlarm } = wish
  const { hour } = at
  if (hour === null || isEvery) return true
  if (hour < 4 || hour >= 12) return false
  if (moves || namesMorning || time?.days === 1) return true
  if (time?.days) return false
  if (isStillAhead(wish, at, now)) return false
  if (/[早晨]/.test(time?.period ?? '')) return true
  const hoursAhead = (hour + 24 - now.getHours()) % 12
  const isLaterToday = now.getHours() >= DAWN && now.getHours() + hoursAhead < 24
  return hour >= 6 && (!!namesAlarm || !isLaterToday)
}

function offPlan(alarms: Alarm[], time: TimePhrase | null): WakePlan {
  const isWake = alarms.includes('wake')
  const at = isWake && time && planFor({ alarm: 'wake', time })
  return {
    off: true,
    ...(at && { at: { hour: at.hour!, minute: at.minute! } }),
    ...(alarms.includes('bed') && { bedOff: true }),
    ...(!isWake && { wakeKeep: true }),
  }
}

type Understood = Omit<Part, 'text'>
const UNCLEAR: Understood = { errand: null, isSure: false }

function understood(wish: Wish, isAlone: boolean, now: Date): Understood {
  if ('errand' in wish) return wish
  if ('off' in wish) {
    // 我在开会，别叫我 is for now.
    if (wish.isBare && !isAlone) return UNCLEAR
    return { errand: { kind: 'alarm', plan: offPlan(wish.off, wish.time) }, isSure: true }
  }
  if (wish.set.isWrong && wish.set.refused) {
    return { errand: { kind: 'alarm', plan: offPlan(['wake'], wish.set.refused) }, isSure: isAlone }
  }
  const { time, isTold, isWrong, title } = wish.set
  // 每天六点得起来 is a habit, and often a complaint.
  if (isTold && wish.set.isEvery) return UNCLEAR
  const plan = planFor(wish.set)
  if (!plan) return time || isWrong || !wish.set.namesAlarm ? UNCLEAR : { errand: { kind: 'ask_wake' }, isSure: true }
  const isOpenDay = !!time && mayBeToday(time, now)
  const onceAs = (title: string): ParsedNote =>
    isOpenDay ? { title, at: null, isOpenDay } : { title, at: time && momentOf(time, now, title) }
  if (title) return { errand: { kind: 'note', note: onceAs(title) }, isSure: false }
  // 我七点起床 may as well tell of a plan.
  if (isTold || isDaily(wish.set, plan, now)) return { errand: { kind: 'alarm', plan }, isSure: !isTold }
  // 闹钟改到下午两点 may be for today.
  if (wish.set.moves) return UNCLEAR
  const isMorning = plan.hour! >= 6 && plan.hour! < 12
  const mayBeDaily = isMorning && !time?.period && !time?.days && !isStillAhead(wish.set, plan, now)
  return { errand: { kind: 'alarm', plan, ...(time && !mayBeDaily && { once: onceAs('起来') }) }, isSure: false }
}

/** 七点叫我，十一点提醒我睡觉 is one errand, and so are two alarms that are switched off. */
function together(a: Errand | null, b: Errand | null): WakePlan | null {
  if (a?.kind !== 'alarm' || b?.kind !== 'alarm') return null
  if (a.plan.off && b.plan.off) {
    return a.plan.at || b.plan.at || !a.plan.wakeKeep === !b.plan.wakeKeep ? null : { off: true, bedOff: true }
  }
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
  const wishes = wishesIn(withDays(withFurtherNotes(withToldTimes(piecesOf(said, now))), now), now)
  const parts: Part[] = []
  let start = 0
  for (const wish of wishes) {
    const { errand, isSure } = understood(wish, wishes.length === 1, now)
    const last = parts.at(-1)
    const plan = last && together(last.errand, errand)
    const joined = plan || (!last?.errand && !errand) ? parts.pop() : undefined
    if (!joined) start = wish.start
    const text = said.slice(start, wish.end)
    parts.push({ text, errand: plan ? { kind: 'alarm', plan } : errand, isSure: isSure && joined?.isSure !== false })
  }
  return parts
}

export const hasErrand = (text: string): boolean => partsOf(text).some(({ errand }) => errand)

/** 别 counts where it is of the request, as in 别叫了, 别跑了 and 别当真. 别让我再刷手机 is not. */
const DONT =
  '(?:别|不要)(?:再|给我)*(?:[了啦吧啊别叫喊催响闹提设定记弄管理信听当麻折费忙急着动去太这]|[^吵烦说]?[了啦吧啊]*(?:$|[，,。！!\\s]))'
/** 这封信留着 is about no alarm. */
const MAY_TAKE_BACK = new RegExp(
  `算了|(?<!信.{0,4})留着|保留|除外|照旧|恢复|平时|改[成到天]|假的|玩|逗|不(?:[是行对算用必]|需要)|甭|还是别|${DONT}|(?<![不会他她让在都])等(?!着|$)|如果|要是|万一|下[雨雪]|[只仅]|(?<!点.{0,3})才`,
)

/**
 * What is understood and yet left alone where no model can tell what the other words mean: nothing is taken away beside
 * them, and nothing at all is done where they may take the request back.
 */
export function withheldIn(parts: readonly Part[]): Part[] {
  const takesAway = ({ errand }: Part) =>
    errand?.kind === 'delete' || (errand?.kind === 'alarm' && errand.plan.off === true)
  // There is one call a day: beside 六点叫我 nothing rings at half past.
  const calls = parts.filter(({ errand }) => errand?.kind === 'alarm' && !errand.plan.off && !errand.once)
  const isSecond = (part: Part) => calls.indexOf(part) > 0
  // 七点叫我，对了，七点半
  const isOtherTime = (text: string, before?: Part) => !!before && calls.includes(before) && !namedTime(text).rest
  const isTakenBack = parts.some(
    ({ errand, text }, at) => !errand && (MAY_TAKE_BACK.test(text) || isOtherTime(text, parts[at - 1])),
  )
  const isUnclear = parts.some(({ errand }) => !errand)
  return parts.filter((part) => part.errand && (isSecond(part) || isTakenBack || (isUnclear && takesAway(part))))
}
