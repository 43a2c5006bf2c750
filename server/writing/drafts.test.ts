import { afterEach, beforeEach, expect, test } from 'vitest'
import { createApp } from '../app'
import { hearingOf } from '../hearing'
import { pngOf } from '../media/picture'
import { paceOf } from '../routes/writing/drafts'
import { polish } from './polish'
import { postsOf } from './posts'

/** The least that a Word file is: a zip of one "word/document.xml", here with two paragraphs. */
const WORD_FILE = Buffer.from(
  'UEsDBBQAAAAIAExmml1s0e4ZtQAAAPQAAAARAAAAd29yZC9kb2N1bWVudC54bWyzsa/IzVEoSy0qzszPs1Uy1DNQUkjNS85PycxLt1UKDXHT' +
    'tVCyt7Mpt0rJTy7NTc0rUQCqzyu2KrdVyigpKbDS1y9OzkjNTSzWyy9IzQPKpeUX5SaWALlF6frl+UUpBUX5yanFxUDjcnP0jQwMzPRzEzPz' +
    'lEBGJuWnVILoAhBRBCJK7J4u6wCi93tm2eiDuCCyCEwWoKt80dv5tG/+kx3dL2everKr7XFDExYt+jBb9BE+sAMAUEsBAhQDFAAAAAgATGaa' +
    'XWzR7hm1AAAA9AAAABEAAAAAAAAAAAAAAIABAAAAAHdvcmQvZG9jdW1lbnQueG1sUEsFBgAAAAABAAEAPwAAAOQAAAAAAA==',
  'base64',
)

let server: Awaited<ReturnType<typeof createApp>>

beforeEach(async () => {
  server = await createApp()
  paceOf(server.world).polishMs = 0
  for (const id of ['1', '2']) {
    server.world.members.set(id, { id, name: '牧民', phone: '13800138000', points: 0, extra: {} })
    server.world.sessions.set(id, id)
  }
})
afterEach(() => server.app.close())

async function ask(method: 'GET' | 'POST' | 'PATCH' | 'DELETE', path: string, payload?: object | string, token = '1') {
  const headers = { 'x-token': token, 'content-type': typeof payload === 'string' ? 'text/plain' : 'application/json' }
  const reply = await server.app.inject({ method, url: `/api/writing/drafts${path}`, payload, headers })
  return { status: reply.statusCode, ...reply.json() }
}

const create = async (fields: object) => `/${(await ask('POST', '', fields)).draft.id}`

test('a save gets back what was spoken after its revision, and may strike what it knew', async () => {
  const draft = await create({ body: '一' })
  hearingOf(server.world).text = '说的'
  const { rev } = (await ask('POST', `${draft}/append-audio`, { audio: 'AA==', op_id: 'a' })).draft
  expect(await ask('POST', `${draft}/append-audio`, { audio: 'AA==', op_id: 'a' })).toMatchObject({
    duplicate: true,
    draft: { body: '一\n\n说的' },
  })
  const saved = async (body: string, base_rev: number) => (await ask('PATCH', draft, { body, base_rev })).draft
  expect(await saved('一二', rev - 1)).toMatchObject({ body: '一二\n\n说的', merged: ['说的'] })
  expect(await saved('说的一二', rev - 1)).toMatchObject({ body: '说的一二', merged: [] })
  expect(await saved('一二', rev)).toMatchObject({ body: '一二', merged: [] })
  expect((await ask('PATCH', draft, { body: '' }, '2')).status).toBe(404)
})

test.each([
  ['a.txt', Buffer.from('\ufeff你好\r\n妈妈'), { draft: { body: '你好\n妈妈' }, appended_chars: 5, filename: 'a.txt' }],
  ['a.MD', Buffer.from([0xc4, 0xe3, 0xba, 0xc3]), { draft: { body: '你好' } }],
  ['a.docx', WORD_FILE, { draft: { body: '妈妈：\n\n草原下雪了。' } }],
  ['b.docx', Buffer.from('not a zip'), { status: 422, code: 'BAD_DOCX' }],
  ['b.txt', WORD_FILE, { status: 422, code: 'NOT_TEXT' }],
  ['c.txt', Buffer.from(' \n'), { status: 422, code: 'EMPTY_FILE' }],
  ['a.pdf', Buffer.from('%PDF'), { status: 415 }],
])('importing %s', async (filename, bytes, answer) => {
  const contentBase64 = bytes.toString('base64')
  expect(await ask('POST', `${await create({})}/import`, { filename, contentBase64 })).toMatchObject(answer)
})

