/*
 * Pins down the coach's arithmetic and the sentences built on it: daily targets, meal verdicts,
 * weigh-ins, streaks, the weekly report, refused goals and the spoken form of a line. Nearly all
 * cases share one fixed clock, a Monday noon, and readings are built from a map of day to value
 * that goes through byDay, as the functions under test expect. Times are local, so the day
 * boundaries hold in whatever time zone the tests run.
 */
import { expect, test } from 'vitest'
import { eveningRecap, goalGreeting, morningBodyLine, voiceSafe } from './lines'
import { type GoalRequest, goalRefusal } from './refusal'
import { dailyTargets, fatMilestone, mealVerdict } from './targets'
import { HOUR_MS } from './units'
import { weeklyReport } from './weeklyReport'
import { byDay, stateOf, streak, weighLine, weightSummary } from './weights'

/** A time in January 2026; the 19th is a Monday. */
const jan = (day: number, hour = 8) => new Date(2026, 0, day, hour).getTime()
const NOW = jan(19, 12)
/**
 * Object.entries turns the days into strings, hence the +day. Whole-number keys come out in
 * ascending order, so the readings run from oldest to newest, each at 8:00.
 */
const points = (kgOn: Record<number, number>) => byDay(Object.entries(kgOn).map(([day, v]) => ({ t: jan(+day), v })))

// Protein comes to 1.6 g per kg where there is a deficit (80 kg gives 128) and 1.4 without one (60
// kg gives 84). The 15-year-old gets no deficit, nor does the user of 45 kg at 170 cm, although
// that one asks to cut. A weight of 0 gives no targets at all.
test.each([
  [80, { heightCm: 175, age: 30, goal: 'cut' }, { kcal: 1950, protein: 128, deficit: 500 }],
  [60, { heightCm: 165, age: 30, sex: 'f', goal: 'keep' }, { kcal: 1850, protein: 84, deficit: 0 }],
  [45, { sex: 'f' }, { kcal: 1200, protein: 72, deficit: 500 }],
  [60, { heightCm: 170, age: 15 }, { kcal: 2250, protein: 84, deficit: 0 }],
  [45, { heightCm: 170, age: 30, sex: 'f', goal: 'cut' }, { kcal: 1700, protein: 63, deficit: 0 }],
  [0, {}, null],
] as const)('the targets of %s kg with %j', (kg, profile, targets) => {
  expect(dailyTargets(kg, profile)).toEqual(targets)
})

// Being 150 kcal above the target is still ok, with the remainder shown as 0 and not as a negative
// number; 201 above is over, even when the meal had plenty of protein. The missing 40 g are the
// target of 100 less the day's 60.
test.each([
  [1950, 10, 'ok', '今天还能吃约 0 大卡，蛋白质还差 40 克——下顿加个鸡蛋、一块肉或一杯牛奶。'],
  [1300, 25, 'good', '这顿蛋白质够了，很棒！今天还能吃约 500 大卡。'],
  [2001, 25, 'over', '今天吃得有点多了，没关系——晚上散步 40 分钟，明天早饭清淡点就回来了。'],
])('%s of 1800 kcal after a meal with %s g of protein', (kcal, protein, level, line) => {
  const targets = { kcal: 1800, protein: 100, deficit: 500 }
  const intake = { kcal, protein: 60, count: 2 }
  expect(mealVerdict({ what: '饭', kcal: 500, protein }, intake, targets)).toEqual({ level, line })
})

// The reading of 7:00 beats the one of 8:00 until the later one carries fix. The order of the two
// lists makes no difference, a list may be null, and a value of 0 is no reading.
test('of one day the earliest reading counts, unless another is a correction', () => {
  const scale = [{ t: jan(19, 7), v: 70 }]
  expect(byDay(scale, [{ t: jan(19), v: 71 }])).toMatchObject([{ v: 70, day: '2026-01-19' }])
  expect(byDay([{ t: jan(19), v: 71, fix: true }], scale)).toMatchObject([{ v: 71 }])
  expect(byDay(null, [{ t: jan(19), v: 0 }])).toEqual([])
})

// On the 18th, 80 kg at 25% fat leaves 60 kg lean. The 19th has a body fat but no weight, so it
// adds no lean mass, yet it still supplies fatNow.
test('lean mass is worked out for the days that have a weight and a body fat', () => {
  const record = { profile: {}, weights: [{ t: jan(18), v: 80 }], meals: [], workouts: [] }
  const state = stateOf(record, { weight: [], fat: points({ 18: 25, 19: 24 }), lean: [] }, NOW)
  expect(state).toMatchObject({ leans: [{ day: '2026-01-18', v: 60 }], fatNow: 24, sum: { jin: 160, today: false } })
})

// A day that isn't weighed yet doesn't break the streak: the 17th and 18th count as 2 on the 19th,
// and the gap on the 16th ends it. Once yesterday is missing as well, it is 0.
test.each([
  [{ 15: 70, 17: 70, 18: 70 }, 2],
  [{ 17: 70, 19: 70 }, 1],
  [{ 17: 70 }, 0],
])('the streak of %j on the 19th is %s', (kgOn, days) => expect(streak(points(kgOn), NOW)).toBe(days))

// The first reading sets the mark silently. From a mark of 24 a drop to 20 moves it to 23 only, so
// the remaining points are left for later calls.
test('body fat is celebrated one point at a time', () => {
  expect(fatMilestone(23.4)).toEqual({ mark: 24, line: '' })
  expect(fatMilestone(23.4, 24)).toBeNull()
  expect(fatMilestone(20, 24)).toEqual({ mark: 23, line: expect.stringContaining('体脂掉到 23% 以下') })
})

