import { standIn } from '@testing/standIn'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAiConsent, subscribeAiConsent } from '@/api/consent'
import { setToken } from '@/api/server'
import { http } from '@/platform/http'
import { liveOf } from '../../../server/routes/restaurant/live'
import { createLiveChat, type LiveChat } from './liveChat'

let server: Awaited<ReturnType<typeof standIn>>
let chat: LiveChat
let stop = () => {}

const texts = () => chat.getSnapshot().map(({ text }) => text)
const reads = () => server.sent.filter(({ method }) => method === 'GET').length

async function open() {
  stop = chat.start()
  await server.until(() => texts().length > 0)
}

beforeEach(async () => {
  server = await standIn()
  vi.useRealTimers()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  // The feed stays silent: what is shown comes from the reads and replies that a test lets through.
  vi.stubGlobal(
    'WebSocket',
    class {
      close() {}
    },
  )
  server.world.members.set('1', { id: '1', name: '牧民8000', phone: '13800138000', points: 0, extra: {} })
  server.world.sessions.set('token', '1')
  await setToken('token')
  await setAiConsent(true)
  chat = createLiveChat()
})

afterEach(async () => {
  stop()
  await server.stop()
})

test('without consent nothing is read and nothing asked; with it the chat is read at once, then every 5 s', async () => {
  await setAiConsent(false)
  let asked = false
  const stopListening = subscribeAiConsent(({ asking }) => {
    asked ||= asking
  })
  stop = chat.start()
  await vi.advanceTimersByTimeAsync(20_000)
  stopListening()
  expect([reads(), asked]).toEqual([0, false])

  await setAiConsent(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(reads()).toBe(1)
  await vi.advanceTimersByTimeAsync(5000)
  stop()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(reads()).toBe(2)
})

test('a sent message follows the last 60', async () => {
  liveOf(server.world).messages = Array.from({ length: 70 }, (_, n) => ({
    id: `m${n}`,
    name: '巴特尔',
    text: `${n}`,
    author_id: 'g1',
  }))
  await open()
  await chat.send('几点关门')
  expect([texts().length, texts()[0], texts().at(-1)]).toEqual([61, '10', '几点关门'])
})

/** The server answers the next request now, but the phone hears it only when the returned function is called. */
function delayReply() {
  const { fetch } = http
  let deliver = () => {}
  const delivered = new Promise<void>((resolve) => {
    deliver = resolve
  })
  vi.spyOn(http, 'fetch').mockImplementationOnce(async (url, request) => {
    const text = await (await fetch(url, request)).text()
    await delivered
    return Object.assign(new Response(), { text: async () => text })
  })
  return async () => {
    deliver()
    await vi.advanceTimersByTimeAsync(0)
  }
}

test('a message that a read has brought already is not added again', async () => {
  await open()
  const deliver = delayReply()
  const sending = chat.send('几点关门')
  await server.until(() => texts().includes('几点关门'))
  await deliver()
  await sending
  expect(texts().filter((text) => text === '几点关门')).toHaveLength(1)
})

test('a block takes all messages of their author, and an older read does not bring them back', async () => {
  await open()
  const deliver = delayReply()
  await server.until(() => reads() === 2)
  await chat.block('g4')
  await deliver()
  expect(chat.getSnapshot().map(({ authorId }) => authorId)).toEqual(['g1', 'g2', 'g3', 'g1'])
})
