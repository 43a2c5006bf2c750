import { expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { badgesOf, statsOf } from './badges'
import { historyOf } from './records'
import { forgetBadges, markBadgesSeen } from './seenBadges'

const apply = (other: object = {}) => ({ kind: 'apply', ...other })
const history = (...items: unknown[]) => historyOf({ items })
const earned = (...items: unknown[]) => badgesOf(history(...items)).flatMap(({ id, earned }) => (earned ? id : []))

test.each([
  [[apply({ version: 2, event_id: 'a' }), null, apply({ version: 2, event_id: 'a' })], 1],
  [[apply({ version: 2, event_id: 'a' }), apply({ version: 2, task_id: 'b' })], 2],
  [[apply({ at: 5 }), apply({ at: 5 })], 1],
  [[apply(), apply()], 2],
])('%j counts %i times', (items, applies) => expect(statsOf(history(...items)).applies).toBe(applies))

test('each badge is earned by its own deed', () => {
  expect(earned(apply({ ui: true, fields: ['ui.theme.base'] }), apply({ fields: ['call'] }))).toEqual(['first', 'ui'])
  expect(earned(apply({ ui: {}, fields: ['call', 'ui.theme.base'] }))).toEqual(['first', 'ui', 'both'])
  expect(earned(...Array(4).fill(apply()), { kind: 'rollback', ui: true }, { kind: 'reset' })).toEqual([
    'first',
    'undo',
  ])
  expect(earned(...Array(10).fill(apply()))).toEqual(['first', 'five', 'ten'])
  expect(badgesOf(historyOf({ items: 'x' })).filter(({ earned, closed }) => earned || closed)).toMatchObject([
    { id: 'copied', earned: false },
  ])
})

test('a badge is new once for each identity, until the account is deleted', async () => {
  const two = history(apply(), { kind: 'rollback' })
  expect(await markBadgesSeen('u:1', history(apply()))).toEqual(['first'])
  expect(await markBadgesSeen('u:1', two)).toEqual(['undo'])
  expect(await markBadgesSeen('u:2', two)).toEqual(['first', 'undo'])
  await forgetBadges('u:2')
  expect(await storage.get('lanhe_cocreate_badges:u:2')).toBeNull()
  expect(await markBadgesSeen('u:1', two)).toEqual([])
})
