import type { Page } from '@playwright/test'
import { expect, test } from './app'
import { button, fromDrawer, lookAgain, MAY_NOTIFY, tell } from './steps'

// What only a browser does to its storage. Every route meets failing storage and rubbish in `phone/badStorage`.

test('a browser that withholds its storage gets as far as the privacy notice, which says why', async ({ journey }) => {
  const { page } = journey
  await page.addInitScript(`
    for (const name of ['localStorage', 'indexedDB']) {
      Object.defineProperty(window, name, { get() { throw new DOMException('denied', 'SecurityError') } })
    }`)
  await page.goto(journey.url)
  // The opening film ends by itself.
  await button(page, '同意并继续').tap({ timeout: 60_000 })
  await expect(page.getByText(/^手机没能存下你的同意/)).toBeVisible()
})

const fillUp = (page: Page) =>
  page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError')
    }
  })

test('with a full storage the chat still orders, and an alarm is not told as set', async ({ journey }) => {
  const { page } = journey
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
  await fillUp(page)
  await tell(journey, '每天早上七点叫我')
  await expect(page.getByText(/手机里存不进去/)).toBeVisible()
  await expect(page.getByText(/闹钟定好了/)).toBeHidden()
  await tell(journey, '来两份手把肉')
  await expect(button(page, '豆卷拎的篮子，2 件')).toBeVisible()
})

test('with a full storage a refusal of the AI holds, and says that it is not kept', async ({ journey }) => {
  const { page } = journey
  const notKept = page.getByRole('dialog', { name: '没改成' })
  async function readIt() {
    await expect(notKept).toContainText('手机没存住，再试一次')
    await button(page, '好').tap()
    await expect(notKept).toBeHidden()
    await lookAgain(page)
  }
  await journey.open()
  await fillUp(page)
  await fromDrawer(journey, '我的订单')
  await button(page, /^AI 数据共享：已同意/).tap()
  await button(page, '撤回').tap()
  await readIt()
  await button(page, /^AI 数据共享：未同意/).tap()
  await lookAgain(page)
  await button(page, '先不用（只看菜单点餐）').tap()
  await readIt()
  await expect(button(page, /^AI 数据共享：未同意/)).toBeVisible()
})
