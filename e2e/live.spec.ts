import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { companionOf } from '../server/companion/turns'
import { blocksOf, reportsOf } from '../server/routes/member/social'
import { liveOf, sayInChat } from '../server/routes/restaurant/live'
import { writerOf } from '../server/writing/writers'
import { expect, type Journey, test } from './app'
import { button, fromDrawer, holdUntil, lookAgain, signInByKeys, tell } from './steps'

const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true })
const field = (page: Page) => page.getByRole('textbox', { name: '直播咨询' })
const goBack = (page: Page) => page.getByLabel(/back/i).filter({ visible: true }).tap()
const secondsPlayed = (page: Page) => page.locator('video').evaluate((film: HTMLVideoElement) => film.currentTime)

async function answer(page: Page, title: string, choice: string) {
  const key = page.getByRole('dialog', { name: title }).getByRole('button', { name: choice, exact: true })
  await key.waitFor()
  // It may stand in the place of another question.
  await lookAgain(page)
  await key.tap()
}

async function ask(journey: Journey, sentence: string, options?: Parameters<Journey['open']>[0]) {
  companionOf(journey.world).pace = 0
  await journey.open(options)
  await tell(journey, sentence)
}

test('a guest watches the camera, which outlasts its loop, goes off the air and comes back', async ({ journey }) => {
  test.slow()
  const { page, world } = journey
  const asked: string[] = []
  page.on('request', (request) => asked.push(new URL(request.url()).pathname))
  await ask(journey, '看看店里')
  await expect(shown(page, '直播中')).toBeVisible()
  await expect.poll(() => secondsPlayed(page), { timeout: 40_000 }).toBeGreaterThan(10)
  expect(asked.filter((path) => path.startsWith('/media/live'))).toHaveLength(1)

  const hungUp = page.waitForEvent('requestfailed', (request) => request.url().includes('/media/live'))
  liveOf(world).onAir = false
  await expect(shown(page, '现在没在直播')).toBeVisible({ timeout: 20_000 })
  await hungUp
  liveOf(world).onAir = true
  await expect.poll(() => secondsPlayed(page), { timeout: 30_000 }).toBeGreaterThan(0)
  expect(asked).not.toContain('/api/live/chat')

  await button(page, '手机号注册 / 登录').tap()
  await expect(page.locator('video')).toHaveCount(0)
  await signInByKeys(journey)
  await expect(shown(page, '巴特尔：左边那串该翻面了')).toBeVisible()
  await expect.poll(() => secondsPlayed(page)).toBeGreaterThan(0)
})

test('a member asks, reports and blocks, and lifts the block in the profile', async ({ journey }) => {
  const { page, world } = journey
  journey.allowConsole(/status of (400|503)/)
  await ask(journey, '看看店里', { signedIn: true })
  writerOf(world.members.get('1')!).nickname = '树下的人'
  await field(page).fill(' 几点关门？ ')
  await field(page).press('Enter')
  await expect(shown(page, '树下的人：几点关门？')).toHaveCount(1)
  await expect(field(page)).toHaveValue('')
  await expect(button(page, '举报或拉黑')).toHaveCount(6)

  await field(page).fill('加微信 13800138000')
  await button(page, '发').tap()
  await expect(page.getByRole('dialog', { name: '没发出去' })).toContainText('不能放链接和联系方式')
  await answer(page, '没发出去', '好')

  for (let n = 1; n <= 20; n++) sayInChat(world, { id: 'g4', name: '隔壁老王' }, `刷屏 ${n}`)
  await expect(shown(page, '刷屏 20')).toBeInViewport()

  await button(page, '举报或拉黑').last().tap()
  await answer(page, '隔壁老王', '举报')
  await answer(page, '举报对象', '举报这条内容')
  await answer(page, '选择举报原因', '诈骗 / 隐私 / 其他')
  await answer(page, '举报已提交', '好')
  const target_id = liveOf(world).messages.at(-1)?.id
  expect(reportsOf(world)).toEqual([{ by: '1', target_type: 'live_message', target_id, reason: 'other', detail: '' }])

  await holdUntil(shown(page, '刷屏 20'), page.getByRole('dialog', { name: '隔壁老王' }))
  await answer(page, '隔壁老王', '拉黑这个用户')
  await answer(page, '拉黑用户', '确认拉黑')
  await expect(shown(page, '隔壁老王')).toHaveCount(0)

  blocksOf(world.members.get('1')!).set('g4', Date.parse('2020-05-01T16:30:00Z'))
  await goBack(page)
  await fromDrawer(journey, '会员与订单')
  await button(page, '已拉黑用户').tap()
  await expect(shown(page, '拉黑时间：2020-05-02 00:30')).toBeVisible()
  await journey.plan({ path: '/api/social/blocks', method: 'DELETE', status: 503 })
  await button(page, '解除拉黑：隔壁老王').tap()
  await answer(page, '解除拉黑', '解除拉黑')
  await answer(page, '操作失败', '好')
  await button(page, '解除拉黑：隔壁老王').tap()
  await answer(page, '解除拉黑', '解除拉黑')
  await expect(shown(page, '还没有拉黑任何用户')).toBeVisible()
  expect(blocksOf(world.members.get('1')!).size).toBe(0)
})

test('who is blocked does not see the one who blocked them either', async ({ journey }) => {
  const { page, world } = journey
  const other = { id: '2', name: '牧民9000', phone: '13900139000', points: 0, extra: {} }
  world.members.set('2', other)
  sayInChat(world, other, '有包间吗')
  await ask(journey, '看看店里', { signedIn: true })
  await expect(shown(page, '有包间吗')).toBeVisible()
  blocksOf(other).set('1', world.now())
  await expect(shown(page, '有包间吗')).toBeHidden()
})

test('the gallery: a picture is shared and leads to its dish, the film plays until it is closed', async ({
  journey,
}) => {
  const { page } = journey
  journey.allowConsole(/status of 503/)
  await journey.plan({ path: '/api/gallery', status: 503 })
  await ask(journey, '打开图库')
  await button(page, '再试一次').tap()
  await button(page, '视频：岚禾的一桌菜').tap()
  await expect.poll(() => secondsPlayed(page)).toBeGreaterThan(0)
  await expect(page.locator('video')).toHaveJSProperty('controls', true)
  await expect(button(page, '想吃这个 →')).toBeHidden()
  await expect(page.getByRole('dialog', { name: '岚禾的一桌菜' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.locator('video')).toHaveCount(0)
  await expect(button(page, /^图片：/)).toHaveCount(9)

  await button(page, '图片：炭烤羊排，刚离火').tap()
  await page.route('**/lamb_rib.jpg', (route) =>
    route.request().resourceType() === 'fetch' ? route.fulfill({ status: 503 }) : route.continue(),
  )
  await button(page, '🔗 分享图片/视频').tap()
  await answer(page, '没分享成', '好')
  await page.unrouteAll()
  const saving = page.waitForEvent('download')
  await button(page, '🔗 分享图片/视频').tap()
  const saved = await saving
  expect(saved.suggestedFilename()).toBe('岚禾_炭烤羊排.jpg')
  expect((await readFile(await saved.path())).equals(await readFile('assets/dishes/lamb_rib.jpg'))).toBe(true)

  await button(page, '想吃这个 →').tap()
  await expect(shown(page, '炭烤羊排（大份）')).toBeVisible()
  await goBack(page)
  await expect(shown(page, '看上哪张随便发圈')).toBeVisible()
  await expect(button(page, '关闭')).toBeHidden()
})
