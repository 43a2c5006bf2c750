import { expect, test } from './app'
import { button, fromDrawer, openCoach } from './steps'

// What opens around the chat, on a small phone.

test.use({ viewport: { width: 360, height: 740 } })

test('back closes the plus panel, the drawer and the log, and stays in the app', async ({ journey }) => {
  const { page } = journey
  const backCloses = async (name: string) => {
    await expect(button(page, name)).toBeInViewport({ ratio: 1 })
    // A screen reader finds the chat only while nothing covers it.
    await expect(button(page, '按住说话')).toHaveCount(name === '玩游戏' ? 1 : 0)
    await page.goBack()
    await expect(button(page, name)).toBeHidden()
    await expect(button(page, '按住说话')).toBeVisible()
  }
  await journey.open()
  await button(page, '更多').tap()
  await backCloses('玩游戏')
  await button(page, '菜单').tap()
  await backCloses('新对话')
  await fromDrawer(journey, '聊天记录')
  await backCloses('收起聊天记录')
})

test('the help sheet does not lie over a screen that a link opens', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  await fromDrawer(journey, '找人工')
  await expect(button(page, '💬 微信找人工')).toBeVisible()
  await page.evaluate((link) => location.assign(`#link=${link}`), encodeURIComponent('lanhe://doujuan/alarm'))
  await expect(page.getByText('豆卷闹钟').first()).toBeVisible()
  await expect(button(page, '💬 微信找人工')).toBeHidden()
})

test('a sheet that fades away leaves the page and the keyboard to the next thing', async ({ journey }) => {
  const { page } = journey
  await openCoach(journey)
  await button(page, '点一下吃了啥').click()
  await button(page, '关闭').click({ position: { x: 180, y: 60 } })
  await button(page, '手动记').click()
  await button(page, '打字').click()
  const field = page.getByLabel('98.5 公斤 / 197 斤')
  await field.pressSequentially('141 斤', { delay: 100 })
  await expect(field).toHaveValue('141 斤')
  await expect(field).toBeInViewport()
})
