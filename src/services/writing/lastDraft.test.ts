import { expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import {
  accountChanged,
  forgetLastDraft,
  keepLastDraft,
  lastDraftKeyOf,
  packLastDraft,
  readLastDraft,
  shouldApplyLoaded,
  unpackLastDraft,
} from './lastDraft'

test('a kept draft is shown to its own user only', () => {
  const kept = packLastDraft('12', { id: 'd1' })
  expect(unpackLastDraft(kept, 12)).toEqual({ id: 'd1' })
  for (const uid of [13, '', null]) expect(unpackLastDraft(kept, uid)).toBeNull()
  for (const text of [null, 'not json', 'null', '{"author":"12"}']) expect(unpackLastDraft(text, 12)).toBeNull()
  expect(lastDraftKeyOf('key', null)).toBeNull()
})

test('a published draft that the phone refused to remove goes at the next look', async () => {
  await keepLastDraft('7', { id: 'd1' })
  vi.spyOn(storage, 'remove').mockRejectedValueOnce(new Error('refused'))
  await expect(forgetLastDraft('7', 'd1')).rejects.toThrow('refused')
  expect(await readLastDraft('7')).toBeNull()
  expect(await storage.get('lanhe_writing_last_draft_v1:7')).toBeNull()
})

test('on a full phone the old copy goes with the second try, and the new words stay in memory', async () => {
  await keepLastDraft('7', { id: 'd1', body: '一' })
  vi.spyOn(storage, 'set').mockRejectedValueOnce(new Error('full'))
  vi.spyOn(storage, 'remove').mockRejectedValueOnce(new Error('full'))
  await keepLastDraft('7', { id: 'd1', body: '一二' })
  expect(await storage.get('lanhe_writing_last_draft_v1:7')).toBeNull()
  expect(await readLastDraft('7')).toMatchObject({ body: '一二' })
})

test.each([
  [undefined, 7, false],
  [7, '7', false],
  [7, null, true],
  [null, '', false],
  [null, 7, true],
])('from user %s to %s is a change: %s', (previous, current, changed) => {
  expect(accountChanged(previous, current)).toBe(changed)
})

test('a late draft never replaces what the user began, nor another user’s', () => {
  const now = { gen: 1, curGen: 1, uid: 7, curUid: '7', dirty: false, hasKey: false }
  expect(shouldApplyLoaded(now)).toBe(true)
  for (const change of [{ curGen: 2 }, { curUid: '8' }, { dirty: true }, { hasKey: true }])
    expect(shouldApplyLoaded({ ...now, ...change })).toBe(false)
})
