/*
 * Runs the real tuner against a stubbed fetch to check what it does when the account changes, when
 * a reply is empty and when a reply has the wrong shape.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { setAiConsent } from '@/api/consent'
import { wasRefused } from '@/api/request'
import { readBackUiSpec } from '@/companion/look/lookStore'
import { auth } from '@/services/account/auth'
import { presentTuner } from './tuner'
import { ROUND, recordAt } from './tuner.testing'

const signIn = (id: string) => auth.loginDone({ token: `token-${id}`, id, name: '', phone: '', points: 0 })
/**
 * Builds a new Response for each request, since a body can be read only once.
 */
const serve = (body: unknown) => vi.stubGlobal('fetch', async () => new Response(JSON.stringify(body)))

afterEach(() => void vi.unstubAllGlobals())

test('after a change of account a tuner stores for its own user, and asks nothing in the name of the next', async () => {
  serve(recordAt(4, ROUND))
  await signIn('1')
  const tuner = presentTuner()
  expect(await tuner.read()).toMatchObject({ version: 4 })
  // The tuner keeps the user it was made with. Its server calls compare that identity with the
  // present one and reject, but storeLook writes under the kept user, so account 1 gets the look
  // and account 2 has none.
  await signIn('2')
  await expect(tuner.read()).rejects.toThrow()
  await tuner.storeLook(ROUND, 4)
  expect([await readBackUiSpec({ id: '1' }), await readBackUiSpec({ id: '2' })]).toEqual([ROUND, null])
})

test('an empty reply to a rewrite is a lost one, not a refusal', async () => {
  await setAiConsent(true)
  // {} has neither a boolean ok nor any words, so the rewrite rejects as incomplete. wasRefused
  // must answer false to that error, or a change that may have taken would be reported as refused.
  serve({})
  expect(await presentTuner().rewrite('按钮改成圆的', 3).catch(wasRefused)).toBe(false)
})

test('replies of the wrong shape leave nothing that a screen could trip over', async () => {
  serve({})
  expect(await presentTuner().read()).toBeNull()
  // The null row is dropped, the array key becomes an empty text, and the number 7 becomes an
  // empty list.
  serve({ version: '4', card: { payload: { title: {}, items: [null, { k: [], v: 1 }], ui_items: 7 } } })
  expect(await presentTuner().read()).toMatchObject({
    version: 4,
    card: { payload: { title: undefined, items: [{ k: '', v: '1' }], ui_items: [] } },
  })
})
