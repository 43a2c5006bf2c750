import { getActivity, getActivityPref, markSeen, petText, whenLoaded } from '@/companion/mascot/activity'
import { allows, greetOnReturn, type TimeMood } from '@/companion/mascot/mascotRules'
import { awardXp } from '@/companion/skills/skillsStore'
import { moodAt, todaysWeather } from '@/companion/turn/mood'
import { dayOf } from '@/lib/clock'
import { succeeds } from '@/lib/succeeds'
import { createTimers } from '@/lib/timers'
import type { Identity } from '@/services/account/identity'
import type { Line, Lines } from './lines'
import { CITY_ASKED_KEY, dailyBubbleKey, mark, notYet, readMark } from './marks'

// How the mascot receives someone who steps onto the stage: a face, and perhaps a line.

const CITY_QUESTION = '主人在哪个城市？告诉我，早上帮你看天气。'

const LINE_MS = 6000
const SAD_MS = 3500
const HAPPY_MS = 1500
const MOOD_REFRESH_MS = 60_000

interface Opening {
  text: string
  ms: number
  /** Call this when the line is said, so that it is not said again. */
  said?: () => void
}

async function openingOf(mood: TimeMood, gap: number, now: Date, meeting: boolean): Promise<Opening | null> {
  const own = { text: mood.bubble, ms: mood.bubbleMs }
  if (mood.bubble && !mood.once) return own
  const [key, today] = [dailyBubbleKey(mood.key), dayOf(now.getTime())]
  if (mood.bubble && (await readMark(key)) !== today) return { ...own, said: () => mark(key, today) }

  const level = getActivity()
  const onReturn = greetOnReturn(gap, level, now.getHours())
  if (onReturn) return { text: onReturn, ms: LINE_MS }

  // It is asked only once, so not while the first meeting's line would hide it.
  const asks = !meeting && allows(level, 'bubble') && !getActivityPref().city && (await notYet(CITY_ASKED_KEY))
  return asks ? { text: CITY_QUESTION, ms: LINE_MS, said: () => mark(CITY_ASKED_KEY) } : null
}

/** Begins once `prepared` has settled. Gives the function that ends it, with its line and its face. */
export function welcome(lines: Lines, prepared: Promise<unknown>, identity: () => Identity): () => void {
  const timers = createTimers()
  let over = false
  let line: Line | null = null

  function followClock() {
    timers.after(MOOD_REFRESH_MS, () => {
      lines.change({ mood: moodAt(new Date()).state })
      followClock()
    })
  }

  function makeFace(mood: TimeMood, now: Date) {
    lines.change({ mood: mood.state })
    if (mood.key === 'missed') {
      lines.change({ face: 'sad' })
      timers.after(SAD_MS, () => lines.change({ face: mood.then, mood: moodAt(now).state }))
    } else if (mood.state !== 'sleepy') {
      lines.change({ face: 'happy' })
      timers.after(HAPPY_MS, () => lines.change({ face: null }))
    }
  }

  async function begin() {
    const now = new Date()
    const [weather] = await Promise.all([todaysWeather(now), whenLoaded(), prepared])
    if (over) return
    const gapMs = markSeen()
    void succeeds(awardXp('open_app', identity()))
    const mood = moodAt(now, { gapMs, weather })
    makeFace(mood, now)
    followClock()

    const opening = await openingOf(mood, gapMs, now, lines.facts().meeting)
    if (over || !opening || lines.facts().line?.safety) return
    opening.said?.()
    const shown = lines.put({ text: petText(opening.text), ms: opening.ms })
    line = shown
    timers.after(opening.ms, () => lines.expire(shown))
  }

  void begin()
  return () => {
    over = true
    timers.clear()
    lines.withdraw(line)
    lines.change({ face: null })
  }
}
