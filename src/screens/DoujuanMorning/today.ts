import type { WeatherCache } from '@/companion/alarms/weather'
import type { ButlerBook } from '@/companion/butler/butlerBook'
import { fmtWhen, nextOccurrence } from '@/companion/language/times/when'
import { daysBetween } from '@/lib/clock'

const DAYS_AHEAD = 7

/** The rows of today's open notes, and then of the people whose day is near. */
export function agendaOf({ notes, people }: ButlerBook, now = new Date()): { id: string; text: string }[] {
  const due = notes
    .filter(({ done, at }) => !done && at && daysBetween(now, new Date(at)) === 0)
    .map(({ id, at, title }) => ({ id, text: `· ${fmtWhen(at).slice(-5)} ${title}` }))
  const coming = people
    .map((person) => ({ ...person, inDays: nextOccurrence(person.month, person.day, now).inDays }))
    .filter(({ inDays }) => inDays <= DAYS_AHEAD)
    .sort((one, other) => one.inDays - other.inDays)
    .map(({ id, name, kind, inDays }) => ({ id, text: `· ${inDays ? `${inDays} 天后` : '今天'}是${name}的${kind}` }))
  return [...due, ...coming]
}

/**
 * What a stored record knows of today. It is mostly last evening's, whose "today" is over: its forecast for
 * tomorrow is the one that counts. An older record knows nothing.
 */
export function asOfToday(stored: WeatherCache | null, now = new Date()): WeatherCache | null {
  if (!stored?.city) return null
  const age = daysBetween(new Date(stored.at), now)
  if (age === 0) return stored
  if (age !== 1 || !stored.tomorrow) return null
  const pet = stored.tomorrow.pet?.replace(/明(?=[天早晚])/g, '今')
  return { ...stored, today: { ...stored.tomorrow, pet }, tomorrow: null }
}
