/*
 * Times the rules that read what a member says to the butler, from clock times and alarms to
 * notes, orders and the basket. Each entry wraps one rule, or several that belong together, as a
 * function of the text alone. All of them run on the shared hostile texts and on those aimed at
 * this group, and each yields one figure for its slowest text.
 */
import { cartGuardFromTranscript, dineModeFrom } from '@/companion/butler/cartGuard'
import { routeButler, splitCombo } from '@/companion/butler/routeButler'
import { findToDelete } from '@/companion/language/bookTalk'
import { partsOf, withheldIn } from '@/companion/language/errands/errands'
import { bodyTurn, legacyHeardRoute } from '@/companion/language/homeRoute'
import { butlerIntent, cityFrom, parseNote } from '@/companion/language/noteTalk'
import { isCartClear, isOrderTalk } from '@/companion/language/orderTalk'
import { isAssent, placesOrder } from '@/companion/language/placesOrder'
import { quietWishIn } from '@/companion/language/quietWish'
import { timeIn } from '@/companion/language/times/timeAgrees'
import { parseWhen } from '@/companion/language/times/when'
import { parseWake } from '@/companion/language/wakePlan/wakePlan'
import { wantedTime } from '@/companion/language/wakePlan/wantedTime'
import { partName } from '../server/companion/themes/manners'
import type { Figure } from './figure'
import { filled, slowestText } from './hostileTexts'

/**
 * The name also occurs in the text of dishes not wanted, so that text really meets something in
 * the basket.
 */
const FRIES = { id: 'fries', name: '薯条', qty: 1 }
const TEA = { id: 'tea', name: '锅煮咸奶茶', qty: 1 }
/**
 * One note and one person, so that the search for something to delete has entries of both sorts to
 * compare with.
 */
const BOOK = { notes: [{ title: '买牛奶' }], people: [{ name: '妈妈', kind: '生日', month: 5, day: 3 }] }

/** Texts that get past the first tests of a rule, into its slower parts. */
const AIMED = {
  'a basket to clear': filled('“删”', '清空篮子'),
  'an alarm to cancel': filled('关', '取消闹钟'),
  'a note with corrections': filled('错了', '记一下'),
  'a bedtime in digits': filled('1', '提醒我睡觉别记'),
  'appointments': filled('八点开会'),
  'dishes not wanted': filled('不要薯条'),
  'clauses with times': filled('七点睡，'),
  'reasons before a call': filled('明天要', '', '七点叫我'),
  'corrections in one clause': filled('七点', '七点叫我，改成'),
}

/**
 * Where an entry calls several functions, their times add up against a single goal. Arrays only
 * gather the results; nothing looks at them. A rule listed by its bare name is called with the
 * text and no second argument, while the butler's route is also tried as the answer to a question
 * about a time or a note.
 */
const RULES: Record<string, (text: string) => unknown> = {
  parseWhen,
  parseWake,
  'timeIn and wantedTime': (text) => [timeIn(text), wantedTime(text, true)],
  'home routes': (text) => [legacyHeardRoute(text), bodyTurn(text)],
  'wishes for quiet': quietWishIn,
  'notes, people and cities': (text) => [butlerIntent(text), parseNote(text), cityFrom(text)],
  'order talk': (text) => [isOrderTalk(text), isCartClear(text), dineModeFrom(text)],
  'words that place an order': (text) => [isAssent(text), placesOrder(text)],
  // The stand-in cuts long texts short, and what runs away does so soon.
  'names that the stand-in learns': (text) => partName(text.slice(0, 300)),
  'routeButler': (text) => routeButler(text),
  'routeButler, asked for a time': (text) => routeButler(text, 'wake'),
  'routeButler, asked for a note': (text) => routeButler(text, 'note'),
  splitCombo,
  'errands': (text) => withheldIn(partsOf(text)),
  findToDelete: (text) => findToDelete(text, BOOK),
  'cart guard': (text) => [[TEA], [FRIES, TEA], []].map((after) => cartGuardFromTranscript(text, [FRIES], after)),
}

/**
 * The aimed texts are merged over the shared ones by label, so a label used in both would drop the
 * shared text.
 */
export const measure = (): Figure[] => Object.entries(RULES).map(([name, rule]) => slowestText(name, rule, AIMED))
