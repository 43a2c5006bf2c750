/*
 * Takes guests through ordering in a real browser: filling a basket, placing the order, paying and
 * fetching the meal. The server's state, `world`, is at hand in the same process, so the tests
 * read its orders directly and change prices, sessions or order status behind the page's back.
 * Many tests let `openCart` stop just before the order button, then set up a route or a server
 * change, and only then press. That order matters, since a route catches only requests made after
 * it is in place. What the page shows is often checked together with the server's own list of
 * orders, because a doubled order need not be visible on the screen.
 */
import type { Route } from '@playwright/test'
import { cartOf } from '../server/ordering/carts'
import { menuOf } from '../server/ordering/menu'
import { moveOrder, orderRecord, ordersOf, placeOrder } from '../server/ordering/orders'
import { showOnBoard } from '../server/routes/feeds'
import { expect, type Journey, test } from './app'
import {
  backAgain,
  basket,
  beLedTo,
  button,
  expectPageFollows,
  fromDrawer,
  holdBack,
  lookAgain,
  MAY_NOTIFY,
  signInByKeys,
  startFirstTime,
  tell,
  watchFor,
} from './steps'

/** The phone asks whether it may call when the meal is ready. */
const allowNotices = ({ page }: Journey) => page.getByRole('button', { name: '允许', exact: true }).tap()

/** A basket with one dish, paid by a member who takes it away. */
async function openCart(journey: Journey, onceOpen = () => {}) {
  const { page } = journey
  await journey.open({ signedIn: true })
  await fromDrawer(journey, '菜单点餐')
  // At this point the menu is already open but the basket is still untouched. A caller can change
  // the server here, such as ending the session, without the page having noticed.
  onceOpen()
  await page.getByLabel('把炭烤牛骨髓加入购物车').tap()
  await basket(page).tap()
  await page.getByRole('radio', { name: '🥡 打包带走' }).tap()
  // The button is handed back unpressed, so the caller can prepare the network first. A locator
  // looks the element up anew on each use, so the same one can be tapped again after a refusal or
  // a sign-in.
  return page.getByRole('button', { name: '下单并去支付宝付款' })
}

/** The next order, or other request, arrives, and its reply is lost. */
async function loseReply({ page, allowConsole }: Journey, to = '**/api/orders') {
  allowConsole(/ERR_FAILED/)
  const lose = async (route: Route) => {
    // The request has to reach the server and be answered before the abort. With the abort alone
    // the server would know nothing of the order, and a lost reply would be no different from a
    // lost request.
    await route.fetch()
    await route.abort()
  }
  // Only the first request suffers. A repeat of it goes through, which is how the page can still
  // learn what became of the order.
  await page.route(to, lose, { times: 1 })
}

/**
 * Reads the server's list at the moment of the call, so a test has to wait for the page to show a
 * result before it counts.
 */
const placed = ({ world }: Journey) => ordersOf(world).all

test('a basket that no network brought shows as soon as there is one', async ({ journey }) => {
  const { page } = journey
  // The wait begins before `openCart`, since the save happens inside it, when the dish is added.
  // Started afterwards, it could miss the reply and hang.
  const kept = page.waitForResponse((reply) => reply.request().method() === 'POST' && reply.url().endsWith('/api/cart'))
  await openCart(journey)
  // The server must hold the basket before the reload, or there would be nothing to bring back
  // later.
  await kept
  journey.allowConsole(/ERR_FAILED/)
  // Only addresses that go on after `/api/cart` are cut off. The save above goes to an address
  // that ends there, so this pattern does not fit it.
  await page.route('**/api/cart?*', (route) => route.abort())
  await page.reload()
  await fromDrawer(journey, '菜单点餐')
  await basket(page).tap()
  await expect(page.getByText('豆卷的篮子还空着呢', { exact: false })).toBeVisible()
  // Nothing is tapped or reloaded after this, so the dish can only appear if the page asks again
  // by itself.
  await page.unroute('**/api/cart?*')
  await expect(page.getByText('炭烤牛骨髓').filter({ visible: true })).toBeVisible()
})

