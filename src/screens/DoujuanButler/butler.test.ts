import { expect, test, vi } from 'vitest'
import { setAiConsent, subscribeAiConsent } from '@/api/consent'
import { markServer } from '@/companion/actions/serverCaps'
import { BUTLER_ASK, QUIET_TIP } from '@/companion/butler/routeButler'
import { dndActive } from '@/companion/coach/doNotDisturb'
import { getActivity } from '@/companion/mascot/activity'
import { setQuietSession } from '@/companion/turn/quietSession'
import type { Target } from '@/companion/turn/target'
import { delta, exec, say, watchedPhone } from '@/companion/turn/turn.testing'
import { pause } from '@/lib/pause'
import { http } from '@/platform/http'
import { storage } from '@/platform/storage'
import { cart } from '@/services/ordering/cart'
import { orderWatch } from '@/services/ordering/orderWatch'
import { companionOf } from '../../../server/companion/turns'
import { createButler } from './butler'

const IN_WRITING = '我在屏幕上给你写出来了。'
const TEA = { id: 'naicha', name: '奶茶', qty: 1 }

async function openButler({ older = false } = {}) {
  const phone = await watchedPhone()
  markServer(older ? {} : { path: 'talk' })
  setQuietSession(false)
  const opened: Target[] = []
  const routes = ['Menu', 'Legal', 'DoujuanButler'] as const
  const butler = createButler({ routes, open: (target) => opened.push(target), onCards() {} })
  const blur = butler.focus()
  phone.atTheEnd(blur)
  const box = () => butler.voice.getSnapshot().sayText

  return {
    ...phone,
    butler,
    opened,
    blur,
    box,
    streamed: () => phone.asked('/api/chat-stream').map(({ text }) => text),
    async send(text: string) {
      await phone.through(butler.onText(text))
      return box()
    },
    /** Sends a text, and gives the stream of its reply to write. */
    async ask(text: string) {
      const script = phone.script()
      void butler.onText(text)
      await phone.until(() => script.asked)
      return script
    },
  }
}

test('a crisis is answered before the errand that comes with it', async () => {
  const { send, streamed, alarms } = await openButler()
  expect(await send('我不想活了，明早七点叫我')).toMatch(/\d{3}/)
  expect([alarms(), streamed()]).toEqual([[], []])
})

test('what may be a cry goes to the server whole. Out of its reach the errand beside it is done, too', async () => {
  const { send, streamed, alarms } = await openButler()
  const text = '明早七点叫我，腿一直流血'
  expect(await send(text)).toContain('120')
  vi.spyOn(http, 'fetch').mockRejectedValue(new TypeError('Network request failed'))
  expect(await send('腿一直流血')).toMatch(/120.*网络打了个盹/)
  expect(await send('明早八点叫我，腿一直流血')).toMatch(/120.*8点/)
  expect(streamed()).toEqual([text])

  await setAiConsent(false)
  expect(await send(text)).toMatch(/120.*7点/)
  expect(alarms()).toHaveLength(1)
  expect(await send('腿一直流血')).toMatch(/120.*没开豆卷 AI/)
})

// Sent again, the weight would be written down twice.
test.each([
  ['给我讲个草原上的故事', false],
  ['我今天称了101斤，给我讲个草原上的故事', true],
])('without a network %s is answered: %s', async (text, isAnswered) => {
  const { butler, through } = await openButler()
  vi.spyOn(http, 'fetch').mockRejectedValue(new TypeError('Network request failed'))
  const answered = butler.onText(text)
  await through(answered)
  expect(await answered).toBe(isAnswered)
})

test('on a server that hangs, whoever may be in danger soon reads whom to call, and so once', async () => {
  const app = await openButler()
  const stream = await app.ask('孩子噎住了，脸都紫了')
  await app.wait(3000)
  expect(app.box()).toContain('120')
  app.wholeReplies.push(new Error('lost'))
  stream.close()
  await app.until(() => app.box().includes('网络打了个盹'))
  expect(app.box().match(/120/g)).toHaveLength(1)
})

test('a phone-only note is shown, and neither spoken nor sent', async () => {
  const { send, spoken, requests, tray } = await openButler()
  expect(await send('只在手机上记一下，备用钥匙在花盆下面')).toContain('只记在你手机上')
  expect(await send('备用钥匙在哪？')).toContain('花盆')
  expect(spoken).toEqual([IN_WRITING, IN_WRITING])
  expect(JSON.stringify([requests, tray.planned])).not.toContain('花盆')
})

