import { aiAllowed, guardAi, subscribeAiConsent } from '@/api/consent'
import { BASE_URL, getClientId, getToken } from '@/api/server'
import { transcribe } from '@/api/transcribe'
import { base64ToBytes, bytesToBase64 } from '@/lib/base64'
import { joinBytes } from '@/lib/bytes'
import { CONNECTING, closeSocket } from '@/lib/closeSocket'
import { messageOf } from '@/lib/messageOf'
import { fieldsOf, parseJson, textOf } from '@/lib/shape'
import type { Socket } from '@/platform/contract'
import { sockets } from '@/platform/sockets'

// Speech goes to the server while it is spoken, and the text comes back right after the last word.
// The whole utterance is kept as well: whatever happens to the socket, it can still be uploaded.

/** Fixed at the app's start: speech keeps this address even when `chooseServer` moves all requests to another. */
const SOCKET_BASE = BASE_URL.replace(/^http/, 'ws')
const FINAL_WAIT_MS = 1800

const OPEN = 1

export interface AsrStream {
  readonly live: boolean
  connect(): void
  begin(): void
  /** One chunk of raw audio, as base64 text. */
  sendAudio(base64: string): void
  /**
   * The utterance's text, "" when nothing was understood. Fails only when the upload failed too: the words so far may
   * be half a sentence, and 六点叫我，不对 must set no alarm.
   */
  finish(): Promise<string>
  cancel(): void
  ping(): void
  close(): void
}

/** One socket and what it still owes. */
interface Line {
  socket: Socket
  ready: boolean
  /** It got audio that was neither ended nor cancelled. */
  unfinished: boolean
  /** An `end` was sent and nothing has answered it. */
  owes: boolean
  /** Whoever waits for that answer. */
  answer: { resolve(text: string): void; reject(error: Error): void } | null
}

const effects = {
  open: (url: string, headers: Record<string, string>): Socket => sockets.open(url, headers),
  transcribe: (audio: string): Promise<string> => transcribe(audio, 'pcm'),
}

