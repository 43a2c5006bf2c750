import { expect, test, vi } from 'vitest'
import { setAiConsent } from '@/api/consent'
import { resetClientId } from '@/api/server'
import { dndActive } from '@/companion/coach/doNotDisturb'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { getActivity, quietFor24h, setActivityLevel } from '@/companion/mascot/activity'
import { pause } from '@/lib/pause'
import { http } from '@/platform/http'
import { screenReader } from '@/platform/screenReader'
import { storage } from '@/platform/storage'
import { cart } from '@/services/ordering/cart'
import { companionOf } from '../../../../server/companion/turns'
import { delta, exec, LINE_MS, say } from '../turn.testing'
import { type OpenChat, openChat } from './chat.testing'

const STREAM = '/api/chat-stream'

/** All that has left the phone: every request, and every line given to the speech service. */
const left = (app: OpenChat) => JSON.stringify([app.requests, app.spoken])

async function answered(app: OpenChat, text: string) {
  app.script().send(say('嗯。')).end()
  await app.send(text, true)
  return app.asked(STREAM).at(-1)
}

test('an order said to the stand-in server fills the basket', async () => {
  const app = await openChat()
  await app.send('来一杯奶茶')
  expect(cart.getSnapshot().count).toBe(1)
  expect(app.last()?.actions).toMatchObject([{ type: 'cart.updated' }])
})

test('a cut stream is asked again in one piece, as the same turn; its claim waits for the receipt there too', async () => {
  const app = await openChat()
  app.script().send(delta('好的。闹钟定好了。')).close()
  app.wholeReplies.push({ reply: '好的。闹钟定好了。', actions: [exec('set_alarm', { time: '07:00' })], nav: 'Menu' })
  await app.send('明早七点叫我', true)
  expect(app.lines()).toEqual(['>明早七点叫我', '好的。', '好的。闹钟定好了。'])
  expect(app.spoken).toEqual(['好的。闹钟定好了。'])
  expect(app.alarms()).toHaveLength(1)
  expect(app.opened).toEqual([{ route: 'Menu' }])
  expect(app.asked('/api/chat')).toMatchObject([{ client_msg_id: app.asked(STREAM)[0]?.client_msg_id }])
})

test.each([
  [{ reply: '好的。闹钟定好了。' }, '好的。闹钟那件手机这边没收到要办的单子，等会儿再跟我说一次。'],
  [{ reply: '好。', actions: [exec('set_alarm', { time: '09:00' })] }, expect.stringContaining('对不上，我没定')],
  [new Error('Failed to fetch'), '联系不上厨房(网络连不上)，稍后再试'],
  [{}, '联系不上厨房(网络连不上)，稍后再试'],
])('after an error event alone, the whole reply %j', async (whole, shown) => {
  const app = await openChat()
  app.script().send({ type: 'error', error: '走神了' }).close()
  app.wholeReplies.push(whole)
  await app.send('明早七点叫我')
  expect(app.lines()).toEqual(['>明早七点叫我', shown])
  expect(app.chat.state.getSnapshot()).toMatchObject({ busy: false, indicator: 'off' })
})

test.each([
  ['确认下单', '取餐号 101，在店里吃。你去付一下。', []],
  ['讲个笑话', '从前有只羊。', []],
  ['讲个笑话', '从前有只', ['联系不上厨房(网络连不上)，稍后再试']],
  ['讲个笑话', '好的。', ['联系不上厨房(网络连不上)，稍后再试']],
  // The basket came with the end, and who says it again gets the dish once.
  ['来杯奶茶', '奶茶放篮子里。', ['联系不上厨房(网络连不上)，稍后再试']],
  // As an answer to 记什么？
  ['买牛奶', '「买牛奶」，我往本子上写。', ['联系不上厨房(网络连不上)，稍后再试']],
  ['两分钟后提醒我关火', '关火，我往本子上写。', ['联系不上厨房(网络连不上)，稍后再试']],
])('%s, cut off behind “%s”, is followed by %j', async (text, told, more) => {
  const app = await openChat()
  app.script().send(delta(told)).close()
  app.wholeReplies.push(new TypeError('Failed to fetch'))
  await app.send(text)
  expect(app.lines().slice(1)).toEqual([told, ...more])
})

