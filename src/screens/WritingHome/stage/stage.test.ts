import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { loadAiConsent } from '@/api/consent'
import { markServer } from '@/companion/actions/serverCaps'
import { fetchWeather } from '@/companion/alarms/weather'
import { dndActive } from '@/companion/coach/doNotDisturb'
import { clearQuiet, getActivity, markSeen, setCall, setCity, whenLoaded } from '@/companion/mascot/activity'
import { DND_REPLY, QUIET_REPLY, RESUME_REPLY } from '@/companion/mascot/mascotRules'
import { loadSkills } from '@/companion/skills/skillsStore'
import type { Target } from '@/companion/turn/target'
import { http } from '@/platform/http'
import { storage } from '@/platform/storage'
import { LINES, pickGreeting } from './greetings'
import { HOME_TIPS } from './lines'
import { createStage } from './stage'

vi.mock('@/api/companion', async (real) => ({
  ...(await real<object>()),
  doujuanWeather: async () => ({ ok: true, city: '呼和浩特', today: { main: '今天晴，别忘了帽子。' } }),
}))

const DAY = 86_400_000
const MEETING = '你好呀，我是豆卷～点一句试试 👇'
const HOTLINE = /12356/

const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const setClock = (hour: number, minute = 0, day = 3) => vi.setSystemTime(new Date(2026, 4, day, hour, minute))

let users = 0

