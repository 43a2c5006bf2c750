/*
 * Runs the body tools against the real record store and checks both what they return and what is
 * stored afterwards. Most cases store a profile with one weigh-in, call a tool through `applyExec`
 * as the guest user, and load the record again. The clock stands still at one Monday morning, so
 * time stamps can be compared exactly and the plan of the day is known. Failing writes are played
 * by a storage mock that rejects once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { currentConsentEpoch } from '@/companion/safety/bodyPrivacy'
import type { Fields } from '@/lib/shape'
import { storage } from '@/platform/storage'
import { setCloudBodyConsent } from '../bodyConsent'
import { morningBody } from '../morningEvening'
import { emptyRecord, type SlimProfile } from '../rules/record'
import { loadSlim, saveSlim } from '../slimStore/slimStore'
import { applyExec, type ExecOptions } from './bodyTools'

/**
 * Months count from 0, so this is 19 January, 8:00 local time. Local time keeps it a Monday
 * morning in any time zone.
 */
const MONDAY = new Date(2026, 0, 19, 8).getTime()

const run = (tool: string, args: Fields = {}, options?: ExecOptions) => applyExec(tool, args, {}, null, options)
/**
 * One weigh-in at the frozen time, 70 kg unless told otherwise. It is thus also today's weight,
 * which a later `log_weight` replaces.
 */
const given = (profile: SlimProfile, kg = 70) =>
  saveSlim(null, { ...emptyRecord(), profile, weights: [{ t: MONDAY, v: kg }] })
const stored = () => loadSlim(null)
/**
 * Matches by a part of the line, so the rest of the wording may change without breaking a test.
 */
const failure = (words: string) => [{ line: expect.stringContaining(words), failed: true }]

beforeEach(() => void vi.useFakeTimers({ now: MONDAY }))
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('the server’s result holds over the model’s arguments, and a retry writes nothing twice', async () => {
  // `kcal` is in both places and the server's 449.6 wins, rounded to 450. `what` is only in the
  // arguments and comes from there. The unusable protein becomes 0.
  const log = (retry: boolean) =>
    applyExec('log_meal', { what: '面', kcal: 1 }, { kcal: 449.6, protein: 'x' }, null, { eid: 'a', retry })
  // Although marked as a retry, it runs: no stored meal has the id `a` yet. The second call finds
  // that id and returns no items.
  expect(await log(true)).toMatchObject([{ type: 'body.meal', payload: { todayKcal: 450, goalKcal: null } }])
  expect(await log(true)).toEqual([])
  expect((await stored()).meals).toEqual([{ t: MONDAY, eid: 'a', what: '面', kcal: 450, protein: 0 }])
})

test('correcting and undoing work, but never as a retry that may have worked before', async () => {
  await run('log_meal', { what: '面' })
  await run('mark_workout_done')
  // Follows the first workout at the same instant, so it counts as the same one and isn't written.
  // That is why only `strength` is expected below.
  await run('mark_workout_done', { kind: 'cardio' })
  const takeBack = async (retry: boolean) => [
    ...(await run('log_meal', { what: '粥', correct_last: true }, { eid: 'a', retry })),
    ...(await run('mark_workout_done', { undo: true }, { eid: 'b', retry })),
  ]
  // Neither id is in the record, so it can't be known whether the first run took effect. Repeating
  // a correction or an undo could then hit a different entry, and both are refused.
  expect(await takeBack(true)).toEqual([...failure('先不重复办'), ...failure('先不重复办')])
  expect(await stored()).toMatchObject({ meals: [{ what: '面' }], workouts: [{ kind: 'strength' }] })
  await takeBack(false)
  expect(await stored()).toMatchObject({ meals: [{ what: '粥' }], workouts: [] })
})

test('a weight replaces the day’s; without a number it fails', async () => {
  await given({})
  // Stands for a masked number. It can't be read as one, so the tool asks again and leaves the
  // stored 70 kg alone.
  expect(await run('log_weight', { kg: '〔体重〕' })).toEqual(failure('没听清是多少'))
  // 65 kg are 130 jin. The single bar shows that the 70 kg of the same day is gone and not merely
  // joined by a second entry.
  expect(await run('log_weight', { kg: 65 })).toMatchObject([{ payload: { jin: 130, bars: [65] } }])
})

test.each(['log_weight', 'log_meal', 'today_plan', 'mark_workout_done', 'set_goal', 'resume_coaching'])(
  'a minor gets no %s',
  async (tool) => {
    await given({ age: 15 })
    // One set of arguments serves all six tools. Five are stopped by `adultsOnly`; `set_goal`
    // lacks that flag and finds the stored age by itself.
    expect(await run(tool, { kg: 50, goal: 'keep' })).toEqual(failure('还在长身体'))
  },
)

test('a weight that is too low is stored and not denied, but ends the losing', async () => {
  // At 170 cm, 45 kg give a BMI of about 15.6.
  await given({ goal: 'cut', heightCm: 170 })
  // The card comes first, and the line after it has no `failed`, because the weight was in fact
  // stored.
  expect(await run('log_weight', { kg: 45 })).toEqual([
    expect.anything(),
    { line: expect.stringContaining('再瘦我不陪') },
  ])
  expect(await stored()).toMatchObject({ profile: { goal: null }, weights: [{ v: 45 }] })
})

