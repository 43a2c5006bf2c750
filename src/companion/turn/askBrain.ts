import type { CartLine } from '@/api/cart'
import type { ActionEnvelope, NavTarget } from '@/api/companion'
import type { OrderRecord } from '@/api/orders'
import { getClientId } from '@/api/server'
import { type ChatStreamEvent, chatStreamReq, newClientMsgId } from '@/api/stream'
import type { DineMode } from '@/constants/dineMode'
import { isFields, textOf } from '@/lib/shape'
import { turnEndOf } from './replyShape'

/** One whole answer of the server's companion. */
export interface BrainReply {
  reply: string
  /** The sentences to speak, as they came. */
  says: string[]
  actions: ActionEnvelope[]
  nav: NavTarget | null
  cart: CartLine[] | null
  fulfillment_mode: DineMode | null
  order: OrderRecord | null
}

export class BrainTimeout extends Error {
  readonly code = 'brain_timeout'
  constructor() {
    super('brain_timeout')
  }
}

/** The answer with one more event in it; null for an event that is no sign of an answer, such as a ping. */
function withEvent(sofar: BrainReply, event: ChatStreamEvent): BrainReply | null {
  const { reply, says } = sofar
  const text = textOf(event.text)
  if (event.type === 'delta' && text) return { ...sofar, reply: reply + text }
  if (event.type === 'say' && text) {
    return { ...sofar, reply: reply.includes(text) ? reply : reply + text, says: [...says, text] }
  }
  if (event.type !== 'end') return event.type === 'error' ? sofar : null
  const { actions, cart, mode, order } = turnEndOf(event)
  const nav = isFields(event.nav) ? event.nav : null
  return { reply: reply || textOf(event.final_reply), says, actions, nav, cart, fulfillment_mode: mode, order }
}

/**
 * Asks the server what the phone can't answer, outside the home chat. `onSay` hears each sentence as it
 * comes. Rejects with `BrainTimeout` when the answer has not begun in time, else as the stream does.
 */
export async function askBrain(
  text: string,
  {
    onSay,
    timeoutMs = 15_000,
    context,
  }: { onSay?: ((sentence: string) => void) | null; timeoutMs?: number; context?: object | null } = {},
): Promise<BrainReply> {
  let answer: BrainReply = {
    reply: '',
    says: [],
    actions: [],
    nav: null,
    cart: null,
    fulfillment_mode: null,
    order: null,
  }
  const late = new AbortController()
  const timer = setTimeout(() => late.abort(), timeoutMs)

  const take = (event: ChatStreamEvent) => {
    const next = withEvent(answer, event)
    if (!next) return
    clearTimeout(timer)
    answer = next
    if (event.type === 'say') onSay?.(textOf(event.text))
  }

  const body = { sessionId: getClientId(), client_msg_id: newClientMsgId(), text, context: context ?? undefined }
  try {
    await chatStreamReq(body, take, { signal: late.signal })
    return answer
  } catch (error) {
    throw late.signal.aborted ? new BrainTimeout() : error
  } finally {
    clearTimeout(timer)
  }
}
