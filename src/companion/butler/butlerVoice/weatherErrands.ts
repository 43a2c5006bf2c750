import {
  enableWeatherCare,
  fetchWeather,
  unknownCityLine,
  type WeatherCache,
  type WeatherDayName,
  weatherElsewhere,
  weatherLine,
} from '@/companion/alarms/weather'
import { getActivityPref, setCity } from '@/companion/mascot/activity'
import { type Answer, troubled } from './answer'

/** The day whose weather was wanted when the butler had to ask for the city; shared by all screens. */
let wantedDay: WeatherDayName | null = null

const NOT_HEARD = '天气没拉下来，等会儿再问我。'

function report(weather: WeatherCache | null, city: string, day: WeatherDayName): Answer {
  const line = weatherLine(weather, day) || weatherLine(weather, 'today')
  if (!line) return troubled(NOT_HEARD)
  const withoutGreeting = line.slice(line.indexOf('，') + 1)
  return { line, weather: `${city} · ${day === 'tomorrow' ? '明天' : '今天'}：${withoutGreeting}`, weatherDay: day }
}

/** A place that has no weather was none: 牧场冷不冷 is of the user's own city. */
export async function tellWeather(day: WeatherDayName, place?: string): Promise<Answer> {
  const there = place && (await weatherElsewhere(place).catch(() => 'failed' as const))
  if (there) return there === 'failed' ? troubled(NOT_HEARD) : report(there, place, day)
  const { city } = getActivityPref()
  if (city) return report(await fetchWeather(city), city, day)
  wantedDay = day
  return { line: '你在哪个城市？说个城市名就行。', pending: 'city', mood: 'listening', wantDay: day }
}

/** Most towns' names end like this, and little else that is said behind 你在哪个城市？: 几点关门 and 来瓶汽水 are for the server. */
const LIKE_A_TOWN = /.[阳州京海安江山川城河林宁原南北东西春昌岛津庆封岭峰泉镇村旗乡湖溪]$/

/**
 * A name that has no weather is no city: 在干嘛呢, 晚安. Where nobody can tell, it counts if the butler `asked` for one; and
 * then 洛阳 gets an answer in any case.
 */
export async function takeCity(city: string, { asked }: { asked: boolean }): Promise<Answer | null> {
  const found = await weatherElsewhere(city).catch(() => undefined)
  if (found === null && asked && LIKE_A_TOWN.test(city)) return troubled(unknownCityLine(city), 'city')
  if (found === null || (!found && !asked)) return null
  setCity(city)
  void enableWeatherCare()
  const day = wantedDay ?? 'today'
  wantedDay = null
  return report(found ?? (await fetchWeather(city)), city, day)
}
