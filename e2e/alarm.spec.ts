import type { Page } from '@playwright/test'
import { expect, test } from './app'
import { follow, fromDrawer, holdBack, tell } from './steps'

const ALARM = `/?link=${encodeURIComponent('lanhe://doujuan/alarm')}`
const GRANTED = { 'browser.notifications.permission': 'granted' }

const wakeCard = (page: Page) => page.getByRole('group', { name: '起床时间' })
const wakeSwitch = (page: Page) => page.getByRole('switch', { name: '起床时间' })
const statusLine = (page: Page, text: string) => page.getByRole('status').filter({ hasText: text })

/** The entries of the notification panel with this title, whether its drawer is open or not. */
const entries = (page: Page, title: string) => page.getByRole('button', { name: `通知：${title}`, includeHidden: true })

test('a wake call survives a reload, rings at its minute, and again the next day', async ({ journey }) => {
  const { page, open, url } = journey
  await page.clock.install({ time: new Date('2026-05-03T21:00:00+08:00') })
  await open({ path: ALARM })
  await wakeCard(page).getByRole('button', { name: '减1小时' }).click()
  await page.getByRole('button', { name: '允许', exact: true }).click()
  await wakeCard(page).getByRole('button', { name: '减5分钟' }).click({ clickCount: 3 })
  await expect(statusLine(page, '已记住，到点豆卷叫你。')).toBeVisible()
  await expect(entries(page, '豆卷叫你起床')).toHaveText([/将在 明天 06:45/])

  await page.goto(url + ALARM)
  await expect(wakeCard(page)).toContainText('06:45')
  await expect(wakeSwitch(page)).toBeChecked()

  const rung = entries(page, '豆卷叫你起床').filter({ hasText: '刚刚' })
  for (const day of ['04', '05']) {
    await page.clock.pauseAt(new Date(`2026-05-${day}T06:44:59+08:00`))
    await expect(rung).toHaveCount(0)
    await page.clock.runFor(1000)
    await expect(rung).toHaveCount(1)
    await page.clock.resume()
    await page.locator('#bell').click()
    await rung.click()
  }
  await expect(entries(page, '豆卷叫你起床')).toHaveText([/将在 明天 06:45/])
})

for (const width of [390, 1280]) {
  test(`in an open app ${width} wide a wake call shows by itself, and a ready meal only in the list`, async ({
    journey,
  }) => {
    const { page, open } = journey
    const evening = new Date('2026-05-03T21:00:00+08:00')
    const entry = (kind: string, title: string) => {
      const content = { title, body: '主人，早。', data: { kind } }
      return { id: kind, content, trigger: { type: 'date' }, at: evening.getTime() + 60_000, shown: false }
    }
    const list = [entry('wake', '豆卷叫你起床'), entry('', '📢 101 号，你的餐好了')]
    await page.setViewportSize({ width, height: 844 })
    await page.clock.install({ time: evening })
    await open({ storage: { ...GRANTED, 'browser.notifications': JSON.stringify(list) } })
    const app = width > 700 ? page.frameLocator('iframe[title=岚禾]') : page
    await app.getByText('你好，我是豆卷').waitFor()
    const banner = app.getByRole('button', { name: /^提醒：/ })
    await expect(banner).toHaveCount(0)
    await page.clock.fastForward(60_000)
    await expect(entries(page, '📢 101 号，你的餐好了')).toHaveText([/刚刚/])
    await expect(banner).toHaveText(['刚刚豆卷叫你起床主人，早。'])
    await page.clock.fastForward(60_000)
    await expect(entries(page, '📢 101 号，你的餐好了')).toHaveText([/^21:01/])
    await banner.click()
    await expect(app.getByRole('heading', { name: '主人早。我在这儿，慢慢醒。' })).toBeVisible()
    await expect(banner).toHaveCount(0)
  })
}

