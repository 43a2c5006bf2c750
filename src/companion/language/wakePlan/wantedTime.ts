import { cnToNum } from '../numerals'
import type { ClockTime } from '../times/spokenTimes'
import { CLOCK_TIME } from '../times/timeClauses'
import { parseWake } from './wakePlan'

const NIGHT_WORDS = /晚上|夜里|今晚|明晚/
const AFTERNOON_WORDS = /下午|傍晚/
const AM_WORDS = /早上|早晨|上午|明早|凌晨/

/**
 * The time that the user wants for the bedtime reminder (`bed`) or the wake alarm, to compare it with the one that was
 * ordered. What the words leave open stays open: 七点 agrees with both 07:00 and 19:00. null also for words that these
 * rules can't account for: the server may have understood them.
 */
export function wantedTime(text: string, bed: boolean): ClockTime | null {
  const plan = parseWake(text)
  if (!plan || plan.off) return null
  const { hour, minute } = (bed ? plan.bed : plan) ?? plan
  if (hour === null || minute === null) return null

  const night = NIGHT_WORDS.test(text) && (hour >= 18 || hour < 6)
  const pm = night || (hour >= 12 && AFTERNOON_WORDS.test(text))
  const inFull = [...text.matchAll(CLOCK_TIME)].some(([, said]) => cnToNum(said) === hour)
  const h = pm ? (hour % 12) + 12 : inFull ? hour : hour % 12
  return { h, mi: minute, pm, am: hour < 12 && AM_WORDS.test(text), night }
}
