import { standIn } from '@testing/standIn'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { getClientId, resetClientId } from '@/api/server'
import { cart } from '@/services/ordering/cart'
import { cartOf, linesOf, setQty } from '../../../server/ordering/carts'
import { createCartVersions, describeLines, undoServerChange } from './cartReadback'

const TEA = { id: 'milk_tea', name: '奶茶', emoji: '', qty: 1 }
const FRIES = { id: 'fries_wuchuan', name: '薯条', emoji: '', qty: 1 }

let server: Awaited<ReturnType<typeof standIn>>
let theirs: ReturnType<typeof cartOf>

/** The phone holds a tea; the server has made three of it. */
beforeEach(async () => {
  server = await standIn()
  await resetClientId()
  theirs = cartOf(server.world, getClientId(), null)
  setQty(server.world, theirs, TEA.id, 3)
  cart.replace([TEA])
})
afterEach(() => server.stop())

async function undo(meanwhile: () => Promise<unknown> = async () => {}) {
  let report: string | undefined
  void undoServerChange(createCartVersions(), linesOf(server.world, theirs)).then((line) => {
    report = line
  })
  await meanwhile()
  await server.until(() => report !== undefined)
  return report
}

const onServer = () => Object.fromEntries(theirs.quantities)
const onPhone = () => Object.fromEntries(cart.getSnapshot().lines.map(({ id, qty }) => [id, qty]))

function lose(method: string, times = Number.POSITIVE_INFINITY) {
  let left = times
  server.meddle((request) => {
    if (request.method === method && left-- > 0) throw new Error('lost')
  })
}

test('the server is put back without a word, also when two pushes are lost', async () => {
  lose('POST', 2)
  expect(await undo()).toBe('')
  expect([onPhone(), onServer()]).toEqual([{ milk_tea: 1 }, { milk_tea: 1 }])
})

test('a server that will not be corrected is reported, and the basket follows it', async () => {
  lose('POST')
  expect(await undo()).toMatch(/^篮子我没能还原，服务端现在是：.*奶茶×3。要改就直接跟我说。$/)
  expect(onPhone()).toEqual({ milk_tea: 3 })
})

test('without a read nothing is claimed and the basket stays', async () => {
  lose('GET')
  expect(await undo()).toContain('也没读到服务端现在的车')
  expect(onPhone()).toEqual({ milk_tea: 1 })
})

test('a read in the midst of it leaves no refused dish in the basket', async () => {
  const push = server.hold('POST')
  const report = await undo(async () => {
    await server.until(() => push.arrived)
    await cart.hydrate()
    push.letGo()
  })
  expect([report, onPhone(), onServer()]).toEqual(['', { milk_tea: 1 }, { milk_tea: 1 }])
})

test('a dish added by hand meanwhile is kept', async () => {
  const read = server.hold('GET')
  const report = await undo(async () => {
    await server.until(() => read.arrived)
    cart.add(FRIES)
    await server.until(() => theirs.quantities.has(FRIES.id))
    read.letGo()
  })
  expect(report).toMatch(/^篮子刚又改过.*按你后来确认的为准/)
  expect([onPhone(), onServer()]).toEqual(Array(2).fill({ milk_tea: 1, fries_wuchuan: 1 }))
})

test("the next person's cart is left alone", async () => {
  const read = server.hold('GET')
  let next = theirs
  const report = await undo(async () => {
    await server.until(() => read.arrived)
    next = cartOf(server.world, await resetClientId(), null)
    setQty(server.world, next, FRIES.id, 2)
    read.letGo()
  })
  expect([report, Object.fromEntries(next.quantities)]).toEqual(['', { fries_wuchuan: 2 }])
})

test('lines are described by whatever name and quantity they have', () => {
  expect(describeLines([{ id: 'a', title: '饼', quantity: 2 }, { id: 'b' }])).toBe('饼×2、b×1')
  expect(describeLines([])).toBe('空的')
})
