import { afterEach, expect, test, vi } from 'vitest'
import { clearQuiet, quietFor24h } from '@/companion/mascot/activity'
import { http } from '@/platform/http'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { planBigNews, refreshBigNews } from './bigNews'
import { quietNudges } from './stories'

const at = (hour: number, minute = 0, second = 0) => new Date(2026, 4, 3, hour, minute, second).getTime()
const NOW = at(7)
const item = (id: string, time: number) => ({ id, body: ' 新菜 ', notify_at: new Date(time).toISOString() })

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('two are placed and the third waits; night, too soon and no time are missed for good', () => {
  const bad = [
    item('late', at(22)),
    item('early', at(7, 59)),
    { id: 'when', body: 'x' },
    { id: 'blank', body: ' ' },
    null,
  ]
  const good = ['constructor', 'constructor', 'b', 'c'].map((id) => item(id, at(12)))
  const { schedule, registry } = planBigNews([...bad, ...good], {}, NOW)
  expect(schedule).toEqual(['constructor', 'b'].map((id) => ({ id, title: '豆卷', body: '新菜', at: at(12) })))
  expect(Object.keys(registry)).toEqual(['late', 'early', 'when'])
  expect(planBigNews([item('late', at(12)), item('soon', at(9, 0, 30))], registry, at(9)).schedule).toEqual([])
})

test('the registry keeps the 50 latest', () => {
  const old = Array.from({ length: 60 }, (_, index) => [`n${index}`, { nid: null, at: index, state: 'missed' }])
  const kept = Object.keys(planBigNews([], Object.fromEntries(old), NOW).registry)
  expect([kept.length, kept.at(-1)]).toEqual([50, 'n10'])
})

test('an item is placed once, whatever overlaps or is not stored, and withdrawn when the server drops it', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
  localStorage.setItem('browser.notifications.permission', 'granted')
  let items = [item('a', at(12))]
  vi.spyOn(http, 'fetch').mockImplementation(async () => Response.json({ items }))
  vi.spyOn(storage, 'set').mockRejectedValueOnce(new Error('full'))
  vi.spyOn(notifications, 'scheduled').mockResolvedValueOnce([]).mockRejectedValueOnce(new Error('refused'))
  await Promise.all([refreshBigNews(), refreshBigNews()])
  expect(await notifications.scheduled()).toHaveLength(1)
  items = []
  expect(await refreshBigNews()).toEqual({ ok: true, scheduled: 0, cancelled: 1 })
  expect(await notifications.scheduled()).toEqual([])
})

test('whoever wants quiet hears no news that was placed before, and hears it if the quiet ends in time', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
  localStorage.setItem('browser.notifications.permission', 'granted')
  vi.spyOn(http, 'fetch').mockImplementation(async () => Response.json({ items: [item('quiet', at(12))] }))
  await refreshBigNews()
  quietFor24h()
  await quietNudges()
  await refreshBigNews()
  expect(await notifications.scheduled()).toEqual([])
  clearQuiet()
  await refreshBigNews()
  expect(await notifications.scheduled()).toHaveLength(1)
})
