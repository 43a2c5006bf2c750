/*
 * Drives the square, a wall of posts whose pages show in iframes, while each test reads or changes
 * the server's state directly through `world`. Every journey goes in by 大家在写 and then works on two
 * layers: `page` for the app's own bars and dialogs, `inPage` for what the visible iframe holds.
 * Failures are planned ahead, so a plan has to stand before the tap that sends its request.
 * Outcomes are checked on the screen and, where a double or a loss would matter, in the stored
 * likes and comments, in which the signed-in member is id '1'.
 */
import type { Page } from '@playwright/test'
import { paceOf } from '../server/routes/writing/drafts'
import { commentersOf } from '../server/writing/commenters'
import { addPost, everyPost, postsOf } from '../server/writing/posts'
import { writerOf } from '../server/writing/writers'
import { expect, type Journey, test } from './app'
import { button, holdBack, signInByKeys } from './steps'

/**
 * Each piece would break a different kind of careless output: a tag in HTML, `</script>` in an
 * inline script, the quote and the backslash in a quoted string, and `$&` in the replacement text
 * of `String.replace`, where it stands for the match.
 */
const MARKUP = '<img src=x onerror=alert(1)></script>"\\ $&'

/** The page on the screen that is in front. */
const inPage = (page: Page) => page.frameLocator('iframe:visible')
/**
 * `exact` counts for string names only; a regular expression has to bring its own `^` and `$`.
 */
const pageButton = (page: Page, name: string | RegExp) => inPage(page).getByRole('button', { name, exact: true })
/**
 * Covered screens can hold the same words, and a second match would make a strict locator fail, so
 * hidden ones are dropped first.
 */
const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true })
const tab = (page: Page, name: string) => page.getByRole('tab', { name })
const member = ({ world }: Journey) => world.members.get('1')!

/**
 * The wait for the level 1 heading matters: the title is already on the wall as a link, so only
 * the heading proves that the post itself has loaded.
 */
async function openPost(page: Page, title: string) {
  await inPage(page).getByRole('link', { name: title }).tap()
  await expect(inPage(page).getByRole('heading', { name: title, level: 1 })).toBeVisible()
}

async function say(page: Page, placeholder: string | RegExp, text: string) {
  await page.getByRole('textbox', { name: placeholder }).fill(text)
  await button(page, '好').tap()
}

