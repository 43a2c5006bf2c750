import { mattersIn } from '@/companion/language/accounted'
import { deletionIn, isNamed } from '@/companion/language/bookTalk'
import {
  butlerIntent,
  cityFrom,
  type ParsedNote,
  type ParsedPerson,
  parseNote,
  parsePerson,
  REMIND_LEAD,
} from '@/companion/language/noteTalk'
import {
  cleanUtterance,
  isCartClear,
  isOrderTalk,
  NOTE_WORDS,
  withoutPunctuation,
} from '@/companion/language/orderTalk'
import { coverQuoted, PAIRED_QUOTES } from '@/companion/language/quotes'
import { alarmTalk, isAboutAlarms } from '@/companion/language/times/alarmTalk'
import { CLOCK_TIME } from '@/companion/language/times/clockClauses'
import { namedTime } from '@/companion/language/times/namedTime'
import {
  isUnclearWake,
  parseWake,
  readWake,
  type WakeOff,
  type WakeTimes,
} from '@/companion/language/wakePlan/wakePlan'
import { isQuietRequest } from '@/companion/mascot/mascotRules'
import { fixedLine } from '@/lib/fixedLine'

// What the butler does with one utterance, before anything is sent to the server.

export const BUTLER_ASK = fixedLine('今天想让我帮你做点什么？定闹钟、记个事，还是看看天气？')
export const ORDER_ASK = '今天在店里吃，还是打包？'
export const QUIET_TIP = fixedLine('你要是嫌我烦，对我说一句『豆卷安静点』，我就乖乖的。')
export const WEATHER_OFFER = '要不要顺便看下明天的天气？'

type BareKind = 'yes' | 'no' | 'quiet' | 'lively' | 'list' | 'ask_wake' | 'ask_note'

/** A request that the phone carries out by itself. */
export type LocalButlerRoute =
  | { kind: BareKind }
  | { kind: 'delete'; target: string }
  | ({ kind: 'wake' } & WakeTimes)
  | ({ kind: 'wake_off' } & WakeOff)
  | { kind: 'city'; city: string }
  | { kind: 'note'; note: ParsedNote }
  | { kind: 'weather'; day: 'today' | 'tomorrow' }
  | { kind: 'person'; person: ParsedPerson }

export type ButlerRoute = LocalButlerRoute | { kind: 'unknown' | 'cart_clear' }

/** The question that the butler asked last. */
export type ButlerPending = 'wake' | 'note' | 'city' | 'weather_offer' | null

export const isLocalButler = (route: ButlerRoute | null | undefined): route is LocalButlerRoute =>
  !!route && route.kind !== 'unknown' && route.kind !== 'cart_clear'

interface Heard {
  raw: string
  clean: string
  pending: ButlerPending
  knownTitles: readonly string[]
  now: Date
}

/** A route decides; anything else lets the next rule try. */
type Rule = (heard: Heard) => ButlerRoute | false | null

const UNKNOWN: ButlerRoute = { kind: 'unknown' }

const LIVELY = /(?:多|可以)[跟和陪]我(?:说说?话|聊)|多说[点些话]|(?:活泼|热闹)[点些]|别那么安静|不用安静了/
const LIST_REQUEST =
  /记(?:了|着|下了)?(?:什么|啥|哪些)|有(?:什么|哪些|啥)(?:提醒|待办|事|安排)|(?<!还)[定设]了?(?:几点|什么|哪些)的?闹钟|闹钟[定设]?的?是?几点/
const NOTE_REQUEST = /提醒我|记一下|帮我记|别忘了/
const WEATHER_WORDS = /天气|下雨|下雪|冷不冷|热不热|几度|带伞|气温/
const WHEREABOUTS = /^我?(?:住|人|现在)?在[\u4e00-\u9fa5]{2,8}$/
const NOTE_WITHOUT_CONTENT = /^(?:(?:帮我)?记个?事[儿情]?|记一下事?|帮我记一下)$/

