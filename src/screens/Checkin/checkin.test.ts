import { standIn } from '@testing/standIn'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setToken } from '@/api/server'
import { files } from '@/platform/files'
import { pictures } from '@/platform/pictures'
import { pngOf } from '../../../server/media/picture'
import { payOrder, placeOrder } from '../../../server/ordering/orders'
import { publicReviews, wallOf } from '../../../server/reviews/wall'
import type { Member } from '../../../server/world'
import { writerOf } from '../../../server/writing/writers'
import { checkinOf, createCheckin } from './checkin'
import { fetchSamples } from './offer'
import { uploadedOf } from './photoTiles'

const base64 = pngOf(2, 3, () => [0, 0, 0]).toString('base64')
const PICTURE = { uri: 'file:///a.png', width: 2, height: 3, mimeType: 'image/png', base64 }

let server: Awaited<ReturnType<typeof standIn>>
let member: Member

beforeEach(async () => {
  server = await standIn()
  member = { id: '1', name: '牧民8000', phone: '13800138000', points: 20, extra: {} }
  server.world.members.set('1', member)
  server.world.sessions.set('token', '1')
  await setToken('token')
})
afterEach(() => server.stop())

function paidOrder() {
  const order = placeOrder(server.world, member, '', { items: [{ id: 'chuanr', qty: 1 }], payment_method: 'alipay' })
  payOrder(server.world, order)
  return order
}

async function opened(orderId = paidOrder().id) {
  const checkin = createCheckin({ identity: 'u:1', onSent: () => {} })
  await checkin.loadEligible(orderId)
  const tiles = () => checkin.getSnapshot().photos.getSnapshot().tiles
  const pick = (...picked: Partial<typeof PICTURE>[]) => {
    vi.spyOn(pictures, 'choose').mockResolvedValue(picked.map((part) => ({ ...PICTURE, ...part })))
    return checkin.getSnapshot().photos.grab('library')
  }
  const write = (text: string) => {
    checkin.setText(text)
    return checkin.send()
  }
  return { checkin, now: checkin.getSnapshot, tiles, pick, write }
}

const posts = (path: string) => server.sent.filter((sent) => sent.method === 'POST' && sent.path === path).length

test('among several orders only the named one is chosen; finding it again keeps the form', async () => {
  const [one, other] = [paidOrder(), paidOrder()]
  const { checkin, now, tiles, pick } = await opened('unknown')
  expect(now().chosen).toBeNull()
  await checkin.loadEligible(one.id)
  checkin.setText('写了一半')
  checkin.setStars(2)
  await pick({})
  await checkin.loadEligible(one.id)
  expect([now().text, now().stars, tiles().length]).toEqual(['写了一半', 2, 1])

  const slow = server.hold('POST')
  const picking = pick({}, {})
  await server.until(() => slow.arrived)
  await checkin.loadEligible(other.id)
  slow.letGo()
  await picking
  expect([now().chosen?.id, now().text, now().stars, tiles()]).toEqual([other.id, '', 5, []])
})

test('what was written for an order outlives the screen until it is sent, and nobody else finds it', async () => {
  const [one, other] = [paidOrder(), paidOrder()]
  const open = async (orderId: string, identity = 'u:1') => {
    const checkin = checkinOf(identity)
    await checkin.open(orderId)
    return checkin.getSnapshot()
  }
  const { photos } = await open(one.id)
  checkinOf('u:1').setText('写了一半')
  checkinOf('u:1').setStars(2)
  vi.spyOn(pictures, 'choose').mockResolvedValue([PICTURE])
  const slow = server.hold('POST')
  const picking = photos.grab('library')
  await server.until(() => slow.arrived)
  expect(await open(other.id)).toMatchObject({ text: '', stars: 5 })
  slow.letGo()
  await picking

  const again = await open(one.id)
  expect(again).toMatchObject({ text: '写了一半', stars: 2 })
  expect(uploadedOf(again.photos.getSnapshot())).toHaveLength(1)
  await checkinOf('u:1').send()
  expect(await open(one.id)).toMatchObject({ result: null, chosen: { id: other.id }, text: '' })
  checkinOf('u:1').setText('再写一半')
  expect(await open(other.id, 'u:2')).toMatchObject({ text: '' })
})

test('the words outlive the app, which the system may end behind the camera', async () => {
  const [order] = [paidOrder(), paidOrder()]
  const { checkin } = await opened(order.id)
  checkin.setStars(2)
  checkin.setText('写了一半')
  const stored = () => localStorage.getItem('lanhe_review_half_written_v1:u:1')
  await server.until(() => !!stored()?.includes('写了一半'))

  vi.resetModules()
  await (await import('@/api/server')).setToken('token')
  const restarted = (await import('./checkin')).checkinOf('u:1')
  await restarted.open('')
  expect(restarted.getSnapshot()).toMatchObject({ chosen: { id: order.id }, text: '写了一半', stars: 2 })
  restarted.setText('写完了才发')
  await restarted.send()
  await server.until(() => !stored()?.includes(order.id))
})

