import { cityFrom, WEATHER_WORDS, weatherCityIn } from '@/companion/language/noteTalk'
import { type Asked, claim, exec, type Forecast, type Intent, say, when } from '../reply'

const WHEREABOUTS = /^我(现在|人)?(住在|在|住)|^我?搬到/

const dayLine = ({ text, phone }: Asked, { today, tomorrow }: Forecast) =>
  (/明[天早晚]/.test(text) ? tomorrow : today).pet.replace('主人', () => phone.call)

export const tellWeather: Intent = async (asked) => {
  const { text, phone } = asked
  if (/后天|下周/.test(text)) return say('weather', ['我只看得到今天和明天。'])
  const city = weatherCityIn(text) || phone.city
  if (!city) return say('weather', ['你在哪个城市？'], { asks: { about: 'city' } })
  const forecast = await asked.forecastOf(city)
  if (!forecast) return say('weather', [`${city}的天我看不着。`, '附近的大城市是哪个？'], { asks: { about: 'city' } })
  return say('weather', [`我瞅瞅${forecast.city}的天。`, dayLine(asked, forecast)], {
    actions: [exec(asked, 'get_weather', { city: forecast.city })],
  })
}

/** Only a city that has weather counts: 我在路上 names none. */
const settle: Intent = async (asked) => {
  const { text, question } = asked
  const city =
    (question?.about === 'city' || WHEREABOUTS.test(text)) &&
    cityFrom(text.replace(WHEREABOUTS, '').replace(/了[。！]?$/, ''))
  const forecast = city && (await asked.forecastOf(city))
  if (!forecast) return null
  return say('weather', [dayLine(asked, forecast), claim('set_city', '城市记下了。')], {
    actions: [exec(asked, 'set_city', { city: forecast.city })],
  })
}

export const WEATHER: Intent[] = [when(WEATHER_WORDS, tellWeather), when(/^看天$/, tellWeather), settle]