/** From top to bottom; the first rule that gives a route decides. */
const RULES: Rule[] = [
  (heard) => heard.pending === 'weather_offer' && shortAnswer(heard),
  ({ clean }) => !clean && UNKNOWN,
  ({ raw }) => isCartClear(raw) && { kind: 'cart_clear' },
  // 七点叫我，别太吵 and 闹钟太吵了，关掉 are about the alarm.
  ({ raw, clean }) =>
    (clean.includes('安静点') || isQuietRequest(raw)) &&
    !/闹钟|提醒|明[天早]/.test(clean) &&
    !(isAboutAlarms(clean) && raw.search(CLOCK_TIME) >= 0) && { kind: 'quiet' },
  ({ clean }) => LIVELY.test(clean) && { kind: 'lively' },
  // Ordering is the server's business, unless the butler has just asked what to note.
  ({ raw, pending }) => pending !== 'note' && isOrderTalk(raw) && UNKNOWN,
  ({ clean }) => LIST_REQUEST.test(clean) && { kind: 'list' },
  // Before the deletion: 取消睡觉提醒 is about no note.
  alarmPlan,
  deletion,
  alarmWithoutPlan,
  ({ raw, pending }) => pending === 'city' && city(raw),
  // Before the weather: 提醒我带伞 is a note.
  ({ raw, now }) => NOTE_REQUEST.test(raw) && butlerIntent(raw) === 'note' && note(raw, now),
  // 下雨就别叫我 asks for no forecast.
  ({ clean }) =>
    WEATHER_WORDS.test(clean) &&
    !isAboutAlarms(clean) &&
    !clean.includes('提醒') && { kind: 'weather', day: /明[天早]/.test(clean) ? 'tomorrow' : 'today' },
  ({ raw, clean }) => WHEREABOUTS.test(clean) && city(raw),
  ({ raw }) => butlerIntent(raw) === 'person' && person(raw),
  ({ clean }) => NOTE_WITHOUT_CONTENT.test(clean) && { kind: 'ask_note' },
  ({ raw, pending, now }) => (pending === 'note' || butlerIntent(raw) === 'note') && note(asNoteRequest(raw), now),
]

/** `knownTitles`: the titles of the open notes and the names of the people in the butler's book. */
export function routeButler(
  text: string,
  pending: ButlerPending = null,
  knownTitles: readonly string[] = [],
  now = new Date(),
): ButlerRoute {
  const raw = text.trim()
  const heard = { raw, clean: cleanUtterance(raw), pending, knownTitles, now }
  for (const rule of RULES) {
    const route = rule(heard)
    if (route) return route
  }
  return UNKNOWN
}

// ---- Yes or no

const NO = /不(?![对是错])|算了|别|没事|改天|下次|再说/
const YES = /[要好嗯行成看来说]|可以|没问题|ok/i
/** Words that may stand beside a yes or a no. With any others the text is no answer: 不对，六点半, 好冷啊. */
const BESIDE_ANSWER = /一下|顺便|明天|天气|谢谢|[的了吧啊呀呢哦嘞呗用就那也需想]/
const ANSWER_WORDS = new RegExp(`${BESIDE_ANSWER.source}|${NO.source}|${YES.source}`, 'gi')
const LONGEST_ANSWER = 12

function shortAnswer({ raw, clean }: Heard): ButlerRoute | null {
  // Cleaning takes 嗯 for a filler. On its own it is a yes.
  if (/^嗯+$/.test(withoutPunctuation(raw))) return { kind: 'yes' }
  if (clean.length > LONGEST_ANSWER || clean.replace(ANSWER_WORDS, '')) return null
  if (NO.test(clean)) return { kind: 'no' }
  return YES.test(clean) ? { kind: 'yes' } : null
}

const CORRECTS = /^(?:不对|不是|[说讲]?错了|改[成到为]|还是)/

/** To the offer that follows a new alarm, 不对，六点半 answers with another time. */
export const correctsAlarm = (text: string, pending: ButlerPending): boolean =>
  pending === 'weather_offer' &&
  CORRECTS.test(cleanUtterance(text)) &&
  text.search(CLOCK_TIME) >= 0 &&
  !isAboutAlarms(text)

// ---- Deleting

/** 提醒我……, also behind its time or occasion: 明天八点提醒我…… */
const REMIND_FIRST = /^(?:(?!别|不[用要]|删|取消|去掉|划掉|把|的提醒).)*提醒我(?!不)/

/** 培训取消了，今晚八点提醒我洗工作服 tells why. */
const CANCELLED_BEFORE = /^[^把将帮给]*取消了.+(?<!的)提醒我/
/** In 提醒我明天取消会员 the delete word is part of what is to be noted. */
const DELETES_REMINDER = /(?:[那这][个条]|提醒)(?:删|取消|去掉|划掉|不要了|撤了).{0,3}$/

const isKept = (target: string, { knownTitles }: Heard) =>
  target.split(/[和跟与、]/).some((part) => knownTitles.some((title) => title && isNamed(title, part)))

function deletion(heard: Heard): ButlerRoute | null {
  const { raw, clean, pending } = heard
  if ((REMIND_LEAD.test(clean) || REMIND_FIRST.test(clean)) && !DELETES_REMINDER.test(clean)) return null
  const target = deletionIn(raw)
  if (target === null) return null
  const isKnown = isKept(target, heard)
  if (!isKnown && CANCELLED_BEFORE.test(raw)) return null
  // 把牛奶那条删了，七点叫我 asks for more.
  const isAll = !isAboutAlarms(isKnown ? clean.replace(target, '') : clean)
  // 今晚八点那条
  const isTimed = /[那这]条/.test(clean) && !namedTime(target).rest
  // 在考试别提醒我 is for now.
  const mayBeKept = NOTE_WORDS.test(clean) && !/(?:别|不[用要])再?提醒我?$/.test(clean)
  if (target && isAll && (isKnown || isTimed || mayBeKept)) return { kind: 'delete', target }
  // What is to be noted may be 取消会员.
  return pending === 'note' ? null : UNKNOWN
}

