import { standIn } from '@testing/standIn'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { reviewsOf, statsOf } from '@/api/reviewWall'
import { starText } from '@/components/reviews/reviewStyles'
import { wallOf } from '../../../server/reviews/wall'
import { cardsAround, columnWidthFor, deal } from './masonry'
import { createWall } from './wall'
import { figuresOf, postSubline, whoLine } from './wallLines'

const photo = (w?: number, h?: number) => ({ photos: [{ thumb: '/a.jpg', w, h }] })

test.each([
  ['tall photos alternate', [photo(1000, 2000), photo(1000, 2000), photo(1000, 2000), photo(1000, 2000)], '02|13'],
  ['a photo counts as 1.5 widths at most', [photo(1, 9), photo(2, 3), {}], '02|1'],
  ['a photo without a height is square', [photo(100), photo(5, 5), {}, {}], '02|13'],
  ['short cards fill up beside a tall one', [photo(2, 3), {}, {}, {}, {}, {}], '05|1234'],
])('%s', (_what, cards, dealt) => {
  const columns = deal(reviewsOf(cards.map((card, id) => ({ ...card, id }))), columnWidthFor(390))
  expect(columns.map((column) => column.map(({ id }) => id).join('')).join('|')).toBe(dealt)
})

test.each([
  ['those near the screen', '1111111111', { first: 2, end: 8 }],
  ['one new card at a time above it', '1100000000', { first: 2, end: 3 }],
  ['the first screenful at once', '0000000000', { first: 0, end: 2 }],
  ['one new card at a time below it', '1111110000', { first: 2, end: 7 }],
])('a column draws %s', (_what, measured, drawn) => {
  const cards = [...measured].map((mark) => ({ height: 500, measured: mark === '1' }))
  expect(cardsAround(cards, 2100, 2900)).toEqual(drawn)
})

test('what the server leaves out or gets wrong still reads well', () => {
  expect(['3', 7, -1, 'x', 3.5].map(starText)).toEqual(['★★★☆☆', '★★★★★', '☆☆☆☆☆', '☆☆☆☆☆', '★★★☆'])
  const reviews = reviewsOf([
    null,
    ...['2025-03-07', '20250307'].map((order_day) => ({ name: '甲', kind: '堂食', order_day })),
  ])
  expect(reviews.map(whoLine)).toEqual(['甲 · 堂食 · 3月7日', '甲 · 堂食 · '])
  expect(figuresOf(statsOf({})).map(({ value }) => value)).toEqual(['0', '0', '—'])
  expect([{}, { award: { photo: 3, photo3: 5 } }].map((stats) => postSubline(statsOf(stats)))).toEqual([
    '送积分抵钱',
    '带图送 3 积分 · 3 张以上 5',
  ])
})

describe('with the server', () => {
  let server: Awaited<ReturnType<typeof standIn>>
  beforeEach(async () => {
    server = await standIn()
  })
  afterEach(() => server.stop())

  async function opened() {
    const wall = createWall('')
    await wall.load()
    return { wall, now: wall.getSnapshot }
  }

  test.each([
    [11, false, 9],
    [12, false, 0],
    [29, false, 0],
    [30, true, 0],
  ])('%i reviews: further pages %s, own photos %i', async (count, more, own) => {
    wallOf(server.world).entries.length = count
    const { now } = await opened()
    expect([now().reviews.length, now().more, now().ownPhotos.length]).toEqual([count, more, own])
  })

  test('a further page adds only what is new', async () => {
    const { wall, now } = await opened()
    const { entries } = wallOf(server.world)
    Object.assign(entries[35]?.review ?? {}, { id: 'rv1' })
    await wall.loadMore()
    expect([now().reviews.length, now().more, now().reviews[0]?.name]).toEqual([entries.length - 1, false, '阿古拉'])
  })

  test('the last chip wins, and no further page is asked for meanwhile', async () => {
    const { wall, now } = await opened()
    const slow = server.hold('GET')
    const first = wall.filter('chuanr')
    expect(now()).toMatchObject({ more: false, loading: 'first', reviews: { length: 30 } })
    await wall.filter('salad')
    slow.letGo()
    await first
    expect(now().reviews.map(({ dishes }) => dishes)).toEqual([['奶豆腐沙拉'], ['奶豆腐沙拉']])
  })

  test('a page that fails is neither an empty wall nor its end, and can be asked for again', async () => {
    const offline = () => server.meddle(() => Promise.reject(new Error('offline')))
    const online = () => server.meddle(() => {})
    offline()
    const { wall, now } = await opened()
    expect(now()).toMatchObject({ failed: true, loading: null, stats: null })
    online()
    await wall.load()
    expect(now()).toMatchObject({ failed: false, reviews: { length: 30 }, stats: { breakfast: true } })

    offline()
    await wall.loadMore()
    expect(now()).toMatchObject({ failed: true, more: true, reviews: { length: 30 } })
    online()
    await wall.loadMore()
    expect(now().reviews).toHaveLength(wallOf(server.world).entries.length)
  })

  test('the thanks for a report do not reach the next review that is opened', async () => {
    const { wall, now } = await opened()
    const [one = null, other = null] = now().reviews
    const slow = server.hold('POST')
    wall.view(one)
    const report = wall.report('其它')
    wall.view(other)
    slow.letGo()
    await report
    expect(now().viewed).toEqual({ review: other, report: 'none' })
  })
})
