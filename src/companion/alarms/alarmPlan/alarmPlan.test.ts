import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const KEY = 'lanhe:doujuan-alarm:v1'
const REFUSED = new Error('refused')

beforeEach(() => localStorage.setItem('browser.notifications.permission', 'granted'))
afterEach(() => vi.useRealTimers())

/** The app just started: nothing in memory, storage and schedules as they were left. */
async function start() {
  vi.resetModules()
  const { storage } = await import('@/platform/storage')
  const { notifications } = await import('@/platform/notifications')
  const ringing = async () =>
    (await notifications.scheduled()).map(
      ({ content, trigger }) =>
        `${content.data?.kind} ${'hour' in trigger ? `${trigger.hour}:${trigger.minute}` : 'once'}`,
    )
  const strayWake = (hour: number, minute: number) =>
    notifications.schedule({ title: '', body: '', data: { kind: 'wake' } }, { type: 'daily', hour, minute })
  return { ...(await import('./alarmPlan')), storage, notifications, ringing, strayWake }
}

const stepsOf = ({ errors }: { errors?: { step: string }[] }) => errors?.map(({ step }) => step)

test('the wake call has the text of the day, the form of address, its channel and the breakfast button', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 3, 12) })
  const { applyAlarm, notifications, onAlarmChanged, setAlarmHooks } = await start()
  ;(await import('@/companion/mascot/callForm')).syncCall('老板')
  const changed = vi.fn()
  onAlarmChanged(changed)
  setAlarmHooks({ decorateWake: () => Promise.reject(REFUSED) })
  await applyAlarm({ wakeOn: true })
  expect((await notifications.scheduled())[0]?.content).toEqual({
    title: '豆卷叫你起床',
    body: '老板，起床啦！早饭别空着肚子。',
    data: { kind: 'wake' },
    categoryId: 'doujuan-wake',
    channelId: 'doujuan-alarm',
  })
  expect(changed).toHaveBeenCalledOnce()
})

test('of three quick calls the last applies them all, and only it tells errors', async () => {
  const { applyAlarm, ringing } = await start()
  const results = await Promise.all([{ wakeOn: true }, { bedOn: true }, { wakeHour: 6 }].map(applyAlarm))
  expect(results.map(stepsOf)).toEqual([undefined, undefined, []])
  expect(await ringing()).toEqual(['bedtime 22:30', 'wake 6:0'])
})

test.each([
  ['permission', 'permission'],
  ['ensureChannel', 'channel'],
  ['schedule', 'schedule_wake'],
] as const)('when %s throws, the wake call is off with an error', async (call, step) => {
  const { applyAlarm, notifications, peekAlarm } = await start()
  vi.spyOn(notifications, call).mockRejectedValue(REFUSED)
  expect(stepsOf(await applyAlarm({ wakeOn: true }))).toEqual([step])
  expect(await peekAlarm()).toMatchObject({ wakeOn: false, wakeId: '' })
})

test('a plan that cannot be read is not acted on, and the refused change does not come back', async () => {
  const { applyAlarm, loadAlarm, sweepStrayPlans, storage, ringing } = await start()
  await applyAlarm({ wakeOn: true })
  const get = vi.spyOn(storage, 'get').mockRejectedValue(REFUSED)
  expect(await applyAlarm({ bedOn: true })).toMatchObject({ wakeOn: true, bedOn: false, errors: [{ step: 'save' }] })
  expect(stepsOf(await loadAlarm())).toEqual(['read'])
  expect(await sweepStrayPlans()).toEqual({ known: false, left: null })
  expect(await ringing()).toEqual(['wake 7:0'])
  get.mockRestore()
  await applyAlarm({ wakeHour: 8 })
  expect(await ringing()).toEqual(['wake 8:0'])
})

test('after a failed save the old wake call is back, and no sweep takes it for a stray', async () => {
  const { applyAlarm, sweepStrayPlans, verifyAlarmPlans, storage, ringing } = await start()
  await applyAlarm({ wakeOn: true })
  vi.spyOn(storage, 'set').mockRejectedValueOnce(REFUSED)
  expect(await applyAlarm({ wakeHour: 8 })).toMatchObject({
    wakeHour: 7,
    errors: [{ message: '设置没存住，刚排的提醒已撤回，原来的提醒已按原时间排回，请再试一次' }],
  })
  expect((await verifyAlarmPlans()).wake).toBe('ok')
  await sweepStrayPlans()
  expect(await ringing()).toEqual(['wake 7:0'])
})

