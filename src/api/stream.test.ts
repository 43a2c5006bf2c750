import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { errorText } from '@/lib/errorText'
import { http } from '@/platform/http'
import { createApp } from '../../server/app'
import { setAiConsent } from './consent'
import { type ChatStreamEvent, chatStreamReq } from './stream'

const BODY = { sessionId: 'c-1', text: '来两份手把肉' }

beforeEach(() => setAiConsent(true))
afterEach(() => vi.restoreAllMocks())

/** Sends the turn to this server instead. */
function sendTo(address: string) {
  vi.spyOn(http, 'fetch').mockImplementation((url, request) => fetch(address + new URL(url).pathname, request))
}

test('words arrive while the server is still writing', async () => {
  const { app } = await createApp()
  sendTo(await app.listen({ port: 0, host: '127.0.0.1' }))
  const seen: { at: number; event: ChatStreamEvent }[] = []
  await chatStreamReq(BODY, (event) => seen.push({ at: Date.now(), event }))
  await app.close()

  const [first] = seen
  const last = seen[seen.length - 1]
  expect(last?.event).toMatchObject({ type: 'end', cart: [{ id: 'shouba', qty: 2 }], react: 'happy' })
  expect((last?.at ?? 0) - (first?.at ?? 0)).toBeGreaterThan(300)
  const textOf = (type: string) => seen.map(({ event }) => (event.type === type ? event.text : '')).join('')
  expect(textOf('delta')).toBe(textOf('say'))
})

test("a person reads the app's own words about a failure, never the platform's", async () => {
  const told = () => chatStreamReq(BODY, () => {}).catch(errorText)
  vi.spyOn(http, 'fetch')
    .mockResolvedValueOnce(new Response(''))
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
  expect([await told(), await told()]).toEqual(['网络断了一下，这句没收完', '网络连不上'])
})

describe('a reply as the network delivers it', () => {
  let answer = async (_reply: ServerResponse) => {}
  const server = createServer((_request, reply) => void answer(reply))
  beforeAll(() => new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve)))
  afterAll(() => server.close())

  async function turn(options?: { signal: AbortSignal }, onEvent = (_event: ChatStreamEvent) => {}) {
    sendTo(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)
    const events: string[] = []
    const failure = await chatStreamReq(
      BODY,
      (event) => {
        events.push(event.text ?? event.type)
        onEvent(event)
      },
      options,
    ).catch((error) => error)
    return { events, failure }
  }

  test('a character and a line cut between two chunks arrive whole; what is no event is skipped', async () => {
    const bytes = Buffer.from('\n  \nno json\n17\n {"type":"say","text":"手把肉🍖"} \r\n{"type":"end"}\n{"type":"say"}')
    answer = async (reply) => {
      for (const byte of bytes) {
        reply.write(Buffer.of(byte))
        await pause(0)
      }
      reply.end()
    }
    expect(await turn()).toEqual({ events: ['手把肉🍖', 'end'], failure: undefined })
  })

  test.each([
    ['after the end: the turn is over all the same', '{"type":"end"}\n', undefined],
    ['after an error event: its text has been told', '{"type":"error","error":"没听清"}\n', undefined],
    ['before the end: it may have reached the kitchen', '{"type":"say"}\n', { sent: true, partial: true }],
  ])('the connection breaks %s', async (_when, line, failure) => {
    let breakOff = () => {}
    answer = async (reply) => {
      reply.write(line)
      breakOff = () => void reply.destroy()
    }
    const told = await turn(undefined, () => breakOff())
    if (failure) expect(told.failure).toMatchObject(failure)
    else expect(told.failure).toBeUndefined()
  })

  test('a refusal, and a reply that closes too early', async () => {
    answer = async (reply) => void reply.writeHead(502).end('<html>')
    expect((await turn()).failure).toMatchObject({ message: '流式请求失败 502', sent: true, code: undefined })
    answer = async (reply) => void reply.end('{"type":"ping"}\n{"type":"end"}')
    expect((await turn()).failure).toMatchObject({ code: 'STREAM_CUT', sent: true, partial: false })
  })

  test('after a cancellation nothing more is heard, not even of the chunk in hand', async () => {
    const abort = new AbortController()
    answer = async (reply) => void reply.write('{"type":"say","text":"一"}\n{"type":"say","text":"二"}\n')
    const { events, failure } = await turn({ signal: abort.signal }, () => abort.abort())
    expect(events).toEqual(['一'])
    expect(failure).toMatchObject({ code: 'CANCELLED', message: '这句已经不要了', sent: true })

    expect((await turn({ signal: abort.signal })).failure).toMatchObject({ code: 'CANCELLED', sent: undefined })
  })
})

describe('clocks', () => {
  beforeEach(() => vi.useFakeTimers())
  afterEach(() => vi.useRealTimers())

  const EVERY_10_S = [10, 20, 30, 40, 50, 60, 70, 80]
  const pings = EVERY_10_S.map((second) => [second, { type: 'ping' }] as const)
  const say = (second: number, more = {}) => [second, { type: 'say', text: '好', ...more }] as const

  /** Answers with events at given seconds; without any, no reply ever begins. */
  function play(script: (readonly [number, object])[]) {
    vi.spyOn(http, 'fetch').mockImplementation(async () => {
      if (!script.length) return new Promise(() => {})
      const body = new ReadableStream<Uint8Array>({
        start(stream) {
          for (const [second, event] of script) {
            setTimeout(() => stream.enqueue(new TextEncoder().encode(`${JSON.stringify(event)}\n`)), second * 1000)
          }
        },
      })
      return new Response(body)
    })
  }

  const SLOW = '网络有点慢，没等到厨房回话，请稍后再试'
  test.each([
    ['no reply begins', [], 15, { message: SLOW, sent: true }],
    ['nothing but pings', pings, 20, { message: '豆卷这句想太久了，没等到回话', stage: 'first', partial: false }],
    ['silence after a word', [say(5)], 30, { message: SLOW, partial: true }],
    ['no end', [say(5), ...pings], 60, { message: '这句太久没说完，先停下了', stage: 'turn', partial: true }],
    ['no end after a filler', [say(5, { filler: true }), ...pings], 75, { stage: 'turn' }],
    ['no end after a web search', [say(5, { text: '我上网查查。' }), ...pings], 75, { stage: 'turn' }],
    ['an end without a close', [say(5), [10, { type: 'end' }] as const, ...pings], 35, undefined],
  ])('%s', async (_what, script, seconds, failure) => {
    play(script)
    const start = Date.now()
    let over: number | undefined
    const turn = chatStreamReq(BODY, () => {}).then(
      () => undefined,
      (error) => error,
    )
    void turn.then(() => {
      over = Date.now() - start
    })
    await vi.advanceTimersByTimeAsync(90_000)
    expect(Math.round((over ?? 0) / 1000)).toBe(seconds)
    if (failure) expect(await turn).toMatchObject({ code: 'TIMEOUT', ...failure })
    else expect(await turn).toBeUndefined()
    expect(vi.getTimerCount()).toBe(0)
  })
})