test('a photo is measured and served, gets a caption later, and keeps one that was typed', async () => {
  const draft = await create({})
  const picture = pngOf(4, 3, () => [0, 0, 0])
  const clip = () => ask('POST', `${draft}/photos`, picture.toString('base64'))
  const [{ photo }, second] = [await clip(), await clip(), await clip()]
  expect(photo).toMatchObject({ width: 4, height: 3, caption: '' })
  expect((await clip()).code).toBe('TOO_MANY_PHOTOS')
  expect((await server.app.inject(photo.url)).rawPayload).toEqual(picture)
  await ask('PATCH', `${draft}/photos/${second.photo.id}`, { caption: '我写的' })
  server.world.now = () => Date.now() + 5000
  expect((await ask('GET', draft)).draft.photos).toMatchObject([
    { caption: expect.stringContaining('月') },
    { caption: '我写的' },
    {},
  ])
})

test.each([
  ['嗯，今天下雪了,呃，我想家了\n那个，就是说明天回', 'ok', '今天下雪了，我想家了。\n\n明天回。'],
  ['卧槽，打 13800138000 找我。妈妈的面好吃', 'fixed', '打 138****8000 找我。妈妈的面好吃。'],
  ['我想妈妈的。不应该死心', 'ok', '我想妈妈的。不应该死心。'],
  ['一起来赌博', 'rejected', undefined],
])('polishing "%s"', (raw, status, body) => {
  const { polished, review } = polish('', raw, 'zh')
  expect([review.status, polished?.body]).toEqual([status, body])
})

test('a letter is published as it was polished and edited, once', async () => {
  const draft = await create({ body: '下雪了，想家' })
  await ask('POST', `${draft}/polish`, {})
  await ask('PATCH', draft, { body: '下雨了，想家' })
  expect((await ask('POST', `${draft}/publish`, {})).code).toBe('NOT_POLISHED')
  expect((await ask('POST', `${draft}/polish`, {})).draft.polished).toEqual({ title: '下雨了', body: '下雨了，想家。' })
  await ask('PATCH', `${draft}/polished`, { title: '雨' })
  const { post } = await ask('POST', `${draft}/publish`, {})
  expect((await ask('POST', `${draft}/publish`, {})).post.id).toBe(post.id)
  expect(postsOf(server.world)).toMatchObject([{ title: '雨', body: '下雨了，想家。' }])
  expect((await ask('GET', '')).drafts).toEqual([])
})

test('a published chapter can be moved but not changed, and the whole book is the rest', async () => {
  const book = await create({ kind: 'book', title: '草原', body: '春' })
  const publish = async (scope: string) => {
    await ask('POST', `${book}/polish`, { scope })
    return (await ask('POST', `${book}/publish`, { scope })).post
  }
  expect((await publish('chapter')).book).toMatchObject({ title: '草原', chapter_idx: 1 })
  expect((await ask('PATCH', book, { body: '改', chapter_idx: 1 })).status).toBe(409)
  expect((await ask('PATCH', book, { title: '大草原', body: '春', chapter_idx: 1 })).status).toBe(200)
  for (const body of ['夏', '秋']) {
    await ask('POST', `${book}/chapters`, {})
    await ask('PATCH', book, { body })
  }
  expect((await ask('POST', `${book}/chapters/reorder`, { order: [1, 1, 2] })).status).toBe(400)
  expect((await ask('POST', `${book}/chapters/reorder`, { order: [3, 1, 2] })).draft).toMatchObject({
    current_chapter: 1,
    chapters: [{ title: '第 1 章' }, { status: 'published' }, {}],
  })
  expect((await ask('DELETE', `${book}/chapters/1`)).draft).toMatchObject({ current_chapter: 1, body: '春' })
  expect(await publish('book')).toMatchObject({ title: '大草原', book: { whole: true, chapters_count: 1 } })
})
