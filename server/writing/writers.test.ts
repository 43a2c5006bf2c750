import { afterEach, beforeEach, expect, test } from 'vitest'
import { createApp } from '../app'
import { addPost } from './posts'

let server: Awaited<ReturnType<typeof createApp>>

beforeEach(async () => {
  server = await createApp()
  for (const token of ['1', '2']) {
    const id = `${token}-run`
    server.world.members.set(id, { id, name: '牧民', phone: '13800138000', points: 0, extra: {} })
    server.world.sessions.set(token, id)
  }
})
afterEach(() => server.app.close())

const ask = async (method: 'GET' | 'POST' | 'DELETE', path: string, token: string, payload?: object) =>
  (await server.app.inject({ method, url: `/api/writing${path}`, headers: { 'x-token': token }, payload })).json()

test('drawings differ, belong to who asked for them, and run out for the day', async () => {
  server.world.now = () => 0
  const draw = () => ask('POST', '/avatar/generate', '1', { gender: '男', era: '90后', hobbies: [], style: '像素' })
  const { candidates }: { candidates: { id: string; url: string }[] } = await draw()
  const pictures = await Promise.all(candidates.map(({ url }) => server.app.inject(url)))
  expect(new Set(pictures.map(({ rawPayload }) => rawPayload.toString('base64'))).size).toBe(6)
  const choice = { candidate_id: candidates[0]?.id, nickname: '小禾' }
  expect((await ask('POST', '/avatar/choose', '2', choice)).code).toBe('NO_AVATAR')

  for (const left of [3, 2, 1, 0]) expect((await draw()).left_today).toBe(left)
  expect((await draw()).code).toBe('NO_DRAWINGS_LEFT')
  server.world.now = () => 86_400_000
  expect((await draw()).left_today).toBe(4)
})

test.each([
  ['写信人2', 'NICKNAME_TAKEN'],
  ['小\u200b满', 'NICKNAME_TAKEN'],
  ['客\u200b服小王', 'BAD_NICKNAME'],
  ['\u202e\u200b', 'BAD_NICKNAME'],
  ['寫信人 ９', 'BAD_NICKNAME'],
  ['写信人1', undefined],
])('nobody passes for another, or for nobody: %j', async (nickname, code) => {
  const patch = { method: 'PATCH', url: '/api/w/me', headers: { 'x-token': '1' }, payload: { nickname } } as const
  expect((await server.app.inject(patch)).json().code).toBe(code)
})

test('only its author deletes a post', async () => {
  const author = server.world.members.get('1-run')!
  const { id } = addPost(server.world, {
    author,
    title: '雨',
    body: '雨',
    lang: 'zh',
    topic: '',
    photos: [],
    book: null,
  })
  expect((await ask('DELETE', `/posts/${id}`, '2')).code).toBe('NOT_MINE')
  await ask('DELETE', `/posts/${id}`, '1')
  expect((await ask('GET', '/users/1-run', '1')).author).toMatchObject({ mine: true, posts: [] })
})
