import type { DineMode } from '@/constants/dineMode'
import { ToldError } from '@/lib/errorText'
import { isFields, parseJson } from '@/lib/shape'
import { http } from '@/platform/http'
import type { CartLine } from './cart'
import type { ActionEnvelope, NavTarget } from './companion'
import { guardAi } from './consent'
import type { OrderRecord } from './orders'
import { json, TIMEOUT_TEXT } from './request'
import { BASE_URL, getToken, REQUEST_TIMEOUT_MS, STREAM_IDLE_TIMEOUT_MS } from './server'
import { createStreamDeadline, type DeadlineStage } from './streamDeadline'

/** One line of the companion's answer, told apart by `type`. Types not listed here are passed on too. */
export interface ChatStreamEvent {
  type: 'ping' | 'asr' | 'delta' | 'say' | 'end' | 'error' | (string & {})
  /** asr: what was heard. delta: the next piece of the reply. say: one sentence to show and speak. */
  text?: string
  /** say: about work that is not done yet. */
  pending?: boolean
  /** say: a line to bridge a wait. */
  filler?: boolean
  /** say: the tools that the sentence is about. */
  tools?: string[]
  /** The rest belongs to "end", except `error`. */
  actions?: ActionEnvelope[]
  cart?: CartLine[] | null
  cart_changed_meanwhile?: boolean
  final_reply?: string
  fulfillment_mode?: DineMode
  order?: OrderRecord | null
  nav?: NavTarget | null
  react?: string
  path?: string
  error?: string
}

export interface ChatStreamBody {
  sessionId: string
  client_msg_id?: string
  text?: string
  /** A recording as base64 text, in place of `text`. */
  audio?: string
  format?: string
  context?: object
}

interface Failure {
  code?: string
  stage?: DeadlineStage
  /** Whether the server may have got the request. */
  sent?: boolean
  /** Whether something of the answer was passed on. */
  partial?: boolean
}

export class ChatStreamError extends ToldError {
  readonly code?: string
  readonly stage?: DeadlineStage
  readonly sent?: boolean
  readonly partial?: boolean
  constructor(message: string, { code, stage, sent, partial }: Failure = {}) {
    super(message)
    this.code = code
    this.stage = stage
    this.sent = sent
    this.partial = partial
  }
}

const PATH = '/api/chat-stream'

interface Reason {
  message: string
  code: string
  stage?: DeadlineStage
}

const CANCELLED: Reason = { message: '这句已经不要了', code: 'CANCELLED' }
const SILENT: Reason = { message: TIMEOUT_TEXT, code: 'TIMEOUT' }
const LATE: Record<DeadlineStage, Reason> = {
  first: { message: '豆卷这句想太久了，没等到回话', code: 'TIMEOUT', stage: 'first' },
  turn: { message: '这句太久没说完，先停下了', code: 'TIMEOUT', stage: 'turn' },
}

/** Lets a clock or the caller end a request, even when the transport ignores its abort signal. */
function createHalt() {
  const abort = new AbortController()
  let reason: Reason | null = null
  let giveUp = () => {}
  const halted = new Promise<never>((_, reject) => {
    giveUp = () => reject(new Error('halted'))
  })
  halted.catch(() => {})
  return {
    signal: abort.signal,
    reason: () => reason,
    halt(why: Reason) {
      reason ??= why
      giveUp()
      abort.abort()
    },
    /** Gives the step's result, or fails as soon as the request is halted. */
    async orHalted<T>(step: Promise<T>): Promise<T> {
      const result = await Promise.race([step, halted])
      return reason ? halted : result
    },
    /** Frees the connection when nobody reads on. */
    close: () => abort.abort(),
  }
}

/** Cuts chunks of bytes into lines. What follows the last line break waits for the next chunk. */
function createLineReader() {
  const decoder = new TextDecoder()
  let rest = ''
  return (chunk: Uint8Array): string[] => {
    const lines = (rest + decoder.decode(chunk, { stream: true })).split('\n')
    rest = lines.pop() ?? ''
    return lines
  }
}

function eventOf(line: string): ChatStreamEvent | null {
  const event = parseJson(line)
  return isFields(event) ? (event as unknown as ChatStreamEvent) : null
}

/**
 * One companion turn. Each event reaches `onEvent` as soon as its line is complete. Resolves once the
 * turn has ended, with an "error" event too; else rejects with a `ChatStreamError`.
 */
export async function chatStreamReq(
  body: ChatStreamBody,
  onEvent: (event: ChatStreamEvent) => void,
  { signal }: { signal?: AbortSignal } = {},
): Promise<void> {
  guardAi(PATH)
  if (signal?.aborted) throw new ChatStreamError(CANCELLED.message, CANCELLED)

  const request = createHalt()
  const deadline = createStreamDeadline()
  let answering = false
  let partial = false
  let ended = false

  let silence: ReturnType<typeof setTimeout> | undefined
  const expectDataWithin = (ms: number) => {
    clearTimeout(silence)
    silence = setTimeout(() => request.halt(SILENT), ms)
  }
  // The limits move while the turn runs, so this clock looks again whenever it rings.
  let turnClock: ReturnType<typeof setTimeout> | undefined
  const watchDeadline = () => {
    turnClock = setTimeout(() => {
      const stage = deadline.expired()
      if (stage) request.halt(LATE[stage])
      else watchDeadline()
    }, deadline.left() + 5)
  }
  const cancel = () => request.halt(CANCELLED)

  /** What halted the request, else what the network says. */
  const failure = (error: Error & { code?: string }) => {
    const reason = request.reason()
    const { message, code, stage }: Reason | (Error & Failure) = reason ?? error
    const sent = answering || (reason !== null && reason !== CANCELLED)
    const failed = new ChatStreamError(message, { code, stage, sent, partial: answering ? partial : undefined })
    if (!reason) failed.told = ''
    return failed
  }

  const take = (line: string) => {
    const event = eventOf(line)
    // After a cancellation the caller hears no more, not even what had already arrived.
    if (!event || request.reason()) return
    if (event.type === 'end' || event.type === 'error') {
      // The turn is over, whatever becomes of the connection. It gets a while to close by itself.
      if (!ended) expectDataWithin(STREAM_IDLE_TIMEOUT_MS)
      ended = true
      clearTimeout(turnClock)
    } else if (event.type !== 'ping') partial = true
    deadline.see(event)
    onEvent(event)
  }

  signal?.addEventListener('abort', cancel)
  expectDataWithin(REQUEST_TIMEOUT_MS)
  watchDeadline()
  try {
    const token = getToken()
    const sending = http.fetch(BASE_URL + PATH, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...(token && { 'x-token': token }) },
      body: json(body),
      signal: request.signal,
    })
    const reply = await request.orHalted(sending).catch((error) => {
      throw failure(error)
    })
    answering = true
    if (!reply.ok || !reply.body) throw new ChatStreamError(`流式请求失败 ${reply.status}`, { sent: true })

    const reader = reply.body.getReader()
    const linesOf = createLineReader()
    while (true) {
      if (!ended) expectDataWithin(STREAM_IDLE_TIMEOUT_MS)
      const chunk = await request.orHalted(reader.read()).catch((error) => {
        if (ended) return null
        throw failure(error)
      })
      if (!chunk || chunk.done) break
      for (const line of linesOf(chunk.value)) take(line)
    }
    if (!ended) throw new ChatStreamError('网络断了一下，这句没收完', { code: 'STREAM_CUT', sent: true, partial })
  } finally {
    clearTimeout(silence)
    clearTimeout(turnClock)
    signal?.removeEventListener('abort', cancel)
    request.close()
  }
}
