import { expect, test } from 'vitest'
import { setCloudBodyConsent } from '@/companion/coach/bodyConsent'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { bodyConsentOf } from '@/companion/safety/bodyPrivacy'
import { pause } from '@/lib/pause'
import { cart } from '@/services/ordering/cart'
import { orderWatch } from '@/services/ordering/orderWatch'
import { type OpenCall, openCall } from '../call.testing'

const GREETING = '我是豆卷，草原来的。说吧，想吃啥？'
const RESUMED = '网络切换了一下，接着说就行。'

const openRoom = () => openCall({ hasRoom: true })

async function live() {
  const app = await openRoom()
  await app.dial()
  return app
}

const plan = (app: OpenCall, payload: object) =>
  app.server.app.inject({ method: 'POST', url: '/control/reply', payload })

const slow = (app: OpenCall, path: string, ms: number) =>
  app.server.meddle((request) => pause(request.path === path ? ms : 0))

/** Does something while the room is joined and the server has not yet started the call. */
async function beforeLive(app: OpenCall, happen: () => void) {
  await app.until(() => app.asked('/api/rtc/start').length > 0)
  happen()
}

test('what the agent does reaches the phone once: basket, order, cards, and a screen that ends the call', async () => {
  const app = await live()
  await app.tellAgent('来两份手把肉')
  expect([cart.getSnapshot().lines, app.captions().showsBasket]).toMatchObject([[{ qty: 2 }], true])
  await app.tellAgent('确认下单')
  const { id } = app.captions().currentOrder ?? {}
  expect([orderWatch.getSnapshot().active?.id, cart.getSnapshot().count]).toEqual([id ?? 'an order', 0])
  expect(await app.tellAgent('明早七点叫我起床')).toContain('办不了')
  const cards = app.chat.messages.getSnapshot().map((one) => one.getSnapshot().actions?.map(({ type }) => type))
  expect(cards).toEqual([['cart.updated'], ['order.created']])

  app.chat.speak('只有房间里的豆卷说话。')
  await app.tellAgent('打开菜单')
  expect([app.opened, app.held(), app.spoken]).toEqual([[{ route: 'Menu' }], [], ['♪', '♪']])
})

test('an address told for the next meal stays while the last one is cooked', async () => {
  const app = await live()
  const tell = async (status: string) => {
    await plan(app, { path: '/api/rtc/state', times: 3, body: { order: { id: 'o1', status } } })
    await app.until(() => (app.captions().currentOrder as { status?: string } | null)?.status === status)
  }
  await tell('placed')
  cart.openDelivery({ contact: '', phone: '', address: '望京街10号', addr: '望京街10号' })
  await tell('making')
  expect(cart.getSnapshot().saidDelivery).toMatchObject({ address: '望京街10号' })
})

test('what was ordered just before the call ends is in the basket', async () => {
  const app = await live()
  await app.server.app.inject({ method: 'POST', url: '/control/call', payload: { text: '来两份手把肉' } })
  app.call.hangup()
  await app.until(() => cart.getSnapshot().count === 2)
})

test('of a reply only what can be used is taken, and one screen at a time', async () => {
  const app = await live()
  await app.tellAgent('来两份手把肉')
  const before = app.lines()
  const body = {
    cart: 'none',
    order: { pickup_no: 'A07' },
    actions: [
      { type: 'cart.updated' },
      { action_id: 'x', type: 'companion.exec', payload: { tool: 'set_alarm', args: { time: '07:00' } } },
    ],
    nav_events: [
      { route: 'Profile' },
      { event_id: 1, route: 'DoujuanAlarm' },
      { event_id: 2, route: 'Cart' },
      { event_id: 3, route: 'Menu' },
    ],
  }
  await plan(app, { path: '/api/rtc/state', status: 500 })
  await plan(app, { path: '/api/rtc/state', times: 9, body })
  await app.wait(3000)
  expect([cart.getSnapshot().count, app.lines(), app.alarms()]).toEqual([2, before, []])
  expect([app.captions().currentOrder?.pickup_no, orderWatch.getSnapshot().active]).toEqual(['A07', null])
  expect([app.opened, app.logged('rtc_fallback')]).toEqual([[{ route: 'Cart' }], []])
})

test('the indicator and the subtitles follow the room, from before the agent is known', async () => {
  const app = await openRoom()
  await app.send('语音通话')
  await beforeLive(app, () => app.room.emit('onRtcSubtitle', { userId: 'me', text: '喂' }))
  await app.untilIt('listening')
  app.room.emit('onRtcSubtitle', { userId: app.agentId(), text: '我在。' })
  expect(app.captions()).toMatchObject({ userSubtitle: '喂', aiSubtitle: '我在。' })

  for (const [event, payload, indicator] of [
    ['onAudioActivity', { localVolume: 13, remoteVolume: 9 }, 'hearing'],
    ['onAgentState', { state: 'thinking' }, 'thinking'],
    ['onAudioActivity', { localVolume: 12, remoteVolume: 8 }, 'thinking'],
    ['onAudioActivity', { remoteVolume: 9 }, 'speaking'],
    ['onAgentState', { state: 'humming' }, 'speaking'],
    ['onAudioActivity', { localVad: 1 }, 'hearing'],
    ['onRoomState', { state: 'remote-left', userId: 'a stranger' }, 'hearing'],
    ['onAudioActivity', { localVolume: 'loud' }, 'listening'],
  ] as const) {
    app.room.emit(event, payload)
    expect([payload, app.state().indicator]).toEqual([payload, indicator])
  }
  expect(app.held()).toContain('listener')
})

