/*
 * Plays the server by hand to check where an utterance's text comes from: the server's final, the
 * upload or the last partial. `setting` builds a stream on `Line` sockets and a timed
 * `transcribe`, and notes what each side got. A test speaks letters, calls `finish`, answers
 * through `say` and lets `settled` move the faked clock. A final given before `finish` would be
 * lost, since nobody waits for it yet.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { AiConsentError, setAiConsent } from '@/api/consent'
import { messageOf } from '@/lib/messageOf'
import type { Socket } from '@/platform/contract'
import { createAsrStream } from './asrStream'

// Consent outlives a single test, and without it `connect` and `sendAudio` return silently. The
// returned function runs after each test.
beforeEach(async () => {
  vi.useFakeTimers()
  await setAiConsent(true)
  return () => void vi.useRealTimers()
})

const chunk = (letter: string) => btoa(letter)

/** A socket whose server is the test. `sent` holds audio as letters and records as they are. */
class Line implements Socket {
  onopen: (() => void) | null = null
  onmessage: ((event: { data: unknown }) => void) | null = null
  onerror: (() => void) | null = null
  onclose: (() => void) | null = null
  bufferedAmount = 0
  /**
   * 0 is a socket still connecting: `connect` keeps it, and audio waits.
   */
  readyState = 0
  sent = ''
  send(data: string | ArrayBuffer) {
    this.sent += typeof data === 'string' ? data : new TextDecoder().decode(data)
  }
  close() {
    this.readyState = 3
    this.onclose?.()
  }
  say(message: unknown) {
    this.readyState = 1
    this.onmessage?.({ data: JSON.stringify(message) })
  }
}

function setting({ uploadMs = 100, upload = (audio: string) => `uploaded ${audio}` } = {}) {
  const lines: Line[] = []
  const log: string[] = []
  const partials: string[] = []
  const uploads: string[] = []
  const stream = createAsrStream(
    { onLog: (event) => void log.push(event), onPartial: (text) => void partials.push(text) },
    {
      open: () => {
        const line = new Line()
        lines.push(line)
        return line
      },
      transcribe: async (audio) => {
        // Noted when the upload starts, while `upload` runs after the delay, so `offline` fails
        // only after `uploadMs`.
        uploads.push(atob(audio))
        await new Promise((resolve) => setTimeout(resolve, uploadMs))
        return upload(atob(audio))
      },
    },
  )
  const last = () => {
    const line = lines.at(-1)
    if (!line) throw new Error('no socket was made')
    return line
  }
  const speak = (letters: string) => {
    for (const letter of letters) stream.sendAudio(chunk(letter))
  }
  return { stream, last, lines, log, partials, uploads, speak }
}

/**
 * Ten seconds outlast the longest case, 1800 ms of waiting plus a 3000 ms upload.
 */
const settled = async <T>(result: Promise<T>) => {
  await vi.advanceTimersByTimeAsync(10_000)
  return result
}

test('speech that began before the server was ready arrives in order, and its text comes back', async () => {
  const { stream, last, speak, partials, uploads, log } = setting()
  stream.begin()
  speak('ab')
  last().say({ ready: true })
  speak('c')
  for (const odd of [null, 7, ['partial'], {}]) last().say(odd)
  last().say({ partial: '不要' })
  const text = stream.finish()
  // `finish` has ended the speaking, so this partial no longer reaches `onPartial`.
  last().say({ partial: '不要了' })
  last().say({ final: '不要放辣' })
  expect(await settled(text)).toBe('不要放辣')
  expect(last().sent).toBe('abc{"end":true}')
  expect(partials).toEqual(['不要'])
  expect(uploads).toEqual([])
  expect(log).toEqual(['asr_stream_final'])
})

const offline = () => {
  throw new Error('offline')
}