test('an unreadable record is named in every failure, and only reading tools answer', async () => {
  // Broken JSON under the guest's key, so loading reports a failed read.
  localStorage.setItem('lanhe_slim_v1:guest', '{')
  expect(await run('log_meal')).toEqual(failure('这顿饭这次也先没记'))
  expect(await run('pause_coaching')).toEqual(failure('暂停陪练这次也先没记'))
  // This tool stores nothing and has no `matter`, so it answers from the empty record.
  expect(await run('today_plan')).toMatchObject([{ payload: { kind: 'strength' } }])
  expect(await applyExec('weekly_report', {}, { days: 3 }, null)).toMatchObject([{ payload: { days: 3 } }])
  // Every object inherits this name. The tools are kept in a `Map`, so it finds none; a plain
  // object would have returned a function.
  expect(await run('constructor')).toEqual([])
})

const ASKED = { agePending: MONDAY }

// Each row holds a name, the profile before, the arguments, a part of the expected failure (null
// for success) and the whole profile after.
test.each<[string, SlimProfile, Fields, string | null, SlimProfile]>([
  ['a cut without an age', {}, { goal: 'cut' }, '你现在几岁', ASKED],
  ['a cut with the age skipped', {}, { goal: 'cut', skip: 'age' }, '这个目标也先不记', { ageAsked: true }],
  ['another goal without an age', {}, { goal: 'keep', heightCm: 17 }, null, { goal: 'keep', paused: false }],
  ['an age that the model guessed', {}, { goal: 'keep', age: 30 }, '你现在几岁', ASKED],
  ['a guess that an adult is a child', { age: 30 }, { age: 12 }, '你现在几岁', { age: 30, ...ASKED }],
  ['a verified age', ASKED, { goal: 'cut', age_verified: 30 }, null, { goal: 'cut', paused: false, age: 30 }],
  [
    'a verified minor',
    { goal: 'cut' },
    { age: 16, age_verified: 16 },
    '还在长身体',
    { goal: null, paused: true, age: 16, ageAsked: true },
  ],
  [
    'a minor who is none',
    { age: 16, paused: true },
    { goal: 'cut', age_verified: 26 },
    '陪练现在停着呢',
    { age: 26, ageAsked: true, paused: true },
  ],
  [
    'thin, by this height',
    { age: 30 },
    { goal: 'cut', heightCm: 170 },
    '再瘦我不陪',
    { age: 30, bmiRefusedAt: MONDAY },
  ],
  [
    'thin, by a height that comes after the goal',
    { age: 30, goal: 'cut' },
    { heightCm: 170 },
    '再瘦我不陪',
    { age: 30, goal: null, heightCm: 170, bmiRefusedAt: MONDAY },
  ],
  [
    'thin, by a height that comes with the stored goal again',
    { age: 30, goal: 'cut' },
    { goal: 'cut', heightCm: 170 },
    '再瘦我不陪',
    { age: 30, goal: null, heightCm: 170, bmiRefusedAt: MONDAY },
  ],
])('set_goal at 45 kg: %s', async (_case, before, args, words, after) => {
  // 45 kg is too thin to lose weight at 170 cm, but without a height that can't be judged. So the
  // cases with no usable height pass this check; the 17 cm above is below the accepted 120 and is
  // dropped.
  await given(before, 45)
  expect(await run('set_goal', args)).toEqual(words ? failure(words) : [])
  // Compares the whole profile, so a refused goal or a guessed age that slipped into the record
  // would fail here.
  expect((await stored()).profile).toEqual(after)
})

test('the user’s own words verify an age; a complete profile brings the plan', async () => {
  // `saved` takes the place of the arguments. Its age of 25 alone would only bring the question
  // about age; the user's own words below confirm it.
  const result = { saved: { goal: 'cut', sex: 'f', age: 25 }, complete: true }
  expect(await applyExec('set_goal', {}, result, null, { text: '我今年25岁' })).toMatchObject([{ type: 'body.plan' }])
  expect((await stored()).profile).toEqual({ goal: 'cut', paused: false, sex: 'f', age: 25 })
})

test('pausing gives a receipt, keeps Monday’s report, and only the user ends it', async () => {
  await given({ goal: 'cut' })
  // Only the next write fails. The first pause therefore reports that nothing stopped, and the
  // second goes through.
  vi.spyOn(storage, 'set').mockRejectedValueOnce(new Error('full'))
  expect(await run('pause_coaching')).toEqual(failure('陪练没停住'))
  expect(await run('pause_coaching')).toEqual([{ receipt: { paused: true, remind: 'off' } }])
  // The pause silences the daily line, while the report of the week still comes.
  expect(await morningBody(null)).toMatchObject({ line: '', week: { days: 1 } })
  // The words ask for it, but as somebody else's. The pause must hold until the user speaks for
  // themselves.
  expect(await run('resume_coaching', {}, { text: '他说恢复陪练' })).toEqual(failure('你本人说一句'))
  expect(await run('resume_coaching', {}, { text: '我又想练了' })).toEqual([])
  expect((await morningBody(null)).line).toMatch(/^今天练力量/)
})

test('of two quick answers about consent the last holds; a failed one changes nothing', async () => {
  await setCloudBodyConsent(null, false)
  // Both start before either has finished. They take turns, each loading the record afresh, so the
  // "no" sees the "yes" stored before it and is written over it.
  await Promise.all([setCloudBodyConsent(null, true), setCloudBodyConsent(null, false)])
  // Read after both changes are done, so that only the failed one below could still move it.
  const epoch = currentConsentEpoch()
  vi.spyOn(storage, 'set').mockRejectedValueOnce(new Error('full'))
  await expect(setCloudBodyConsent(null, true)).rejects.toMatchObject({ code: 'not_written' })
  expect((await stored()).profile).toMatchObject({ cloudBodyConsent: false, shareBody: false })
  expect(currentConsentEpoch()).toBe(epoch)
})
