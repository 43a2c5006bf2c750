import type { ActionEnvelope } from '@/api/companion'
import { setCloudBodyConsent } from '@/companion/coach/bodyConsent'
import { consentIn } from '@/companion/coach/consentTalk'
import { petText } from '@/companion/mascot/activity'
import { type EntryPoint, gateEntry } from '@/companion/safety/safetyGate/safetyGate'
import { fixedLine, type WrittenOut } from '@/lib/fixedLine'
import { readBodyProfile, type Speaker } from './bodyProfile'
import { consentCard } from './replyCards'

// What the phone answers by itself, before anything goes to the server; null means that the text goes on.
// `privateAnswer` has what must not leave the phone.

/** Where an utterance comes from. */
export interface Origin {
  /**
   * A reply, a link or another screen gave the words. The user may not even have seen them, so they
   * consent to nothing and answer no question with yes. They may still withdraw a consent.
   */
  handedOver?: boolean
}

/** Speech is made on the server, so only `spoken` may be given to it. */
export interface LocalAnswer {
  shown: string
  /** Empty when nothing may be said aloud. */
  spoken: string
  /** What was asked for was done. */
  ok: boolean
  cards?: ActionEnvelope[]
  /** What else was asked for or told, and is still to be answered. */
  beside?: string
}

function open<Line extends string>(line: Line & WrittenOut<Line>, ok: boolean): LocalAnswer {
  const shown = petText(fixedLine<Line>(line))
  return { shown, spoken: shown, ok }
}

/** Shown, while the voice only points to the screen. */
export const inWriting = (line: string, ok: boolean): LocalAnswer => ({
  shown: petText(line),
  spoken: fixedLine('我在屏幕上给你写出来了。'),
  ok,
})

/** The safety gate, once the user's age is known. The function that it gives never waits: a stream's events can't. */
export async function safetyGateFor(speaker: Speaker) {
  const { age } = await readBodyProfile(speaker)
  return (entry: EntryPoint, text: string) => {
    const verdict = gateEntry(entry, text, { age, identity: speaker.identity })
    return verdict && { ...open(verdict.reply, false), kind: verdict.kind }
  }
}

export type SafetyGate = Awaited<ReturnType<typeof safetyGateFor>>

/** The answer to a confirmed clear; see `BasketKeeper`. */
export const clearedAnswer = ({ hadLines }: { hadLines: boolean }): LocalAnswer =>
  open(hadLines ? '好，篮子清空了。' : '篮子本来就是空的。', true)

/** In place of a consent to share body data that someone else worded: the card on which the user can give it. */
export const askForBodyConsent = (): LocalAnswer => ({
  ...open('身体数据发不发给我，得主人自己点。', false),
  cards: [consentCard()],
})

const CONSENT_SAVED = {
  given: '好，以后你说体重、说吃了啥，我就能算了。想撤随时在「我的」里改。',
  refused: '好，身体的数只留在你手机里，我不往外发。',
} as const

/** Stores the consent. */
export const saveBodyConsent = ({ user }: Speaker, consent: boolean): Promise<LocalAnswer> =>
  setCloudBodyConsent(user, consent).then(
    () => open(consent ? CONSENT_SAVED.given : CONSENT_SAVED.refused, true),
    () => open('这条没存上，等会儿再说一次。', false),
  )

/**
 * For words that the server heard, in a call. Their recording has left the phone, but the next request must know
 * that body data no longer may. null for words that withdraw no consent.
 */
export const heardWithdrawal = (speaker: Speaker, heard: string): Promise<LocalAnswer> | null =>
  consentIn(heard) === false ? saveBodyConsent(speaker, false) : null
