/*
 * Checks what reaches the app from beyond its own screens: links, a button on a notification, an
 * order that the kitchen moves on, and a slow network. The tests read and change the server's
 * world directly and compare it with the page. Which screen was opened is learnt from the views
 * that the app reports, and as these come late, they are polled.
 */
import { cartOf, linesOf } from '../server/ordering/carts'
import { menuOf } from '../server/ordering/menu'
import { moveOrder, ordersOf, payOrder, placeOrder } from '../server/ordering/orders'
import { toldTo } from '../server/routes/tracking'
import type { World } from '../server/world'
import { expect, test } from './app'
import { fromDrawer, holdBack, MAY_NOTIFY } from './steps'

/** The routes that the phone says it showed; it tells them a few seconds later. */
const shown = (world: World) =>
  toldTo(world)
    .events.filter(({ event }) => event === 'tab_view')
    .map(({ detail }) => detail)

const link = (address: string) => `/?link=${encodeURIComponent(address)}`

test('a link that would speak for the user shows its words first', async ({ journey }) => {
  const { page, open, world } = journey
  await open({ path: link('lanhe://doujuan/breakfast') })
  const question = page.getByRole('dialog', { name: '替你跟豆卷说这句话？' })
  await expect(question).toContainText('早饭老样子，跟上次一样帮我点')
  await question.getByRole('button', { name: '不说' }).click()

  // A changed hash brings the second link to the running app without a reload.
  await page.evaluate(
    (hash) => {
      location.hash = hash
    },
    `link=${encodeURIComponent('lanhe://doujuan/face?say=来碗奶茶')}`,
  )
  // Without exact, 说 would match the button 不说 as well.
  await question.getByRole('button', { name: '说', exact: true }).click()
  // A single entry also proves that the link that was turned down opened nothing.
  await expect.poll(() => shown(world)).toEqual(['DoujuanFace'])
})

test('the breakfast button of the wake notification opens the face screen', async ({ journey }) => {
  const { page, open, world } = journey
  const wake = { title: '天亮了', body: '起床啦', categoryId: 'doujuan-wake', data: { kind: 'wake' } }
  const entry = { id: 'w', content: wake, trigger: { type: 'now' }, at: Date.now(), shown: true }
  await open({ storage: { 'browser.notifications': JSON.stringify([entry]) } })
  await page.locator('#bell').click()
  await page.getByRole('button', { name: '给我点个早点' }).click()
  await expect.poll(() => shown(world)).toEqual(['DoujuanFace'])
})

test('a paid order is found again after a restart, called when it is ready, and opened by its link', async ({
  journey,
}) => {
  const { page, open, world } = journey
  // With an endless delay the order does not move on by itself, so it becomes ready only when the
  // test says so.
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  const member = { id: '1', name: '牧民', phone: '13800138000', points: 0, extra: {} }
  const wanted = { items: [{ id: 'milk_tea', qty: 1 }], payment_method: 'alipay' }
  const order = placeOrder(world, member, 'k', wanted)
  payOrder(world, order)
  // The phone's stored copy goes without these two fields. It lies under the key of member 1, who
  // placed the order.
  const { attempts, gifts, ...kept } = order
  await open({
    signedIn: true,
    path: link('lanhe://order/pickup'),
    storage: { 'lanhe_active_order:u:1': JSON.stringify(kept), ...MAY_NOTIFY },
  })
  await expect.poll(() => shown(world)).toEqual(['Pickup'])
  moveOrder(world, order, 'ready')
  await page.locator('#bell').click()
  await expect(page.getByText(`📢 ${order.pickup_no} 号，你的餐好了`)).toHaveCount(1)
})

test('quick taps on a slow network leave the phone and the server with the same basket', async ({ journey }) => {
  const { page, open, world, allowConsole } = journey
  allowConsole(/409/)
  await open()
  await fromDrawer(journey, '菜单点餐')
  const add = page.getByRole('button', { name: '把炭烤牛骨髓加入购物车', exact: true })
  await add.waitFor()
  const dish = menuOf(world).dishes.find(({ id }) => id === 'bone_marrow')
  // Lowered only after the dish is on the screen, so the page lets the user tap more often than
  // the stock allows.
  if (dish) dish.stock_left = 2
  // All four taps are made before a reply arrives. Two portions fit, the rest are refused with a
  // 409, and both sides must end at 2.
  const letThrough = await holdBack(page, '**/api/cart')
  for (let tap = 0; tap < 4; tap++) await add.click()
  letThrough()
  const refusal = page.getByRole('dialog', { name: '没加进去' })
  await expect(refusal).toContainText('炭烤牛骨髓只剩 2 份了')
  await refusal.getByRole('button').click()
  await expect(page.getByRole('button', { name: '豆卷拎的篮子，2 件' })).toBeVisible()
  // A guest's basket is found by the id that the browser keeps, hence no member below.
  const cid = await page.evaluate(() => localStorage.getItem('lanhe_client_id') ?? '')
  expect(linesOf(world, cartOf(world, cid, null))).toMatchObject([{ id: 'bone_marrow', qty: 2 }])
})
