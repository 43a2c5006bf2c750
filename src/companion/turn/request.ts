import { getClientId } from '@/api/server'
import type { ChatStreamBody } from '@/api/stream'
import { phoneNotesForRequest } from '@/companion/notes/phoneNotes/phoneNotes'
import { scrubOutgoing } from '@/companion/safety/bodyPrivacy'
import { cart } from '@/services/ordering/cart'
import { savedOpts } from '@/services/ordering/dishes'
import { readBodyProfile, type Speaker } from './bodyProfile'
import { openQuestion } from './openQuestion'
import { buildClientSummary } from './requestContext'

/** What the user said. Its id stays the same when the request is repeated: the server then sees one turn. */
export type Utterance = { client_msg_id: string } & ({ text: string } | { audio: string; format: 'm4a' })

/**
 * The server places orders too, and knows nothing of what was chosen for a dish or written to the kitchen. Told of it,
 * it leaves the order to the cart screen.
 */
function orderingContext() {
  const { dineMode, lines, note } = cart.getSnapshot()
  const hasExtras = note.trim() !== '' || lines.some(({ id }) => savedOpts(id))
  return { fulfillment_mode: dineMode, ...(hasExtras && { basket_extras: true }) }
}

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
  const question = 'text' in said ? await openQuestion(said.text, answers) : ''
  const { consent } = await readBodyProfile(speaker)
  const ordering = orderingContext()
  // Also where the phone could not gather the rest: an order without its note may hold what the guest can't eat.
  const told = (context || ordering.basket_extras) && { context: { ...context, ...ordering } }
  // Asked anew each time: the id changes when an account is deleted.
  const request = { sessionId: getClientId(), ...said, ...told }
  return scrubOutgoing(request, consent, { question })
}
