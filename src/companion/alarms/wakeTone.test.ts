import { afterEach, expect, test, vi } from 'vitest'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import {
  hushTodayWake,
  loadWakeTone,
  markMorningAwake,
  morningAwakeToday,
  retireWakeTone,
  saveWakeTone,
} from './wakeTone'

afterEach(() => vi.restoreAllMocks())

test('a tone saved before a retirement is void, one saved just after it holds', async () => {
  await saveWakeTone({ tone: 'gentle', toneNote: '轻一点' })
  vi.spyOn(storage, 'remove').mockRejectedValueOnce(new Error('refused'))
  expect(await retireWakeTone()).toBe(true)
  expect(await loadWakeTone()).toBeNull()
  await Promise.all([retireWakeTone(), saveWakeTone({ tone: 'gentle', toneNote: '一二三四五六七八九十一二三' })])
  expect((await loadWakeTone())?.toneNote).toBe('一二三四五六七八九十一二')
  await saveWakeTone({ tone: 'normal' })
  expect(await loadWakeTone()).toBeNull()
})

test('while the epoch cannot be read, a retired tone stays void and no new one is told as saved', async () => {
  localStorage.setItem('lanhe:doujuan-wake-tone:v1', '{"tone":"gentle","epoch":0}')
  vi.resetModules()
  const restarted = await import('./wakeTone')
  const phone = (await import('@/platform/storage')).storage
  const { get } = phone
  phone.get = (key) => (key.includes('epoch') ? Promise.reject(new Error('refused')) : get(key))
  expect(await restarted.loadWakeTone()).toBeNull()
  expect(await restarted.saveWakeTone({ tone: 'gentle' })).toBe(false)
})

test('the morning mark counts on its day and for its wake call', async () => {
  const morning = new Date(2026, 0, 5, 7).getTime()
  expect(await morningAwakeToday('A', morning)).toBe(false)
  await markMorningAwake('A', morning)
  expect(await Promise.all(['A', '', 'B'].map((id) => morningAwakeToday(id, morning)))).toEqual([true, true, false])
  expect(await morningAwakeToday('A', morning + 86_400_000)).toBe(false)
  vi.spyOn(storage, 'get').mockRejectedValue(new Error('refused'))
  expect(await morningAwakeToday('A', morning)).toBeNull()
})

test('hushing takes only wake calls out of the tray, and owns up to what it could not', async () => {
  const shown = ['wake', 'weather', 'wake'].map((kind, id) => ({
    id: String(id),
    content: { title: '', body: '', data: { kind } },
  }))
  vi.spyOn(notifications, 'shown').mockResolvedValue(shown)
  expect(await hushTodayWake()).toEqual({ dismissed: 2, ok: true })
  vi.spyOn(notifications, 'dismiss').mockRejectedValueOnce(new Error('refused'))
  expect(await hushTodayWake()).toEqual({ dismissed: 1, ok: false })
})
