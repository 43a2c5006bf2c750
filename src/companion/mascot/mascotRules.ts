/*
 * Turns plain values such as state, hour, gap and activity level into faces, moods, times and
 * lines, and keeps no state between calls. effectiveActivity reduces a stored preference to one
 * level, the kind of value the later rules take. allows and nextNudgeAt look the level up in
 * ACTIVITY and treat an unknown one as gentle, whereas timeMood, greetOnReturn and weatherAllowed
 * compare the text directly. An empty text or null means that nothing is to be said or planned.
 */
import { doujuanFlags } from '@/constants/flags'
import { fixedLine } from '@/lib/fixedLine'

// The fixed rules of the little camel: faces, signs of life, how much it may speak up, and what it says
// by the hour. Everything is pure; the time and the random source are handed in.

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

export const STATES = [
  'idle',
  'listening',
  'thinking',
  'talking',
  'happy',
  'writing',
  'sleepy',
  'shy',
  'energetic',
  'sad',
] as const
export type MascotState = (typeof STATES)[number]

export type FaceFrame =
  'idle' | 'blink' | 'listen' | 'think' | 'talk_open' | 'talk_half' | 'talk_closed' | 'happy' | 'shy' | 'ouch'

/**
 * The Record type demands a face for each state, so a new entry in STATES must be given one here.
 * States may share a face, as thinking and writing do.
 */
export const BASE_FACE: Readonly<Record<MascotState, FaceFrame>> = {
  idle: 'idle',
  listening: 'listen',
  thinking: 'think',
  talking: 'talk_half',
  happy: 'happy',
  writing: 'think',
  sleepy: 'shy',
  shy: 'shy',
  energetic: 'idle',
  sad: 'ouch',
}

export const MOUTH_SEQ = ['talk_open', 'talk_half', 'talk_closed', 'talk_half'] as const satisfies FaceFrame[]
export const MOUTH_MS = 130

/**
 * Searches the list instead of indexing an object, so an inherited name such as 'constructor' is
 * not found and becomes idle.
 */
const stateOf = (state: string): MascotState => STATES.find((one) => one === state) ?? 'idle'

/**
 * faceFor asks this too, so a blinking flag has no effect in the other states.
 */
export const canBlink = (state: string) => state === 'idle' || state === 'listening' || state === 'energetic'
export const canLook = (state: string) => state === 'idle' || state === 'energetic'

export function faceFor(state: string, { tick = 0, blinking = false } = {}): FaceFrame {
  const known = stateOf(state)
  if (known === 'talking') {
    const steps = MOUTH_SEQ.length
    // In JavaScript -1 % 4 is -1; adding 4 and taking the remainder again gives 3, so a negative
    // tick still finds a step.
    return MOUTH_SEQ[((tick % steps) + steps) % steps] ?? 'talk_half'
  }
  return blinking && canBlink(known) ? 'blink' : BASE_FACE[known]
}

type Random = () => number

/**
 * Gives 2600 to 6000 ms, as random() lies from 0 up to but not including 1.
 */
export const nextBlinkDelay = (random: Random = Math.random) => Math.round(2600 + random() * 3400)
export const isDoubleBlink = (random: Random = Math.random) => random() < 0.18
export const nextLookDelay = (random: Random = Math.random) => Math.round(8000 + random() * 8000)
export const lookSide = (random: Random = Math.random) => (random() < 0.5 ? -1 : 1)
export const breathing = (reduceMotion = false) =>
  reduceMotion ? { scale: 1.006, ms: 3200 } : { scale: 1.022, ms: 1900 }

// How much it may speak up.

export type ActivityLevel = 'quiet' | 'gentle' | 'lively'

export interface ActivityInfo {
  label: string
  desc: string
  /** Usual time between unprompted remarks on the face screen; 0: none. */
  idleTalkMs: number
  /** Above 0: unprompted bubbles may show. */
  bubbleMs: number
  /** Delay of the stories nudge; 0: no nudges. */
  notifyHours: number
}

/**
 * bubbleMs is 6 hours for gentle and 40 minutes for lively, but allows only asks whether it is
 * above 0. The zeros of quiet are what switch it off there and in nextNudgeAt.
 */
