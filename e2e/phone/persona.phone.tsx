import { expect, jest, test } from '@jest/globals'
import { Share } from 'react-native'
import { getUiSpec } from '@/companion/look/lookStore'
import { base64ToBytes } from '@/lib/base64'
import { readPngTextChunks } from '@/lib/png'
import { files } from '@/platform/files'
import { auth } from '@/services/account/auth'
import { navigator } from '@/services/navigation'
import { outside } from './native/outside'
import { sharedFiles } from './native/share'
import { dialog } from './native/system'
import { press, see, start, type, until } from './phone'

test('a rewrite takes effect, and its card goes to the share sheet with the AI label', async () => {
  await start({ member: true })
  navigator.navigate('DoujuanRewrite')
  await type('想怎么改豆卷', '按钮改成圆的，给我唱首歌')
  await press('重写我的豆卷')
  await press('跳过动画')
  await see('v1.1 → v1.2 已生效到你这只豆卷')
  expect(getUiSpec()?.theme.talk_shape).toBe('round')

  await press('看分享卡')
  await press('分享出去')
  await until(() => expect(sharedFiles).toMatchObject([{ mimeType: 'image/png', dialogTitle: '我的豆卷是我调教的' }]))
  const png = base64ToBytes(await files.readBase64(sharedFiles[0]!.uri))
  expect(readPngTextChunks(png)).toMatchObject([{ keyword: 'AIGC' }])
})

test('the history asks, rolls back and says so', async () => {
  await press('版本史')
  await press('撤回到这一版')
  await until(() => expect(dialog?.title).toBe('撤回到 v1.1？'))
  dialog?.press('撤回')
  await until(() => expect(dialog?.title).toBe('撤回好了'))
  dialog?.dismiss()
  await see('时光机，已拿到')
  expect(getUiSpec()?.theme.talk_shape).toBe('square')
})

test('a record without a look opens the older screen', async () => {
  await outside.fetch(`${outside.url}/control/tuning`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ v15: false }),
  })
  await press('再改一段')
  await type('想怎么改豆卷', '以后叫我老沈')
  await press('重写我的豆卷')
  await see('更新完成 ✓')
  await see('+ 称呼：老沈')

  const share = jest.spyOn(Share, 'share').mockResolvedValue({ action: 'sharedAction' })
  await press('分享我的豆卷')
  await until(() => expect(share.mock.lastCall?.[0].message).toContain('- 称呼：默认\n+ 称呼：老沈'))
})

test('the next user finds nothing of it to take back', async () => {
  await see('撤回这次改动')
  outside.world.members.set('2', { id: '2', name: '牧民9000', phone: '13800139000', points: 0, extra: {} })
  outside.world.sessions.set('second-token', '2')
  await auth.loginDone({ token: 'second-token', id: '2', name: '', phone: '', points: 0 })
  await see(/创造者 #2/)
  await see('想怎么改豆卷')
})