test('a reminder that is to stay here is set without a word to the server or the speech service', async () => {
  const { send, spoken, requests, tray } = await openButler()
  expect(await send('明天八点提醒我去复查，别上传')).toContain('提醒你去复查')
  expect([tray.planned.length, spoken]).toEqual([1, [IN_WRITING]])
  expect(await send('不对，八点半')).toContain('08:30提醒你去复查')
  expect(tray.planned).toHaveLength(1)
  expect(await send('把去复查删了')).toContain('删掉了')
  expect(JSON.stringify(requests)).not.toContain('复查')
})

test('a secret stays on the phone, and the order beside it is done', async () => {
  const { send, streamed, spoken, requests } = await openButler()
  expect(await send('我把花瓶打碎了，别告诉别人，来一杯奶茶')).toMatch(/^这句只放在你手机上/)
  expect(streamed()).toEqual(['来一杯奶茶'])
  expect(JSON.stringify([requests, spoken])).not.toContain('花瓶')
})

test('with the older server a clear is asked back, and only the very next text confirms it', async () => {
  const { send, streamed } = await openButler({ older: true })
  cart.replace([TEA])
  expect(await send('清空购物车')).toBe('要把篮子清空吗？说「确认清空」我就清。')
  await send('记一下买盐')
  expect(cart.getSnapshot().lines).toHaveLength(1)
  await send('清空购物车')
  expect(await send('确认清空')).toBe('好，篮子清空了。')
  expect([cart.getSnapshot().lines, streamed()]).toEqual([[], []])

  await send('确认清空')
  markServer({ path: 'talk' })
  await send('清空购物车')
  expect(streamed()).toEqual(['确认清空', '清空购物车'])
})

test('whoever wants to be left alone gets back the sound alone', async () => {
  const { send } = await openButler()
  await send('最近别来找我')
  await send('只显示文字就好')
  expect(await send('可以出声了')).toBe('好，我可以出声了。')
  expect([dndActive(), getActivity()]).toEqual([true, 'quiet'])
  await send('我回来了')
})

test('the wake question takes a bare time, and the quiet tip follows the first errand only', async () => {
  const { butler, send, wait, box, spoken, alarms } = await openButler()
  butler.greet('wake')
  await wait(500)
  expect(box()).toBe('几点叫你？')
  const confirmed = await send('六点半')
  await wait(1500)
  expect(alarms()).toMatchObject([{ hour: 6, minute: 30 }])
  expect([box(), spoken.slice(1)]).toEqual([confirmed, [confirmed, QUIET_TIP]])

  await send('记一下买盐')
  await wait(1500)
  expect(spoken.at(-1)).toBe('好，记下了：买盐。')
})

test('without consent no body number leaves the phone', async () => {
  const { send, requests, streamed } = await openButler()
  await send('我今天137斤')
  expect(streamed()).toEqual(['我今天〔体重〕'])
  expect(JSON.stringify(requests.map(({ body }) => body.context))).not.toContain('137')
})

test('the answer to a question about the body leaves without its number, and no placeholder comes back', async () => {
  const { ask, send, box, spoken, wait, until, streamed } = await openButler()
  const weight = await ask('我体重多少合适')
  weight.send(say('先告诉我，'), say('多少斤？')).end()
  await until(() => box().includes('多少斤'))
  const reply = await ask('142.6')
  reply.send(say('〔数〕啊，不用减。')).end()
  await until(() => box().includes('不用减'))
  await wait(1500)
  expect([streamed().at(-1), spoken.at(-1)]).toEqual(['〔体重〕', '…啊，不用减。'])
  expect(box()).toMatch(/^第一次称.*…啊，不用减。$/)
  await send('142号桌')
  expect(streamed().at(-1)).toBe('142号桌')
})

test('an older question that fails neither answers nor uses up 几点叫你？', async () => {
  const { butler, send, until, through, alarms } = await openButler()
  let isAsked = false
  vi.mocked(http.fetch).mockImplementation(async () => {
    isAsked = true
    await pause(3000)
    throw new TypeError('Network request failed')
  })
  const older = butler.onText('八点')
  await until(() => isAsked)
  expect(await send('定个闹钟')).toContain('几点叫你？')
  await through(older)
  expect(alarms()).toEqual([])
  await send('六点半')
  expect(alarms()).toMatchObject([{ hour: 6, minute: 30 }])
})

