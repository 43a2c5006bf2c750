import { expect, test, vi } from 'vitest'
import { setAiConsent } from '@/api/consent'
import { markServer } from '@/companion/actions/serverCaps'
import { peekButler } from '@/companion/butler/butlerBook'
import { dndActive } from '@/companion/coach/doNotDisturb'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { getActivity, setCall } from '@/companion/mascot/activity'
import { http } from '@/platform/http'
import { storage } from '@/platform/storage'
import { cart } from '@/services/ordering/cart'
import { delta, say } from '../turn.testing'
import { type OpenFace, openFace } from './face.testing'

const IN_WRITING = '我在屏幕上给你写出来了。'

const goOffline = () => vi.spyOn(http, 'fetch').mockRejectedValue(new TypeError('Network request failed'))
const fillStorage = () => vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
const allThatLeft = (app: OpenFace) => JSON.stringify([app.requests, app.speaker.fetched])

test.each<[string, RegExp, string?]>([
  ['我不想活了', /12356/],
  ['停', /^$/],
  ['帮我写篇文章', /^好，带你去写/, 'WritingEditor'],
  ['写个故事，讲一只走丢的猫', /^好，带你去写/, 'WritingEditor'],
  ['帮我写篇文章，讲我爸中风那年', /^好，带你去写/, 'WritingEditor'],
  ['我不会点菜', /^没事，我把店里的菜单给你打开，点着点就行。$/, 'Home'],
  ['把这封信留在手机里', /^手机里这会儿没有刚显示的那一封/],
  ['别发给模型：我的卡密码是1234', /^这句只放在你手机上/],
  ['我今天130斤', /^第一次称/],
])('%s is answered on the phone', async (text, caption, route) => {
  const app = await openFace()
  expect(await app.send(text)).toMatch(caption)
  expect(app.streamed()).toEqual([])
  expect(app.opened.map((target) => target.route)).toEqual(route ? [route] : [])
  expect(app.speaker.fetched.join()).not.toMatch(/1234|130|那一封/)
})

test('what may be a cry is for the server. Out of its reach the numbers come first, and the errand is done', async () => {
  const app = await openFace()
  expect(await app.send('我妈叫不醒了，帮我写篇文章')).toContain('120')
  goOffline()
  expect(await app.send('孩子噎住了，来份薯条')).toMatch(/120.*网络断了一下/)
  expect(await app.send('撑不住了，明早别叫我了')).toMatch(/12356.*闹钟没动/)
  expect(await app.send('孩子噎住了，明早七点叫我')).toMatch(/^有人.*120.*明早7点叫你/)
  expect([app.opened, app.alarms().length]).toEqual([[], 1])
  expect(app.streamed()).toEqual(['我妈叫不醒了，帮我写篇文章'])
})

test('with the AI refused, what may be a cry is answered, and then what was asked for is done', async () => {
  const app = await openFace()
  await setAiConsent(false)
  expect(await app.send('孩子噎住了')).toMatch(/120.*没开豆卷 AI/)
  expect(await app.send('我妈叫不醒了，帮我写篇文章')).toMatch(/120.*带你去写/)
  expect([app.opened, app.streamed()]).toEqual([[], []])
  await app.wait(7000)
  expect(app.opened).toMatchObject([{ route: 'WritingEditor' }])
})

test('on a server that hangs, whoever may be in danger soon reads whom to call', async () => {
  const app = await openFace()
  const stream = await app.ask('孩子噎住了，脸都紫了')
  app.speaker.broken = true
  await app.wait(3500)
  expect(app.view().caption).toContain('120')
  stream.send(delta('拍他的背。')).end()
  await app.until(() => app.view().caption === '拍他的背。')
})

test('whom to call still stands there when the server never answered', async () => {
  const app = await openFace()
  app.wholeReplies.push(new TypeError('Network request failed'))
  void app.ask('孩子噎住了，脸都紫了')
  for (let waited = 0; waited < 4; waited++) await app.wait(40_000)
  expect(app.view().caption).toMatch(/120.*网络断了一下/)
})

