import { expect, test } from '@jest/globals'
import { DeviceEventEmitter } from 'react-native'
import { pause } from '@/lib/pause'
import { nativeModule } from './native/modules'
import { tray } from './native/notifications'
import { control, press, see, start, type, until } from './phone'

// A phone that has the component for real-time calls.

const done = async () => ({ ok: true })
nativeModule('LanheVolcRtc', {
  isAvailable: () => true,
  addListener: (event: string, handler: (payload: unknown) => void) => DeviceEventEmitter.addListener(event, handler),
  join: async () => void DeviceEventEmitter.emit('onRoomState', { state: 'joined' }),
  setMuted: done,
  beginBargeIn: done,
  resumeRemoteAudio: done,
  leave: done,
})

/** The phone asks twice a second what the agent has done, and hears of each deed by itself. */
async function tellAgent(text: string) {
  await until(async () => expect((await control('call', { text })).ok).toBe(true))
  await pause(1000)
}

const announced = () =>
  [...tray.scheduled.values()]
    .filter(({ content }) => content.data?.kind === 'doujuan_sched')
    .map(({ trigger }) => new Date(trigger?.timestamp ?? 0).getHours())

test('of two meals booked in a call, the one that was cancelled in it is not announced', async () => {
  await start({ member: true })
  await press('切到打字')
  await type('发消息', '语音通话')
  await press('发送')
  await see('挂断')
  for (const text of ['预约后天早上八点一份咸奶茶', '预约后天早上九点一份咸奶茶', '取消九点的预约'])
    await tellAgent(text)
  await press('挂断')
  await see('预约已取消')
  await pause(500)
  expect(announced()).toEqual([8])
})