test('a post is liked, kept, discussed and passed on in one load of its page, and markup stays text', async ({
  journey,
}) => {
  const { page, world } = journey
  await journey.open({ signedIn: true })
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  commentersOf(world).waitMs = 500
  // A copy with another id, so that the post belongs to someone other than the reader, whose likes
  // and comments are filtered by '1' below.
  const author = { ...member(journey), id: '2', phone: '13900139000' }
  world.members.set('2', author)
  const post = addPost(world, {
    author,
    title: MARKUP,
    body: MARKUP,
    lang: 'zh',
    topic: MARKUP,
    photos: [],
    book: null,
  })
  // Empties the array in place, so the counts below start from 0 whatever `addPost` has put there.
  post.comments.length = 0
  const loads: string[] = []
  // Frames count as navigations too, so this notes the loads of the iframes. It is attached after
  // `open`, which keeps the app's own first load out of the list.
  page.on('request', (request) => request.isNavigationRequest() && loads.push(request.url().replace(journey.url, '')))

  await button(page, '大家在写').tap()
  await openPost(page, MARKUP)
  await expect(inPage(page).getByRole('heading', { name: '评论 0' })).toBeVisible()
  // The like arrives, and the look at the new counts fails once.
  journey.allowConsole(/status of 503/)
  await journey.plan({ path: `/api/w/talk/${post.id}`, status: 503, body: { error: '正忙' } })
  await button(page, '点赞').tap()
  await expect(button(page, '点赞')).toContainText('1')
  await button(page, '收藏').tap()
  await expect(button(page, '收藏')).toContainText('1')

  await button(page, '打字').tap()
  await say(page, '说点什么…', MARKUP)
  const talk = inPage(page).getByRole('region', { name: '评论' })
  await expect(talk.getByText(MARKUP, { exact: true })).toBeVisible()
  // One comment from the reader and one answer from AI 网友 make 2; the reply further down draws
  // another answer, which makes 4.
  await expect(button(page, '看评论')).toContainText('2')
  await expect(talk.getByText('AI 网友', { exact: true })).toBeVisible()
  // The text being visible isn't proof enough: this sees that no element was made from the markup
  // as well.
  await expect(inPage(page).locator('img[src=x]')).toHaveCount(0)

  await pageButton(page, /^回复 /)
    .last()
    .tap()
  await expect(shown(page, /^回复 .+（说或打，松手就发给 Ta）$/)).toBeVisible()
  await say(page, /^回复 .+…$/, '谢谢你')
  await expect(button(page, '看评论')).toContainText('4')
  // Starts an answer and takes it back, so the next words must go out as a comment of their own,
  // with no parent.
  await pageButton(page, '回复 写信人1').first().tap()
  await button(page, '不回复了').tap()
  await say(page, '说点什么…', '再说一句')
  await expect(talk.getByText('再说一句', { exact: true })).toBeVisible()
  const own = post.comments.filter(({ by }) => by === '1')
  // The stored order is own comment, AI answer, own reply, AI answer, own comment. The reply was
  // made by the last button while only two comments stood there, so its parent is `comments[1]`;
  // the other two of the reader's have none.
  expect(own.map(({ parentId }) => parentId)).toEqual([null, post.comments[1]?.id, null])

  await button(page, '转发').tap()
  await expect(page.getByRole('dialog')).toContainText(`${journey.url}/j/w/p/${post.id}`)
  await page.keyboard.press('Escape')
  await pageButton(page, '返回').tap()
  await button(page, '我的主页').tap()
  for (const name of ['收藏', '赞过']) {
    await tab(page, name).tap()
    await expect(button(page, `看这一篇：${MARKUP}`)).toBeVisible()
  }
  // One load for the wall and one for the post: liking, commenting, stepping back and opening 我的主页
  // must add no third.
  expect(loads).toEqual(['/j/w?src=app&nav=1&av=1.5.8', `/j/w/p/${post.id}?src=app&nav=1&av=1.5.8`])
})

test('a comment waits for a page that is slow, or has failed, and the reader can leave', async ({ journey }) => {
  const { page, world } = journey
  journey.allowConsole(/status of 502/)
  await journey.open({ signedIn: true })
  await button(page, '大家在写').tap()
  await journey.plan({ path: '/j/w/p/milk-tea', status: 502 })
  // Holds the post's page until `arrive` is called, which gives the reader time to leave, return
  // and write before anything has loaded.
  const arrive = await holdBack(page, '**/j/w/p/*')
  const toPost = inPage(page).getByRole('link', { name: '姥姥的奶茶' })
  await toPost.tap()
  // Leaves while the load is still held: the app's own 返回 has to work without any help from the
  // page.
  await button(page, '返回').tap()
  await toPost.tap()
  await expect(page.getByLabel('正在打开')).toBeVisible()
  await button(page, '打字').tap()
  await say(page, '说点什么…', '我姥姥也这么熬')
  // There is no page yet that could take the comment, so the app keeps it and shows it as unsent.
  await expect(shown(page, /^还没发出去.*我姥姥也这么熬$/)).toBeVisible()

  arrive()
  await expect(page.getByRole('alert')).toHaveText('这一页没打开')
  await say(page, '说点什么…', '看哭了')
  // The second comment is added below the first, and the failed load has lost neither.
  await expect(shown(page, /^还没发出去.*我姥姥也这么熬\n看哭了$/)).toBeVisible()
  // The held route passes requests straight on once `arrive` has been called, so this try needs no
  // further release.
  await button(page, '再试一次').tap()
  await expect(inPage(page).getByRole('region').getByText('看哭了', { exact: true })).toBeVisible()
  await expect(shown(page, /^还没发出去/)).toBeHidden()
  await expect(button(page, '返回')).toBeHidden()
  // Looks through the comments of every post, so one that was sent twice or landed under the wrong
  // post would show up here too.
  const own = everyPost(world).flatMap(({ comments }) => comments.filter(({ by }) => by === '1'))
  expect(own.map(({ body }) => body)).toEqual(['我姥姥也这么熬', '看哭了'])
})

