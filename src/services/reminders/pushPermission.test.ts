import { expect, test, vi } from 'vitest'
import { pause } from '@/lib/pause'
import { notifications } from '@/platform/notifications'
import { askPermission } from './byKind'
import { registerRemotePush } from './pushPermission'

test('the permission is asked of a member, once per install, and with one question', async () => {
  vi.spyOn(notifications, 'permission').mockResolvedValue({ granted: false, canAskAgain: true })
  const ask = vi
    .spyOn(notifications, 'requestPermission')
    .mockImplementation(() => pause(10).then(() => ({ granted: false, canAskAgain: true })))
  await registerRemotePush(null)
  expect(ask).not.toHaveBeenCalled()
  // A first order follows the first sign-in at once, and asks as well.
  const answers = await Promise.all([registerRemotePush('7'), registerRemotePush('7'), askPermission()])
  expect(answers).toMatchObject([{ reason: 'no_permission' }, { reason: 'busy' }, false])
  await registerRemotePush('8')
  expect(ask).toHaveBeenCalledOnce()
})
