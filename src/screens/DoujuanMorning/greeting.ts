import { ttsUrl } from '@/api/addresses'
import { petText } from '@/companion/mascot/activity'
import { createStore } from '@/lib/store'
import { type SpokenLine, sayLine } from '@/services/speaking/sayLine'

const GENTLE_VOLUME = 0.55
const BEGIN_WITHIN_MS = 12_000
const TALKS_FOR_MS = 30_000
const NO_VOICE = '声音没出来，字在这儿。我陪你慢慢醒。'

interface Voice {
  mascot: 'happy' | 'talking' | 'idle'
  /** Shown when the greeting could not be heard. */
  caption: string
}

interface Lines {
  hello: string
  weather: string
  body: string
}

/** The hello has addressed the user already. */
const withoutAddress = (line: string) => line.replace(/^[^，]+，/, '')

/** The spoken good morning: once, and once more for weather that arrives after it. */
export function createGreeting() {
  const voice = createStore<Voice>({ mascot: 'happy', caption: '' })
  const change = (part: Partial<Voice>) => voice.update((now) => ({ ...now, ...part }))
  let greeted = false
  let toldWeather = false
  let spoken: SpokenLine | null = null
  /** The sound of the line is still on its way. */
  let unheard = false

  function hush() {
    const line = spoken
    spoken = null
    unheard = false
    line?.stop()
    change({ mascot: 'idle' })
  }

  function speak(text: string, gentle: boolean) {
    if (spoken) hush()
    let mouth: ReturnType<typeof setTimeout> | undefined
    const line = sayLine(text, {
      owner: 'morning',
      volume: gentle ? GENTLE_VOLUME : undefined,
      beginWithinMs: BEGIN_WITHIN_MS,
      onBegin() {
        unheard = false
        change({ mascot: 'talking', caption: '' })
        mouth = setTimeout(() => change({ mascot: 'idle' }), TALKS_FOR_MS)
      },
      // A line that the talk bar cuts off has not failed.
      onSilenced: hush,
    })
    spoken = line
    unheard = true
    void line.done.then((heard) => {
      clearTimeout(mouth)
      if (spoken !== line) return
      hush()
      if (!heard) change({ caption: petText(NO_VOICE) })
    })
  }

  /** Says what of these lines is news. What may not be said `aloud` now is not made up for later. */
  function offer({ hello, weather, body }: Lines, { aloud, gentle }: { aloud: boolean; gentle: boolean }) {
    if (greeted && (toldWeather || !weather)) return
    // Weather that overtakes the greeting's sound must not cost the greeting.
    const whole = !greeted || unheard
    greeted = true
    toldWeather = weather !== ''
    if (!aloud) return
    const news = whole ? hello + withoutAddress(weather) + body : weather
    // What tells of the user may not be sent without consent. The hello still wakes them.
    speak(whole && ttsUrl(news) === null ? hello : news, gentle)
  }

  return { voice, offer, hush }
}
