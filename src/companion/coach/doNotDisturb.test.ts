/*
 * Takes the companion through leaving and coming back, and compares what stands afterwards in
 * three places: the quiet setting, the guest's slim record and the scheduled notifications. The
 * hook puts both alarms and the weigh-in reminder on before a test begins, so that a restored
 * state can be held against `ALL_ON`. In between, a test may change the permission, the signed-in
 * user or the stored record, to show what coming back depends on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { applyAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { bodyVoice } from './bodyCommands/bodyCommands'
import { dndActive, dndCheckinDue, dndState, doNotDisturb, resumeFromDnd, unrestoredLine } from './doNotDisturb'
import { emptyRecord } from './rules/record'
import { setSlimRemind } from './slimRemind'
import { loadSlim, saveSlim } from './slimStore/slimStore'

const permit = (granted: boolean) =>
  localStorage.setItem('browser.notifications.permission', granted ? 'granted' : 'denied')

/**
 * Reads the guest's record whoever has resumed. The kinds are sorted, so the order of scheduling
 * doesn't matter, and an expected list must be alphabetical.
 */
const standing = async () => ({
  quiet: dndActive(),
  paused: (await loadSlim(null)).profile.paused,
  kinds: (await notifications.scheduled()).map(({ content }) => content.data?.kind).sort(),
})

const ALL_ON = { quiet: false, paused: false, kinds: ['bedtime', 'doujuan_slim', 'wake'] }

beforeEach(async () => {
  // Permission comes first: without it the alarms and the reminder could not be placed.
  permit(true)
  await applyAlarm({ wakeOn: true, bedOn: true })
  await setSlimRemind(true, 6, 45)
})
afterEach(() => void vi.restoreAllMocks())

test('all but the wake alarm stops; coming back restores what was on before the first request', async () => {
  await notifications.schedule(
    { title: '', body: '', data: { kind: 'stories' } },
    { type: 'date', at: Date.now() + 1e6 },
  )
  expect(await doNotDisturb(null)).toMatchObject({ quiet: true, coaching: true, bedtime: true, repeated: false })
  // Polled, because `doNotDisturb` doesn't wait for the nudges to be cancelled: the story may
  // still be scheduled when it resolves.
  await expect.poll(standing).toEqual({ quiet: true, paused: true, kinds: ['wake'] })
  const { since } = await dndState(null)
  await doNotDisturb(null)
  expect(await dndState(null)).toMatchObject({ on: true, since, repeated: 1, checkinDue: false })

  expect(await resumeFromDnd(null)).toEqual({
    quiet: true,
    coaching: true,
    slimRemind: true,
    bedtime: true,
    missing: [],
  })
  expect(await standing()).toEqual(ALL_ON)
  // The first return stored `dnd: null`, so a second finds nothing to restore and gives null, not
  // false.
  expect(await resumeFromDnd(null)).toMatchObject({ coaching: true, slimRemind: null, bedtime: null })
})

test('reminders that were set again meanwhile stop with the next request, and come back, whoever has signed in', async () => {
  await applyAlarm({ bedOn: false })
  await setSlimRemind(false)
  await doNotDisturb(null)
  await applyAlarm({ bedOn: true })
  await setSlimRemind(true)
  await doNotDisturb(null)
  expect((await standing()).kinds).toEqual(['wake'])
  // User 7's record holds no `dnd`. The reminders still come back, because their resting is noted
  // beside the alarm and the reminder, not in the record.
  expect((await resumeFromDnd({ id: '7' })).missing).toEqual([])
  // The guest stays paused, since only the record of user 7 was resumed.
  expect(await standing()).toEqual({ quiet: false, paused: true, kinds: ALL_ON.kinds })
})

