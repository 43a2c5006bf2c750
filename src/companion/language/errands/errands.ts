import { withoutCourtesy } from '@/lib/courtesy'
import { clausesOf, SENTENCE_MARKS, withPausesMarked } from '../clauses'
import { anyOf } from '../patterns'
import { type Clock, type TimePhrase, withoutSpans } from '../times/findTimeWords'
import { hourOfDay } from '../times/hourOfDay'
import { timePhrasesOf } from '../times/joinTimeWords'
import { momentOf } from '../times/moment'
import { withDays } from './days'
import type { Alarm } from './forms'
import { withFurtherNotes } from './furtherNotes'
import { openIn, type ParsedNote } from './notes'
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
  /** A sentence ends behind it. */
  endsSentence?: boolean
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
  const minutes = (hour + (isEvening ? 12 : 0)) * 60 + clock.minute - (time?.ahead ?? 0) + 24 * 60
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
  if (moves || namesMorning) return true
  // 明天十一点叫我, said at nine, would ring today, too.
  const isAhead = now.getHours() >= DAWN && hour * 60 + at.minute! > now.getHours() * 60 + now.getMinutes()
  if (time?.days === 1) return !!namesAlarm || !isAhead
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
  const { time, isTold, isWrong, title } = wish.set
  // 每天六点得起来 is a habit, and often a complaint.
  if (isTold && wish.set.isEvery) return UNCLEAR
  const plan = planFor(wish.set)
  if (!plan) return time || isWrong || !wish.set.namesAlarm ? UNCLEAR : { errand: { kind: 'ask_wake' }, isSure: true }
  const onceAs = (title: string): ParsedNote => {
    const open = time ? openIn(time, now, title) : {}
    return { title, at: open.open ? null : time && momentOf(time, now, title), ...open }
  }
  if (title) return { errand: { kind: 'note', note: onceAs(title) }, isSure: false }
  // 我七点起床 may as well tell of a plan.
  if (isTold || isDaily(wish.set, plan, now)) return { errand: { kind: 'alarm', plan }, isSure: !isTold }
  // 闹钟改到下午两点 may be for today.
  if (wish.set.moves) return UNCLEAR
  const isMorning = plan.hour! >= 6 && plan.hour! < 12
  const mayBeDaily = isMorning && !time?.period && !time?.days && !isStillAhead(wish.set, plan, now)
  return {
    errand: { kind: 'alarm', plan, ...(time && !mayBeDaily && { once: onceAs('起来') }) },
    isSure: false,
  }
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

/** The parts of a sentence, in the order in which they were said, without greetings and mere remarks. */
export function partsOf(text: string, now = new Date()): Part[] {
  if (text.length > LONGEST) return [{ text, ...UNCLEAR }]
  const said = withoutCourtesy(text)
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
    parts.push({
      text,
      errand: plan ? { kind: 'alarm', plan } : errand,
      isSure: isSure && joined?.isSure !== false,
      endsSentence: SENTENCE_MARKS.includes(said.charAt(wish.end) || '□'),
    })
  }
  return parts
}

export const hasErrand = (text: string): boolean => partsOf(text).some(({ errand }) => errand)

/** A case in which the request holds: 要是不下雨. With a consequence of its own, as 要是迟到就惨了, it is none. */
const CONDITION = /(?:如果|要是|万一|除非|[不没].{1,4}的话|[不没]下[雨雪])(?!.*(?:[就会得]|可[要得]))/
/**
 * Second thoughts, said behind a request: 算了, 周六不用, 改成八点, 别叫了, 等我消息. Of anything else, as 今晚的羊排不要了 or
 * 才写完作业, they say nothing of it. □ is a time.
 */
const TAKES_BACK = anyOf(
  '算了(?!账)|(?<!放)假的|[着开]玩|玩笑|逗你|当我没说|当真|不算(?:$|数)',
  '(?:别|不[用要必]?|甭|莫|才|[只仅])(?:再|给我|用|要|是)*(?:叫|喊|催|响|提醒|闹|管我|设|定)',
  '□[的都就也]*(?:(?:别|不[用要行]?)[了吧啊]*$|除外|照|恢复|再说)|(?:改|换|恢复|不是|别|[只仅]|限).{0,2}□|□吧?$|平时',
  '^(?:[哎哦啊呃嗯唉那就还先你]|还是|千万|可)*(?:不[对行是](?!了.)|等(?!着|车|不)|留着|保留|照旧|恢复|改(?!天再?[聊见约])|(?:别|不[用要必]|甭|不需要)(?:[这那]么|太|[弄管麻折费忙]|[了啦吧啊]*$))',
)

const says = (words: RegExp, { text }: Part): boolean =>
  clausesOf(withPausesMarked(text)).some((clause) => {
    const times = timePhrasesOf(clause, new Date()).filter(
      ({ days, minutesLater }) => days !== null && minutesLater !== null,
    )
    return words.test(withoutSpans(clause, times, '□').trim())
  })

/**
 * What is understood and yet left alone where no model can tell what the other words mean: nothing is taken away beside
 * them, unless their sentence ended before, and nothing at all is done where they may take the request back.
 */
export function withheldIn(parts: readonly Part[]): Part[] {
  const takesAway = ({ errand }: Part) =>
    errand?.kind === 'delete' || (errand?.kind === 'alarm' && errand.plan.off === true)
  // There is one call a day: beside 六点叫我 nothing rings at half past.
  const calls = parts.filter(({ errand }) => errand?.kind === 'alarm' && !errand.plan.off && !errand.once)
  const isSecond = (part: Part) => calls.indexOf(part) > 0
  const unclear = parts.filter(({ errand }) => !errand)
  const isTakenBack = (part: Part) =>
    unclear.some(
      (other) => CONDITION.test(other.text) || (parts.indexOf(other) > parts.indexOf(part) && says(TAKES_BACK, other)),
    )
  const isBeside = (part: Part) =>
    unclear.some((other) => !other.endsSentence || parts.indexOf(other) > parts.indexOf(part))
  return parts.filter(
    (part) => part.errand && (isSecond(part) || isTakenBack(part) || (takesAway(part) && isBeside(part))),
  )
}
