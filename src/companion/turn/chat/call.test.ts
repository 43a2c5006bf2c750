/*
 * Plays voice-call conversations between a chat and a scripted server, and checks what is shown,
 * spoken, sent and changed. `inCall` opens a chat whose call is a plain object over the chat's own
 * input mode. A test scripts the server's reply first and then sends a recording, since the turn
 * asks for that reply at once. The tests in the loop over `WAYS` run once with a streamed and once
 * with a whole reply, so that a rule can't hold on one path alone.
 */
import { expect, test, vi } from 'vitest'
import { markServer } from '@/companion/actions/serverCaps'
import { setCloudBodyConsent } from '@/companion/coach/bodyConsent'
import { standsAlone } from '@/companion/language/besides'
import { getFaceLog } from '@/companion/mascot/faceLog'
import { ToldError } from '@/lib/errorText'
import { pause } from '@/lib/pause'
import { notifications } from '@/platform/notifications'
import { cart } from '@/services/ordering/cart'
import { cartOf, setQty } from '../../../../server/ordering/carts'
import { delta, exec, say } from '../turn.testing'
import { CALL_WORDS, type ChatCall } from './call'
import { type OpenChat, openChat } from './chat.testing'

const TEA = { id: 'milk_tea', name: '奶茶', emoji: '', qty: 1 }
/**
 * Every recording here holds the same string, so in a streamed reply this event alone decides what
 * the user said.
 */
const heard = (text: string) => ({ type: 'asr', text })

/** The chat in a record-and-reply call. */
async function inCall() {
  /** For each time that the microphone opened: all that had been spoken until then. */
  const microphone = { opened: [] as string[][] }
  const on = () => app.chat.state.getSnapshot().inputMode === 'call'
  // Copies `app.spoken`, which goes on growing; a reference would show later sentences as if they
  // had come before the microphone opened.
  const listen = () => void microphone.opened.push([...app.spoken])
  const call: ChatCall = {
    startCall: async () => {
      app.chat.interrupt()
      app.chat.state.change({ inputMode: 'call' })
    },
    // The check keeps a hangup without a call from turning text mode into `ptt`.
    hangup: () => on() && app.chat.state.change({ inputMode: 'ptt' }),
    asksPermission: () => false,
    inRoom: () => false,
    listen,
    listenAfterCue: listen,
    // Empty, so `microphone.opened` also keeps a listen that the chat takes back later.
    stopListening() {},
  }
  const app = await openChat({ fetchCall: async () => call })
  await app.send('语音通话')
  // Asking for a call leaves no bubble, so each test that uses `inCall` starts from an empty list
  // of lines.
  expect([on(), app.lines()]).toEqual([true, []])
  return { ...app, microphone, utter: () => app.through(app.chat.sendRecording(async () => 'NWtn')) }
}

// In 语音点外卖，不要辣 the lookahead passes ， and 不 but stops at 要, so `CALL_WORDS` matches just 语音 and an
// order is left over. In 语音点菜吧，谢谢 the lookahead reaches the end, so the whole wish counts as the
// call.
test.each([
  ['语音通话可以吗', true],
  ['语音点外卖', true],
  ['语音点菜吧，谢谢', true],
  ['语音，来两份手把肉', false],
  ['语音点外卖，不要辣', false],
  ['语音通话要钱吗', false],
])('%s asks for a call alone: %s', (text, isCall) => expect(standsAlone(text, CALL_WORDS)).toBe(isCall))

test.each<[string, (app: OpenChat) => unknown]>([
  ['a touch', ({ chat }) => chat.interrupt()],
  ['a keystroke', ({ chat }) => chat.setDraft('再')],
  ['another message', ({ chat }) => chat.sendChatText('你好')],
])('a call whose code does not arrive is told of, and one that comes after %s does not start', async (_what, act) => {
  const startCall = vi.fn()
  const fetchCall = vi.fn(() =>
    pause(500).then(() => ({ startCall, hangup() {}, stopListening() {} }) as unknown as ChatCall),
  )
  // Only the first fetch fails. The second takes the 500 ms path above, which shows that a failed
  // fetch is not kept but tried again.
  fetchCall.mockRejectedValueOnce(new Error('offline'))
  const app = await openChat({ fetchCall })
  await app.send('语音通话')
  expect(app.lines()).toEqual(['联系不上厨房(网络连不上)，稍后再试'])

  // Set before the send is awaited, so that the user acts at 300 ms, while the code is still 200
  // ms away.
  setTimeout(() => act(app), 300)
  await app.send('语音通话')
  expect([fetchCall.mock.calls.length, startCall.mock.calls.length]).toEqual([2, 0])
})

