import { standIn } from '@testing/standIn'
import { expect, test } from 'vitest'
import { setToken } from '@/api/server'
import { redeem } from './redeem'

const TWO = '100000000001 100000000002'

test('a coupon that is cooked is never told as refused, whichever answer was lost on the way', async () => {
  const server = await standIn()
  server.world.members.set('1', { id: '1', name: '牧民', phone: '13800138000', points: 0, extra: {} })
  server.world.sessions.set('token', '1')
  await setToken('token')
  const numbers = async (raw: string) => {
    const { orders, failed } = await redeem(raw)
    return [orders.map(({ pickup_no }) => pickup_no), failed]
  }

  expect(await numbers('100000000001')).toEqual([['101'], 0])
  let lists = 0
  server.meddle(({ path }) => {
    // The list is read before and after.
    if (path === '/api/my/orders' && ++lists === 2) throw new Error('lost')
  })
  await expect(numbers(TWO)).rejects.toThrow('券可能已经用上了')
  expect(await numbers(TWO)).toEqual([['102'], 1])
  await server.stop()
})
