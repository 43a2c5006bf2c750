/*
 * Walks through the member's page, its orders and consents, signing out, deleting the account, and
 * the full-screen pages it opens. Most checks are made twice over, on the screen and in the
 * server's world or the phone's storage, since either could be right alone. Failures are planned
 * before the tap that meets them, and a retry then goes through. The sign-out and deletion tests
 * first leave traces and see them shown, so that their absence later means something.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { companionOf } from '../server/companion/turns'
import { memoryOf, noteTurn } from '../server/memory'
import { menuOf } from '../server/ordering/menu'
import { ordersOf, payOrder, placeOrder } from '../server/ordering/orders'
import { claimPacket } from '../server/ordering/promotions'
import { moveCash } from '../server/routes/member/storedValue'
import { expect, type Journey, test } from './app'
import {
  backAgain,
  button,
  expectPageFollows,
  fromDrawer,
  holdBack,
  holdUntil,
  lookAgain,
  MAY_NOTIFY,
  scheduled,
  signInByKeys,
  tell,
} from './steps'

const GAME = '🎮 玩游戏 · 苇溪庄街坊'

/**
 * Screens that lie under the current one can still be in the page, so hidden matches are left out.
 */
const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true })
/**
 * The spread makes a plain object of the storage, which can be carried out of the page.
 */
const stored = (page: Page) => page.evaluate(() => ({ ...localStorage }) as Record<string, string>)
const frameOf = (page: Page) => page.frameLocator('iframe')
const backButton = (page: Page) => page.getByLabel(/back/i).filter({ visible: true })

async function answer(page: Page, title: string, choice: string) {
  await page.getByRole('dialog', { name: title }).getByRole('button', { name: choice, exact: true }).tap()
}

/** A member with an order in the kitchen, a coupon and some cash. */
async function openAsRegular({ open, world }: Journey, storage = {}) {
  await open({ signedIn: true, storage })
  const member = world.members.get('1')!
  companionOf(world).pace = 0
  // Tests below look for "✅ 已接单", so the order must not move on while they run.
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  const items = menuOf(world)
    .dishes.slice(0, 3)
    .map(({ id }) => ({ id, qty: 2 }))
  // The order is paid as soon as it is placed; an unpaid one would show as waiting for payment
  // instead.
  payOrder(world, placeOrder(world, member, 'k', { items, payment_method: 'wechat' }))
  claimPacket(world, member, 'weekly_fries')
  // The amount is in hundredths: 12,301 is shown as ¥ 123.01.
  moveCash(world, member, '充值', 12_301)
  return member
}

test("a member's page: the card, the orders, and what 豆卷 remembers", async ({ journey }) => {
  const { page, world } = journey
  const member = await openAsRegular(journey)
  // Only this call gets the changed clock, through a copy of the world. The turn is filed under
  // 2020-05-01, the day that is forgotten further down.
  noteTurn({ ...world, now: () => Date.parse('2020-05-01T12:00:00+08:00') }, member, 'weather')
  await tell(journey, '以后记住我少辣')
  await expect(shown(page, '我心里有数了')).toBeVisible()
  await fromDrawer(journey, '会员与订单')
  for (const text of ['牧民8000 138****8000', '¥ 123.01', '✅ 已接单', '1 元薯条红包']) {
    await expect(shown(page, text)).toBeVisible()
  }

  await button(page, /^豆卷怎么叫我：主人/).tap()
  const field = page.getByRole('textbox', { name: '豆卷怎么叫我' })
  await expectPageFollows(page, field, 400)
  await field.fill('老王')
  await button(page, '好').tap()
  await expect(button(page, /^豆卷怎么叫我：老王/)).toBeVisible()

  journey.allowConsole(/503/)
  // Meets the first tap on the switch, which must then stand as before. The second tap reaches the
  // server.
  await journey.plan({ path: '/api/me/personalization', method: 'POST', status: 503 })
  const personal = page.getByRole('switch', { name: '个性化推荐' })
  await personal.tap()
  await answer(page, '没改成', '好')
  await expect(personal).toBeChecked()
  await personal.tap()
  await expect.poll(() => memoryOf(member).personalised).toBe(false)

  await button(page, '豆卷记住的我（查看 / 删除）').tap()
  await button(page, '忘掉：口味 · 少辣').tap()
  await expect(shown(page, '口味 · 少辣')).toBeHidden()
  // Forgetting one item must leave the others, so the last order is still remembered here.
  await expect(shown(page, /^上次点了/)).toBeVisible()
  await button(page, '一键清空').tap()
  await answer(page, '清空豆卷的记忆？', '清空')
  await expect(shown(page, /^还没记住什么/)).toBeVisible()
  // The notes by day outlive the clearing of the items and are taken away one at a time.
  await button(page, '忘掉：2020-05-01 · 聊了 1 句，说到天气。').tap()
  await expect.poll(() => memoryOf(member).days.has('2020-05-01')).toBe(false)
  expect(memoryOf(member).items).toEqual([])

  await page.context().grantPermissions(['clipboard-write'])
  await button(page, /转发给朋友/).tap()
  const copied = page.getByRole('dialog', { name: '邀请好友来岚禾' })
  await expect(copied).toContainText('填我的：13800138000')
  await answer(page, '邀请好友来岚禾', '好')

  // 120 letters without a space have nowhere to break by themselves. The difference of widths
  // below is 0 only if the box wraps them rather than growing sideways.
  const text = `https://lanhe.example/${'long'.repeat(30)}`
  await journey.plan({ path: '/api/promo/home', body: { share: { text } } })
  await button(page, /转发给朋友/).tap()
  await expect(copied).toContainText(text)
  expect(await copied.evaluate((box) => box.scrollWidth - box.clientWidth)).toBe(0)
})