test.each<{
  what: string
  server(line: Line): void
  uploadMs?: number
  upload?: () => string
  text: string
  log: string
}>([
  { what: 'an empty final', server: (line) => line.say({ final: '' }), text: '你好', log: 'asr_stream_final' },
  { what: 'an error', server: (line) => line.say({ error: 'busy' }), text: 'uploaded ab', log: 'asr_stream_fail' },
  { what: 'a lost socket', server: (line) => line.close(), text: 'uploaded ab', log: 'asr_stream_fail' },
  { what: 'no final', server: () => {}, text: 'uploaded ab', log: 'asr_stream_late' },
  {
    what: 'a late final before the upload',
    // The upload starts at 1800 ms and would end at 4800, so the final at 2000 wins.
    server: (line) => setTimeout(() => line.say({ final: '来了' }), 2000),
    uploadMs: 3000,
    text: '来了',
    log: 'asr_stream_late',
  },
  {
    what: 'an upload before the late final',
    // The upload is through at 1900 ms; by 4000 nobody waits for the final.
    server: (line) => setTimeout(() => line.say({ final: '来了' }), 4000),
    text: 'uploaded ab',
    log: 'asr_stream_late',
  },
  { what: 'no final and an empty upload', server: () => {}, upload: () => '', text: '你好', log: 'asr_stream_slow' },
  { what: 'no final and a failed upload', server: () => {}, upload: offline, text: 'offline', log: 'asr_stream_fail' },
  {
    what: 'an empty final before a failed upload',
    // An empty final settles nothing while an upload runs: `finish` waits for that until 4800 ms
    // and passes on its failure, not the partial 你好.
    server: (line) => setTimeout(() => line.say({ final: '' }), 2000),
    uploadMs: 3000,
    upload: offline,
    text: 'offline',
    log: 'asr_stream_fail',
  },
])('$what', async ({ server, uploadMs, upload, text, log: line }) => {
  const { stream, last, speak, log } = setting({ uploadMs, upload })
  stream.begin()
  last().say({ ready: true })
  speak('ab')
  last().say({ partial: '你好' })
  const result = stream.finish()
  // Comes after `finish`, which sets `answer` and sends its `end` before it first awaits.
  server(last())
  expect(await settled(result.catch(messageOf))).toBe(text)
  expect(log).toContain(line)
})

test('without a ready server the utterance is uploaded whole; without audio nothing is', async () => {
  const { stream, last, speak, uploads } = setting()
  stream.begin()
  expect(await settled(stream.finish())).toBe('')
  stream.begin()
  // Open but not `ready`: the audio is held back, and `finish` cancels on the socket and uploads
  // all of it.
  last().readyState = 1
  speak('abc')
  expect(await settled(stream.finish())).toBe('uploaded abc')
  expect(uploads).toEqual(['abc'])
  expect(last().sent).toContain('{"cancel":true}')
})

test('a socket lost in mid-sentence: the next one hears it from the first word', async () => {
  const { stream, last, speak } = setting()
  stream.begin()
  last().say({ ready: true })
  speak('ab')
  // `forget` puts the audio so far, `ab`, back in `waiting`; `c` joins it while there is no
  // socket, and `ping` opens the next.
  last().close()
  speak('c')
  stream.ping()
  last().say({ ready: true })
  speak('d')
  const text = stream.finish()
  last().say({ final: '不要放辣' })
  await settled(text)
  expect(last().sent).toBe('abcd{"end":true}')
})

test("one press's words never become another's", async () => {
  const { stream, last, lines, speak, partials } = setting()
  stream.begin()
  last().say({ ready: true })
  speak('a')
  // Let go too early: never ended. The same socket goes on, told to forget it.
  stream.begin()
  last().say({ partial: '上一句' })
  expect(partials).toEqual([])
  speak('b')
  const first = stream.finish()
  expect(last().sent).toBe('a{"cancel":true}b{"end":true}')

  // The next press comes before the answer: that answer belongs to a socket nobody listens to any more.
  const [old] = lines
  // Rejects the first answer as superseded, which makes the first `finish` upload `b`. The socket
  // still owes an answer, so it is hung up and another is made.
  stream.begin()
  expect(lines).toHaveLength(2)
  last().say({ ready: true })
  speak('c')
  const second = stream.finish()
  old?.onmessage?.({ data: '{"final":"上一句"}' })
  last().say({ final: '这一句' })
  expect(await settled(second)).toBe('这一句')
  expect(await first).toBe('uploaded b')
})

test('an upload that still runs does not take the answer to the next press', async () => {
  const { stream, last, speak, uploads } = setting({ uploadMs: 1000 })
  stream.begin()
  last().say({ ready: true })
  speak('a')
  const first = stream.finish()
  // The error settles what the socket owed, so the next `begin` keeps it, while the first `finish`
  // uploads from 0 to 1000 ms.
  last().say({ error: 'busy' })
  await vi.advanceTimersByTimeAsync(500)
  stream.begin()
  speak('b')
  const second = stream.finish()
  // At 1100 ms the first upload is over. If `answer` were cleared only then, the second press
  // would lose its final and be uploaded too.
  await vi.advanceTimersByTimeAsync(600)
  last().say({ final: '这一句' })
  expect(await settled(second)).toBe('这一句')
  expect(await first).toBe('uploaded a')
  expect(uploads).toEqual(['a'])
})

test('without consent nothing is kept or sent, until it is given again', async () => {
  const { stream, last, lines, speak, uploads } = setting()
  stream.begin()
  last().say({ ready: true })
  speak('a')
  // Drops the audio and hangs up at once, so `b` and the `ping` do nothing and `finish` gets as
  // far as `guardAi`, which throws.
  await setAiConsent(false)
  speak('b')
  stream.ping()
  await expect(stream.finish()).rejects.toThrow(AiConsentError)
  expect(lines).toHaveLength(1)
  expect(last().sent).toBe('a')
  await setAiConsent(true)
  stream.begin()
  expect(lines).toHaveLength(2)
  expect(uploads).toEqual([])
})
