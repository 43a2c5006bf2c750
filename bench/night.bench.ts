/*
 * Measures what the moving night stage costs while it is in front, and checks that it rests while
 * another screen covers it. The page is told that the hour is 22, and a canned chat answer leads
 * it to the writing home. Script time and running animations are taken there first. Then another
 * screen is opened, and after a pause the frames, view changes and animations that still occur are
 * counted.
 */
import type { Page } from '@playwright/test'
import { buildWeb } from '../scripts/build'
import { launch, pageOfMember, scriptMsOf, serve } from './browser'
import type { Figure } from './figure'

const SECONDS = 12
/** The mascot's last gesture plays out under the screen that covers it. */
const SETTLE_MS = 6000
/**
 * One line of the chat stream, which ends the reply at once and names the screen to go to.
 */
const LEADS_TO_STAGE = `${JSON.stringify({ type: 'end', final_reply: '走。', nav: { route: 'WritingHome' } })}\n`

/** Runs in the page. The hour is set by the hours alone: a test's clock would drive the frames too. */
const AT_NIGHT = `
  localStorage.lanhe_first_meet = '1'
  Date.prototype.getHours = () => 22
`

/**
 * Frames are counted and still passed on, so the page behaves as before. Watching the stage's
 * parent also catches changes to the stage element itself.
 */
const COUNT_CHANGES = `
  window.changes = 0
  window.framesAsked = 0
  const askFrame = requestAnimationFrame
  window.requestAnimationFrame = (draw) => (window.framesAsked++, askFrame(draw))
  new MutationObserver((all) => { window.changes += all.length })
    .observe(document.querySelector('[data-testid=stage]').parentElement, { subtree: true, attributes: true, childList: true })
`

const running = (page: Page) =>
  page.evaluate<number>(`document.getAnimations().filter((one) => one.playState === 'running').length`)

/** The writing home at night, in front and under another screen. */
export async function measure(): Promise<Figure[]> {
  const [server, browser] = await Promise.all([serve(buildWeb()), launch()])
  const page = await pageOfMember(browser)
  await page.addInitScript(AT_NIGHT)
  await page.route('**/api/chat-stream', (route) => route.fulfill({ body: LEADS_TO_STAGE }))
  await page.goto(server.url)
  await page.getByRole('button', { name: '切到打字' }).tap()
  await page.getByRole('textbox').fill('去看看')
  await page.keyboard.press('Enter')
  await page.getByTestId('floating-title').first().waitFor()

  const inFront = await scriptMsOf(page, () => page.waitForTimeout(SECONDS * 1000))
  const moved = await running(page)

  await page.getByRole('button', { name: '点外卖' }).tap()
  await page.waitForTimeout(SETTLE_MS)
  // Counting starts only after the pause, so the opening of the other screen and the last gesture
  // stay out of it.
  await page.evaluate(COUNT_CHANGES)
  await page.waitForTimeout(SECONDS * 1000)
  const frames = await page.evaluate<number>('window.framesAsked')
  const [stillMoving, changes] = [await running(page), await page.evaluate<number>('window.changes')]
  await Promise.all([browser.close(), server.close()])
  // Zeros under the cover prove something only if the sky was moving before.
  if (moved < 33) throw new Error('the sky was not seen moving')

  // Twelve seconds at 60 frames each are 720 frames, so 2,880 ms of script would just meet the
  // goal of 4.
  return [
    { what: 'script for a frame of the night stage', value: inFront / SECONDS / 60, goal: 4, unit: 'ms' },
    { what: 'frames asked for while it is covered', value: frames, goal: 0, unit: '' },
    { what: 'its animations that run while it is covered', value: stillMoving, goal: 0, unit: '' },
    { what: 'changes to its views while it is covered', value: changes, goal: 0, unit: '' },
  ]
}
