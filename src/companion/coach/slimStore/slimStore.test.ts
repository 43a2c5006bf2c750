/*
 * Checks that the body record survives simultaneous writers, damaged text and storage that fails.
 * Tests of the store go through `loadSlim`, `saveSlim` and `editSlim` and look at the stored
 * record or the error code; the merge functions are called directly with a base, the caller's
 * version and the disk's. The last test joins these concerns: forty actions are retried until each
 * is told that it is stored.
 */
import { onPhones } from '@testing/simulatedPhone'
import { afterEach, expect, test, vi } from 'vitest'
import { bodyRecordWrites } from '@/companion/safety/bodyPrivacy'
import { storage } from '@/platform/storage'
import { withMeal, withoutLastWorkout, withProfile, withWorkout } from '../rules/edits'
import { emptyRecord, type SlimProfile, type SlimRecord } from '../rules/record'
import { editSlim, loadSlim, mergeList, mergeProfile, nextSeqLocal, saveSlim, slimFailLine } from './slimStore'

const KEY = 'lanhe_slim_v1:guest'
const meal = (t: number, eid?: string) => ({ t, what: '饭', kcal: 500, protein: 20, eid })
const pause = (record: SlimRecord) => withProfile(record, { paused: true })

afterEach(() => void vi.restoreAllMocks())

test.each([
  ['null', 'empty'],
  ['{"profile":{},"other":1}', 'empty'],
  ['{"profile":{"goal":"cut"},"weights":null,"meals":[null]}', 'valid'],
])('%s loads as %s', async (text, readStatus) => {
  localStorage.setItem(KEY, text)
  expect(await loadSlim(null)).toEqual({ ...emptyRecord(), profile: expect.any(Object), readStatus })
})

test.each(['{"weights":[', '[]', '5', '{"profile":[]}', '{"weights":{}}'])('%s is never written over', async (text) => {
  localStorage.setItem(KEY, text)
  // The loaded copy carries `readFailed`, so the save stops before it looks at the disk. The empty
  // record on the next line has no such mark, and is refused because of the stored text itself.
  await expect(editSlim(null, await loadSlim(null), pause)).rejects.toMatchObject({ code: 'unknown_base' })
  await expect(editSlim(null, emptyRecord(), pause)).rejects.toMatchObject({ code: 'unknown_disk' })
  expect(localStorage.getItem(KEY)).toBe(text)
})

test('writers that start from the same copy keep each other’s changes', async () => {
  const now = Date.now()
  const base = await saveSlim(null, { ...emptyRecord(), workouts: [{ t: now, kind: 'walk' }] })
  // If each save simply overwrote, the last would leave just the old walk and `paused`.
  await Promise.all([
    editSlim(null, base, (record) => withWorkout(record, { t: now, kind: 'cardio' })),
    editSlim(null, base, (record) => withoutLastWorkout(record, now)!),
    editSlim(null, base, (record) => withMeal(withProfile(record, { goal: 'cut' }), meal(1))),
    editSlim(null, base, pause),
  ])
  expect(await loadSlim(null)).toMatchObject({
    profile: { goal: 'cut', paused: true },
    meals: [{ t: 1 }],
    workouts: [{ kind: 'cardio' }],
  })
})

test('of two equal entries one is removed, and an action’s entry is not added twice', () => {
  expect(mergeList([meal(1), meal(1)], [meal(1)], [meal(1), meal(1), meal(2)])).toEqual([meal(1), meal(2)])
  // The entry `a` is on disk already, with t 4 instead of 5, and its eid keeps the retry out. A
  // meal without an eid can't be recognised that way, so it is added again.
  expect(mergeList([], [meal(5, 'a'), meal(1)], [meal(4, 'a'), meal(1)])).toEqual([meal(4, 'a'), meal(1), meal(1)])
})

test('a key is stored as null, or removed', () => {
  const base: SlimProfile = { goal: 'cut', agePending: 1 }
  // `agePending` goes although the disk now has 2: without a `seq`, later changes are not looked
  // for. The strict comparison also tells a removed key from one left undefined.
  expect(mergeProfile(base, { goal: null }, { ...base, agePending: 2 })).toStrictEqual({ goal: null })
})

test('only a later write keeps its key against a retry; one from a clock that was ahead does not', () => {
  // Set back by 5 ms so that seq + 1 still lies in the past; a generation ahead of the clock would
  // not count as later.
  const seq = nextSeqLocal() - 5000
  const pausedAfter = (generation: number) =>
    mergeProfile({}, { paused: true }, { paused: false, _gen: { paused: generation } }, seq).paused
  expect([seq - 1, seq, seq + 1, (Date.now() + 60_000) * 1000].map(pausedAfter)).toEqual([true, true, false, true])
})

test('the 401st entry drops the oldest', async () => {
  const { meals } = await saveSlim(null, { ...emptyRecord(), meals: Array.from({ length: 401 }, (_, t) => meal(t)) })
  expect([meals.length, meals[0]?.t]).toEqual([400, 1])
})

test('the first weight outlives the second', async () => {
  const weights = Array.from({ length: 401 }, (_, t) => ({ t: t + 1, v: 60 }))
  const saved = await saveSlim(null, { ...emptyRecord(), weights })
  // The first weight is kept and joined by the newest 399 of the rest, which start at t 3.
  expect([saved.weights.length, saved.weights[0]?.t, saved.weights[1]?.t]).toEqual([400, 1, 3])
})

// The text found afterwards decides: the whole new text counts as stored, the old content as not
// written, and nine characters of the new text as neither.
test.each([
  ['landed', (text: string) => text, 'valid', 1],
  ['changed nothing', () => null, 'not_written', 0],
  ['left half', (text: string) => text.slice(0, 9), 'commit_unknown', 0],
])('a write that threw and %s', async (_how, left, outcome, versions) => {
  vi.spyOn(storage, 'set').mockImplementationOnce(async (key, text) => {
    const kept = left(text)
    if (kept) localStorage.setItem(key, kept)
    throw new Error('disk')
  })
  const version = bodyRecordWrites()
  const result = await editSlim(null, emptyRecord(), pause).catch((error) => error)
  expect(result.readStatus ?? result.code).toBe(outcome)
  expect(slimFailLine(result) !== null).toBe(outcome === 'commit_unknown')
  expect(bodyRecordWrites() - version).toBe(versions)
})

test(
  'slow, failing storage: what was told as stored is there, once',
  () =>
    onPhones(5, async (phone) => {
      const store = await phone.start(() => import('./slimStore'))
      // A retry keeps its eid but changes t, so only the eid can stop an attempt that did land
      // from being stored twice.
      const logUntilStored = async (eid: string, t = 1): Promise<unknown> =>
        store
          .editSlim(null, await store.loadSlim(null), (record) => withMeal(record, meal(t, eid)))
          .catch(() => logUntilStored(eid, t + 1))
      const ids = Array.from({ length: 40 }, (_, index) => `a${index}`)
      phone.trouble.storage = 0.15
      await Promise.all([...ids.map((id) => logUntilStored(id)), phone.pass(60_000)])
      // A failed read would come back as an empty record, so the trouble has to end before the
      // final load.
      phone.trouble.storage = 0
      const [{ meals }] = await Promise.all([store.loadSlim(null), phone.pass(100)])
      expect(meals.map(({ eid }) => eid).sort()).toEqual(ids.sort())
    }),
  30_000,
)
