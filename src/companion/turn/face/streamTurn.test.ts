import { expect, test } from 'vitest'
import { GIVEN_UP_LINE } from '@/companion/honesty/lines'
import { UI } from '@/companion/look/lookRules'
import { readBackUiSpec } from '@/companion/look/lookStore'
import { getFaceLog } from '@/companion/mascot/faceLog'
import { awardXp } from '@/companion/skills/skillsStore'
import { cart } from '@/services/ordering/cart'
import { companionOf } from '../../../../server/companion/turns'
import { cartOf, setQty } from '../../../../server/ordering/carts'
import { ordersOf, payOrder } from '../../../../server/ordering/orders'
import { delta, exec, say } from '../turn.testing'
import { type OpenFace, openFace } from './face.testing'

const WAKE_ME = '明早七点叫我'
const CLAIM = '闹钟定好了。'
const setAlarm = (id?: string) => exec('set_alarm', { kind: 'wake', time: '07:00' }, id)
const notice = (action_id: string) => ({ protocol: 'lanhe.actions.v1', type: 'notice', action_id, payload: {} })
const LARGE = UI.normalize({ face: { pet_size: 'l' } })
const TEA = { id: 'milk_tea', name: '奶茶', qty: 1 }
const MEAT = { id: 'shouba', name: '手把肉', qty: 2 }

test('sentences are fetched ahead, and shown one by one as they sound, none twice', async () => {
  const app = await openFace()
  const captions = new Set<string>()
  app.face.state.subscribe(() => captions.add(app.view().caption))
  const reply = await app.ask('你好')
  reply.send(say('一。'), say('二。')).end()
  await app.until(() => app.speaker.sounded.length > 0)
  expect(app.speaker.fetched).toEqual(['一。', '二。'])
  await app.rested()
  expect([...captions]).toEqual(['', '一。', '一。二。'])
  expect((await getFaceLog()).map(({ text }) => text)).toEqual(['你好', '一。二。'])
})

test('a sentence that is painted while its sound is on its way is not shown again', async () => {
  const app = await openFace()
  const reply = await app.ask('有什么好吃的')
  reply.send(say('我翻翻。', { filler: true }), delta('羊排好。'), say('羊排好。')).end()
  await app.rested()
  expect(app.view().caption).toBe('我翻翻。羊排好。')
})

test('a claim is told after its deed and before the screen is left; the same deed again is not denied', async () => {
  const app = await openFace()
  for (const time of [1, 2]) {
    const reply = await app.ask(WAKE_ME)
    reply.send(delta('好嘞。'), say('好嘞。'), say(CLAIM, { pending: true }))
    await app.wait(1000)
    expect(app.view().caption).toBe('好嘞。')
    reply.end({ actions: [setAlarm('once'), notice('n1')], nav: 'Cart', path: 'alarm' })
    await app.rested()
    expect(app.view().caption).toBe(`好嘞。${CLAIM}`)
    expect(app.opened).toHaveLength(time)
    expect(app.cards()).toEqual(time === 1 ? ['notice'] : [])
  }
  expect(app.tray.made).toBe(1)
})

const BREAKS: [string, (app: OpenFace) => void][] = [
  ['a pat', ({ face }) => face.touch('head')],
  ['a hug', ({ face }) => face.touch('head', true)],
  ['a press without words', ({ face }) => (['rec', 'asr', 'idle'] as const).forEach(face.onTalkBar)],
]

test.each(BREAKS)('%s stops the voice: all else is done, and stands there whole', async (_what, breakIn) => {
  const app = await openFace()
  const reply = await app.ask(WAKE_ME)
  reply.send(delta('好嘞。'), say('好嘞。'), say('等我一下。'))
  await app.until(() => app.speaker.sounded.length > 0)
  breakIn(app)
  expect(app.view().caption).toBe('好嘞。')
  reply.send(delta('还有。'), say('还有。'), say(CLAIM, { pending: true }))
  reply.end({ actions: [setAlarm(), notice('n3')], cart: [TEA], nav: 'Menu' })
  await app.rested()
  expect(app.alarms()).toHaveLength(1)
  expect(app.speaker.sounded.filter((line) => line !== '♪')).toEqual(['好嘞。'])
  expect(app.view()).toMatchObject({ caption: `好嘞。还有。${CLAIM}`, basketLine: expect.stringContaining('奶茶') })
  expect(app.cards()).toEqual(['notice'])
  expect([app.opened, app.speaker.players]).toEqual([[], 0])
})

