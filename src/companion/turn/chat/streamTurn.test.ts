import { expect, test, vi } from 'vitest'
import { recentActionsFor } from '@/companion/actions/recentActions'
import { applyAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
import { peekButler } from '@/companion/butler/butlerBook'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { getFaceLog } from '@/companion/mascot/faceLog'
import { ALARM_CHANNEL } from '@/constants/notificationKinds'
import { links } from '@/platform/links'
import { notifications } from '@/platform/notifications'
import { cart } from '@/services/ordering/cart'
import { orderWatch } from '@/services/ordering/orderWatch'
import { companionOf } from '../../../../server/companion/turns'
import { cartOf, setQty } from '../../../../server/ordering/carts'
import { delta, exec, LINE_MS, say } from '../turn.testing'
import { type OpenChat, openChat } from './chat.testing'

const ASK = '明早七点叫我'
const CLAIM = '闹钟定好了。'
const SEVEN = { type: 'daily', hour: 7, minute: 0 }
const TEA = { id: 'milk_tea', name: '奶茶', emoji: '', qty: 1 }
const MEAT = { id: 'shouba', name: '手把肉', emoji: '', qty: 1 }
const wake = (id?: string) => exec('set_alarm', { kind: 'wake', time: '07:00' }, id)

/** A spoken turn whose claim is withheld and whose end has not come. */
async function atWork(app: OpenChat) {
  const stream = app.script().send(delta('好的。'), say('好的。'), say(CLAIM, { pending: true }))
  const turn = app.chat.sendChatText(ASK, { voice: true })
  await app.until(() => app.last()?.text === '好的。\n（正在办…）')
  return { stream, turn }
}

test('deltas are shown and never spoken; say lines are spoken in order, and only in a spoken turn', async () => {
  const app = await openChat()
  for (const voice of [false, true]) {
    app.script().send(delta('今天有'), delta('手把肉。'), say('有肉。'), say('还有茶。')).end()
    await app.send('有什么', voice)
    await app.wait(3 * LINE_MS)
  }
  expect(app.lines()).toEqual(['>有什么', '今天有手把肉。', '>有什么', '今天有手把肉。'])
  expect(app.spoken).toEqual(['有肉。', '还有茶。'])
  expect(app.chat.state.getSnapshot()).toMatchObject({ busy: false, indicator: 'off' })
  expect((await getFaceLog()).map(({ text }) => text)).toEqual(['有什么', '今天有手把肉。', '有什么', '今天有手把肉。'])
})

test('of a number that was masked the user sees no placeholder, neither in the reply nor on a card', async () => {
  const app = await openChat()
  const card = { ...exec('x', {}), type: 'notice', payload: { title: '老婆身高〔数〕' } }
  app
    .script()
    .send(delta('「老婆身高〔'), delta('数〕」，'), delta('好。看〔菜单。'))
    .end({ actions: [card] })
  const seen = new Set<string>()
  app.chat.messages.subscribe(() => seen.add(app.lines().join()))
  await app.send('记一下老婆身高162厘米')
  expect(app.last()).toMatchObject({
    text: '「老婆身高…」，好。看〔菜单。',
    actions: [{ payload: { title: '老婆身高…' } }],
  })
  expect([...seen].join()).not.toMatch(/〔(?!菜)/)
})

test.each([
  ['a pending line', [say(CLAIM, { pending: true })], {}],
  ['deltas and a plain line', [delta('闹钟'), delta('定好了。'), say(CLAIM)], {}],
  ['the corrected reply', [delta('好。')], { cart_changed_meanwhile: true, final_reply: `篮子变了。${CLAIM}` }],
])('a claim in %s is neither shown nor spoken before the phone lists the alarm', async (_where, events, end) => {
  const app = await openChat()
  app
    .script()
    .send(...events)
    .end({ actions: [wake()], ...end })
  const told = () => [...app.lines(), ...app.spoken].join().includes('定好')
  const early: string[] = []
  app.chat.captions.subscribe(() => told() && !app.alarms().length && early.push(app.lines().join()))

  void app.chat.sendChatText(ASK, { voice: true })
  await app.until(told)
  expect(app.alarms()).toEqual([SEVEN])
  expect(early).toEqual([])
  await app.until(() => app.spoken.includes(CLAIM))
  expect(app.lines().at(-1)).toBe(CLAIM)
  expect(app.lines().join()).not.toContain('正在办')
})

test('with notifications refused the user hears that, and not the claim', async () => {
  const app = await openChat()
  app.tray.granted = false
  const { stream, turn } = await atWork(app)
  stream.end({ actions: [wake()] })
  await app.through(turn)
  await app.wait(2 * LINE_MS)
  expect(app.lines()).toEqual([`>${ASK}`, '好的。', expect.stringContaining('手机没给岚禾通知权限')])
  expect(app.spoken).toEqual(app.lines().slice(1))
})

test('an alarm that the user has silenced is told as that, and one that is switched off no longer told of', async () => {
  const app = await openChat()
  app
    .script()
    .send(say(CLAIM))
    .end({ actions: [wake()] })
  await app.send(ASK)
  const isItSet = async () => {
    app.script().send(say('定好了。')).end()
    await app.send('闹钟定好了吗')
    return app.last()?.text
  }
  expect(await isItSet()).toBe('定好了。')
  vi.spyOn(notifications, 'isMuted').mockResolvedValueOnce(true)
  expect(await isItSet()).toMatch(/^定好了。「豆卷闹钟」在手机里设成了静音/)
  vi.spyOn(notifications, 'ensureChannel').mockImplementation(async ({ id }) => {
    if (id === ALARM_CHANNEL.id) throw new Error('switched off')
  })
  expect(await isItSet()).toMatch(/^「豆卷闹钟」的通知在手机里没打开/)
})

test.each([
  [ASK, CLAIM, '闹钟那件手机这边没收到要办的单子，等会儿再跟我说一次。'],
  ['打开微信', '已经给你打开微信了。', '微信这件我没办上，你再说一次我马上开。'],
])('%s: a claim without an action gives way to an apology', async (text, claim, apology) => {
  const app = await openChat()
  app.script().send(say(claim)).end()
  await app.send(text, true)
  expect(app.lines()).toEqual([`>${text}`, apology])
  expect(app.spoken).toEqual([apology])
})

test('a dish that is in the basket is not denied, whatever words tell of it', async () => {
  const app = await openChat()
  app
    .script()
    .send(delta('一份奶茶，给你记下啦！'))
    .end({ cart: [TEA] })
  await app.send('来杯奶茶')
  expect(app.lines()).toEqual(['>来杯奶茶', '一份奶茶！', '给你记下啦！'])
})

test('words that waited for a phone action are spoken when none comes', async () => {
  const app = await openChat()
  const stream = app.script().send(say('出门往东就是。'), say('很近。'))
  void app.chat.sendChatText('店怎么走', { voice: true })
  await app.until(() => app.spoken.length > 0)
  expect(app.lines()[1]).toBe('很近。')
  stream.end()
  await app.until(() => app.spoken.length > 1)
  expect(app.spoken).toEqual(['很近。', '出门往东就是。'])
  expect(app.lines()[1]).toBe('出门往东就是。很近。')
})

test('the same actions in a second reply make no second alarm and no second weight', async () => {
  const app = await openChat()
  const actions = [wake('same-1'), exec('log_weight', { kg: 62 }, 'same-2')]
  for (const _ of [1, 2]) {
    app.script().send(say(CLAIM)).end({ actions })
    await app.send(ASK)
    expect(app.lines().at(-1)).toBe(CLAIM)
  }
  expect(app.tray.made).toBe(1)
  expect((await loadSlim({ id: app.userId })).weights).toHaveLength(1)
})

test.each<[string, (app: OpenChat) => void]>([
  ['a touch', ({ chat }) => chat.interrupt()],
  ['muting', ({ chat }) => chat.toggleSilent()],
  ['the background', (app) => app.setAppState('background')],
])(
  '%s stops the voice, and the reply opens nothing; it is still done, and written to its end',
  async (_what, interrupt) => {
    const app = await openChat()
    const { stream, turn } = await atWork(app)
    interrupt(app)
    expect(app.chat.state.getSnapshot().indicator).toBe('thinking')
    const order = { id: 'o1', pickup_no: 'A01' }
    stream.send(delta('别的话。'), say('别的话。'))
    stream.end({ actions: [wake()], cart: [TEA], fulfillment_mode: 'takeout', order, nav: 'Menu' })
    await app.through(turn)
    await app.wait(3 * LINE_MS)

    expect(app.alarms()).toEqual([SEVEN])
    expect(cart.getSnapshot()).toMatchObject({ lines: [TEA], dineMode: 'takeout' })
    expect(orderWatch.getSnapshot().active).toMatchObject(order)
    expect(recentActionsFor(`u:${app.userId}`)).toMatchObject([{ name: 'set_alarm', ok: true }])
    expect(app.lines()).toEqual([`>${ASK}`, '好的。别的话。', CLAIM])
    expect(app.chat.messages.getSnapshot()[1]?.getSnapshot()).toMatchObject({ order })
    expect(app.spoken).toEqual(['好的。'])
    expect(app.opened).toEqual([])
    expect(app.chat.state.getSnapshot()).toMatchObject({ busy: false, indicator: 'off' })
  },
)

test('an answer that begins after the screen was left is found there, and was not spoken', async () => {
  const app = await openChat()
  const stream = app.script()
  const turn = app.chat.sendChatText('来一份奶茶', { voice: true })
  await app.until(() => stream.asked)
  app.blur()
  stream.send(delta('奶茶放篮子里。'), say('奶茶放篮子里。')).end({ cart: [TEA] })
  await app.through(turn)
  expect([app.lines(), app.spoken]).toEqual([['>来一份奶茶', '奶茶放篮子里。'], []])
})

test.each<[string, (app: OpenChat) => unknown, object[]]>([
  // No screen takes the field away from someone who types.
  ['a keystroke', ({ chat }) => chat.setDraft('再'), []],
  ['a second Enter', ({ chat }) => chat.sendDraft(), [{ route: 'Menu' }]],
])('%s stops the voice, and the reply is written to its end', async (_what, type, opened) => {
  const app = await openChat()
  const { stream, turn } = await atWork(app)
  type(app)
  stream.send(delta('路也找到了。'), say('路也找到了。'))
  stream.end({ actions: [wake()], nav: 'Menu' })
  await app.through(turn)
  await app.wait(3 * LINE_MS)

  expect(app.lines()).toEqual([`>${ASK}`, '好的。路也找到了。', CLAIM])
  expect(app.spoken).toEqual(['好的。'])
  expect(app.alarms()).toEqual([SEVEN])
  expect(app.opened).toEqual(opened)
  expect(app.chat.state.getSnapshot()).toMatchObject({ busy: false, indicator: 'off' })
})

test('a reply to what may be a cry for help opens no screen over it', async () => {
  const app = await openChat()
  app.script().send(say('马上打 120。')).end({ nav: 'Menu' })
  await app.send('孩子噎住了，看看菜单')
  expect(app.opened).toEqual([])
})

test.each(['streamed', 'whole'])('%s: a plan is drawn only when the phone has agreed to it', async (way) => {
  const app = await openChat()
  const drawn = async () => {
    const actions = [exec('today_plan', {}), { type: 'body.plan' }, { type: 'notice' }]
    const stream = app.script()
    if (way === 'streamed') stream.end({ actions })
    else {
      stream.close()
      app.wholeReplies.push({ actions })
    }
    app.chat.newChat()
    await app.send('腿有点酸')
    return app.chat.messages.getSnapshot().flatMap((message) => message.getSnapshot().actions ?? [])
  }
  expect(await drawn()).toEqual([{ type: 'body.plan' }, { type: 'notice' }])
  await app.send('我胸口疼，喘不上气')
  expect(await drawn()).toEqual([{ type: 'notice' }])
})

test('from the background no other app is opened, and the chat says so', async () => {
  const app = await openChat()
  const open = vi.spyOn(links, 'open').mockResolvedValue()
  const ask = async () => {
    app.script().end({ actions: [exec('open_app', { app: 'wechat' })] })
    await app.send('打开微信')
    return app.lines().at(-1)
  }
  app.setAppState('background')
  expect(await ask()).toMatch(/微信.*没/)
  expect(open).not.toHaveBeenCalled()
  app.setAppState('active')
  expect(await ask()).toBe('微信打开了。')
})

test.each<[string, (app: OpenChat, stream: ReturnType<OpenChat['script']>) => unknown]>([
  ['the stream ends in an error', (_app, stream) => stream.send({ type: 'error', error: '走神了' }).close()],
  ['stream and fallback fail', (app, stream) => [app.wholeReplies.push(new Error('lost')), stream.close()]],
])('when %s before the end, the bubble says that it was not done', async (_when, happen) => {
  const app = await openChat()
  const { stream, turn } = await atWork(app)
  happen(app, stream)
  await app.through(turn)
  expect(app.lines().slice(1)).toEqual([`好的。\n${TURN_FAIL_LINE}`])
  expect(app.alarms()).toEqual([])
})

test.each<[string, (app: OpenChat) => unknown]>([
  ['a new chat', ({ chat }) => chat.newChat()],
  ['another user', (app) => app.signIn()],
])('nothing of a running turn reaches %s', async (_what, change) => {
  const app = await openChat()
  const { stream, turn } = await atWork(app)
  await change(app)
  expect(app.chat.state.getSnapshot().busy).toBe(false)
  stream.end({ actions: [wake()], cart: [TEA] })
  await app.through(turn)
  expect([app.lines(), app.alarms(), cart.getSnapshot().lines]).toEqual([[], [], []])
})

test('messages are asked at once, and each answer stands under its question; only the newest speaks and opens', async () => {
  const app = await openChat()
  const [older, newer] = [app.script(), app.script()]
  const first = app.chat.sendChatText(ASK, { voice: true })
  await app.until(() => older.asked)
  older.send({ type: 'ping' })
  const second = app.chat.sendChatText('有什么汤', { voice: true })
  await app.until(() => newer.asked)
  newer.send(say('有奶茶。')).end()
  await app.through(second)
  expect(app.chat.state.getSnapshot().busy).toBe(true)

  older.send(say('好的。'), say(CLAIM, { pending: true })).end({ actions: [wake()], nav: 'Menu' })
  await app.through(first)
  await app.wait(3 * LINE_MS)
  expect(app.lines()).toEqual([`>${ASK}`, '好的。', CLAIM, '>有什么汤', '有奶茶。'])
  expect([app.alarms(), app.opened, app.spoken]).toEqual([[SEVEN], [], ['有奶茶。']])
  expect(app.chat.state.getSnapshot()).toMatchObject({ busy: false, indicator: 'off' })
})

test.each([
  ['has reached the server', 300],
  ['is a second old', 1000],
])('a message is asked as soon as the one before it %s, however many hang', async (until, ms) => {
  const app = await openChat()
  const scripts = Array.from({ length: 5 }, app.script)
  const saidAt = Date.now()
  for (const _ of scripts) void app.chat.sendChatText('在吗')
  for (const [index, script] of scripts.entries()) {
    await app.until(() => script.asked)
    const waited = Date.now() - saidAt
    expect(waited).toBeLessThan(index * ms + 200)
    if (index > 0) expect(waited).toBeGreaterThanOrEqual(ms)
    if (until !== 'has reached the server') continue
    await app.wait(ms)
    script.send({ type: 'ping' })
  }
  expect(Date.now() - saidAt).toBeLessThan(2000)
})

test.each<[string, (app: OpenChat) => unknown]>([
  ['the screen is left', (app) => app.blur()],
  ['谢谢 follows', (app) => app.chat.sendChatText('谢谢')],
  ['a phone-only note follows', (app) => app.chat.sendChatText('只在手机记住：车在B2')],
])('a wake call is set also when %s before the first word of the answer', async (_when, happen) => {
  const app = await openChat()
  const stream = app.script()
  const turn = app.chat.sendChatText(ASK)
  void happen(app)
  await app.until(() => stream.asked)
  stream.send(say(CLAIM)).end({ actions: [wake()] })
  await app.through(turn)
  expect([app.alarms(), app.lines()]).toEqual([[SEVEN], expect.arrayContaining([CLAIM])])
})

test.each<[string, object[], number]>([
  ['算了。', [], 0],
  ['取消', [{ type: 'ping' }], 0],
  // Something of the answer shows already.
  ['算了', [say('好的。')], 1],
  ['不用了', [], 1],
  ['不对，八点', [], 1],
  ['不用叫我了', [], 0],
])('%s behind a wake call, after %j: %i calls are set, and nothing is apologised for', async (text, before, calls) => {
  const app = await openChat()
  const [older, newer] = [app.script().send(...before), app.script()]
  const first = app.chat.sendChatText(ASK)
  await app.until(() => older.asked)
  const second = app.chat.sendChatText(text)
  await app.until(() => newer.asked)
  newer.send(say('嗯。')).end()
  older.send(say(CLAIM, { pending: true })).end({ actions: [wake()], cart: [TEA] })
  await app.through(Promise.all([first, second]))
  expect(app.alarms()).toHaveLength(calls)
  expect(app.lines().join()).not.toMatch(/没|稍后|再说/)
})

test('不用叫我了 also switches off a call that was set after it was said, when the server has nothing to cancel', async () => {
  const app = await openChat()
  const [older, newer] = [app.script(), app.script()]
  const first = app.chat.sendChatText(ASK)
  await app.until(() => older.asked)
  const second = app.chat.sendChatText('不用叫我了')
  await app.until(() => newer.asked)
  older.send(say(CLAIM)).end({ actions: [wake()] })
  await app.through(first)
  expect(app.alarms()).toHaveLength(1)
  newer.send(delta('好。')).end()
  await app.through(second)
  expect(app.alarms()).toEqual([])
})

test('算了 also takes back what has not left the phone yet', async () => {
  const app = await openChat()
  companionOf(app.server.world).pace = 0
  await app.through(Promise.all([ASK, '算了'].map((text) => app.chat.sendChatText(text))))
  expect(app.alarms()).toEqual([])
  expect(app.asked('/api/chat-stream')).toMatchObject([{ text: '算了' }])
})

test.each([
  ['long after its', 1000],
  ['just after its', 20],
  ['just before its', -20],
  ['long before its', -1000],
])(
  'a reminder that is answered %s correction leaves the right one alone, and nothing is apologised for',
  async (_when, ahead) => {
    const app = await openChat()
    const [older, newer] = [app.script(), app.script()]
    const at = (hour: number) => new Date(new Date().setHours(24 + hour, 0, 0, 0)).toISOString()
    const remind = (hour: number) => exec('remember_note', { title: '吃药' }, undefined, { at: at(hour) })
    const claim = say('记下了。', { pending: true })
    const first = app.chat.sendChatText('明早七点提醒我吃药')
    await app.until(() => older.asked)
    const second = app.chat.sendChatText('不对，八点')
    await app.until(() => newer.asked)
    const answers = [
      () => newer.send(claim).end({ actions: [exec('forget_note', { title: '吃药' }), remind(8)] }),
      () => older.send(claim).end({ actions: [remind(7)] }),
    ]
    if (ahead < 0) answers.reverse()
    for (const answer of answers) {
      answer()
      await app.wait(Math.abs(ahead))
    }
    await app.through(Promise.all([first, second]))
    const { notes } = await peekButler(`u:${app.userId}`)
    expect([notes.map((note) => note.at), app.tray.planned.length]).toEqual([[at(8)], 1])
    expect(app.lines().join()).not.toMatch(/没|再说/)
  },
)

test.each([
  ['both tell of one dish', [TEA], [MEAT]],
  ['the last one tells of no basket', [TEA], undefined],
])('a call shows the whole basket after two answers at once, when %s', async (_when, ...carts) => {
  const app = await openChat()
  app.chat.captions.change({ showsBasket: true })
  const scripts = [app.script(), app.script()]
  const turns = ['来份手把肉', '来杯奶茶'].map((text) => app.chat.sendChatText(text))
  await app.until(() => scripts.every(({ asked }) => asked))
  const held = cartOf(app.server.world, '', app.server.world.members.get(app.userId) ?? null)
  for (const { id } of [TEA, MEAT]) setQty(app.server.world, held, id, 1)
  for (const [index, script] of scripts.reverse().entries()) script.end({ cart: carts[index] })
  await app.through(Promise.all(turns))
  await app.until(() => cart.getSnapshot().count === 2)
  expect(app.chat.captions.getSnapshot().showsBasket).toBe(true)
})

test('a call that was set by hand meanwhile is newer than the words before it', async () => {
  const app = await openChat()
  const stream = app.script()
  const turn = app.chat.sendChatText(ASK)
  await app.until(() => stream.asked)
  await app.through(applyAlarm({ wakeOn: true, wakeHour: 8 }))
  stream.send(say(CLAIM, { pending: true })).end({ actions: [wake()] })
  await app.through(turn)
  expect([app.alarms(), app.lines()]).toEqual([[{ ...SEVEN, hour: 8 }], [`>${ASK}`]])
})

test('the basket is read after an answer that a new chat has cut off', async () => {
  const app = await openChat()
  companionOf(app.server.world).pace = 10
  const turn = app.chat.sendChatText('来三份羊肉串')
  await app.until(() => app.asked('/api/chat-stream').length > 0)
  await app.wait(100)
  app.chat.newChat()
  await app.through(turn)
  await app.until(() => cart.getSnapshot().count === 3)
})

test.each<[string, unknown, object]>([
  ['no JSON', '{"type":', {}],
  ['an unknown type', { type: 'dance', text: '跳舞' }, {}],
  ['a text that is none', { type: 'delta', text: { deep: 1 } }, {}],
  ['tools that are no list', { type: 'say', text: null, tools: 7, pending: 'x' }, {}],
  ['actions that are no list', '', { actions: 'set_alarm' }],
  ['entries that are no actions', '', { actions: [null, 3, { type: 'companion.exec', payload: [] }] }],
  ['an order that names none', '', { order: {} }],
  ['fields of other shapes', '', { cart: { items: 1 }, order: 'A01', nav: 9, fulfillment_mode: [], final_reply: {} }],
])('%s costs that event at most', async (_what, event, end) => {
  const app = await openChat()
  app.script().send(delta('前半，'), event, delta('后半。')).end(end)
  await app.send('你好')
  expect(app.lines()).toEqual(['>你好', '前半，后半。'])
  expect(app.last()?.order).toBeFalsy()
  expect(app.asked('/api/chat')).toEqual([])
})

test('a screen that the reply names opens and ends the speech; one off the list changes nothing', async () => {
  const app = await openChat()
  for (const nav of ['DoujuanAlarm', { route: 'Camel', params: { at: 1 } }]) {
    app.script().send(say('一。'), say('二。')).end({ nav })
    await app.send('带路', true)
    await app.wait(3 * LINE_MS)
  }
  expect(app.opened).toEqual([{ route: 'DoujuanFace', params: { at: 1 } }])
  expect(app.spoken).toEqual(['一。', '二。', '一。'])
})