test('from the first start to the meal in the hand', async ({ journey }) => {
  const { page, world } = journey
  // The kitchen cooks by itself, and the ready meal waits for as long as it takes to fetch it.
  const orders = ordersOf(world)
  // This is a getter because the pace has to change in the middle of the test. It gives 0.1 while
  // there is no order yet or the first one is still cooking, and infinity as soon as that order's
  // status is 'ready'.
  Object.defineProperty(orders, 'delayFactor', {
    get: () => (orders.all[0]?.status === 'ready' ? Number.POSITIVE_INFINITY : 0.1),
  })
  await startFirstTime(journey)

  await fromDrawer(journey, '菜单点餐')
  await page.getByRole('button', { name: /^手把肉/ }).tap()
  await page.getByRole('radio', { name: '前腿' }).tap()
  await page.getByText(/^加入购物车 · /).tap()
  await basket(page).tap()
  await expect(page.getByText('前腿 · 韭花酱')).toBeVisible()

  await page.getByRole('radio', { name: '2', exact: true }).tap()
  await page.getByRole('button', { name: /^提交订单/ }).tap()
  // The guest has not signed in so far, so submitting leads to the verification first. The cart is
  // expected to be there again afterwards, with its total.
  await page.getByRole('button', { name: '去验证' }).tap()
  await signInByKeys(journey)

  await expect(page.getByText('应付合计')).toBeVisible()
  await page.getByRole('button', { name: '下单并去支付宝付款' }).tap()
  await allowNotices(journey)
  await expect(page.getByLabel('取餐号 101')).toBeVisible()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  await expect(page.getByText('🔊 到你了，取餐口见')).toBeVisible()
  // An expected array must also match in length, so this proves that there is exactly one order.
  // The cut chosen on the dish page arrives under `opts`, and the 2 tapped in the cart arrives in
  // the note as '[堂食·2人]'.
  expect(placed(journey)).toMatchObject([{ items: [{ id: 'shouba', opts: { 部位: '前腿' } }], note: '[堂食·2人]' }])
  await page.getByRole('button', { name: '已取餐，结束本单' }).tap()
  await expect(button(page, '按住说话')).toBeVisible()
  await expect(page.getByLabel(/^豆卷拎的篮子/)).toHaveCount(0)
})

