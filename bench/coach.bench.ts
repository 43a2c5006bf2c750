/*
 * Times the coach's text rules on long texts built to make matching slow. Every rule gets the
 * shared hostile texts as well as the ones here, and its figure is the time of its slowest text,
 * named in the label.
 */
import { consentIn } from '@/companion/coach/consentTalk'
import { parseMealText } from '@/companion/coach/rules/foods'
import { voiceSafe } from '@/companion/coach/rules/lines'
import { goalRefusal } from '@/companion/coach/rules/refusal'
import { resumedByOwnerLocal, routeBody } from '@/companion/coach/rules/routeBody'
import { parseWeight } from '@/companion/language/spokenWeight/spokenWeight'
import type { Figure } from './figure'
import { filled, slowestText } from './hostileTexts'

/**
 * Each text is cut to 10,000 units including its head and tail. One aimed at a single rule is
 * still tried on all the others.
 */
const AIMED_AT_THE_COACH = {
  'blanks after a number': filled(' ', '体重一百三十', '好'),
  'blanks after an age': filled(' ', '25', '好好好好'),
  'blanks after a change': filled(' ', '瘦了', '好'),
  'digits after a change': filled('1', '轻了', '好'),
  'numbers in one clause': filled('1 ', '目标', '斤'),
  'weights that don’t count': filled('我老公以前130斤'),
  'small words before a weight': filled('今天大概是', '', '130斤'),
  'numbers in short clauses': filled('1，'),
  'meals': filled('我吃了一碗半'),
  'meals not eaten': filled('没吃饱'),
  'quoted resuming': filled('“', '恢复陪练'),
  'refusals to share': filled('体重别发给'),
}

/**
 * A body mass index of 45 / 1.7² = 15.6, given with every text to the refusal rule.
 */
const THIN = { profile: { heightCm: 170, paused: true }, kg: 45 }

/**
 * The same rule appears once for each question that may have been asked before, as the second
 * argument can lead it down other paths.
 */
const RULES: Record<string, (text: string) => unknown> = {
  'routeBody': (text) => routeBody(text),
  'routeBody, height asked': (text) => routeBody(text, 'height'),
  'routeBody, age asked': (text) => routeBody(text, 'age'),
  parseWeight,
  parseMealText,
  consentIn,
  resumedByOwnerLocal,
  voiceSafe,
  'goalRefusal': (text) => goalRefusal({ ...THIN, text }),
}

export const measure = (): Figure[] =>
  Object.entries(RULES).map(([name, rule]) => slowestText(name, rule, AIMED_AT_THE_COACH))
