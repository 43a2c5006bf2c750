import { expect, test } from 'vitest'
import { changeBook } from './addressBook'
import { cart } from './cart'
import { hearDelivery } from './hearDelivery'

const HOME = { contact: '李雷', phone: '13800138000', address: '阳光小区8号楼2单元3012', addr: '', ts: 2 }
const OFFICE = { ...HOME, address: '东花园小区3号楼', ts: 1 }

const tell = async (address: string, more: object = {}) => {
  cart.setDeliveryInfo(HOME)
  await hearDelivery({ address, ...more })
  return cart.getSnapshot().saidDelivery?.address
}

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
  ['光小区', '光小区'],
  ['阳光', '阳光'],
  ['3楼会议室', '3楼会议室'],
  ['公司', '公司'],
])('while a meal would go to 阳光小区8号楼2单元3012, %s opens %s', async (said, open) => {
  expect(await tell(said)).toBe(open)
})

test('家 asks which, once meals went to several places', async () => {
  await changeBook(null, () => [HOME])
  expect(await tell('我家')).toBeUndefined()
  await changeBook(null, () => [HOME, OFFICE])
  expect(await tell('我家')).toBe('我家')
})

test('another one to ask for is checked too, and each card counts once', async () => {
  expect(await tell('阳光小区8号楼', { contact: '韩梅梅' })).toBe(HOME.address)
  expect(await tell('公司', { action_id: 'a1' })).toBe('公司')
  expect(await tell('公司', { action_id: 'a1' })).toBeUndefined()
})