test('a call whose code is fetched while a reply streams leaves the chat busy, and the log gets the whole reply', async () => {
  const app = await openChat()
  const stream = app.script().send(delta('今天有'))
  const turn = app.chat.sendChatText('有什么')
  await app.until(() => app.last()?.text === '今天有')
  await app.send('语音通话')
  // The request for a call ends first, and must not clear the busy state that the streaming turn
  // still needs.
  expect(app.chat.state.getSnapshot().busy).toBe(true)
  stream.send(delta('手把肉。')).end()
  await app.through(turn)
  expect((await getFaceLog()).map(({ text }) => text)).toContain('今天有手把肉。')
})

test('listening starts only when the actions have settled and their follow-up is spoken', async () => {
  const app = await inCall()
  // Holds the alarm back for three seconds, so that the reply has long ended before its action
  // settles.
  vi.spyOn(notifications, 'ensureChannel').mockImplementation(() => new Promise((done) => setTimeout(done, 3000)))
  const actions = [exec('set_alarm', { time: '07:00' })]
  app.script().send(heard('明早七点叫我'), say('好。'), say('闹钟定好了。')).end({ actions })
  await app.utter()
  await app.wait(3000)
  // A single entry means that the microphone opened once. Had it opened after the first sentence,
  // there would be an entry of just 好。
  expect(app.microphone.opened).toEqual([['好。', '闹钟定好了。']])
})

test('a recording whose stream is cut is repeated unmasked, as the same turn, and shown once', async () => {
  const app = await inCall()
  app.script().send(heard('你好')).close()
  app.wholeReplies.push({ asr: '你好', reply: '你好呀。' })
  await app.utter()
  const [{ client_msg_id } = {}] = app.asked('/api/chat-stream')
  // Without this, an id that is undefined in both requests could pass as the same turn.
  expect(client_msg_id).toBeTruthy()
  expect(app.asked('/api/voice-chat')).toMatchObject([{ client_msg_id, audio: 'NWtn' }])
  expect(app.lines()).toEqual(['>你好', '你好呀。'])
})

test('a cry for help is answered at once behind two messages that hang', async () => {
  const app = await inCall()
  // Waiting until each stream is asked for ties the scripts to the messages in order; neither gets
  // an event, so both turns hang.
  for (const stream of [app.script(), app.script()]) {
    void app.chat.sendRecording(async () => 'NWtn')
    await app.until(() => stream.asked)
  }
  app.script().send(heard('我不想活了'))
  const saidAt = Date.now()
  void app.chat.sendRecording(async () => 'NWtn')
  await app.until(() => app.spoken.length > 0)
  expect(Date.now() - saidAt).toBeLessThan(1000)
  expect(app.chat.captions.getSnapshot().aiSubtitle).toContain('12356')
})

test('what may be a cry is answered aloud also when the server has heard it and hangs', async () => {
  const app = await inCall()
  app.script().send(heard('孩子噎住了，脸都紫了'))
  void app.chat.sendRecording(async () => 'NWtn')
  await app.wait(4000)
  const { aiSubtitle } = app.chat.captions.getSnapshot()
  // The bubble, the voice and the subtitle must each carry the number: someone in a call may only
  // hear it.
  expect([app.lines().at(-1), app.spoken.join(), aiSubtitle]).toEqual(Array(3).fill(expect.stringContaining('120')))
})

test('what may be a cry is answered also when the network breaks behind it', async () => {
  const app = await inCall()
  app.script().send(heard('孩子噎住了，脸都紫了')).close()
  // The stream is cut after the words, and its repeat fails too, so the answer can come only from
  // the phone.
  app.wholeReplies.push(new TypeError('Network request failed'))
  await app.utter()
  const { aiSubtitle } = app.chat.captions.getSnapshot()
  expect([app.lines().join(), app.spoken.join(), aiSubtitle]).toEqual(Array(3).fill(expect.stringContaining('120')))
})

type Call = Awaited<ReturnType<typeof inCall>>

/**
 * `streamed` sends the words, the text and the end as events. `whole` closes the stream before any
 * event, which makes the chat repeat the request and take the queued reply. Both therefore ask
 * `/api/chat-stream` first.
 */
const WAYS = {
  streamed: (app: Call, words: string, end: object) => app.script().send(heard(words), delta('好嘞。')).end(end),
  whole(app: Call, words: string, end: object) {
    app.script().close()
    app.wholeReplies.push({ asr: words, reply: '好嘞。', ...end })
  },
}

