import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { http } from '@/platform/http'
import { registerUser } from './account'
import { deliveryMapSource, mediaUrl, openTtsUrl } from './addresses'
import { chatWithLanhe, doujuanWeather } from './companion'
import { setAiConsent } from './consent'
import { writingPolish, writingUploadPhoto } from './drafts'
import { fetchMenu, getMenuRate, onMenu, priceText } from './menu'
import { createOrder, fetchOrderByKey } from './orders'
import { BASE_URL, setToken } from './server'
import { skillsSquare } from './skills'
import { transcribe, transcribeBudgetMs } from './transcribe'
import { tuningRewrite } from './tuning'
import { writingAudio, writingComment, writingDeletePost, writingFeed } from './writing'

const answer = (body: object, status = 200) =>
  vi.spyOn(http, 'fetch').mockImplementation(async () => new Response(JSON.stringify(body), { status }))

const requests = () =>
  vi.mocked(http.fetch).mock.calls.map(([url, request]) => ({ ...request, path: url.replace(BASE_URL, '') }))

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 7, 0, 5), toFake: ['Date'] })
  await setAiConsent(true)
  answer({})
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each<[() => Promise<unknown>, string, string | undefined]>([
  [() => registerUser('138', '1', '牧民'), 'POST /api/auth/register', '{"phone":"138","code":"1","name":"牧民"}'],
  [() => fetchMenu('takeout'), 'GET /api/menu?mode=takeout&cats=all&avail=1', undefined],
  [() => fetchMenu('dine_in'), 'GET /api/menu?cats=all&avail=1', undefined],
  [() => fetchOrderByKey('ord/1?a'), 'GET /api/orders/by-key/ord%2F1%3Fa', undefined],
  [() => chatWithLanhe('c-1', '好'), 'POST /api/chat', '{"sessionId":"c-1","text":"好"}'],
  [() => doujuanWeather(), 'GET /api/doujuan/weather?city=', undefined],
  [() => tuningRewrite('温柔点'), 'POST /api/me/doujuan-tuning/rewrite', '{"text":"温柔点","version":null}'],
  [() => skillsSquare(), 'GET /api/doujuan/skills/square?sort=hot', undefined],
  [() => writingFeed(), 'GET /api/writing/feed?h=0', undefined],
  [() => writingAudio('7'), 'GET /api/writing/posts/7/audio?h=0&g=female&host=doujuan', undefined],
  [() => writingAudio('7', 'male', true), 'GET /api/writing/posts/7/audio?h=0&g=male&poll=1', undefined],
  [() => writingComment('7', '好', ''), 'POST /api/writing/posts/7/comments', '{"body":"好"}'],
  [
    () => writingUploadPhoto('d1', 'AAAA', '羊 群'),
    'POST /api/writing/drafts/d1/photos?caption=%E7%BE%8A%20%E7%BE%A4',
    'AAAA',
  ],
  [() => writingPolish('d1'), 'POST /api/writing/drafts/d1/polish', '{}'],
])('%s', async (call, line, body) => {
  await call()
  const [request] = requests()
  expect(`${request?.method ?? 'GET'} ${request?.path}`).toBe(line)
  expect(request?.body).toBe(body)
})

test('an id can not lead to another path', async () => {
  await writingDeletePost('../../me/delete')
  expect(requests()[0]?.path).toBe('/api/writing/posts/..%2F..%2Fme%2Fdelete')
  for (const id of ['', '.', '..']) await expect(writingDeletePost(id)).rejects.toMatchObject({ code: 'BAD_ID' })
  expect(requests()).toHaveLength(1)
})

test('a reply may trickle in for a minute, but one that falls silent times out', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const bytes = new TextEncoder().encode('{"a":"岚"}')
  const trickle = (count: number) =>
    new ReadableStream({
      start(stream) {
        for (let at = 0; at < count; at++) setTimeout(() => stream.enqueue(bytes.slice(at, at + 1)), 6000 * at)
        if (count === bytes.length) setTimeout(() => stream.close(), 6000 * count)
      },
    })
  for (const count of [bytes.length, 3]) vi.mocked(http.fetch).mockResolvedValueOnce(new Response(trickle(count)))
  const outcomes = Promise.allSettled([writingFeed(), writingFeed()])
  await vi.runAllTimersAsync()
  expect(await outcomes).toMatchObject([{ value: { a: '岚' } }, { reason: { code: 'TIMEOUT' } }])
  expect(requests().map(({ signal }) => signal?.aborted)).toEqual([false, true])
})

