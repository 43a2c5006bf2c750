import { chatWithLanhe, type WholeReply } from '@/api/companion'
import { AiConsentError } from '@/api/consent'
import { getToken } from '@/api/server'
import { type ChatStreamBody, type ChatStreamEvent, chatStreamReq } from '@/api/stream'
import { sentencesWithMarks } from '@/companion/language/clauses'
import { fieldsOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import type { Turn } from './turns'

// A stream that breaks leaves open what the server has done. Asked again under the same message id, it does nothing
// twice and tells the whole answer, such as the order that it has placed.

/** Asks for the reply in one piece; null as soon as the turn is stale. Rejects when no reply comes. */
export async function askForWhole(
  { signal, stale }: Pick<Turn, 'signal' | 'stale'>,
  request: () => Promise<WholeReply>,
): Promise<WholeReply | null> {
  if (stale()) return null
  const aborted = new Promise<null>((resolve) => signal.addEventListener('abort', () => resolve(null)))
  const whole = await Promise.race([request(), aborted])
  if (!whole || stale()) return null
  // An empty object is no reply: taken for one, it would leave the user's words without any answer.
  if (!Object.keys(fieldsOf(whole)).length) throw new Error('empty reply')
  return whole
}

/** What has not been told yet. The stream may have left out a sentence, or broken off inside one. */
const restOf = (reply: string, told: string): string[] =>
  reply.startsWith(told)
    ? sentencesWithMarks(reply.slice(told.length))
    : sentencesWithMarks(reply).filter((sentence) => !told.includes(sentence))

/** The events of one answer. Those that a broken stream did not bring are made of the whole reply. */
export async function streamToTheEnd(
  body: ChatStreamBody & { text: string },
  onEvent: (event: ChatStreamEvent) => void,
  signal: AbortSignal,
): Promise<void> {
  const sameSignIn = stillSame(getToken)
  const stale = () => signal.aborted || !sameSignIn()
  let painted = ''
  let spoken = ''
  let over = false
  const take = (event: ChatStreamEvent) => {
    if (event.type === 'delta') painted += textOf(event.text)
    if (event.type === 'say' && !event.filler) spoken += textOf(event.text)
    over ||= event.type === 'end' || event.type === 'error'
    onEvent(event)
  }
  try {
    return await chatStreamReq(body, take, { signal })
  } catch (error) {
    if (over || error instanceof AiConsentError) throw error
    const ask = () => chatWithLanhe(body.sessionId, body.text, body.client_msg_id, body.context)
    const whole = await askForWhole({ signal, stale }, ask).catch(() => null)
    if (!whole) throw error
    const reply = textOf(whole.reply)
    if (painted) onEvent({ type: 'delta', text: restOf(reply, painted).join('') })
    for (const text of restOf(reply, spoken)) onEvent({ type: 'say', text })
    onEvent({ ...whole, type: 'end' })
  }
}
