import type { Page } from '@playwright/test'
import { expect, type Journey, test } from './app'
import { backAgain } from './steps'

// The browser's back button and the Escape key stand for the phone's back action: it reaches the topmost thing only.

const WAYS: [string, (page: Page) => Promise<unknown>][] = [
  ['the back button', backAgain],
  ['the Escape key', (page) => page.keyboard.press('Escape')],
]

const link = (address: string) => `link=${encodeURIComponent(address)}`

/** The alarm screen, above the first one. */
async function openScreen({ page, open }: Journey) {
  await open({ path: `/?${link('lanhe://doujuan/alarm')}` })
  const screen = page.getByRole('heading', { name: '豆卷闹钟' })
  await expect(screen).toBeVisible()
  return screen
}

for (const [way, goBack] of WAYS) {
  test(`${way} closes a question, then the card below it, then the screen`, async ({ journey }) => {
    const { page, plan, url } = journey
    await plan({ path: '/api/announcements/current', body: { item: { id: 'a', title: '今天歇半天', body: '下午见' } } })
    const screen = await openScreen(journey)
    const card = page.getByRole('dialog', { name: '今天歇半天' })
    await expect(card).toBeVisible()
    await page.evaluate((hash) => location.assign(`#${hash}`), link('lanhe://doujuan/face?say=来碗奶茶'))
    const question = page.getByRole('dialog', { name: '替你跟豆卷说这句话？' })
    await expect(question).toBeVisible()

    await goBack(page)
    await expect(question).toBeHidden()
    // A card that had heard it too would be gone by now.
    await page.waitForTimeout(500)
    await expect(card).toBeVisible()

    await goBack(page)
    await expect(page.getByText('下午见')).toBeHidden()
    await expect(screen).toBeVisible()

    await goBack(page)
    await expect(screen).toBeHidden()
    expect(page.url()).toContain(url)
  })
}

test('the privacy question stays, however often one goes back', async ({ journey }) => {
  const { page } = journey
  await journey.open({ fresh: true, storage: { lanhe_opening_seen: '1' } })
  const question = page.getByRole('dialog', { name: '欢迎来岚禾' })
  await expect(question).toBeVisible()
  for (let time = 0; time < 3; time++) {
    await backAgain(page)
    await page.waitForTimeout(200)
    await expect(question).toBeVisible()
  }
})

test('back closes the notifications, then the screen, and from the first screen it leaves the site', async ({
  journey,
}) => {
  const { page, url } = journey
  await page.goto(`${url}/terms`)
  const screen = await openScreen(journey)
  await page.getByRole('button', { name: '通知', exact: true }).click()
  await expect(page.getByText('还没有通知')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('还没有通知')).toBeHidden()
  await page.waitForTimeout(200)
  await expect(screen).toBeVisible()
  await backAgain(page)
  await expect(screen).toBeHidden()
  await expect.poll(() => page.evaluate(() => history.state)).toBe('in app')
  await page.evaluate(() => history.back())
  await expect(page).toHaveURL(`${url}/terms`)
})

test('inside a page of someone else the app has its bell', async ({ journey }) => {
  const { page, url } = journey
  await journey.open()
  await page.route('**/host', (route) =>
    route.fulfill({ contentType: 'text/html', body: `<iframe src="${url}" width="360" height="740"></iframe>` }),
  )
  await page.goto(`${url}/host`)
  const app = page.frameLocator('iframe')
  await app.getByRole('button', { name: '通知', exact: true }).click()
  await expect(app.getByText('还没有通知')).toBeVisible()
})
