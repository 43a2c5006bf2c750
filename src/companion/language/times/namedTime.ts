import { daysBetween } from '@/lib/clock'
import type { TimePhrase } from './findTimeWords'
import { timePhrasesOf } from './joinTimeWords'

// The time by which people speak of something that is already noted: 明天开会, 今晚吃药那条.

/** The hours that people call so; the evening reaches past midnight. */
const HOURS: [period: RegExp, from: number, to: number][] = [
  [/凌晨/, 0, 6],
  [/早|晨/, 4, 12],
  [/上午/, 6, 13],
  [/中午/, 11, 15],
  [/下午/, 12, 19],
  [/傍晚/, 16, 21],
  [/晚|夜/, 18, 29],
]

function isIn(period: string, hour: number): boolean {
  const [, from = 0, to = 24] = HOURS.find(([name]) => name.test(period)) ?? []
  return [hour, hour + 24].some((hour) => hour >= from && hour < to)
}

/** What isn't said may be anything: 今晚 is any hour of the evening. What nobody can tell, as 月底, fits nothing. */
function mayMean({ days, period = '', clock, minutesLater }: TimePhrase, at: Date, now: Date): boolean {
  const hour = at.getHours()
  // 今晚一点 is tomorrow by the calendar.
  const daysOn = /晚|夜/.test(period) && hour < 6 ? 1 : 0
  return (
    days !== null &&
    minutesLater !== null &&
    (days === undefined || daysBetween(now, at) === days + daysOn) &&
    isIn(period, hour) &&
    (!clock || ((clock.hour - hour) % 12 === 0 && clock.minute === at.getMinutes()))
  )
}

/**
 * `rest` is the text without its times; `mayBe` tells whether they may speak of a moment. `isOpen`: they leave the day
 * open, as 早上 does on its own, and 明天 between midnight and dawn.
 */
export function namedTime(text: string, now = new Date()) {
  const phrases = timePhrasesOf(text, now)
  const rest = phrases
    .reduceRight((rest, { start, end }) => rest.slice(0, start) + rest.slice(end), text)
    .replace(/^(?:的|[那这]个|剩下)+/, '')
  return {
    rest,
    isOpen: phrases.some(({ days, clock }) =>
      days === 1 ? now.getHours() < 4 : !rest && days === undefined && !clock,
    ),
    mayBe: (at: Date) => phrases.every((phrase) => mayMean(phrase, at, now)),
  }
}
