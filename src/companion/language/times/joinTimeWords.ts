import { type TimePhrase, timeWordsOf } from './findTimeWords'

// Puts the words for a time together: 明天下午三点 is one time, and so is 三点，不对，四点.

/** Joins 明天, 下午 and 三点 to one phrase; a clock ends it. */
function joined(a: TimePhrase, b: TimePhrase, between: string): TimePhrase | null {
  // Nobody knows the hour of 明天下班后.
  if (b.minutesLater === null && !between)
    return { ...(b.ahead ? { ...a, ahead: b.ahead } : b), start: a.start, end: b.end }
  const areParts = a.minutesLater === undefined && b.minutesLater === undefined
  if (!areParts || !/^[\s的，,]{0,3}$/.test(between) || a.clock !== undefined) return null
  if (a.period && (b.period || b.days !== undefined)) return null
  // 我妈生日五月二十号，明早七点叫我
  if (/[，,]/.test(between) && a.days !== undefined && b.days !== undefined) return null
  const days = b.days === undefined || a.days === b.days ? a.days : null
  return { ...a, ...b, days, period: b.period ?? a.period, start: a.start }
}

const EITHER = /^[\s，,]*(?:或者?|或是|还是|要么|要不|[和跟与、])$/
const UNTIL = /^[到至~—-]$/
const CORRECTION = /^[，,。\s]*(?:[啊哦噢呃]?不(?:对|是?(?=[，,\s]))|[说讲]?错了|算了|改[成到])[，,\s]*(?:应该)?是?$/

/** Joins two times that depend on each other: 三点或者四点, 三点到四点, 三点，不对，四点. */
function linked(a: TimePhrase, b: TimePhrase, between: string): TimePhrase | null {
  const hasTwoClocks = a.clock !== undefined && b.clock !== undefined
  const hasTwoDays = a.days !== undefined && b.days !== undefined
  const hasTwoPeriods = a.period && b.period && a.clock === undefined && b.clock === undefined
  if (between.length <= 12 && CORRECTION.test(between)) {
    const said = Object.fromEntries(Object.entries(b).filter(([, value]) => value !== undefined))
    return { ...a, ...said, start: a.start, isCorrected: true }
  }
  // 妹妹八点到，今晚六点提醒我 names no range.
  const isRange = UNTIL.test(between) && (b.days === undefined || a.days !== undefined)
  if (!(isRange || EITHER.test(between)) || !(hasTwoClocks || hasTwoDays || hasTwoPeriods)) return null
  if (isRange && !hasTwoDays) return { ...a, end: b.end }
  const days = hasTwoDays && a.days !== b.days ? null : a.days
  return { ...a, end: b.end, days, clock: hasTwoClocks || hasTwoPeriods ? null : a.clock }
}

function fold(phrases: TimePhrase[], text: string, unite: typeof joined): TimePhrase[] {
  const result: TimePhrase[] = []
  for (const phrase of phrases) {
    const last = result.at(-1)
    const united = last && unite(last, phrase, text.slice(last.end, phrase.start))
    if (united) result[result.length - 1] = united
    else result.push(phrase)
  }
  return result
}

export const timePhrasesOf = (text: string, now: Date): TimePhrase[] =>
  fold(fold(timeWordsOf(text, now), text, joined), text, linked)
