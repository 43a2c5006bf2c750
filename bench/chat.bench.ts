/*
 * Measures what typing and a streamed reply cost in a home chat that already holds a thousand
 * messages. A script put into the page before the app loads hooks into React's commits to count
 * drawn bubbles, and replaces the chat request with a stream that the bench feeds by hand. The
 * same hook hands out the app's chat object, through which the long conversation is added. Each
 * step is then run under a counter and a script timer, and the totals are divided by the number of
 * keys or words.
 */
import type { Page } from '@playwright/test'
import { buildWeb } from '../scripts/build'
import { launch, pageOfMember, scriptMsOf, serve } from './browser'
import type { Figure } from './figure'

const MESSAGES = 1000
const WORDS = 100
const KEYS = 'abcdefghij'

/** Runs in the page: counts the bubbles that React draws, and lets the reply's stream be written from outside. */
const WATCH = `
  window.bubblesDrawn = 0
  const PERFORMED_WORK = 1
  const visit = (fiber) => {
    const { home, message } = fiber.memoizedProps ?? {}
    if (home) window.chat = home.chat
    if (home && message && fiber.flags & PERFORMED_WORK) window.bubblesDrawn++
    if (fiber.child === fiber.alternate?.child) return
    for (let child = fiber.child; child; child = child.sibling) visit(child)
  }
  window.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_renderer, root) => visit(root.current),
  }

  const realFetch = window.fetch
  window.fetch = async (url, request) => {
    if (!String(url).endsWith('/api/chat-stream')) return realFetch(url, request)
    const start = (pipe) => {
      window.stream = (text) => pipe.enqueue(new TextEncoder().encode(JSON.stringify({ type: 'delta', text }) + '\\n'))
    }
    return new Response(new ReadableStream({ start }))
  }
`

/** How many bubbles a step draws, and how many ms of script it costs. */
async function costOf(page: Page, step: () => Promise<unknown>) {
  // Lets the work of the step before die down, so that it isn't charged to this one.
  await page.waitForTimeout(1500)
  await page.evaluate('window.bubblesDrawn = 0')
  // The timer is awaited first, so the count is read only after the step has run.
  return { ms: await scriptMsOf(page, step), bubbles: await page.evaluate<number>('window.bubblesDrawn') }
}

/** The home chat after a very long conversation. */
export async function measure(): Promise<Figure[]> {
  const [server, browser] = await Promise.all([serve(buildWeb()), launch()])
  const page = await pageOfMember(browser)
  // React looks for the hook while it loads, so this has to come before the page opens.
  await page.addInitScript(WATCH)
  await page.goto(server.url)
  await page.getByRole('button', { name: '切到打字' }).tap()
  await page.evaluate(`
    for (let n = 0; n < ${MESSAGES}; n++) chat.messages.add(n % 2 ? 'ai' : 'me', { text: '这是第 ' + n + ' 句话。' })
  `)

  const keys = await costOf(page, () => page.getByRole('textbox').pressSequentially(KEYS, { delay: 30 }))
  await page.keyboard.press('Enter')
  // The stream's writer exists only once the app has asked for its reply.
  await page.waitForFunction('window.stream')
  // The first words go in outside the measurement, so the start of the reply isn't counted.
  await page.evaluate(`stream('好。')`)
  const words = await costOf(page, () =>
    page.evaluate(`(async () => {
      for (let n = 1; n <= ${WORDS}; n++) {
        stream(n % 6 ? '草原' : '真大。')
        await new Promise((resolve) => setTimeout(resolve, 30))
      }
    })()`),
  )
  await Promise.all([browser.close(), server.close()])
  // Without this, a hook that saw nothing would report zero bubbles and pass the goal.
  if (words.bubbles < WORDS) throw new Error('the streamed words were not seen being drawn')

  return [
    { what: 'bubbles drawn by a streamed word, of 1,000', value: words.bubbles / WORDS, goal: 1, unit: '' },
    { what: 'script for a streamed word', value: words.ms / WORDS, goal: 4, unit: 'ms' },
    { what: 'bubbles drawn by a keystroke', value: keys.bubbles / KEYS.length, goal: 0, unit: '' },
  ]
}