test("a guest's comment waits through the sign-in and a refusal", async ({ journey }) => {
  const { page, plan } = journey
  journey.allowConsole(/status of 503/)
  await journey.open()
  await button(page, '大家在写').tap()
  await expect(button(page, '我的主页')).toHaveText('我')
  await openPost(page, '姥姥的奶茶')
  await button(page, '打字').tap()
  await say(page, '说点什么…', '我也想喝一碗')
  await pageButton(page, '去登录').tap()
  await expect(shown(page, '还没登录')).toBeVisible()
  await button(page, '用手机号登录').tap()
  await signInByKeys(journey)
  // The sign-in ends on the member's own, still empty page; one step back from there leads to the
  // post.
  await expect(shown(page, /^还没发过。/)).toBeVisible()
  await button(page, '返回').tap()

  await expect(inPage(page).getByRole('status')).toContainText('刚才的话还在')
  // Planned only after the sign-in, so that it meets the first 再发. The second 再发 then gets
  // through.
  await plan({ path: '/api/writing/posts/milk-tea/comments', status: 503, body: { error: '正忙' } })
  await pageButton(page, '再发').tap()
  await expect(inPage(page).getByRole('status')).toContainText('没评论上：正忙')
  await pageButton(page, '再发').tap()
  // A count of exactly 1 rules out both a comment lost on the way and one stored by the refused
  // try as well.
  await expect(inPage(page).getByRole('region').getByText('我也想喝一碗', { exact: true })).toHaveCount(1)
})

test('a comment and a like stand once, although their answers are lost', async ({ journey }) => {
  const { page, plan, world } = journey
  journey.allowConsole(/ERR_/)
  await journey.open({ signedIn: true })
  await button(page, '大家在写').tap()
  await openPost(page, '姥姥的奶茶')
  // The server's own object, not a snapshot: the checks below read from it what the taps have
  // changed since.
  const post = everyPost(world).find(({ id }) => id === 'milk-tea')!
  for (const deed of ['点赞', '收藏']) {
    // The deed is done on the server and only the answer is lost. The path names neither deed, so
    // the same plan serves both turns of the loop.
    await plan({ path: '/api/writing/posts/milk-tea/', method: 'POST', drop: 'after' })
    await button(page, deed).tap()
    await expect(inPage(page).getByRole('status')).toContainText(`没${deed}上`)
    // The app believes that the deed failed, while the server has it already. This tap must
    // confirm it and not switch it off again.
    await button(page, deed).tap()
    await expect(button(page, deed)).toHaveAttribute('aria-selected', 'true')
    await expect(inPage(page).getByRole('status')).toBeHidden()
  }
  // Only the reader's entries are kept from each list: a deed counted twice would give `['1',
  // '1']`, one undone by the second tap an empty list.
  expect([post.likedBy, post.favedBy].map((list) => list.filter((id) => id === '1'))).toEqual([['1'], ['1']])

  await button(page, '打字').tap()
  await plan({ path: '/api/writing/posts/milk-tea/comments', drop: 'after' })
  await say(page, '说点什么…', '我也想喝一碗')
  await pageButton(page, '再发').tap()
  await expect(inPage(page).getByRole('region').getByText('我也想喝一碗', { exact: true })).toHaveCount(1)
  await expect(inPage(page).getByRole('status')).toBeHidden()
  const unsent = inPage(page).getByLabel('没发出去的话')
  // Both answers are lost in turn, which leaves more than one unsent text; the newest is in the
  // last field.
  for (const text of ['看哭了', '真好']) {
    await plan({ path: '/api/writing/posts/milk-tea/comments', drop: 'after' })
    await say(page, '说点什么…', text)
    await expect(unsent.last()).toHaveValue(text)
  }
  // Said anew, in place of the button.
  await say(page, '说点什么…', '真好')
  await expect(unsent).toHaveCount(0)
  await expect(inPage(page).getByRole('region').getByText('真好', { exact: true })).toBeVisible()
  const own = post.comments.filter(({ by }) => by === '1')
  // All three were stored before their answers got lost, so sending them again must add nothing:
  // three comments, not five or six.
  expect(own.map(({ body }) => body)).toEqual(['我也想喝一碗', '看哭了', '真好'])
})

