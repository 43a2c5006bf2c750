import { expect, test } from '@jest/globals'
import { fireEvent } from '@testing-library/react-native/pure'
import { pause } from '@/lib/pause'
import { device } from '@/platform/device'
import { notifications } from '@/platform/notifications'
import { permissions } from '@/platform/permissions'
import { storage } from '@/platform/storage'
import { askMic } from '@/services/listening/askMic'
import { navigator } from '@/services/navigation'
import { registerRemotePush } from '@/services/reminders/pushPermission'
import { musicGoesOn, room } from './native/media'
import { question, unasked } from './native/questions'
import { moveApp } from './native/system'
import { answer, control, press, see, start, type, until } from './phone'

const HEADSET = 'android.permission.BLUETOOTH_CONNECT'

async function allow(about: string) {
  await until(() => expect(question?.about).toBe(about))
  question?.answer(true)
}

async function speak(whileHeard: string) {
  await see('你可以说话了')
  await until(() => expect(room.recording).toBe(true))
  expect(musicGoesOn()).toBe(false)
  room.loudness = -20
  await see(whileHeard)
  await pause(1000)
  room.loudness = -60
}

test('a first call asks one question after the other, and a spoken order fills the basket', async () => {
  device.osVersion = '33'
  for (const about of ['microphone', 'notifications', HEADSET]) unasked.add(about)
  await start({ member: true })
  await press('切到打字')
  await type('发消息', '语音通话')
  await press('发送')
  await answer('豆卷要用麦克风')
  await until(() => expect(question).not.toBeNull())
  // As the app does soon after a first sign-in.
  await storage.remove('lanhe_push_asked_v1')
  void registerRemotePush('1')
  await pause(100)
  await allow('microphone')
  await allow(HEADSET)
  await press('字幕')

  await speak('你在说话')
  await see('你：来一份羊肉焖面，不要放辣')
  await see(/羊肉焖面 ×1$/)
})

test('the question about notifications that an alarm brings does not end the call', async () => {
  await control('hear', { text: '每天早上七点叫我' })
  await speak('你在说话')
  await allow('notifications')
  await see('岚禾：闹钟定好了。每天 07:00 叫你。')
  await control('hear', { text: null })
})

test('a call that can not reach the server says so, also without subtitles', async () => {
  await press('字幕')
  for (const path of ['/api/chat-stream', '/api/voice-chat']) await control('reply', { path, status: 500 })
  await speak('正在听…')
  await see('网络打了个盹(请求失败 500)，再说一遍')
})

test('locking the phone hangs up, and no recording is left', async () => {
  await until(() => expect(room.recording).toBe(true))
  // The talk bar that comes back readies an empty file of its own.
  const ofCall = [...room.files]
  unasked.add('notifications')
  moveApp('background')
  await see('按住说话')
  await until(() => expect([room.recording, ofCall.filter((file) => file.exists).length]).toEqual([false, 0]))
  await until(() => expect(musicGoesOn()).toBe(true))
})

test('the question that waited for the end of the call is asked when the user is back', async () => {
  await pause(100)
  moveApp('active')
  await allow('notifications')
})

test('of two questions at once both are answered', async () => {
  for (const about of ['notifications', HEADSET]) unasked.add(about)
  const answers = Promise.all([
    notifications.requestPermission(),
    permissions.request(HEADSET, { title: '', message: '', yes: '', no: '' }),
  ])
  await allow('notifications')
  await allow(HEADSET)
  const [{ granted }, headset] = await answers
  expect([granted, headset]).toEqual([true, 'granted'])
})

test('a question for the microphone from which someone went back is asked again', async () => {
  unasked.add('microphone')
  const first = askMic()
  await answer('豆卷要用麦克风')
  await until(() => expect(question?.about).toBe('microphone'))
  question?.answer(null)
  expect((await first).granted).toBe(false)
  const second = askMic()
  await allow('microphone')
  expect((await second).granted).toBe(true)
})

test('whoever has refused the headset is told why it is asked for, and a no to that is no', async () => {
  const ask = () => permissions.request(HEADSET, { title: '连接耳机', message: '', yes: '允许', no: '暂不允许' })
  unasked.add(HEADSET)
  const first = ask()
  await until(() => expect(question?.about).toBe(HEADSET))
  question?.answer(false)
  expect(await first).toBe('denied')
  const second = ask()
  await answer('连接耳机', '暂不允许')
  expect(await second).toBe('denied')
  expect(question).toBeNull()
})

test('who has refused the microphone for good is told so at the address, too', async () => {
  unasked.add('microphone')
  const refuse = async () => {
    const asked = askMic()
    await answer('豆卷要用麦克风')
    await until(() => expect(question?.about).toBe('microphone'))
    question?.answer(false)
    await asked
  }
  await refuse()
  await refuse()
  navigator.navigate('Delivery')
  fireEvent(await see('按住 说话'), 'responderGrant', { nativeEvent: { pageY: 500 } })
  await see('麦克风没授权，那就在框里打字补吧。')
})
