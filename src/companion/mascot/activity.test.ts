/*
 * Runs the preference store against records in `localStorage`, from load through change to what is
 * written back. `start` puts a record in place and imports the modules anew, since loading begins
 * on import. The setters return before their save is done, so stored results are polled with
 * `vi.waitFor`.
 */
import { afterEach, expect, test, vi } from 'vitest'

const KEY = 'lanhe_doujuan_activity_v1'
const DAY = 86_400_000

/** The app as it starts, with this record on the phone. */
async function start(stored?: unknown) {
  if (stored !== undefined) localStorage.setItem(KEY, JSON.stringify(stored))
  // The preferences and the form of address live in module state, so both modules are imported
  // after one reset and share the same fresh instances.
  vi.resetModules()
  return { ...(await import('./activity')), ...(await import('./callForm')) }
}

const written = () => JSON.parse(localStorage.getItem(KEY) ?? 'null')

afterEach(() => vi.restoreAllMocks())

test('a stored record is narrowed field by field', async () => {
  // The unknown level and the values of a wrong type fall back to defaults, 主人 becomes empty, and
  // `firstMetAt` is taken from `lastSeenAt`.
  const app = await start({ level: 'sleepy', call: '主人', weatherOn: 'yes', lastSeenAt: 5, quietUntil: 'x', other: 1 })
  await app.whenLoaded()
  expect(app.getActivityPref()).toEqual({
    level: 'gentle',
    quietUntil: 0,
    dndUntil: 0,
    call: '',
    city: '',
    weatherOn: null,
    lastSeenAt: 5,
    firstMetAt: 5,
  })
})

test('the form of address goes into every line', async () => {
  const app = await start({})
  await app.whenLoaded()
  expect(app.petText('主人好')).toBe('主人好')
  app.setCall('老 王')
  expect(app.petText('主人，主人！')).toBe('老王，老王！')
  expect(app.withCall('主人，起床啦！')).toBe('老王，起床啦！')
  expect(app.petText(undefined)).toBe('')
  app.setCall('七个字的名字啊')
  expect(app.petText('主人好')).toBe('主人好')
})

test('a change made before the load keeps the stored record and is not undone by it', async () => {
  const app = await start({ level: 'lively', call: '老王', firstMetAt: 7 })
  // Both changes are kept in a list and made again on top of the record once it is read.
  app.setCity(' 北京市 ')
  app.markSeen(100)
  await app.whenLoaded()
  expect(app.getActivityPref()).toMatchObject({
    level: 'lively',
    call: '老王',
    city: '北京',
    firstMetAt: 7,
    lastSeenAt: 100,
  })
  await vi.waitFor(() => expect(written()).toEqual(app.getActivityPref()))
})

test('a record that could not be read at start is not replaced by defaults', async () => {
  // Only the first read fails, which is the load; the save after the change reads again and finds
  // the record.
  vi.spyOn(localStorage, 'getItem').mockImplementationOnce(() => {
    throw new Error('busy')
  })
  const app = await start({ call: '老王' })
  await app.whenLoaded()
  expect(app.getActivityPref().call).toBe('')
  app.setActivityLevel('lively')
  await vi.waitFor(() => expect(written()).toMatchObject({ call: '老王', level: 'lively' }))
})

test('a change keeps what another tab has stored meanwhile', async () => {
  const app = await start({ call: '老王' })
  await app.whenLoaded()
  localStorage.setItem(KEY, JSON.stringify({ call: '小李' }))
  app.setCity('北京')
  await vi.waitFor(() => expect(written()).toMatchObject({ call: '小李', city: '北京' }))
  expect(app.petText('主人好')).toBe('小李好')
})

test('quiet and do-not-disturb', async () => {
  const app = await start({ level: 'lively' })
  await app.whenLoaded()
  const now = Date.now()

  // Zero days is raised to one.
  app.quietForDays(0, now)
  expect(app.getActivityPref()).toMatchObject({ level: 'lively', quietUntil: now + DAY, dndUntil: now + DAY })
  app.quietForDays(30, now)
  // The later end wins, so these 24 hours don't shorten the 30 days.
  app.quietFor24h(now)
  expect(app.getActivityPref().quietUntil).toBe(now + 30 * DAY)
  expect(app.getActivity()).toBe('quiet')

  // A name that every plain object inherits must not pass for a level.
  app.setActivityLevel('constructor')
  expect(app.getActivity()).toBe('quiet')
  app.setActivityLevel('lively')
  expect(app.getActivityPref()).toMatchObject({ quietUntil: 0, dndUntil: now + 30 * DAY })
  app.clearQuiet()
  expect(app.getActivityPref().dndUntil).toBe(0)
})

test('visits and days together', async () => {
  const app = await start()
  await app.whenLoaded()
  // One minute before local midnight: two minutes later is already day 2, because calendar days
  // are counted, not spans of 24 hours.
  const evening = new Date(2026, 4, 1, 23, 59).getTime()
  expect(app.markSeen(evening)).toBe(Number.POSITIVE_INFINITY)
  expect(app.markSeen(evening + 60_000)).toBe(60_000)
  expect(app.daysTogether(evening)).toBe(1)
  expect(app.daysTogether(evening + 120_000)).toBe(2)
})
