import type { Page } from '@playwright/test'
import { expect, type Journey, test } from './app'
import { beLedTo, button } from './steps'

test.use({ viewport: { width: 360, height: 740 } })

const bar = (page: Page) => page.getByRole('region', { name: '朗读' })

/** The sounds that the page plays right now. */
const sounding = (page: Page) =>
  page.evaluate(() =>
    (window as unknown as { sounds: HTMLAudioElement[] }).sounds
      .filter((sound) => !sound.paused)
      .map(({ src, currentTime, playbackRate, preservesPitch, loop, volume }) => ({
        src: decodeURIComponent(src),
        ...{ currentTime, playbackRate, preservesPitch, loop, volume },
      })),
  )

const sources = async (page: Page) => (await sounding(page)).map(({ src }) => src).join(' ')

const lockScreen = (page: Page) => page.evaluate(() => navigator.mediaSession.metadata?.title ?? null)

async function openLetter(journey: Journey, time: string, params: object) {
  const { page } = journey
  await page.clock.install({ time: new Date(`2026-05-03T${time}:00+08:00`) })
  await page.addInitScript(() => {
    const sounds: HTMLAudioElement[] = []
    class Watched extends Audio {
      constructor() {
        super()
        sounds.push(this)
      }
    }
    Object.assign(window, { sounds, Audio: Watched })
  })
  await journey.open({ signedIn: true })
  await beLedTo(journey, 'WritingPost', params)
}

async function seek(page: Page, share: number) {
  const slider = page.getByRole('slider', { name: '朗读进度' })
  await slider.tap({ position: { x: share * ((await slider.boundingBox())?.width ?? 0), y: 6 } })
}

test('a letter is prepared, read in parts that can be sought, and not disturbed by a like or a comment', async ({
  journey,
}) => {
  const { page } = journey
  await openLetter(journey, '15:00', { id: 'shoe-stall' })
  await button(page, '听').tap()
  await expect(bar(page)).toContainText(/主持人正在准备这封信（0\/\d）· AI 朗读/)
  await expect(button(page, '播放')).toBeDisabled()
  await button(page, '播放').tap()
  await expect(bar(page)).toContainText(/AI 朗读 · 女声朗读 · 0:0[1-9] \/ \d:\d\d · 第 1\/\d 段/)
  expect(await lockScreen(page)).toBe('桥头的鞋摊')

  await button(page, '1x').tap()
  await seek(page, 0.99)
  await expect(bar(page)).toContainText(/0:0[1-9] \/ .* 第 2\/\d 段/)
  await seek(page, 0.3)
  await expect(page.getByRole('slider')).toHaveAttribute('aria-valuenow', /^3\d$/)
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
  await expect.poll(async () => (await sounding(page))[0]?.currentTime).toBeGreaterThan((before?.currentTime ?? 0) + 1)
  expect(await sources(page)).toBe(before?.src)
})

test('quick changes of voice leave one voice, which reads piece by piece until the bar is closed', async ({
  journey,
}) => {
  const { page } = journey
  await openLetter(journey, '15:00', { id: 'milk-tea', autoListen: true })
  await expect(bar(page)).toContainText(/ 0:0[1-9] \//)

  await journey.plan({ path: '/api/tts', delayMs: 1500, times: 6 })
  for (const host of ['女', '男', '女']) await button(page, `${host}声朗读 · 换`).tap()
  await expect(bar(page)).toContainText('换成男声朗读…')
  await expect(button(page, '暂停').getByRole('progressbar')).toBeVisible()
  await expect(bar(page)).toContainText(/AI 朗读 · 男声朗读 · 第 2\/\d+ 小段/)
  expect((await sounding(page)).map(({ src }) => src)).toEqual([expect.stringMatching(/姥姥熬奶茶.*host=pro$/)])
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
  await expect(bar(page)).toContainText(/温柔小雅 · 0:0[1-9]/)
  await expect
    .poll(() => sounding(page))
    .toMatchObject([{ src: /mint\/night/ }, { src: /bgm-night/, loop: true, volume: 0.16 }])
  await button(page, '夜风 开').tap()
  expect(await sounding(page)).toHaveLength(1)

  await seek(page, 0.97)
  await expect(bar(page)).toContainText(/姥姥的奶茶.* 0:0[1-9] \//, { timeout: 20_000 })
  expect(await sources(page)).toMatch(/^\S+milk-tea\S+ \S+bgm-night\S+$/)
  await expect(button(page, '15 分钟后关')).toBeVisible()

  // The clock moves on and no timer fires, as on a locked phone.
  await page.clock.setSystemTime(new Date('2026-05-03T23:17:00+08:00'))
  await expect(button(page, '定时关')).toBeVisible()
  await expect(button(page, '播放')).toBeVisible()
  expect(await sounding(page)).toEqual([])
})
