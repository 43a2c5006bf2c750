import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAiConsent } from '@/api/consent'
import { http } from '@/platform/http'
import { askBrain } from './askBrain'

const HELLO = { sessionId: 's', text: '你好' }

let send: (...events: object[]) => void
let close: () => void

beforeEach(async () => {
  await setAiConsent(true)
  vi.useFakeTimers()
  const body = new ReadableStream<Uint8Array>({
    start(stream) {
      send = (...events) =>
        stream.enqueue(new TextEncoder().encode(events.map((one) => `${JSON.stringify(one)}\n`).join('')))
      close = () => stream.close()
    },
  })
  vi.spyOn(http, 'fetch').mockResolvedValue(new Response(body))
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('an answer that begins in time may take longer, and comes with what its end carries', async () => {
  const onSay = vi.fn()
  const asked = askBrain(HELLO, { onSay })
  await vi.advanceTimersByTimeAsync(14_000)
  send({ type: 'delta', text: '你好。' })
  await vi.advanceTimersByTimeAsync(10_000)
  send(
    { type: 'say', text: '你好。' },
    { type: 'say', text: '下好了。' },
    { type: 'end', order: { id: 'o1' }, cart: 'x', nav: 'Menu', actions: [null], final_reply: '别的' },
  )
  close()
  expect(await asked).toMatchObject({
    reply: '你好。下好了。',
    order: { id: 'o1' },
    nav: 'Menu',
    actions: [],
    cart: null,
  })
  expect(onSay.mock.calls.map(([{ text }]) => text)).toEqual(['你好。', '下好了。'])
})

test('an answer is there with its end, however long the connection stays open', async () => {
  const asked = askBrain(HELLO)
  await vi.advanceTimersByTimeAsync(100)
  send({ type: 'end', nav: 'Menu' })
  expect(await asked).toMatchObject({ nav: 'Menu' })
})

test('pings are no answer: the request is given up, and what comes later is not spoken', async () => {
  const onSay = vi.fn()
  const asked = askBrain(HELLO, { onSay }).catch((error) => error)
  send({ type: 'ping' })
  await vi.advanceTimersByTimeAsync(15_000)
  send({ type: 'say', text: '来晚了。' })
  await vi.advanceTimersByTimeAsync(100)
  expect(await asked).toMatchObject({ code: 'brain_timeout' })
  expect(vi.mocked(http.fetch).mock.calls[0]?.[1]?.signal?.aborted).toBe(true)
  expect(onSay).not.toHaveBeenCalled()
})
