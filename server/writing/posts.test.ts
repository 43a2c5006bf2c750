import { afterEach, beforeEach, expect, test } from 'vitest'
import { createApp } from '../app'
import { AGENTS } from '../seed/writingAgents'
import { addPost, everyPost } from './posts'
import type { detailOf, summaryOf } from './postViews'

type Summary = ReturnType<typeof summaryOf>

let server: Awaited<ReturnType<typeof createApp>>
let now: number

beforeEach(async () => {
  server = await createApp()
  now = Date.parse('2026-03-07T04:00:00Z')
  server.world.now = () => now
  for (const id of ['1', '2']) {
    server.world.members.set(id, { id, name: '牧民', phone: '13800138000', points: 0, extra: {} })
    server.world.sessions.set(id, id)
  }
})
afterEach(() => server.app.close())

async function ask(method: 'GET' | 'POST' | 'PATCH', path: string, payload?: object, token = '1') {
  const url = path.startsWith('/') ? path : `/api/writing/${path}`
  return (await server.app.inject({ method, url, payload, headers: { 'x-token': token } })).json()
}

const open = async (id: string, token = '1'): Promise<ReturnType<typeof detailOf>> =>
  (await ask('GET', `posts/${id}`, undefined, token)).post
const comment = (id: string, body: string, parent_id?: string, token = '1') =>
  ask('POST', `posts/${id}/comments`, { body, parent_id }, token)
const idsOf = (posts: Summary[]) => posts.map(({ id }) => id)
const me = async () => (await ask('GET', '/api/w/me')).me

function publish(body: string, by = '1') {
  const author = server.world.members.get(by)!
  return addPost(server.world, { author, title: '信', body, lang: 'zh', topic: '', photos: [], book: null }).id
}

test('every seeded letter is read whole: its comments are by someone, its photos are served', async () => {
  for (const { id, comments, likedBy } of everyPost(server.world)) {
    const post = await open(id)
    expect(post.title && post.body, id).toMatch(/^(?!.*---).+$/s)
    expect(post.comments, id).toHaveLength(comments.length)
    expect(post.likes + post.ai_likes, id).toBeGreaterThanOrEqual(likedBy.length)
    for (const { url } of post.photos) expect((await server.app.inject(url)).statusCode, url).toBe(200)
  }
  const { comments } = await open('milk-tea')
  expect(comments.slice(0, 4).map(({ parent_id }) => parent_id)).toEqual([null, comments[0]?.id, comments[1]?.id, null])
  expect(await open('never-rained')).toMatchObject({ is_ai: true, author: { persona: 'jieqi' } })
})

test('the cursor gives each post once, also those of one instant, while new ones arrive', async () => {
  for (const body of ['一', '二', '三']) publish(body)
  const all = everyPost(server.world).map(({ id }) => id)
  const got: string[] = []
  for (let before: string | null = ''; before !== null; publish('新')) {
    const page = await ask('GET', `feed?limit=2&before=${before}`)
    got.push(...idsOf(page.posts))
    before = page.next_before
  }
  expect(got).toEqual(all)
})

test('a bedtime story is recommended at night, until it has been finished', async () => {
  const first = async (hour: number): Promise<Summary> => (await ask('GET', `feed?h=${hour}`)).recommended[0]
  expect((await first(15)).topic).not.toBe('睡前')
  const { id, topic } = await first(23)
  expect(topic).toBe('睡前')
  await ask('POST', `posts/${id}/read`, { completed: true })
  expect((await first(23)).id).not.toBe(id)
})

test('AI commenters come one after another, quote the letter, and are counted apart', async () => {
  const id = publish('下雪了，想家。')
  expect((await me()).posts).toMatchObject([{ just_published: true, coming: true, comments: 0, ai_likes: 0 }])
  now += 3000
  expect((await open(id)).comments).toHaveLength(1)
  now += 6000
  expect((await open(id)).comments).toMatchObject([
    { is_ai: true, author: { persona: 'yeban' }, body: expect.stringContaining('「想家」') },
    { author: { persona: 'jieqi' }, body: expect.stringContaining('「下雪了」') },
    {},
  ])
  expect(await me()).toMatchObject({
    posts: [{ coming: false }],
    stats: { likes: 0, followers: 0, ai_likes: 3, ai_followers: 3 },
  })
})