test('what an earlier version stored is restored, too', async () => {
  await applyAlarm({ bedOn: false })
  await setSlimRemind(false)
  // With both reminders switched off beforehand, these flags in `prev` are what `resumeFromDnd`
  // falls back on.
  const prev = { slimRemind: true, bedOn: true, paused: false }
  const dnd = { since: 1, days: 7, prev, repeated: 0 }
  await saveSlim(null, { ...emptyRecord(), profile: { paused: true, dnd } })
  await resumeFromDnd(null)
  expect(await standing()).toEqual(ALL_ON)
})

test('coming back before the leaving is through still restores everything', async () => {
  // Neither call is awaited before the other starts. Without the queue, coming back could read the
  // record before `dnd` is in it.
  await Promise.all([doNotDisturb(null), resumeFromDnd(null)])
  expect(await standing()).toEqual(ALL_ON)
})

test('what was off stays off', async () => {
  // Stored as `prev.paused`, which coming back puts in place again instead of simply ending the
  // pause.
  await saveSlim(null, { ...emptyRecord(), profile: { paused: true } })
  await applyAlarm({ bedOn: false })
  await doNotDisturb(null)
  await resumeFromDnd(null)
  expect(await standing()).toEqual({ quiet: false, paused: true, kinds: ['doujuan_slim', 'wake'] })
})

test.each([
  ['turns out to be a minor', '15'],
  ['gives up the coaching', '不想减肥了'],
])('who %s meanwhile stays paused, and is not called to the scale', async (_who, text) => {
  await doNotDisturb(null)
  await bodyVoice(text, { user: null, pending: 'age' })
  // The weigh-in reminder is not attempted here, which gives null; only a failed attempt counts as
  // missing.
  expect((await resumeFromDnd(null)).missing).toEqual([])
  expect(await standing()).toEqual({ quiet: false, paused: true, kinds: ['bedtime', 'wake'] })
})

test('a second request that could not read the record does not forget what was on before the first', async () => {
  await doNotDisturb(null)
  // Fails once only, so the second request sees no earlier `dnd`, while the return can read the
  // one that the first request stored.
  vi.spyOn(storage, 'get').mockRejectedValueOnce(new Error('busy'))
  await doNotDisturb(null)
  await resumeFromDnd(null)
  expect(await standing()).toEqual(ALL_ON)
})

test('reminders that the phone no longer allows are told as missing', async () => {
  await doNotDisturb(null)
  permit(false)
  const resumed = await resumeFromDnd(null)
  // The wake call is among them although it never rested: restoring bedtime places both alarms
  // anew.
  expect(resumed.missing).toEqual(['早上称体重提醒', '睡前提醒', '叫醒'])
  expect(unrestoredLine(resumed)).toContain('叫醒没能重新排上')
})

test('a wake call that the phone no longer allows is told as lost, and one that stays is not', async () => {
  expect((await doNotDisturb(null)).loss).toBe('')
  // Bedtime must be on again, since `doNotDisturb` places the alarms anew only when it has a
  // bedtime to switch off.
  await resumeFromDnd(null)
  permit(false)
  expect((await doNotDisturb(null)).loss).toContain('现在关着')
})

test('an unreadable record stays as it is, and the other areas still go quiet', async () => {
  localStorage.setItem('lanhe_slim_v1:guest', '{')
  expect(await doNotDisturb(null)).toMatchObject({ quiet: true, coaching: false, bedtime: true })
  // No `dnd` can be read here, so `coaching` comes from `readFailed` and tells that the record was
  // not reached.
  expect(await resumeFromDnd(null)).toMatchObject({ quiet: true, coaching: false })
  expect(localStorage.getItem('lanhe_slim_v1:guest')).toBe('{')
})

test('the check-in is due after the days that were asked for', () => {
  // `since` is 1 because 0 would count as not set. Seven days are 168 hours, and the check-in is
  // due at exactly that distance, not an hour before.
  const dueAfter = (hours: number) => dndCheckinDue({ since: 1, days: 7 }, 1 + hours * 3_600_000)
  expect([dueAfter(167), dueAfter(168)]).toEqual([false, true])
})
