import { aiAllowed, loadAiConsent } from '@/api/consent'
import { type AlarmPlan, peekAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
import { askedBehindAwake, morningOpening, morningReply } from '@/companion/alarms/morning'
import {
  hushTodayWake,
  loadWakeTone,
  markMorningAwake,
  morningAwakeToday,
  type WakeTone,
} from '@/companion/alarms/wakeTone'
import {
  cachedWeather,
  enableWeatherCare,
  fetchWeather,
  unknownCityLine,
  type WeatherCache,
  weatherElsewhere,
  weatherLine,
} from '@/companion/alarms/weather'
import { morningBody } from '@/companion/coach/morningEvening'
import { cityFrom } from '@/companion/language/noteTalk'
import { petText, setCity, whenLoaded } from '@/companion/mascot/activity'
import { noEgressPlan } from '@/companion/notes/localOnly'
import { phoneNoteOf } from '@/companion/notes/phoneNoteTalk'
import { mayBeCry } from '@/companion/turn/leftToModel'
import { safetyGateFor } from '@/companion/turn/localAnswers'
import { quietSessionOn } from '@/companion/turn/quietSession'
import type { TalkBarState } from '@/companion/turn/talkStates'
import type { Target } from '@/companion/turn/target'
import { createStore } from '@/lib/store'
import { auth, identityNow } from '@/services/account/auth'
import type { Someone } from '@/services/account/identity'
import { endWakeActivity } from '@/services/nativeBridge/nativeBridge'
import { createGreeting } from './greeting'
import { asOfToday } from './today'

interface MorningView {
  /** Empty until it is known how the user wanted to be woken. */
  hello: string
  weather: WeatherCache | null
  body: Awaited<ReturnType<typeof morningBody>> | null
  replyLine: string
  /** What came of the last city that was named, while none is known. */
  cityLine: string
}

/** What the greeting waits for: all that the phone knows by itself, and nothing from the network. */
const AWAITED = ['hello', 'body', 'weather'] as const

type Show = (part: Partial<MorningView>) => void

interface Surroundings {
  /** The id of the wake notification that was tapped; else empty. */
  notifId: string
  /** Nobody has opened the page: it only began anew. */
  silent?: boolean
  open(target: Target): void
}

export type Morning = ReturnType<typeof createMorning>

/** One visit to the morning screen. The screen draws it and tells it what the user does. */
export function createMorning({ notifId, silent = false, open }: Surroundings) {
  const view = createStore<MorningView>({ hello: '', weather: null, body: null, replyLine: '', cityLine: '' })
  const greeting = createGreeting()
  let awaited = [...AWAITED]
  let pref: WakeTone | null = null
  let alarm: AlarmPlan | null = null
  let gentle = false
  /** The user is up, may have said so earlier today, or is in no state for a greeting. */
  let stopped = silent
  let inFront = false
  let recording = false
  let cityNamed = ''

  function change(part: Partial<MorningView>) {
    view.update((now) => ({ ...now, ...part }))
    awaited = awaited.filter((name) => !(name in part))
    if (awaited.length > 0) return
    const { hello, weather, body } = view.getSnapshot()
    // Whoever set a wake call wants to hear it, quiet session or not.
    const keepsQuiet = quietSessionOn() && !(alarm?.wakeOn && alarm.wakeId)
    const aloud = inFront && !recording && !stopped && !keepsQuiet
    greeting.offer({ hello, weather: weatherLine(weather), body: body?.line ?? '' }, { aloud, gentle })
  }

  async function loadCall() {
    // The greeting is spoken as soon as it is known, and what it may send depends on the consent.
    await Promise.all([whenLoaded(), loadAiConsent()])
    pref = await loadWakeTone()
    alarm = await peekAlarm()
    const { hello, status } = morningOpening({ pref, alarm, notifId, fromNotif: notifId !== '' })
    const awake = await morningAwakeToday(alarm?.wakeId)
    gentle = pref?.tone === 'gentle' && status === 'normal'
    if (awake !== false) stopped = true
    change({ hello: petText(hello), ...(awake && { replyLine: petText('今天你已经说过起来了，我不再催。') }) })
  }

  /** Runs a load whose results count until the function that it gives is called. */
  function following(load: (show: Show) => Promise<void>) {
    let current = true
    void load((part) => current && change(part))
    return () => {
      current = false
    }
  }

  function fallSilent() {
    stopped = true
    greeting.hush()
  }

  /** For a text that ends on this screen; the face screen asks the gate itself. True when the gate has answered. */
  async function answeredBySafety(text: string): Promise<boolean> {
    const gate = await safetyGateFor({ user: auth.getSnapshot().user, identity: identityNow() })
    const verdict = gate('morning.text', text)
    if (!verdict) return false
    fallSilent()
    change({ replyLine: verdict.shown })
    return true
  }

  const sayToFace = (say: string) => open({ route: 'DoujuanFace', params: { say, at: Date.now() } })

  return {
    view,
    voice: greeting.voice,
    open,
    sayToFace,
    start: () => void loadCall(),

    followUser: (user: Someone) =>
      following(async (show) => {
        await whenLoaded()
        show({ body: await morningBody(user).catch(() => null) })
      }),

    followCity: (city: string) =>
      following(async (show) => {
        show({ weather: asOfToday(await cachedWeather()) })
        await loadAiConsent()
        // Someone who declined AI is not woken with that question every morning.
        const weather = aiAllowed() ? await fetchWeather(city) : null
        if (weather) show({ weather })
      }),

    async reply(text: string): Promise<void> {
      const answer = morningReply(text, { pref })
      if (answer?.stop) {
        fallSilent()
        void endWakeActivity()
        void hushTodayWake()
        void markMorningAwake(alarm?.wakeId)
      }
      if (!answer || mayBeCry(text)) return sayToFace(text.trim())
      if (await answeredBySafety(text)) return
      change({ replyLine: petText(answer.line) })
      if (!answer.stop) return
      const asked = askedBehindAwake(text)
      // Of 记一下密码4471，别上传 the last words must go with the others.
      const staysHere = phoneNoteOf(text) ?? (asked && noEgressPlan(text))
      if (asked || staysHere) sayToFace(staysHere ? text.trim() : asked)
    },

    async nameCity(text: string): Promise<void> {
      // The safety gate comes first, because any few characters pass for a city.
      if (await answeredBySafety(text)) return
      if (mayBeCry(text)) return sayToFace(text.trim())
      const city = cityFrom(text)
      if (!city) return
      cityNamed = city
      change({ cityLine: `我去看看${city}的天。` })
      const isPlace = await weatherElsewhere(city).then(Boolean, () => true)
      // Another one has been named meanwhile.
      if (cityNamed !== city) return
      if (!isPlace) return change({ cityLine: unknownCityLine(city) })
      setCity(city)
      void enableWeatherCare()
    },

    onTalkBar(now: TalkBarState) {
      recording = now === 'rec'
    },

    /** The screen is on top. Gives the function for when it no longer is. */
    focus(): () => void {
      inFront = true
      return () => {
        inFront = false
        greeting.hush()
      }
    },
  }
}