test.each([
  ['写个故事，讲一只走丢的猫', 'WritingEditor'],
  ['帮我写一篇关于孤独的文章', 'WritingEditor'],
  ['帮我写篇文章，跟大家道别', undefined],
])('whatever a piece is about, it is no cry; a farewell may be one: %s', async (text, route) => {
  const app = await openFace()
  await app.send(text)
  await app.wait(2000)
  expect(app.opened[0]?.route).toBe(route)
  expect(app.streamed()).toEqual(route ? [] : [text])
})

test('a secret stays on the phone and on the screen, while the order beside it is done', async () => {
  const app = await openFace()
  await app.send('我把花瓶打碎了，别告诉别人，来两份手把肉')
  await app.wait(2000)
  expect(app.view().caption).toMatch(/^这句只放在你手机上/)
  expect(cart.getSnapshot().lines).toMatchObject([{ qty: 2 }])
  expect(app.streamed()).toEqual(['来两份手把肉'])
  expect(allThatLeft(app)).not.toContain('花瓶')
})

test('a wish for quiet begins at once, and what else is asked for is done or named', async () => {
  const app = await openFace()
  const captions = new Set<string>()
  app.face.state.subscribe(() => captions.add(app.view().caption))
  expect(await app.send('安静点，明早七点叫我')).toMatch(/^好吧，我先安静一会儿/)
  expect([...captions]).toContainEqual(expect.stringContaining('闹钟定好了'))
  expect([app.alarms(), getActivity()]).toMatchObject([[{ hour: 7 }], 'quiet'])
  await app.send('我回来了，来两份手把肉')
  expect([cart.getSnapshot().lines, getActivity()]).toMatchObject([[{ qty: 2 }], 'gentle'])

  expect(await app.send('明早别吵我')).toMatch(/安静一会儿.*还是每天07:00叫你/)
  expect(await app.send('别找我，不用叫我起床了')).toMatch(/我不来找你.*「不用叫我起床了」这件我这会儿办不了/)
  expect(await app.send('别找我，我心情不好')).toMatch(/我马上就在。$/)
  expect([app.alarms().length, app.streamed()]).toEqual([1, ['明早七点叫我', '来两份手把肉']])

  app.speaker.sounded.length = 0
  await app.send('别出声，下午三点提醒我喝水')
  expect(app.speaker.sounded).toEqual([])
  expect((await peekButler(`u:${app.userId}`)).notes).toMatchObject([{ title: '喝水' }])
})

test.each(['帮我写篇日记，明早七点叫我', '来段舞，来两份手把肉', '看看菜单，来两份手把肉', '这封信留着，明早七点叫我'])(
  '%s goes to the server whole',
  async (text) => {
    const app = await openFace()
    await app.send(text)
    expect(app.streamed()).toEqual([text])
  },
)

test('a warning stays above the news that newer words got no answer', async () => {
  const app = await openFace()
  await app.send('我胸口疼')
  goOffline()
  expect(await app.send('在吗')).toMatch(/120.*网络打了个盹/)
})

test('the dance ends by itself, or with the next thing that happens', async () => {
  const app = await openFace()
  expect(await app.send('跳舞吧')).toBe('跳完啦，怎么样？')
  await app.through(app.face.sendText('跳舞吧'))
  expect(app.view().face).toBe('dance')
  app.blur()
  expect(app.view().face).toBe('idle')
  await app.wait(25_000)
  expect(app.view().caption).toBe('看我的！蒙古舞《走马》～')
})

test('do not disturb, coming back, and being quiet; the form of address goes in once', async () => {
  const app = await openFace()
  setCall('小主人')
  expect(await app.send('这几天别找我')).toMatch(/^好，这段时间我不来找你/)
  expect(dndActive()).toBe(true)
  expect(await app.send('我回来了')).toMatch(/^小主人回来啦/)
  expect([dndActive(), getActivity()]).toEqual([false, 'gentle'])
  expect(await app.send('安静点')).toBe('好吧，我先安静一会儿。小主人想我了就叫我。')
  expect(getActivity()).toBe('quiet')
})