test('a consent to share body data ends once the sentence that withdraws it is complete', async () => {
  const app = await live()
  const user = { id: app.userId }
  await setCloudBodyConsent(user, true)
  const say = async (definite: boolean) => {
    app.room.emit('onRtcSubtitle', { userId: 'me', text: '身体数据别上传', definite })
    await app.wait(100)
    return bodyConsentOf((await loadSlim(user)).profile)
  }
  expect([await say(false), await say(true)]).toEqual([true, false])
  expect(app.lines().at(-1)).toBe('好，身体的数只留在你手机里，我不往外发。')
})

test('a mute pressed while it rings holds; a tap on the speaker lifts it and silences the agent for a while', async () => {
  const app = await openRoom()
  await app.send('语音通话')
  await app.untilIt('ringing')
  app.call.toggleMute()
  await app.untilIt('listening')
  app.room.emit('onAudioActivity', { localVolume: 99 })
  app.call.interruptCallSpeech()
  await app.wait(100)
  expect([app.room.muted, app.room.agentAudible, app.state().indicator]).toEqual([true, true, 'listening'])

  for (const resume of [() => app.wait(8000), () => app.room.emit('onAgentState', { state: 'interrupted' })]) {
    app.room.emit('onAgentState', { state: 'speaking' })
    app.call.interruptCallSpeech()
    await app.wait(100)
    expect([app.call.getSnapshot().muted, app.room.agentAudible]).toEqual([false, false])
    await resume()
    await app.wait(100)
    expect(app.room.agentAudible).toBe(true)
  }
})

type Mishap = [reason: string, happen: (app: OpenCall) => unknown]

/** The call goes on in the loop, and nothing of the room is left, however late it answers. */
async function expectLoop(app: OpenCall, reason: string, greeting: string) {
  await app.until(() => app.mic.open)
  await app.wait(5000)
  expect([app.logged('rtc_fallback'), app.spoken.filter((line) => line !== '♪')]).toEqual([[reason], [greeting]])
  expect(app.held()).toEqual(['microphone', 'recordingMode', 'recorder', 'file', 'screen'])
}

test.each<Mishap>([
  ['RTC_TOKEN_TIMEOUT', (app) => slow(app, '/api/rtc/token', 7000)],
  ['太忙了', (app) => plan(app, { path: '/api/rtc/token', status: 503, body: { error: '太忙了' } })],
  ['join refused', (app) => Object.assign(app.room, { refuses: 'join' })],
  ['RTC_START_TIMEOUT', (app) => slow(app, '/api/rtc/start', 17_000)],
  ['RTC_START_EMPTY', (app) => plan(app, { path: '/api/rtc/start', body: {} })],
  ['room:5', (app) => beforeLive(app, () => app.room.emit('onRoomState', { state: 'error', code: 5 }))],
  ['engine:9', (app) => beforeLive(app, () => app.room.emit('onRtcError', { code: 9 }))],
])('a start that fails with %s goes on as a fresh call in the loop', async (reason, happen) => {
  const app = await openRoom()
  await app.send('语音通话')
  await happen(app)
  await expectLoop(app, reason, GREETING)
})

test.each<Mishap>([
  ['这通电话已经结束了', (app) => app.serverCalls.clear()],
  ['room:3', (app) => app.room.emit('onRoomState', { state: 'error', code: 3 })],
  ['agent-left', (app) => app.room.emit('onRoomState', { state: 'remote-left', userId: app.agentId() })],
  ['engine:unknown', (app) => app.room.emit('onRtcError', {})],
  [
    'setMuted refused',
    (app) => {
      app.room.refuses = 'setMuted'
      app.call.toggleMute()
      app.call.toggleMute()
    },
  ],
  [
    'beginBargeIn refused',
    (app) => {
      app.room.refuses = 'beginBargeIn'
      app.room.emit('onAgentState', { state: 'speaking' })
      app.call.interruptCallSpeech()
    },
  ],
])('a live call that breaks with %s is resumed in the loop', async (reason, happen) => {
  const app = await live()
  await happen(app)
  await expectLoop(app, reason, RESUMED)
})

test('what an ended call still waits for does not disturb the next one', async () => {
  const app = await live()
  slow(app, '/api/rtc/stop', 4000)
  app.room.emit('onRtcError', {})
  app.call.hangup()

  app.room.joinMs = [60_000]
  await app.send('语音通话')
  await app.wait(1000)
  app.call.hangup()

  await app.dial()
  await app.wait(9000)
  expect([app.held(), app.serverCalls.size]).toEqual([['room', 'listener', 'serverCall', 'screen'], 1])
})

test('a state that arrives after hanging up changes neither basket nor screen', async () => {
  const app = await live()
  slow(app, '/api/rtc/state', 2000)
  const body = { cart: [{ id: 'milk_tea', name: '奶茶', qty: 1 }], nav_events: [{ event_id: 1, route: 'Cart' }] }
  const polls = app.asked('/api/rtc/state').length
  await app.until(() => app.asked('/api/rtc/state').length > polls)
  await plan(app, { path: '/api/rtc/state', body })
  app.call.hangup()
  await app.wait(3000)
  expect([cart.getSnapshot().count, app.opened]).toEqual([0, []])
})
