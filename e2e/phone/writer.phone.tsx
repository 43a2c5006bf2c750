import { beforeAll, expect, jest, test } from '@jest/globals'
import { StackActions } from '@react-navigation/native'
import { fireEvent, screen } from '@testing-library/react-native/pure'
import { Share } from 'react-native'
import { setAiConsent } from '@/api/consent'
import { writingMe } from '@/api/writing'
import { screens } from '@/app/screens'
import { files } from '@/platform/files'
import { auth } from '@/services/account/auth'
import { navigator } from '@/services/navigation'
import { outside } from './native/outside'
import { library, picked } from './native/pictures'
import { sharedFiles } from './native/share'
import { answer, arriveAt, control, holdBack, press, see, stack, start, type, until } from './phone'

const PHONE = '13900139000'

async function openAnew(name: string, params?: object) {
  if (navigator.canGoBack()) navigator.dispatch(StackActions.popToTop())
  await arriveAt('Home')
  navigator.dispatch(StackActions.push(name, params))
  await arriveAt(name)
}

async function tellTheBar(text: string) {
  await openAnew('WritingSquare')
  await press('打字')
  await type(/^想写什么，打几句/, text)
  await press('好')
}

async function publishOneLetter(title: string) {
  await press('就这样发')
  await arriveAt('WritingMe')
  await see(`看这一篇：${title}`)
  expect(stack()).toEqual(['Home', 'WritingSquare', 'WritingMe'])
  expect(await writingMe()).toMatchObject({ drafts: 0, posts_list: [{ title }] })
}

beforeAll(async () => {
  // The real one takes its words out of the route at once.
  screens.DoujuanFace = { screen: () => null }
  await control('writing', { polishMs: 0 })
  await start({ member: true })
})

test("a new member's sentence becomes one letter through the avatar maker, which keeps no photo", async () => {
  library.holds = '/9j/4AAQ'
  await tellTheBar('下雪了，想家')
  for (const words of ['男', '80后', '骑马', '上传一张喜欢的照片（可不传）']) await press(words)
  await answer('传一张喜欢的照片', '去相册选')
  await see('用这张当参考（点一下拿掉）')
  await press('让豆卷照这些画出来')
  await press(/^第 1 个头像/)
  expect(picked.list().map(({ name }) => name)).toEqual([])
  await press('就它了')
  // Pinyin may be longer than the name that it becomes.
  for (const name of ['zhu zai xue li de ren', '雪里人']) {
    await type('网名', name)
    expect((await see('网名')).props.value).toBe(name)
  }
  await press('好了，去写')
  await publishOneLetter('下雪了')
  await until(() => expect(auth.getSnapshot().user?.writer_avatar_url).toBeTruthy())
})

test.each([
  ['点外卖', 'Menu', undefined],
  ['点餐', 'Home', undefined],
  ['玩游戏', 'Legal', { title: '苇溪庄街坊', path: '/j/prep?src=app&av=1.5.8' }],
  ['写长文', 'WritingEditor', { mode: 'talk', at: expect.any(Number) }],
  ['叫醒我', 'DoujuanAlarm', undefined],
  ['帮我做事', 'DoujuanFace', { say: '你能帮我做哪些事', at: expect.any(Number) }],
  ['跳个舞', 'DoujuanFace', { say: '跳个舞', at: expect.any(Number) }],
])('the chip %s opens %s', async (chip, route, params) => {
  await openAnew('WritingSquare')
  await press(chip)
  await arriveAt(route)
  expect(navigator.getCurrentRoute()?.params).toEqual(params)
})

test('more writing than the share sheet takes as a text goes there as a file', async () => {
  const markdown = '雪'.repeat(300_000)
  await control('reply', { path: '/api/writing/me/export', body: { markdown } })
  await openAnew('WritingMine')
  await press(/^导出我全部的/)
  await until(() => expect(sharedFiles).toMatchObject([{ mimeType: 'text/plain' }]))
  expect(Buffer.from(await files.readBase64(sharedFiles[0]!.uri), 'base64').toString()).toBe(markdown)
})

test('my writing lists the letter and hands it to the share sheet', async () => {
  const share = jest.spyOn(Share, 'share').mockResolvedValue({ action: 'sharedAction' })
  await openAnew('WritingMine')
  await see('换个头像')
  await press(/^导出我全部的/)
  await until(() => expect(share.mock.calls[0]?.[0].message).toContain('下雪了，想家。'))
  await press('下雪了')
  await arriveAt('WritingPost')
})

