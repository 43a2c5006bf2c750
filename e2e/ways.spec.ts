import { expect, test } from './app'
import { beLedTo, button, follow, MAY_NOTIFY } from './steps'

// Ways in that meet something in their way. Where each row, card and notification leads: `phone/ways.phone.tsx`.

test('a link that comes during the privacy question is followed after it, and back leads to the chat', async ({
  journey,
}) => {
  const { page } = journey
  await journey.open({ storage: { lanhe_privacy_ok: '' } })
  const agree = page.getByText('同意并继续')
  await agree.waitFor()
  await follow(page, 'lanhe://doujuan/butler?ask=wake')
  await agree.tap()
  await expect(page.getByText('几点叫你？')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(button(page, '菜单')).toBeVisible()
})

test("a review's photo does not lie over a screen that a link opens", async ({ journey }) => {
  const { page } = journey
  const photo = page.getByRole('dialog', { name: '评价照片' })
  await journey.open()
  await beLedTo(journey, 'DishDetail', { item: { id: 'chuanr', name: '牛肉串', price: 5 } })
  await button(page, '第 1 张照片').first().tap()
  await expect(photo).toBeVisible()
  await follow(page, 'lanhe://doujuan/alarm')
  await expect(page.getByRole('heading', { name: '豆卷闹钟' })).toBeVisible()
  await expect(photo).toBeHidden()
})

test("a page at the app's own address is not the app once more", async ({ journey }) => {
  await journey.open()
  await beLedTo(journey, 'Legal', { path: '/' })
  await expect(journey.page.getByText('这一页没打开')).toBeVisible()
})

test('a phone that is turned in its browser keeps what was typed, and still rings', async ({ journey }) => {
  const { page } = journey
  await journey.open({ storage: MAY_NOTIFY })
  await button(page, '切到打字').tap()
  const field = page.getByLabel('发消息')
  await field.fill('一分钟后提醒我喝水')
  await page.setViewportSize({ width: 844, height: 390 })
  await expect(field).toHaveValue('一分钟后提醒我喝水')
  await field.press('Enter')
  await button(page, '通知').tap()
  await expect(button(page, /^通知：/)).toBeVisible()
})

test.describe('on a wide window', () => {
  test.use({ viewport: { width: 1100, height: 900 }, isMobile: false })

  test('a link behind the address reaches the app in its frame', async ({ journey }) => {
    const { page } = journey
    await journey.open()
    const app = page.frameLocator('iframe')
    await app.getByRole('button', { name: '菜单', exact: true }).waitFor()
    await follow(page, 'lanhe://doujuan/alarm')
    await expect(app.getByRole('heading', { name: '豆卷闹钟' })).toBeVisible()
  })

  test('the app stays open in its frame when the window is made narrow', async ({ journey }) => {
    const { page } = journey
    await journey.open()
    const app = page.frameLocator('iframe')
    await app.getByRole('button', { name: '切到打字' }).click()
    const field = app.getByLabel('发消息')
    await field.fill('来两份')
    await page.setViewportSize({ width: 390, height: 844 })
    await page.getByText('还没有通知').scrollIntoViewIfNeeded()
    await expect(page.getByText('还没有通知')).toBeInViewport()
    await expect(field).toHaveValue('来两份')
  })
})