test('a lost reply: one order all the same', async ({ journey }) => {
  const order = await openCart(journey)
  await loseReply(journey)
  // The watch is set before the press, because the busy text may come and go too quickly for a
  // check that starts afterwards.
  const wasBusy = await watchFor(journey.page, '下单中…')
  await order.tap()
  await wasBusy()
  await expect(journey.page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  // The button was tapped once and the first reply never came. A repeated request must therefore
  // find the order that the server already has, and not make a second one.
  expect(placed(journey)).toHaveLength(1)
})

test('pressed in two tabs at once, it is one order; the same meal pressed later is another', async ({ journey }) => {
  const { page, url, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  const order = await openCart(journey)
  // A page of the same context shares cookies and local storage with the first, so both tabs
  // belong to the same signed-in guest.
  const other = await page.context().newPage()
  const openAgain = async () => {
    await other.goto(url)
    await basket(other).tap()
    await other.getByRole('radio', { name: '🥡 打包带走' }).tap()
    return other.getByRole('button', { name: '下单并去支付宝付款' })
  }
  const orderAgain = await openAgain()
  // A tab that nobody looks at is slow to take a press.
  const letThrough = await holdBack(page, '**/api/orders')
  // The click is made inside the page, as `tap` would first wait for the button to be ready for
  // input. The first tab's request is held back meanwhile, so the second press comes while the
  // first order is still under way.
  for (const press of [order, orderAgain]) await press.evaluate((view: HTMLElement) => view.click())
  letThrough()
  for (const tab of [page, other]) await expect(tab.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  expect(placed(journey)).toHaveLength(1)

  // The same dish is put in again and taken away in the same manner, yet a second order is
  // expected. Equal contents alone must not make two orders into one.
  await other.goto(url)
  await fromDrawer({ ...journey, page: other }, '菜单点餐')
  await other.getByLabel('把炭烤牛骨髓加入购物车').tap()
  await (await openAgain()).tap()
  await expect(other.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  expect(placed(journey)).toHaveLength(2)
  await other.close()
})

test('a new price that the guest declines stands in the cart, and is not asked about again', async ({ journey }) => {
  const { page, world } = journey
  // The browser reports a 409 on the console by itself, so the refusal that this test provokes has
  // to be allowed beforehand.
  journey.allowConsole(/status of 409/)
  const order = await openCart(journey)
  // The price changes on the server only after the dish is in the basket, so the page learns of it
  // from the answer to the order.
  for (const dish of menuOf(world).dishes) if (dish.name === '炭烤牛骨髓') dish.price = 60
  await order.tap()
  await page.getByRole('button', { name: '先不下' }).tap()
  await expect(page.getByText('¥ 42', { exact: true }).last()).toBeVisible()
  // No dialog is answered between this press and the payment. If the page asked about the price
  // again, the order would stop there and the next check would fail.
  await order.tap()
  await expect(page.getByText('✓ 支付宝已付款 ¥42.00')).toBeVisible()
})

test('whose sign-in has ended unnoticed is led to a new one, and then orders the same basket', async ({ journey }) => {
  const { page, world } = journey
  journey.allowConsole(/status of 401/)
  // The sessions go while the page is open, so it still takes the guest for signed in and finds
  // out only from a 401.
  const order = await openCart(journey, () => world.sessions.clear())
  await order.tap()
  await page.getByRole('button', { name: '去验证' }).tap()
  await signInByKeys(journey)
  // The same button is pressed without filling the basket again, so the basket has to survive the
  // sign-in.
  await order.tap()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
})

test('whose sign-in ends while an order waits to be paid is led to a new one, and then pays', async ({ journey }) => {
  const { page, world } = journey
  journey.allowConsole(/status of 401/)
  const order = await openCart(journey)
  // The session ends at the very moment the payment request leaves. The order itself was placed
  // with a valid one, so the payment is the request that is refused.
  const endSignIn = (route: Route) => {
    world.sessions.clear()
    return route.continue()
  }
  await page.route('**/payment-attempts', endSignIn, { times: 1 })
  await order.tap()
  await page.getByRole('button', { name: '去登录' }).tap()
  await lookAgain(page)
  await allowNotices(journey)
  await signInByKeys(journey)
  // The waiting order is paid from its own page. Nothing is ordered anew.
  await page.getByText(/^立即付款 · 支付宝 ¥/).tap()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
})

test('a payment whose answer was lost is not told as failed', async ({ journey }) => {
  const { page } = journey
  const order = await openCart(journey)
  // Here it is the reply to the finished payment that gets lost. The server has already handled
  // it, so telling the guest of a failure could make them pay twice.
  await loseReply(journey, '**/sandbox-complete')
  await order.tap()
  await allowNotices(journey)
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  await expect(page.getByText('支付没拉起来')).toBeHidden()
  // A tap needs a button that nothing covers, so this also shows that no dialog has been left open
  // over the page.
  await button(page, '回首页找岚禾聊天 ›').tap()
})

test('a page that gets shorter without a keyboard does not leap to the button that was pressed last', async ({
  journey,
}) => {
  const { page } = journey
  await openCart(journey)
  // This makes the payment choice the last thing pressed, far enough down that a jump back to it
  // would push the dish out of view.
  await page.getByRole('radio', { name: /微信支付/ }).tap()
  // The wheel turns at the place of the mouse, so the pointer is first put over the page. 195 is
  // half of the width of 390 used below.
  await page.mouse.move(195, 400)
  await page.mouse.wheel(0, -2000)
  const dish = page.getByText('炭烤牛骨髓').last()
  await expect(dish).toBeInViewport()
  // Only the height is cut, as when a keyboard opens, but no text field is in use. The page must
  // stay where the guest has scrolled it.
  await page.setViewportSize({ width: 390, height: 780 })
  await lookAgain(page)
  await expect(dish).toBeInViewport()
})

test('the note to the kitchen stays until the order is placed, which words then leave to the cart', async ({
  journey,
}) => {
  const { page } = journey
  const order = await openCart(journey)
  await page.getByLabel('备注').tap()
  await expectPageFollows(page, page.getByLabel('备注'), 500)
  await page.getByLabel('备注').fill('不要香菜')
  await page.keyboard.press('Escape')
  await lookAgain(page)
  await page.keyboard.press('Escape')
  // The wait is set up before the words are sent, or the request could be gone before anyone
  // listens for it.
  const asked = page.waitForRequest('**/api/chat-stream')
  await tell(journey, '你好')
  // Only this flag is checked: the chat request has to say that the basket carries extras, such as
  // the note just typed.
  expect((await asked).postDataJSON().context).toMatchObject({ basket_extras: true })
  // The system has ended the app behind another one.
  await page.reload()
  await basket(page).tap()
  const note = page.getByLabel('备注')
  await expect(note).toHaveValue('不要香菜')
  // The way of fetching is chosen once more after the reload, while the note has come back by
  // itself.
  await page.getByRole('radio', { name: '🥡 打包带走' }).tap()

  const letThrough = await holdBack(page, '**/api/orders')
  await order.tap()
  await expect(page.getByText('下单中…')).toBeVisible()
  // `fill` waits for a field that can be edited, so the note is not locked as the radio below is.
  // The page has to put the old text back, since the order already under way carries it.
  await note.fill('多放香菜')
  await expect(note).toHaveValue('不要香菜')
  await expect(page.getByRole('radio', { name: '🛵 外卖' })).toBeDisabled()
  letThrough()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  // The order keeps the first text. The takeaway mark and the note are joined into one string:
  // '[外带]', then '｜备注：', then '不要香菜'.
  expect(placed(journey)).toMatchObject([{ note: '[外带]｜备注：不要香菜' }])
})

test('the app is closed before the reply: the next start knows of the order', async ({ journey }) => {
  const { page } = journey
  const order = await openCart(journey)
  // Tells when the server has the order. The page cannot tell, because its request is left without
  // any answer.
  let arrived = false
  // The route stays: one that is taken away while the page reloads can stall the reload.
  await page.route('**/api/orders', async (route) => {
    // Requests after the first one go on as usual, so the restarted app can reach the server.
    if (arrived) return route.fallback()
    await route.fetch()
    arrived = true
  })
  await order.tap()
  await expect(page.getByText('下单中…')).toBeVisible()
  // A reload before this point could drop the request on its way, and there would be no earlier
  // order to find.
  await expect.poll(() => arrived).toBe(true)
  await page.reload()
  await basket(page).tap()
  await expect(page.getByText('上一单其实下成了')).toBeVisible()
  await page.getByRole('button', { name: '看那一单' }).tap()
  await allowNotices(journey)
  await page.getByText(/^立即付款 · 支付宝 ¥/).tap()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  expect(placed(journey)).toHaveLength(1)
})

test('who leaves before the reply, and empties the basket, is still asked to pay', async ({ journey }) => {
  const { page } = journey
  const order = await openCart(journey)
  const letThrough = await holdBack(page, '**/api/orders')
  await order.tap()
  await expect(page.getByText('下单中…')).toBeVisible()
  // The guest leaves the cart while the order request is still held back, so its answer meets
  // another page.
  await page.goBack()
  letThrough()
  await allowNotices(journey)
  await basket(page).tap()
  await expect(page.getByText('上一单其实下成了')).toBeVisible()
  await page.getByRole('button', { name: '好', exact: true }).tap()
  // Taking away the only portion empties the basket. The unpaid order must not hang on it, and the
  // bar on the home page still has to lead to the payment.
  await page.getByRole('button', { name: '炭烤牛骨髓少一份' }).tap()
  await page.goBack()
  await backAgain(page)
  await button(page, '101 等你付款 · 点这里付款').tap()
  await page.getByText(/^立即付款 · 支付宝 ¥/).tap()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
})

test('a basket that was ordered on another phone is gone when this one is taken up again', async ({ journey }) => {
  const { page, world } = journey
  const order = await openCart(journey)
  // The button has to be seen first, or the check that it is hidden would also pass on a page that
  // never showed it.
  await expect(order).toBeVisible()
  // The basket is emptied on the server alone, as an order from another phone would do, and this
  // page hears nothing of it yet.
  cartOf(world, '', world.members.get('1')!).quantities.clear()
  // Taking up a phone again gives the page this event. `document.visibilityState` is not touched
  // and stays as it was, so the page can take itself for visible.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(order).toBeHidden()
})

test('a payment that does not start can be tried again; the packed meal waits in the locker', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  const order = await openCart(journey)
  journey.allowConsole(/status of 503/)
  // The 503 is given without asking the server, and only once, so the second press on the pay
  // button gets through.
  await page.route('**/payment-attempts', (route) => route.fulfill({ status: 503, json: { error: '支付通道在忙' } }), {
    times: 1,
  })
  await order.tap()
  await expect(page.getByText(/^支付通道在忙。可以再点「立即付款」/)).toBeVisible()
  await page.getByRole('button', { name: '好', exact: true }).tap()
  await allowNotices(journey)
  await expect(page.getByText('等你付款', { exact: true })).toBeVisible()
  await expect(page.getByText('✓ 已取餐')).toBeHidden()
  await page.getByText(/^立即付款 · 支付宝 ¥/).tap()
  await expect(page.getByText('已接单')).toBeVisible()

  const [meal] = placed(journey)
  if (!meal) throw new Error('nothing was ordered')
  // From here the test moves the order along by hand, which lets it check what the page says at
  // each stage.
  moveOrder(world, meal, 'making')
  await expect(page.getByText('前面还有 0 单 · 出餐时手机会响会震')).toBeVisible()
  journey.allowConsole(/ERR_FAILED/)
  await page.clock.install()
  // Listening starts before the order becomes ready, because the picture may be asked for at once.
  const lost = page.waitForEvent('requestfailed')
  await page.route('**/locker.png', (route) => route.abort(), { times: 1 })
  moveOrder(world, meal, 'ready')
  await expect(page.getByText('🔊 到你了，去后门取餐柜')).toBeVisible()
  await lost
  // The next news of the locker brings its code once more.
  await page.clock.runFor(15_000)
  // The failed load above was awaited first, so the one planned abort is used up before time moves
  // on, and the next try can succeed.
  const code = page.getByLabel('取餐柜二维码').locator('img')
  // A broken picture still takes its place on the page, but its natural width is 0. A width above
  // 200 shows that it was really loaded.
  await expect.poll(() => code.evaluate((picture: HTMLImageElement) => picture.naturalWidth)).toBeGreaterThan(200)

  // A laptop's window at 200%.
  await page.setViewportSize({ width: 640, height: 400 })
  await code.scrollIntoViewIfNeeded()
  // The whole code must fit into the low window, since a scanner can do nothing with a part of it.
  // A window of 1280 by 800 leaves 640 by 400 at this zoom.
  await expect(code).toBeInViewport({ ratio: 1 })
})

test('a delivery that is not paid asks for the money; the rider is followed as soon as it is', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
  // The order is made straight on the server, so the page has no cart or payment of its own to
  // remember and must go by the record it is led to.
  const wanted = { items: [{ id: 'burger_naipi', qty: 1 }], payment_method: 'wechat', source: 'delivery' }
  const order = placeOrder(world, world.members.get('1')!, '', { ...wanted, fulfillment: 'delivery' })
  await beLedTo(journey, 'Pickup', { order: orderRecord(order) })
  const pay = page.getByText(/^立即付款 · 微信 ¥/)
  // The button has to be in view without scrolling, as the payment is the one thing this order
  // waits for.
  await expect(pay).toBeInViewport()
  await expect(page.getByText('🛵 后厨正在做')).toBeHidden()
  await pay.tap()
  await expect(page.getByText('🛵 后厨正在做')).toBeVisible()
})

/** Orders in the chat, where nothing is paid. */
async function orderByChat(journey: Journey) {
  await tell(journey, '来一份奶茶')
  // The words that confirm are sent only once there is a basket to confirm. Its disappearance
  // afterwards tells the caller that the order has been taken.
  await expect(basket(journey.page)).toBeVisible()
  await tell(journey, '确认下单')
  await expect(basket(journey.page)).toBeHidden()
}

/**
 * The pickup number tells the links in the chat apart. The tests count on a fresh world that gives
 * 101 to the first order and 102 to the second.
 */
const linkTo = ({ page }: Journey, number: number) => button(page, `取餐号 ${number} · 看进度 →`)
const goHome = ({ page }: Journey) => button(page, /^回首页找岚禾聊天/).tap()

test('an order that has lapsed asks for no money: not after a press, nor when an old link leads to it', async ({
  journey,
}) => {
  const { page, world } = journey
  journey.allowConsole(/status of 409/)
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
  await orderByChat(journey)
  await linkTo(journey, 101).tap()
  const pay = page.getByText(/^立即付款 · 微信 ¥/)
  await expect(pay).toBeVisible()
  // The order lapses on the server while the page still offers to take the money, so the press is
  // answered with a 409.
  placed(journey)[0]!.status = 'cancelled'
  await pay.tap()
  await expect(page.getByText('这一单不用付了，还想吃就重新点。要是钱已经扣了，找店里的人退。')).toBeVisible()
  await button(page, '好').tap()
  await expect(pay).toBeHidden()
  await expect(page.getByText('订单已取消')).toBeVisible()

  const wanted = { items: [{ id: 'burger_naipi', qty: 1 }], payment_method: 'wechat' }
  const order = placeOrder(world, world.members.get('1')!, '', wanted)
  // The record is taken before the order is cancelled, so the page is led in by a link that is
  // older than the state on the server.
  const old = orderRecord(order)
  order.status = 'cancelled'
  await goHome(journey)
  await beLedTo(journey, 'Pickup', { order: old })
  await expect(page.getByLabel('取餐号 102')).toBeVisible()
  await expect(page.getByText('订单已取消')).toBeVisible()
  await expect(pay).toBeHidden()
})

test('two orders at once: each is called, the bar goes from one to the next, and no old link asks for money', async ({
  journey,
}) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
  // The pattern fits the numbers 101 to 109, so this locator follows the bar whichever order it
  // shows. The links in the chat begin with other words and do not match.
  const bar = button(page, /^10\d /)

  await orderByChat(journey)
  await expect(bar).toHaveAccessibleName('101 等你付款 · 点这里付款')
  await fromDrawer(journey, '会员与订单')
  await button(page, /^101.*等你付款/).tap()
  await expect(page.getByText(/^立即付款 · 微信 ¥/)).toBeVisible()
  await page.goBack()
  await expect(page.getByText('等你付款', { exact: true })).toBeVisible()
  await page.goBack()
  await bar.tap()
  await page.getByText(/^立即付款 · 微信 ¥/).tap()
  await expect(page.getByText(/^✓ 微信已付款 ¥/)).toBeVisible()
  await goHome(journey)

  await orderByChat(journey)
  // The new order is not paid yet, but the bar stays with the first one until something more
  // pressing happens.
  await expect(bar).toHaveAccessibleName('101 已下单 · 点这里看进度')
  await linkTo(journey, 102).tap()
  await page.getByText(/^立即付款 · 微信 ¥/).tap()
  await expect(page.getByText(/^✓ 微信已付款 ¥/)).toBeVisible()
  await goHome(journey)

  const [first, second] = placed(journey)
  if (!first || !second) throw new Error('something was not ordered')
  // The later order is ready first and must take over the bar, though 101 is older.
  moveOrder(world, second, 'ready')
  await expect(bar).toHaveAccessibleName('102 🔔 餐好了！去取餐口找伙伴')
  moveOrder(world, first, 'ready')
  await page.locator('#bell').click()
  // Both calls have to be in the list behind the bell, as the bar has room for one order at a
  // time.
  await expect(page.getByText(/^📢 10\d 号，你的餐好了/)).toHaveCount(2)
  await page.locator('#bell').click()
  await bar.tap()
  await button(page, '已取餐，结束本单').tap()
  await expect(bar).toHaveAccessibleName('101 🔔 餐好了！去取餐口找伙伴')
  // Here the server ends the order, not a tap by the guest, and the bar has to go all the same.
  moveOrder(world, first, 'done')
  await expect(bar).toBeHidden()

  showOnBoard(world, [])
  await linkTo(journey, 101).tap()
  await expect(page.getByText('已取餐，慢用')).toBeVisible()
  await expect(page.getByText(/^立即付款/)).toBeHidden()
})

test('a payment that ends after a sign-out leaves the next user nothing to fetch', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
  await orderByChat(journey)
  let answer = () => {}
  // Holds the reply until `answer` is called. The promise runs its function at once, so the real
  // `answer` is in place before the route can be used.
  const waits = new Promise<void>((resolve) => {
    answer = resolve
  })
  await page.route('**/sandbox-complete', async (route) => {
    // The server finishes the payment right away and only the news of it is kept back, so it
    // arrives when the guest has already signed out.
    const response = await route.fetch()
    await waits
    await route.fulfill({ response })
  })
  await linkTo(journey, 101).tap()
  await page.getByText(/^立即付款 · 微信 ¥/).tap()
  await goHome(journey)
  await fromDrawer(journey, '会员与订单')
  await button(page, '退出登录').tap()
  await expect(page.getByText('还没注册')).toBeVisible()
  const answered = page.waitForResponse('**/sandbox-complete')
  answer()
  // The late reply must have reached the page before the checks below, or they would pass merely
  // by being early.
  await answered
  await button(page, '🐫 回豆卷首页').tap()
  await expect(button(page, '菜单')).toBeVisible()
  await expect(button(page, /^101 /)).toBeHidden()
  expect(await page.evaluate(() => localStorage.getItem('lanhe_active_order:guest'))).toBeNull()
})

test('an order that costs nothing is called also when its guest has left before the answer', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  // The prices are set before the page opens, so the cart has a total of nothing from the start
  // and no change of price gets in the way.
  for (const dish of menuOf(world).dishes) dish.price = 0
  await openCart(journey)
  const letThrough = await holdBack(page, '**/api/orders')
  // The button that `openCart` returns is named after the payment by Alipay. With nothing to pay
  // the name may differ, so this pattern takes either wording.
  await page.getByRole('button', { name: /^(提交订单|下单)/ }).tap()
  await expect(page.getByText('下单中…')).toBeVisible()
  await page.goBack()
  letThrough()
  await allowNotices(journey)
  moveOrder(world, placed(journey)[0]!, 'ready')
  await page.locator('#bell').click()
  await expect(page.getByText('📢 101 号，你的餐好了')).toBeVisible()
})