test('on a poor network likes and comments arrive although the reader steps back at once', async ({ journey }) => {
  const { page, world } = journey
  await journey.open({ signedIn: true })
  await button(page, '大家在写').tap()
  const post = everyPost(world).find(({ id }) => id === 'milk-tea')!
  const network = await page.context().newCDPSession(page)
  // Bytes per second for uploads alone; -1 lifts the limit. Downloads stay fast, so pages open as
  // usual while likes and comments crawl.
  const sendAt = (uploadThroughput: number) =>
    network.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 0,
      downloadThroughput: -1,
      uploadThroughput,
    })
  // Read afresh at each poll. The comments are sorted because slow requests may arrive in any
  // order; by character code 我 comes before 看, which gives the order expected at the end.
  const own = () => [
    post.likedBy.includes('1'),
    post.favedBy.includes('1'),
    ...post.comments.flatMap(({ by, body }) => (by === '1' ? body : [])).sort(),
  ]

  // Two visits to the post: the first leaves behind a like alone, the second a 收藏 and two
  // comments.
  for (const deed of [
    () => button(page, '点赞').tap(),
    async () => {
      await button(page, '收藏').tap()
      await button(page, '打字').tap()
      await say(page, '说点什么…', '我也想喝一碗')
      // The app asks the page first whether it takes words, which is quicker than any finger, but not than this test.
      const setsOut = page.waitForRequest((request) => Boolean(request.postData()?.includes('看哭了')))
      await say(page, '说点什么…', '看哭了')
      // Waits for the request to set out, not for its answer; the step back must come while it is
      // still on its way.
      await setsOut
    },
  ]) {
    await openPost(page, '姥姥的奶茶')
    // Slowed only once the post is open, so the limit hits the deeds and not the way there.
    await sendAt(20)
    await deed()
    await page.keyboard.press('Escape')
    await expect(shown(page, '按住说 · 写一篇')).toBeVisible()
    await sendAt(-1)
  }
  // Polled, since the last requests may still be travelling when the loop ends.
  await expect.poll(own).toEqual([true, true, '我也想喝一碗', '看哭了'])
})

test("a guest's answer is still an answer when the page has loaded again for a token", async ({ journey }) => {
  const { page } = journey
  await journey.open()
  await button(page, '大家在写').tap()
  await openPost(page, '姥姥的奶茶')
  await pageButton(page, /^回复 /)
    .first()
    .tap()
  await button(page, '打字').tap()
  await say(page, /^回复 .+…$/, '我也是')
  await pageButton(page, '去登录').tap()
  await expect(shown(page, '还没登录')).toBeVisible()
  // The wait is set up together with the tap; begun after it, it could miss a navigation that
  // starts at once.
  await Promise.all([
    page.waitForEvent('request', (request) => request.isNavigationRequest()),
    button(page, '返回').tap(),
  ])
  await expect(inPage(page).getByRole('status')).toContainText('刚才的话还在')
  // The document is a new one by now, so both the words and the comment they answer must have been
  // carried over from the old one.
  await expect(inPage(page).getByRole('textbox')).toHaveValue('我也是')
  await expect(inPage(page).locator('.answered')).toHaveCount(1)
  await expect(button(page, '不回复了')).toBeVisible()
})

