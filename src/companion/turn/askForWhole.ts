import { chatWithLanhe, type WholeReply } from '@/api/companion'
import { AiConsentError } from '@/api/consent'
import { getToken } from '@/api/server'
import { type ChatStreamBody, type ChatStreamEvent, chatStreamReq } from '@/api/stream'
import { spokenTopics } from '@/companion/honesty/topics'
import { clausesOf, SENTENCE_MARKS, sentencesWithMarks } from '@/companion/language/clauses'
import { isAssent, ORDERS_DISHES, PLACES_ORDER } from '@/companion/language/placesOrder'
import { fieldsOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createGatedReply } from './gatedReply'
import { mayBeCry } from './leftToModel'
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

const ENDS_SENTENCE = new RegExp(`[${SENTENCE_MARKS}～~…][^\\p{L}\\p{N}]*$`, 'u')
/** 讲个笑话, 几点关门. A bare 七点半 or 买牛奶 may answer 豆卷's question, and set an alarm or a note. */
const ASKS_FOR_WORDS = /[吗呢?？]\s*$|什么|啥|谁|哪|怎么|多少|几点|你好|[讲聊]/

/**
 * Whether `told` answers the user's words in full, so that nobody misses the end of a stream that broke behind it. What the
 * phone was to do comes with that end, and so does a basket with new dishes.
 */
export function tellsAll(said: string, told: string): boolean {
  const isAnswer = ENDS_SENTENCE.test(told) && !clausesOf(told).every(isAssent)
  if (!isAnswer || !(PLACES_ORDER.test(said) || ASKS_FOR_WORDS.test(said))) return false
  if (ORDERS_DISHES.test(said) || spokenTopics(said).length || mayBeCry(said)) return false
  const reply = createGatedReply(said)
  reply.delta(told)
  return !reply.withholds()
}

/** What has not been told yet. The stream may have left out a sentence, or broken off inside one. */
const restOf = (reply: string, told: string): string[] =>
  reply.startsWith(told)
    ? sentencesWithMarks(reply.slice(told.length))
    : sentencesWithMarks(reply).filter((sentence) => !told.includes(sentence))

/**
 * The events of one answer. Those that a broken stream did not bring are made of the whole reply. False when there was none,
 * and nothing is missing but the end.
 */
export async function streamToTheEnd(
  body: ChatStreamBody & { text: string },
  onEvent: (event: ChatStreamEvent) => void,
  signal: AbortSignal,
): Promise<boolean> {
  const sameSignIn = stillSame(getToken)
  const stale = () => signal.aborted || !sameSignIn()
  let painted = ''
  let spoken = ''
  /** A deed was announced, which the end was to bring. */
  let promised = false
  let over = false
  const take = (event: ChatStreamEvent) => {
    if (event.type === 'delta') painted += textOf(event.text)
    if (event.type === 'say' && !event.filler) spoken += textOf(event.text)
    promised ||= event.pending === true
    over ||= event.type === 'end' || event.type === 'error'
    onEvent(event)
  }
  try {
    await chatStreamReq(body, take, { signal })
  } catch (error) {
    if (over || error instanceof AiConsentError) throw error
    const ask = () => chatWithLanhe(body.sessionId, body.text, body.client_msg_id, body.context)
    const whole = await askForWhole({ signal, stale }, ask).catch(() => null)
    if (!whole) {
      if (!stale() && !promised && tellsAll(body.text, painted || spoken)) return false
      throw error
    }
    const reply = textOf(whole.reply)
    if (painted) onEvent({ type: 'delta', text: restOf(reply, painted).join('') })
    for (const text of restOf(reply, spoken)) onEvent({ type: 'say', text })
    onEvent({ ...whole, type: 'end' })
  }
  return true
}
