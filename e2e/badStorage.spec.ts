import { expect, test } from './app'
import { button, MAY_NOTIFY, tell } from './steps'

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

test('with a full storage the chat still orders, and an alarm is not told as set', async ({ journey }) => {
  const { page } = journey
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError')
    }
  })
  await tell(journey, '明早七点叫我')
  await expect(page.getByText(/手机里存不进去/)).toBeVisible()
  await expect(page.getByText(/闹钟定好了/)).toBeHidden()
  await tell(journey, '来两份手把肉')
  await expect(button(page, '豆卷拎的篮子，2 件')).toBeVisible()
})
