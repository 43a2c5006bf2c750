import { runInContext } from 'node:vm'
import { beforeAll, expect, jest, test } from '@jest/globals'
import { CommonActions, StackActions } from '@react-navigation/native'
import { fireEvent, screen } from '@testing-library/react-native/pure'
import { RefreshControl } from 'react-native'
import { WebView } from 'react-native-webview'
import { auth } from '@/services/account/auth'
import { navigator } from '@/services/navigation'
import { cart } from '@/services/ordering/cart'
import { rememberWriterProfile } from '@/services/writing/writerProfile'
import { outside } from './native/outside'
import { webPage } from './native/webView'
import { arriveAt, control, press, see, stack, start, type, until } from './phone'

const QUERY = 'src=app&nav=1&av=1.5.8'

/** Gives the page that a step has loaded. */
async function loadedBy(step: () => void) {
  const before = webPage
  step()
  await until(() => expect(webPage).not.toBe(before))
  return webPage
}

async function openSquare() {
  if (navigator.canGoBack()) navigator.dispatch(StackActions.popToTop())
  await arriveAt('Home')
  return loadedBy(() => navigator.navigate('WritingSquare'))
}

beforeAll(async () => {
  await start({ member: true })
  rememberWriterProfile({ has_profile: true })
})

test('the square gets the token, leads to no other site, and only its own pages are heard', async () => {
  const square = await openSquare()
  expect(square.window.location.href).toBe(`${outside.url}/j/w?${QUERY}`)
  expect(square.atStart).toEqual({ token: 'phone-token', globals: ['LANHE_APP_OPEN', 'LANHE_APP_NAV', 'LANHE_APP_GO'] })
  square.window.__lanheToken = jest.fn()
  runInContext(screen.UNSAFE_getByType(WebView).props.injectedJavaScript, square.window)
  expect(square.window.__lanheToken.mock.calls).toEqual([['phone-token']])
  for (const url of ['https://elsewhere.test/', `${outside.url}@evil.test/`, 'tel:110']) square.follow(url)
  expect(webPage).toBe(square)

  square.follow('data:text/html,hello')
  expect(webPage.atStart).toEqual({ token: undefined, globals: [] })
  webPage.post({ type: 'open_me' })
  webPage.follow(`${outside.url}/m?from=w`)
  await arriveAt('Menu')
  expect(stack()).toEqual(['Home', 'WritingSquare', 'Menu'])
})

test.each([
  [{ type: 'open_post', id: 42 }, 'WritingRead', { id: '42' }],
  [{ type: 'write' }, 'WritingEditor', { mode: 'talk', at: expect.any(Number) }],
  [{ type: 'write', topic: '题'.repeat(45) }, 'WritingEditor', expect.objectContaining({ topic: '题'.repeat(30) })],
  [{ type: 'edit_draft', id: 7 }, 'WritingEditor', { draftId: '7' }],
  [{ type: 'game', g: 'g' }, 'Legal', { title: 'zad', path: '/g?src=app&av=1.5.8' }],
  [{ type: 'game', g: 'x' }, 'Legal', { title: '豆卷备菜', path: '/j/prep?src=app&av=1.5.8' }],
  [{ type: 'avatar' }, 'WritingAvatar', { next: 'WritingMe' }],
])('the message %j opens %s, and once for two taps', async (message, route, params) => {
  const square = await openSquare()
  for (const type of ['open_post', 'edit_draft', 'go', 'constructor']) square.post({ type })
  square.post(message)
  square.post(message)
  await arriveAt(route)
  expect(navigator.getCurrentRoute()?.params).toEqual(params)
  expect(stack()).toHaveLength(3)
})

test('a double tap on a shortcut opens one face screen', async () => {
  await openSquare()
  const dance = await see('跳个舞')
  fireEvent.press(dance)
  await arriveAt('DoujuanFace')
  fireEvent.press(dance)
  expect(stack()).toEqual(['Home', 'WritingSquare', 'DoujuanFace'])
})

test("a post's bar shows what the page reports and hands it taps and words, without loading it again", async () => {
  const square = await openSquare()
  const page = await loadedBy(() => square.post({ type: 'open_post', id: 'a/b?' }))
  expect(page.window.location.href).toBe(`${outside.url}/j/w/p/a%2Fb%3F?${QUERY}`)
  await press('点赞')
  await press('打字')
  for (const text of ['来早了', '又来早了']) {
    await type('说点什么…', text)
    await until(() => screen.getByDisplayValue(text))
    await press('好')
  }
  await see(/^还没发出去.*来早了 又来早了$/)
  await press('说话')

  const heard = jest.fn()
  Object.assign(page.window, { __lanheAct: heard, __lanheSend: heard })
  page.post({ type: 'counts', liked: true, likes: 12345, ai_likes: 3, favs: 20000, comments: {} })
  for (const text of ['1.2万 · AI 3', '2万', '0']) await see(text)
  for (const name of ['点赞', '收藏', '看评论', '转发']) await press(name)

  const words = '"\'\\\n\u2028); throw 1; //'
  page.post({ type: 'reply', name: '其其格' })
  await see('按住说 · 回复 Ta')
  await press('打字')
  await type('回复 其其格…', ` ${words} `)
  await until(() => screen.getByDisplayValue(/throw/))
  await press('好')
  await press('不回复了')
  await see('1.2万 · AI 3')
  expect(heard.mock.calls.flat()).toEqual(['来早了', '又来早了', 'like', 'fav', 'cm', 'share', words, 'unreply'])
  expect(webPage).toBe(page)

  const next = await loadedBy(() => page.post({ type: 'open_post', id: 'next' }))
  expect(screen.queryByText('2万')).toBeNull()
  next.post({ type: 'back' })
  next.post({ type: 'back' })
  await see('2万')
  expect(stack()).toEqual(['Home', 'WritingSquare', 'WritingRead'])
})

test("one's own page is pulled to reload, and draws what it can of fields of the wrong kind", async () => {
  await openSquare()
  await press('我的主页')
  await see('写信人1')
  const posts = [null, { id: 1, title: '还看得见', tone: -1, cover: { url: '/a.png', w: 'x' }, author: 7 }]
  const me = { name: {}, bio: [], lanhe_no: 0, stats: { ai_likes: 3 }, member: { coupon: {} }, posts, drafts: '无' }
  await control('reply', { path: '/api/w/me', body: { me } })
  screen.UNSAFE_getByType(RefreshControl).props.onRefresh()
  await see('看这一篇：还看得见')
  await see('另有 AI 网友的赞 3 · AI 粉丝 0（AI，不算真人）')

  await press('编辑资料')
  await type(/^网名（/, '树下的人')
  await press('保存')
  await see('树下的人')
  await press('点外卖')
  await arriveAt('Menu')
  expect(cart.getSnapshot().dineMode).toBe('delivery')
})

test('after a sign-out nothing of the member shows, and the next page has no token', async () => {
  const square = await openSquare()
  await press('我的主页')
  await see('树下的人')
  await auth.logout()
  await see('还没登录')
  expect(screen.queryByText('树下的人')).toBeNull()
  square.follow(`${outside.url}/j/w`)
  expect(webPage.atStart.token).toBe('')
})

test('a square with nothing under it leads to the writing home', async () => {
  navigator.dispatch(CommonActions.reset({ routes: [{ name: 'WritingSquare' }] }))
  await arriveAt('WritingSquare')
  await press('回豆卷首页')
  await arriveAt('WritingHome')
})
