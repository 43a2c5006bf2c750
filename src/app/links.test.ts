import { expect, test, vi } from 'vitest'
import { BREAKFAST_SAY } from '@/constants/sayings'
import type { NotificationResponse } from '@/platform/contract'
import { parseDoujuanUrl } from './links'

const AT = 1_700_000_000_000

test.each([
  ['lanhe://doujuan', 'DoujuanFace', { at: AT }],
  [' LANHE://DouJuan/face/?x=1#y ', 'DoujuanFace', { at: AT }],
  ['lanhe://doujuan?say=a&say=+%E4%BD%A0%E5%A5%BD+b+', 'DoujuanFace', { say: '你好 b', at: AT }],
  ['lanhe://doujuan/face?say=100%+a', 'DoujuanFace', { say: '100%+a', at: AT }],
  [`lanhe://doujuan/?say=+${'x'.repeat(250)}`, 'DoujuanFace', { say: 'x'.repeat(200), at: AT }],
  ['lanhe://doujuan/breakfast?say=a', 'DoujuanFace', { say: BREAKFAST_SAY, at: AT }],
  ['lanhe://doujuan/butler?ask=1=2', 'DoujuanButler', { ask: '1=2', at: AT }],
  ['lanhe://doujuan/alarm', 'DoujuanAlarm', undefined],
  ['lanhe://doujuan/morning//', 'DoujuanMorning', { at: AT }],
  ['lanhe://order/pickup', 'Pickup', undefined],
])('%s leads to %s', (link, route, params) => {
  expect(parseDoujuanUrl(link, AT)).toEqual({ route, params })
})

test.each([
  '',
  'doujuan/face',
  'https://doujuan/face',
  'lanhe://',
  'lanhe://doujuan/Face',
  'lanhe://order',
  'lanhe://x/face',
])('%s means nothing', (link) => expect(parseDoujuanUrl(link)).toBeNull())

// The navigator itself only runs where screens are drawn.
const went: unknown[] = []
vi.mock('@/services/navigation', () => ({
  navigator: { navigate: (...to: unknown[]) => went.push(to), getCurrentRoute: () => undefined },
  navigateWhenReady: (go: () => void) => go(),
  goFace: (_navigation: unknown, params: object) => went.push(['DoujuanFace', params]),
}))

/** The app just started: nothing in memory, storage as it was left. */
function start() {
  vi.resetModules()
  went.length = 0
  return import('./links')
}

const tap = (given: Partial<NotificationResponse>): NotificationResponse => ({
  id: 'n1',
  date: AT,
  action: 'default',
  data: {},
  payload: null,
  ...given,
})

test('one breakfast tap is one order, also when the platform hands it out again after a restart', async () => {
  const breakfast = tap({ action: 'order_breakfast', data: { kind: 'wake' } })
  const first = await start()
  await Promise.all([first.onNotificationTap(breakfast), first.onNotificationTap(breakfast)])
  expect(went).toEqual([['DoujuanFace', { say: BREAKFAST_SAY, at: expect.any(Number) }]])

  const second = await start()
  await second.onNotificationTap(breakfast)
  expect(went).toEqual([])
  await second.onNotificationTap({ ...breakfast, date: AT + 86_400_000 })
  expect(went).toHaveLength(1)
})

test.each<[string, Partial<NotificationResponse>, unknown[]]>([
  ['wake', { data: { kind: 'wake' } }, [['DoujuanMorning', { notifId: 'n1', at: expect.any(Number) }]]],
  ['weather', { data: { kind: 'weather' } }, [['DoujuanMorning', { at: expect.any(Number) }]]],
  ['bedtime', { data: { kind: 'bedtime' } }, [['WritingHome']]],
  ['weighing', { data: { kind: 'doujuan_slim' } }, [['DoujuanFace', { say: '我称好体重了', at: expect.any(Number) }]]],
  ['big news', { data: { kind: 'big_news' } }, []],
  ['a name that every object has', { data: { kind: 'constructor' } }, []],
  [
    'an announcement sent to everyone',
    { payload: { body: { kind: 'announcement', path: '/news?id=3' } } },
    [['Legal', { path: '/news?id=3', title: '岚禾活动' }]],
  ],
  ['an announcement that leads elsewhere', { data: { kind: 'announcement', path: 'javascript:alert(1)' } }, []],
])('a tap on %s', async (_kind, given, expected) => {
  const { onNotificationTap } = await start()
  await onNotificationTap(tap(given))
  expect(went).toEqual(expected)
})

test('words from outside are said only after the user has seen them', async () => {
  const { routeOutsideLink, routeLink } = await start()
  const { dialogs: shown } = await import('@/platform/dialogs')
  const show = vi.spyOn(shown, 'show').mockResolvedValueOnce(0).mockResolvedValue(1)
  const settle = () => new Promise((resolve) => setTimeout(resolve))
  routeOutsideLink('lanhe://doujuan/breakfast')
  await settle()
  expect(went).toEqual([])
  expect(show.mock.calls[0]?.[0].message).toContain(BREAKFAST_SAY)
  routeOutsideLink('lanhe://doujuan?say=hi')
  await settle()
  expect(went).toHaveLength(1)
  routeOutsideLink('lanhe://doujuan/alarm')
  routeOutsideLink('lanhe://doujuan/butler?ask=wake')
  routeLink('lanhe://doujuan/breakfast')
  await settle()
  expect(went).toHaveLength(4)
  expect(show).toHaveBeenCalledTimes(2)
})
