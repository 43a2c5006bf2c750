import { daysBetween } from '@/lib/clock'
import type { TimePhrase } from './findTimeWords'
import { hourOfDay } from './hourOfDay'
import { timePhrasesOf } from './joinTimeWords'

// The time by which people speak of something that is already noted: 明天开会, 今晚吃药那条.

/** What isn't said may be anything: 今晚 is any hour of the evening. */
function mayMean({ days, period = '', clock }: TimePhrase, at: Date, now: Date): boolean {
  const hour = at.getHours()
  // 今晚一点 is tomorrow by the calendar.
  const daysOn = /晚|夜/.test(period) && hour < 6 ? 1 : 0
  return (
    (days == null || daysBetween(now, at) === days + daysOn) &&
    (!period || hourOfDay(hour % 12 || 12, period) === hour) &&
    (!clock || ((clock.hour - hour) % 12 === 0 && clock.minute === at.getMinutes()))
  )
}

/** `rest` is the text without its times; `mayBe` tells whether they may speak of a moment. */
export function namedTime(text: string, now = new Date()): { rest: string; mayBe: (at: Date) => boolean } {
  const phrases = timePhrasesOf(text, now)
  const rest = phrases.reduceRight((rest, { start, end }) => rest.slice(0, start) + rest.slice(end), text)
  return { rest: rest.replace(/^的/, ''), mayBe: (at) => phrases.every((phrase) => mayMean(phrase, at, now)) }
}