test('what the phone has noted without the server is known to the next words', async () => {
  const app = await openChat()
  app.server.meddle(({ body }) => {
    if (body.text === '四点提醒我开会') throw new TypeError('Network request failed')
  })
  await app.send('四点提醒我开会')
  expect(app.tray.planned).toHaveLength(1)
  await app.send('开会不用提醒了')
  expect(app.tray.planned).toEqual([])
})

test('算了 right behind a reminder leaves none, and is told without a failure', async () => {
  const app = await openChat()
  const { world } = app.server
  companionOf(world).pace = 100
  const reminder = app.chat.sendChatText('四点提醒我开会')
  await app.wait(500)
  companionOf(world).pace = 0
  await app.send('算了')
  await app.through(reminder)
  expect([app.tray.planned, app.lines()]).toEqual([[], ['>四点提醒我开会', '>算了', '好。', '删掉了。']])
})

test('a crisis is answered on the phone', async () => {
  const app = await openChat()
  await app.send('我不想活了', true)
  expect(app.lines()).toEqual(['>我不想活了', expect.stringContaining('12356')])
  expect(app.spoken).toHaveLength(1)
  expect(left(app)).not.toContain('不想活')
})

test.each<[string, (app: OpenChat) => unknown]>([
  ['another text', ({ chat }) => chat.sendChatText('今天练什么')],
  ['a touch', ({ chat }) => chat.interrupt()],
  ['leaving the screen', (app) => app.blur()],
])('a crisis told while the answering half is on its way is answered, also after %s', async (_what, follow) => {
  const app = await openChat({ onFetch: () => pause(500) })
  await app.through(Promise.all([app.chat.sendChatText('我不想活了', { voice: true }), follow(app)]))
  expect(app.lines()).toContainEqual(expect.stringContaining('我很担心你'))
  // The gate remembers the danger, and keeps the coach's talk from the server.
  expect([app.spoken, app.asked(STREAM)]).toEqual([[], []])
  expect(app.chat.state.getSnapshot()).toMatchObject({ busy: false, indicator: 'off' })
})

test.each([
  ['我不想活了', '12356'],
  ['我胸口疼', '120'],
  ['孩子噎住了', '120'],
])('%s is answered also when the answering half never comes', async (text, number) => {
  const app = await openChat({ onFetch: () => Promise.reject(new Error('offline')) })
  await app.send(text)
  expect(app.lines()).toEqual([`>${text}`, expect.stringContaining(number)])
})

test('on a server that hangs, whoever may be in danger soon hears whom to call, and the answer may follow', async () => {
  const app = await openChat()
  const [stream] = [app.script(), app.script()]
  const cry = app.chat.sendChatText('孩子噎住了，脸都紫了')
  const fear = app.chat.sendChatText('怕孩子噎住')
  await app.wait(4000)
  expect(app.lines()).toEqual(['>孩子噎住了，脸都紫了', expect.stringContaining('120'), '>怕孩子噎住'])
  stream?.send(delta('拍他的背。')).end()
  await app.through(cry)
  expect(app.lines()[2]).toBe('拍他的背。')
  await app.through(fear)
})

test.each([
  ['奶 茶', '没开豆卷 AI，我先在菜单里帮你找到了', (count: number) => count < 4],
  ['讲个笑话', '没开豆卷 AI，我看不懂你说的。菜都在这', (count: number) => count > 10],
  ['腿一直流血', '120', (count?: number) => !count],
])('with the AI refused, %s is answered from the menu and stays on the phone', async (text, opening, fits) => {
  const app = await openChat()
  await setAiConsent(false)
  await app.send(text, true)
  expect(app.last()?.text).toContain(opening)
  expect(app.last()?.menu?.length).toSatisfy(fits)
  expect(left(app)).not.toContain(text.slice(-1))
})

test('with the AI refused an alarm is set all the same, and what the phone does not understand is named', async () => {
  const app = await openChat()
  await setAiConsent(false)
  await app.send('明早七点叫我起床，顺便讲个笑话', true)
  expect(app.last()?.text).toMatch(/明早7点叫你。「.*讲个笑话」这件我这会儿办不了/)
  expect([app.alarms().length, left(app).includes('七点')]).toEqual([1, false])
  await app.send('我今天72公斤，刚吃了碗面，明早八点叫我起床')
  expect(app.lines().at(-2)).toMatch(/^第一次称.*一碗面，大概 450 大卡/)
  expect(app.last()?.text).toMatch(/明早8点叫你/)
})

