import { isAlone } from '@/companion/language/besides'
import { meansEntry } from '@/companion/language/errands/deletions'
import { type Errand, partsOf, type WakeOff, type WakeTimes } from '@/companion/language/errands/errands'
import type { ParsedNote } from '@/companion/language/errands/notes'
import type { ParsedPerson } from '@/companion/language/errands/people'
import { cityFrom, parseNote, WEATHER_WORDS, weatherCityIn } from '@/companion/language/noteTalk'
import { NUMERAL } from '@/companion/language/numerals'
import {
  cleanUtterance,
  isCartClear,
  isOrderTalk,
  NOTE_WORDS,
  withoutPunctuation,
} from '@/companion/language/orderTalk'
import { quietWishIn } from '@/companion/language/quietWish'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { namedTime } from '@/companion/language/times/namedTime'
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
  /** Without a `city`, the user's own is meant. */
  | { kind: 'weather'; day: 'today' | 'tomorrow'; city?: string }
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
  alone: boolean
}

/** A route decides; anything else lets the next rule try. */
type Rule = (heard: Heard) => ButlerRoute | false | null

const UNKNOWN: ButlerRoute = { kind: 'unknown' }

const LIST_REQUEST =
  /记(?:了|着|下了)?(?:什么|啥|哪些)|有(?:什么|哪些|啥)(?:提醒|待办|事|安排)|(?<!还)[定设]了?(?:几点|什么|哪些)的?闹钟|闹钟[定设]?的?是?几点/
/** No forecast goes so far. */
const LATER_DAYS = /后天|下周|下个|周末|星期|礼拜/
const WHEREABOUTS = /^我?(?:住|人|现在)?在[\u4e00-\u9fa5]{2,8}$/
const NOTE_WITHOUT_CONTENT = /^(?:(?:帮我)?记个?事[儿情]?|记一下事?|帮我记一下)$/
/** The weather that is told each day is an entry of the book, too: 把天气删了, 把北京的天气删了. */
export const WEATHER_CARE = /天气(?:预报)?$/
/** 七点叫我，别太吵 is about the alarm, and 下雨就别叫我 asks for no forecast. */
const ERRAND_WORDS = /闹钟|提醒|[叫喊]我|起床/

/** From top to bottom; the first rule that gives a route decides. */
const RULES: Rule[] = [
  (heard) => heard.pending === 'weather_offer' && shortAnswer(heard),
  // 不用了, to 要我记什么？
  (heard) => heard.pending === 'note' && shortAnswer(heard)?.kind === 'no' && { kind: 'no' },
  ({ clean }) => !clean && UNKNOWN,
  ({ raw }) => isCartClear(raw) && { kind: 'cart_clear' },
  manner,
  // Ordering is the server's business, unless the butler has just asked what to note. 提醒我买菜 may be either.
  ({ raw, pending, alone }) => pending !== 'note' && !(alone && NOTE_WORDS.test(raw)) && isOrderTalk(raw) && UNKNOWN,
  ({ clean }) => LIST_REQUEST.test(clean) && { kind: 'list' },
  errand,
  ({ raw, pending }) => pending === 'city' && city(raw),
  ({ raw, clean }) =>
    WEATHER_WORDS.test(clean) &&
    !ERRAND_WORDS.test(clean) &&
    !LATER_DAYS.test(clean) && {
      kind: 'weather',
      day: /明[天早]/.test(clean) ? 'tomorrow' : 'today',
      city: weatherCityIn(raw) || undefined,
    },
  ({ raw, clean }) => WHEREABOUTS.test(clean) && !ERRAND_WORDS.test(clean) && city(raw),
  ({ clean }) => NOTE_WITHOUT_CONTENT.test(clean) && { kind: 'ask_note' },
  ({ raw, pending, now }) => pending === 'note' && note(`记一下${raw}`, now),
]

/**
 * `knownTitles`: what the entries in the butler's book are called. `alone`: no server can
 * be asked, so whatever is understood at all is done: 四点叫我 is a reminder for four o'clock then. `understood`: what the
 * text asks for in its sentence, which may have named the day.
 */
