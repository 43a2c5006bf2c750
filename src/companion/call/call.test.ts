import { expect, onTestFinished, test, vi } from 'vitest'
import { closeAiConsent, setAiConsent, subscribeAiConsent } from '@/api/consent'
import { device } from '@/platform/device'
import { dialogs } from '@/platform/dialogs'
import { notifications } from '@/platform/notifications'
import { permissions } from '@/platform/permissions'
import { microphone } from '@/platform/sound/microphone'
import { untilMayAsk } from '@/services/reminders/byKind'
import { type OpenCall, openCall, STEP_MS } from './call.testing'
import { requiresBluetoothConnect } from './devices'

test('hanging up at any moment of a call leaves room, server call and microphone closed', async () => {
  const app = await openCall({ hasRoom: true })
  const met = new Set<string>()
  // Half a step apart, so that no wait is passed over: from the first question to the answer of a recording.
  for (let at = 0; !met.has('answered'); at += STEP_MS / 2) {
    const stopDirecting = app.chat.state.subscribe(() => {
      const { indicator } = app.state()
      if (indicator === 'listening' && app.call.inRoom()) setTimeout(() => app.room.emit('onRtcError', {}), 200)
      if (indicator === 'listening') app.mic.level = -20
      if (indicator === 'hearing') setTimeout(() => Object.assign(app.mic, { level: -60 }), 600)
      if (indicator === 'speaking' && app.lines().length) met.add('answered')
    })
    await app.send('语音通话')
    await app.wait(at)
    stopDirecting()
    for (const held of app.held()) met.add(held)

    app.call.hangup()
    const heard = app.spoken.length
    await app.wait(1500)
    const asked = app.requests.filter(({ path }) => path.startsWith('/api/rtc')).length
    await app.wait(500)
    expect(app.requests.filter(({ path }) => path.startsWith('/api/rtc'))).toHaveLength(asked)
    expect([at, app.held(), app.spoken.slice(heard), app.state().indicator]).toEqual([at, [], [], 'off'])
    app.chat.newChat()
  }
  expect([...met]).toEqual(expect.arrayContaining(['room', 'serverCall', 'microphone', 'file']))
})

test.each<[string, (app: OpenCall) => unknown]>([
  ['the app goes to the background', (app) => app.setAppState('background')],
  ['the chat is covered', (app) => app.blur()],
  ['someone else signs in', (app) => app.through(app.signIn())],
])('the call ends when %s', async (_what, happen) => {
  const app = await openCall({ hasRoom: true })
  await app.dial()
  await happen(app)
  await app.wait(1000)
  expect(app.held()).toEqual([])
})

test('a second wish for a call starts none, and the next call begins afresh', async () => {
  const app = await openCall({ hasRoom: true })
  await app.dial()
  app.call.toggleMute()
  app.call.toggleCaptions()
  await app.send('语音')
  await app.wait(2000)
  expect(app.asked('/api/rtc/token')).toHaveLength(1)
  app.call.hangup()
  await app.dial()
  expect([app.call.getSnapshot(), app.lines()]).toMatchObject([{ muted: false, captionsOn: false }, []])
})

test('without consent to AI the question comes up, and the microphone is not asked for', async () => {
  const app = await openCall({ hasRoom: true })
  await setAiConsent(false)
  await app.send('语音通话')
  await app.wait(2000)
  const status = vi.fn()
  subscribeAiConsent(status)()
  closeAiConsent()
  expect(status).toHaveBeenCalledWith({ state: 'no', asking: true })
  expect(microphone.permission).not.toHaveBeenCalled()
  expect(app.held()).toEqual([])
})

/** The system's question covers the app, and its answer comes before the app is in front again. */
function askFirstTime(app: OpenCall, answer: () => boolean, backAfterMs = 300) {
  vi.mocked(microphone.permission).mockResolvedValue({ granted: false, canAskAgain: true })
  vi.spyOn(dialogs, 'show').mockResolvedValue(1)
  vi.spyOn(microphone, 'requestPermission').mockImplementation(async () => {
    app.setAppState('background')
    setTimeout(() => app.setAppState('active'), backAfterMs)
    return { granted: answer(), canAskAgain: true }
  })
}