test.each([
  ['明早七点叫我起床', /明早7点叫你。$/, 1],
  ['我今天72公斤', /豆卷记下了/, 0],
  ['来一杯奶茶', /^联系不上厨房/, 0],
  ['明天下雨不用叫我', /^闹钟没动/, 0],
  ['我头晕，明早七点叫我', /^有人.*120.*明早7点叫你。$/, 1],
  ['手摔断了，明早七点叫我', /^有人.*120.*明早7点叫你。$/, 1],
  ['胳膊摔断了似的疼明早七点叫我', /^有人.*120.*明早7点叫你。$/, 1],
  ['撑不住了，明天别叫我', /120.*闹钟没动/, 0],
  ['我胸口疼，明早七点叫我', /120.*送你去医院/, 0],
])('without a network, the answer to %s', async (text, answer, alarms) => {
  const app = await openChat()
  vi.spyOn(http, 'fetch').mockRejectedValue(new TypeError('Network request failed'))
  await app.send(text)
  expect([app.last()?.text, app.alarms().length]).toEqual([expect.stringMatching(answer), alarms])
})

test('body numbers leave only between a yes and a no to the consent card, in the stream and in its repeat', async () => {
  const app = await openChat()
  app.script().close()
  app.wholeReplies.push({ reply: '嗯。' })
  await app.send('我体重72公斤', true)
  expect(app.asked('/api/chat')).toMatchObject([{ text: '我体重〔体重〕' }])
  expect(left(app)).not.toContain('72公斤')

  expect(await answered(app, '同意把身体数据发给豆卷')).toMatchObject({ context: { bodyShared: true } })
  expect(await answered(app, '我体重72公斤')).toMatchObject({ text: '我体重72公斤' })
  expect(await answered(app, '身体数据只留在手机')).toMatchObject({ text: '身体数据只留在手机' })
  expect(await answered(app, '我体重72公斤，胖吗')).toMatchObject({ text: '我体重〔体重〕，胖吗' })
})

test('who keeps the body data on the phone has a weight recorded and told there', async () => {
  const app = await openChat()
  await app.send('身体数据只留在手机')
  await app.send('我今天72公斤')
  expect(app.last()).toMatchObject({ text: expect.stringContaining('记下了'), actions: [{ type: 'body.weight' }] })
  await app.send('我体重多少')
  expect(app.last()?.actions).toMatchObject([{ type: 'body.weight' }])
  expect(left(app)).not.toMatch(/今天|多少/)
  for (const text of ['今天吃的太咸了', '我体重130斤，来一份500大卡以内的', '我吃了手把肉浑身痒']) {
    expect((await answered(app, text))?.text).toContain(text.slice(-3))
  }
})

test.each<[string, number, string[]]>([
  ['我今天体重72.5公斤 → 只留手机里', 72.5, ['我今天体重〔体重〕', '身体数据只留在手机']],
  ['我称好体重了 → 只留手机里 → 142.6', 71.3, ['身体数据只留在手机']],
  ['我称好体重了 → 等一下 → 一百四十二，对花生过敏', 71, ['等一下', '〔数〕，对花生过敏']],
  ['只留手机里 → 早上称了一下，72.4公斤', 72.4, ['身体数据只留在手机']],
  ['只留手机里 → 我今天130斤来杯奶茶', 65, ['身体数据只留在手机', '我今天〔体重〕来杯奶茶']],
  ['早上体重63.4，明早七点叫我', 63.4, ['早上体重〔体重〕，明早七点叫我']],
  ['别上传我的体重，我今天61公斤，来杯奶茶', 61, ['我今天〔体重〕，来杯奶茶']],
  ['我才101斤 别跟别人说', 50.5, []],
  ['体重一百三十八 明早七点叫我', 69, ['体重〔体重〕，明早七点叫我']],
  ['我今天72公斤 → 不愿意 → 我今天72公斤', 72, ['我今天〔体重〕', '身体数据只留在手机']],
])('%s: the weight is kept here, and the rest answered', async (talk, kg, sent) => {
  const app = await openChat()
  for (const text of talk.split(' → ')) await app.send(text)
  expect((await loadSlim({ id: app.userId })).weights).toMatchObject([{ v: kg }])
  expect(app.asked(STREAM).map(({ text }) => text)).toEqual(sent)
})

