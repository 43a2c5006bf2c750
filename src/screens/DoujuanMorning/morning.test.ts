/*
 * Drives createMorning as the screen does, against a faked clock, network and audio player. Each
 * player that gets created is recorded in `lines`, so a test can read what was spoken, how loudly,
 * and whether it was cut off. Two delays, for the first sound and for the weather, decide which of
 * them wins a race, and tests set them before calling visit. The last test checks agendaOf alone,
 * with a fixed date.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAiConsent } from '@/api/consent'
import { applyAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
import { saveWakeTone } from '@/companion/alarms/wakeTone'
import { fetchWeather } from '@/companion/alarms/weather'
import { getActivityPref } from '@/companion/mascot/activity'
import { setQuietSession } from '@/companion/turn/quietSession'
import type { Target } from '@/companion/turn/target'
import { http } from '@/platform/http'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer, PlayerStatus } from '@/platform/sound/contract'
import { storage } from '@/platform/storage'
import { speech } from '@/services/speaking/speech'
import { createMorning } from './morning'
import { agendaOf } from './today'

/**
 * These texts are produced by other modules, so new wording there has to be repeated here.
 */
const HELLO = '主人早。我在这儿，慢慢醒。'
const COACH = '先上秤称一下，今天骑车 40 分钟。'
/**
 * Both lines open with an address to the user, which the greeting strips when it joins them to the
 * hello: 主人，今天晴。 becomes 今天晴。
 */
const WEATHER = { ok: true, city: '北京', today: { pet: '主人，今天晴。' }, tomorrow: { pet: '主人，明天小雨。' } }

/**
 * The async variant lets promises settle between timers. With the plain one, loads that await
 * something would not get on.
 */
const pass = vi.advanceTimersByTimeAsync

let lines: { text: string; volume: number; over: boolean }[]
let firstSoundMs: number
let weatherMs: number
/**
 * Not reset between tests, so that the date keeps moving forward.
 */
let week = 0