export function routeButler(
  text: string,
  pending: ButlerPending = null,
  knownTitles: readonly string[] = [],
  now = new Date(),
  { alone = false, understood = null }: { alone?: boolean; understood?: Errand | null } = {},
): ButlerRoute {
  const raw = text.trim()
  const heard = { raw, clean: cleanUtterance(raw), pending, knownTitles, now, alone }
  if (understood) return routeOf(understood, heard)
  for (const rule of RULES) {
    const route = rule(heard)
    if (route) return route
  }
  return UNKNOWN
}

/** 安静点, and 别那么安静. Whoever is away or back is not the butler's business. */
function manner({ raw }: Heard): ButlerRoute | null {
  const heard = quietWishIn(raw)
  if (!heard || !isAlone(heard) || heard.wish === 'away' || heard.wish === 'back') return null
  return { kind: heard.wish === 'aloud' ? 'lively' : 'quiet' }
}

// ---- Yes or no

const NO = /不(?![对是错])|算了|别|没(?:事|什么)|改天|下次|再说/
const YES = /[要好嗯行成看来说]|可以|没问题|ok/i
/** Words that may stand beside a yes or a no. With any others the text is no answer: 不对，六点半, 好冷啊. */
const BESIDE_ANSWER = /一下|记|顺便|明天|天气|谢谢|[的了吧啊呀呢哦嘞呗用就那也需想]/
const ANSWER_WORDS = new RegExp(`${BESIDE_ANSWER.source}|${NO.source}|${YES.source}`, 'gi')
const LONGEST_ANSWER = 12

function shortAnswer({ raw, clean }: Heard): ButlerRoute | null {
  // Cleaning takes 嗯 for a filler. On its own it is a yes.
  if (/^嗯+$/.test(withoutPunctuation(raw))) return { kind: 'yes' }
  if (clean.length > LONGEST_ANSWER || clean.replace(ANSWER_WORDS, '')) return null
  if (NO.test(clean)) return { kind: 'no' }
  return YES.test(clean) ? { kind: 'yes' } : null
}

// ---- Errands

/** The whole answer to 几点叫你？ */
const BARE_HOUR = new RegExp(`^(?:${NUMERAL})$`)

/** The phone acts by itself only on a text that is one errand, and surely that. */
function errand(heard: Heard): ButlerRoute | null {
  const { clean, pending, now, alone } = heard
  const answersTime = pending === 'wake'
  const raw = answersTime && BARE_HOUR.test(clean) ? `${clean}点` : heard.raw
  const said = partsOf(raw, now)
  // The answer to 几点叫你？ may be a bare time.
  const isTime = answersTime && !said.some((part) => part.errand) && timePhrasesOf(raw, now).some(({ clock }) => clock)
  const parts = isTime ? partsOf(`${raw}叫我`, now) : said
  const [part] = parts
  if (!parts.some((part) => part.errand)) return null
  if (!part?.errand || parts.length > 1) return UNKNOWN
  if (!part.isSure && !alone && !(answersTime && part.errand.kind === 'alarm')) return UNKNOWN
  return routeOf(part.errand, heard)
}

function routeOf(errand: Errand, { raw, pending, knownTitles, now }: Heard): ButlerRoute {
  if (errand.kind === 'alarm') {
    const { plan, once } = errand
    if (once && pending !== 'wake') return { kind: 'note', note: once }
    return plan.off ? { kind: 'wake_off', ...plan } : { kind: 'wake', ...plan }
  }
  if (errand.kind !== 'delete') return errand
  const { target } = errand
  // 早上的提醒 leaves the day open.
  const isKept = WEATHER_CARE.test(target) || meansEntry(raw, target, knownTitles)
  return !namedTime(target, now).isOpen && isKept ? errand : UNKNOWN
}

function note(text: string, now: Date): ButlerRoute | null {
  const note = parseNote(text, now)
  return note && { kind: 'note', note }
}

function city(text: string): ButlerRoute | null {
  const city = cityFrom(text)
  return city ? { kind: 'city', city } : null
}

// ---- Several errands in one breath

const BARE_ERRAND = /^(?:带把?伞|拿伞|带外套|[买交]|取(?!消))/

/** One clause for each errand; a single one, or an order without a sure errand beside it, stays whole. */
export function splitCombo(text: string): string[] {
  const said = text.trim()
  if (!said) return []
  const parts = partsOf(said)
  if (parts.length < 2 || (isOrderTalk(said) && !parts.some(({ isSure }) => isSure))) return [said]
  return parts.map(({ text, errand }) => (!errand && BARE_ERRAND.test(text) ? `提醒我${text}` : text))
}
