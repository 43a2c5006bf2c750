import { type Browser, chromium, type Page } from '@playwright/test'
import { findChromium } from '../scripts/chromium'
import { createApp } from '../server/app'

/** What the phone of a member who has used the app before holds. */
export const RETURNING = {
  lanhe_opening_seen: '1',
  lanhe_privacy_ok: '1',
  lanhe_push_asked_v1: '1',
  lanhe_age_skip_until: '9999999999999',
  lanhe_token: 'bench-token',
}

export const launch = () =>
  chromium.launch({ executablePath: findChromium(), args: ['--disable-quic', '--disable-background-networking'] })

/** The stand-in server with a build of the app beside it, and one member. */
export async function serve(webDir: string) {
  const { app, world } = await createApp({ webDir })
  world.members.set('1', { id: '1', name: '牧民8000', phone: '13800138000', points: 20, extra: {} })
  world.sessions.set(RETURNING.lanhe_token, '1')
  return { world, url: await app.listen({ port: 0, host: '127.0.0.1' }), close: () => app.close() }
}

/** A phone-sized page, with nothing cached, of a member who has used the app before. */
export async function pageOfMember(browser: Browser): Promise<Page> {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
  await page.addInitScript(`Object.assign(localStorage, ${JSON.stringify(RETURNING)})`)
  return page
}

/** How many ms of script a step costs the page. */
export async function scriptMsOf(page: Page, step: () => Promise<unknown>): Promise<number> {
  const tools = await page.context().newCDPSession(page)
  // The processor's time, so that waiting for a busy machine does not count.
  await tools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const scriptMs = async () => {
    const { metrics } = await tools.send('Performance.getMetrics')
    // What runs in promises counts only as a task's time, so all but layout and style is taken for script.
    const seconds = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0
    return 1000 * (seconds('TaskDuration') - seconds('LayoutDuration') - seconds('RecalcStyleDuration'))
  }
  const before = await scriptMs()
  await step()
  return (await scriptMs()) - before
}