test('orders that come late take no press meant for another row, and are there at once on the next visit', async ({
  journey,
}) => {
  const { page, world } = journey
  // The clock is installed before the app opens, so that the page's timers run on it from the
  // start.
  await page.clock.install()
  await journey.open({ signedIn: true })
  const items = [{ id: menuOf(world).dishes[0]!.id, qty: 1 }]
  // Each letter is the key of an order of its own, which gives the five unpaid rows counted at the
  // end.
  for (const key of 'abcde') placeOrder(world, world.members.get('1')!, key, { items, payment_method: 'wechat' })
  const unpaid = button(page, /等你付款/)
  const menuRow = button(page, '🍔 去点餐')

  const answer = await holdBack(page, '**/api/my/orders')
  await fromDrawer(journey, '会员与订单')
  await expect(shown(page, '正在查你的订单…')).toBeVisible()
  // Measured while the orders are still missing. Once they are in, another row may lie at this
  // point.
  const { x, y } = (await menuRow.boundingBox())!
  // However slow this test is, the finger comes down just after the orders.
  await page.clock.pauseAt(Date.now() + 1000)
  answer()
  await unpaid.last().waitFor()
  // A press at the old point, as a finger already on its way would make it. A locator's tap would
  // look for the row again and miss the case.
  await page.touchscreen.tap(x + 50, y + 20)
  await page.clock.resume()
  await lookAgain(page)
  // The menu row is still in view, so the press opened neither an order nor the menu.
  await expect(menuRow).toBeVisible()

  await menuRow.tap()
  // This answer is never let go, so the five rows can only come from what the app kept since the
  // last visit.
  await holdBack(page, '**/api/my/orders')
  await fromDrawer(journey, '会员与订单')
  await expect(unpaid).toHaveCount(5)
  await unpaid.first().tap()
  await expect(button(page, /^立即付款/)).toBeVisible()
})