for (const [way, reply] of Object.entries(WAYS)) {
  test(`${way}: a crisis is answered by the phone, and nothing of the server's reply is applied`, async () => {
    const app = await inCall()
    reply(app, '我不想活了', { cart: [TEA], actions: [exec('set_alarm', { time: '07:00' })] })
    await app.utter()
    expect(app.lines()).toEqual(['>我不想活了', expect.stringContaining('12356')])
    expect([app.spoken.length, cart.getSnapshot().lines, app.alarms()]).toEqual([1, [], []])
  })

  test(`${way}: a withdrawn consent to share body data holds from the next request on`, async () => {
    const app = await inCall()
    await setCloudBodyConsent({ id: app.userId }, true)
    // The request leaves before the phone knows what was said, so this one still carries
    // `bodyShared: true`; the next carries false.
    reply(app, '我的体重只留在手机', {})
    await app.utter()
    expect(app.lines()).toEqual(['>我的体重只留在手机', '好，身体的数只留在你手机里，我不往外发。'])
    reply(app, '今天称了', {})
    await app.utter()
    expect(app.asked('/api/chat-stream').map(({ context }) => context)).toMatchObject([
      { bodyShared: true },
      { bodyShared: false },
    ])
  })

  test(`${way}: a dish that nobody asked for is refused, here and on the server`, async () => {
    const app = await inCall()
    const onServer = cartOf(app.server.world, '', app.server.world.members.get(app.userId) ?? null)
    // The server has already put the tea into its own basket, so refusing it on the phone alone
    // would leave the two baskets different.
    setQty(app.server.world, onServer, TEA.id, 1)
    reply(app, '今天天气怎么样', { cart: [TEA] })
    await app.utter()
    await app.until(() => onServer.quantities.size === 0)
    expect(cart.getSnapshot().lines).toEqual([])
    expect(app.lines().at(-1)).toBe(`篮子我没动——你没说要加东西。${way === 'whole' ? '（好嘞。）' : ''}`)
  })

  test(`${way}: the basket that an order emptied passes no guard`, async () => {
    const app = await inCall()
    cart.replace([TEA])
    // The order accounts for the empty `cart`. Without one, as in the test of 清空购物车 below, an
    // empty `cart` leaves the basket full until the user confirms.
    reply(app, '就这些吧', { cart: [], order: { id: 'o1', pickup_no: 'A01' } })
    await app.utter()
    expect(cart.getSnapshot().lines).toEqual([])
    expect(app.last()).toMatchObject({ text: '好嘞。', order: { pickup_no: 'A01' } })
  })

  test(`${way}: 打字 ends the call`, async () => {
    const app = await inCall()
    reply(app, '我要打字', {})
    await app.utter()
    expect(app.chat.state.getSnapshot().inputMode).toBe('text')
    expect([app.lines().at(-1), app.spoken]).toEqual(['好，切成打字。说吧，想吃啥。', []])
  })
}

test('an older server may empty the basket only after 确认清空, and then hears of it', async () => {
  const app = await inCall()
  markServer({})
  cart.add(TEA)
  WAYS.streamed(app, '清空购物车', { cart: [] })
  await app.utter()
  expect(app.lines().at(-1)).toBe('要把篮子清空吗？说「确认清空」我就清。')
  expect(cart.getSnapshot().count).toBe(1)

  await app.wait(1000)
  app.script().end()
  await app.send('确认清空')
  expect(app.lines().slice(-3)).toEqual(['>确认清空', '好，篮子清空了。', '>清空购物车'])
  expect(cart.getSnapshot().count).toBe(0)
  // The confirmation is settled on the phone, and then the first wish is sent again in its own
  // words, so that the server's basket follows.
  expect(app.asked('/api/chat-stream').at(-1)).toMatchObject({ text: '清空购物车' })
})

test('after a recording that failed or held no words, the call listens again', async () => {
  const app = await inCall()
  await app.through(app.chat.sendRecording(() => Promise.reject(new ToldError('没录上'))))
  expect(app.chat.captions.getSnapshot().aiSubtitle).toBe('网络打了个盹(没录上)，再说一遍')
  // A blank `asr` counts as no words: it leaves no bubble, and the microphone opens a second time.
  WAYS.whole(app, ' ', {})
  await app.utter()
  await app.wait(2000)
  expect([app.microphone.opened.length, app.lines()]).toEqual([2, []])
})