export const ACTIVITY: Readonly<Record<ActivityLevel, Readonly<ActivityInfo>>> = Object.freeze({
  quiet: {
    label: '安静',
    desc: '主人叫它才出声；只按主人定好的叫醒和提醒办事',
    idleTalkMs: 0,
    bubbleMs: 0,
    notifyHours: 0,
  },
  gentle: {
    label: '乖巧',
    desc: '偶尔蹭过来说一句，一天最多叫主人一次',
    idleTalkMs: 45_000,
    bubbleMs: 21_600_000,
    notifyHours: 24,
  },
  lively: {
    label: '活泼',
    desc: '黏人，爱跟主人说话，有新故事就叫主人',
    idleTalkMs: 18_000,
    bubbleMs: 2_400_000,
    notifyHours: 8,
  },
})
export const ACTIVITY_DEFAULT: ActivityLevel = 'gentle'

/**
 * Accepts own keys only: 'toString' is inherited by plain objects and must not pass as a level.
 */
export const isActivityLevel = (level: unknown): level is ActivityLevel =>
  typeof level === 'string' && Object.hasOwn(ACTIVITY, level)

const levelOf = (level: unknown): ActivityLevel => (isActivityLevel(level) ? level : ACTIVITY_DEFAULT)

/**
 * quietUntil is in epoch milliseconds and may be a numeric string. One that can't be read becomes
 * NaN, the comparison fails, and the stored level applies.
 */
export const effectiveActivity = (pref: { level?: unknown; quietUntil?: unknown }, now = Date.now()): ActivityLevel =>
  pref.quietUntil && Number(pref.quietUntil) > now ? 'quiet' : levelOf(pref.level)

/**
 * Anything but these three, such as 'alarm', is allowed at each level, quiet included.
 */
export function allows(level: string, what: string): boolean {
  const row = ACTIVITY[levelOf(level)]
  if (what === 'talk') return row.idleTalkMs > 0
  if (what === 'bubble') return row.bubbleMs > 0
  if (what === 'notify') return row.notifyHours > 0
  return true
}

export const quietUntil = (now = Date.now()) => now + DAY

// What it answers to a wish for quiet, and to the end of it.

export const QUIET_REPLY = '好吧，我先安静一会儿。主人想我了就叫我。'
export const DND_REPLY = '好，这段时间我不来找你，不冒泡、不催、不排睡前提醒。想我了说一句「我回来了」，我马上就在。'
export const RESUME_REPLY = '主人回来啦！我一直在这儿等你。想聊什么都行。'

export const DND_DAYS = 7

// What it says and does by the hour.

export interface TimeMood {
  state: MascotState
  /** Only for "missed": the state after the greeting. */
  then?: MascotState
  nightcap: boolean
  bubble: string
  /**
   * Keeps its value when quiet empties the bubble, so test the text and not this number.
   */
  bubbleMs: number
  key: 'missed' | 'night' | 'morning' | 'lunch' | 'day'
  /** The caller shows this bubble only once. */
  once: boolean
}

export function timeMood(at: {
  hour: number
  minute?: number
  gapMs?: number
  level?: string
  weather?: string
}): TimeMood {
  const { hour, minute = 0, gapMs = 0, level = ACTIVITY_DEFAULT, weather = '' } = at
  // Joined by "or" because the span crosses midnight: 23:00 to 6:59.
  const night = hour >= 23 || hour < 7
  const unlessQuiet = (text: string) => (level === 'quiet' ? '' : text)
  const mood = { nightcap: false, bubble: '', bubbleMs: 0, once: false }

  // An endless gap is a first visit: nobody was missed.
  if (Number.isFinite(gapMs) && gapMs >= 3 * DAY) {
    // Tested before the night, so a return at 23:00 after 72 hours is greeted happily first and
    // then goes to sleepy.
    const bubble = unlessQuiet('主人回来啦！想你了。')
    const then = night ? 'sleepy' : 'happy'
    return { ...mood, key: 'missed', state: 'happy', then, nightcap: night, bubble, bubbleMs: 4000 }
  }
  if (night) return { ...mood, key: 'night', state: 'sleepy', nightcap: true }
  if (hour === 7 || hour === 8) {
    return { ...mood, key: 'morning', state: 'energetic', bubble: unlessQuiet(weather), bubbleMs: 6000 }
  }
  const minuteOfDay = hour * 60 + minute
  // 690 is 11:30 and 750 is 12:30; the end is excluded, so 12:29 is the last minute of lunch.
  if (minuteOfDay >= 690 && minuteOfDay < 750) {
    return {
      ...mood,
      key: 'lunch',
      state: 'idle',
      bubble: unlessQuiet(fixedLine('饿了吗？老样子？')),
      bubbleMs: 3000,
      once: true,
    }
  }
  return { ...mood, key: 'day', state: 'idle' }
}

