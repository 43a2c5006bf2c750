import type { DineMode } from '@/constants/dineMode'
import type { Cart } from '../ordering/carts'
import type { Persona } from '../tuning/tuning'
import type { Member, World } from '../world'
import type { Phone } from './context'

// What an intent is given, and the pieces that its answer is made of.

export interface Line {
  text: string
  /** Bridges a wait. */
  filler?: boolean
  /** About something that the phone has yet to do. */
  pending?: boolean
  tools?: string[]
}

export interface Action {
  protocol: 'lanhe.actions.v1'
  action_id: string
  type: string
  payload: object
}

/** What the companion asked or set last; only the very next sentence can answer or correct it. */
export type Question =
  | { about: 'city' }
  /** `mayEnd`: the alarm that a mere 不用了 switches off. Behind 想几点起？ it ends none. */
  | { about: 'wake'; mayEnd?: 'wake' | 'bed' }
  | { about: 'meal'; said: string }
  /** 要来一份吗？ of these dishes. */
  | { about: 'offer'; ids: string[] }
  /** 店里吃还是外卖？ `said` asks for the dishes that no parcel takes. */
  | { about: 'way'; said: string }
  /** These dishes have just come into the basket. */
  | { about: 'dishes'; ids: string[] }
  /** Which of these booked meals is to be cancelled. */
  | { about: 'booking'; ids: string[] }
  /** `was`: the wake call's time before. */
  | { about: 'alarm'; said: string; was: string }
  | { about: 'note'; said: string; title: string }
  /** Which day 明天 is, just past midnight. */
  | { about: 'day'; said: string }
  | { about: 'age'; goal: string }
  | { about: 'weight' }
  /** 愿意让我看吗？ */
  | { about: 'consent' }

export interface Answer {
  /** The road that the answer took; its presence tells the app the server's generation. */
  path: string
  lines: Line[]
  asks?: Question
  /** Ids of the dishes that it is about, where these are not the ones that it shows. */
  spokenOf?: string[]
  actions?: Action[]
  nav?: string | { route: string; params: object }
  fulfillment_mode?: DineMode
  order?: object
  react?: string
}

export interface Forecast {
  city: string
  today: { pet: string }
  tomorrow: { pet: string }
}

/** Who asked what, with which basket, from which phone. */
export interface Asked {
  world: World
  cart: Cart
  text: string
  /** The sentence came as a recording, as it does in a call. */
  spoken: boolean
  member: Member | null
  phone: Phone
  /** Nothing is ordered now, and pages are only offered: whoever may need help reads first whom to call. */
  mayBeInDanger?: boolean
  /** What the member has taught their own companion; a guest's has learnt nothing. */
  habits: Persona
  question?: Question
  /** How many sentences came before it. */
  turn: number
  /** Ids of the dishes that were changed, asked about or shown last. */
  spokenOf: string[]
  /** Null for a city that the weather does not know. */
  forecastOf(city: string): Promise<Forecast | null>
}

/** An intent that gives no answer leaves the sentence to the next one. */
export type Intent = (asked: Asked) => Heard | Promise<Heard>
type Heard = Answer | null | undefined | false

export async function firstOf(intents: Intent[], asked: Asked): Promise<Answer | null> {
  for (const intent of intents) {
    const found = await intent(asked)
    if (found) return found
  }
  return null
}

export const when =
  (words: RegExp, intent: Intent): Intent =>
  (asked) =>
    words.test(asked.text) && intent(asked)

export const say = (path: string, texts: (string | Line | false)[], more: Partial<Answer> = {}): Answer => ({
  path,
  lines: texts.flatMap((text) => (text ? [typeof text === 'string' ? { text } : text] : [])),
  ...more,
})

/** Two answers in one breath. */
export const joined = (first: Answer, second: Answer | null): Answer => ({
  ...first,
  ...second,
  lines: [...first.lines, ...(second?.lines ?? [])],
  actions: [...(first.actions ?? []), ...(second?.actions ?? [])],
})

/** A line that whoever asked for short answers does without. */
export const aside = ({ phone }: Asked, text: string) => !phone.brief && text

export const action = ({ world }: Asked, type: string, payload: object): Action => ({
  protocol: 'lanhe.actions.v1',
  action_id: world.newId('act-'),
  type,
  payload,
})

export const EXEC = 'companion.exec'

/** Tells the phone to run a tool. `args` stands for a model's wish, `result` for what came of it: here both are one. */
export const exec = (asked: Asked, tool: string, fields: object = {}): Action =>
  action(asked, EXEC, { tool, args: fields, result: fields })

/**
 * The phone shows this line only once the tool has done its work. It finds the tool by the line's words: so name
 * what was done (闹钟), and never quote the user, whose words may point to another tool.
 */
export const claim = (tool: string, text: string): Line => ({ text, pending: true, tools: [tool] })

export const signInFirst = (asked: Asked, line: string, reason?: string): Answer =>
  say('sign-in', [line], { actions: [action(asked, 'auth.required', { reason })] })
