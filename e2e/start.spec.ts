/*
 * Checks how the app comes up and how it carries on when something is missing: the first start
 * with splash and consent, a recorded refusal, a link with words, the browser's back button, and
 * code files that can't be fetched. What the phone remembers is set through the options of
 * `journey.open`, and lost code is played by aborting routes. Such routes and the console errors
 * they cause must be in place before `open`, and they are lifted again before the next try.
 */
import { expect, test } from './app'
import { button, fromDrawer, tell, watchFor } from './steps'

test('the first start plays the splash, asks for consent and reaches the first screen', async ({ journey }) => {
  const { page } = journey
  await journey.open({ fresh: true })
  await page.getByText('跳过').waitFor()
  await expect(page.locator('video')).toBeVisible()
  await page.getByText('跳过').click()

  const accept = page.getByText('同意并继续')
  await expect(accept).toBeVisible()
  await page.getByText('不同意', { exact: true }).click()
  await expect(page.getByText('不同意将无法使用岚禾。')).toBeVisible()
  await accept.click()
  await expect(page.getByText('按住说话')).toBeVisible()

  // The consent has been stored, so a second load must go straight to the talk button.
  await page.reload()
  await expect(page.getByText('按住说话')).toBeVisible()
  await expect(page.getByText('跳过')).toBeHidden()
})

test('the splash ends by itself', async ({ journey }) => {
  await journey.open({ fresh: true })
  // The line stands only briefly, so the page is told to note it before it comes; `watchFor`
  // throws if it shows already.
  const lineWritten = await watchFor(journey.page, '从草原到你手机里，用了三秒。▍')
  await lineWritten({ timeout: 30_000 })
  await expect(journey.page.getByText('同意并继续')).toBeVisible({ timeout: 15_000 })
})

test('a recorded refusal keeps words on the phone, and the question comes back', async ({ journey }) => {
  const { page } = journey
  await journey.open({ storage: { lanhe_ai_consent_v1: 'no' } })
  const asked: string[] = []
  // Matches `/api/chat-stream` as well, so no way of asking the companion goes unnoticed.
  page.on('request', (request) => void (request.url().includes('/api/chat') && asked.push(request.url())))
  await tell(journey, '来两份手把肉')
  await expect(page.getByText('让豆卷听懂你说的话')).toBeVisible()
  await page.getByText('查看详情 ›').click()
  await expect(page.getByText('发给谁')).toBeVisible()
  await page.getByText('好的，开始聊').click()
  await expect(page.getByText('让豆卷听懂你说的话')).toBeHidden()

  // The phone has looked into the menu by itself.
  await expect(page.getByText(/^没开豆卷 AI，我先在菜单里帮你找到了/)).toBeVisible()
  await button(page, /手把肉/).tap()
  await expect(page.getByRole('radio', { name: '前腿' })).toBeVisible()
  // Still empty at the very end: not even the tap on 好的，开始聊 has sent the words that were typed
  // before it.
  expect(asked).toEqual([])
})

test('a link with words shows them first, and opens only on yes', async ({ journey }) => {
  const { page } = journey
  // The `link` value is a percent-encoded address whose `say` part holds the words 给我点十份.
  await journey.open({
    path: '/?link=lanhe%3A%2F%2Fdoujuan%2Fface%3Fsay%3D%E7%BB%99%E6%88%91%E7%82%B9%E5%8D%81%E4%BB%BD',
  })
  await expect(page.getByText('给我点十份')).toBeVisible()
  await page.getByRole('button', { name: '不说' }).click()
  await expect(page.getByText('按住说话')).toBeVisible()
})

test("the browser's back button goes back inside the app", async ({ journey }) => {
  const { page } = journey
  await journey.open()
  await fromDrawer(journey, '菜单点餐')
  await expect(page.getByLabel('把手把肉加入购物车')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('按住说话')).toBeVisible()
})

test('a screen whose code can not be fetched says so, and opens at the next try', async ({ journey }) => {
  const { page } = journey
  journey.allowConsole(/ERR_FAILED/)
  // The name of the built file carries a changing part, hence the `*`. An aborted request appears
  // in the console as ERR_FAILED.
  await page.route('**/MenuScreen-*.js', (route) => route.abort())
  await journey.open()
  await fromDrawer(journey, '菜单点餐')
  await expect(page.getByRole('alert')).toHaveText('这一页没打开')
  // Without this the second try would be aborted too. No reload follows: the app itself has to
  // fetch the file again.
  await page.unrouteAll()
  await button(page, '再试一次').tap()
  await expect(page.getByLabel('把手把肉加入购物车')).toBeVisible()
})

test('the chat comes to life when the network is back, although its later code was missed', async ({ journey }) => {
  const { page } = journey
  journey.allowConsole(/ERR_FAILED/)
  await page.route('**/__common-*.js', (route) => route.abort())
  await journey.open()
  await tell(journey, '来两份手把肉')
  await expect(page.getByText(/连不上|网络/)).toBeVisible()
  await page.unrouteAll()
  // Sent in the same load of the app, so the chat must fetch what it missed and not stay with the
  // first failure.
  await tell(journey, '来一份手把肉')
  await expect(button(page, '看看豆卷拎的篮子')).toBeVisible()
  await fromDrawer(journey, '菜单点餐')
  // One item, from 来一份. The earlier order for two never arrived and must not be added now.
  await expect(button(page, '豆卷拎的篮子，1 件')).toBeVisible()
})