test('a look that the server has rewritten is put on, also when a pat cuts the reply short', async () => {
  const app = await openFace()
  const reply = await app.ask('你变大一点')
  const payload = { v15: true, ok: true, steps: [], ui: LARGE, ui_changed: true, version: 2 }
  reply.send(say('好嘞。')).end({ actions: [{ protocol: 'lanhe.actions.v1', type: 'tuning.rewrite', payload }] })
  await app.until(() => app.speaker.sounded.length > 0)
  app.face.touch('head')
  await app.rested()
  expect(await readBackUiSpec({ id: app.userId })).toEqual(LARGE)
  expect(app.view().caption).toBe('好嘞。已生效到你这只豆卷。')
})

test('a failure that comes while the bar is held opens no menu', async () => {
  const app = await openFace()
  const first = await app.ask('来个汉堡')
  first.close()
  await app.rested()
  const second = await app.ask('来个汉堡')
  app.face.onTalkBar('rec')
  second.close()
  await app.wait(3000)
  expect([app.view().phase, app.opened]).toEqual(['hearing', []])
})

test('a failure that waited behind the reply is still told after a pat', async () => {
  const app = await openFace()
  app.tray.granted = false
  const reply = await app.ask(WAKE_ME)
  reply.send(say('好嘞。'), say('等我一下。'), say(CLAIM, { pending: true })).end({ actions: [setAlarm()] })
  await app.until(() => app.speaker.fetched.length === 3)
  app.face.touch('head')
  await app.rested()
  expect(app.view().caption).toMatch(/^好嘞。等我一下。叫醒没定上/)
})

test.each<[string, (app: OpenFace) => unknown]>([
  ['leaving', (app) => app.blur()],
  ['speaking again', (app) => app.face.sendText('停')],
])('after %s nothing older speaks, paints or navigates', async (_what, goOn) => {
  const app = await openFace()
  const reply = await app.ask(`${WAKE_ME}，再来杯奶茶`)
  reply.send(say('好嘞。'), say(CLAIM, { pending: true }))
  reply.end({ actions: [setAlarm(), notice('n2')], cart: [TEA], nav: 'Menu' })
  await app.until(() => cart.getSnapshot().count > 0)
  goOn(app)
  await app.wait(8000)
  expect(app.view()).toMatchObject({ caption: '', cards: [], phase: 'off' })
  expect([app.speaker.sounded, app.opened, app.speaker.players]).toEqual([[], [], 0])
  expect(app.alarms()).toHaveLength(1)
})

test('a wake call is set while the next words wait for their answer, and told after it', async () => {
  const app = await openFace()
  const reply = await app.ask(WAKE_ME)
  const next = await app.ask('谢谢')
  reply.send(say(CLAIM, { pending: true })).end({ actions: [setAlarm()], nav: 'Menu' })
  await app.until(() => app.alarms().length > 0)
  await app.wait(12_000)
  next.send(say('客气啥。')).end()
  await app.rested()
  expect([app.speaker.sounded, app.opened]).toEqual([['客气啥。', CLAIM], []])
})

test('a failure that is only shown stays there, below what came of older words', async () => {
  const app = await openFace()
  const reply = await app.ask(WAKE_ME)
  const next = await app.ask('讲个笑话')
  next.send({ type: 'error', error: '开小差了' }).close()
  reply.send(say(CLAIM, { pending: true })).end({ actions: [setAlarm()] })
  await app.until(() => app.speaker.sounded.length > 0)
  await app.rested()
  expect(app.view()).toMatchObject({ heard: '讲个笑话', caption: `${CLAIM}\n开小差了` })
  expect([app.speaker.sounded, (await getFaceLog()).at(-1)?.text]).toEqual([[CLAIM], CLAIM])
})

test('what came of older words is not told when it no longer holds', async () => {
  const app = await openFace()
  const reply = await app.ask(WAKE_ME)
  const next = await app.ask('都关了')
  reply.send(say(CLAIM, { pending: true })).end({ actions: [setAlarm()] })
  await app.until(() => app.alarms().length > 0)
  next.send(say('闹钟关掉了。', { pending: true })).end({ actions: [exec('cancel_alarm', { kind: 'all' })] })
  await app.rested()
  expect([app.speaker.sounded, app.alarms()]).toEqual([['闹钟关掉了。'], []])
})

test('nor is the old time of a reminder', async () => {
  const app = await openFace()
  const remember = (hour: number) => {
    const at = new Date(2031, 4, 20, hour).toISOString()
    return exec('remember_note', { title: '喝水' }, undefined, { title: '喝水', at })
  }
  const reply = await app.ask('下午三点提醒我喝水')
  const next = await app.ask('不对，四点')
  reply.send(say('记下了。今天 15:00 提醒你。', { pending: true })).end({ actions: [remember(15)] })
  await app.until(() => app.tray.planned.length > 0)
  next.send(say('记下了。今天 16:00 提醒你。', { pending: true }))
  next.end({ actions: [exec('forget_note', { title: '喝水' }), remember(16)] })
  await app.rested()
  expect(app.speaker.sounded).toEqual(['记下了。今天 16:00 提醒你。'])
})