beforeEach(async () => {
  vi.useFakeTimers()
  setClock(15)
  vi.spyOn(http, 'fetch').mockRejectedValue(new Error('offline'))
  await whenLoaded()
  markServer({ path: 'chat' })
  clearQuiet()
  setCall('')
  setCity('呼和浩特')
  markSeen()
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** A screen that has just opened, for a user of its own. */
function openStage({ met = true } = {}) {
  if (met) localStorage.setItem('lanhe_first_meet', '1')
  const id = String(++users)
  const opened: Target[] = []
  const spoken: string[] = []
  const stage = createStage({
    speaker: () => ({ user: { id }, identity: `u:${id}` }),
    open: (target) => opened.push(target),
    say: (line) => {
      spoken.push(line)
      return { stop() {} }
    },
  })
  stage.open()
  let ends: (() => void)[] = []
  const enter = () => {
    ends = [stage.show(), stage.greet(), stage.welcome()]
    return pass()
  }
  const leave = () => {
    for (const end of ends) end()
  }
  return { ...stage, identity: `u:${id}`, opened, spoken, enter, leave, view: stage.lines.getSnapshot }
}

async function onStage(options?: { met?: boolean }) {
  const stage = openStage(options)
  await stage.enter()
  return stage
}

test.each<[string, string | undefined, object?]>([
  ['我饿了，推荐点吃的', 'Home', { say: '我饿了，推荐点吃的', voice: true }],
  [' 点一份拉丝饼 ', 'Home', { say: '点一份拉丝饼' }],
  ['明早7点叫我吃早餐', 'DoujuanFace', { say: '明早7点叫我吃早餐' }],
  ['我相信你也想吃', 'DoujuanFace'],
  ['帮我把心里话写成一篇', 'DoujuanFace'],
  ['换个声音', 'DoujuanFace'],
  ['帮我发篇文章讲讲汉堡', 'WritingEditor', { mode: 'type', seedKind: 'article' }],
  ['我想写本回忆录', 'WritingEditor', { kind: 'book' }],
  ['我回来了，刚称了129斤', 'DoujuanFace', { say: '我回来了，刚称了129斤' }],
  ['写篇日记，明早7点叫我', 'DoujuanFace', { say: '写篇日记，明早7点叫我' }],
  ['别找我，明早7点叫我', 'DoujuanFace', { say: '别找我，明早7点叫我' }],
  ['我回来了，来两份手把肉', 'DoujuanFace', { say: '我回来了，来两份手把肉' }],
  ['帮我写篇文章，关于一只走丢的猫', 'WritingEditor', { seedKind: 'article' }],
  ['帮我写篇文章，跟大家道别', 'DoujuanFace'],
  ['别说了', undefined],
  ['  ', undefined],
])('"%s" leads to %s', async (text, route, params = {}) => {
  const stage = await onStage()
  await stage.onHeard(text, { voice: true })
  expect(stage.opened).toMatchObject(route ? [{ route, params: { ...params, at: Date.now() } }] : [])
})

test('what may be a cry goes to the face, whatever else it asks for', async () => {
  await loadAiConsent()
  const { onHeard, opened } = await onStage()
  for (const text of ['这几天别找我，我撑不住了', '想写封信，我妈叫不醒了', '来份薯条，孩子噎住了']) await onHeard(text)
  expect([opened.map(({ route }) => route), dndActive()]).toEqual([Array(3).fill('DoujuanFace'), false])
  await onHeard('写个故事，讲一只走丢的猫')
  expect(opened.at(-1)?.route).toBe('WritingEditor')
})

test('with an older server a letter goes to the editor and all else to the face', async () => {
  markServer({})
  const stage = await onStage()
  await stage.onHeard('给妈妈写封信')
  await stage.onHeard('我饿了')
  expect(stage.opened).toMatchObject([
    { route: 'WritingEditor', params: { seed: '给妈妈写封信' } },
    { route: 'DoujuanFace' },
  ])
})

test('of words that wait, only the newest act, and none once the stage is left', async () => {
  const stage = await onStage()
  await Promise.all([stage.onHeard('你好'), stage.onHeard('讲个笑话')])
  const late = stage.onHeard('还在吗')
  stage.leave()
  await late
  expect(stage.opened).toMatchObject([{ params: { say: '讲个笑话' } }])
})

test("the gate knows a child's age from the body record", async () => {
  const stage = await onStage()
  await storage.set(`lanhe_slim_v1:${stage.identity}`, JSON.stringify({ profile: { age: 14 } }))
  await stage.onHeard('我想减肥')
  expect(stage.view().text).toMatch('还在长身体')
  expect(stage.opened).toEqual([])
})

test.each([
  ['最近别找我', DND_REPLY, 6000, dndActive],
  ['别烦我', QUIET_REPLY, 4000, () => getActivity() === 'quiet'],
  ['我回来了', RESUME_REPLY, 4000, () => getActivity() !== 'quiet'],
])('"%s" is answered in the bubble, also at the first meeting', async (text, reply, ms, tookEffect) => {
  setCall('阿禾')
  const stage = await onStage({ met: false })
  await stage.onHeard(text)
  await pass(ms - 1)
  expect(stage.view()).toMatchObject({ text: reply.replace('主人', '阿禾'), meeting: false })
  expect(tookEffect()).toBe(true)
  await pass(1)
  expect(LINES.afternoon).toContain(stage.view().text)
})

test('words that must stay on the phone open no other screen', async () => {
  const stage = await onStage()
  await stage.onHeard('帮我写篇日记，只留在手机里，我失恋了')
  expect(stage.view().text).toMatch(/^好，只记在你手机上了/)
  expect(stage.opened).toEqual([])
})

test('a note that is too long for the bubble is read on the face screen', async () => {
  const stage = await onStage()
  await stage.onHeard(`只在手机记住：门锁密码是4471${'，先按井号'.repeat(20)}`)
  await stage.onHeard('门锁密码是多少')
  expect(stage.opened).toMatchObject([{ route: 'DoujuanFace', params: { say: '门锁密码是多少' } }])
})

test('an order beside a secret is for the face screen, which does both', async () => {
  const stage = await onStage()
  await stage.onHeard('帮我记着我欠老李三百，别告诉别人，来一杯奶茶')
  expect(stage.opened).toMatchObject([{ route: 'DoujuanFace' }])
  await stage.onHeard('我欠老李多少')
  expect(stage.view().text).not.toContain('三百')
})

test('a brief line leaves the mouth at once, and a long one has the sky to itself', async () => {
  const stage = await onStage()
  expect(stage.view()).toMatchObject({ hurried: false, needsSky: false })
  await stage.onHeard('最近别找我')
  expect(stage.view()).toMatchObject({ hurried: false, needsSky: true })
  await stage.onHeard('我回来了')
  expect(stage.view()).toMatchObject({ hurried: true, needsSky: false })
})

test('a safety reply has its 12 s, whatever timers were running and whoever comes and goes', async () => {
  markSeen(Date.now() - 2 * DAY)
  const stage = await onStage({ met: false })
  await stage.onHeard('安静点')
  await stage.onHeard('不想活了')
  await pass(7000)
  stage.leave()
  await stage.enter()
  await pass(4999)
  expect(stage.view()).toMatchObject({ text: expect.stringMatching(HOTLINE), hurried: true, needsSky: true })
  await pass(1)
  expect(stage.view().text).not.toMatch(HOTLINE)

  await stage.onHeard('不想活了')
  await pass(8000)
  await stage.onHeard('真的不想活了')
  await pass(8000)
  expect(stage.view().text).toMatch(HOTLINE)
  stage.tapBubble()
  expect(stage.view().text).not.toMatch(HOTLINE)
  expect(stage.opened).toEqual([])
})

test('only the answer to the next words takes the place of a safety reply', async () => {
  const stage = await onStage()
  await stage.onHeard('不想活了')
  stage.shake()
  stage.hearPartial('你好')
  void stage.onHeard('安静点')
  expect(stage.view().text).toMatch(HOTLINE)
  await pass()
  expect(stage.view().text).toBe(QUIET_REPLY)
})

test('the first meeting comes once, however slowly its mark is read, and keeps the city question for later', async () => {
  setCity('')
  const read = storage.get
  vi.spyOn(storage, 'get').mockImplementation(async (key) => {
    if (key === 'lanhe_first_meet') await new Promise((resolve) => setTimeout(resolve, 500))
    return read(key)
  })
  const first = await onStage({ met: false })
  await pass(30_000)
  expect(first.view()).toMatchObject({ text: MEETING, say: '', meeting: true })
  await first.onHeard('你好')
  expect(first.view().meeting).toBe(true)
  first.setTalk('rec')
  expect(first.view()).toMatchObject({ text: '我在听，慢慢说。', state: 'listening', meeting: false })

  const later = await onStage({ met: false })
  await pass(500)
  expect(later.view()).toMatchObject({ text: '主人在哪个城市？告诉我，早上帮你看天气。', meeting: false })
  later.tapBubble()
  expect(later.opened).toEqual([{ route: 'DoujuanButler' }])
  later.leave()
  await later.enter()
  expect(LINES.afternoon).toContain(later.view().text)
})

test('tips take turns while the stage is quiet, and one that was sent never comes again', async () => {
  const stage = await onStage()
  const offeredAfter = async (ms: number) => pass(ms).then(() => stage.view().say)
  expect([await offeredAfter(4499), await offeredAfter(1), await offeredAfter(6500)]).toEqual([
    '',
    HOME_TIPS[0].say,
    HOME_TIPS[1].say,
  ])
  stage.tapBubble()
  await pass()
  expect(stage.opened).toMatchObject([{ route: 'DoujuanFace', params: { say: '明早7点叫我' } }])
  stage.leave()

  const next = await onStage()
  const offered = new Set<string>()
  next.lines.subscribe(() => offered.add(next.view().say))
  await pass(60_000)
  expect([...offered]).toEqual(['', HOME_TIPS[0].say, HOME_TIPS[2].say, HOME_TIPS[3].say])
})

test('after three days it is sad, speaks, and is glad; leaving ends line and face, and every timer', async () => {
  markSeen(Date.now() - 3 * DAY)
  const stage = await onStage()
  expect(stage.view()).toMatchObject({ text: '主人回来啦！想你了。', state: 'sad' })
  expect((await loadSkills(stage.identity)).growth.xp).toBe(5)
  await pass(1500)
  expect(stage.view().state).toBe('talking')
  await pass(2300)
  expect(stage.view().state).toBe('happy')

  stage.leave()
  markSeen(Date.now() - 3 * DAY)
  await stage.enter()
  stage.leave()
  const drawn = vi.fn()
  stage.lines.subscribe(drawn)
  await pass(120_000)
  expect(drawn).not.toHaveBeenCalled()

  setClock(23, 30)
  markSeen()
  await stage.enter()
  expect(stage.view().state).toBe('sleepy')
  expect(LINES.night).toContain(stage.view().text)
})

test('lunch is asked about once a day, and a tap orders the usual', async () => {
  localStorage.setItem('lanhe_fab_tip_seen', '1')
  setClock(11, 45)
  const stage = await onStage()
  expect(stage.view()).toMatchObject({ text: '饿了吗？老样子？', hurried: true })
  stage.tapBubble()
  expect(stage.opened).toMatchObject([{ route: 'DoujuanFace', params: { say: '老样子' } }])
  stage.leave()
  await stage.enter()
  expect(LINES.noon).toContain(stage.view().text)
})

test("the morning tells today's weather, never yesterday's", async () => {
  setClock(7, 30)
  await fetchWeather('呼和浩特')
  expect((await onStage()).view().text).toBe('今天晴，别忘了帽子。')
  setClock(7, 20, 4)
  expect(LINES.morning).toContain((await onStage()).view().text)
})

test('each shake has another line, said aloud, which the timer of the one before leaves alone', async () => {
  const stage = await onStage()
  stage.shake()
  await pass(3000)
  stage.shake()
  await pass(4999)
  expect(new Set(stage.spoken).size).toBe(2)
  expect(stage.view()).toMatchObject({ text: stage.spoken[1], wobble: 2 })
  await pass(1)
  expect(LINES.afternoon).toContain(stage.view().text)
})

test('no greeting comes twice running, also with a form of address in it', () => {
  setCall('阿禾')
  const last = '阿禾早，今天天气我帮你看了，出门前问我一声。'
  expect([0, 0.5, 0.7, 0.999].map((chance) => pickGreeting(9, last, () => chance))).toEqual(
    [0, 1, 3, 3].map((index) => LINES.morning[index]),
  )
})
