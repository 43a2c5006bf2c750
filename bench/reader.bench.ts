import type { Browser, Route } from '@playwright/test'
import { buildWeb } from '../scripts/build'
import { postById } from '../server/writing/posts'
import { launch, pageOfMember, scriptMsOf, serve } from './browser'
import { type Figure, median } from './figure'

const CHARACTERS = 200_000
const RUNS = 3
const TURNS = 30

interface Run {
  openingMs: number
  longestMs: number
}

/** Runs in the page: each turn by the arrow key, and the next as soon as the page lies still. */
const TURN = `(async () => {
  const row = document.querySelector('[data-testid=pages]')
  let longestMs = 0
  let last = await new Promise(requestAnimationFrame)
  for (let turned = 1; turned <= ${TURNS}; turned++) {
    dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight' }))
    for (let frames = 0; Math.abs(row.scrollLeft - turned * innerWidth) > 0.5; frames++) {
      if (frames > 300) throw new Error('the page did not turn')
      const now = await new Promise(requestAnimationFrame)
      longestMs = Math.max(longestMs, now - last)
      last = now
    }
  }
  return longestMs
})()`

async function readOn(browser: Browser, url: string, id: string): Promise<Run> {
  const page = await pageOfMember(browser)
  const toBook = `${JSON.stringify({ type: 'end', nav: { route: 'WritingPost', params: { id } } })}\n`
  const asked = new Promise<Route>((resolve) => void page.route('**/api/chat-stream', resolve))
  await page.goto(url)
  await page.getByRole('button', { name: '切到打字' }).tap()
  await page.getByRole('textbox').fill('带我去看看')
  await page.keyboard.press('Enter')
  const chat = await asked
  // The chat's own code and work are no part of the opening.
  await page.waitForTimeout(2000)

  // From the word to open it, with the reader's code still to be fetched, to the first page.
  const openingMs = await scriptMsOf(page, async () => {
    await chat.fulfill({ body: toBook })
    await page.waitForFunction(`document.querySelector('[data-testid="page 1"]')`, null, { polling: 100 })
  })
  await page.waitForFunction(
    `getComputedStyle(document.querySelector('[data-testid=words]')).fontFamily === 'LXGWWenKai'`,
  )
  await page.waitForTimeout(1000)
  const longestMs = await page.evaluate<number>(TURN)
  await page.getByText(new RegExp(`^${TURNS + 1} / \\d{3}`)).waitFor()
  await page.close()
  return { openingMs, longestMs }
}

/** A very long book: opening it, and leafing through it. */
export async function measure(): Promise<Figure[]> {
  const [server, browser] = await Promise.all([serve(buildWeb()), launch()])
  const book = postById(server.world, 'shoe-stall')
  book.body = ''.padEnd(CHARACTERS, `${book.body}\n\n`)
  const runs: Run[] = []
  try {
    while (runs.length < RUNS) runs.push(await readOn(browser, server.url, book.id))
  } finally {
    await Promise.all([browser.close(), server.close()])
  }
  const of = (figure: keyof Run) => median(runs.map((run) => run[figure]))
  return [
    { what: 'script to open a book of 200,000 characters', value: of('openingMs'), goal: 300, unit: 'ms' },
    { what: 'longest frame while its pages turn', value: of('longestMs'), goal: 32, unit: 'ms' },
  ]
}