// ---- The alarm

const ALARM_WORDS = /闹钟|叫醒|起床/

const isAboutAlarm = ({ raw, clean, pending }: Heard) =>
  pending === 'wake' || isAboutAlarms(clean) || correctsAlarm(raw, pending)

/** 把闹钟关了晚上十点提醒我吃药 asks for two things at once, which only the server can do. */
function asksForNoteToo(raw: string): boolean {
  // 九点叫我一声提醒我收衣服 asks for one.
  const [before = '', note] = raw.replace(/[叫喊]我一[声下]/, '').split(NOTE_REQUEST)
  const others = mattersIn(raw).filter((matter) => !NOTE_REQUEST.test(matter))
  return note !== undefined && [before, ...others].some(isAboutAlarms)
}

function alarmPlan(heard: Heard): ButlerRoute | null {
  if (!isAboutAlarm(heard)) return null
  const plan = heard.pending === 'wake' ? readWake(heard.raw) : parseWake(heard.raw)
  if (!plan) return asksForNoteToo(heard.raw) ? UNKNOWN : null
  if (mattersIn(heard.raw).some((matter) => isKept(deletionIn(matter) ?? '', heard))) return UNKNOWN
  return plan.off ? { kind: 'wake_off', ...plan } : { kind: 'wake', ...plan }
}

function alarmWithoutPlan(heard: Heard): ButlerRoute | null {
  const { raw, clean, pending } = heard
  if (!isAboutAlarm(heard)) return null
  // 提醒我三点叫孩子起床 is a note.
  const isNote = pending === 'note' || (NOTE_REQUEST.test(raw) && !/提醒我.{0,4}睡/.test(raw))
  if (isUnclearWake(raw)) return isNote ? null : UNKNOWN
  if (pending === 'wake' || !ALARM_WORDS.test(clean) || raw.includes('提醒我')) return null
  // 闹钟声音太小 asks for no alarm.
  return alarmTalk(raw)?.length ? { kind: 'ask_wake' } : UNKNOWN
}

// ---- Things to keep

/** The answer to 要我记什么 is the bare thing. */
const asNoteRequest = (raw: string) => (parseNote(raw) ? raw : `记一下${raw}`)

function note(text: string, now: Date): ButlerRoute | null {
  const note = parseNote(text, now)
  // Who names a time relies on being reminded.
  return note && (note.unclear && text.includes('提醒') ? UNKNOWN : { kind: 'note', note })
}

function person(text: string): ButlerRoute | null {
  const person = parsePerson(text)
  return person && { kind: 'person', person }
}

function city(text: string): ButlerRoute | null {
  const city = cityFrom(text)
  return city ? { kind: 'city', city } : null
}

// ---- Several errands in one breath

/** These stay with what they correct: 七点叫我，不对，七点半. */
const SECOND_THOUGHTS = '不对|不是|说?错了|算了|还是|先别|留着|等等|[啊哦]不|别[叫删关取]'
/** 要是下雨，就别叫我 is one errand too. */
const CONDITION_BEFORE = '(?:如果|要是|万一|假如)[^，,；;]{0,20}'
const SEPARATORS = new RegExp(
  `(?<!不对|不是|错了|算了|${CONDITION_BEFORE})[，,；;](?!${SECOND_THOUGHTS})|然后|顺便|还有|另外|再[帮给]我|记得(?=[带买交去]|提醒)`,
  'g',
)
const BARE_ERRAND = /^(?:带把?伞|拿伞|带外套|[买交]|取(?!消))/

/** One clause for each errand; an order, or a single errand, stays whole. Nothing inside quotes is cut. */
export function splitCombo(text: string): string[] {
  const said = text.trim()
  if (!said) return []
  if (isOrderTalk(said)) return [said]

  const pieces: string[] = []
  let from = 0
  for (const separator of coverQuoted(said, PAIRED_QUOTES).matchAll(SEPARATORS)) {
    pieces.push(said.slice(from, separator.index))
    from = separator.index + separator[0].length
  }
  const clauses = [...pieces, said.slice(from)].map((piece) => piece.trim()).filter(Boolean)
  return clauses.length < 2 ? [said] : clauses.map((clause) => (BARE_ERRAND.test(clause) ? `提醒我${clause}` : clause))
}
