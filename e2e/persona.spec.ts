/*
 * Follows a member who changes the mascot with a paragraph of plain words: the change itself, the
 * card to share, leaving early, a lost reply, the history and the older screen. openRewrite goes
 * there through the chat, rewrite sends a paragraph, and storedLook shows what was really kept,
 * apart from what the screen claims. Versions only count upwards: taking back v1.2 makes a v1.3
 * with the content of v1.1.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { readPngTextChunks } from '../src/lib/png'
import { expect, type Journey, test } from './app'
import { button, holdBack, storedLook, tell } from './steps'

const TUNING = '/api/me/doujuan-tuning'

/**
 * The same words may stand in the page several times, also on hidden screens. This takes the last
 * one that can be seen.
 */
const text = (page: Page, words: string | RegExp) => page.getByText(words).filter({ visible: true }).last()

async function openRewrite(journey: Journey) {
  await journey.open({ signedIn: true })
  await tell(journey, '你现在是什么样')
  await button(journey.page, '用一段话改我的豆卷').tap()
}

async function rewrite(page: Page, paragraph: string) {
  await page.getByRole('textbox', { name: '想怎么改豆卷' }).fill(paragraph)
  await button(page, '重写我的豆卷').tap()
}

/** How much of a picture is the green of the card's phrases, from 0 to 1. */
const greenShareOf = (page: Page, png: Buffer) =>
  page.evaluate(async (base64) => {
    const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64}`)).blob())
    const pen = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!
    pen.drawImage(picture, 0, 0)
    // Reads the four bytes of each dot as one number. The lowest byte comes first, so red 7f,
    // green cf, blue a8 and full opacity make 0xffa8cf7f.
    const dots = new Uint32Array(pen.getImageData(0, 0, picture.width, picture.height).data.buffer)
    // Only the exact colour counts, so the blended edges of the letters are left out. The test
    // asks for more than 0.002, which is 2,000 dots in a picture of a million.
    return dots.filter((dot) => dot === 0xffa8cf7f).length / dots.length
  }, png.toString('base64'))

test('a paragraph takes effect, is shared without a word of it, and is taken back', async ({ journey }) => {
  const { page } = journey
  await openRewrite(journey)
  await expect(text(page, /v1\.1\s+· 创造者 #1/)).toBeVisible()
  // Three wishes, of which the last cannot be met. The other two must take effect all the same,
  // and the song must be named as not learnt.
  await rewrite(page, '以后叫我阿墨，按钮改成圆的，给我唱首歌')
  await expect(text(page, 'v1.1 → v1.2 已生效到你这只豆卷')).toBeVisible()
  await expect(text(page, '• 给我唱首歌 —— 这个我还没学会改')).toBeInViewport()
  expect(await storedLook(journey)).toMatchObject({ theme: { talk_shape: 'round' } })

  await button(page, '看分享卡').tap()
  await expect(page.getByRole('dialog')).toContainText('+ 我给自己换了个称呼+ 我把按钮改圆了')
  await expect(page.getByRole('dialog')).not.toContainText(/阿墨|唱首歌/)
  // The wait for the download starts together with the tap, so that the event cannot come too
  // early.
  const [download] = await Promise.all([page.waitForEvent('download'), button(page, '分享出去').tap()])
  const png = await readFile(await download.path())
  // The name must not travel with the picture, either in a text chunk or as plain bytes in the
  // file.
  expect(readPngTextChunks(png).map(({ keyword }) => keyword)).toEqual(['AIGC'])
  expect(png.includes('阿墨')).toBe(false)
  expect(await greenShareOf(page, png)).toBeGreaterThan(0.002)

  await button(page, '撤回这次').tap()
  await expect(text(page, '已撤回：现在是 v1.3（内容和 v1.1 一样）')).toBeInViewport()
  expect(await storedLook(journey)).toMatchObject({ theme: { talk_shape: 'square' } })
})

test('left while the server works, the look arrives all the same', async ({ journey }) => {
  const { page } = journey
  await openRewrite(journey)
  const held = page.waitForRequest(`**${TUNING}/rewrite`)
  const letGo = await holdBack(page, `**${TUNING}/rewrite`)
  await button(page, '把豆卷放大一点放中间，背景换成黑钛深色').tap()
  await button(page, '重写我的豆卷').tap()
  // The request must have left before the screen is closed, or there would be no work to go on
  // with.
  await held
  // The lookahead puts off the tap while the figure still starts with 0.0, so the button is
  // pressed only once the count has moved.
  await button(page, /^收起（服务端接着办，(?!0\.0)/).tap()
  await expect(page.getByText('豆卷在改自己…')).toHaveCount(0)
  letGo()
  await expect.poll(() => storedLook(journey)).toMatchObject({ theme: { base: 'dark' } })
})

test('a lost reply is settled by the record; the history rolls back, and the screen below knows', async ({
  journey,
}) => {
  const { page } = journey
  journey.allowConsole(/Failed to load resource/)
  await openRewrite(journey)
  const refusal = { status: 429, json: { error: '今天改得太多了，明天再来' } }
  // Answers one request only; the next one goes on to the server. A refusal makes no version, so
  // v1.1 stays, and the paragraph waits in the box for another try.
  await page.route(`**${TUNING}/rewrite`, (route) => route.fulfill(refusal), { times: 1 })
  await rewrite(page, '按钮改成圆的')
  await expect(text(page, '今天改得太多了，明天再来。这次没改上（还是 v1.1）。')).toBeVisible()
  await button(page, '再改一段').tap()
  await expect(page.getByRole('textbox', { name: '想怎么改豆卷' })).toHaveValue('按钮改成圆的')

  // A browser sends a request again when its connection just closes, so it is the reply that fails here.
  await page.route(
    `**${TUNING}/rewrite`,
    async (route) => {
      // The server does the work and makes v1.2, and only then is its reply thrown away. The page
      // has to find out from the record that the change was made.
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await button(page, '重写我的豆卷').tap()
  await expect(text(page, '其实改上了（现在是 v1.2）')).toBeVisible()
  await button(page, '再改一段').tap()

  await button(page, '我的豆卷版本史 · 徽章').tap()
  await expect(page.getByLabel('界面设计师，已拿到')).toContainText('新拿到！')
  await button(page, /^v1\.2\s+改了 · 界面 · 现在/).tap()
  await expect(text(page, '+ "ui.theme.talk_shape": "round"')).toBeVisible()
  await button(page, '撤回到这一版').tap()
  await button(page, '撤回').tap()
  await expect(page.getByRole('dialog', { name: '撤回好了' })).toContainText('现在是 v1.3，内容和 v1.1 一样。')
  expect(await storedLook(journey)).toMatchObject({ theme: { talk_shape: 'square' } })
  await button(page, '好').tap()
  // Only the latest badge is marked as new: the rollback earns this one, and the designer's loses
  // its mark.
  await expect(page.getByLabel('时光机，已拿到')).toContainText('新拿到！')
  await expect(page.getByLabel('界面设计师，已拿到')).not.toContainText('新拿到！')

  // The screen beneath was opened before the rollback and must still show v1.3.
  await page.keyboard.press('Escape')
  await expect(text(page, /v1\.3\s+· 创造者 #1/)).toBeVisible()
  await rewrite(page, '我想自杀')
  await expect(page.getByRole('alert')).toContainText('12356')
})

test('a member without a look gets the older screen, with its lines in Chinese', async ({ journey }) => {
  const { page, url } = journey
  // Has to be switched before the app opens, as it decides which of the two screens the member
  // gets.
  await page.request.post(`${url}/control/tuning`, { data: { v15: false } })
  await openRewrite(journey)
  await expect(text(page, '我的豆卷是我调教的')).toBeVisible()
  await rewrite(page, '以后叫我老沈，早上叫我的时候热闹点，睡前讲个故事，看到我说累就念一封信')
  // Its lines alone take up to eight seconds.
  await expect(text(page, '更新完成 ✓')).toBeVisible({ timeout: 20_000 })
  await expect(text(page, '+ 反应规则：你说「累」→ 念一封信')).toBeVisible()
  await button(page, '撤回这次改动').tap()
  await expect(text(page, '已撤回，豆卷回到上一版了。')).toBeVisible()
  await expect(text(page, '怎么叫你：默认')).toBeVisible()
})
