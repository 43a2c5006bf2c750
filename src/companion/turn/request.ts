import { getClientId } from '@/api/server'
import type { ChatStreamBody } from '@/api/stream'
import { asksForBodyNumber } from '@/companion/language/bodyNumbers/bodyNumbers'
import { getFaceLog } from '@/companion/mascot/faceLog'
import { phoneNotesForRequest } from '@/companion/notes/phoneNotes/phoneNotes'
import { scrubOutgoing } from '@/companion/safety/bodyPrivacy'
import { cart } from '@/services/ordering/cart'
import { readBodyProfile, type Speaker } from './bodyProfile'
import { buildClientSummary } from './requestContext'

/** What the user said. Its id stays the same when the request is repeated: the server then sees one turn. */
export type Utterance = { client_msg_id: string } & ({ text: string } | { audio: string; format: 'm4a' })

/** The question, and what came of an errand beside it. */
const LINES_OF_AN_ANSWER = 2

async function contextFor({ user, identity }: Speaker, text: string): Promise<object | undefined> {
  const summary = () => buildClientSummary(user, text)
  return (await phoneNotesForRequest(identity, summary).catch(() => null)) ?? summary().catch(() => undefined)
}

/**
 * The body of one request to the companion, to be sent at once. Body numbers are masked last, with the consent of
 * that moment: all steps before need the user's real words. `answers`: what 豆卷 said last on a screen that keeps no log.
 * Never rejects.
 */
export async function requestFor<Said extends Utterance>(
  speaker: Speaker,
  said: Said,
  answers = '',
): Promise<ChatStreamBody & Said> {
  return requestWith(speaker, said, await contextFor(speaker, 'text' in said ? said.text : ''), answers)
}

/** The same for a screen that puts the context together itself. */
export async function requestWith<Said extends Utterance>(
  speaker: Speaker,
  said: Said,
  context: object | undefined,
  answers = '',
): Promise<ChatStreamBody & Said> {
  const lastLines = (await getFaceLog()).filter(({ who }) => who === 'dj').slice(-LINES_OF_AN_ANSWER)
  const { consent } = await readBodyProfile(speaker)
  // It may have been changed on the cart screen, and the server places orders too.
  const told = context && { context: { ...context, fulfillment_mode: cart.getSnapshot().dineMode } }
  // Asked anew each time: the id changes when an account is deleted.
  const request = { sessionId: getClientId(), ...said, ...told }
  // A newer 要几串？ is what a number answers.
  const lines = [answers, ...lastLines.map(({ text }) => text).reverse()]
  const question = lines.find((line) => asksForBodyNumber(line) || /[几多].*[？?]/.test(line)) ?? ''
  return scrubOutgoing(request, consent, { answersBody: asksForBodyNumber(question) })
}
