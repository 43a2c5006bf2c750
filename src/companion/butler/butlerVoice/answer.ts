import type { WeatherDayName } from '@/companion/alarms/weather'
import type { ButlerPending } from '../routeButler'

export type ButlerMood = 'happy' | 'thinking' | 'listening' | 'shy' | 'talking'

/** What one errand has to say, still with the default form of address. */
export interface Answer {
  line: string
  pending?: ButlerPending
  mood?: ButlerMood
  /** For the weather strip: "<city> · <day>：<text>". */
  weather?: string
  weatherDay?: WeatherDayName
  /** The day whose weather is wanted, while the city is asked for. */
  wantDay?: WeatherDayName
}

/** For whatever did not go as asked. */
export const troubled = (line: string, pending: ButlerPending = null): Answer => ({ line, pending, mood: 'thinking' })