/**
 * The order decides: a first visit is greeted even when quiet, and the night lines come before the
 * daytime ones, however long the gap.
 */
export function greetOnReturn(gap: number, level: string, hour = new Date().getHours()): string {
  if (!Number.isFinite(gap)) return '主人好！我是豆卷，以后就住在你手机里啦。'
  if (level === 'quiet') return ''
  // Night begins at 22:00 here, an hour earlier than in timeMood. A gap of exactly 6 hours stays
  // silent.
  if (hour >= 22 || hour < 7) return gap > 6 * HOUR ? '主人……这么晚还没睡？我陪你一会儿。' : ''
  if (gap >= DAY) return '主人你可回来了！一天没见，豆卷有点想你。'
  return gap >= 6 * HOUR && level === 'lively' ? '主人回来啦！' : ''
}

/** When the stories nudge may come: never between 22:00 and 9:00. */
export function nextNudgeAt(level: string, now = new Date()): Date | null {
  const { notifyHours } = ACTIVITY[levelOf(level)]
  if (notifyHours === 0) return null
  const at = new Date(now.getTime() + notifyHours * HOUR)
  const hour = at.getHours()
  // Both tests use the hour read before the date moves. 23:30 goes to the next day and then to
  // 9:00; 4:00 stays on its day and only the time changes.
  if (hour >= 22) at.setDate(at.getDate() + 1)
  if (hour >= 22 || hour < 9) at.setHours(9, 0, 0, 0)
  return at
}

export function storiesNudgeText(count: unknown): string {
  // '2.9' gives 2. 'many' gives NaN, which fails the comparison below and leads to the general
  // line.
  const stories = Math.floor(Number(count))
  return stories >= 1 && Number.isFinite(stories)
    ? `主人，豆卷听到了${stories}个新故事，要来听听吗？`
    : '主人，一天没见了，豆卷有点想你。今天有什么想说给我听的吗？'
}

export function nextWeatherAt(
  now = new Date(),
  anchor?: { hour?: number; minute?: number } | null,
): { at: Date; day: 'today' | 'tomorrow' } {
  const { hour, minute } = anchor ?? {}
  // An anchor counts only when both parts are numbers; an hour alone falls back to 7:30.
  const set = Number.isFinite(hour) && Number.isFinite(minute)
  // A copy, because setHours would change the caller's date and spoil the comparison with now.
  const at = new Date(now)
  at.setHours(set ? Number(hour) : 7, set ? Number(minute) : 30, 0, 0)
  // A time equal to now has already come, so it moves to tomorrow.
  if (at > now) return { at, day: 'today' }
  at.setDate(at.getDate() + 1)
  return { at, day: 'tomorrow' }
}

/**
 * null or undefined means no choice was made: that is enough except in quiet, which needs an
 * explicit true.
 */
export function weatherAllowed(level: string, weatherOn: boolean | null | undefined, city: string): boolean {
  if (!city || weatherOn === false) return false
  return level !== 'quiet' || weatherOn === true
}

/**
 * Drops bracketed parts, full-width or plain, then everything from the first middle dot:
 * '手把肉（大份）·招牌' becomes '手把肉'.
 */
const dishWord = (name: string) =>
  name
    .replace(/[（(][^）)]*[）)]/g, '')
    .replace(/·.*$/s, '')
    .trim()

export function basketAsk(lines: readonly { name: string; qty: number }[]): string {
  const kept = lines.filter((line) => line.qty > 0)
  const [first] = kept
  if (!first) return ''
  if (kept.length === 1) return `我看你选了${first.qty}个${dishWord(first.name)}，要买单了吗？`
  // Adds up quantities, not lines: 2 of one dish and 1 of another make 3.
  const total = kept.reduce((sum, line) => sum + line.qty, 0)
  return `我看你选了${dishWord(first.name)}等${total}样，要买单了吗？`
}

// How it addresses the user.

export const DEFAULT_CALL: string = doujuanFlags.CALL_USER || '主人'

/** The form of address as it may be used, or the empty text when it is refused. */
export function cleanCall(text: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is removed
  const call = text.replace(/[\s\u0000-\u001f]/g, '')
  // Spreading counts an emoji like 🐫 once, where length would say 2. Spaces are gone by now, so
  // '12 34' is refused as four digits in a row.
  const refused = [...call].length > 6 || /\d{4}/.test(call) || /[<>{}[\]\\/#$%^&*=+|~@`]/.test(call)
  return refused ? '' : call
}
