/*
 * Pins the mascot's rules with fixed inputs: states, levels, gaps and local times go in, exact
 * faces, moods, dates and Chinese lines come out. Most cases sit on a boundary, so moving a limit
 * by one minute or one step shows here. Dates are built from local parts because the rules read
 * local hours.
 */
import { expect, test } from 'vitest'
import {
  allows,
  basketAsk,
  cleanCall,
  effectiveActivity,
  faceFor,
  greetOnReturn,
  nextNudgeAt,
  nextWeatherAt,
  storiesNudgeText,
  timeMood,
  weatherAllowed,
} from './mascotRules'

const HOUR = 3_600_000
/**
 * Months count from zero, so 4 is May: at(1, 21, 30) is 1 May 2026, 21:30 local time.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2026, 4, day, hour, minute)

// Tick -1 wraps to the last mouth step and 6 to the third; blinking is ignored while talking or
// sleepy. 'constructor' is no state and falls back to idle.
test.each([
  ['talking', { tick: 0 }, 'talk_open'],
  ['talking', { tick: -1 }, 'talk_half'],
  ['talking', { tick: 6, blinking: true }, 'talk_closed'],
  ['idle', { blinking: true }, 'blink'],
  ['sleepy', { blinking: true }, 'shy'],
  ['sad', {}, 'ouch'],
  ['constructor', {}, 'idle'],
])('%s with %o shows %s', (state, options, face) => expect(faceFor(state, options)).toBe(face))

test('a timed quiet silences any level until it has passed', () => {
  // The quiet ends at its own instant: until 1001 still holds at 1000, until 1000 no longer does.
  expect(effectiveActivity({ level: 'lively', quietUntil: 1001 }, 1000)).toBe('quiet')
  expect(effectiveActivity({ level: 'lively', quietUntil: 1000 }, 1000)).toBe('lively')
  expect(effectiveActivity({ level: 'toString' }, 1000)).toBe('gentle')
  expect(['talk', 'bubble', 'notify', 'alarm'].map((what) => allows('quiet', what))).toEqual([
    false,
    false,
    false,
    true,
  ])
  // An unknown level counts as gentle, which may talk.
  expect(allows('nobody', 'talk')).toBe(true)
})

// Only the listed fields are compared. A 96-hour gap wins over the night, an endless one does not
// count as missed. 11:30 is the first minute of lunch, 12:30 the first after it.
test.each([
  [
    { hour: 23, minute: 10, gapMs: 96 * HOUR },
    { key: 'missed', state: 'happy', nightcap: true },
  ],
  [{ hour: 9, gapMs: Number.POSITIVE_INFINITY }, { key: 'day' }],
  [
    { hour: 6, minute: 59 },
    { key: 'night', state: 'sleepy', bubble: '' },
  ],
  [
    { hour: 8, minute: 59, weather: '晴' },
    { key: 'morning', bubble: '晴', bubbleMs: 6000 },
  ],
  [
    { hour: 8, minute: 59, weather: '晴', level: 'quiet' },
    { key: 'morning', bubble: '' },
  ],
  [
    { hour: 11, minute: 30 },
    { key: 'lunch', once: true, bubble: '饿了吗？老样子？' },
  ],
  [
    { hour: 12, minute: 30 },
    { key: 'day', once: false },
  ],
])('the mood at %o', (when, mood) => expect(timeMood(when)).toMatchObject(mood))

test('after a greeting at night it goes back to sleep', () => {
  expect(timeMood({ hour: 23, gapMs: 72 * HOUR }).then).toBe('sleepy')
  expect(timeMood({ hour: 15, gapMs: 72 * HOUR }).then).toBe('happy')
})

// At night exactly 6 hours is too short and 7 is enough; by day 6 hours is enough for lively only.
// A first visit is greeted even when quiet.
test.each([
  [Number.POSITIVE_INFINITY, 'quiet', 3, '主人好！我是豆卷，以后就住在你手机里啦。'],
  [48 * HOUR, 'quiet', 15, ''],
  [6 * HOUR, 'gentle', 23, ''],
  [7 * HOUR, 'gentle', 23, '主人……这么晚还没睡？我陪你一会儿。'],
  [24 * HOUR, 'gentle', 15, '主人你可回来了！一天没见，豆卷有点想你。'],
  [6 * HOUR, 'lively', 15, '主人回来啦！'],
  [6 * HOUR, 'gentle', 15, ''],
])('greeting after %d ms, %s, at %d', (gap, level, hour, text) => expect(greetOnReturn(gap, level, hour)).toBe(text))

test('a nudge never comes between 22:00 and 9:00', () => {
  expect(nextNudgeAt('gentle', at(1, 21, 30))).toEqual(at(2, 21, 30))
  // 24 hours later is 23:30 on the 2nd, so it moves to 9:00 on the 3rd.
  expect(nextNudgeAt('gentle', at(1, 23, 30))).toEqual(at(3, 9))
  // 8 hours later is 4:00 on the 2nd, which moves to 9:00 the same day.
  expect(nextNudgeAt('lively', at(1, 20))).toEqual(at(2, 9))
  expect(nextNudgeAt('quiet', at(1, 20))).toBeNull()
  expect(storiesNudgeText('2.9')).toContain('听到了2个新故事')
  expect(storiesNudgeText('many')).toContain('一天没见了')
})

test('the weather comes at its hour, today or tomorrow', () => {
  expect(nextWeatherAt(at(1, 7, 30))).toEqual({ at: at(2, 7, 30), day: 'tomorrow' })
  expect(nextWeatherAt(at(1, 7, 30), { hour: 8, minute: 5 })).toEqual({ at: at(1, 8, 5), day: 'today' })
  expect(weatherAllowed('quiet', null, '北京')).toBe(false)
  expect(weatherAllowed('quiet', true, '北京')).toBe(true)
  expect(weatherAllowed('lively', undefined, '')).toBe(false)
})

test('the basket question names the first dish and counts all', () => {
  const meat = { name: '手把肉（大份）·招牌', qty: 2 }
  // The dish with quantity 0 is dropped before counting, which leaves the wording for a single
  // dish.
  expect(basketAsk([meat, { name: '奶茶', qty: 0 }])).toBe('我看你选了2个手把肉，要买单了吗？')
  expect(basketAsk([meat, { name: '奶茶', qty: 1 }])).toBe('我看你选了手把肉等3样，要买单了吗？')
  expect(basketAsk([])).toBe('')
})

// Six characters pass and seven are refused. Each camel takes two UTF-16 units but counts as one
// character.
test.each([
  [' 老 王 ', '老王'],
  ['小宝贝儿哥哥', '小宝贝儿哥哥'],
  ['小宝贝儿哥哥哥', ''],
  ['🐫🐫🐫🐫🐫🐫', '🐫🐫🐫🐫🐫🐫'],
  ['宝贝1234', ''],
  ['宝#贝', ''],
])('the form of address %o becomes %o', (text, call) => expect(cleanCall(text)).toBe(call))