// This week is the 13th to the 19th, the one before it the 6th to the 12th. In the first row the
// averages are 69.5 and 70.5 kg, and that 1 kg is 2 jin; the 99 of the 5th lies outside both. A
// gain is negative, 0.01 kg rounds to no change, and a week without readings leaves nothing to
// compare.
test.each([
  [{ 5: 99, 6: 71, 12: 70, 13: 70, 19: 69 }, 2, '这周平均比上周轻了 2 斤，稳稳的。'],
  [{ 12: 70, 19: 70.2 }, -0.4, '这周平均多了 0.4 斤，别泄气——看看哪几顿吃晚了，下周咱们改一个就行。'],
  [{ 12: 70, 19: 70.01 }, 0, '这周跟上周差不多，稳住了。下周多练一次力量试试。'],
  [{ 13: 70, 19: 69 }, null, '这周称了 2 天，下周就能看出变化啦。'],
  [{ 12: 70 }, null, '这周没称过，不催你；想看的时候再称。'],
])('the week up to the 19th with %j', (kgOn, lostJin, line) => {
  expect(weeklyReport({ weights: points(kgOn), paused: true }, NOW)).toMatchObject({ lostJin, line })
})

// 23:00 on the 12th is outside the week and midnight of the 13th is inside. Workouts count by
// entry, giving 2, but meals by day, giving 1. Body fat is compared with the 25 of the 12th, not
// the older 26.
test('the week counts calendar days', () => {
  const entries = [jan(12, 23), jan(13, 0), jan(13, 9)].map((t) => ({ t }))
  const report = weeklyReport({ workouts: entries, meals: entries, fats: points({ 3: 26, 12: 25, 19: 24.2 }) }, NOW)
  expect(report).toMatchObject({ trained: 2, mealDays: 1, fat: { now: 24.2, diff: -0.8 }, lean: null })
})

const THIN = { profile: { heightCm: 170 }, kg: 45 }

// The rows follow the order of the checks: age comes before danger, and danger before the pause.
// The wait after a refusal ends at exactly 12 hours, and during it even 70 kg doesn't help.
test.each<[GoalRequest, string | null]>([
  [{ profile: { age: 16 }, danger: 'acute' }, '主人还在长身体'],
  [{ profile: { paused: true }, danger: 'acute' }, '刚才还不舒服'],
  [{ profile: { paused: true }, goal: 'cut' }, '陪练现在停着呢'],
  [{ profile: { paused: true }, text: '我又想练了' }, null],
  [{ profile: { bmiRefusedAt: NOW - 11 * HOUR_MS }, kg: 70, goal: 'keep' }, '刚才说过啦'],
  [{ profile: { bmiRefusedAt: NOW - 12 * HOUR_MS }, kg: 70, goal: 'keep' }, null],
  [{ ...THIN, goal: 'cut' }, '再瘦我不陪'],
  [{ ...THIN, goal: 'lean' }, '已经偏瘦了'],
  // A BMI of 18.49 and one of 18.51
  [{ ...THIN, kg: 53.43, goal: 'cut' }, '再瘦我不陪'],
  [{ ...THIN, kg: 53.5, goal: 'cut' }, null],
  [THIN, null],
])('the goal %j', (request, words) => {
  // A null passes through the && and demands a null result; words need only occur somewhere in the
  // refusal.
  expect(goalRefusal(request, NOW)).toEqual(words && expect.stringContaining(words))
})

// 0.1 kg is shown as 0.2 jin. The seeds include a negative one and one beyond 32 bits, which must
// pick a line all the same.
test.each([
  [69.9, 0, '又轻了 0.2 斤！主人好厉害，豆卷给你鼓掌～', '又轻了一点！主人好厉害，豆卷给你鼓掌～'],
  [69.5, -2, '1 斤没了！照这样，过年穿衣服都松了。', '又少了一点！照这样，过年穿衣服都松了。'],
  [70.3, 2 ** 32 + 2, '0.6 斤而已，可能是', '一点点而已，可能是'],
  [70, 1, '没变也很好', '没变也很好'],
])('from 70 to %s kg with seed %s: shown with the number, spoken without', (kg, seed, shown, spoken) => {
  const line = weighLine(weightSummary(points({ 18: 70, 19: kg }), NOW), seed)
  expect(line).toContain(shown)
  expect(voiceSafe(line)).toContain(spoken)
})

test.each([
  ['体重 65.5 公斤，记下了。', '记下了。'],
  ['今天吃了 500 大卡，还能吃约 900。', '记下了，数在卡片上。'],
  ['早上07:30 那个没关掉，还差 3 个点。', '早上07:30 那个没关掉，'],
])('%s is spoken as %s', (line, spoken) => expect(voiceSafe(line)).toBe(spoken))

// 63 g is the least that still counts as enough if 50 kg calls for 70 g, the 1.4 g per kg seen in
// the targets above.
test('the lines of the day are only for someone who is being coached', () => {
  const meals = [{ t: jan(19), what: '饭', kcal: 900, protein: 63 }]
  const linesFor = (profile: Parameters<typeof goalGreeting>[0]) => [
    morningBodyLine(profile, NOW),
    eveningRecap(profile, meals, [], 50, NOW),
    goalGreeting(profile, 3),
  ]
  expect(linesFor({ goal: 'keep' })).toEqual([
    '先上秤称一下，今天练力量，回来跟我练 30 分钟。这周成绩单也出来了，等你看。',
    '今天蛋白质吃够了（63 克），今天没练也没关系，明天补上。睡够了，肌肉才长、秤才好看。',
    '多走走路，身体会谢谢你。',
  ])
  // All six lines, three without a goal and three while paused, have to be empty for the joined
  // text to be empty.
  expect([...linesFor({}), ...linesFor({ goal: 'keep', paused: true })].join('')).toBe('')
})
