import type { Browser } from '@playwright/test'
import { buildWeb } from '../scripts/build'
import { type Entry, wallOf } from '../server/reviews/wall'
import { launch, pageOfMember, serve } from './browser'
import { type Figure, median } from './figure'

const REVIEWS = 500
const RUNS = 3
/** A quick flick that never slows down: 6,000 points a second. */
const POINTS_A_FRAME = 100

interface Run {
  /** Frames in which a card stood elsewhere on the wall than in the frame before. */
  jumps: number
  mostDrawn: number
  seen: number
}

/** Runs in the page: down to the last review, asking for each further page on the way, and up again. */
const SCROLL = `(async () => {
  let wall = document.querySelector('[aria-label$="的晒单"]')
  while (getComputedStyle(wall).overflowY !== 'auto') wall = wall.parentElement
  const cards = () => wall.querySelectorAll('[aria-label$="的晒单"]')
  const more = () => [...wall.firstChild.children].find((part) => part.matches('button'))

  const run = { jumps: 0, mostDrawn: 0 }
  const seen = new Set()
  let places = new Map()

  const step = async (points) => {
    await new Promise(requestAnimationFrame)
    console.timeStamp('frame')

    const before = places
    places = new Map()
    for (const card of cards()) {
      const { top, bottom } = card.getBoundingClientRect()
      if (bottom > 0 && top < innerHeight) places.set(card.ariaLabel, top + wall.scrollTop)
    }
    for (const name of places.keys()) seen.add(name)
    if ([...places].some(([name, top]) => Math.abs(top - before.get(name)) > 1)) run.jumps++
    run.mostDrawn = Math.max(run.mostDrawn, cards().length)

    const from = wall.scrollTop
    wall.scrollTop += points
    return wall.scrollTop !== from
  }

  for (let asked = -1; ; ) {
    if (await step(${POINTS_A_FRAME})) continue
    if (!more()) break
    if (asked !== wall.scrollHeight) more().click()
    asked = wall.scrollHeight
  }
  while (await step(-${POINTS_A_FRAME}));
  return { ...run, seen: seen.size }
})()`

/** The seed's reviews over and over. Each photo has its own address, so each is fetched and decoded. */
const manyOf = (seed: Entry[]): Entry[] =>
  Array.from({ length: REVIEWS }, (_none, n) => {
    const { review, status } = seed[n % seed.length] as Entry
    const photos = review.photos.map((photo) => ({ ...photo, thumb: `${photo.thumb}?${n}` }))
    const created_at = new Date(Date.UTC(2025, 0, 1) - n * 60_000).toISOString()
    return { status, review: { ...review, id: `many${n}`, name: `牧民${n}`, photos, created_at } }
  })

/**
 * By the clock of the page's own thread, so that waiting for a busy machine does not count. All that the thread
 * does from one frame to the next is in it: script, layout, paint and the collection of garbage.
 */
function longestFrameMs(trace: Buffer): number {
  const events: { name: string; tts: number; args: { data?: { message?: string } } }[] = JSON.parse(
    String(trace),
  ).traceEvents
  const starts = events
    .filter(({ name, args }) => name === 'TimeStamp' && args.data?.message === 'frame')
    .map(({ tts }) => tts / 1000)
    .sort((a, b) => a - b)
  if (starts.length < REVIEWS) throw new Error('the trace lacks frames')
  return Math.max(...starts.map((start, n) => start - (starts[n - 1] ?? start)))
}

async function scrollThrough(browser: Browser, url: string): Promise<Run & { longestMs: number }> {
  const page = await pageOfMember(browser)
  await page.goto(url)
  await page.getByRole('button', { name: '菜单', exact: true }).tap()
  await page.getByRole('button', { name: '菜单点餐' }).tap()
  await page.getByRole('button', { name: /^炭烤牛骨髓/ }).tap()
  await page.getByRole('button', { name: '看全部 ›' }).tap()
  await page.getByRole('tab', { name: '全部' }).tap()
  await page.getByRole('button', { name: '牧民0 的晒单' }).waitFor()
  await page.waitForTimeout(1500)
  await browser.startTracing(page, { categories: ['devtools.timeline'] })
  const run = await page.evaluate<Run>(SCROLL)
  const longestMs = longestFrameMs(await browser.stopTracing())
  await page.close()
  return { ...run, longestMs }
}

/** The review wall, from its first card to its five hundredth and back. */
export async function measure(): Promise<Figure[]> {
  const [server, browser] = await Promise.all([serve(buildWeb()), launch()])
  const wall = wallOf(server.world)
  wall.entries = manyOf(wall.entries)
  const runs: Awaited<ReturnType<typeof scrollThrough>>[] = []
  try {
    for (let run = 0; run < RUNS; run++) runs.push(await scrollThrough(browser, server.url))
  } finally {
    await Promise.all([browser.close(), server.close()])
  }
  const seen = Math.min(...runs.map((run) => run.seen))
  if (seen < REVIEWS) throw new Error(`only ${seen} reviews came onto the screen`)
  const longestMs = median(runs.map((run) => run.longestMs))
  const jumps = Math.max(...runs.map((run) => run.jumps))
  const mostDrawn = Math.max(...runs.map((run) => run.mostDrawn))

  return [
    { what: 'longest frame on a wall of 500 reviews, processor time', value: longestMs, goal: 32, unit: 'ms' },
    { what: 'frames in which a card on it jumps', value: jumps, goal: 0, unit: '' },
    { what: 'its cards that are drawn at once', value: mostDrawn, goal: 50, unit: '' },
  ]
}
