import { expect, test } from 'vitest'
import { normalizeTrackedOrder } from '@/services/ordering/trackedOrder'
import { boardLine, lockerLine } from './stages'

const TAIL = { kind: 'tail', code: '1234' }

test.each([
  [{ status: 'placed' }, null, null, '你的取餐号'],
  [{ status: 'making' }, 2, null, '前面还有 2 单 · 出餐时手机会响会震'],
  [{ status: 'ready' }, 0, null, '🔊 到你了，取餐口见'],
  [{ status: 'ready' }, 0, TAIL, '🔊 到你了，去后门取餐柜'],
  [{ status: 'ready', source: 'delivery' }, 0, null, '做好了，正在叫骑手'],
  [{ status: 'ready', source: 'shipping' }, 0, null, '打好包了，等快递来取'],
  [{ status: 'done' }, 0, null, '已取餐，慢用'],
  [{ status: 'cancelled' }, 0, null, '订单已取消'],
])('%o with %s ahead and locker %o: %4$s', (order, ahead, locker, line) => {
  expect(boardLine(normalizeTrackedOrder(order), ahead, locker)).toBe(line)
})

test('the locker opens with its code, or with the end of the phone number', () => {
  expect(lockerLine(null)).toBe('')
  expect(lockerLine({ code: '8819' })).toBe('后门取餐柜：输 8819 ，再按「一键开柜」')
  for (const locker of [TAIL, {}]) expect(lockerLine(locker)).toBe('后门取餐柜：输手机尾号 4 位，再按「一键开柜」')
})