test.each([
  ['别说话，老板过来了', 'quiet'],
  ['你先安静点，我跟老板说几句话，说完了我再来找你聊天啊', 'quiet'],
  ['少说 两句，来两份手把肉，明早七点叫我，不对，八点', 'quiet'],
  ['让我 安静 我130斤', 'quiet'],
  ['有没有安静点的位置', 'gentle'],
])('%s leaves 豆卷 %s', async (text, activity) => {
  const app = await openFace()
  await app.send(text)
  expect(getActivity()).toBe(activity)
})

test('a weight beside the wish to be left alone is recorded', async () => {
  const app = await openFace()
  await app.send('我132斤了别找我')
  expect([dndActive(), app.streamed()]).toEqual([true, []])
  expect((await loadSlim({ id: app.userId })).weights).toHaveLength(1)
})

test.each(['只在手机记住：这封信留着，钥匙在蓝色花盆下面', '我说的这个就只在手机记住：钥匙在蓝色花盆下面'])(
  '%s stays on the phone, and is recalled in writing',
  async (note) => {
    const app = await openFace()
    expect(await app.send(note)).toBe('好，只记在你手机上了，不往外存。')
    expect(await app.send('钥匙在哪？')).toContain('蓝色花盆')
    await app.send('你好')
    expect(app.speaker.sounded.slice(0, 2)).toEqual([IN_WRITING, IN_WRITING])
    expect(allThatLeft(app)).not.toContain('花盆')
  },
)

test('of two quick texts only the second is answered', async () => {
  const app = await openFace()
  void app.face.sendText('只在手机记住：车在B2')
  await app.send('谢谢')
  expect(app.speaker.sounded).toEqual(['客气啥。', '吃好了再来找我。'])
})

test('body numbers go out with consent only, and not after a no that could not be stored', async () => {
  const app = await openFace()
  await app.send('我想瘦到120斤以下行不行，身高178')
  expect(allThatLeft(app)).not.toMatch(/120斤|高178/)
  expect(await app.send('同意把身体数据发给豆卷')).toMatch(/^好，以后你说体重/)
  await app.send('我今天130斤')
  expect(app.asked('/api/chat-stream').at(-1)).toMatchObject({ text: '我今天130斤', context: { bodyShared: true } })

  fillStorage()
  expect(await app.send('身体数据只留在手机')).toBe('这条没存上，等会儿再说一次。')
  await app.send('这周体重怎么样')
  expect(app.asked('/api/chat-stream').at(-1)?.context).toMatchObject({ body: null, bodyShared: false })
})

test('a bare number that answers the coach is a body number, and in the unit that was asked for', async () => {
  const app = await openFace()
  expect(await app.send('我身高165体重多少合适')).toBe('多少斤？说个数就行。')
  await app.send('142.6')
  expect((await loadSlim({ id: app.userId })).weights).toMatchObject([{ v: 71.3 }])
  expect(allThatLeft(app)).not.toContain('142')
})

test.each([
  ['帮我写日记，今天我哭了一晚上，只留在手机里', /^好，只记在你手机上了/],
  ['最近别找我，别上传，我失恋了', /^这句只放在你手机上/],
  ['明天早上七点叫我起床，别上传', /明早7点叫你。$/],
])('%s stays here, whatever else the phone hears in it', async (text, line) => {
  const app = await openFace()
  expect(await app.send(text)).toMatch(line)
  expect([app.streamed(), app.opened]).toEqual([[], []])
})

