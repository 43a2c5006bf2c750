import type { Locator, Page } from '@playwright/test'
import { ordersOf } from '../server/ordering/orders'
import { paceOf } from '../server/routes/writing/drafts'
import { writerOf } from '../server/writing/writers'
import { expect, type Journey, test } from './app'
import { basket, beLedTo, button, fromDrawer, MAY_NOTIFY } from './steps'

// People press twice, and quickly, and what lies under the finger may have changed meanwhile.

/** A finger over the middle of a button. The presses tell when they were made, however slow this machine is. */
async function fingerOver(view: Locator) {
  await view.tap({ trial: true })
  const box = await view.boundingBox()
  if (!box) throw new Error('nothing to press')
  const spot = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  const touch = await view.page().context().newCDPSession(view.page())
  const began = Date.now()
  return async (afterMs: number) => {
    const timestamp = (began + afterMs) / 1000
    await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [spot], timestamp })
    await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp })
  }
}

/** The second press falls on what the first one has brought. */
async function pressTwice(view: Locator, brings: Locator) {
  const press = await fingerOver(view)
  await press(0)
  await brings.waitFor()
  await press(300)
}

/** Presses the step that ends the order in the moment in which it appears. */
const endOrderAtOnce = (page: Page) =>
  page.evaluate(() => {
    new MutationObserver((_changes, observer) => {
      const end = document.querySelector<HTMLElement>('[aria-label="已取餐，结束本单"]')
      if (!end) return
      observer.disconnect()
      end.click()
    }).observe(document.body, { childList: true, subtree: true })
  })

async function openMenu(journey: Journey) {
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
  await fromDrawer(journey, '菜单点餐')
}

test('from the dish to the paid order, with every button pressed twice', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  await openMenu(journey)
  await button(page, /^奶皮堡，/).tap()
  await pressTwice(button(page, /^加入购物车 · /), basket(page))
  await basket(page).tap()

  const delivery = page.getByRole('radio', { name: '🛵 外卖' })
  await delivery.tap()
  await page.getByLabel('收货人', { exact: true }).fill('张三')
  await page.getByLabel('手机号', { exact: true }).fill('13812345678')
  await page.getByLabel('详细地址').fill('阳光小区3号楼')
  await pressTwice(button(page, '保存并返回结算'), delivery)
  await expect(delivery).toBeChecked()

  // Someone wants to press 立即付款 while the payment begins by itself.
  await endOrderAtOnce(page)
  await pressTwice(button(page, '下单并去支付宝付款'), page.getByLabel('取餐号 101'))
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
})

test('返回 pressed twice leaves one screen', async ({ journey }) => {
  const { page } = journey
  await journey.open({ signedIn: true, storage: { lanhe_first_meet: '1' } })
  await beLedTo(journey, 'WritingHome')
  const mascot = button(page, '豆卷：点我面对面说话')
  await mascot.waitFor()
  await page.getByText('牧', { exact: true }).tap()
  const ownPage = button(page, '编辑资料')
  await ownPage.waitFor()
  await pressTwice(button(page, '返回'), mascot)
  await expect(ownPage).toBeHidden()
  await expect(mascot).toBeVisible()
})

test('就这样发 pressed twice does not talk into the bar of the next page', async ({ journey }) => {
  const { page, world } = journey
  await journey.open({ signedIn: true })
  writerOf(world.members.get('1')!).avatarUrl = '/avatar.png'
  paceOf(world).polishMs = 0
  await beLedTo(journey, 'WritingEditor')
  await page.getByLabel('正文').fill('下雪了')
  await button(page, '整理并发布').tap()
  await pressTwice(button(page, '就这样发'), page.getByText(/^✅ 发布成功！/))
  await page.waitForTimeout(600)
  await expect(page.getByText('按住久一点说哦')).toBeHidden()
})

test('a question is not answered by the press behind the one that raised it', async ({ journey }) => {
  const { page } = journey
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
  await fromDrawer(journey, '会员与订单')
  // Its answer lies under the finger.
  await page.addStyleTag({ content: 'dialog button { position: fixed; inset: 0 }' })
  const question = page.getByRole('dialog', { name: '永久注销账号' })
  await pressTwice(button(page, '账号注销'), question)
  await page.waitForTimeout(600)
  await expect(question).toBeVisible()
  await question.getByRole('button', { name: '确定注销' }).tap()
  await expect(question).toBeHidden()
})

test('quick presses count where they are meant', async ({ journey }) => {
  const { page } = journey
  await openMenu(journey)
  const add = await fingerOver(button(page, '把炭烤牛骨髓加入购物车'))
  for (const ms of [0, 60, 120]) await add(ms)
  await expect(basket(page)).toContainText('购物车 · 3 件')
  await basket(page).tap()
  const more = await fingerOver(button(page, '炭烤牛骨髓多一份'))
  const less = await fingerOver(button(page, '炭烤牛骨髓少一份'))
  for (const ms of [0, 60, 120, 180]) await more(ms)
  await less(240)
  await more(300)
  await expect(page.getByLabel('7 份')).toBeVisible()
})
