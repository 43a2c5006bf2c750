/*
 * Checks which spoken addresses make hearDelivery open a proposal in the cart and which it takes
 * for the place already confirmed. tell is the common path: it confirms an address, lets
 * hearDelivery weigh the spoken one against it and the address book, and reads saidDelivery back.
 * Cart and book are module state that outlives a test. Two tests change the cart or the user while
 * a call still waits for the book.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { auth } from '@/services/account/auth'
import { changeBook } from './addressBook'
import { cart } from './cart'
import { hearDelivery } from './hearDelivery'

const HOME = { contact: '李雷', phone: '13800138000', address: '阳光小区8号楼2单元3012', addr: '', ts: 2 }
const OFFICE = { contact: '王芳', phone: '13900139000', address: '东花园写字楼3号楼', addr: '', ts: 1 }

const opened = () => cart.getSnapshot().saidDelivery

/** What the form then proposes. Nothing, where the meal goes to the last address without a question. */
async function tell(address: string, last = HOME, more: object = {}) {
  cart.setDeliveryInfo(last)
  await hearDelivery({ address, ...more })
  return opened()?.address
}

beforeEach(() => changeBook(null, () => []))

// undefined means that nothing opens. 阳光小区8号楼 begins the confirmed address and the 2 follows 楼, so
// it is the same place. Behind 2单元301 comes another 2, which would continue the room number, so
// that one opens.
test.each([
  // No other place
  ['阳光小区8号楼', undefined],
  ['阳光小区', undefined],
  ['2单元3012', undefined],
  ['家', undefined],
  // A part belongs to the address that is known.
  ['3号楼501', '阳光小区3号楼2单元501'],
  ['301', '阳光小区8号楼2单元301'],
  ['阳光小区8号楼2单元301', '阳光小区8号楼2单元301'],
  ['我们小区3号楼', '阳光小区3号楼2单元3012'],
  ['401，不是3012', '阳光小区8号楼2单元401'],
  ['9号楼，别送到8号楼', '9号楼，别送到8号楼'],
  ['光小区', '光小区'],
  ['阳光', '阳光'],
  ['3楼会议室', '3楼会议室'],
  ['公司', '公司'],
])('while a meal would go to 阳光小区8号楼2单元3012, %s opens %s', async (said, open) => {
  expect(await tell(said)).toBe(open)
})

test('家 is the one known place where somebody may live', async () => {
  expect(await tell('家', OFFICE)).toBe('家')
  expect(await tell('家', { ...HOME, address: '市一医院住院部3楼' })).toBe('家')
  await changeBook(null, () => [HOME, OFFICE])
  expect(await tell('我家')).toBeUndefined()
  expect(await tell('我家', OFFICE)).toBe(HOME.address)
  // A home phrase leaves saidDelivery out of the known places, so this street is not counted as a
  // second home.
  await hearDelivery({ address: '望京街10号' })
  await hearDelivery({ address: '家里' })
  expect(opened()).toMatchObject({ address: HOME.address, contact: HOME.contact })
  await changeBook(null, () => [HOME, { ...HOME, address: '东花园小区3号楼' }])
  expect(await tell('我家')).toBe('我家')
})

test('home takes the place of the office, though nobody knows where it is', async () => {
  cart.setDeliveryInfo(null)
  await hearDelivery({ address: '公司' })
  await hearDelivery({ address: '家里' })
  expect(opened()).toBeNull()
  await hearDelivery({ address: '阳光小区3号楼501' })
  await hearDelivery({ address: '家门口' })
  expect(opened()?.address).toBe('阳光小区3号楼501')
})

test('a known place goes to whom it went before, and a mended one to whom it was for', async () => {
  await changeBook(null, () => [OFFICE])
  expect(await tell('东花园写字楼')).toBe(OFFICE.address)
  expect(opened()).toMatchObject({ contact: '王芳', phone: OFFICE.phone })
  await tell('东花园小区3号楼', HOME, { contact: '李四', phone: '13612345678' })
  // This passes only if the proposal has replaced the confirmed address, since hearDelivery
  // prefers deliveryInfo to saidDelivery. Contact and phone then come from the proposal.
  await hearDelivery({ address: '8号楼' })
  expect(opened()).toMatchObject({ address: '东花园小区8号楼', contact: '李四', phone: '13612345678' })
  // Somebody else has another number.
  await tell('阳光小区8号楼', HOME, { contact: '王芳' })
  expect(opened()).toMatchObject({ contact: '王芳', phone: OFFICE.phone })
})

test('what the guest confirms meanwhile stays', async () => {
  cart.setDeliveryInfo(HOME)
  const heard = hearDelivery({ address: '望京街10号' })
  // The call has noted the old deliveryInfo and waits for the book. Finding another object
  // afterwards, it gives up.
  cart.setDeliveryInfo(OFFICE)
  await heard
  expect(cart.getSnapshot()).toMatchObject({ saidDelivery: null, deliveryInfo: { address: OFFICE.address } })
})

test('another one to ask for is checked too, and each card counts once', async () => {
  expect(await tell('阳光小区8号楼', HOME, { contact: '韩梅梅' })).toBe(HOME.address)
  expect(await tell('公司', HOME, { action_id: 'a1' })).toBe('公司')
  // A card id that is not new ends the call before any address is compared.
  expect(await tell('公司', HOME, { action_id: 'a1' })).toBeUndefined()
})

test('what one member told opens nothing for the next', async () => {
  cart.setDeliveryInfo(HOME)
  const heard = hearDelivery({ address: '望京街10号' })
  const user = { ...auth.getSnapshot(), user: { id: '2' } as never }
  // Replaced only after the call has noted the first identity, so the comparison behind the await
  // sees another member.
  const next = vi.spyOn(auth, 'getSnapshot').mockReturnValue(user)
  await heard
  next.mockRestore()
  expect(opened()).toBeNull()
})
