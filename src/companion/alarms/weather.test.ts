import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAiConsent, subscribeAiConsent } from '@/api/consent'
import { setActivityLevel, setCity } from '@/companion/mascot/activity'
import { pause } from '@/lib/pause'
import { http } from '@/platform/http'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { applyAlarm } from './alarmPlan/alarmPlan'
import { markOpened, quietNudges, scheduleStoriesNudge } from './stories'
import { fetchWeather, refreshWeatherCare } from './weather'

const WEATHER = { ok: true, today: { pet: '主人，今天晴。' }, tomorrow: { pet: '主人，明天小雨，比今天冷。' } }

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 3, 20) })
  vi.spyOn(http, 'fetch').mockImplementation(async () => Response.json(WEATHER))
  localStorage.setItem('browser.notifications.permission', 'granted')
  await setAiConsent(true)
  setActivityLevel('gentle')
  setCity('北京')
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const held = async (kind: string) => (await notifications.scheduled()).filter((one) => one.content.data?.kind === kind)

test.each([
  [{ wakeOn: true, wakeHour: 6, wakeMinute: 20 }, 6, 21],
  [{ wakeOn: true, wakeHour: 6, wakeMinute: 59 }, 6, 59],
  [{ wakeOn: false }, 7, 30],
])('with %o the notice tells the weather of the day on which it is read, at %i:%i', async (patch, hour, minute) => {
  await applyAlarm(patch)
  const at = new Date(2026, 4, 4, hour, minute)
  expect(await refreshWeatherCare()).toEqual({ scheduled: true, at, body: '主人，今天小雨，比昨天冷。' })
})

test('there is one notice, however refreshes overlap or cancels fail, and it stays while the server is away', async () => {
  await Promise.all([refreshWeatherCare(), refreshWeatherCare()])
  vi.spyOn(notifications, 'cancel').mockRejectedValueOnce(new Error('refused'))
  await refreshWeatherCare()
  vi.mocked(http.fetch).mockRejectedValue(new Error('offline'))
  expect(await refreshWeatherCare()).toEqual({ scheduled: false, reason: 'no_weather' })
  expect(await held('weather')).toHaveLength(1)
})

test('without fresh weather a notice stays only while the wake call does', async () => {
  await applyAlarm({ wakeOn: true, wakeHour: 5, wakeMinute: 30 })
  await refreshWeatherCare()
  vi.mocked(http.fetch).mockRejectedValue(new Error('offline'))
  await applyAlarm({ bedOn: true })
  const get = vi.spyOn(storage, 'get').mockRejectedValue(new Error('refused'))
  await refreshWeatherCare()
  get.mockRestore()
  await refreshWeatherCare()
  expect(await held('weather')).toHaveLength(1)
  await applyAlarm({ wakeHour: 6 })
  await refreshWeatherCare()
  expect(await held('weather')).toEqual([])
})

test('quick changes share one request, and the notice follows the last', async () => {
  vi.mocked(http.fetch)
    .mockClear()
    .mockImplementation(() => pause(50).then(() => Response.json(WEATHER)))
  const refreshes = [4, 5, 6].map((wakeHour) => applyAlarm({ wakeOn: true, wakeHour }).then(refreshWeatherCare))
  await Promise.all(refreshes)
  expect(http.fetch).toHaveBeenCalledOnce()
  expect(await held('weather')).toMatchObject([{ trigger: { at: new Date(2026, 4, 4, 6, 1).getTime() } }])
})

test('a wish for quiet beats a refresh that is waiting for the server', async () => {
  await Promise.all([refreshWeatherCare(), scheduleStoriesNudge()])
  vi.mocked(http.fetch).mockImplementation(async () => {
    setActivityLevel('quiet')
    await quietNudges()
    return Response.json(WEATHER)
  })
  expect(await refreshWeatherCare()).toEqual({ scheduled: false, reason: 'off' })
  expect(await notifications.scheduled()).toEqual([])
})

test('without consent only weather that was asked for raises the question', async () => {
  await setAiConsent(false)
  let asking = false
  subscribeAiConsent((status) => {
    asking = status.asking
  })
  await refreshWeatherCare()
  expect(asking).toBe(false)
  expect(await fetchWeather('北京')).toBeNull()
  expect(asking).toBe(true)
})

test('the stories nudge counts what others wrote and the user has not opened', async () => {
  await Promise.all([markOpened('a'), markOpened('b')])
  const posts = [{ id: 'a' }, { id: 'b' }, { id: 'c', author: { id: 7 } }, { id: 'd', author: { id: 8 } }, null]
  await scheduleStoriesNudge()
  expect(await scheduleStoriesNudge(posts, '7')).toEqual({ scheduled: true, at: new Date(2026, 4, 4, 20), n: 1 })
  expect((await held('stories')).map(({ content }) => content.body)).toEqual([
    '主人，豆卷听到了1个新故事，要来听听吗？',
  ])
})