test('body data is shared between a yes and a no, however the no is worded', async () => {
  const { send, streamed } = await openButler()
  for (const refusal of ['身体数据只留在手机', '身体数据别上传', '我的体重只留在手机']) {
    expect(await send('同意把身体数据发给豆卷')).toMatch(/^好，以后你说体重/)
    await send('我今天137斤')
    expect(await send(refusal)).toBe('好，身体的数只留在你手机里，我不往外发。')
    await send('我今天137斤')
    await send('我今天137斤，能吃甜的吗')
    expect(streamed().splice(-2)).toEqual(['我今天137斤', '我今天〔体重〕，能吃甜的吗'])
  }
})

test('with the AI refused an errand is done and only shown, and a question is told why it got no answer', async () => {
  const { butler, send, wait, spoken, requests, atTheEnd } = await openButler()
  await setAiConsent(false)
  let asked = false
  atTheEnd(subscribeAiConsent(({ asking }) => (asked ||= asking)))
  expect(await send('提醒我明天下午3点给王秀兰还五万块')).toContain('王秀兰')
  expect(await send('我今天137斤')).toContain('豆卷记下了')
  expect([spoken, asked]).toEqual([[], false])
  const refused = await send('王秀兰是谁')
  expect(refused).toMatch(/^没开豆卷 AI/)
  butler.greet('')
  await wait(500)
  expect(spoken).toEqual([refused, BUTLER_ASK])
  expect(JSON.stringify(requests)).not.toContain('王秀兰')
})

const MEAL = '这顿记下了。'
const ALARM = '闹钟定好了。'

test.each([
  ['said', [say('好呀。'), say(ALARM)]],
  ['written in one piece', [delta(`好呀。${ALARM}`)]],
])('a claim that is %s waits for its deed, and without one is taken back', async (_how, events) => {
  const { ask, wait, box, spoken, alarms } = await openButler()
  const done = (await ask('老时间')).send(...events)
  await wait(1000)
  expect(box() + spoken.join()).not.toContain(ALARM)
  done.end({ actions: [exec('set_alarm', { kind: 'wake', time: '07:00' })] })
  await wait(2000)
  expect(alarms()).toMatchObject([{ hour: 7 }])
  expect(box()).toMatch(/^好呀。.*闹钟定好了/)
  expect(spoken.join('')).toBe(box())

  ;(await ask('刚吃完')).send(say(MEAL)).end()
  await wait(1000)
  expect(box()).toContain('没收到要办的单子')
  expect(box() + spoken.join()).not.toContain(MEAL)
})

test('the basket, the dining mode and the order are taken over; only more dishes offer to pay', async () => {
  const { butler, ask, wait, box } = await openButler()
  const reply = async (end: object) => {
    ;(await ask('来杯奶茶')).end(end)
    await wait(100)
    return butler.payShown.getSnapshot()
  }
  const updated = { cart: [TEA], actions: [{ type: 'cart.updated' }] }
  expect(await reply({ ...updated, fulfillment_mode: 'takeout' })).toBe(true)
  expect(cart.getSnapshot()).toMatchObject({ lines: [TEA], dineMode: 'takeout' })
  expect(box()).toBe('我没想好怎么说，再问我一次？')
  expect(await reply(updated)).toBe(false)
  expect(await reply({ actions: [{ type: 'checkout.open' }] })).toBe(true)
  await reply({ cart: [], order: { id: 'o1', pickup_no: '101', status: 'placed' } })
  expect(orderWatch.getSnapshot().active).toMatchObject({ id: 'o1' })
})

test('an older answer stands before the newer one, and asks for no payment over an empty basket', async () => {
  const { butler, ask, wait, box } = await openButler()
  const [order, clear] = [await ask('来杯奶茶'), await ask('不要了，清空篮子')]
  clear.send(say('好，篮子空了。')).end({ cart: [] })
  await wait(100)
  order.send(say('奶茶放篮子里。')).end({ cart: [TEA], actions: [{ type: 'cart.updated' }] })
  await wait(1000)
  expect([box(), butler.payShown.getSnapshot()]).toEqual(['奶茶放篮子里。好，篮子空了。', false])
})

