import { afterEach, expect, test, vi } from 'vitest'
import { DEFAULTS } from '@/companion/alarms/alarmPlan/alarmPlan'
import { emptyRecord, type SlimProfile, type SlimRecord } from '@/companion/coach/rules/record'
import { stateOf } from '@/companion/coach/rules/weights'
import {
  bumpConsentEpoch,
  countBodyRecordWrite,
  invalidateSummaryCache,
  leakedBodyKeys,
} from '@/companion/safety/bodyPrivacy'
import {
  assembleRaw,
  getSummaryCache,
  localNow,
  setSummaryCache,
  summarizeBody,
  trimForRequest,
  withRecentActions,
} from './clientSummary'

const at = (day: number, hour: number) => new Date(2026, 0, day, hour).getTime()

const stateWith = (profile: SlimProfile = {}, lists: Partial<SlimRecord> = {}) =>
  stateOf({ ...emptyRecord(), ...lists, profile: { goal: 'cut', cloudBodyConsent: true, ...profile } })

function session() {
  let open = false
  return {
    openCoachingSession: () => {
      open = true
    },
    coachingOpen: () => open,
  }
}

afterEach(() => void vi.useRealTimers())

test('the body summary counts today by the calendar and the week by the hour', () => {
  const state = stateWith(
    { sex: 'm', heightCm: 175, age: 30 },
    {
      weights: [at(3, 8), at(4, 8), at(9, 8), at(10, 8)].map((t, index) => ({ t, v: 83 - index })),
      meals: [at(9, 19), at(10, 7), at(10, 12)].map((t, index) => ({ t, what: '面', kcal: 400 + index, protein: 10 })),
      workouts: [at(3, 13), at(3, 15)].map((t) => ({ t, kind: 'walk' })),
    },
  )
  expect(summarizeBody(state, at(10, 14))).toMatchObject({
    latestKg: 80,
    latestDay: '2026-01-10',
    prevKg: 81,
    firstKg: 83,
    todayKcal: 803,
    lastMealKcal: 402,
    goalKcal: 1950,
    trainedToday: false,
    weekTrained: 1,
    weekDays: 3,
    streak: 2,
  })
  expect(summarizeBody(state, at(10, 18))?.lastMealKcal).toBe(0)
  expect(summarizeBody(stateWith())).toMatchObject({ goal: 'cut', latestKg: null, goalKcal: null })
  expect(summarizeBody(stateWith({ goal: null }))).toBeNull()
  expect(summarizeBody(stateWith({ cloudBodyConsent: false }))).toBeNull()
})

test('the summary names the alarms that are on, the open notes, and no more of a person than the date', () => {
  const mother = { name: '妈妈', kind: 'birthday', month: 3, day: 8 }
  const people = [{ ...mother, id: 'p1' }]
  const notes = [...'一二三四五六七八'].map((title, index) => ({ title, done: index === 0 }))
  expect(assembleRaw({ alarm: { ...DEFAULTS, wakeOn: true }, butler: { notes, people } })).toEqual(
    expect.objectContaining({
      call: '主人',
      alarm: { wakeOn: true, wake: '07:00', bedOn: false, bed: null, permission: 'unknown' },
      notes: [...'二三四五六七'],
      people: [mother],
    }),
  )
})

test.each([
  ['a body turn with consent', { st: stateWith() }, '今天吃了一碗面', [true, true, false]],
  ['another turn', { st: stateWith() }, '明天天气怎么样', [false, true, false]],
  ['no consent', { st: stateWith({ cloudBodyConsent: false }) }, '我今天称了', [false, false, true]],
  ['a minor with consent', { st: stateWith({ age: 16 }) }, '我今天称了', [false, true, false]],
  ['a minor without', { st: stateWith({ age: 16, cloudBodyConsent: false }) }, '我今天称了', [false, false, false]],
  ['consent changed meanwhile', { st: stateWith(), dropBody: true }, '我今天称了', [false, false, true]],
  ['a partial state', { st: { ...stateWith(), partial: true } }, '我今天称了', [false, true, false]],
])('body sent, shared and asked for: %s', (_name, sources, text, outcome) => {
  const context = trimForRequest(assembleRaw(sources), text, session())
  expect([leakedBodyKeys(context).length > 0, context.bodyShared, context.bodyConsentNeeded]).toEqual(outcome)
})

test.each([countBodyRecordWrite, bumpConsentEpoch])('a summary begun before %o is neither cached nor sent', (bump) => {
  const summary = assembleRaw({ st: stateWith() })
  expect(setSummaryCache('u:1', summary)).toBe(true)
  bump()
  expect(setSummaryCache('u:1', summary)).toBe(false)
  expect(getSummaryCache('u:1')).toBeNull()
  expect(trimForRequest(summary, '我今天称了', session()).body).toBeNull()
})

test('the cache serves one identity for five seconds, or until it is emptied', () => {
  vi.useFakeTimers()
  const summary = assembleRaw({})
  setSummaryCache('u:1', summary)
  vi.advanceTimersByTime(4999)
  expect([getSummaryCache('u:1'), getSummaryCache('guest')]).toEqual([summary, null])
  vi.advanceTimersByTime(1)
  expect(getSummaryCache('u:1')).toBeNull()

  setSummaryCache('u:1', summary)
  invalidateSummaryCache()
  expect(getSummaryCache('u:1')).toBeNull()
})

test('the last six labelled actions go out, without their body numbers', () => {
  const actions = [...'12345678'].map((name) => ({ name, ok: true, label: '记体重 65.5 KG', at: 'then' }))
  const { recentActions } = withRecentActions({}, [...actions, { name: 'unlabelled' }])
  expect(recentActions).toEqual(actions.slice(2).map((action) => ({ ...action, label: '记体重 〔数〕' })))
})

test.each([
  [-480, '+08:00'],
  [0, '+00:00'],
  [210, '-03:30'],
])('the local time at %i minutes behind UTC ends in %s', (behind, offset) => {
  const date = Object.assign(new Date(2025, 2, 1, 8, 5, 42), { getTimezoneOffset: () => behind })
  expect(localNow(date)).toBe(`2025-03-01T08:05:00${offset}`)
})