test('the ways out of the square', async ({ journey }) => {
  const { page, url, world } = journey
  paceOf(world).polishMs = 0
  await journey.open({ signedIn: true })
  const draft = { data: { body: '写到一半的信' }, headers: { 'x-token': 'journey-token' } }
  // Stored straight on the server under the member's token, so the wall has an unfinished letter
  // to offer without anyone typing it.
  await page.request.post(`${url}/api/writing/drafts`, draft)
  await button(page, '大家在写').tap()
  async function visit(name: string | RegExp, title: string) {
    await pageButton(page, name).tap()
    // Seen, not only there: a square that was covered for less than a frame doesn't notice that it is shown again.
    await expect(page.getByRole('heading', { name: title }).first()).toBeInViewport()
    // Listened for before going back, because the answer may come before the button below is seen.
    const loadedAnew = page.waitForResponse('**/api/w/me')
    await page.goBack()
    await expect(button(page, '我的主页')).toBeVisible()
    // Until then, the browser may still put the wall back to where it was left.
    await loadedAnew
  }

  await visit(/做一个你/, '做一个你')
  await visit('＋ 写一篇', '做一个你')
  // Until now ＋ 写一篇 led to 做一个你. With a picture set, the same writer gets through to the letter
  // itself.
  writerOf(member(journey)).avatarUrl = '/avatar.png'
  await visit(/^接着写 › 写到一半的信/, '说给豆卷听')
  await visit('我写过的', '写信人1')
  await visit('叠汉堡', 'zad')
  await visit('看菜单', '看图点餐')

  // The wall is where it was left.
  await expect(pageButton(page, '看菜单')).toBeInViewport()
  await pageButton(page, '家里的味道').scrollIntoViewIfNeeded()
  await expect(pageButton(page, '家里的味道')).toBeInViewport()
  await pageButton(page, '家里的味道').tap()
  // The wall now shows one topic, and a letter from outside it must be gone.
  await expect(inPage(page).getByRole('link', { name: '阳台上的薄荷' })).toHaveCount(0)
  await pageButton(page, '＋ 写一篇').tap()
  await expect(page.getByRole('textbox', { name: '正文', exact: true })).toHaveValue('写到一半的信')
  await button(page, '整理并发布').tap()
  await button(page, '就这样发').tap()
  await expect(tab(page, '作品 1')).toBeVisible()
  // The draft was stored without a topic; the letter gets it from the wall's filter that was on
  // when ＋ 写一篇 was tapped.
  expect(postsOf(world)).toMatchObject([{ topic: '家里的味道' }])
  await button(page, '回豆卷首页').tap()
  await expect(button(page, '菜单')).toBeVisible()
})

test("one's own page: a load that fails, an edit that is refused, and a long list to its end", async ({ journey }) => {
  const { page, world, plan } = journey
  journey.allowConsole(/status of (400|503)/)
  await journey.open({ signedIn: true })
  writerOf(member(journey)).bio = '白天上班'
  // 45 letters are more than the 20 cards that show at first, so the rest has to be fetched by
  // scrolling.
  for (let number = 1; number <= 45; number++) {
    const letter = { title: `第 ${number} 封`, body: '下雪了', lang: 'zh', topic: '', photos: [], book: null }
    addPost(world, { ...letter, author: member(journey) })
  }
  await button(page, '大家在写').tap()
  // Lets the wall settle first: it asks `/api/w/me` as well and could use up the failure meant for
  // 我的主页.
  await expect(pageButton(page, /做一个你/)).toBeVisible()
  await plan({ path: '/api/w/me', status: 503, body: { error: '正忙' } })
  await button(page, '我的主页').tap()
  await expect(page.getByRole('alert')).toHaveText('正忙')
  await button(page, '刷新').tap()
  await expect(tab(page, '作品 45')).toBeVisible()
  await expect(page.getByRole('alert')).toBeHidden()

  const name = page.getByRole('textbox', { name: /^网名/ })
  await button(page, '编辑资料').tap()
  await expect(page.getByRole('textbox', { name: /^一句介绍/ })).toHaveValue('白天上班')
  await name.fill('岚禾客服')
  await button(page, '保存').tap()
  await expect(page.getByRole('dialog', { name: '没改成' })).toContainText('太像官方')
  await button(page, '好').tap()
  // A refusal must leave the form open with the refused name in it, so that it can be changed and
  // not typed anew.
  await expect(name).toHaveValue('岚禾客服')
  await name.fill('树下的人')
  await button(page, '保存').tap()
  await expect(name).toBeHidden()
  await expect(page.getByRole('heading', { name: '树下的人' })).toBeVisible()

  const cards = button(page, /^看这一篇：/)
  await expect(cards).toHaveCount(20)
  // Each round scrolls to the card that is last at that moment and counts again; rounds fail and
  // repeat until the list has grown from 20 to 45.
  await expect(async () => {
    await cards.last().scrollIntoViewIfNeeded()
    expect(await cards.count()).toBe(45)
  }).toPass()
  await button(page, '看这一篇：第 1 封').tap()
  await expect(inPage(page).getByRole('heading', { name: '第 1 封' })).toBeVisible()
})
