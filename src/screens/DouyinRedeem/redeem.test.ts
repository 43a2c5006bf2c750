import { standIn } from '@testing/standIn'
import { expect, test } from 'vitest'
import { setToken } from '@/api/server'
import { redeem } from './redeem'

const TWO = '100000000001 100000000002'

async function signedIn() {
  const server = await standIn()
  server.world.members.set('1', { id: '1', name: '牧民', phone: '13800138000', points: 0, extra: {} })
  server.world.sessions.set('token', '1')
  await setToken('token')
  return server
}

/** The pickup numbers and how many were refused, or what the member reads instead. */
const outcomeOf = async (raw: string) =>
  redeem(raw).then(
    ({ orders, failed }) => [orders.map(({ pickup_no }) => pickup_no), failed],
    ({ message }) => message,
  )

test('a coupon that is cooked is never told as refused, whichever answer was lost on the way', async () => {
  const server = await signedIn()
  expect(await outcomeOf('100000000001')).toEqual([['101'], 0])
  let lists = 0
  server.meddle(({ path }) => {
    // The list is read before and after.
    if (path === '/api/my/orders' && ++lists === 2) throw new Error('lost')
  })
  expect(await outcomeOf(TWO)).toContain('券可能已经用上了')
  expect(await outcomeOf(TWO)).toEqual([['102'], 1])
  await server.stop()
})

test('no coupon waits for the list of orders, and none is told by the order of another', async () => {
  const server = await signedIn()
  const lose = (lostPath: string, reply = false) =>
    server.meddle(async ({ method, path, body }) => {
      if (path !== lostPath) return
      if (reply)
        await server.app.inject({ method: method as 'POST', url: path, headers: { 'x-token': 'token' }, payload: body })
      throw new Error('lost')
    })
  const afterResend = async (outcome: Promise<unknown>) => {
    let told: unknown
    void outcome.then((value) => (told = value))
    await server.until(() => told !== undefined)
    return told
  }

  lose('/api/my/orders')
  expect(await outcomeOf('100000000003')).toEqual([['101'], 0])
  expect(await outcomeOf('100000000003')).toEqual([[], 1])

  // The kitchen cooks it, and no answer comes back.
  lose('/api/douyin/self-redeem', true)
  expect(await afterResend(outcomeOf('100000000004'))).toContain('券可能已经用上了')
  server.meddle(() => {})
  // Another coupon, used long ago.
  expect(await outcomeOf('100000000003')).toEqual([[], 1])

  // Behind a lost reply the server may still be busy: a refusal counts only at the next press.
  let tries = 0
  server.meddle(({ path }) => {
    if (path === '/api/douyin/self-redeem' && ++tries === 1) throw new Error('lost')
  })
  expect(await afterResend(outcomeOf('100000000003'))).toContain('券可能已经用上了')
  expect(await outcomeOf('100000000003')).toEqual([[], 1])
  await server.stop()
})