test('a choice that is accepted after the user has left replaces no other screen', async () => {
  await openAnew('WritingAvatar', { nickname: '走开的人' })
  await press('现成的头像 1')
  const letAnswer = holdBack('/api/writing/avatar/choose')
  // `press` would wait until the button's work is done.
  fireEvent.press(await see('好了，去写'))
  await openAnew('About')
  letAnswer()
  await until(() => expect(auth.getSnapshot().user?.writer_avatar_url).toMatch(/preset-1$/))
  expect(stack()).toEqual(['Home', 'About'])
})

test("an author's page: books, photos and AI writers on its cards, and at most eight AI recipients", async () => {
  const post = { excerpt: '…', created_at: '2025-03-07T18:30:00Z', likes: 1, comments: 2, ai_comments: 0 }
  const author = {
    id: 'x',
    name: '某人',
    posts_count: 2,
    recipients: 0,
    followers: 5,
    ai_followers: Array.from({ length: 10 }, (_, index) => ({ key: `k${index}`, name: `网友${index}` })),
    posts: [
      { ...post, id: 1, title: '书名', book: { title: '四季', chapter_idx: 2, chapter_title: '' }, readers_today: 0 },
      {
        ...post,
        id: 2,
        title: '整本',
        book: { whole: true, chapters_count: 3, chapter_title: '末章' },
        photo_count: 2,
        readers_today: 4,
        is_ai: true,
        author: { name: '小满', avatar_url: '/a.png' },
      },
    ],
  }
  await control('reply', { path: '/api/writing/users/x', body: { author } })
  await openAnew('WritingAuthor', { id: 'x' })
  for (const text of [
    /^写了 2 封信\s0 位收信人$/,
    '《四季》第 2 章',
    '书名',
    /^♡ 1\s💬 2\sAI 0$/,
    '一本书 · 共 3 章',
    '整本',
    /^夹了 2 张照片\s今天 4 人读过\s♡ 1/,
    '小满 · AI 网友',
  ]) {
    await see(text)
  }
  expect(screen.getAllByText('03·08')).toHaveLength(1)
  expect(screen.getByText('小', { includeHiddenElements: true })).toBeTruthy()
  expect(screen.getAllByLabelText(/^网友\d$/)).toHaveLength(8)
})

test.each([
  ['WritingMine', 'me', (page: object) => page],
  ['WritingAuthor', 'users/x', (author: object) => ({ author })],
  ['WritingAgent', 'agents/x', (agent: object) => ({ agent })],
])('%s draws what it can of a reply with fields of the wrong kind', async (route, path, wrapped) => {
  const posts = [null, { id: 1, title: '还看得见', author: { name: 7 }, book: { chapter_title: {} } }]
  const lists = { posts, posts_list: posts, commented_posts: posts, drafts_list: {}, ai_followers: '无' }
  await control('reply', {
    path: `/api/writing/${path}`,
    body: wrapped({ ...lists, name: 7, display_name: 7, bio: {} }),
  })
  await openAnew(route, { id: 'x', key: 'x' })
  await see('还看得见')
})

test("without consent to the AI an author's page loads, and a commenter's asks", async () => {
  await setAiConsent(false)
  await openAnew('WritingAuthor', { id: 'w1' })
  await press('老马倌')
  await until(() => screen.getByText('需要先同意把内容交给 AI 处理', { includeHiddenElements: true }))
  await press('好的，开始聊')
  await openAnew('WritingAgent', { key: 'laoma' })
  await see('搬去冬营地')
})

test("a guest's sentence becomes one letter through the sign-in", async () => {
  await openAnew('WritingMine')
  await auth.logout()
  await arriveAt('Register')
  expect(stack()).toEqual(['Home', 'Register'])

  await tellTheBar('门口的树还在')
  await press('留手机号，寄出这封信')
  await press('打字输入')
  await type('手机号', PHONE)
  await press('发送')
  await see(/^验证码已发到 139/)
  await type('短信验证码', outside.world.codes.get(PHONE)?.code ?? '')
  await press('确认')
  await publishOneLetter('门口的树还在')
})
