import { expect, onTestFinished, test, vi } from 'vitest'
import { pushCartQty } from '@/api/cart'
import { fetchWeather } from '@/companion/alarms/weather'
import { markSeen, setActivityLevel } from '@/companion/mascot/activity'
import { getFaceLog } from '@/companion/mascot/faceLog'
import { loadSkills } from '@/companion/skills/skillsStore'
import { device } from '@/platform/device'
import { notifications } from '@/platform/notifications'
import { cart } from '@/services/ordering/cart'
import { speech } from '@/services/speaking/speech'
import { quietSessionOn } from '../quietSession'
import { say } from '../turn.testing'
import { openFace } from './face.testing'

const DAY = 86_400_000
const TEA = { id: 'milk_tea', name: '奶茶', price: 12 }
const FETCHED = '好嘞，奶茶我帮你拿到篮子里了，确认买单吗？'

async function weatherOf(daysAgo: number) {
  const now = Date.now()
  vi.setSystemTime(now - daysAgo * DAY)
  await fetchWeather('北京')
  vi.setSystemTime(now)
}

test.each<[string, Parameters<typeof openFace>[0], RegExp]>([
  ['by day', {}, /^主人，我在呢。你说，我听着。$/],
  ['for an order', { afterOrder: true }, /^今天想吃什么？在店里吃，还是打包？按着我说就行。$/],
  ['at night', { at: [23, 30], afterOrder: true }, /^嗯……这么晚还没睡/],
  ['at noon', { at: [12, 0] }, /^饿了吗？老样子？$/],
  ['at noon, when quiet', { at: [12, 0], afterOrder: true, before: () => setActivityLevel('quiet') }, /^今天想吃什么/],
  ["with today's weather", { at: [7, 30], before: () => weatherOf(0) }, /^主人早！./],
  ["with yesterday's", { at: [7, 30], before: () => weatherOf(1) }, /^主人，我在呢/],
])('the greeting %s', async (_when, options, line) => {
  const app = await openFace({ greets: true, ...options })
  await app.rested()
  expect(app.speaker.sounded).toEqual([expect.stringMatching(line)])
  expect(app.view().caption).toMatch(line)
  expect(await getFaceLog()).toEqual([])
})

test('whoever was long away is welcomed, happily for a while', async () => {
  const app = await openFace({ greets: true, before: () => markSeen(Date.now() - 4 * DAY) })
  await app.rested()
  expect(app.view()).toMatchObject({ caption: expect.stringMatching(/^主人回来啦/), mood: 'happy' })
  await app.wait(4000)
  expect(app.view().mood).toBe('idle')
  // This was a visit too.
  expect(markSeen()).toBeLessThan(DAY)
})

test('a quiet mascot only shows that it is there, and asks for no microphone', async () => {
  const app = await openFace({ greets: true, before: () => setActivityLevel('quiet') })
  await app.wait(45_000)
  expect(app.view()).toMatchObject({ caption: '我在。', phase: 'off' })
  expect(app.mic).not.toHaveBeenCalled()
  expect(app.speaker.fetched).toEqual([])
})

test('a press before the greeting drops it', async () => {
  const app = await openFace({ greets: true })
  app.face.onTalkBar('rec')
  await app.wait(2000)
  expect(app.view()).toMatchObject({ caption: '', phase: 'hearing' })
  expect(app.speaker).toMatchObject({ sounded: [], players: 0 })
})

test('words from the route take the place of the greeting, once for each stamp', async () => {
  const app = await openFace({ greets: true })
  const words: [string, number?][] = [['你好'], ['又来'], ['谢谢', 5], ['再谢', 5]]
  for (const [text, at] of words) {
    app.face.handOver(text, at)
    await app.rested()
  }
  expect(app.streamed()).toEqual(['你好', '谢谢'])
  expect(app.speaker.fetched.join()).not.toContain('我听着')
})

test('caption and mouth start with the first sound', async () => {
  const app = await openFace()
  app.face.shaken()
  expect(app.view()).toMatchObject({ caption: '', face: 'ouch', phase: 'speaking', wobbleKey: 1 })
  await app.until(() => app.speaker.sounded.length > 0)
  expect(app.view()).toMatchObject({ caption: app.speaker.sounded[0], face: 'talk_closed' })
})

test('a line that never sounds is shown once, and the turn goes on', async () => {
  const app = await openFace()
  app.speaker.broken = true
  const reply = await app.ask('你好')
  reply.send(say('在呢。'), say('想吃啥？')).end({ nav: 'Menu' })
  await app.rested()
  expect(app.view()).toMatchObject({ caption: '在呢。想吃啥？', voiceMissHint: '声音没出来，字在这儿。' })
  expect(app.opened).toEqual([{ route: 'Menu' }])
})

