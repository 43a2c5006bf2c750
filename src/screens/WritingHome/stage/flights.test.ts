import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type FlowingPostItem, feedOf } from './feed'
import { createFlights, type Sky } from './flights'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const WIDE: Sky = { height: 1000, top: 90, bottom: 300 }
const titled = (...texts: string[]): FlowingPostItem[] => texts.map((text) => ({ id: text, who: '阿禾', text }))

test('a feed gives each title once, and the queue each post once, recommended ones first', () => {
  const posts = [
    { id: 'a', title: '雪', author: { name: '阿禾' } },
    { id: 'b', title: '雪' },
    null,
    { id: 'c', title: '无题', excerpt: '那年\n\n冬天' },
    { id: 'd' },
    { id: 'e', title: '长'.repeat(40) },
  ]
  expect(feedOf({ recommended: [posts[3]], posts })).toEqual({
    queue: ['c', 'a', 'b', 'd', 'e'],
    titles: [
      { id: 'c', who: '有人', text: '那年 冬天' },
      { id: 'a', who: '阿禾', text: '雪' },
      { id: 'e', who: '有人', text: '长'.repeat(28) },
    ],
  })
  expect(feedOf({ posts, items: [] }).titles).toEqual([])
  expect(feedOf({ posts: 'none' })).toEqual({ titles: [], queue: [] })
})

test('titles that come late wait for the next turn; one alone never flies twice at once', () => {
  let titles: FlowingPostItem[] = []
  const flights = createFlights(() => titles)
  const stop = flights.run(() => WIDE, true)
  vi.advanceTimersByTime(100)
  titles = titled('雪')
  const flyingAfter = (ms: number) => vi.advanceTimersByTime(ms) && flights.getSnapshot().length
  expect([1399, 1, 5999, 1, 2100].map(flyingAfter)).toEqual([0, 1, 1, 0, 1])
  stop()
  expect([flights.getSnapshot(), vi.getTimerCount()]).toEqual([[], 0])
})

test.each<[string, Sky, number]>([
  ['a tall screen', WIDE, 3],
  ['a small screen', { height: 716, top: 90, bottom: 154 }, 2],
])('on %s every title has its turn, inside the sky and clear of the others', (_name, sky, most) => {
  const flights = createFlights(() => titled(...'甲乙丙丁戊己庚'))
  flights.run(() => sky, false)
  const seen = new Set<string>()
  let mostAtOnce = 0
  for (let step = 0; step < 3000; step++) {
    vi.advanceTimersByTime(400)
    const tops = flights.getSnapshot().flatMap(({ post, top, rise, since, ms }) => {
      seen.add(post.text)
      const progress = (Date.now() - since) / ms
      return progress < 0.9 ? [top - rise * progress] : []
    })
    tops.sort((a, b) => a - b)
    mostAtOnce = Math.max(mostAtOnce, tops.length)
    expect(tops.filter((top, i) => top < (i ? tops[i - 1]! + 21 : sky.top) || top + 23 > sky.bottom)).toEqual([])
  }
  expect([seen.size, mostAtOnce]).toEqual([7, most])
})