test.each([
  ['安静点，孩子睡了，帮我写篇日记', '孩子睡了，帮我写篇日记', 'quiet'],
  ['别烦我，明早六点叫我', '明早六点叫我', 'quiet'],
  ['我回来了，来份薯条', '来份薯条', 'gentle'],
])('%s: the phone sees to the quiet, and the server to the rest', async (text, sent, level) => {
  setActivityLevel('gentle')
  if (level === 'gentle') quietFor24h()
  const app = await openChat()
  expect([await answered(app, text), getActivity()]).toMatchObject([{ text: sent }, level])
})

test('who may hear nothing reads the answers, until 豆卷 may speak again', async () => {
  const app = await openChat()
  await app.send('电影开场了 别出声 八点提醒我续费', true)
  expect([app.spoken, app.last()?.text]).toEqual([[], expect.stringContaining('续费')])
  // The silence ends with the app.
  expect(await storage.get('lanhe_silent')).not.toBe('1')
  await app.send('散场了，说话吧', true)
  expect(app.spoken).toEqual(['好，我可以出声了。'])
})

test('可以出声了 brings back the sound alone, and 取消免打扰 the rest', async () => {
  const app = await openChat()
  await app.send('最近别来找我')
  await app.send('只显示文字就好')
  await app.send('可以出声了')
  expect([app.chat.state.getSnapshot().silent, dndActive()]).toEqual([false, true])
  await app.send('取消免打扰')
  expect(dndActive()).toBe(false)
})

test('the answer to a question about the body leaves without its number', async () => {
  const app = await openChat()
  // What came of the errand stands behind the question.
  const actions = [exec('set_alarm', { time: '07:00' })]
  app.script().send(delta('闹钟定好了。现在多少斤？')).end({ actions })
  await app.send('明早七点叫我，我体重多少合适')
  expect(await answered(app, '142.6')).toMatchObject({ text: '〔体重〕' })
  expect(await answered(app, '142号桌')).toMatchObject({ text: '142号桌' })
  app.script().send(say('多少斤？')).end()
  await app.send('我体重多少合适')
  app.script().send(say('好。要几串羊肉串？')).end()
  await app.send('142')
  expect(await answered(app, '50')).toMatchObject({ text: '50' })
})

test('a wake call that nobody else may know of is set on the phone', async () => {
  const app = await openChat()
  await app.send('明天早上七点叫我起床，别上传')
  expect([app.alarms().length, app.asked(STREAM)]).toEqual([1, []])
})

test('a consent that was handed over is asked for instead', async () => {
  const app = await openChat()
  await app.through(app.chat.sendChatText('同意把身体数据发给豆卷', { handedOver: true }))
  expect(app.last()?.actions).toMatchObject([{ type: 'body.consent' }])
  expect(await answered(app, '我体重72公斤')).toMatchObject({ text: '我体重〔体重〕' })
})

test('a consent that could not be stored is not sent on', async () => {
  const app = await openChat()
  vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
  await app.send('同意把身体数据发给豆卷')
  expect(app.lines().at(-1)).toBe('这条没存上，等会儿再说一次。')
  expect(app.asked(STREAM)).toEqual([])
})

test('what is to stay on the phone is shown, and is in no request and no speech address', async () => {
  const app = await openChat()
  await app.send('只在手机记住：备用钥匙在蓝色花盆下面', true)
  await app.send('备用钥匙在哪？', true)
  expect(app.lines().at(-1)).toContain('蓝色花盆')
  await app.send('别发给模型：我的卡密码是芝麻开门', true)
  expect(app.last()?.actions).toMatchObject([{ type: 'notice' }])
  await app.send('把「月光宝盒」只留在手机', true)
  await answered(app, '今天吃什么')

  expect(app.spoken).toEqual(['我在屏幕上给你写出来了。', '我在屏幕上给你写出来了。', '嗯。'])
  expect(app.asked(STREAM)).toHaveLength(1)
  expect(left(app)).not.toMatch(/花盆|芝麻开门|月光宝盒/)
})