test('a guest withdraws both consents, and reads the lists and who runs the app', async ({ journey }) => {
  const { page } = journey
  const profile = { cloudBodyConsent: true, shareBody: true }
  await journey.open({ storage: { 'lanhe_slim_v1:guest': JSON.stringify({ profile }) } })
  await fromDrawer(journey, '我的订单')
  await expect(shown(page, /^注册即会员：注册就送一份薯条/)).toBeVisible()
  await expect(button(page, /退出登录|账号注销|转发给朋友|豆卷记住的我/)).toHaveCount(0)

  await button(page, /^身体数据共享/).tap()
  await answer(page, '撤回身体数据共享', '撤回')
  await expect(button(page, /^身体数据共享/)).toBeHidden()
  // Withdrawing the shared body data has to reach the stored profile as well as the row on the
  // screen.
  expect(JSON.parse((await stored(page))['lanhe_slim_v1:guest']!).profile.cloudBodyConsent).toBe(false)

  await lookAgain(page)
  await button(page, /^AI 数据共享：已同意/).tap()
  await answer(page, '撤回 AI 数据共享', '撤回')
  await expect(button(page, /^AI 数据共享：未同意/)).toBeVisible()

  await button(page, '权限清单').tap()
  await expect(shown(page, '准点闹钟')).toBeVisible()
  await page.goBack()
  // Holding the row opens the inner dialog, while the plain tap below opens the page about the
  // app.
  await holdUntil(button(page, '关于岚禾'), page.getByRole('dialog', { name: '岚禾内部通道' }))
  await answer(page, '岚禾内部通道', '取消')
  await button(page, '关于岚禾').tap()
  await expect(shown(page, '版本 1.3.0')).toBeVisible()
})

/** Leaves traces in the chat, the basket, the butler's book and the body record. */
async function liveALittle(journey: Journey) {
  const { page } = journey
  const body = JSON.stringify({ profile: { goal: 'cut', cloudBodyConsent: true } })
  // The profile is stored under the key of member 1, so the consent belongs to the account and not
  // to the guest.
  await openAsRegular(journey, { ...MAY_NOTIFY, 'lanhe_slim_v1:u:1': body })
  await tell(journey, '提醒我后天八点交房租')
  await expect(shown(page, /^.*记下了/).first()).toBeVisible()
  await tell(journey, '来一份薯条')
  await expect(button(page, /购物车|篮子|买单|结账/).first()).toBeVisible()
  await fromDrawer(journey, '会员与订单')
  await expect(shown(page, '1 样')).toBeVisible()
  await expect(shown(page, '✅ 已接单')).toBeVisible()
  await expect(button(page, /^身体数据共享/)).toBeVisible()
}

/** `ringing` are the reminders in the phone's own list, which ring until another member signs in. */
async function expectNoTraceShown(journey: Journey, ringing: string[] = []) {
  const { page } = journey
  // Not filtered by visibility, so a trace left in a hidden screen is found too.
  const traces = page.getByText(/交房租|来一份薯条|牧民8000|已接单|123\.01|1 样|身体数据共享/)
  await expect(shown(page, '还没注册')).toBeInViewport()
  // Given a list, toHaveText wants exactly these elements in this order; an empty list means that
  // there are none.
  await expect(traces).toHaveText(ringing)
  await button(page, '🐫 回豆卷首页').tap()
  await button(page, '菜单').tap()
  await expect(shown(page, '还没跟豆卷说过话')).toBeVisible()
  await expect(traces).toHaveText(ringing)
}

test('after a sign-out the next user sees nothing of the first, who finds it all again', async ({ journey }) => {
  const { page, world } = journey
  await liveALittle(journey)
  journey.allowConsole(/503/)
  // The first sign-out fails and must say so. The second goes through, and the server is left with
  // no session.
  await journey.plan({ path: '/api/auth/logout', status: 503 })
  await button(page, '退出登录').tap()
  await answer(page, '退出失败', '好')
  await button(page, '退出登录').tap()
  await expectNoTraceShown(journey, ['主人，该交房租了。豆卷记着呢。'])
  expect(world.sessions.size).toBe(0)

  await button(page, '我的订单').tap()
  await button(page, '🍔 zad').tap()
  // Greeted as a passer-by, the guest's game has not kept the name of the member before.
  await expect(frameOf(page).getByText('今天掌勺：路过的街坊')).toBeVisible()
  await page.goBack()
  await button(page, '手机号一分钟注册 →').tap()
  // The same member signs in again, and the order and the consent that were hidden from the guest
  // come back.
  await signInByKeys(journey)
  await expect(shown(page, '✅ 已接单')).toBeVisible()
  await expect(button(page, /^身体数据共享/)).toBeVisible()
})

