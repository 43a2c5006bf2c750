import { daysBetween } from '@/lib/clock'
import { type TimePhrase, withoutSpans } from './findTimeWords'
import { isIn, isNight } from './hourOfDay'
import { timePhrasesOf } from './joinTimeWords'
import { mayBeToday } from './moment'

// The time by which people speak of something that is already noted: 明天开会, 今晚吃药那条.

/** What isn't said may be anything: 今晚 is any hour of the evening. What nobody can tell, as 月底, fits nothing. */
function mayMean({ days, period = '', clock, minutesLater }: TimePhrase, at: Date, now: Date): boolean {
  const hour = at.getHours()
  // 今晚一点 is tomorrow by the calendar.
  const daysOn = isNight(period) && hour < 6 ? 1 : 0
  return (
    days !== null &&
    minutesLater !== null &&
    (days === undefined || daysBetween(now, at) === days + daysOn) &&
    isIn(period, hour) &&
    (!clock || ((clock.hour - hour) % 12 === 0 && clock.minute === at.getMinutes()))
  )
}

/** A bare hour is one of today. 早上 may be any day's; 这周 and 昨天 name none that the phone could tell. */
const namesDay = ({ clock, days = clock ? 0 : null }: TimePhrase) => days !== null && days >= 0

/**
 * `rest` is the text without its times; `mayBe` tells whether they may speak of a moment. `isOpen`: they leave the day
 * open, as 早上 does on its own, and 明天 between midnight and dawn.
 */
export function namedTime(text: string, now = new Date()) {
  const phrases = timePhrasesOf(text, now)
  const rest = withoutSpans(text, phrases).replace(/^(?:的|[那这]个|剩下)+/, '')
  return {
    rest,
    isOpen: phrases.some((time) => mayBeToday(time, now) || (!rest && !namesDay(time))),
    mayBe: (at: Date) => phrases.every((phrase) => mayMean(phrase, at, now)),
  }
}