beforeEach(async () => {
  // Always a Tuesday, and a later one each time: the weather that an earlier test left in memory is too old.
  vi.useFakeTimers({ now: new Date(2031, 4, 20 + 7 * week++, 7, 5) })
  // Consent is needed for the weather: without it followCity does not fetch any.
  lines = []
  firstSoundMs = 500
  weatherMs = 3000
  setQuietSession(false)
  await setAiConsent(true)
  localStorage.setItem('browser.notifications.permission', 'granted')
  // A Response body can be read only once, so each call builds a new one. The delay is read at the
  // moment of the call.
  vi.spyOn(http, 'fetch').mockImplementation(
    () => new Promise((resolve) => setTimeout(() => resolve(Response.json(WEATHER)), weatherMs)),
  )
  vi.spyOn(audio, 'createPlayer').mockImplementation((source) => {
    // Does nothing until a listener is registered.
    let listener = (_status: PlayerStatus) => {}
    const playing = { loaded: true, playing: true, finished: false, currentTime: 0, duration: 9, error: null }
    const player = {
      text: new URL(String(source), 'http://phone').searchParams.get('text') ?? '',
      volume: 1,
      over: false,
      // Reports that it plays, but never that it has finished, so a line lasts until something
      // removes it.
      play: () => void setTimeout(() => listener(playing), firstSoundMs),
      remove: () => Object.assign(player, { over: true }),
      onStatus: (next: typeof listener) => {
        listener = next
      },
    }
    lines.push(player)
    return player as unknown as AudioPlayer
  })
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/**
 * The clock stands at 7:05, five minutes after this call.
 */
const wakeCall = async () => (await applyAlarm({ wakeOn: true, wakeHour: 7, wakeMinute: 0 })).wakeId
const texts = () => lines.map(({ text }) => text)

/**
 * Follows the order of the screen's effects, with focus set before the loads come in. The 10 ms
 * let the phone's own data arrive and the greeting begin, well before the usual first sound at 500
 * ms.
 */
async function visit({ notifId = 'n1', city = '' } = {}) {
  const opened: Target[] = []
  const morning = createMorning({ notifId, open: (target) => opened.push(target) })
  morning.start()
  const blur = morning.focus()
  morning.followUser(null)
  morning.followCity(city)
  await pass(10)
  return { ...morning, opened, blur }
}

test('the greeting tells last night’s forecast for today, not yesterday’s weather, and the coach’s line', async () => {
  await storage.set('lanhe_slim_v1:guest', JSON.stringify({ profile: { goal: 'cut' } }))
  const morning = Date.now()
  // Ten hours back from 7:05 is 21:05 of the evening before, so the stored record is one day old
  // in the morning.
  vi.setSystemTime(morning - 10 * 3_600_000)
  // The fetch resolves only when the faked clock moves, so awaiting it alone would hang.
  await Promise.all([fetchWeather('北京'), pass(weatherMs)])
  vi.setSystemTime(morning)

  const { view } = await visit({ city: '北京' })
  await pass(weatherMs)
  // The evening's 明天小雨 has turned into 今天小雨. The fresh weather arrives after the sound began, and
  // as a forecast has already been told, it changes the view without a second line.
  expect(texts()).toEqual([`${HELLO}今天小雨。${COACH}`])
  expect(view.getSnapshot().weather?.today?.pet).toBe('主人，今天晴。')
})

// The first sound comes after 500 ms. Weather at 3000 ms finds the hello already heard and is
// spoken alone, with its address. At 200 ms nothing has been heard yet, so the whole greeting is
// said again with the weather in it.
test.each([
  ['after the first sound takes over', 3000, '主人，今天晴。'],
  ['before the first sound joins the greeting', 200, `${HELLO}今天晴。`],
])('weather that comes %s', async (_when, afterMs, second) => {
  weatherMs = afterMs
  const { voice } = await visit({ city: '北京' })
  await pass(4000)
  expect(lines).toMatchObject([
    { text: HELLO, over: true },
    { text: second, over: false },
  ])
  expect(voice.getSnapshot()).toEqual({ mascot: 'talking', caption: '' })
})

// Each case rests on a different guard when the weather arrives at 3000 ms: the reply has stopped
// the visit, leaving has taken it from the front, and the talk bar is recording.
test.each<[string, (morning: Awaited<ReturnType<typeof visit>>) => void]>([
  ['"I am up"', ({ reply }) => reply('我已经起来了别催')],
  ['leaving', ({ blur }) => blur()],
  [
    'a press of the talk bar',
    ({ onTalkBar }) => {
      speech.stop()
      onTalkBar('rec')
    },
  ],
])('%s ends the voice without a word of failure, and late weather stays silent', async (_what, act) => {
  const morning = await visit({ city: '北京' })
  act(morning)
  // Long enough to pass both the late weather and the 12 seconds a line has to begin.
  await pass(20_000)
  expect(lines).toMatchObject([{ over: true }])
  expect(morning.voice.getSnapshot()).toEqual({ mascot: 'idle', caption: '' })
})

test('a greeting that never sounds is owned up to', async () => {
  // Far beyond the 12 seconds within which a line must begin.
  firstSoundMs = 60_000
  const { voice } = await visit()
  await pass(12_000)
  expect(voice.getSnapshot()).toEqual({ mascot: 'idle', caption: '声音没出来，字在这儿。我陪你慢慢醒。' })
})

test('the gentle call is soft on time, and not hours later', async () => {
  const notifId = await wakeCall()
  await saveWakeTone({ tone: 'gentle' })
  await visit({ notifId })
  // Moves the clock to 9:05 without firing timers. By then the opening is no longer a normal one,
  // so the soft volume is dropped and the hello differs.
  vi.setSystemTime(Date.now() + 2 * 3_600_000)
  await visit({ notifId })
  expect(lines).toMatchObject([{ volume: 0.55 }, { volume: 1, text: '主人早，我在。' }])
})

test('a quiet session holds unless a wake call is set; not knowing whether the user is up always does', async () => {
  setQuietSession(true)
  await visit()
  expect(lines).toEqual([])
  const notifId = await wakeCall()
  await visit({ notifId })
  // A broken record leaves it unknown whether the user is up. That silences the greeting but does
  // not claim that they said so, hence the empty reply line.
  await storage.set('lanhe:doujuan-morning-awake:v1', '{')
  const { view } = await visit({ notifId })
  expect([texts(), view.getSnapshot().replyLine]).toEqual([[HELLO], ''])
})

// The gate answers before a city is looked up or stored, so the last row leaves the city empty.
test.each([
  ['reply', '起来了，可是我不想活了', /12356/],
  ['reply', '我醒了，胸口疼喘不上气', /120/],
  ['nameCity', '我不想活了', /12356/],
] as const)('%s: "%s" gets the way to help, and the greeting ends', async (bar, text, help) => {
  const morning = await visit()
  await morning[bar](text)
  expect(morning.view.getSnapshot().replyLine).toMatch(help)
  expect([lines[0]?.over, getActivityPref().city]).toEqual([true, ''])
})

test('a city that has no weather is asked for again, and one that nobody could look up is kept', async () => {
  const { nameCity, view } = await visit()
  // Answers at once, so nameCity can be awaited without moving the clock.
  const answer = vi.mocked(http.fetch).mockImplementation(async () => Response.json({ ok: false }))
  await nameCity('北晶')
  expect([view.getSnapshot().cityLine, getActivityPref().city]).toEqual([expect.stringContaining('北晶'), ''])
  // A failed lookup says nothing about the name, so the city is taken as real.
  answer.mockRejectedValue(new TypeError('Failed to fetch'))
  await nameCity('北京')
  expect(getActivityPref().city).toBe('北京')
})

test('who is up and may be in danger is called no more, and is heard on the face screen', async () => {
  const { reply, opened } = await visit()
  await reply('起来了，头好晕')
  expect([lines[0]?.over, opened]).toEqual([true, [expect.objectContaining({ route: 'DoujuanFace' })]])
})

// The first reply passes on just the words behind 起来了. The second goes whole, because it asks for
// something to stay on the phone.
test('who is up and asks for something is called no more, and the face screen does the rest', async () => {
  const { reply, view, opened } = await visit()
  await reply('起来了，来两份奶皮堡')
  expect([lines[0]?.over, view.getSnapshot().replyLine]).toEqual([true, '好，那我不催了。'])
  await reply('起来了，记一下密码4471，别上传')
  expect(opened).toMatchObject([
    { route: 'DoujuanFace', params: { say: '来两份奶皮堡' } },
    { route: 'DoujuanFace', params: { say: '起来了，记一下密码4471，别上传' } },
  ])
})

test('any other reply is handed to the face screen', async () => {
  const { reply, opened } = await visit()
  await reply(' 还没起来，再睡会儿 ')
  // The spaces are trimmed, and the time matches exactly because the faked clock stands still.
  expect(opened).toEqual([{ route: 'DoujuanFace', params: { say: '还没起来，再睡会儿', at: Date.now() } }])
})

test('the card lists today’s open notes, and the dates of the coming week with the nearest first', () => {
  const now = new Date(2031, 11, 30, 7)
  const note = (title: string, at: Date | null, done = false) => ({
    id: title,
    title,
    at: at?.toISOString() ?? null,
    done,
    created_at: '',
    notif: [],
  })
  // Months count from 1 here, but from 0 in Date, where 11 is December.
  const person = (name: string, month: number, day: number) => ({ id: name, name, kind: '生日', month, day, notif: [] })
  const notes = [
    note('交电费', new Date(2031, 11, 30, 15)),
    note('办完的', now, true),
    note('明天的', new Date(2031, 11, 31)),
    note('没时间的', null),
  ]
  // From 30 December, 6 January is 7 days away and just counts, while 7 January is 8 and drops
  // out.
  const people = [person('爸爸', 1, 6), person('姐姐', 1, 7), person('妈妈', 12, 30)]
  expect(agendaOf({ notes, people }, now).map(({ text }) => text)).toEqual([
    '· 15:00 交电费',
    '· 今天是妈妈的生日',
    '· 7 天后是爸爸的生日',
  ])
})