export function createAsrStream(
  {
    onPartial = () => {},
    onLog = () => {},
  }: { onPartial?(text: string): void; onLog?(event: string, detail: string): void } = {},
  { open, transcribe } = effects,
): AsrStream {
  let line: Line | null = null
  let audio: Uint8Array[] = []
  let waiting: Uint8Array[] = []
  let partial = ''
  let speaking = false
  let closed = false

  const isOpen = (on: Line | null): on is Line => on?.socket.readyState === OPEN
  const isLive = (on: Line | null): on is Line => isOpen(on) && on.ready

  function send(on: Line, data: string | Uint8Array): boolean {
    try {
      on.socket.send(typeof data === 'string' ? data : (data.slice().buffer as ArrayBuffer))
      return true
    } catch {
      return false
    }
  }

  function sendCancel(on: Line): boolean {
    on.unfinished = false
    return send(on, '{"cancel":true}')
  }

  function sendWaiting(on: Line) {
    for (let chunk = waiting[0]; chunk; chunk = waiting[0]) {
      if (!send(on, chunk)) return
      on.unfinished = true
      waiting.shift()
    }
  }

  function fail(on: Line | null, reason: string) {
    on?.answer?.reject(new Error(reason))
  }

  /** From here on, nothing that this socket says counts. */
  function forget(on: Line) {
    if (line !== on) return
    line = null
    // The next socket hears the utterance from its first word, not from where this one broke off.
    if (speaking) waiting = [...audio]
  }

  function hangUp(on: Line) {
    forget(on)
    closeSocket(on.socket)
  }

  function heard(on: Line, data: unknown) {
    const message = fieldsOf(parseJson(String(data)))
    if (message.ready) {
      on.ready = true
      sendWaiting(on)
    } else if (typeof message.partial === 'string') {
      // Before this utterance has sent anything, the words are those of the one before.
      if (!speaking || !on.unfinished) return
      partial = message.partial
      onPartial(partial)
    } else if (typeof message.final === 'string') {
      on.owes = false
      on.answer?.resolve(message.final)
    } else if (message.error) {
      on.owes = false
      fail(on, textOf(message.error) || 'error')
    }
  }

  function connect() {
    if (closed || !aiAllowed()) return
    if (line) {
      if (line.socket.readyState === CONNECTING || isOpen(line)) return
      forget(line)
    }
    const token = getToken()
    let socket: Socket
    try {
      socket = open(`${SOCKET_BASE}/ws/doujuan/asr?device=app-${getClientId()}`, token ? { 'x-token': token } : {})
    } catch (error) {
      onLog('asr_ws_fail', messageOf(error))
      return
    }
    const on: Line = { socket, ready: false, unfinished: false, owes: false, answer: null }
    line = on
    socket.onmessage = ({ data }) => {
      if (line === on) heard(on, data)
    }
    socket.onclose = () => {
      forget(on)
      fail(on, 'ws_closed')
    }
  }

  function begin() {
    speaking = false
    if (line) {
      fail(line, 'superseded')
      // A late answer could not be told from the one to this utterance.
      if (line.owes) hangUp(line)
      else if (line.unfinished && !sendCancel(line)) hangUp(line)
    }
    audio = []
    waiting = []
    partial = ''
    speaking = true
    connect()
  }

  function sendAudio(base64: string) {
    if (!speaking || !aiAllowed()) return
    const chunk = base64ToBytes(base64)
    audio.push(chunk)
    waiting.push(chunk)
    if (isLive(line)) sendWaiting(line)
  }

  async function upload(chunks: Uint8Array[]): Promise<string> {
    if (closed) return ''
    // Without consent there is no audio either. Better to ask for it than to say that nothing was heard.
    guardAi('/api/transcribe')
    const bytes = joinBytes(chunks)
    if (!bytes.length) return ''
    const began = Date.now()
    const text = await transcribe(bytesToBase64(bytes))
    onLog('asr_fallback', `${Date.now() - began}ms ${Math.round(bytes.length / 1024)}KB`)
    return text
  }

  async function finish(): Promise<string> {
    speaking = false
    const spoken = audio
    const lastPartial = partial
    const on = line
    if (!isLive(on) || waiting.length) {
      if (isOpen(on)) sendCancel(on)
      waiting = []
      return upload(spoken)
    }

    let uploaded: Promise<string> | undefined
    let slow: ReturnType<typeof setTimeout> | undefined
    const askedAt = Date.now()
    const since = () => `${Date.now() - askedAt}ms`
    try {
      const first = await new Promise<string>((resolve, reject) => {
        on.answer = { resolve, reject }
        on.unfinished = false
        on.owes = true
        on.socket.send('{"end":true}')
        slow = setTimeout(() => {
          onLog('asr_stream_slow', since())
          uploaded = upload(spoken)
          uploaded.then(resolve, reject)
        }, FINAL_WAIT_MS)
      }).finally(() => {
        // Not only after the upload: while that runs, the next press may wait for an answer on the same socket.
        clearTimeout(slow)
        on.answer = null
      })
      if (uploaded && !first) return (await uploaded) || lastPartial
      onLog(uploaded ? 'asr_stream_late' : 'asr_stream_final', since())
      return first || lastPartial
    } catch (error) {
      onLog('asr_stream_fail', (error as Error).message)
      return await (uploaded ?? upload(spoken))
    }
  }

  function cancel() {
    speaking = false
    audio = []
    waiting = []
    if (isLive(line)) sendCancel(line)
  }

  function ping() {
    if (isLive(line)) send(line, '{"ping":true}')
    else connect()
  }

  const stopConsent = subscribeAiConsent(({ state }) => {
    if (state === 'yes') return
    speaking = false
    audio = []
    waiting = []
    if (!line) return
    fail(line, 'consent_revoked')
    hangUp(line)
  })

  function close() {
    closed = true
    speaking = false
    stopConsent()
    if (!line) return
    fail(line, 'closed')
    hangUp(line)
  }

  return {
    get live() {
      return isLive(line)
    },
    connect,
    begin,
    sendAudio,
    finish,
    cancel,
    ping,
    close,
  }
}