test('whoever steps back finds the same order again, and a send that failed is told beside its own', async () => {
  const [one, other] = [paidOrder(), paidOrder()]
  const { checkin, now } = await opened(one.id)
  checkin.setText('好吃得很呢')
  await checkin.open('')
  expect(now()).toMatchObject({ chosen: { id: one.id }, text: '好吃得很呢' })

  let lose = () => {}
  const lost = new Promise<void>((_, reject) => (lose = () => reject(new Error('offline'))))
  server.meddle(({ method }) => (method === 'POST' ? lost : undefined))
  const sending = checkin.send()
  await checkin.open(other.id)
  lose()
  await sending
  expect(now()).toMatchObject({ chosen: { id: other.id }, message: '', sending: false })
  await checkin.open(one.id)
  expect(now().message).toBe('没发出去，再试一次')
})

test('never more than six photos, however the picks overlap', async () => {
  const { tiles, pick } = await opened()
  await Promise.all([pick({}, {}, {}, {}), pick({}, {}, {}, {})])
  expect(tiles().filter(({ id }) => id)).toHaveLength(6)
})

test('a picture that is too large or unreadable does not stop the next', async () => {
  const { now, tiles, pick } = await opened()
  vi.spyOn(files, 'readBase64').mockRejectedValue(new Error('gone'))
  await pick({ base64: 'A'.repeat(7_500_001) }, { base64: undefined }, {})
  expect([tiles().map(({ state }) => state), now().message]).toEqual([['这张太大，换一张', ''], '照片没选上，再试一次'])
  await vi.advanceTimersByTimeAsync(2500)
  expect([tiles().length, posts('/api/reviews/photo')]).toEqual([1, 1])
})

test('a send waits for the pictures behind a removed tile, and wants a photo or five characters', async () => {
  const { checkin, now, tiles, pick, write } = await opened()
  await write(' 四个字啊 ')
  expect(now().message).toBe('拍张照片，或者多写几个字')
  const slow = server.hold('POST')
  const picking = pick({}, {})
  await server.until(() => slow.arrived)
  checkin.getSnapshot().photos.remove(tiles()[0]?.key ?? '')
  await checkin.send()
  expect(now().message).toBe('照片还在传，等一下')
  slow.letGo()
  await picking
  await Promise.all([checkin.send(), checkin.send()])
  expect(now().result).toMatchObject({ award: 3, text: '四个字啊' })
  expect([posts('/api/reviews'), publicReviews(server.world)[0]?.photos.length]).toEqual([1, 1])
})

test('a send waits for the picker, which hands its pictures over after it has closed, but not for ever', async () => {
  const { checkin, now, tiles, write } = await opened()
  let handOver = (_chosen: (typeof PICTURE)[]) => {}
  const pick = () => {
    vi.spyOn(pictures, 'choose').mockReturnValue(new Promise((resolve) => (handOver = resolve)))
    return now().photos.grab('library')
  }
  const picking = pick()
  await write('好吃得很呢')
  expect([now().message, posts('/api/reviews')]).toEqual(['照片还在传，等一下', 0])
  handOver([PICTURE])
  await picking
  expect(tiles()).toHaveLength(1)

  void pick()
  await vi.advanceTimersByTimeAsync(200_000)
  await checkin.send()
  expect(publicReviews(server.world)[0]?.photos).toHaveLength(1)
})

test.each([
  ['is still open: it is sent', () => {}, 1, ''],
  ['can’t be looked up: it is not', () => server.meddle(offlineFor('GET')), 0, '没发出去，再试一次'],
  [
    'was cancelled: it is not',
    (order: object) => Object.assign(order, { status: 'cancelled' }),
    0,
    '这一单晒过了，或者不能再晒了',
  ],
])('a send got lost on its way, and the order %s', async (_what, meanwhile, sends, message) => {
  const order = paidOrder()
  const { checkin, now, write } = await opened(order.id)
  server.meddle(offlineFor('POST'))
  await write('好吃得很呢')
  server.meddle(() => {})
  meanwhile(order)
  await checkin.send()
  expect([posts('/api/reviews'), now().message, now().text]).toEqual([sends, message, '好吃得很呢'])
})

function offlineFor(lost: string) {
  return ({ method }: { method: string }) => {
    if (method === lost) throw new Error('offline')
  }
}

test('the wall signs with the 网名, also a review from before it was chosen', async () => {
  const { write } = await opened()
  await write('第一次来吃')
  const signature = () => publicReviews(server.world)[0]?.name
  expect(signature()).toBe('牧民8000')
  writerOf(member).nickname = '雪里人'
  expect(signature()).toBe('雪里人')
})

test('points come once a day, an advertisement waits, and a deleted member’s reviews are gone', async () => {
  const results = []
  for (const text of ['加微信有优惠', '第一次来吃', '第二次来吃']) {
    const { now, write } = await opened()
    await write(text)
    results.push(now().result)
  }
  expect(results).toMatchObject([{ status: 'pending', award: 0 }, { award: 1 }, { award: 0, points: 21 }])
  const own = () => publicReviews(server.world).filter(({ name }) => name === member.name)
  expect(own()).toHaveLength(2)
  await server.app.inject({ method: 'POST', url: '/api/me/delete', headers: { 'x-token': 'token' } })
  expect(own()).toEqual([])
})

test('the menu’s photos fill up the samples', async () => {
  wallOf(server.world).entries.length = 1
  expect((await fetchSamples()).map((path) => path.split('/')[2])).toEqual(['guests', 'dishes', 'dishes'])
})