test('a write that vanished is a failed save, and one that only lost its answer is none', async () => {
  const { applyAlarm, storage, ringing } = await start()
  const { set } = storage
  vi.spyOn(storage, 'set')
    .mockResolvedValueOnce()
    .mockImplementationOnce((key, value) => set(key, value).then(() => Promise.reject(REFUSED)))
  expect(stepsOf(await applyAlarm({ wakeOn: true }))).toEqual(['save'])
  expect(stepsOf(await applyAlarm({ wakeOn: true, wakeHour: 8 }))).toEqual([])
  expect(await ringing()).toEqual(['wake 8:0'])
})

test('a change that was written counts, also when it cannot be read back', async () => {
  const { applyAlarm, storage, ringing } = await start()
  await applyAlarm({ wakeOn: true })
  const { get, set } = storage
  storage.set = async (key, value) => {
    await set(key, value)
    storage.get = async () => {
      storage.get = get
      throw REFUSED
    }
  }
  expect(await applyAlarm({ wakeHour: 9 })).toMatchObject({ wakeHour: 9, errors: [] })
  storage.set = set
  await applyAlarm({ bedOn: true })
  expect(await ringing()).toEqual(['wake 9:0', 'bedtime 22:30'].sort())
})

test('a stale id that cannot be cancelled does not stand in for the wake call', async () => {
  localStorage.setItem(KEY, '{"wakeOn":true,"wakeId":"gone"}')
  const { applyAlarm, notifications, ringing } = await start()
  vi.spyOn(notifications, 'cancel').mockRejectedValue(REFUSED)
  expect(stepsOf(await applyAlarm({ bedOn: true }))).toEqual([])
  expect(await ringing()).toEqual(['bedtime 22:30', 'wake 7:0'])
})

test('what could be neither saved nor withdrawn is named, and gone after a restart', async () => {
  const { applyAlarm, storage, notifications } = await start()
  await applyAlarm({ wakeOn: true })
  vi.spyOn(storage, 'set').mockRejectedValue(REFUSED)
  vi.spyOn(notifications, 'cancel').mockRejectedValue(REFUSED)
  const result = await applyAlarm({ wakeHour: 8 })
  expect(result.wakeHour).toBe(7)
  expect(result.errors?.[0]?.message).toContain('（系统里现在是叫醒 07:00、08:00）')
  const { loadAlarm, ringing } = await start()
  expect(await loadAlarm()).toMatchObject({ wakeHour: 7 })
  expect(await ringing()).toEqual(['wake 7:0'])
})

test('alarms that went off and resist are not told as on when the phone did not keep that', async () => {
  const { applyAlarm, peekAlarm, storage, notifications } = await start()
  await applyAlarm({ wakeOn: true, bedOn: true })
  vi.spyOn(notifications, 'permission').mockRejectedValue(REFUSED)
  vi.spyOn(notifications, 'cancel').mockRejectedValue(REFUSED)
  const { set } = storage
  let saves = 0
  storage.set = (key, value) => (key === KEY && ++saves > 1 ? Promise.reject(REFUSED) : set(key, value))
  const result = await applyAlarm({ wakeOn: false })
  expect(result).toMatchObject({ bedOn: false, lost: ['bed'], errors: [{ step: 'permission' }, { step: 'cancel' }] })
  expect(result).toMatchObject(await peekAlarm())
})

test('a second wake call is a stray until it is swept; a sweep during an apply spares the new alarm', async () => {
  const { applyAlarm, sweepStrayPlans, verifyAlarmPlans, strayWake, storage, ringing } = await start()
  const { wakeId } = await applyAlarm({ wakeOn: true })
  const id = await strayWake(5, 15)
  expect(await verifyAlarmPlans()).toMatchObject({
    wake: 'stray',
    bed: 'off',
    strays: [id],
    plans: {
      wake: [
        { id: wakeId, stray: false },
        { id, hour: 5, minute: 15, stray: true },
      ],
    },
  })
  expect(await sweepStrayPlans()).toEqual({ known: true, left: 0 })

  const { set } = storage
  let sweep: Promise<unknown> | undefined
  storage.set = async (key, value) => {
    sweep = sweepStrayPlans()
    await new Promise((resolve) => setTimeout(resolve))
    return set(key, value)
  }
  await applyAlarm({ wakeHour: 8 })
  await sweep
  expect(await ringing()).toEqual(['wake 8:0'])
})

