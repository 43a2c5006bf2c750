import type { Page } from '@playwright/test'
import { ordersOf } from '../server/ordering/orders'
import { expect, type Journey, test } from './app'
import { basket, button, fromDrawer, hear, holdBack, MAY_NOTIFY, signInByKeys, talkAWhile, tell } from './steps'

const talk = (page: Page) => page.getByRole('button', { name: '按住 说话' })
const fields = (page: Page) => ({
  contact: page.getByLabel('收货人', { exact: true }),
  phone: page.getByLabel('手机号', { exact: true }),
  address: page.getByLabel('详细地址'),
})

/** From a basket with one dish to the form that the cart asks to be filled in. */
async function openForm(journey: Journey, storage?: Record<string, string>) {
  const { page } = journey
  await journey.open({ storage })
  await fromDrawer(journey, '菜单点餐')
  await page.getByLabel('把草原现切薯条加入购物车').tap()
  await basket(page).tap()
  await page.getByRole('radio', { name: '🛵 外卖' }).tap()
  await expect(talk(page)).toBeVisible()
}

/** Holds the talk button and says a sentence; the finger is still down afterwards. */
async function say(journey: Journey, text: string) {
  const { page } = journey
  await hear(journey, { text })
  await talk(page).hover()
  await page.mouse.down()
  await expect(page.getByText('松开 岚禾自动填')).toBeVisible()
  await talkAWhile(journey)
}

/** Moves the finger that holds the talk button to a height above it. */
async function slide(page: Page, above: number) {
  const box = await talk(page).boundingBox()
  if (!box) throw new Error('no talk button')
  await page.mouse.move(box.x + box.width / 2, box.y + box.height / 2 - above, { steps: 4 })
}

test('said in one sentence, checked, and back in the cart', async ({ journey }) => {
  const { page } = journey
  await openForm(journey)
  const { contact, phone, address } = fields(page)

  await say(journey, '收货人张三，电话13812345678，地址阳光小区3号楼')
  await page.mouse.up()
  await expect(page.getByText('已自动填：收货人、手机号、地址。上面的输入框都可以点开手动修改。')).toBeVisible()
  await expect(contact).toHaveValue('张三')
  await expect(phone).toHaveValue('13812345678')

  // The server does not understand this one, the phone does.
  await say(journey, '2单元501，到了打电话')
  await page.mouse.up()
  await expect(address).toHaveValue('阳光小区3号楼，2单元501，到了打电话')

  await address.fill('包头市青山区幸福路8号')
  await page.getByRole('button', { name: '保存并返回结算' }).tap()
  await expect(page.getByText(/^包头市太远了/)).toBeVisible()
  await address.fill('阳光小区3号楼')
  await page.getByRole('button', { name: '保存并返回结算' }).tap()
  await expect(page.getByText('送至：阳光小区3号楼')).toBeVisible()

  // The next time one tap is enough.
  await page.getByText('送至：阳光小区3号楼').tap()
  await address.fill('')
  await page.getByRole('radio', { name: /^张三 · 13812345678/ }).tap()
  await expect(address).toHaveValue('阳光小区3号楼')
  await page.getByRole('button', { name: '删掉 阳光小区3号楼' }).tap()
  await expect(page.getByText('我的地址')).toBeHidden()
  const kept = await page.evaluate(() => JSON.stringify(localStorage))
  expect(kept).not.toContain('阳光小区')
})

test('a finger that moves up drops the recording, one that comes back does not', async ({ journey }) => {
  const { page } = journey
  await openForm(journey)
  const uploads: string[] = []
  page.on('request', (request) => void (request.url().includes('/api/transcribe') && uploads.push(request.url())))

  await say(journey, '收货人张三')
  await slide(page, 90)
  await expect(page.getByText('松开手指 取消')).toBeVisible()
  await page.mouse.up()
  await expect(page.getByText('松开手指 取消')).toBeHidden()

  await say(journey, '收货人李四')
  await slide(page, 90)
  await expect(page.getByText('松开手指 取消')).toBeVisible()
  await slide(page, 40)
  await expect(page.getByText('松开 岚禾自动填')).toBeVisible()
  await page.mouse.up()
  await expect(fields(page).contact).toHaveValue('李四')
  expect(uploads).toHaveLength(1)
})

test('what is typed while the server listens stays', async ({ journey }) => {
  const { page } = journey
  await openForm(journey)
  const { phone, address } = fields(page)
  const answer = await holdBack(page, '**/api/transcribe*')
  await say(journey, '手机13812345678，地址阳光小区3号楼')
  await page.mouse.up()
  await expect(page.getByText('岚禾在填…')).toBeVisible()
  await phone.fill('+86 139-1234-5678')
  answer()
  await expect(address).toHaveValue('阳光小区3号楼')
  await expect(phone).toHaveValue('13912345678')
  await expect(page.getByText('已自动填：地址。')).toBeVisible()
})