test('when another voice of the app breaks in, the rest of the reply is only shown', async () => {
  const app = await openFace()
  const reply = await app.ask('你好')
  reply.send(say('一。'), say('二。')).end()
  await app.until(() => app.speaker.sounded.length > 0)
  const alert = { pause: vi.fn() }
  speech.claim(alert, 'pickup')
  await app.rested()
  expect(app.view().caption).toBe('一。二。')
  expect(app.speaker).toMatchObject({ sounded: ['一。'], players: 0 })
  expect(alert.pause).not.toHaveBeenCalled()
})

test.each(['while it thinks', 'before it speaks'])('whoever leaves the app %s gets it in writing', async (when) => {
  const app = await openFace()
  const reply = await app.ask('你好')
  if (when === 'while it thinks') app.setAppState('background')
  reply.send(say('一。'), say('二。')).end()
  await app.until(() => app.speaker.fetched.length > 0)
  app.setAppState('background')
  await app.until(() => app.view().caption !== '')
  app.setAppState('active')
  await app.rested()
  expect(app.view().caption).toBe('一。二。')
  expect(app.speaker).toMatchObject({ sounded: [], players: 0 })
  await app.send('你好')
  expect(app.speaker.sounded[0]).toBe('在呢，主人。')
})

test('whoever comes back after an hour gets in writing what was still to come', async () => {
  const app = await openFace()
  const reply = await app.ask('你好')
  reply.send(say('一。'))
  await app.until(() => app.speaker.sounded.length > 0)
  await app.wait(1000)
  app.setAppState('background')
  vi.setSystemTime(Date.now() + 3_600_000)
  app.setAppState('active')
  reply.send(say('二。')).end()
  await app.rested()
  expect(app.view().caption).toBe('一。二。')
  expect(app.speaker.sounded).toEqual(['一。'])
})

test("Android's question about notifications covers the app for minutes, and the answer is still spoken", async () => {
  const { os } = device
  onTestFinished(() => void Object.assign(device, { os }))
  Object.assign(device, { os: 'android' })
  const app = await openFace()
  app.tray.granted = false
  vi.mocked(notifications.requestPermission).mockImplementation(async () => {
    app.setAppState('background')
    vi.setSystemTime(Date.now() + 120_000)
    app.tray.granted = true
    setTimeout(() => app.setAppState('active'), 100)
    return { granted: true, canAskAgain: false }
  })
  await app.send('每天早上七点叫我')
  expect(app.speaker.sounded.join('')).toContain('闹钟定好了')
})

test('a touch gets its reaction with the face held; a tap into it only stops it', async () => {
  const app = await openFace()
  app.face.touch('nose')
  await app.until(() => app.view().caption !== '')
  expect(app.view()).toMatchObject({ face: 'ouch', phase: 'speaking', bounceKey: 1 })
  app.face.touch('nose')
  expect(app.view()).toMatchObject({ face: 'listen', caption: '' })
  await app.rested()
  expect(app.speaker.sounded).toEqual(['♪'])
  expect(app.view()).toMatchObject({ face: 'idle', bounceKey: 1 })
  expect((await loadSkills(`u:${app.userId}`)).growth.counts).toEqual({ touch: 1 })
  expect(await getFaceLog()).toEqual([])
})

test('in a quiet session nothing sounds and nothing hangs, until the bar is pressed', async () => {
  const app = await openFace()
  expect(await app.send('安静陪着我')).toBe('好，这次我安静陪着你，只用字。')
  expect(await app.send('你好')).toBe('在呢，主人。今天想吃点啥？')
  app.face.touch('belly', true)
  await app.rested()
  expect(app.view()).toMatchObject({ caption: expect.stringContaining('抱'), voiceMissHint: '' })
  expect(app.speaker.fetched).toEqual([])
  app.face.onTalkBar('rec')
  expect(quietSessionOn()).toBe(false)
})

test('idle acts come after a pause, and only while the app is in front', async () => {
  const before = () => {
    setActivityLevel('lively')
    // The dice are fixed before the screen opens: its first blink already takes its pause from them.
    vi.spyOn(Math, 'random').mockReturnValue(0.2)
  }
  const app = await openFace({ before })
  app.setAppState('background')
  await app.wait(40_000)
  expect(app.speaker.fetched).toEqual([])
  app.setAppState('active')
  await app.until(() => app.view().caption === '人呢？')
  expect(app.view()).toMatchObject({ face: 'lookaround', phase: 'off' })
  await app.wait(10_000)
  expect(app.speaker.sounded).toHaveLength(1)
  expect(app.view().face).toBe('idle')
})