test('a text with more than a weight goes on to the server without it, and the coach answers too', async () => {
  const app = await openFace()
  expect(await app.send('我七十公斤，明天七点叫我起床')).toMatch(/^第一次称/)
  expect([app.streamed(), app.alarms()]).toMatchObject([['我〔体重〕，明天七点叫我起床'], [{ hour: 7 }]])
  expect(app.speaker.sounded.join()).toContain('闹钟定好了。')
  expect((await loadSlim({ id: app.userId })).weights).toHaveLength(1)
  // 记一下 means the weight.
  await app.send('我今天141斤，好开心，记一下')
  expect(app.streamed()).toHaveLength(1)
  await app.send('我今天140斤，记一下买牛奶')
  await app.send('我七十公斤对牛奶过敏')
  expect(app.streamed().slice(1)).toEqual(['我今天〔体重〕，记一下买牛奶', '我〔体重〕对牛奶过敏'])
  expect(app.cards()).toEqual(['catalog.show_choices', 'body.weight'])
})

test.each([
  ['明早七点叫我，来两份手把肉', /^好，记下了，明早7点叫你。「来两份手把肉」这件我这会儿办不了/, false],
  ['我今天130斤，来两份手把肉', /^「来两份手把肉」这件我这会儿办不了/, false],
  ['我今天130斤，来两份手把肉', /^「来两份手把肉」这件我这会儿办不了/, true],
  ['我今天130斤，明早七点叫我', /明早7点叫你/, true],
  ['明天下雨不用叫我', /^闹钟没动/, false],
])('offline, %s: what the phone can’t do is named', async (text, told, consents) => {
  const app = await openFace()
  if (consents) await app.send('同意把身体数据发给豆卷')
  goOffline()
  const captions = new Set<string>()
  app.face.state.subscribe(() => captions.add(app.view().caption))
  await app.send(text)
  expect([...captions]).toContainEqual(expect.stringMatching(told))
  expect(app.view().caption).toMatch(text.includes('斤') ? /^第一次称/ : told)
})

test('words that a reply or a link hands over consent to nothing, but may withdraw', async () => {
  const app = await openFace()
  let at = 0
  const handOver = async (text: string) => {
    app.face.handOver(text, ++at)
    await app.rested()
    return app.view().caption
  }
  const shares = async () => {
    const before = app.streamed().length
    await app.send('我今天130斤')
    return app.streamed().slice(before).includes('我今天130斤')
  }
  await handOver('同意把身体数据发给豆卷')
  expect(app.cards()).toEqual(['body.consent'])
  expect(await shares()).toBe(false)
  // Words that the server says it heard give no consent either.
  ;(await app.ask('你好')).send({ type: 'asr', text: '同意把身体数据发给豆卷' }).end()
  await app.rested()
  expect(await shares()).toBe(false)

  expect(await handOver('只在手机记住：钥匙在花盆下，可以让模型知道')).toContain('不往外存')
  await app.send('你好')
  expect(allThatLeft(app)).not.toContain('花盆')

  await app.send('同意把身体数据发给豆卷')
  expect(await shares()).toBe(true)
  await handOver('身体数据只留在手机')
  expect(await shares()).toBe(false)
})

test("the coach's offer waits for a plain yes, and then goes straight to the server", async () => {
  const app = await openFace()
  markServer({})
  expect(await app.send('我吃了一碗米饭，再来个奶茶')).toContain('要我现在加进篮子吗？')
  await app.send('好困啊')
  await app.send('好的呀')
  expect(app.streamed()).toEqual(['好困啊', '再来个奶茶'])
})

test('who declines the offer may ask for something else in the same breath', async () => {
  const app = await openFace()
  markServer({})
  await app.send('我吃了一碗米饭，再来个奶茶')
  await app.send('不用了，明早七点叫我')
  await app.send('好的呀')
  expect([app.alarms(), app.streamed()]).toMatchObject([[{ hour: 7 }], []])
})

