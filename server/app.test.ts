/*
 * Starts whole servers in memory and checks that member ids differ between runs and that the
 * control routes answer this machine alone. `started` asks for a code first, since `register`
 * sends the one that the world then holds for the phone. Requests go through `inject`, so no port
 * is opened.
 */
import { expect, test } from 'vitest'
import { createApp } from './app'

const PHONE = '13800138000'

async function started(run: string) {
  const { app, world } = await createApp({ run })
  await app.inject({ method: 'POST', url: '/api/auth/send-code', payload: { phone: PHONE } })
  const ask = (remoteAddress: string, control = 'control') =>
    app.inject({ url: `/${control}/sms/${PHONE}`, remoteAddress })
  const payload = { phone: PHONE, code: world.codes.get(PHONE)?.code }
  const register = async () => (await app.inject({ method: 'POST', url: '/api/auth/register', payload })).json()
  return { ask, register }
}

test('after a restart nobody gets the id of an earlier member, by which a phone keeps notes and orders', async () => {
  const [first, second] = await Promise.all(['-a', '-b'].map(async (run) => (await started(run)).register()))
  expect(first.id).not.toBe(second.id)
  expect([first, second].map(({ opening }) => opening.founder_no)).toEqual([1, 1])
})

test('codes and planned replies are for this machine alone', async () => {
  const { ask } = await started('')
  const from = ['127.0.0.1', '::1', '::ffff:127.0.0.1', '192.168.1.7', '::ffff:10.0.0.2']
  const replies = await Promise.all(from.map((address) => ask(address)))
  expect(replies.map(({ statusCode }) => statusCode)).toEqual([200, 200, 200, 403, 403])
  // `%63` is an escaped `c`, so this path decodes to `control`. A check that looked at the raw URL
  // alone would miss it.
  expect((await ask('192.168.1.7', '%63ontrol')).statusCode).toBe(403)
})