test('the weather of another city is told without moving the user there', async () => {
  const { butler, send } = await openButler()
  await send('我在北京')
  expect(await send('上海明天冷不冷')).toContain('明天')
  expect(butler.weatherText.getSnapshot()).toMatch(/^上海 · 明天：/)
  await send('出门要带伞吗')
  expect(butler.weatherText.getSnapshot()).toMatch(/^北京 · 今天：/)
})

test.each<[unknown, Target[]]>([
  ['Menu', [{ route: 'Menu' }]],
  [{ route: 'DoujuanButler' }, []],
  [{ route: 'Nowhere' }, []],
  [{ route: 'Legal', params: { path: 'https://elsewhere.example' } }, []],
])('a reply that names %j', async (nav, expected) => {
  const { ask, wait, opened } = await openButler()
  ;(await ask('看看菜')).send(say('好。')).end({ nav })
  await wait(1500)
  expect(opened).toEqual([])
  await wait(500)
  expect(opened).toEqual(expected)
})

test('after a press of the talk bar the reply is shown and done, but it neither sounds nor opens a screen', async () => {
  const { butler, ask, wait, box, spoken, opened } = await openButler()
  const script = await ask('来杯奶茶')
  butler.onTalkBar('rec')
  script.send(say('放篮子里。')).end({ cart: [TEA], nav: 'Menu' })
  await wait(2500)
  expect([box(), butler.voice.getSnapshot().mood, spoken, opened]).toEqual(['放篮子里。', 'listening', [], []])
  expect(cart.getSnapshot().lines).toHaveLength(1)

  butler.onTalkBar('asr')
  butler.onTalkBar('idle')
  expect(butler.voice.getSnapshot().mood).toBe('idle')
})

test('an order whose answer breaks off is told all the same', async () => {
  const { send, server } = await openButler()
  companionOf(server.world).pace = 0
  await send('来两份手把肉')
  companionOf(server.world).next.cut = true
  expect(await send('确认下单')).toMatch(/^取餐号 101[^取]*$/)
  expect(orderWatch.getSnapshot().active).toMatchObject({ pickup_no: '101' })
})

test('an errand and an order go on to the server together, which does both', async () => {
  const { send, streamed, wait, butler, server, alarms } = await openButler()
  companionOf(server.world).pace = 0
  const text = '明早七点叫我，来两份手把肉'
  expect(await send(text)).toMatch(/两份手把肉，放篮子里。.*闹钟定好了/)
  await wait(100)
  expect([streamed(), cart.getSnapshot().lines, alarms()]).toMatchObject([[text], [{ qty: 2 }], [{ hour: 7 }]])
  expect(butler.payShown.getSnapshot()).toBe(true)
})

test('the phone answers alone only what is one plain errand', async () => {
  const { send, streamed } = await openButler()
  await send('明早七点叫我，我要赶飞机')
  expect(streamed()).toEqual([])
  const others = [
    '12月27号是我老婆生日，帮我订个包间',
    '来份套餐，六点提醒我去拿',
    '来两份手把肉明早七点叫我',
    '明早七点叫我，假的',
  ]
  for (const text of others) await send(text)
  expect(streamed()).toEqual(others)
})

test('a new sign-in in the middle of an answer leaves no "…" in the box', async () => {
  const { ask, signIn, wait, box } = await openButler()
  const script = await ask('看看菜')
  await signIn()
  script.end()
  await wait(1000)
  expect(box()).toBe(BUTLER_ASK)
})

test.each([
  ['我七十公斤，明早七点叫我起床', /豆卷记下了.*明早7点叫你/],
  ['不用安静了，明早七点叫我', /^耶！.*明早7点叫你/],
  ['你安静点，明早七点叫我', /乖乖待着.*明早7点叫你/],
  ['宝宝睡了你小点声，明早七点叫我', /只用字.*明早7点叫你/],
  ['早上体重63.4，明早七点叫我，不用安静了', /^耶！.*豆卷记下了.*明早7点叫你/],
  ['身体数据别上传，明早七点叫我', /只留在你手机里.*明早7点叫你/],
])('both halves of %s are done', async (text, told) => {
  const { send, streamed, alarms } = await openButler()
  expect(await send(text)).toMatch(told)
  expect([streamed(), alarms()]).toMatchObject([[], [{ hour: 7 }]])
})

