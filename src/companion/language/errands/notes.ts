import { withoutPoliteEnd } from '@/lib/courtesy'
import { cutText } from '@/lib/text'
import { hasBodyNumbers } from '../bodyNumbers/bodyNumbers'
import { RELATIVE } from '../relatives'
import type { TimePhrase } from '../times/findTimeWords'
import { mayBeEither, mayBeToday, momentOf } from '../times/moment'
import type { Token } from './signs'

// Reminders and notes: 今晚八点提醒我吃药, 提醒我明天带伞, 记一下车停在B2层. Behind the request stand free words, the title.

export interface ParsedNote {
  title: string
  /** Later than the moment of reading; null for a note without a time. */
  at: Date | null
  /** A time or an occasion is named that can't be taken: the answer must say that nothing will ring. */
  unclear?: true
  /**
   * What the answer must ask: just past midnight 明天 may be the day that is about to begin, and 明天四点 is in the morning or
   * in the afternoon.
   */
  open?: 'day' | 'half'
}

export const TITLE_LENGTH = 60
/**
 * What the restaurant does, and what the server itself remembers of its guest: 记一下我不吃辣. 提醒我不吃早饭去抽血 is a
 * reminder.
 */
const NEVER_KEPT =
  /做好了?就?提醒|出餐|叫号|取餐|(?<!提醒|[叫喊催])我(?!.{0,2}[妈爸婆公友儿女]).{0,3}(?:不吃|不要?辣|少辣|过敏(?!药)|忌口|素食|[少无]糖)/
/** Whoever asks, cancels or puts off says more than a title. */
const NO_TITLE =
  /什么|啥|几点|干[嘛吗]|[那这]条|[那这]个.?(?:不要|取消|删)|的是|怎么|[吗呢]$|没有?$|提醒|^(?:不[要用]|取消|删[掉除]?)$|算了(?!账)|^[我俺你他她它]们?$|^.?(?:一[次遍下])?$/
const BEFORE_TITLE = /^(?:[的说我你]*[要得该]|一下|就(?:[行好成]|可以)了?(?=[，,]|$)|[的说：:，,\s])+/
const BEHIND_TITLE = /(?:可以吗|[好行成中][吗吧]|(?<![酒网水])吧|[啊哈哦噢呀]|(?<!没)了|[\s，,。！!？?])+$/
/** 交, 去拿 and 给他打电话 say nothing without the words before the request. */
const NEEDS_MORE = /^是|^(?:再?去|把[它他她])?.?(?:一下|[上掉回])?$|[他她它]|[这那][个件]?事?$/
/** 睡前, 到家了, 月底 */
const OCCASION = /[前后时了到家班学底周月候]$|路上$/
/** A remark says nothing of what is to be done: 哎呀想起个事，明天十点提醒我. */
const REMARK =
  /^[哎唉哦嗯诶啊]|^[这那].{0,4}事|想起|[跟和]你说|称|体重|[吃喝]了|[斤胖瘦累困疼]|意思|谢|好吃|[死坏]了|记性/
/** It is what is to be done where nobody said it. */
const SOMETHING = '办那件事'
const WHO = new RegExp(`[外姥老大小]?(?:${RELATIVE})+子?(?!.*(?:${RELATIVE}))`)
/** 一点二十叫我头有点疼 and 十点叫我工作辞了谁也不知道 go on to tell. */
const TELLS_ON = /^(?:[太好真困累饿烦难头腰腿脚眼胃肚]|有点)|.{15}/

/** The words of a reminder, with what they need of those before: 快递到了，提醒我去拿. */
function titleOf(thing: string, told: string): string {
  const known = REMARK.test(told) || hasBodyNumbers(told) ? '' : told.replace(BEFORE_TITLE, '').replace(/[呢是]$/, '')
  // 宝宝今天称了，提醒我带她打疫苗
  const who = WHO.exec(told)?.[0]
  if (who && /[他她]/.test(thing)) return thing.replace(/[他她]/, who)
  // 给他打电话 may do without them, and 去拿 may not.
  if (!NEEDS_MORE.test(thing) || (thing.length > 4 && known.length > 6 && !/[这那它]/.test(thing))) return thing
  // 昨天忘了吃药，八点提醒我吃
  const forgotten = /忘[了记]?(.+)/.exec(told)?.[1]
  return forgotten?.includes(thing) ? forgotten : known + thing
}

const EVERY = /每(?:天|晚|个?(?:周|星期|礼拜)[一二三四五六日天]|个?月.{1,3}[号日])|天天|^以后/
const HOURS_AWAKE = 3 * 3_600_000
/** 三点前交报告 is when the errand must be done, and 三点到四点 no moment. */
const DEADLINE = /^[之以]?前(?![天面后台])/
const RANGE = /[到至~—-]/

/** 明天提醒我三点开会 names one moment. The day in 今晚八点提醒我明天带伞 is the errand's. */
function joined(before: TimePhrase, behind: TimePhrase | undefined): TimePhrase | null {
  if (!behind || before.clock || before.minutesLater !== undefined) return before
  if (!behind.clock || behind.days !== undefined || (before.period && behind.period)) return null
  return { ...before, clock: behind.clock, period: before.period ?? behind.period, end: behind.end }
}

const SPOKEN_CORRECTION = /^(.*?)(?:听写|[听写说])?[错岔歪成]了(?:应该)?是(.{1,12})$/

/** In 明天买牛奶听错了是牛肉 the right words replace as many characters at the end of the wrong ones. */
function corrected(title: string): string {
  const [, wrong = '', right] = SPOKEN_CORRECTION.exec(title) ?? []
  return right ? cutText(wrong, Math.max(0, wrong.length - right.length)) + right : title
}