test('a meal goes where the guest told the companion, and not to the earlier address', async ({ journey }) => {
  const { page, world } = journey
  const home = { contact: '张三', phone: '13812345678', address: '阳光小区8号楼' }
  const storage = { ...MAY_NOTIFY, 'lanhe_last_delivery_info_v1:u:1': JSON.stringify(home) }
  await journey.open({ signedIn: true, storage })
  await tell(journey, '外卖点一份羊肉焖面，送到望京街10号2号楼301')
  await expect(button(page, '去核对地址')).toBeVisible()
  await tell(journey, '地址写错了，改成阳光小区9号楼')
  const { address } = fields(page)
  await expect(address).toHaveValue('阳光小区9号楼')

  // Whoever goes back is asked again before the order.
  await page.goBack()
  await basket(page).tap()
  const order = button(page, '下单并去支付宝付款')
  await order.tap()
  await expect(address).toHaveValue('阳光小区9号楼')
  expect(ordersOf(world).all).toEqual([])
  await fields(page).contact.fill('张三')
  await button(page, '保存并返回结算').tap()
  await expect(page.getByText('送至：阳光小区9号楼')).toBeVisible()
  await order.tap()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  expect(ordersOf(world).all).toMatchObject([{ delivery: { address: '阳光小区9号楼' } }])
})

const HOME = { contact: '张三', phone: '13812345678', address: '阳光小区8号楼2单元301' }
const OFFICE = { ...HOME, address: '望京街10号国贸大厦1205' }
const KNOWN = {
  ...MAY_NOTIFY,
  'lanhe_last_delivery_info_v1:u:1': JSON.stringify(HOME),
  'lanhe_addr_book:u:1': JSON.stringify([HOME, OFFICE]),
}

test('公司 is no address, and what was chosen for it stays, also behind the next bill', async ({ journey }) => {
  const { page, world } = journey
  await journey.open({ signedIn: true, storage: KNOWN })
  await tell(journey, '点一份羊肉焖面，送到公司')
  await expect(button(page, '去核对地址')).toBeVisible()
  await basket(page).tap()
  const order = button(page, '下单并去支付宝付款')
  await order.tap()
  await expect(fields(page).address).toHaveValue('公司')
  await button(page, '保存并返回结算').tap()
  await expect(page.getByText(/^地址再写详细一点/)).toBeVisible()
  await page.getByRole('radio', { name: /国贸大厦/ }).tap()
  await button(page, '保存并返回结算').tap()
  await expect(page.getByText(`送至：${OFFICE.address}`)).toBeVisible()

  await page.goBack()
  await tell(journey, '买单')
  await expect(button(page, '选好了，去买单')).toBeVisible()
  await expect(button(page, '去核对地址')).toBeHidden()
  await basket(page).tap()
  await order.tap()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  expect(ordersOf(world).all).toMatchObject([{ delivery: { address: OFFICE.address } }])
})

test('a card without words leaves no empty bubble once its address is confirmed', async ({ journey }) => {
  const { page } = journey
  await journey.open({ signedIn: true })
  const card = { protocol: 'lanhe.actions.v1', type: 'delivery.prefill', action_id: 'd1', payload: { prefill: HOME } }
  await journey.plan({ path: '/api/chat-stream', body: `${JSON.stringify({ type: 'end', actions: [card] })}\n` })
  await tell(journey, `送到${HOME.address}`)
  await button(page, '去核对地址').tap()
  await button(page, /^就送这儿/).tap()
  // The form says the address into the chat, and only that has an answer there now.
  await expect(page.getByText(/^好，就送到这儿/)).toBeVisible()
  await expect(page.locator('img[src*="/head."]')).toHaveCount(1)
})

test("a guest's address isn't swapped for the member's when they sign in to pay", async ({ journey }) => {
  const { page, world } = journey
  world.members.set('1', { id: '1', name: '牧民8000', phone: '13800138000', points: 0, extra: {} })
  await openForm(journey, KNOWN)
  const { contact, phone, address } = fields(page)
  await contact.fill('李四')
  await phone.fill('13912345678')
  await address.fill('三里屯12号')
  await button(page, '保存并返回结算').tap()
  await button(page, /^提交订单/).tap()
  await page.getByRole('button', { name: '去验证' }).tap()
  await signInByKeys(journey)
  await button(page, '下单并去支付宝付款').tap()
  await expect(address).toHaveValue('三里屯12号')
  expect(ordersOf(world).all).toEqual([])
})
