import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStore } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { commentOf } from './post'
import { createReader, type ReaderParams } from './reader'

const BODY = Array.from(
  { length: 40 },
  (_none, n) => `第${n}段。${'风从北边来，羊群往南走。'.repeat(1 + (n % 4))}`,
).join('\n')
const QUEUE = ['a', 'b', 'c']
const STRANGER = commentOf({ id: 'c1', author: { id: 7, name: '路人' } })

/** What the server says of the post, the paths that it refuses, and what it was asked. */
let post: object
let refused: RegExp | null
let status: number
let asked: string[]
let told: string[]

beforeEach(async () => {
  vi.useFakeTimers()
  post = { id: 'b', body: BODY }
  refused = null
  status = 503
  asked = []
  told = []
  await storage.remove('lanhe_food_prompt_day')
  vi.stubGlobal('fetch', async (url: string, { method = 'GET', body = '' }) => {
    const path = new URL(url).pathname.replace('/api/', '').replace('writing/posts/', '')
    const request = `${method} ${path}${body.includes('"completed":true') ? ' completed' : ''}`
    asked.push(request)
    const ok = !refused?.test(request)
    const reply = ok ? { post, liked: true, likes: 4, comment: { id: 'mine' } } : { error: '正忙' }
    return { ok, status: ok ? 200 : status, headers: new Headers(), text: async () => JSON.stringify(reply) }
  })
  // Whoever is asked presses the second button: the one that deletes or blocks.
  vi.spyOn(dialogs, 'show').mockImplementation(async ({ title, message, buttons }) => {
    if (!buttons) told.push(`${title}：${message}`)
    return 1
  })
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const settle = (ms = 1) => vi.advanceTimersByTimeAsync(ms)
const times = (request: string) => asked.filter((one) => one === request).length

async function open(params: Partial<ReaderParams> = {}, userId = '1', seen = true) {
  const effects = { replace: vi.fn(), leave: vi.fn(), signIn: vi.fn(), seen: createStore(seen) }
  const reader = createReader({ id: 'b', ...params }, { width: 360, height: 740 }, { ...effects, userId: () => userId })
  const close = reader.open()
  await settle()
  const { book } = reader
  const toEnd = async () => {
    book.show(book.getSnapshot().pages.length - 1)
    await settle()
  }
  return { ...effects, reader, book, discussion: reader.discussion, close, toEnd }
}

test('the bar keeps the first character of the page on the screen, and closing it comes back to the page', async () => {
  const { reader, book } = await open()
  book.show(4)
  const before = book.getSnapshot().pages
  const first = before[4]!.offset
  reader.listen(true)
  const { pages, index } = book.getSnapshot()
  expect(pages.length).toBeGreaterThan(before.length)
  expect([pages[index]!.offset < first, first < pages[index + 1]!.offset]).toEqual([true, true])
  book.show(index)
  reader.listen(false)
  expect(book.getSnapshot().index).toBe(4)
})

test('the sign-off’s own page outlasts a like, a reload and a window that changes no offset', async () => {
  post = { id: 'b', body: '一行。\n'.repeat(11) }
  const { reader, book, discussion, toEnd } = await open()
  await toEnd()
  await discussion.like()
  expect([reader.getSnapshot().post?.likes, times('GET b')]).toEqual([4, 1])
  reader.reload()
  await settle()
  reader.resize({ width: 362, height: 741 })
  const { pages, index } = book.getSnapshot()
  expect(pages[index]?.signOnly).toBe(true)
})

test('the end is reported once, and at once for a single page', async () => {
  const { book, toEnd } = await open()
  expect(asked).toEqual(['GET b', 'POST b/read'])
  await toEnd()
  book.show(0)
  await toEnd()
  expect(times('POST b/read completed')).toBe(1)
  post = { id: 'b', body: '' }
  await open()
  expect(times('POST b/read completed')).toBe(2)
})

test.each([
  ['food', [true, false, true]],
  ['care', [true, true, true]],
])('a %s prompt waits for the last page: today, today again, tomorrow', async (kind, expected) => {
  post = { id: 'b', body: BODY, doujuan_care: { kind } }
  const shown: boolean[] = []
  for (const days of [0, 0, 1]) {
    vi.setSystemTime(Date.now() + days * 86_400_000)
    const { reader, toEnd } = await open()
    expect(reader.getSnapshot().careShown).toBe(false)
    await toEnd()
    shown.push(reader.getSnapshot().careShown)
    reader.hideCare()
    reader.reload()
    await settle()
    expect(reader.getSnapshot().careShown).toBe(false)
  }
  expect(shown).toEqual(expected)
})

test('a load that fails is tried again, and takes no letter away unless that is gone', async () => {
  refused = /GET/
  const { reader } = await open()
  expect(reader.getSnapshot()).toMatchObject({ error: '正忙', post: null })
  refused = null
  await settle(4000)
  const before = reader.getSnapshot()
  expect(before).toMatchObject({ error: '', post: { id: 'b' } })

  refused = /GET/
  reader.reload()
  await settle()
  expect(reader.getSnapshot()).toBe(before)
  refused = null
  post = { ...post, likes: 9 }
  await settle(4000)
  expect(reader.getSnapshot().post?.likes).toBe(9)

  refused = /GET/
  status = 404
  reader.reload()
  await settle(60_000)
  expect([reader.getSnapshot().error, times('GET b')]).toEqual(['正忙', 5])
})

test('a lost letter that nobody sees, as on a locked phone, is asked for again without a timer', async () => {
  vi.stubGlobal('fetch', vi.fn(fetch).mockRejectedValueOnce(new TypeError('Network request failed')))
  const { reader } = await open({ autoListen: true }, '1', false)
  expect(reader.getSnapshot()).toMatchObject({ error: '', post: { id: 'b' } })
})

test('a fresh post is looked at again until the screen closes', async () => {
  const { close } = await open({ justPublished: true })
  await settle(4000)
  close()
  await settle(12_000)
  expect(times('GET b')).toBe(2)
})

test.each([[undefined], [['a', 'c']], [['a', 'b']]])('no letter follows in the queue %j', async (queue) => {
  expect((await open({ queue })).reader.onNext).toBeUndefined()
})

test('the sleep timer goes along to the next letter, and ends with the bar', async () => {
  const sleep = { minutes: 15, endsAt: Date.now() + 60_000 }
  const { reader, replace } = await open({ queue: QUEUE, autoListen: true, sleep })
  reader.onNext?.(reader.getSnapshot().sleep)
  expect(replace.mock.calls).toEqual([[{ id: 'c', queue: QUEUE, autoListen: true, sleep }]])
  reader.listen(false)
  reader.listen(true)
  expect(reader.getSnapshot().sleep).toBeUndefined()
})

test('a comment goes once, shows at once, and leaves what was typed meanwhile', async () => {
  const { reader, discussion } = await open()
  discussion.type(' 写得真好')
  const sending = [discussion.send(), discussion.send()]
  discussion.type(' 写得真好还有')
  expect(await Promise.all(sending)).toEqual([true, false])
  expect(reader.getSnapshot().post?.comments).toMatchObject([{ id: 'mine' }])
  expect(discussion.getSnapshot()).toMatchObject({ draft: '还有', sending: false })
  await settle(300)
  expect([times('POST b/comments'), times('GET b')]).toEqual([1, 2])
})

test('a like and a comment outlast an answer that was made before them', async () => {
  const { reader, discussion } = await open()
  const old = post
  const { fetch } = globalThis
  let arrive = () => {}
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const reply = await fetch(...request)
    if (request[1]?.method !== 'POST') await new Promise<void>((resolve) => (arrive = resolve))
    return reply
  })
  reader.reload()
  await settle()
  await discussion.like()
  discussion.type('你好')
  await discussion.send()
  arrive()
  await settle()
  expect(reader.getSnapshot().post).toMatchObject({ ...old, liked: true, likes: 4, comments: [{ id: 'mine' }] })
})

