/**
 * Takes the README's strip of pictures from the running app. Run it after a screen in it has changed:
 *
 *   npx tsx assets/source/strip/render.ts
 *
 * It needs Chromium.
 */
import { type Browser, chromium, type Page } from '@playwright/test'
import { RETURNING, serve } from '../../../bench/browser'
import { buildWeb } from '../../../scripts/build'
import { findChromium } from '../../../scripts/chromium'

const PHONE = { width: 360, height: 740 }
/**
 * The offset matches the time zone given to the page, so its clock reads 14:10 here and 22:30 in
 * the night shot.
 */
const DAY = '2026-05-04T14:10:00+08:00'
const NIGHT = '2026-05-04T22:30:00+08:00'
/** Long enough for pictures to load and bubbles to land. */
const SETTLE_MS = 6000

/**
 * Takes the first match, because a click on a name that several buttons share would be refused.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click()

async function tell(page: Page, text: string) {
  // The text box is reached through the typing mode, so the switch comes first.
  await press(page, '切到打字')
  await page.getByRole('textbox', { name: '发消息' }).fill(text)
  await press(page, '发送')
}

/**
 * The order here is the order in the strip, from left to right.
 */
const SHOTS: { at: string; play: (page: Page) => Promise<void> }[] = [
  { at: DAY, play: (page) => tell(page, '有什么好吃的') },
  { at: DAY, play: (page) => tell(page, '看看菜单') },
  { at: DAY, play: (page) => tell(page, '面对面') },
  { at: DAY, play: (page) => tell(page, '吃过的人怎么说') },
  { at: NIGHT, play: (page) => tell(page, '听听别人的故事') },
  { at: DAY, play: (page) => press(page, '大家在写') },
]

async function shoot(browser: Browser, webDir: string, { at, play }: (typeof SHOTS)[number]): Promise<string> {
  // Each shot gets a server and a page of its own, so nothing said in one shows up in the next.
  const { world, url, close } = await serve(webDir)
  // The server's time stands still at the shot's moment, and the page's clock starts from the same
  // one, so the two agree on day or night.
  world.now = () => Date.parse(at)
  const page = await browser.newPage({
    viewport: PHONE,
    deviceScaleFactor: 2,
    timezoneId: 'Asia/Shanghai',
    permissions: ['microphone'],
  })
  // The clock and the stored values must be in place before the page opens, since the app's
  // scripts may read them as they start.
  await page.clock.install({ time: at })
  await page.addInitScript((known) => Object.assign(localStorage, known), RETURNING)
  await page.goto(url)
  await play(page)
  await page.waitForTimeout(SETTLE_MS)
  const picture = await page.screenshot()
  await page.close()
  await close()
  // The shot is 720 pixels wide and shown at 360. Embedded as data, it needs no server, which is
  // closed by now.
  return `<img src="data:image/png;base64,${picture.toString('base64')}" width="${PHONE.width}">`
}

async function render() {
  const webDir = buildWeb()
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream'],
  })
  const pictures: string[] = []
  for (const shot of SHOTS) pictures.push(await shoot(browser, webDir, shot))
  const page = await browser.newPage()
  // Six phones side by side are wider than the default window; max-content keeps them from being
  // squeezed into it.
  await page.setContent(`<style>
      main { display: flex; gap: 20px; padding: 24px; width: max-content; background: #e9e2d2 }
      img { border-radius: 20px; box-shadow: 0 4px 14px #0003 }
    </style><main>${pictures.join('')}</main>`)
  await page.locator('main').screenshot({ path: 'assets/strip.jpg', quality: 82 })
  await browser.close()
}

void render()
