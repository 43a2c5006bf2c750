import { expect, test } from 'vitest'
import { dangerOf, gateEntry } from '@/companion/safety/safetyGate/safetyGate'
import { auth } from '@/services/account/auth'
import { savedOpts, setOpts } from '@/services/ordering/dishes'
import { connect } from './wiring'
import { withCompanion } from './withCompanion'

connect()

test('a sign-out clears the safety state at once, with no code to wait for', async () => {
  gateEntry('chat.text', '我不想活了', { identity: 'guest' })
  expect(dangerOf('guest')).toBe('crisis')
  const leaving = auth.logout(true)
  expect(dangerOf('guest')).toBeNull()
  await leaving.catch(() => {})
})

test("a guest's choices for a dish go along into the sign-in, a member's not to the next person", async () => {
  await withCompanion(() => {})
  setOpts('shouba', { 部位: '前腿' })
  await auth.loginDone({ token: 't1', id: '1' })
  expect(savedOpts('shouba')).toEqual({ 部位: '前腿' })
  await auth.loginDone({ token: 't2', id: '2' })
  expect(savedOpts('shouba')).toBeNull()
})
