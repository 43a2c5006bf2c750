import type { Route } from '@playwright/test'
import { moveOrder, ordersOf } from '../server/ordering/orders'
import { expect, type Journey, test } from './app'
import { basket, button, fromDrawer, signInByKeys, startFirstTime, watchFor } from './steps'

/** The phone asks whether it may call when the meal is ready. */
const allowNotices = ({ page }: Journey) => page.getByRole('button', { name: '允许', exact: true }).tap()

/** A basket with one dish, paid by a member who takes it away. */
async function openCart(journey: Journey) {
  const { page } = journey
  await journey.open({ signedIn: true })
  await fromDrawer(journey, '菜单点餐')
  await page.getByLabel('把炭烤牛骨髓加入购物车').tap()
  await basket(page).tap()
  await page.getByRole('radio', { name: '🥡 打包带走' }).tap()
  return page.getByRole('button', { name: '下单并去支付宝付款' })
}

/** The next order arrives, and its reply is lost. */
async function loseReply({ page, allowConsole }: Journey) {
  allowConsole(/ERR_FAILED/)
  const lose = async (route: Route) => {
    await route.fetch()
    await route.abort()
  }
  await page.route('**/api/orders', lose, { times: 1 })
}

const placed = ({ world }: Journey) => ordersOf(world).all

test('from the first start to the meal in the hand', async ({ journey }) => {
  const { page, world } = journey
  // The kitchen cooks by itself, and the ready meal waits for as long as it takes to fetch it.
  const kitchen = ordersOf(world)
  Object.defineProperty(kitchen, 'pace', {
    get: () => (kitchen.all[0]?.status === 'ready' ? Number.POSITIVE_INFINITY : 0.1),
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
  await page.getByRole('button', { name: '去验证' }).tap()
  await signInByKeys(journey)

  await expect(page.getByText('应付合计')).toBeVisible()
  await page.getByRole('button', { name: '下单并去支付宝付款' }).tap()
  await allowNotices(journey)
  await expect(page.getByLabel('取餐号 101')).toBeVisible()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  await expect(page.getByText('🔊 到你了，取餐口见')).toBeVisible()
  expect(placed(journey)).toMatchObject([{ items: [{ id: 'shouba', opts: { 部位: '前腿' } }], note: '[堂食·2人]' }])
  await page.getByRole('button', { name: '已取餐，结束本单' }).tap()
  await expect(button(page, '按住说话')).toBeVisible()
  await expect(page.getByLabel(/^豆卷拎的篮子/)).toHaveCount(0)
})

test('a lost reply: one order all the same', async ({ journey }) => {
  const order = await openCart(journey)
  await loseReply(journey)
  const wasBusy = await watchFor(journey.page, '下单中…')
  await order.tap()
  await wasBusy()
  await expect(journey.page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  expect(placed(journey)).toHaveLength(1)
})

test('the app is closed before the reply: the next start knows of the order', async ({ journey }) => {
  const { page } = journey
  const order = await openCart(journey)
  let arrived = false
  // The route stays: one that is taken away while the page reloads can stall the reload.
  await page.route('**/api/orders', async (route) => {
    if (arrived) return route.fallback()
    await route.fetch()
    arrived = true
  })
  await order.tap()
  await expect(page.getByText('下单中…')).toBeVisible()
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

test('a payment that does not start can be tried again; the packed meal waits in the locker', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).pace = Number.POSITIVE_INFINITY
  const order = await openCart(journey)
  journey.allowConsole(/status of 503/)
  await page.route('**/payment-attempts', (route) => route.fulfill({ status: 503, json: { error: '支付通道在忙' } }), {
    times: 1,
  })
  await order.tap()
  await expect(page.getByText(/^支付通道在忙。可以再点「立即付款」/)).toBeVisible()
  await page.getByRole('button', { name: '好', exact: true }).tap()
  await allowNotices(journey)
  await expect(page.getByText('等你付款')).toBeVisible()
  await expect(page.getByText('✓ 已取餐')).toBeHidden()
  await page.getByText(/^立即付款 · 支付宝 ¥/).tap()
  await expect(page.getByText('已接单')).toBeVisible()

  const [meal] = placed(journey)
  if (!meal) throw new Error('nothing was ordered')
  moveOrder(world, meal, 'making')
  await expect(page.getByText('前面还有 0 单 · 出餐时手机会响会震')).toBeVisible()
  moveOrder(world, meal, 'ready')
  await expect(page.getByText('🔊 到你了，去后门取餐柜')).toBeVisible()
  const code = page.getByLabel('取餐柜二维码').locator('img')
  await expect.poll(() => code.evaluate((picture: HTMLImageElement) => picture.naturalWidth)).toBeGreaterThan(200)
})
