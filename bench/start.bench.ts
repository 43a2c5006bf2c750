import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser } from '@playwright/test'
import { buildWeb, exportWeb } from '../scripts/build'
import { launch, pageOfMember, serve } from './browser'
import { type Figure, median } from './figure'

/** With half as many, the figure moved by a tenth from one measuring to the next. */
const RUNS = 31
const SLOWED = 4

interface Start {
  ms: number
  bytes: number
}

/** Runs in the page: notes the frame after the talk bar's words came, and the scripts that had arrived by then. */
const WATCH = `
  window.started = new Promise((resolve) => {
    const watch = new MutationObserver(() => {
      if (!document.body?.textContent.includes('按住说话')) return
      watch.disconnect()
      const scripts = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.js'))
      const bytes = scripts.reduce((sum, script) => sum + script.decodedBodySize, 0)
      requestAnimationFrame(() => {
        const drawn = new MessageChannel()
        drawn.port1.onmessage = () => resolve({ ms: performance.now(), bytes })
        drawn.port2.postMessage(null)
      })
    })
    watch.observe(document, { childList: true, subtree: true, characterData: true })
  })
`

async function startOf(browser: Browser, url: string): Promise<Start> {
  const page = await pageOfMember(browser)
  const tools = await page.context().newCDPSession(page)
  await tools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED })
  await page.addInitScript(WATCH)
  await page.goto(url, { waitUntil: 'commit' })
  const start = await page.evaluate<Start>('window.started')
  await page.close()
  return start
}

/** The start of a returning user on a slow phone, as a ratio to a blank app of the same libraries. */
export async function measure(): Promise<Figure[]> {
  const blankDir = join(tmpdir(), 'lanhe-blank')
  exportWeb(blankDir, join(__dirname, 'blank'))
  const [ours, blank, browser] = await Promise.all([serve(buildWeb()), serve(blankDir), launch()])
  const pairs: [Start, Start][] = []
  // In turns, so that a busy moment of the machine hits both.
  for (let run = 0; run < RUNS; run++) pairs.push([await startOf(browser, ours.url), await startOf(browser, blank.url)])
  await Promise.all([browser.close(), ours.close(), blank.close()])

  const ratio = (key: keyof Start) => median(pairs.map(([our, other]) => our[key] / other[key]))
  return [
    { what: 'script fetched before the first screen', value: ratio('bytes'), goal: 1.5, unit: '×' },
    { what: 'time to the first screen', value: ratio('ms'), goal: 1.6, unit: '×' },
  ]
}
