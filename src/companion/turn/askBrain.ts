import type { ChatStreamBody, ChatStreamEvent } from '@/api/stream'
import { textOf } from '@/lib/shape'
import { streamToTheEnd } from './askForWhole'
import { type SayEvent, sayEventOf, type TurnEnd, turnEndOf } from './replyShape'

/** One whole answer of the server's companion. No word of it has passed the honesty gate. */
export interface BrainReply extends TurnEnd {
  reply: string
  /** The sentences to speak, as they came. */
  says: string[]
  /** Only the end is missing, and with it all that the server decided. */
  isCut?: boolean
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
  return { ...turnEndOf(event), reply: reply || textOf(event.final_reply), says }
}

interface Asking {
  /** Hears each sentence as it comes. */
  onSay?: (sentence: SayEvent) => void
  onEvent?: (event: ChatStreamEvent) => void
  timeoutMs?: number
  signal?: AbortSignal
}

/**
 * Asks the server once for what the phone can't answer. The request is sent unchanged: build it with `requestFor`,
 * which masks body numbers. Rejects with `BrainTimeout` when the answer has not begun in time, else as the stream does.
 */
export async function askBrain(
  request: ChatStreamBody & { text: string },
  { onSay, onEvent, timeoutMs = 15_000, signal }: Asking = {},
): Promise<BrainReply> {
  let answer: BrainReply = { ...turnEndOf(null), reply: '', says: [] }
  const giveUp = new AbortController()
  const abort = () => giveUp.abort()
  const timer = setTimeout(abort, timeoutMs)
  if (signal?.aborted) abort()
  signal?.addEventListener('abort', abort)

  let finish = () => {}
  const over = new Promise<void>((resolve) => {
    finish = resolve
  })
  const take = (event: ChatStreamEvent) => {
    onEvent?.(event)
    const next = withEvent(answer, event)
    if (!next) return
    clearTimeout(timer)
    answer = next
    if (event.type === 'say') onSay?.(sayEventOf(event))
    if (event.type === 'end' || event.type === 'error') finish()
  }

  try {
    // The server may leave the connection open long after its answer.
    const isCut = (await Promise.race([streamToTheEnd(request, take, giveUp.signal), over])) === false
    return isCut ? { ...answer, isCut } : answer
  } catch (error) {
    throw giveUp.signal.aborted && !signal?.aborted ? new BrainTimeout() : error
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }
}