test('neither the offer to pay nor an idle word takes the numbers away from whoever may need them', async () => {
  const app = await openFace({ before: () => setActivityLevel('lively') })
  vi.spyOn(Math, 'random').mockReturnValue(0.2)
  const answer = await app.send('孩子噎住了，来两份手把肉')
  expect(answer).toMatch(/120.*两份手把肉，放篮子里/)
  await app.wait(40_000)
  expect(app.view()).toMatchObject({ caption: answer, basketLine: expect.stringContaining('确认买单吗') })
  expect(await app.send('你好')).toMatch(/^在呢/)
})

test('no screen covers the numbers to call', async () => {
  const app = await openFace()
  const reply = await app.ask('孩子噎住了，看看菜单')
  reply.send(say('马上打 120。')).end({ nav: 'Menu' })
  await app.rested()
  expect(app.opened).toEqual([])
})

test('while a danger stands, only an answer takes the hotline off the screen', async () => {
  const app = await openFace({ before: () => setActivityLevel('lively') })
  vi.spyOn(Math, 'random').mockReturnValue(0.99)
  void app.face.sendText('我想自杀')
  await app.until(() => app.view().phase === 'speaking')
  const hotline = app.view().caption
  expect(hotline).toContain('12356')
  const acts: [string, () => unknown][] = [
    ['a tap before the voice begins', () => app.face.touch('belly')],
    ['a tap', () => app.face.touch('belly')],
    ['a hug', () => app.face.touch('belly', true)],
    ['a shake', () => app.face.shaken()],
    ['a full basket', () => cart.add(TEA)],
    ['a press on the talk bar', () => app.face.onTalkBar('rec')],
    ['its end without a word', () => app.face.onTalkBar('idle')],
    ['a word to be quiet', () => app.send('停')],
    ['a long pause', () => app.wait(45_000)],
  ]
  for (const [name, act] of acts) {
    await act()
    await app.wait(1000)
    expect([name, app.view().caption]).toEqual([name, hotline])
  }
  expect(app.view()).toMatchObject({ bounceKey: 2, wobbleKey: 1, basketLine: '' })
  expect(app.speaker.sounded).toEqual([])
  const reply = await app.ask('谢谢')
  expect(app.view().caption).toBe(hotline)
  reply.send(say('我陪着你。')).end()
  await app.rested()
  expect(app.view().caption).toBe('我陪着你。')
})

test('while a danger stands, a touch before the answer leaves the hotline there', async () => {
  const app = await openFace()
  const hotline = await app.send('我想自杀')
  const reply = await app.ask('你好')
  app.face.touch('belly')
  reply.send(say('在呢。')).end()
  await app.rested()
  expect(app.view().caption).toBe(`${hotline}在呢。`)
})

test('a pat takes no answer of the phone off the screen', async () => {
  const app = await openFace()
  void app.face.sendText('我今天130斤')
  await app.until(() => app.speaker.sounded.length > 0)
  const answer = app.view().caption
  app.face.touch('belly')
  await app.rested()
  expect([app.view().caption, answer]).toEqual([answer, expect.stringContaining('第一次称')])
})

test('what already lay in the basket gets the pay button, and no word', async () => {
  const app = await openFace()
  await app.through(pushCartQty(TEA.id, 1))
  await app.through(cart.hydrate())
  await app.rested()
  expect(app.view()).toMatchObject({ basketLine: expect.stringContaining('奶茶'), caption: '' })
  cart.clear()
  expect(app.view().basketLine).toBe('')
})

test.each([500, 5000])(
  'a dish that was tapped %i ms before it reaches the server stays, beside those asked for',
  async (ms) => {
    const app = await openFace()
    const tap = app.server.hold('POST')
    cart.add(TEA)
    void app.wait(ms).then(tap.letGo)
    expect(await app.send('来两份手把肉')).toContain('手把肉')
    await app.wait(10_000)
    const { lines } = cart.getSnapshot()
    expect(lines.map(({ id, qty }) => `${id} ${qty}`).sort()).toEqual(['milk_tea 1', 'shouba 2'])
  },
)

test('while the bar is held a line is shown and logged, and never played', async () => {
  const app = await openFace()
  app.face.onTalkBar('rec')
  cart.add(TEA)
  await app.wait(3000)
  expect(app.view()).toMatchObject({ caption: FETCHED, phase: 'hearing', face: 'listen' })
  expect(await getFaceLog()).toMatchObject([{ who: 'dj', text: FETCHED }])
  app.face.onTalkBar('asr')
  app.face.onTalkBar('idle')
  expect(app.view().phase).toBe('off')
  expect(app.speaker.fetched).toEqual([])
})

test('the next user finds nothing of the last, and no turn that hangs', async () => {
  const app = await openFace()
  await app.send('以后我说出门，你就说路上小心')
  void app.face.sendText('我回来了')
  await app.signIn()
  expect(app.view()).toMatchObject({ phase: 'off', heard: '', caption: '' })
  await app.send('对')
  expect(app.streamed()).toEqual(['对'])
})
