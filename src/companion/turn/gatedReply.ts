import { gateSentences, isAskClause, isCompletionSpeech, isPhoneClaim } from '@/companion/honesty/claims'
import { gateReply } from '@/companion/honesty/gate'
import { phoneMissLine } from '@/companion/honesty/lines'
import { isPhoneTail, phoneTypesOf, turnPhoneTypes } from '@/companion/honesty/phoneTypes'
import { askOf } from '@/companion/honesty/topics'
import { withoutPlaceholders } from '@/companion/language/bodyNumbers/bodyNumbers'
import type { SayEvent } from './replyShape'

/** One reply as it grows, seen through the honesty gate: nothing that it gives out claims unproven work. */
export interface GatedReply {
  /** The user's own words, unmasked: those typed, or those recognised in a recording. */
  said(): string
  hear(words: string): void
  delta(text: string): void
  /** Gives the part of the line that may be spoken now. */
  say(event: SayEvent): string
  /**
   * The actions are known. Gives the clauses that waited for a phone action and need none after all,
   * and the apology for those that claimed one in vain.
   */
  end(actions: readonly unknown[]): { released: string[]; missLine: string }
  /** Takes another text in place of the reply, and gives the part of it that may be spoken. */
  correct(text: string): string
  isEmpty(): boolean
  shown(): string
  /** Something is held back until the phone has done it. */
  withholds(): boolean
  /** The claims that receipts must back. */
  claims(): string[]
}

export function createGatedReply(words = ''): GatedReply {
  let said = words
  let reply = ''
  let sawDelta = false
  const held: string[] = []
  /** The phone tools that the user's words or the server's lines call for, until the end names those that come. */
  let phoneTypes: string[] = phoneTypesOf({ text: words })
  let ask = askOf(words)
  let ended = false
  const tailSays: string[] = []

  const released = () => ended && !phoneTypes.length
  // A placeholder comes in pieces.
  const whole = () => (ended ? reply : reply.replace(/〔[^〕]{0,2}$/, ''))
  const gated = () => gateReply(whole(), { held, types: phoneTypes, exact: ended, released: released(), ...ask })

  function expect(types: string[]) {
    phoneTypes = [...new Set([...phoneTypes, ...types])]
  }

  function sayGated(text: string, isHeld: boolean): string {
    const types = turnPhoneTypes({ types: phoneTypes, held, reply, exact: ended })
    const gate = gateReply(text, { held: isHeld ? [text] : [], types, exact: true, released: released(), ...ask })
    tailSays.push(...gate.tails)
    if (!isHeld) held.push(...gate.done)
    return gate.shown
  }

  return {
    said: () => said,

    hear(heard) {
      said = heard
      ask = askOf(heard)
      expect(phoneTypesOf({ text: heard }))
    },

    delta(text) {
      sawDelta = true
      reply = withoutPlaceholders(reply + text)
    },

    say({ text: told, pending, tools }) {
      const text = withoutPlaceholders(told)
      const isHeld = pending || isCompletionSpeech(text)
      if (isHeld) {
        held.push(text)
        expect(phoneTypesOf({ tools }))
      }
      // A server that sends deltas has sent this line's text in them already.
      if (!sawDelta && !(isHeld && reply.includes(text))) reply += text
      return sayGated(text, isHeld)
    },

    end(actions) {
      ended = true
      phoneTypes = phoneTypesOf({ actions })
      // Clauses about an action that did come are dropped: its receipt will tell the outcome.
      const left = tailSays.splice(0).filter((clause) => !isPhoneTail(phoneTypes, clause))
      const isMissed = (clause: string) => isPhoneClaim(clause) && !isAskClause(clause)
      return {
        released: left.filter((clause) => !isMissed(clause)),
        missLine: phoneMissLine([...left.filter(isMissed), ...gated().miss], said, { exclude: phoneTypes }),
      }
    },

    correct(text) {
      reply = withoutPlaceholders(text)
      return sayGated(reply, false)
    },

    isEmpty: () => !reply,
    shown: () => gated().shown,
    withholds: () =>
      held.length > 0 ||
      (ask.asksPhone && gated().done.length > 0) ||
      gateSentences(reply).some((sentence) => isCompletionSpeech(sentence.trim())),
    claims: () => gated().done,
  }
}
