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
  STARTS_WITH_YES,
  withoutPunctuation,
} from '@/companion/language/orderTalk'
import { coverQuoted, PAIRED_QUOTES } from '@/companion/language/quotes'
import { isReported, NEGATION, negatedOrQuoted } from '@/companion/language/stance'
import { CLOCK_TIME } from '@/companion/language/times/timeClauses'
import { parseWhen } from '@/companion/language/times/when'
import { parseWake, type WakeTimes } from '@/companion/language/wakePlan/wakePlan'
import { isQuietRequest } from '@/companion/mascot/mascotRules'

// What the butler does with one utterance, before anything is sent to the server.

export const BUTLER_ASK = '今天想让我帮你做点什么？定闹钟、记个事，还是看看天气？'
export const ORDER_ASK = '今天在店里吃，还是打包？'
export const QUIET_TIP = '你要是嫌我烦，对我说一句『豆卷安静点』，我就乖乖的。'
export const WEATHER_OFFER = '要不要顺便看下明天的天气？'

type BareKind = 'yes' | 'no' | 'quiet' | 'lively' | 'list' | 'wake_off' | 'ask_wake' | 'ask_note'

/** A request that the phone carries out by itself. */
export type LocalButlerRoute =
  | { kind: BareKind }
  | { kind: 'delete'; target: string }
  | ({ kind: 'wake' } & WakeTimes)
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
  /记(?:了|着|下了)?(?:什么|啥|哪些)|有(?:什么|哪些|啥)(?:提醒|待办|事)|[定设]了?(?:几点|什么|哪些)的?闹钟|闹钟[定设]?的?是?几点/
const NOTE_REQUEST = /提醒我|记一下|帮我记|别忘了/
const WEATHER_WORDS = /天气|下雨|下雪|冷不冷|热不热|几度|带伞|气温/
const WHEREABOUTS = /^我?(?:住|人|现在)?在[\u4e00-\u9fa5]{2,8}$/
const NOTE_WITHOUT_CONTENT = /^(?:记个?事|记一下事?|帮我记一下)$/