test('a reminder lies over an open dialog, and stays when that is answered', async ({ journey }) => {
  const { page, open } = journey
  const evening = new Date('2026-05-03T21:00:00+08:00')
  const content = { title: '豆卷叫你起床', body: '主人，早。', data: { kind: 'wake' } }
  const entry = { id: 'wake', content, trigger: { type: 'date' }, at: evening.getTime() + 60_000, shown: false }
  await page.clock.install({ time: evening })
  await page.context().grantPermissions(['clipboard-write'])
  await open({ signedIn: true, storage: { ...GRANTED, 'browser.notifications': JSON.stringify([entry]) } })
  await fromDrawer(journey, '会员与订单')
  await page.getByRole('button', { name: /转发给朋友/ }).click()
  const copied = page.getByRole('dialog', { name: '邀请好友来岚禾' })
  await copied.waitFor()
  await page.clock.fastForward(60_000)
  const banner = page.getByRole('button', { name: '提醒：豆卷叫你起床' })
  await banner.click({ trial: true })
  await copied.getByRole('button', { name: '好' }).click()
  await expect(copied).toHaveCount(0)
  await banner.click()
  await expect(page.getByRole('heading', { name: '主人早。我在这儿，慢慢醒。' })).toBeVisible()
})

test('without the permission the switch goes back, and the notifications can be allowed after all', async ({
  journey,
}) => {
  const { page, open } = journey
  await open({ path: ALARM })
  await wakeSwitch(page).click()
  await page.getByRole('button', { name: '不允许' }).click()
  await expect(statusLine(page, '去系统设置里打开「岚禾」的通知再来')).toBeVisible()
  await expect(wakeSwitch(page)).not.toBeChecked()

  await page.getByRole('button', { name: '通知', exact: true }).click()
  await page.getByRole('button', { name: '打开通知' }).click()
  await wakeSwitch(page).click()
  await expect(statusLine(page, '已记住，到点豆卷叫你。')).toBeVisible()
  await expect(wakeSwitch(page)).toBeChecked()
})

test('while notifications are withdrawn, a wake call that is set says that it can’t ring', async ({ journey }) => {
  const { page, open } = journey
  await open({ path: ALARM, storage: GRANTED })
  await wakeSwitch(page).click()
  await expect(statusLine(page, '已记住，到点豆卷叫你。')).toBeVisible()
  /** In the phone's settings, with the app behind them. */
  const notify = (answer: 'denied' | 'granted') =>
    page.evaluate((answer) => {
      localStorage.setItem('browser.notifications.permission', answer)
      document.dispatchEvent(new Event('visibilitychange'))
    }, answer)

  await notify('denied')
  await expect(statusLine(page, '手机没给通知权限，去系统设置里打开「岚禾」的通知再来。')).toBeVisible()
  await expect(wakeSwitch(page)).toBeChecked()
  await notify('granted')
  await expect(page.getByRole('status')).toHaveCount(0)
  await expect(entries(page, '豆卷叫你起床')).toHaveText([/07:00/])
})

test('an open alarm screen follows what was said in the chat before', async ({ journey }) => {
  const { page, open } = journey
  await open({ storage: GRANTED })
  const answer = await holdBack(page, '**/api/chat-stream')
  await tell(journey, '每天早上六点叫我')
  await follow(page, 'lanhe://doujuan/alarm')
  await expect(wakeCard(page)).toContainText('07:00')
  answer()
  await expect(wakeCard(page)).toContainText('06:00')
  await wakeCard(page).getByRole('button', { name: '加5分钟' }).click()
  await expect(entries(page, '豆卷叫你起床')).toHaveText([/06:05/])
})

test('a start places tomorrow’s weather and the big news', async ({ journey }) => {
  const { page, open, world } = journey
  const noon = new Date('2026-05-03T12:00:00+08:00')
  world.now = () => noon.getTime()
  await page.clock.install({ time: noon })
  await open({ path: ALARM, storage: { ...GRANTED, lanhe_doujuan_activity_v1: '{"city":"北京"}' } })
  await expect(entries(page, '豆卷替主人看了天气')).toHaveText([/将在 明天 07:30.*主人，今天/])
  await expect(entries(page, '岚禾大消息')).toHaveText([/将在 12:05/])
})