test('nothing of a secret leaves the phone, then or later, and what is ordered beside it is done', async () => {
  const app = await openChat()
  await app.send('我把花瓶打碎了，别告诉别人，来一杯奶茶', true)
  await app.send('别让别人知道，我赔了两百，明早八点提醒我去买花瓶', true)
  expect(app.lines().at(-1)).toContain('提醒你去买花瓶')
  await answered(app, '今天吃什么')
  expect(cart.getSnapshot().count).toBe(1)
  expect(app.asked(STREAM).map(({ text }) => text)).toEqual(['来一杯奶茶', '今天吃什么'])
  expect(left(app)).not.toMatch(/花瓶|两百/)
})

test.each(['换掉第三条', '确认清空', '我想语音通话', '说话突然说不清楚了，左手没力气'])(
  '%s goes to the server when nothing on the phone waits for it',
  async (text) => {
    expect(await answered(await openChat(), text)).toMatchObject({ text })
  },
)

test('each request names the client id of its moment', async () => {
  const app = await openChat()
  await answered(app, '你好')
  const sessionId = await resetClientId()
  expect(await answered(app, '你好')).toMatchObject({ sessionId })
})

test('a screen reader reads what 豆卷 does not say', async () => {
  const read = vi.spyOn(screenReader, 'read')
  const app = await openChat()
  const readOf = async (text: string, reply: string, aloud: boolean) => {
    read.mockClear()
    app.script().send(say(reply)).end()
    await app.send(text, aloud)
    return read.mock.calls.flat()
  }
  expect(await readOf('有什么', '有手把肉。', true)).toEqual([])
  expect(await readOf('有什么', '有手把肉。', false)).toEqual(['有手把肉。'])
  app.chat.toggleSilent()
  expect(await readOf('有什么', '有手把肉。', true)).toEqual(['有手把肉。'])
  app.chat.toggleSilent()

  read.mockClear()
  const reply = app.script()
  const turn = app.chat.sendChatText('有什么', { voice: true })
  await app.until(() => reply.asked)
  app.chat.setDraft('还')
  reply.send(say('有手把肉。')).end()
  await app.through(turn)
  expect(read.mock.calls.flat()).toEqual(['有手把肉。'])

  read.mockClear()
  await app.send('门锁密码是4321，只留手机', true)
  expect(read.mock.calls.flat()).toEqual(['好，只记在你手机上了，不往外存。'])

  read.mockClear()
  app.script().close()
  app.wholeReplies.push(new Error('Failed to fetch'))
  await app.send('有什么', true)
  expect(read.mock.calls.flat()).toEqual(['联系不上厨房(网络连不上)，稍后再试'])
})

test('silenced yesterday, it is silent today, however quickly the user begins', async () => {
  await storage.set('lanhe_silent', '1')
  const app = await openChat()
  await answered(app, '你好')
  expect(app.spoken).toEqual([])
  app.chat.toggleSilent()
  await answered(app, '你好')
  expect(app.spoken).toEqual(['嗯。'])
  expect(await storage.get('lanhe_silent')).toBe('0')
})

test('a send shows at once and waits for the answering half; a failed fetch is tried again by the next', async () => {
  const onFetch = vi.fn(() => pause(500)).mockImplementationOnce(() => pause(500).then(() => Promise.reject()))
  const app = await openChat({ onFetch })
  const first = app.chat.sendChatText('在吗')
  expect(app.lines()).toEqual(['>在吗'])
  expect(app.chat.state.getSnapshot().indicator).toBe('thinking')
  await app.through(first)
  await answered(app, '你好')
  await answered(app, '再见')
  expect(app.lines()).toEqual(['>在吗', '联系不上厨房(网络连不上)，稍后再试', '>你好', '嗯。', '>再见', '嗯。'])
  expect(onFetch).toHaveBeenCalledTimes(2)
})

test('the indicator follows the talk bar, whatever becomes of the turn before it', async () => {
  const app = await openChat()
  const indicator = () => app.chat.state.getSnapshot().indicator
  const stream = app.script()
  const turn = app.chat.sendChatText('你好', { voice: true })
  await app.until(() => stream.asked)
  app.chat.onTalkBar('rec')
  stream.send(say('你好呀。')).end()
  await app.through(turn)
  await app.wait(LINE_MS)
  expect([indicator(), app.spoken]).toEqual(['hearing', []])
  app.chat.onTalkBar('asr')
  expect(indicator()).toBe('thinking')
  // The recording held no words.
  app.chat.onTalkBar('idle')
  expect(indicator()).toBe('off')
})
