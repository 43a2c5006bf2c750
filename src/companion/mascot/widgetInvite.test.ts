/*
 * Checks when the widget invitation may appear, depending on visits, days, platform, earlier
 * answers and the day it was last shown.
 */
import { expect, test } from 'vitest'
import { accept, dayKey, decline, EMPTY, markShown, recordVisit, shouldInvite } from './widgetInvite'

const monday = new Date(2026, 0, 5)
const tuesday = new Date(2026, 0, 6)
/**
 * Five visits are just enough, so each later row changes one thing that may forbid the invitation.
 */
const regular = { ...EMPTY, visits: 5 }

test.each([
  ['after five visits', regular, {}, true],
  ['not after four', { ...EMPTY, visits: 4 }, {}, false],
  ['after three days, however few the visits', EMPTY, { days: 3 }, true],
  ['not where the app has no widget', regular, { platform: 'android' }, false],
  ['once more after a refusal', decline(regular), {}, true],
  ['never again after two', decline(decline(regular)), {}, false],
  ['never again once it was accepted', accept(regular), {}, false],
  ['not twice on a day', markShown(regular, monday), {}, false],
  ['again on the next', markShown(regular, monday), { now: tuesday }, true],
])('invites %s', (_when, record, options, invited) => {
  // The row's options come last, so they can replace Monday as the current day.
  expect(shouldInvite(record, { now: monday, ...options })).toBe(invited)
})

test('a damaged record counts from what can be read', () => {
  // The text '3' is read as 3 and this visit makes 4; the unreadable 'x' falls back to the empty
  // record's value.
  expect(recordVisit({ visits: '3', declines: 'x' })).toEqual({ ...EMPTY, visits: 4 })
  expect(recordVisit('broken')).toEqual({ ...EMPTY, visits: 1 })
  expect(dayKey(monday)).toBe('2026-1-5')
})
