import { expect, jest, test } from '@jest/globals'
// biome-ignore lint/correctness/useReactNativePlatformComponents: this is the Android build
import { PermissionsAndroid } from 'react-native'
import { pause } from '@/lib/pause'
import { device } from '@/platform/device'
import { room } from './native/media'
import { moveApp } from './native/system'
import { control, press, see, start, type, until } from './phone'

test('the question about the headset leads on into the call, in which a spoken order fills the basket', async () => {
  device.osVersion = '33'
  const asked = jest.spyOn(PermissionsAndroid, 'request').mockImplementation(async () => {
    moveApp('background')
    setTimeout(() => moveApp('active'), 100)
    return 'granted'
  })
  await start({ member: true })
  await press('切到打字')
  await type('发消息', '语音通话')
  await press('发送')
  await press('字幕')
  expect(asked).toHaveBeenCalledWith(
    'android.permission.BLUETOOTH_CONNECT',
    expect.objectContaining({ buttonPositive: '允许' }),
  )

  await see('你可以说话了')
  room.loudness = -20
  await see('你在说话')
  await pause(1000)
  room.loudness = -60
  await see('你：来一份羊肉焖面，不要放辣')
  await see(/羊肉焖面 ×1$/)
})

test('a call that can not reach the server says so, also without subtitles', async () => {
  await press('字幕')
  for (const path of ['/api/chat-stream', '/api/voice-chat']) await control('reply', { path, status: 500 })
  await see('你可以说话了')
  await until(() => expect(room.recording).toBe(true))
  room.loudness = -20
  await see('正在听…')
  await pause(1000)
  room.loudness = -60
  await see('网络打了个盹(请求失败 500)，再说一遍')
})

test('locking the phone hangs up, and no recording is left', async () => {
  await until(() => expect(room.recording).toBe(true))
  // The talk bar that comes back readies an empty file of its own.
  const ofCall = [...room.files]
  moveApp('background')
  await see('按住说话')
  await until(() => expect([room.recording, ofCall.filter((file) => file.exists).length]).toEqual([false, 0]))
})
