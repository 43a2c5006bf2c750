import { doujuanWeather, type Weather, type WeatherDay } from '@/api/companion'
import { aiAllowed, loadAiConsent } from '@/api/consent'
import { getActivity, getActivityPref, petText, whenLoaded } from '@/companion/mascot/activity'
import { nextWeatherAt, weatherAllowed } from '@/companion/mascot/mascotRules'
import { KIND_WEATHER } from '@/constants/notificationKinds'
import { fieldsOf, isFields, numberOf, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { askPermission } from '@/services/reminders/byKind'
import { readRecord, valueOr, writeRecord } from '@/services/storage/record'
import { type AlarmPlan, peekAlarm, verifyAlarmPlans } from './alarmPlan/alarmPlan'
import { nudgeOf } from './nudge'

// The last weather heard, and the notice that tells it just after the wake call. Nothing here rejects.

const CACHE_KEY = 'lanhe_doujuan_weather_cache_v1'
const TITLE = '豆卷替主人看了天气'

export type WeatherDayName = 'today' | 'tomorrow'

/** `at`: when it was fetched. */
export type WeatherCache = Weather & { at: number }

type WeatherCareResult =
  | { scheduled: true; at: Date; body: string }
  | { scheduled: false; reason: 'off' | 'no_permission' | 'no_weather' | 'no_line' | 'schedule_failed' }

let cache: WeatherCache | null = null

function forecastOf(value: unknown): WeatherDay | null {
  return isFields(value) ? { pet: textOf(value.pet), main: textOf(value.main), summary: textOf(value.summary) } : null
}

/** Reads the server's reply, or its stored copy; null for one that tells of no weather. */
function weatherOf(value: unknown): WeatherCache | null {
  const { ok, city, today, tomorrow, at } = fieldsOf(value)
  if (ok !== true) return null
  return { ok, city: textOf(city), today: forecastOf(today), tomorrow: forecastOf(tomorrow), at: numberOf(at) ?? 0 }
}

async function askServer(city: string): Promise<WeatherCache | null> {
  const reply = await doujuanWeather(city).catch(() => null)
  const weather = weatherOf({ ...reply, at: Date.now() })
  if (!weather) return null
  cache = weather
  await succeeds(writeRecord(CACHE_KEY, weather))
  return weather
}

/** The requests under way, by city. Each change of the wake call's time asks again: on a slow network that piles up. */
const asking = new Map<string, Promise<WeatherCache | null>>()

/** For weather that the user asked for: without consent to AI it raises that question and gives null. */
export async function fetchWeather(city: string | null | undefined): Promise<WeatherCache | null> {
  if (!city) return null
  const answer = asking.get(city) ?? askServer(city).finally(() => asking.delete(city))
  asking.set(city, answer)
  return answer
}

/** Not kept, as the morning tells of the user's own city. null: no such city is known. Rejects when nobody answers. */
export const weatherElsewhere = async (city: string): Promise<WeatherCache | null> =>
  weatherOf({ ...(await doujuanWeather(city)), at: Date.now() })

export const unknownCityLine = (city: string) => `没找到${city}的天气。再说一遍，或者说个附近的大城市。`

export async function cachedWeather(): Promise<WeatherCache | null> {
  if (cache) return cache
  const stored = await readRecord(CACHE_KEY, weatherOf)
  cache ??= valueOr(stored, null)
  return cache
}

/** "" when nothing is known of that day. */
export function weatherLine(weather: Weather | null | undefined, day: WeatherDayName = 'today'): string {
  const { pet, main }: WeatherDay = weather?.[day] ?? {}
  return petText(pet || (main && `主人，${main}`))
}

const DAY_BEFORE: Record<string, string> = { 后天: '明天', 明: '今', 今: '昨' }

/** A forecast for tomorrow is read in the morning, when that day has begun. */
const readNextDay = (line: string) => line.replace(/后天|[明今](?=[天早晚日])/g, (day) => DAY_BEFORE[day]!)

export const weatherNotice = nudgeOf(KIND_WEATHER)

/** The city whose weather is wanted; "" while none is. */
function cityCaredFor(): string {
  const { weatherOn, city } = getActivityPref()
  return weatherAllowed(getActivity(), weatherOn, city) ? city : ''
}

/** When the next notice is due, and the day whose weather it tells. */
function nextNotice({ wakeOn, wakeHour, wakeMinute }: AlarmPlan) {
  const anchor = wakeOn ? { hour: wakeHour, minute: Math.min(wakeMinute + 1, 59) } : null
  return nextWeatherAt(new Date(), anchor)
}

/** Cancels a notice that belonged to a cancelled or moved wake call: it would come at the old time. */
async function dropOutdated() {
  const { known, stored } = await verifyAlarmPlans()
  if (known) await weatherNotice.keepOnlyAt(nextNotice(stored).at)
}

async function placeNotice({ asked }: { asked: boolean }): Promise<WeatherCareResult> {
  await Promise.all([whenLoaded(), loadAiConsent()])
  const city = cityCaredFor()
  if (!city) {
    await weatherNotice.cancel()
    return { scheduled: false, reason: 'off' }
  }
  await dropOutdated()
  if (!(await weatherNotice.ready())) return { scheduled: false, reason: 'no_permission' }
  // Someone who declined AI must not be asked again at every start.
  const weather = asked || aiAllowed() ? await fetchWeather(city) : null
  if (!weather) return { scheduled: false, reason: 'no_weather' }

  const plan = await peekAlarm()
  // The user may have named another city, or asked for quiet, while the server was asked.
  if (cityCaredFor() !== city) return placeNotice({ asked })
  const { at, day } = nextNotice(plan)
  const line = weatherLine(weather, day)
  const body = day === 'tomorrow' ? readNextDay(line) : line
  if (!body) return { scheduled: false, reason: 'no_line' }
  const placed = await weatherNotice.place({ title: TITLE, body }, at)
  return placed ? { scheduled: true, at, body } : { scheduled: false, reason: 'schedule_failed' }
}

/**
 * Places the one notice anew, without a question to the user. The app calls it after every change of the alarms.
 * When there is no news, an earlier one stays if it still follows the wake call.
 */
export const refreshWeatherCare = (): Promise<WeatherCareResult> => placeNotice({ asked: false })

/** After the user has named a city or asked for weather care. */
export async function enableWeatherCare(): Promise<WeatherCareResult> {
  await succeeds(askPermission())
  return placeNotice({ asked: true })
}