/** Whether nothing can ring at the time that a reminder names. `hasOwn`: what is to be done names a time as well. */
function isOpenTime(time: TimePhrase, at: Date | null, now: Date, hasOwn: boolean): boolean {
  if (!at || at <= now || mayBeToday(time, now)) return true
  // Who says 两点提醒我 when it is past two doesn't mean the night, unless it has begun.
  const isBare = time.days === undefined && !time.period && time.minutesLater === undefined
  const isByNight =
    at.getHours() > 0 && at.getHours() < 6 && now.getHours() >= 6 && at.getTime() - now.getTime() > HOURS_AWAKE
  // Nor does 十点提醒我睡觉前吃药 mean the next morning, when it is past ten at night.
  return isBare && (isByNight || (hasOwn && at.getDate() !== now.getDate()))
}

/** `call`: what whoever is called is to do. */
export function openIn(time: TimePhrase, now: Date, call: string | null): Pick<ParsedNote, 'open'> {
  if (mayBeToday(time, now)) return { open: 'day' }
  return call !== null && mayBeEither(time, call) ? { open: 'half' } : {}
}

/** Where a reminder's words stand: its request, its time, and what is to be done. */
function layoutOf(tokens: readonly Token[]) {
  const place = tokens.findIndex(({ sign }) => '提记叫'.includes(sign))
  const request = tokens[place]!
  const next = tokens[place + 1]
  const before = tokens.slice(0, place).find(({ time, sign }) => time && sign !== '？')?.time
  const behind = next?.sign === '？' ? undefined : next?.time
  const time = before ? joined(before, behind) : behind
  const takesNext = !!next && !!behind && time?.end === behind.end
  const rest = tokens.slice(place + (takesNext ? 2 : 1))
  // 明天三点开会提醒我
  if (before && !rest.length && !tokens[place - 1]?.time) {
    return { request, time, rest, errand: { start: before.end, end: request.start }, isFirst: true }
  }
  // The wish of 我要记得交水费 is 记得交水费.
  const start = takesNext ? next.end : tokens[0]?.sign === '我' ? request.start : request.end
  return { request, time, rest, errand: { start }, isFirst: false }
}

/** 上班前, 睡前, 国庆 and the like: an occasion at which the phone can't ring. null: somebody else does something. */
function occasionIn(before: readonly Token[], words: string): string | null {
  if (before.every(({ sign }) => /[我每时明日期后]/.test(sign))) return ''
  return before.every(({ time }) => time) || OCCASION.test(words) ? words : null
}

/**
 * Reads a reminder from the signs of its clause. `told` is the clause before, which is the title of 车停在B2层，晚上八点提醒我.
 * null: there is none, or more than one.
 */
export function noteIn(tokens: readonly Token[], text: string, told: string, now: Date): ParsedNote | null {
  const { request, time, rest, errand, isFirst } = layoutOf(tokens)
  const words = (start: number, end?: number) =>
    text.slice(start - tokens[0]!.start, end === undefined ? undefined : end - tokens[0]!.start)
  const before = words(tokens[0]!.start, request.start)
  const isDeadline = !isFirst && DEADLINE.test(words(errand.start))
  const own = isDeadline ? words(request.end) : words(errand.start, errand.end)
  const said = withoutPoliteEnd(own.replace(BEFORE_TITLE, '')).replace(BEHIND_TITLE, '')
  const thing = corrected(said)

  // 提醒我妈吃药 is for someone else, 提醒我给我妈打电话 isn't; 八点提醒我吃药七点叫我 asks for two things.
  const signs =
    (request.sign !== '记' && rest[0]?.start === errand.start && !thing.startsWith('起来') ? '提' : '') +
    rest.map(({ sign }) => sign).join('')
  const isMore = thing === said && /提(?:人|睡|起(?!$))|叫(?!人)|误/.test(signs)
  const occasion = isFirst ? '' : occasionIn(tokens.slice(0, tokens.indexOf(request)), before)
  const isCall = request.sign === '叫' && (/^(?:起[来床])?$/.test(thing) || TELLS_ON.test(thing))
  const full = isCall ? '起来' : titleOf(thing, told)
  const named = NO_TITLE.test(full) ? thing : full
  // 提醒我六点 isn't finished.
  const isWhole = request.sign !== '记' && request === tokens.at(-1)
  const title = !thing && !named && isWhole && (time?.clock || time?.minutesLater) ? SOMETHING : named
  if (isMore || occasion === null || NO_TITLE.test(title) || NEVER_KEPT.test(title + text) || hasBodyNumbers(title))
    return null

  const every = EVERY.exec(before)?.[0].replace(/天天|以后/, '每天') ?? ''
  const isRange = !!time && RANGE.test(words(time.start, time.end))
  const at = time && !isRange ? momentOf(time, now, title) : null
  const hasOwn = rest.some(({ time }) => time)
  const namesMore = time ? !time.clock && rest.some(({ time }) => time?.clock) : hasOwn
  // 明天叫我去健身 leaves the hour open, where 明天提醒我 doesn't matter so much.
  const isHourless = request.sign === '叫' && !!time && !time.clock && time.minutesLater === undefined
  const isOpen = time
    ? isHourless || isOpenTime(time, at, now, hasOwn) || isDeadline || namesMore || (isFirst && own.startsWith('的'))
    : time === null || (request.sign === '提' && (!!occasion || !!every || !!told || namesMore))
  return {
    title: cutText(every + occasion + title, TITLE_LENGTH),
    at: isOpen ? null : at,
    ...(isOpen && { unclear: true }),
    ...(at && time && openIn(time, now, request.sign === '叫' ? title : null)),
  }
}