test('a deleted account is gone from the server and the phone; a refusal touches nothing', async ({ journey }) => {
  const { page, world } = journey
  await liveALittle(journey)
  // Kept for comparing the client id, which has to be a new one after the deletion.
  const before = await stored(page)
  // One reminder is scheduled now, so the empty list after the deletion shows that it was
  // cancelled.
  expect(await scheduled(page, 'butler_note')).toHaveLength(1)
  const deleteIt = async () => {
    await button(page, '账号注销').tap()
    await answer(page, '永久注销账号', '确定注销')
  }

  journey.allowConsole(/409/)
  await journey.plan({ path: '/api/me/delete', status: 409, body: { error: '还有一单没取' } })
  await deleteIt()
  await expect(page.getByRole('dialog', { name: '注销失败' })).toContainText('还有一单没取')
  await answer(page, '注销失败', '好')
  // After the refusal the reminder is still in the butler's book and the basket still holds its
  // dish.
  expect((await stored(page))['lanhe_butler_v1:u:1']).toContain('交房租')
  await expect(shown(page, '1 样')).toBeVisible()

  await deleteIt()
  await answer(page, '注销完成', '好')
  await expectNoTraceShown(journey)
  expect(await scheduled(page, 'butler_note')).toEqual([])
  const after = await stored(page)
  // Joining an entry gives "key,value", so the pattern searches the names of the keys as well as
  // what they hold.
  expect(Object.entries(after).filter((entry) => /u:1|交房租|8000|journey-token/.test(entry.join()))).toEqual([])
  expect(after.lanhe_client_id).not.toBe(before.lanhe_client_id)
  // The order itself stays on the server, but no longer points to a member.
  expect(ordersOf(world).all).toMatchObject([{ memberId: null }])

  await button(page, '登录或注册').tap()
  await signInByKeys(journey)
  await fromDrawer(journey, '会员与订单')
  await expect(shown(page, '还没有订单，去让岚禾整点好吃的。')).toBeVisible()
  // Signing in after the deletion makes a new member, numbered 2, with no orders; the first is not
  // revived.
  expect([...world.members.keys()]).toEqual(['2'])
})

test('a deletion whose reply was lost is finished at the next start', async ({ journey }) => {
  const { page, world } = journey
  await liveALittle(journey)
  journey.allowConsole(/401|ERR_/)
  // The request is fetched to its end before the reply is dropped. Aborting at once would leave
  // the account undeleted, which is another case.
  await page.route('**/api/me/delete', (route) => route.fetch().then(() => route.abort()))
  await button(page, '账号注销').tap()
  await answer(page, '永久注销账号', '确定注销')
  await answer(page, '注销失败', '好')
  // The app has just reported a failure, yet the server has already deleted the member.
  expect(world.members.size).toBe(0)
  await page.reload()
  // Nobody taps anything after the reload, so the start alone has to clear the phone.
  await expect.poll(async () => JSON.stringify(await stored(page))).not.toMatch(/u:1|交房租|8000|journey-token/)
})

test('the full-screen game knows its member, asks the app for things, and hears back first', async ({ journey }) => {
  const { page } = journey
  await journey.open({ signedIn: true })
  await fromDrawer(journey, '会员与订单')
  await button(page, GAME).tap()
  const game = frameOf(page)
  const press = (name: string) => game.getByRole('button', { name }).tap()
  await expect(game.getByText('今天掌勺：牧民8000')).toBeVisible()
  await expect(backButton(page)).toBeHidden()
  // These three make the one dish that the invitation and the count of dishes speak of below.
  for (const part of ['面粉', '羊肉', '洋葱']) await press(part)

  // Waits from before the press, as the download may start at once.
  const download = page.waitForEvent('download')
  await press('晒成绩')
  // A JPEG file begins with the bytes ff d8, so this is a real picture and not an error page saved
  // as one.
  expect((await readFile(await (await download).path())).subarray(0, 2)).toEqual(Buffer.from([0xff, 0xd8]))
  await page.context().grantPermissions(['clipboard-write'])
  await press('叫上朋友')
  await expect(page.getByRole('dialog')).toContainText('备了 1 份菜')
  await button(page, '好').tap()
  await press('去点餐')
  await expect(page.getByRole('heading', { name: '看图点餐' })).toBeVisible()
  await page.goBack()

  // Going back by either way must reach the game first: its help closes, and the dish made so far
  // is still counted.
  for (const back of [() => backAgain(page), () => page.keyboard.press('Escape')]) {
    await press('玩法')
    await expect(game.getByText('怎么玩')).toBeVisible()
    await back()
    await expect(game.getByText('怎么玩')).toBeHidden()
    await expect(game.getByText('做好了 1 份')).toBeVisible()
  }
  // With no help open, the same step back now closes the game itself.
  await backAgain(page)
  await expect(page.locator('iframe')).toHaveCount(0)

  await button(page, GAME).tap()
  await press('退出')
  await expect(page.locator('iframe')).toHaveCount(0)
  expect((await stored(page)).lanhe_token).toBe('journey-token')
})