test('granting the microphone for the first time leads on into the call, unless the user has left', async () => {
  const app = await openCall()
  askFirstTime(app, () => true, 1500)
  await app.send('语音通话')
  await app.wait(3000)
  expect([app.held(), app.lines()]).toEqual([[], []])

  askFirstTime(app, () => true)
  await app.dial()
  await app.until(() => app.mic.open)
})

test.each([
  ['麦克风没授权，先打字点吧（系统设置里开权限后回来说话）', () => false],
  [
    '麦克风授权没打开，先打字点吧',
    () => {
      throw new Error('no activity')
    },
  ],
])('without the microphone the chat turns to typing: %s', async (line, answer) => {
  const app = await openCall({ hasRoom: true })
  askFirstTime(app, answer)
  await app.send('语音通话')
  await app.wait(2000)
  expect([app.state().inputMode, app.lines(), app.asked('/api/rtc/token')]).toEqual(['text', [line], []])
  // The question about notifications waits no longer.
  app.tray.granted = false
  await app.through(untilMayAsk())
})

test('the question about notifications that an order brings waits until the call is over', async () => {
  const app = await openCall({ hasRoom: true })
  app.tray.granted = false
  await app.dial()
  await app.tellAgent('来两份手把肉')
  await app.tellAgent('确认下单')
  expect(app.captions().currentOrder).not.toBeNull()
  expect(notifications.requestPermission).not.toHaveBeenCalled()
  app.call.hangup()
  await app.wait(100)
  expect(notifications.requestPermission).toHaveBeenCalledOnce()
})

test.each([
  ['android', 'in front again, then its answer', ['active', 'answer'], true],
  ['android', 'its answer, then in front again', ['answer', 'active'], true],
  ['android', 'its answer, and then the user leaves', ['answer', 'active', 'background'], false],
  ['ios', 'no answer: only a user who leaves sends an iPhone’s app to the background', [], false],
] as const)(
  '%s: an alarm brings the question about notifications, and the app hears: %s',
  async (os, _what, steps, goesOn) => {
    const before = { ...device }
    onTestFinished(() => void Object.assign(device, before))
    Object.assign(device, { os, osVersion: '30' })
    const app = await openCall()
    app.tray.granted = false
    let answer = () => {}
    const ask = vi.mocked(notifications.requestPermission).mockImplementation(async () => {
      await new Promise<void>((resolve) => {
        answer = resolve
      })
      app.tray.granted = true
      return notifications.permission()
    })
    await app.dial()
    await app.utter('每天早上七点叫我')
    await app.until(() => ask.mock.calls.length > 0)
    app.setAppState('background')
    for (const step of steps) {
      await app.wait(STEP_MS)
      if (step === 'answer') answer()
      else app.setAppState(step)
    }
    await app.wait(3000)
    expect([app.state().inputMode, app.mic.open]).toEqual(goesOn ? ['call', true] : ['ptt', false])
    expect(app.spoken.some((line) => line.startsWith('闹钟定好了'))).toBe(goesOn)
  },
)

test('a phone that may not reach its headset calls without the room', async ({ onTestFinished }) => {
  const before = { ...device }
  onTestFinished(() => void Object.assign(device, before))
  const app = await openCall({ hasRoom: true })
  Object.assign(device, { os: 'android', osVersion: '31' })
  vi.spyOn(permissions, 'request').mockResolvedValue('denied')
  await app.dial()
  expect(app.logged('rtc_fallback')).toEqual(['RTC_BLUETOOTH_PERMISSION_REQUIRED'])
  expect(app.asked('/api/rtc/token')).toEqual([])

  const others = [requiresBluetoothConnect('android', 30), requiresBluetoothConnect('android', 'S')]
  expect([...others, requiresBluetoothConnect('ios', 31)]).not.toContain(true)
})