test('a late 都关了 leaves the newer wake call, and says so', async () => {
  const app = await openFace()
  await app.send('晚上十点提醒我睡觉')
  const reply = await app.ask('都关了')
  const next = await app.ask(WAKE_ME)
  next.send(say(CLAIM, { pending: true })).end({ actions: [setAlarm()] })
  await app.rested()
  reply.send(say('闹钟和睡前提醒都关掉了。', { pending: true })).end({ actions: [exec('cancel_alarm', {})] })
  await app.rested()
  expect(app.tray.planned.map(({ content }) => content.data?.kind)).toEqual(['wake'])
  expect(app.speaker.sounded.slice(-2)).toEqual([CLAIM, '睡觉提醒关了。'])
})

test('a hotline stays until newer words are answered, and what came of older ones goes to the log', async () => {
  const app = await openFace()
  const reply = await app.ask(WAKE_ME)
  expect(await app.send('我不想活了')).toContain('12356')
  reply.send(say(CLAIM, { pending: true })).end({ actions: [setAlarm()] })
  await app.until(() => app.alarms().length > 0)
  await app.rested()
  expect(app.view().caption).toContain('12356')
  expect((await getFaceLog()).at(-1)?.text).toBe(CLAIM)
  const next = await app.ask('谢谢你')
  next.send(say('我在呢。')).end()
  await app.rested()
  expect(app.view().caption).toBe('我在呢。')
})

test('a wake call is set also when the screen is left before the answer', async () => {
  const app = await openFace()
  const reply = await app.ask(WAKE_ME)
  app.blur()
  reply.send(say('好嘞。'), say(CLAIM, { pending: true })).end({ actions: [setAlarm()], nav: 'Menu' })
  await app.until(() => app.alarms().length > 0)
  await app.wait(3000)
  expect([app.speaker.sounded, app.opened, app.view().phase]).toEqual([[], [], 'off'])
})

test('who left too soon to hear that no wake call could be set finds it on return', async () => {
  const app = await openFace()
  app.tray.granted = false
  const reply = await app.ask(WAKE_ME)
  reply.send(say('好嘞。'), say(CLAIM, { pending: true })).end({ actions: [setAlarm()] })
  await app.until(() => app.view().caption === '好嘞。')
  app.blur()
  await app.wait(3000)
  app.atTheEnd(app.face.focus())
  expect(app.view().caption).toContain('叫醒没定上')
})

test('of two answers that never came, behind a newer one that did, the user is told once', async () => {
  const app = await openFace()
  const older = [await app.ask('你好'), await app.ask('在吗')]
  const reply = await app.ask('有人吗')
  reply.send(say('在。')).end()
  app.wholeReplies.push(new Error('lost'), new Error('lost'))
  for (const script of older) script.close()
  await app.rested()
  expect(app.speaker.sounded).toEqual(['在。', GIVEN_UP_LINE])
})

test('a dish that is read while its answer is on its way is not denied', async () => {
  const app = await openFace()
  const { world } = app.server
  const reply = await app.ask('来两份手把肉')
  setQty(world, cartOf(world, '', world.members.get(app.userId) ?? null), MEAT.id, MEAT.qty)
  await app.through(cart.hydrate())
  expect(cart.getSnapshot().count).toBe(2)
  reply.send(say('手把肉，给你记下啦！')).end({ cart: [MEAT] })
  await app.rested()
  expect(app.speaker.sounded).toEqual(['手把肉！', '给你记下啦！'])
})

test('an order by talk: the offer to pay follows the reply, and an order empties the basket unasked', async () => {
  const app = await openFace()
  expect(await app.send('来两份手把肉')).toBe('好嘞，手把肉我帮你拿到篮子里了，确认买单吗？')
  expect(app.speaker.sounded[0]).toBe('两份手把肉，放篮子里。')
  expect(await app.send('确认下单')).toMatch(/^取餐号 101/)
  expect([app.view().basketLine, app.cards(), cart.getSnapshot().count]).toEqual(['', ['order.created'], 0])

  const { world } = app.server
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  payOrder(world, ordersOf(world).all[0]!)
  await app.send('早饭老样子，跟上次一样帮我点')
  expect(cart.getSnapshot().lines).toMatchObject([{ id: 'shouba', qty: 2 }])
})

