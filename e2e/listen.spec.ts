import type { Page } from '@playwright/test'
import { expect, type Journey, test } from './app'
import { hearOut, sounding, speaks, watchSound } from './sound'
import { beLedTo, button } from './steps'

test.use({ viewport: { width: 360, height: 740 } })
test.describe.configure({ timeout: 120_000 })

const bar = (page: Page) => page.getByRole('region', { name: '朗读' })

const at = (time: string) => new Date(`2026-05-03T${time}:00+08:00`)

const from = (address: string) => ({ src: expect.stringContaining(address) })

const lockScreen = (page: Page) => page.evaluate(() => navigator.mediaSession.metadata?.title ?? null)

async function openLetter(journey: Journey, time: string, params: object) {
  const { page } = journey
  await page.clock.install({ time: at(time) })
  await watchSound(page)
  await journey.open({ signedIn: true })
  await beLedTo(journey, 'WritingPost', params)
}

async function seek(page: Page, share: number) {
  const slider = page.getByRole('slider', { name: '朗读进度' })
  await slider.tap({ position: { x: share * ((await slider.boundingBox())?.width ?? 0), y: 6 } })
  await expect(slider).toHaveAttribute('aria-valuenow', new RegExp(`^${Math.floor(share * 10)}\\d$`))
}

test('a letter is prepared, read in parts that can be sought, and not disturbed by a like or a comment', async ({
  journey,
}) => {
  const { page } = journey
  await openLetter(journey, '15:00', { id: 'shoe-stall' })
  await button(page, '听').waitFor()
  // While the clock stands, the server is not asked a second time.
  await page.clock.pauseAt(at('15:05'))
  await button(page, '听').tap()
  await expect(bar(page)).toContainText(/主持人正在准备这封信（0\/\d）· AI 朗读/)
  await expect(button(page, '播放')).toBeDisabled()
  await page.clock.resume()
  await button(page, '播放').tap()
  await speaks(page, /doujuan\/0/)
  await expect(bar(page)).toContainText(/AI 朗读 · 女声朗读 · 0:0\d \/ (?!0:00)\d:\d\d · 第 1\/\d 段/)
  expect(await lockScreen(page)).toBe('桥头的鞋摊')

  await button(page, '1x').tap()
  await seek(page, 0.82)
  await hearOut(page)
  await speaks(page, /doujuan\/1/)
  await expect(bar(page)).toContainText(/0:0\d \/ (?!0:00).* 第 2\/\d 段/)
  await seek(page, 0.32)
  await expect(bar(page)).not.toContainText(/ 0:0[0-4] \//)
  const [before] = await sounding(page)
  expect(before).toMatchObject({ playbackRate: 1.25, preservesPitch: true })
  expect(before?.currentTime).toBeGreaterThan(5)

  await button(page, /^讨论 \d/).tap()
  const liked = page.waitForResponse(/\/like$/)
  await button(page, /^点赞/).tap()
  await liked
  await page.getByRole('textbox', { name: '评论' }).fill('想姥姥了')
  const reloaded = page.waitForResponse(/\/posts\/shoe-stall\?/)
  await button(page, '发').tap()
  await reloaded
  const [after] = await sounding(page)
  expect(after?.src).toBe(before?.src)
  expect(after?.currentTime).toBeGreaterThan(before?.currentTime ?? 0)
  await expect.poll(async () => (await sounding(page))[0]?.currentTime).toBeGreaterThan(after?.currentTime ?? 0)
})

test('quick changes of voice leave one voice, which reads piece by piece until the bar is closed', async ({
  journey,
}) => {
  const { page } = journey
  await openLetter(journey, '15:00', { id: 'milk-tea', autoListen: true })
  await speaks(page, /milk-tea/)
  // While the clock stands, no piece is given up as too slow.
  await page.clock.pauseAt(at('15:05'))

  let letThrough = () => {}
  const held = new Promise<void>((resolve) => {
    letThrough = resolve
  })
  await page.route('**/api/tts?*', (route) => held.then(() => route.continue()))
  for (const host of ['女', '男', '女']) await button(page, `${host}声朗读 · 换`).tap()
  await expect(bar(page)).toContainText('换成男声朗读…')
  await expect(button(page, '暂停').getByRole('progressbar')).toBeVisible()
  letThrough()
  await speaks(page, /姥姥的奶茶.*host=pro$/)
  await hearOut(page)
  await expect(bar(page)).toContainText(/AI 朗读 · 男声朗读 · 第 2\/\d+ 小段/)
  await speaks(page, /姥姥熬奶茶.*host=pro$/)
  expect(await lockScreen(page)).toBe('姥姥的奶茶')

  await button(page, '关闭朗读').tap()
  await expect(bar(page)).toBeHidden()
  expect([await sounding(page), await lockScreen(page)]).toEqual([[], null])
})

test('at bedtime music plays under the voice, and the sleep timer ends both in the next letter', async ({
  journey,
}) => {
  const { page } = journey
  await openLetter(journey, '23:00', { id: 'mint', queue: ['mint', 'milk-tea', 'untitled'] })
  await button(page, '听').tap()
  await button(page, '定时关').tap()
  await button(page, '播放').tap()
  await speaks(page, /mint/)
  await expect(bar(page)).toContainText('温柔小雅')
  await expect
    .poll(() => sounding(page))
    .toMatchObject([from('mint/night'), { ...from('bgm-night'), loop: true, volume: 0.16 }])
  await button(page, '夜风 开').tap()
  await expect.poll(() => sounding(page)).toMatchObject([from('mint')])

  await hearOut(page)
  await speaks(page, /milk-tea/)
  await expect(bar(page)).toContainText('姥姥的奶茶')
  expect(await sounding(page)).toMatchObject([from('milk-tea'), from('bgm-night')])
  await expect(button(page, '15 分钟后关')).toBeVisible()

  // The clock moves on and no timer fires, as on a locked phone.
  await page.clock.setSystemTime(at('23:20'))
  await expect(button(page, '定时关')).toBeVisible()
  await expect(button(page, '播放')).toBeVisible()
  expect(await sounding(page)).toEqual([])
})