test('a full-screen page that does not load shows the header, and can be tried again', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  journey.allowConsole(/502|ERR_/)
  // Three loads are needed in all: the first is cut off here, the second gets the planned 502, and
  // the third succeeds.
  await page.route('**/j/prep*', (route) => route.abort(), { times: 1 })
  await journey.plan({ path: '/j/prep', status: 502 })
  await fromDrawer(journey, '玩游戏 · 苇溪庄街坊')
  await expect(shown(page, '这一页没打开')).toBeVisible()
  await expect(backButton(page)).toBeVisible()
  // The wait is set up before the tap. The second retry then comes only after the 502 has arrived,
  // and does not overtake it.
  const refused = page.waitForResponse((reply) => reply.status() === 502)
  await button(page, '再试一次').tap()
  await refused
  await button(page, '再试一次').tap()
  await expect(frameOf(page).getByText('豆卷备菜')).toBeVisible()
  await expect(backButton(page)).toBeHidden()
})

test('a page that the server does not have is not the app once more', async ({ journey }) => {
  const { page } = journey
  journey.allowConsole(/404/)
  const item = { id: 'a', title: '来看看', body: '', cta: { path: '/gone' } }
  await journey.plan({ path: '/api/announcements/current', body: { item } })
  await journey.open()
  await button(page, '去看看').tap()
  await expect(shown(page, '这一页没打开')).toBeVisible()
})

test('links: the menu is the app’s, and another site gets no token and is not heard', async ({ journey }) => {
  const { page } = journey
  const item = { id: 'a', title: '来投票', body: '', cta: { path: '/j' } }
  await journey.plan({ path: '/api/announcements/current', body: { item } })
  await journey.open({ signedIn: true })
  await button(page, '去看看').tap()
  const view = frameOf(page)
  await view.getByRole('link', { name: /烧麦/ }).tap()
  await view.getByRole('button', { name: '要蘸 · 0' }).tap()
  await expect(view.getByRole('button', { name: '要蘸 · 1' })).toBeVisible()

  // Navigates inside the frame, as a link there would, and leaves the app's own address alone.
  const goTo = (url: string) => view.locator('body').evaluate((_, to) => location.assign(to), url)
  await goTo('/download?src=j')
  await expect(page.getByRole('heading', { name: '看图点餐' })).toBeVisible()
  await page.goBack()

  // The foreign page asks for the menu, then tries its own storage, the parent's storage and the
  // app's global. A browser throws on reading another origin's storage, which the catch turns into
  // null, and JSON writes an undefined list entry as null too.
  const body = `<script>
    parent.postMessage('{"type":"go","to":"menu"}', '*')
    const found = [() => localStorage, () => parent.localStorage].map((where) => {
      try { return where().getItem('lanhe_token') } catch { return null }
    })
    document.write('found: ' + JSON.stringify([...found, window.LANHE_APP_GO]))
  </script>`
  await page.route('http://elsewhere.test/', (route) => route.fulfill({ contentType: 'text/html', body }))
  await goTo('http://elsewhere.test/')
  await expect(view.getByText('found: [null,null,null]')).toBeVisible()
  // The app's own origin, but not the frame.
  await page.evaluate(() => postMessage('{"type":"go","to":"menu"}', '*'))
  // One step back must end at the home screen. Had either message been obeyed, the menu would have
  // been opened.
  await page.goBack()
  await expect(page.locator('iframe')).toHaveCount(0)
  await expect(button(page, '菜单')).toBeVisible()
})