test('an app that was killed in the middle of a change drops the old alarm at its start, and never the only one', async () => {
  const before = await start()
  await before.applyAlarm({ wakeOn: true })
  vi.spyOn(before.notifications, 'cancel').mockReturnValue(new Promise(() => {}))
  void before.applyAlarm({ wakeHour: 8 })
  await vi.waitFor(async () => expect(await before.peekAlarm()).toMatchObject({ wakeHour: 8 }))
  expect(await before.ringing()).toEqual(['wake 7:0', 'wake 8:0'])
  const { dropLeftovers, ringing } = await start()
  await dropLeftovers()
  expect(await ringing()).toEqual(['wake 8:0'])
  localStorage.setItem(KEY, '{"wakeOn":true,"wakeId":"gone"}')
  await (await start()).dropLeftovers()
  expect(await ringing()).toEqual(['wake 8:0'])
})

test.each([
  ['nothing stored: it is adopted', null, false, { wakeOn: true, wakeHour: 6, wakeMinute: 45 }, 1],
  ['stored as off: it is cancelled', '{}', false, { wakeOn: false }, 0],
  ['a damaged record stored: it is adopted', '{"wakeOn":tr', false, { wakeOn: true, wakeHour: 6, wakeMinute: 45 }, 1],
  ['off, and it resists: it shows as on', '{}', true, { wakeOn: true, wakeHour: 6, errors: [{ step: 'orphan' }] }, 1],
  ['a bedtime that is gone from the phone goes off', '{"bedOn":true,"bedId":"x"}', false, { bedOn: false }, 0],
])('a load finds a wake call at 06:45; %s', async (_case, stored, resists, expected, left) => {
  const { loadAlarm, peekAlarm, strayWake, notifications, ringing } = await start()
  if (stored) localStorage.setItem(KEY, stored)
  await strayWake(6, 45)
  if (resists) vi.spyOn(notifications, 'cancel').mockRejectedValue(REFUSED)
  const loaded = await loadAlarm()
  expect(loaded).toMatchObject(expected)
  expect(loaded).toMatchObject(await peekAlarm())
  expect(await ringing()).toHaveLength(left)
})

test('a wake call whose record is damaged outlasts the next start, and a new bedtime', async () => {
  await (await start()).applyAlarm({ wakeOn: true })
  localStorage.setItem(KEY, localStorage.getItem(KEY)!.slice(0, -5))
  const { applyAlarm, dropLeftovers, ringing } = await start()
  await dropLeftovers()
  await applyAlarm({ bedOn: true })
  expect(await ringing()).toEqual(['bedtime 22:30', 'wake 7:0'])
})

test('the first-bedtime invitation is placed once, and withdrawn by an unsaved plan or a real bedtime', async () => {
  const { applyAlarm, ensureFirstBedtime, storage, ringing } = await start()
  vi.spyOn(storage, 'set').mockRejectedValueOnce(REFUSED)
  expect((await ensureFirstBedtime()).errors?.[0]?.message).toBe('首次睡前提醒没存住，已撤回')
  expect(await ringing()).toEqual([])
  await Promise.all([ensureFirstBedtime(), ensureFirstBedtime()])
  expect(await ringing()).toEqual(['bedtime once'])
  await applyAlarm({ bedOn: true })
  expect(await ringing()).toEqual(['bedtime 22:30'])
})

test('turning the wake call off voids the gentle tone, even when its record can be neither removed nor replaced', async () => {
  const { applyAlarm, storage } = await start()
  const { saveWakeTone, loadWakeTone, lastWakeToneClear } = await import('../wakeTone')
  await saveWakeTone({ tone: 'gentle', toneNote: '轻一点' })
  const { set } = storage
  storage.remove = () => Promise.reject(REFUSED)
  storage.set = (key, value) => (key.includes('wake-tone:') ? Promise.reject(REFUSED) : set(key, value))
  await applyAlarm({ wakeOn: false })
  expect(await lastWakeToneClear()).toBe(false)
  expect(await loadWakeTone()).toBeNull()
  await start()
  expect(await (await import('../wakeTone')).loadWakeTone()).toBeNull()
})
