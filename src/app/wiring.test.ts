import { expect, test, vi } from 'vitest'
import { dairyKnown, visibleChoices } from '@/companion/safety/dairyGuard'
import { dangerOf, gateEntry } from '@/companion/safety/safetyGate/safetyGate'
import { stateOf } from '@/companion/safety/safetyState'
import { pause } from '@/lib/pause'
import type { KeyValueStore } from '@/platform/contract'
import { notifications } from '@/platform/notifications'
import { auth } from '@/services/account/auth'
import { savedOpts, setOpts } from '@/services/ordering/dishes'
import { runLate } from './runLate'
import { connect } from './wiring'

connect()

test('a sign-out clears the safety state at once, with no code to wait for', async () => {
  gateEntry('chat.text', '我不想活了', { identity: 'guest' })
  expect(dangerOf('guest')).toBe('crisis')
  const leaving = auth.logout(true)
  expect(dangerOf('guest')).toBeNull()
  await leaving.catch(() => {})
})

test('a danger that a guest told of goes along into the sign-in, and a sign-out that fails forgets none', async () => {
  gateEntry('chat.text', '我才十五岁', { identity: 'guest' })
  gateEntry('chat.text', '我不想活了', { identity: 'guest' })
  visibleChoices({ allergyGuard: 'dairy' })
  await auth.loginDone({ token: 't9', id: '9' })
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('no network')))
  await expect(auth.logout()).rejects.toThrow()
  vi.unstubAllGlobals()
  expect([stateOf('u:9').minor, dangerOf('u:9'), dangerOf('guest'), dairyKnown()]).toEqual([true, 'crisis', null, true])
  await auth.logout(true).catch(() => {})
  expect([dangerOf('u:9'), dairyKnown()]).toEqual([null, false])
})

test("a guest's choices for a dish go along into the sign-in, a member's not to the next person", async () => {
  await runLate(() => {})
  setOpts('shouba', { 部位: '前腿' })
  await auth.loginDone({ token: 't1', id: '1' })
  expect(savedOpts('shouba')).toEqual({ 部位: '前腿' })
  await auth.loginDone({ token: 't2', id: '2' })
  expect(savedOpts('shouba')).toBeNull()
})

const TOKEN = 'lanhe_token'

test.each([
  ['nobody is signed in', ['guest', 'member', 'nobody'], () => {}],
  ['the server cannot say who is', ['guest', 'member', 'nobody'], () => localStorage.setItem(TOKEN, 't1')],
  [
    'the phone cannot say whether anybody is',
    ['guest', 'member', 'nobody'],
    (storage: KeyValueStore) => {
      const { get } = storage
      storage.get = (key) => (key === TOKEN ? Promise.reject(new Error('refused')) : get(key))
    },
  ],
  [
    'another member is signed in',
    ['guest', 'nobody'],
    () => {
      localStorage.setItem(TOKEN, 't2')
      localStorage.setItem('lanhe_me_cache_v1', '{"id":"2"}')
    },
  ],
])('at a start where %s, the reminders of %j ring', async (_case, ring, prepare) => {
  for (const [id, owner] of Object.entries({ member: 'u:1', guest: 'guest', nobody: undefined })) {
    const content = { title: '豆卷', body: '交房租', data: { kind: 'butler_note', owner } }
    await notifications.schedule(content, { type: 'date', at: Date.now() + 3_600_000 }, id)
  }
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('no network')))
  vi.resetModules()
  prepare((await import('@/platform/storage')).storage)
  const { connect } = await import('./wiring')
  const { runLate } = await import('./runLate')
  const { auth } = await import('@/services/account/auth')
  connect()
  const stop = auth.start()
  await vi.waitUntil(() => auth.getSnapshot().ready)
  stop()
  await runLate(() => pause(50))
  vi.unstubAllGlobals()
  expect((await notifications.scheduled()).map(({ id }) => id).sort()).toEqual(ring)
})