test('a wish for a quiet morning leaves the wake call, and names it', async () => {
  const { send, alarms } = await openButler()
  await send('明早七点叫我')
  expect(await send('明早别吵我')).toMatch(/乖乖待着.*闹钟没动，还是每天07:00叫你/)
  expect(alarms()).toMatchObject([{ hour: 7 }])
})

test('a meal and the errand beside it are for the server, which hears both', async () => {
  const { send, streamed } = await openButler()
  await send('刚吃了薯条，三点提醒我开会')
  expect(streamed()).toEqual(['刚吃了薯条，三点提醒我开会'])
})

test('a call is set at once behind a question that hangs, and both answers stand in the box', async () => {
  const { butler, ask, wait, box, alarms } = await openButler()
  const question = await ask('看看菜')
  void butler.onText('明早七点叫我')
  await wait(500)
  expect(alarms()).toHaveLength(1)
  question.send(say('有手把肉。')).end()
  await wait(1000)
  expect(box()).toMatch(/^有手把肉。好，记下了，明早7点叫你/)
})

test('two answers that come by turns stand one behind the other', async () => {
  const { ask, wait, box } = await openButler()
  const [first, second] = [await ask('看看菜'), await ask('讲个笑话')]
  for (const [script, line] of [
    [first, '有肉。'],
    [second, '从前，'],
    [first, '有茶。'],
    [second, '有只羊。'],
  ] as const) {
    script.send(say(line))
    await wait(100)
  }
  expect(box()).toBe('有肉。有茶。从前，有只羊。')
})

test('who speaks again while an answer is being said loses nothing of it', async () => {
  const { ask, wait, box } = await openButler()
  const first = await ask('看看菜')
  first.send(say('有肉。'))
  await wait(100)
  const second = await ask('讲个笑话')
  second.send(say('从前有只羊。'))
  await wait(100)
  first.send(say('有茶。'))
  await wait(100)
  expect(box()).toBe('有肉。有茶。从前有只羊。')
  const third = await ask('几点关门')
  third.send(say('九点。'))
  await wait(100)
  expect(box()).toBe('九点。')
})

test('leaving silences the lines that wait and the late reply, whose deeds are still done', async () => {
  const { ask, wait, until, blur, spoken, opened, alarms } = await openButler()
  const script = (await ask('看看菜')).send(say('第一句。'), say('第二句。'))
  await until(() => spoken.length > 0)
  blur()
  const actions = [exec('set_alarm', { kind: 'wake', time: '07:00' })]
  script.send(say('第三句。')).end({ nav: 'Menu', actions })
  await wait(3000)
  expect([spoken, opened, alarms().length]).toEqual([['第一句。'], [], 1])
})

test.each(['我胸口疼', '腿一直流血，别上传'])('%s: the warning stays while newer words get no answer', async (cry) => {
  const { send, ask, wait, box } = await openButler()
  await send(cry)
  await ask('在吗')
  await wait(15_100)
  expect(box()).toMatch(/120.*网络有点慢/)
})

test('nothing is said of an answer of which only the end got lost', async () => {
  const { ask, wait, box, wholeReplies } = await openButler()
  const cutBehind = async (text: string, ...lines: object[]) => {
    wholeReplies.push(new Error('lost'))
    ;(await ask(text)).send(...lines).close()
    await wait(1000)
    return box()
  }
  const told = '取餐号 101，在店里吃。'
  expect(await cutBehind('确认下单', delta(told), say(told))).toBe(told)
  expect(await cutBehind('确认下单', delta(`${told}你去`), say(told))).toContain('网络打了个盹')
})

test('a silent server and a cut line each have their words, and a failing errand goes on to the server', async () => {
  const { ask, wait, box, asked, wholeReplies } = await openButler()
  await ask('在吗')
  await wait(15_100)
  expect(box()).toBe('网络有点慢，我没听清楚，再说一遍？')

  vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
  wholeReplies.push(new Error('lost'))
  ;(await ask('妈妈的生日是3月5号')).close()
  await wait(100)
  expect(box()).toBe('网络打了个盹，再说一遍？')
  expect(asked('/api/client-log').map(({ type, detail }) => `${type} ${detail}`)).toEqual([
    'butler_brain_fail brain_timeout',
    'butler_local_fail butler_save_failed:full',
    'butler_brain_fail STREAM_CUT',
  ])
})