test('who answers: the one spoken to, no joker in grief, and only concern where there is danger', async () => {
  await ask('POST', '/control/commenters', { waitMs: 0 })
  const spokenTo = (await open('milk-tea')).comments.find(({ author }) => author?.persona === 'laoma')
  const reply = (await comment('milk-tea', '下雪那天我也熬了', spokenTo?.id)).comment
  expect((await open('milk-tea')).comments.at(-1)).toMatchObject({ parent_id: reply.id, author: { persona: 'laoma' } })

  const voicesOn = async (body: string) => (await open(publish(body))).comments.map(({ author }) => author?.persona)
  expect(await voicesOn('我的猫胖了')).toContain('dengzi')
  expect(await voicesOn('我的猫去世了')).not.toContain('dengzi')
  expect(await voicesOn('It snowed all day.')).toEqual(['penpal'])
  const concern = { body: expect.stringContaining('12356') }
  expect((await open(publish('下雪了，不想活了'))).comments).toMatchObject([concern])
  await comment('mint', '我也不想活了')
  expect((await open('mint')).comments).toMatchObject([{}, concern])
})

test.each([
  [' ', undefined, 'EMPTY_COMMENT'],
  ['好'.repeat(501), undefined, 'TOO_LONG'],
  ['找我 13800138000', undefined, 'LOOKS_LIKE_AN_AD'],
  ['好', 'milk-tea-0', 'NO_COMMENT'],
])('a comment is refused (%#)', async (body, parent, code) => {
  expect((await comment('mint', body, parent)).code).toBe(code)
})

test('a block hides letters, threads and pages both ways', async () => {
  const [mine, theirs] = [publish('我的'), publish('他的', '2')]
  await comment('mint', '真好', undefined, '2')
  now += 3000
  await ask('POST', '/api/social/blocks/2')
  expect((await ask('GET', '/api/social/blocks')).users).toMatchObject([{ name: '写信人2' }])
  expect(idsOf((await ask('GET', 'feed')).posts)).not.toContain(theirs)
  expect(idsOf((await ask('GET', 'feed', undefined, '2')).posts)).not.toContain(mine)
  expect((await open('mint')).comments).toEqual([])
  expect((await open('mint', 'guest')).comments).toHaveLength(2)
  for (const { key } of AGENTS) {
    expect(idsOf((await ask('GET', `agents/${key}`)).agent.commented_posts)).not.toContain(theirs)
  }
  expect((await ask('GET', 'users/2')).code).toBe('BLOCKED')
  expect((await comment(mine, '喂', undefined, '2')).code).toBe('BLOCKED')
})

test("likes and favourites toggle, and go with a deleted account's comments", async () => {
  expect(await ask('POST', 'posts/mint/like')).toMatchObject({ liked: true, likes: 2 })
  await ask('POST', 'posts/last-bus/fav')
  expect(await me()).toMatchObject({ liked: [{ id: 'mint' }], favs: [{ id: 'last-bus' }] })
  expect(await ask('POST', 'posts/last-bus/fav')).toMatchObject({ faved: false, favs: 0 })
  await comment('mint', '真好')
  await ask('POST', '/api/me/delete')
  expect(await open('mint', '2')).toMatchObject({ likes: 1, comments: [] })
})

test('a reader counts once a day, and an opened letter leaves the inbox', async () => {
  await ask('POST', 'users/2/follow')
  const [one, other] = [publish('一', '2'), publish('二', '2')]
  for (const token of ['1', '1', 'guest']) await ask('POST', `posts/${one}/read`, { cid: 'c' }, token)
  expect((await open(one)).readers_today).toBe(2)
  expect(idsOf((await ask('GET', 'inbox')).posts)).toEqual([other])
  await ask('POST', 'inbox/seen', {})
  expect((await ask('GET', 'inbox')).unread).toBe(0)
  expect(idsOf((await ask('GET', 'feed/following')).posts)).toEqual([other, one])
  now += 86_400_000
  expect((await open(one)).readers_today).toBe(0)
})

test('the companion offers an ear before a dish, and nothing after most letters', async () => {
  expect((await open('milk-tea')).doujuan_care).toMatchObject({ kind: 'food', item: { id: 'milk_tea' } })
  expect((await open('voice-message')).doujuan_care?.kind).toBe('care')
  expect((await open(publish('喝着奶茶就哭了'))).doujuan_care?.kind).toBe('care')
  expect((await open('last-bus')).doujuan_care).toBeNull()
})

test('the profile changes only in what is sent, and not at all when a part is refused', async () => {
  const edit = (patch: object) => ask('PATCH', '/api/w/me', patch)
  await edit({ bio: '夜里写字' })
  expect((await edit({ nickname: '井边人' })).me).toMatchObject({ name: '井边人', bio: '夜里写字' })
  expect((await edit({ nickname: '小满', bio: '' })).code).toBe('NICKNAME_TAKEN')
  expect((await edit({ nickname: '桥头人', bio: '加微信' })).code).toBe('LOOKS_LIKE_AN_AD')
  expect(await me()).toMatchObject({ name: '井边人', bio: '夜里写字' })
})

test("the jury's ticker counts the members' votes", async () => {
  await ask('POST', '/api/jury/t2/votes', { side: 0 })
  expect((await ask('GET', '/api/jury/hot?limit=2')).items).toMatchObject([{ human_votes: 0 }, { human_votes: 1 }])
})