test('a skill is taught, confirmed and run; cut off, it still does its work but opens nothing', async () => {
  const app = await openFace()
  await app.send('以后我说出门，你就说路上小心，记一笔出过门，打开篮子')
  expect(await app.send('对')).toMatch(/^记住啦！以后主人说『出门』就行。/)
  expect(await app.send('出门啦')).toBe('路上小心记下了：出过门。')
  expect(app.opened).toEqual([{ route: 'Cart' }])

  void app.face.sendText('出门')
  await app.until(() => app.view().phase === 'speaking')
  app.face.touch('head')
  await app.rested()
  expect(app.view().caption).toBe('')
  expect(app.opened).toHaveLength(1)
  expect((await peekButler(`u:${app.userId}`)).notes).toHaveLength(2)
  expect(app.streamed()).toEqual([])
})

test('a sign-in ends a skill that is under way', async () => {
  const app = await openFace()
  await app.send('以后我说出门，你就说路上小心，记一笔出过门')
  await app.send('对')
  void app.face.sendText('出门')
  await app.until(() => app.view().phase === 'speaking')
  await app.signIn()
  await app.rested()
  expect((await peekButler(`u:${app.userId}`)).notes).toEqual([])
})

test.each([
  ['with the older server', () => markServer({})],
  ['offline', goOffline],
])('%s the coach and the butler answer on the phone', async (_when, befall) => {
  const app = await openFace()
  befall()
  expect(await app.send('我想减肥')).toContain('男生还是女生')
  expect(await app.send('明早七点叫我')).toContain('对了，刚才')
  expect(app.alarms()).toMatchObject([{ hour: 7, minute: 0 }])
  await app.send('不对，八点')
  expect(app.alarms()).toMatchObject([{ hour: 8, minute: 0 }])
  expect(await app.send('下午三点提醒我喝水')).toBe('好嘞，今天 15:00我叫主人喝水。豆卷记着呢。')
  expect(await app.send('不对，四点')).toContain('今天16:00提醒你喝水')
  expect(await app.send('把喝水删了')).toBe('好，删掉了：喝水。对了，刚才问到性别，男生还是女生？')
  expect(await app.send('我妈生日是三月五号')).toMatch(/^记住啦！.*妈的生日，3月5号。提前三天/)
  fillStorage()
  expect(await app.send('记一下买牛奶')).toBe('这个没记上，再说一次？')
  expect(app.streamed()).toEqual([])
})

test('several errands in one breath are answered together', async () => {
  const app = await openFace()
  markServer({})
  expect(await app.send('明早七点叫我，然后提醒我买牛奶')).toMatch(/7.*买牛奶/)
})

test.each([
  ['确认下单', '取餐号 101，在店里吃。', '取餐号 101，在店里吃。'],
  ['确认下单', '好的。', '网络断了一下，这句没办完，你再说一次。'],
  ['两分钟后提醒我关火', '关火，我往本子上写。', '网络断了一下，这句没办完，你再说一次。'],
])('%s, cut off behind “%s”, ends with “%s”', async (text, told, last) => {
  const app = await openFace()
  const reply = await app.ask(text)
  app.wholeReplies.push(new Error('lost'))
  reply.send(delta(told), say(told)).close()
  await app.rested()
  expect(app.speaker.sounded.at(-1)).toBe(last)
})

test('a failed reply is told; the second in a row on food opens the menu, but never after a heavy word', async () => {
  const app = await openFace()
  const cutOff = async (text: string) => {
    const reply = await app.ask(text)
    app.wholeReplies.push(new Error('lost'))
    reply.close()
    await app.rested()
    return app.view().caption
  }
  expect(await cutOff('明早七点叫我')).toBe('网络断了一下，这句没办完，你再说一次。')
  expect(app.alarms()).toEqual([])
  expect(app.asked('/api/client-log')).toMatchObject([{ type: 'face_chat_fail' }])
  await app.send('你好')
  expect(await cutOff('来个汉堡')).toMatch(/^网络断了一下/)
  goOffline()
  expect(await app.send('心情一般，来个汉堡')).toBe('网络打了个盹，再说一遍。')
  expect(app.opened).toEqual([])
  expect(await app.send('来个汉堡')).toBe('要不我把店里的菜单给你打开，点着点就行。')
  expect(app.opened).toEqual([{ route: 'Home' }])
})