test('an order whose answer breaks off is told all the same', async () => {
  const app = await openFace()
  await app.send('来两份手把肉')
  companionOf(app.server.world).next.cut = true
  expect(await app.send('确认下单')).toMatch(/^取餐号 101[^取]*$/)
  expect([app.cards(), cart.getSnapshot().count]).toEqual([['order.created'], 0])
})

test('an order that stands is told also behind newer words', async () => {
  const app = await openFace()
  const reply = await app.ask('确认下单')
  const next = await app.ask('算了')
  next.send(say('好，有事叫我。')).end()
  await app.rested()
  reply.send(say('取餐号 101。')).end({ order: { id: 'o1', pickup_no: '101' } })
  await app.until(() => app.speaker.sounded.length > 1)
  expect(app.speaker.sounded).toEqual(['好，有事叫我。', '取餐号 101。'])
  expect(app.view()).toMatchObject({ heard: '确认下单', caption: '取餐号 101。' })
})

test('the basket changes only as far as the user asked; an older server must have a clear confirmed', async () => {
  const app = await openFace()
  await app.send('来杯奶茶')
  const answer = async (text: string) => {
    const reply = await app.ask(text)
    reply.end({ cart: [] })
    await app.rested()
    return app.view().caption
  }
  expect(await answer('今天天气真好')).toBe('篮子我没动——你没说要去掉什么。')
  expect(await answer('清空购物车')).toBe('要把篮子清空吗？说「确认清空」我就清。')
  expect(cart.getSnapshot().count).toBe(1)
  expect(await app.send('确认清空')).toBe('好，篮子清空了。')
  expect(cart.getSnapshot().count).toBe(0)
})

test('the phone asks for the consent to body data itself, with one card', async () => {
  const app = await openFace()
  await app.send('这周体重怎么样')
  expect(app.cards()).toEqual(['body.consent'])
  expect(app.asked('/api/chat-stream')[0]?.context).not.toHaveProperty('bodyConsentNeeded')
})

test('it asks for that consent also while a note goes out with the request', async () => {
  const app = await openFace()
  await app.send('只在手机记住：车停在地库，可以让模型知道')
  const reply = await app.ask('这周体重怎么样')
  reply.send(say('我看不见。')).end()
  await app.rested()
  expect(app.asked('/api/chat-stream')[0]?.context).toMatchObject({ phoneNotes: [expect.stringContaining('地库')] })
  expect(app.cards()).toEqual(['body.consent'])
})

test.each([
  ['记一下买牛奶', '好。记下了：买牛奶。'],
  ['记一下买牛奶，别夸我', '好。'],
])('a small win after %s', async (text, caption) => {
  const app = await openFace()
  const reply = await app.ask(text)
  reply.send(say('好。')).end({ actions: [exec('remember_note', { title: '买牛奶' })], react: 'happy', path: 'note' })
  await app.until(() => app.view().phase === 'off')
  expect(app.view()).toMatchObject({ caption, face: caption === '好。' ? 'idle' : 'happy' })
})

test('a new level is told after the reply, and its cards stay', async () => {
  const app = await openFace()
  const identity = `u:${app.userId}` as const
  // One point short of the second level.
  const earned = ['learn_skill', 'adopt_skill', 'open_app', 'use_skill', 'use_skill', 'use_skill'] as const
  await app.through(Promise.all(earned.map((rule) => awardXp(rule, identity))))
  await app.send('你会什么')
  await app.wait(2500)
  expect(app.view().caption).toContain('又长大了一点')
  expect(app.cards()).toEqual(['notice', 'notice', 'notice'])
})

test.each([
  ['alone is shown', [], '厨房忙'],
  [
    'into a promise takes it back',
    [say('好嘞。'), say(CLAIM, { pending: true })],
    '好嘞。这件事没办成，等会儿再跟我说一次。',
  ],
])('an error %s', async (_how, before, caption) => {
  const app = await openFace()
  const reply = await app.ask(WAKE_ME)
  reply.send(...before, { type: 'error', error: '厨房忙' }).close()
  await app.rested()
  expect(app.view().caption).toBe(caption)
})

test('words that the server heard pass the safety gate, and its reply then counts for nothing', async () => {
  const app = await openFace()
  const reply = await app.ask('嗯')
  reply.send({ type: 'asr', text: '我不想活了' }, say('来杯奶茶。')).end({ cart: [TEA] })
  await app.rested()
  expect(app.speaker.sounded).toEqual([expect.stringContaining('12356')])
  expect(cart.getSnapshot().count).toBe(0)
})
