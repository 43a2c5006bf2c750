import { afterEach, expect, test, vi } from 'vitest'
import { pause } from '@/lib/pause'
import { dialogs } from '@/platform/dialogs'
import { auth, createAuth, onAccountDeleted } from '@/services/account/auth'
import { confirmDelete } from './account'

const ME = { id: '7' }

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const STEPS = {
  delete: () => confirmDelete(ME),
  signOut: () => auth.logout(),
  restart: async () => createAuth().start(),
}

// Each step with the status that the server gives to it; 0 is no reply at all.
test.each([
  ['a lost reply, then a second try', 'delete 0, delete 401', '注销完成', true],
  ['a lost reply, then a sign-out', 'delete 504, signOut 401', '注销失败', true],
  ['a lost reply, then a restart', 'delete 0, restart 401', '注销失败', true],
  ['a sign-in that had run out', 'delete 401, delete 401, restart 401', '注销失败', false],
  ['a lost request, then a sign-out', 'delete 0, signOut 200, restart 0', '注销失败', false],
  ['a lost request, and a sign-in that runs out later', 'delete 0, restart 200, restart 401', '注销失败', false],
])('%s', async (_case, steps, told, wiped) => {
  const show = vi.spyOn(dialogs, 'show').mockResolvedValue(1)
  const forget = vi.fn(async () => {})
  const stop = onAccountDeleted(forget)
  await auth.loginDone({ token: 't', ...ME })
  for (const [step, code] of steps.split(', ').map((one) => one.split(' '))) {
    const status = Number(code)
    vi.stubGlobal('fetch', async () => (status ? Response.json(ME, { status }) : Promise.reject(new TypeError())))
    await STEPS[step as keyof typeof STEPS]()
    await pause(30)
  }
  stop()
  expect(show.mock.lastCall?.[0].title).toBe(told)
  expect(forget.mock.calls).toEqual(wiped ? [['u:7']] : [])
})

test('a wipe that failed is finished at the next start, once', async () => {
  vi.spyOn(dialogs, 'show').mockResolvedValue(1)
  vi.stubGlobal('fetch', async () => Response.json({}))
  const forget = vi.fn(async () => {}).mockRejectedValueOnce(new Error('full'))
  const stop = onAccountDeleted(forget)
  await auth.loginDone({ token: 't', ...ME })
  for (const step of [STEPS.delete, STEPS.restart, STEPS.restart]) await step().then(() => pause(30))
  stop()
  expect(forget.mock.calls).toEqual([['u:7'], ['u:7']])
})