/** From top to bottom; the first rule that gives a route decides. */
const RULES: Rule[] = [
  (heard) => heard.pending === 'weather_offer' && shortAnswer(heard),
  ({ clean }) => !clean && UNKNOWN,
  ({ raw }) => isCartClear(raw) && { kind: 'cart_clear' },
  ({ raw, clean }) => (clean.includes('安静点') || isQuietRequest(raw)) && { kind: 'quiet' },
  ({ clean }) => LIVELY.test(clean) && { kind: 'lively' },
  // Ordering is the server's business, unless the butler has just asked what to note.
  ({ raw, pending }) => pending !== 'note' && isOrderTalk(raw) && UNKNOWN,
  ({ clean }) => LIST_REQUEST.test(clean) && { kind: 'list' },
  (heard) => ASKS_ABOUT_IT.test(heard.clean) && !beginsAsReminder(heard) && heard.pending !== 'note' && UNKNOWN,
  deletion,
  (heard) => (heard.pending === 'wake' || WAKE_WORDS.test(heard.clean)) && alarm(heard),
  ({ raw, pending }) => pending === 'city' && city(raw),
  // Before the weather: 提醒我带伞 is a note.
  ({ raw, now }) => NOTE_REQUEST.test(raw) && butlerIntent(raw) === 'note' && note(raw, now),
  ({ clean }) => WEATHER_WORDS.test(clean) && { kind: 'weather', day: /明[天早]/.test(clean) ? 'tomorrow' : 'today' },
  ({ raw, clean }) => WHEREABOUTS.test(clean) && city(raw),
  ({ raw }) => butlerIntent(raw) === 'person' && person(raw),
  ({ clean }) => NOTE_WITHOUT_CONTENT.test(clean) && { kind: 'ask_note' },
  ({ raw, pending, now }) => (pending === 'note' || butlerIntent(raw) === 'note') && note(asNoteRequest(raw), now),
  ({ clean }) => /^[定设]个?闹钟$/.test(clean) && { kind: 'ask_wake' },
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

const STARTS_WITH_NO = /^(?:不|算了|别|没事)/
const MORE_THAN_AN_ANSWER = /\d|岁|年龄|叫我|提醒|闹钟|练|疼/

function shortAnswer({ raw, clean }: Heard): ButlerRoute | null {
  // Cleaning takes 嗯 for a filler. On its own it is a yes.
  if (/^嗯+$/.test(withoutPunctuation(raw))) return { kind: 'yes' }
  if (clean.length > 6 || MORE_THAN_AN_ANSWER.test(clean)) return null
  if (STARTS_WITH_YES.test(clean)) return { kind: 'yes' }
  return STARTS_WITH_NO.test(clean) ? { kind: 'no' } : null
}

// ---- Deleting

const DELETE_WORDS = /删[了掉除]|去掉|划掉|不要了|取消掉?|不用记了|撤了/
const FINAL_DELETE_WORD = new RegExp(`(?:${DELETE_WORDS.source})[了吧]{0,2}$`)
const ALARM_WORDS = /闹钟|叫醒|起床/
const ALARM_OFF_WORDS = /取消|关|不用|别叫|不要叫|不叫/

const TOLD_AS_NEWS = /^[^把将]*(?:取消了|不要了)$/
/** 闹钟取消了吗 and 七点怎么没叫我 ask for an answer, and must change nothing. */
const ASKS_ABOUT_IT = /(?:怎么|为什么|为啥)(?:还?[没不]|取消|关|删)|(?:取消|关|删)掉?了(?:吗|没有?)$/

/** 提醒我……, also behind its time: 明天八点提醒我…… */
function beginsAsReminder({ clean, now }: Heard): boolean {
  const at = clean.indexOf('提醒我')
  return REMIND_LEAD.test(clean) || (at > 0 && !parseWhen(clean.slice(0, at), now).rest.trim())
}

/** 取消七点闹钟改成八点 wants an alarm after all; the server sorts that out. */
const alarmOff = (raw: string): ButlerRoute =>
  (raw.match(CLOCK_TIME)?.length ?? 0) > 1 ? UNKNOWN : { kind: 'wake_off' }

function deletion(heard: Heard): ButlerRoute | null {
  const { raw, clean, knownTitles } = heard
  // In 提醒我明天取消会员 the delete word is part of what is to be noted.
  const deleteWord = beginsAsReminder(heard) ? FINAL_DELETE_WORD : DELETE_WORDS
  const deleteAt = clean.search(deleteWord)
  const negationAt = clean.search(NEGATION)
  if (deleteAt < 0 || (negationAt >= 0 && negationAt < deleteAt)) return null

  if (ALARM_WORDS.test(clean) && !negatedOrQuoted(clean, ALARM_OFF_WORDS)) return alarmOff(raw)

  const target = clean
    .replace(deleteWord, '')
    .replace(/^(?:帮我|你)?[把将]?/, '')
    .replace(/(?:[那这][个条]|那件事|的?提醒|的事|的)$/, '')
    .replace(/[那这][个条]/g, '')
    .replace(/^记[着过]?的/, '')
  // 妈妈的航班取消了 is about the flight: her birthday stays.
  const isNamed = (title: string) =>
    TOLD_AS_NEWS.test(clean) ? target.replace(/了$/, '').endsWith(title) : target.includes(title)
  const isKnown = knownTitles.some((title) => title && (title.includes(target) || isNamed(title)))
  return target && (isKnown || NOTE_WORDS.test(clean)) ? { kind: 'delete', target } : UNKNOWN
}

// ---- The alarm

const ALARM_OR_BEDTIME = '叫[我俺醒]|闹钟|起床|提醒[我俺](?:上床|去|早点)?(?:睡|躺下)|睡[觉前]提醒'
const WAKE_WORDS = new RegExp(`${ALARM_OR_BEDTIME}|喊[我俺]起`)
const ASKS_FOR_A_CALL = new RegExp(`${ALARM_OR_BEDTIME}|喊[我俺]`)
const KEEP_ALARM = /(?:别|不要|不用|不许|不能)(?:再|给我|把)?(?:取消|关|删)/
const SWITCH_OFF = /关了?闹钟|关闭.{0,6}闹钟|闹钟关[闭了上]/
const SETS_ANEW = /[叫喊定设改]/
const WAKES_SOMEONE_ELSE = /提醒我[叫喊](?!醒?[我俺]|醒$)/

function alarm(heard: Heard): ButlerRoute | null {
  const { raw, clean, pending } = heard
  // The user's own daily alarm must not move for it.
  if (WAKES_SOMEONE_ELSE.test(clean)) return null
  const plan = parseWake(raw)
  const asked = pending === 'wake'

  if (plan?.off && (asked || /叫|闹钟|起床|提醒/.test(clean))) {
    // 提醒我明天取消闹钟 leaves the alarm alone today.
    if (beginsAsReminder(heard) && clean.includes('提醒') && DELETE_WORDS.test(clean)) return null
    return isReported(clean) ? UNKNOWN : alarmOff(raw)
  }
  if (SWITCH_OFF.test(clean) && !SETS_ANEW.test(clean) && !beginsAsReminder(heard)) {
    return negatedOrQuoted(raw, SWITCH_OFF) ? UNKNOWN : alarmOff(raw)
  }
  if (plan && !plan.off && (asked || ASKS_FOR_A_CALL.test(clean))) return { kind: 'wake', ...plan }
  if (KEEP_ALARM.test(clean)) return UNKNOWN
  return !asked && ALARM_WORDS.test(clean) && !raw.includes('提醒我') ? { kind: 'ask_wake' } : null
}

// ---- Things to keep

/** The answer to 要我记什么 is the bare thing. */
const asNoteRequest = (raw: string) => (/提醒我|记一下|记住|别忘了/.test(raw) ? raw : `记一下${raw}`)

function note(text: string, now: Date): ButlerRoute | null {
  const note = parseNote(text, now)
  return note && { kind: 'note', note }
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

/** A correction stays with what it corrects: 七点叫我，不对，七点半. */
const SEPARATORS =
  /(?<!不对|不是|错了)[，,；;](?!不对|不是|说?错了)|然后|顺便|还有|另外|再[帮给]我|记得(?=[带买交去]|提醒)/g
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
