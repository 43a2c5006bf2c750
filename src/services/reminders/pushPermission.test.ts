import { expect, test, vi } from 'vitest'
import { notifications } from '@/platform/notifications'
import { registerRemotePush } from './pushPermission'

test('the permission is asked of a member, once per install', async () => {
  vi.spyOn(notifications, 'permission').mockResolvedValue({ granted: false, canAskAgain: true })
  const ask = vi.spyOn(notifications, 'requestPermission').mockResolvedValue({ granted: false, canAskAgain: true })
  await registerRemotePush(null)
  expect(ask).not.toHaveBeenCalled()
  const answers = await Promise.all([registerRemotePush('7'), registerRemotePush('7')])
  expect(answers.map(({ reason }) => reason)).toEqual(['no_permission', 'busy'])
  await registerRemotePush('8')
  expect(ask).toHaveBeenCalledOnce()
})
