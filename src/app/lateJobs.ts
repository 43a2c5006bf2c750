import { cachedWeather, weatherLine } from '@/companion/alarms/weather'
import { peekButler } from '@/companion/butler/butlerBook'
import type { Identity } from '@/services/account/identity'
import type { Note } from '@/services/nativeBridge/nativeBridge'

// What the app does by itself once the first screen has drawn. It is reached only through `runLate`, so that the first
// screen waits for none of it.

export { probeServerCaps } from '@/companion/actions/serverCaps'
export { dropLeftovers, onAlarmChanged, peekAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
export { refreshBigNews } from '@/companion/alarms/bigNews'
export { refreshWeatherCare } from '@/companion/alarms/weather'
export { subscribeButler } from '@/companion/butler/butlerBook'
export { forgetOpts } from '@/services/ordering/dishes'
export { handRemindersTo } from '@/services/reminders/handOver'
export { forgetDraftsOf, startOutbox } from '@/services/writing/outbox/outbox'

export const todaysWeather = async (): Promise<string> => weatherLine(await cachedWeather())

export const notesOf = async (identity: Identity): Promise<Note[]> =>
  (await peekButler(identity)).notes.map(({ title, done, at }) => ({ title, done, at: at ? Date.parse(at) : null }))
