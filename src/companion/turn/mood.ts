import { cachedWeather } from '@/companion/alarms/weather'
import { getActivity } from '@/companion/mascot/activity'
import { type TimeMood, timeMood } from '@/companion/mascot/mascotRules'
import { dayOf } from '@/lib/clock'

// The mood in which the mascot meets someone, on whichever screen.

export const moodAt = (now: Date, more: { gapMs?: number; weather?: string } = {}): TimeMood =>
  timeMood({ hour: now.getHours(), minute: now.getMinutes(), level: getActivity(), ...more })

/** Empty unless it was fetched today. */
export async function todaysWeather(now: Date): Promise<string> {
  const weather = await cachedWeather()
  return weather && dayOf(weather.at) === dayOf(now.getTime()) ? (weather.today?.main ?? '') : ''
}
