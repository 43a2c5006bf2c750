import { expect, test } from 'vitest'
import { dangerOf, gateEntry } from '@/companion/safety/safetyGate/safetyGate'
import { auth } from '@/services/account/auth'
import { connect } from './wiring'

test('a sign-out clears the safety state at once, with no code to wait for', async () => {
  connect()
  gateEntry('chat.text', '我不想活了', { identity: 'guest' })
  expect(dangerOf('guest')).toBe('crisis')
  const leaving = auth.logout(true)
  expect(dangerOf('guest')).toBeNull()
  await leaving.catch(() => {})
})