test('a reply without the comment leaves it typed', async () => {
  const { discussion } = await open()
  vi.stubGlobal('fetch', async () => new Response('{}'))
  discussion.type('你好')
  const sending = discussion.send()
  await settle()
  expect(await sending).toBe(false)
  expect(discussion.getSnapshot().draft).toBe('你好')
})

test('what fails is told and changes nothing', async () => {
  const { reader, discussion, leave } = await open()
  const before = reader.getSnapshot()
  refused = /./
  discussion.type('你好')
  await discussion.send()
  await discussion.like()
  await discussion.removeMine()
  await discussion.onCommentLongPress(STRANGER)
  expect(told).toEqual(['评论没发出去：正忙', '没点上：正忙', '没删成：正忙', '没拉黑成：正忙'])
  expect(reader.getSnapshot()).toBe(before)
  expect(discussion.getSnapshot()).toMatchObject({ draft: '你好', sending: false })
  expect(leave).not.toHaveBeenCalled()
})

test('what the server did is not told as failed, nor done twice, when only the answer was lost', async () => {
  const { reader, discussion, leave } = await open()
  refused = /POST|GET/
  discussion.type('你好 ')
  expect(await discussion.send()).toBe(false)
  post = { ...post, liked: true, likes: 5, comments: [{ id: 'c2', body: '你好', author: { id: 1 } }] }
  refused = /POST/
  expect(await discussion.send()).toBe(true)
  await discussion.like()
  expect(reader.getSnapshot().post).toMatchObject({ likes: 5, comments: [{ id: 'c2' }] })
  expect([discussion.getSnapshot().draft, times('POST b/comments')]).toEqual(['', 1])

  // The same words once more are another comment.
  discussion.type('你好')
  expect(await discussion.send()).toBe(false)
  refused = /DELETE/
  status = 404
  await discussion.removeMine()
  expect(leave).toHaveBeenCalledOnce()
  expect(told).toEqual(['评论没发出去：正忙', '评论没发出去：正忙'])
})

test.each([
  ['a guest', '', STRANGER],
  ['its author', '7', STRANGER],
  ['anyone, on an AI’s comment', '1', { ...STRANGER, is_ai: true }],
])('no menu opens for %s', async (_who, userId, comment) => {
  await (await open({}, userId)).discussion.onCommentLongPress(comment)
  expect(dialogs.show).not.toHaveBeenCalled()
})
