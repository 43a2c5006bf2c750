import { getToken } from '@/api/server'
import { nextNumber, unanswered } from '@/companion/alarms/messageNumbers'
import { PLACES_ORDER } from '@/companion/language/placesOrder'
import { petText } from '@/companion/mascot/activity'
import { dangerReply } from '@/companion/safety/distress'
import { within } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import { auth, identityNow } from '@/services/account/auth'
import type { Speaker } from './bodyProfile'
import { type BasketBefore, callOff, withBasket } from './requestsUnderWay'

// Whatever is said, on whichever screen, is asked of the server at once. The answers come in any order, and the numbers
// of their turns tell which words are newer.

/** So long after it was said, a message may keep the next one waiting until it has reached the server. */
const HEAD_START_MS = 1000

/** Whoever may be in danger waits no longer for an answer to begin, and is told whom to call. */
const WARN_AFTER_MS = 3000

/** Nothing else: 不用了 may decline what 豆卷 has offered, and 不用叫我了 may follow an order. */
const NEVER_MIND = /^(?:(?:算了|取消)[吧啊]?[，,。.！!～~…\s]*)+$/

/** One thing that the user said, until it is answered. */
export interface Turn extends Speaker {
  /** Grows with each turn, on whatever screen. */
  number: number
  /** Aborted when the user has taken the words back, or has ended their conversation. */
  signal: AbortSignal
  /** Aborted, or the sign-in has changed: nothing more is sent, done or told for it. */
  stale(): boolean
  /** The conversation that it began in goes on, so the user is still told what came of it. */
  belongs(): boolean
  /** No newer turn has begun, and the screen was not left. Only the latest turn speaks and opens screens. */
  isLatest(): boolean
  /** Runs a step that asks the server. The step gets the basket as it was before. */
  ask<Result>(step: (before: BasketBefore) => Promise<Result>): Promise<Result>
  /** Tell it of every event of its answer. */
  hear(event: { type: string }): void
  /** Something of its answer has been shown or said. */
  answers(): void
  /**
   * Call this with the user's words once the safety gate has heard them. If they say nothing but 算了, they end the
   * request of the turn before, unless its answer has begun.
   */
  noteWords(text: string): void
  /** Its user was told whom to call, since no answer began. */
  warned(): boolean
  /** Its words may be a cry for help: no screen may cover the numbers to call. */
  mayBeCry(): boolean
  /** It is answered. */
  end(): void
}

/** The newest turn's request has reached the server, or has had its time to. */
let arrived: Promise<unknown> = Promise.resolve()
let endNewestRequest = () => {}

interface Beginning {
  /** A recording waits for no other message: it may be a cry for help. */
  recorded?: boolean
  /** Tells the user whom to call. The server's answer may still follow. */
  warn(line: string): void
}

export function createTurns() {
  let latest = 0
  let conversation = {}
  /** Those that wait for the server. */
  const requests = new Set<AbortController>()

  function begin({ recorded = false, warn }: Beginning): Turn {
    const number = nextNumber()
    latest = number
    const request = new AbortController()
    const sameTalk = stillSame(getToken, identityNow, () => conversation)

    const headStart = arrived
    let arrive = (_with?: unknown) => {}
    const reached = new Promise((resolve) => {
      arrive = resolve
    })
    arrived = within(HEAD_START_MS, reached).catch(() => {})
    let answering = false
    let takenBack = false
    let words = ''
    let callsOff = false
    let warned = false
    let warning: ReturnType<typeof setTimeout> | undefined
    let endRequestBefore = endNewestRequest
    endNewestRequest = () => {
      takenBack = true
      // Its order may stand already, and the answer alone tells the phone of it.
      if (answering || PLACES_ORDER.test(words)) return
      callOff(request.signal)
      if (requests.has(request)) request.abort()
    }

    const belongs = stillSame(identityNow, () => conversation)

    return {
      user: auth.getSnapshot().user,
      identity: identityNow(),
      number,
      signal: request.signal,
      stale: () => request.signal.aborted || !sameTalk(),
      belongs,
      isLatest: () => latest === number,

      async ask(step) {
        requests.add(request)
        unanswered.set(number, words)
        if (takenBack) request.abort()
        if (!recorded) await headStart
        try {
          return await withBasket({ words, signal: request.signal, callsOff: () => callsOff }, step)
        } catch (error) {
          // Nobody can tell whether the next recording repeats this one. If it does, all would be done twice.
          if (recorded && !answering && !request.signal.aborted) callOff(request.signal)
          throw error
        } finally {
          requests.delete(request)
          if (!request.signal.aborted) unanswered.delete(number)
        }
      },

      hear({ type }) {
        arrive()
        answering ||= type !== 'ping' && type !== 'asr'
      },

      answers() {
        answering = true
      },

      noteWords(text) {
        words = text
        if (unanswered.has(number)) unanswered.set(number, words)
        callsOff = NEVER_MIND.test(text.trim())
        if (callsOff) endRequestBefore()
        clearTimeout(warning)
        const line = dangerReply(text)
        if (!line) return
        warning = setTimeout(() => {
          if (answering || !belongs()) return
          warned = true
          warn(petText(line))
        }, WARN_AFTER_MS)
      },

      warned: () => warned,
      mayBeCry: () => dangerReply(words) !== '',

      end() {
        clearTimeout(warning)
        arrive(headStart)
        endRequestBefore = () => {}
      },
    }
  }

  return {
    begin,

    /** What is under way is still done, but it has lost the screen. */
    leave() {
      latest = 0
    },

    /** Ends the conversation, and all that is under way with it. */
    abort() {
      conversation = {}
      for (const request of requests) request.abort()
    },
  }
}