test('a reply that was cut off is no empty one', async () => {
  for (const text of ['{"items":[{"id":"a"', '[{"id":']) {
    vi.mocked(http.fetch).mockResolvedValueOnce(new Response(text))
    await expect(fetchMenu()).rejects.toThrow()
  }
})

test('an order keeps the owner it was built for', async () => {
  await setToken('now')
  const items = [{ id: 'shouba', qty: 1 }]
  await createOrder({ items, expectedTotalCents: null })
  await createOrder({ items, idempotencyKey: 'ord-1', token: '', usePoints: true, expectedTotalCents: 7800 })
  await setToken(null)
  const [plain, guest] = requests().filter(({ path }) => path === '/api/orders')
  expect(JSON.parse(plain?.body ?? '')).toEqual({ items, source: 'app_menu', note: '', payment_method: 'pay_at_store' })
  expect(plain?.headers).toMatchObject({ 'x-token': 'now' })
  expect(plain?.headers).not.toHaveProperty('Idempotency-Key')
  expect(JSON.parse(guest?.body ?? '')).toMatchObject({ use_points: true, expected_total_cents: 7800 })
  expect(guest?.headers).toMatchObject({ 'x-token': '', 'Idempotency-Key': 'ord-1' })
})

test('a menu tells its dishes and its rate to whoever asked, and arrives whatever they do with it', async () => {
  const heard = vi.fn(() => {
    throw new Error('listener')
  })
  const stop = onMenu(heard)
  answer({ app_discount_rate: 0.88, items: [{ id: 'a' }] })
  expect(await fetchMenu()).toMatchObject({ app_discount_rate: 0.88 })
  answer({ app_discount_rate: 1 })
  await fetchMenu()
  stop()
  expect(heard.mock.calls).toMatchObject([[[{ id: 'a' }]], [[]]])
  expect(getMenuRate()).toBe(0.88)
  expect([priceText(null), priceText(0)]).toEqual(['¥ -- 待定', '¥ 0'])
})

describe('addresses', () => {
  const spoken = (text: string) => new URL(openTtsUrl(text)).searchParams.get('text')

  test('speech: at most 120 characters, none of them cut in half, the brand by its Chinese name', () => {
    expect(spoken('长'.repeat(200))).toBe('长'.repeat(120))
    expect(spoken(`${'长'.repeat(119)}🐫`)).toBe('长'.repeat(119))
    expect(spoken('欢迎来 L A N h e！')).toBe('欢迎来 岚禾！')
    expect(openTtsUrl('好')).toMatch(/&vo=girl$/)
    expect(openTtsUrl('好', 'a&b')).toMatch(/&host=a%26b$/)
  })

  test('pictures', () => {
    expect([mediaUrl(''), mediaUrl('/a.jpg'), mediaUrl('https://x/a.jpg')]).toEqual([
      null,
      `${BASE_URL}/a.jpg`,
      'https://x/a.jpg',
    ])
    expect(deliveryMapSource('o1', 5)).toEqual({ uri: `${BASE_URL}/api/delivery/o1/map?t=5` })
  })
})

describe('transcription', () => {
  test.each([
    ['m4a', 40_000, 20_000],
    ['m4a', 240_000, 31_000],
    ['m4a', 400_000, 40_000],
    ['pcm', 160_000, 20_000],
  ])('%s of %i characters may take %i ms', (format, characters, ms) => {
    expect(transcribeBudgetMs('A'.repeat(characters), format)).toBe(ms)
  })

  test('only a server without the path is asked in another way', async () => {
    answer({ asr: '来碗面' }).mockImplementationOnce(async () => new Response('', { status: 404 }))
    expect(await transcribe('AAAA')).toBe('来碗面')
    expect(requests().map(({ path }) => path)).toEqual(['/api/transcribe', '/api/voice-chat'])
    expect(requests()[1]?.body).toMatch(/^\{"sessionId":"reg-\d+","audio":"AAAA","format":"m4a"\}$/)

    answer({}, 500)
    await expect(transcribe('AAAA')).rejects.toMatchObject({ status: 500 })
    answer({})
    expect(await transcribe('AAAA')).toBe('')
  })
})
