/*
 * Holds conversations with the coach through `bodyVoice` and checks the answer, its cards and the
 * record that is left on the phone. `say` carries the open question from one utterance to the
 * next, `given` writes a record to start from, and `later` moves the faked clock. The order of
 * utterances within a test matters, since each builds on what the earlier ones stored.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearSafetyState, gateEntry } from '@/companion/safety/safetyGate/safetyGate'
import { DoujuanNative } from '@/native/doujuanNative'
import { notifications } from '@/platform/notifications'
import { emptyRecord, type SlimProfile, type SlimRecord } from '../rules/record'
import { MINOR_LINE } from '../rules/refusal'
import type { BodyPending } from '../rules/routeBody'
import { HOUR_MS } from '../rules/units'
import { loadSlim, saveSlim } from '../slimStore/slimStore'
import { bodyVoice } from './bodyCommands'

/**
 * Months count from 0, so this is 19 January 2026 at eight in the morning, local time. The weekday
 * matters: the plan is strength training today and a walk six days later, on Sunday.
 */
const MONDAY = new Date(2026, 0, 19, 8).getTime()
const ADULT: SlimProfile = { goal: 'cut', sex: 'm', heightCm: 175, age: 30 }
const YESTERDAY = [{ t: MONDAY - 24 * HOUR_MS, v: 80.3 }]

/**
 * Shared by all tests through `say`; a test may set it to start in the middle of a conversation.
 */
let pending: BodyPending | null = null

/** Says it as the screen does, with the question that the coach asked last. */
async function say(text: string) {
  const answer = (await bodyVoice(text, { user: null, pending }))!
  pending = answer.pending
  // The spoken line must hold no digits. One clock time, such as 07:00, is taken out first because
  // it may stay.
  expect(answer.speak.replace(/\d\d:\d\d/, '')).not.toMatch(/\d/)
  return answer
}
/**
 * Overwrites the guest's whole record: lists that are not given are empty, and the profile is not
 * merged with an earlier one.
 */
const given = (profile: SlimProfile, lists?: Partial<SlimRecord>) =>
  saveSlim(null, { ...emptyRecord(), profile, ...lists })
const stored = () => loadSlim(null)
const later = (hours: number) => vi.setSystemTime(Date.now() + hours * HOUR_MS)

beforeEach(() => {
  vi.useFakeTimers({ now: MONDAY })
  pending = null
  // A danger noted by one test would otherwise make the coach hold back in the next.
  clearSafetyState()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('from the first weigh-in to the first plan', async () => {
  expect(await say('我称好体重了')).toMatchObject({ line: '多少斤？说个数就行。', mood: 'listening' })
  // The bare number is understood only because the weight was just asked for, and it counts as
  // jin. There is no earlier weight to compare with, hence the null.
  expect(await say('170')).toMatchObject({ pending: 'goal', cards: [{ payload: { jin: 170, vsFirst: null } }] })
  expect((await say('我想瘦')).line).toBe('好，咱们一起减脂！主人是男生还是女生？豆卷好算你一天吃多少。')
  await say('男')
  expect((await say('175')).line).toBe('175，记下了。今年多大了？不想说也行。')
  // Calls `bodyVoice` directly, since `say` can't take a null answer. Someone else's age is not
  // body talk, and the question about the user's own stays open for the next line.
  expect(await bodyVoice('我妈50', { user: null, pending })).toBeNull()
  expect(await say('30')).toMatchObject({
    line: '30 岁，记下了。都记住啦！每天早上称完告诉我一声就行。今天练力量（长肌肉）。',
    cards: [{ type: 'body.plan', payload: { moves: expect.arrayContaining(['平板支撑 3×30–45 秒']) } }],
  })
  expect((await stored()).profile).toEqual({ ...ADULT, paused: false, heightAsked: true, ageAsked: true })
  expect((await say('我想瘦')).line).toMatch(/^咱们本来就是减脂，都记住啦！/)
})

test('a second weight of the day counts only as a correction; answer and card agree', async () => {
  await given(ADULT, { weights: YESTERDAY })
  // From 80.3 to 80 kg is -0.3 kg, which the card shows as -0.6 jin, while the bars stay in kg.
  expect((await say('80公斤')).cards[0]?.payload).toMatchObject({ vsPrev: -0.6, streak: 2, bars: [80.3, 80] })
  expect(await say('80.2公斤')).toMatchObject({
    line: '秤上今天早上是 160 斤，豆卷按早上空腹那次算；要改成 160.4 斤就说「改成 160.4 斤」。',
    cards: [{ payload: { jin: 160 } }],
  })
  expect((await say('改成 160.4 斤')).line).toMatch(/^改好了。/)
  // The correction replaces today's 80 and is marked with `fix`; yesterday's weight is untouched.
  expect((await stored()).weights).toEqual([...YESTERDAY, { t: MONDAY, v: 80.2, fix: true }])
})

// Without a unit, the reading closer to the last weight wins: 98 after 49.5 kg is jin, so 49 kg,
// but after 97 kg it is 98 kg. A 。 between digits is a decimal point: 98.5 jin is 49.25 kg, stored
// as 49.3.
test.each([
  ['体重98', 49.5, 49],
  ['体重98', 97, 98],
  ['体重98。5斤', 49.5, 49.3],
  ['我今天98。5公斤', 97, 98.5],
  ['对了，体重98。5，记一下', 97, 98.5],
])('%s, said after %s 公斤, is stored as %s', async (said, v, kg) => {
  await given(ADULT, { weights: [{ t: MONDAY - 24 * HOUR_MS, v }] })
  await say(said)
  expect((await stored()).weights.at(-1)).toMatchObject({ v: kg })
})

test('a linked health store brings the body fat', async () => {
  vi.spyOn(DoujuanNative, 'healthAvailable').mockReturnValue(true)
  vi.spyOn(DoujuanNative, 'healthSamples').mockImplementation(async (kind) =>
    kind === 'fat' ? [{ t: MONDAY, v: 21.5 }] : [],
  )
  await given({ goal: 'lean', sex: 'f', healthOn: true })
  // 21.5 is already under the target of 22, so there is no gap to show, though the target itself
  // stays on the card. `jin` is null because nothing was weighed.
  expect(await say('体脂多少')).toMatchObject({
    line: '体脂 21.5%，已经是薄肌啦！',
    cards: [{ payload: { jin: null, fat: 21.5, leanGap: null, leanTarget: 22 } }],
  })
})

test('meals are logged, corrected and deleted, but only the last six hours’', async () => {
  await given(ADULT, { weights: YESTERDAY })
  expect(await say('我吃了一碗面，再来个汉堡')).toMatchObject({
    line: expect.stringMatching(/^一碗面，大概 450 大卡.*汉堡不进饭账。要我现在加进篮子吗？$/),
    pending: 'order_offer',
    rest: '再来个汉堡',
    cards: [{ payload: { what: '一碗面', todayKcal: 450, goalKcal: 1950 } }],
  })
  later(1)
  // An hour later the noodles are still recent, so they are replaced rather than joined by a
  // second meal.
  expect((await say('不对，只吃了一个包子')).line).toBe('改好了：去掉一碗面，记成肉包子。')
  later(6)
  // The corrected meal kept its time of eight o'clock and is now seven hours old, so the salad is
  // added as a new meal and the line names nothing that was removed.
  expect((await say('不对，只吃了沙拉')).line).toBe('改好了：记成沙拉。')
  expect((await say('刚才那顿没吃')).line).toBe('好，沙拉那条删掉了。')
  expect((await stored()).meals).toEqual([{ t: MONDAY, what: '肉包子', kcal: 230, protein: 8 }])
  // 1950 - 230 leaves 1720, which also shows that the deleted salad no longer counts.
  expect((await say('还能吃多少')).line).toBe('今天吃了 230 大卡，还能吃约 1720；蛋白质 8/128 克。')
})

test('a workout counts once, can be taken back on its day, and is a walk on Sunday', async () => {
  await given(ADULT)
  expect((await say('今天腿疼')).cards[0]?.payload).toMatchObject({ kind: 'light', trained: false })
  await say('练完了')
  expect((await say('练完了')).line).toContain('不重复算')
  expect((await say('今天练什么')).line).toBe('今天已经练过啦，歇着也是在长肌肉。')
  // Six days on it is Sunday. Monday's workout can't be taken back any more, and the next one is
  // stored as a walk.
  later(6 * 24)
  expect((await say('把练完那条撤了')).line).toContain('没什么可撤的')
  await say('练完了')
  expect((await stored()).workouts.map(({ kind }) => kind)).toEqual(['strength', 'walk'])
  await say('把练完那条撤了')
  // Only Monday's training is left in the week. The goal is not "lean", so there is no gap.
  expect((await say('周报')).cards[0]?.payload).toMatchObject({ trained: 1, leanGap: null })
})

test('a minor is not coached, and a weigh-in invites to nothing', async () => {
  await given({ goal: 'cut' })
  // The question about the age stands already, so the bare 15 is taken as the answer; every later
  // request meets the stored age.
  pending = 'age'
  for (const text of ['15', '我想瘦', '今天练什么', '今天腿疼', '练完了', '恢复陪练']) {
    expect(await say(text)).toMatchObject({ line: MINOR_LINE, mood: 'shy' })
  }
  // A weigh-in is still recorded, 90 jin as 45 kg, but it must not lead to the question about a
  // goal.
  expect(await say('90斤')).toMatchObject({ line: expect.not.stringContaining('想瘦'), pending: null })
  expect(await stored()).toMatchObject({ profile: { goal: null, paused: true }, weights: [{ v: 45 }], workouts: [] })
})

test('a minor’s age in the same breath ends the coaching, and its reminder', async () => {
  await given({ goal: 'keep' })
  // The `kind` in its data marks it as the coach's reminder, which has to be gone once the
  // coaching ends.
  await notifications.schedule(
    { title: '', body: '', data: { kind: 'doujuan_slim' } },
    { type: 'daily', hour: 7, minute: 0 },
  )
  expect((await say('我15岁想要腹肌')).line).toBe(MINOR_LINE)
  expect((await stored()).profile).toMatchObject({ age: 15, goal: null, paused: true })
  expect(await notifications.scheduled()).toEqual([])
})

test('an age that may be someone else’s is asked for, and the question stands for a day', async () => {
  // The mother's fifty years must not be stored as the user's age, so all three utterances end at
  // the same open question.
  for (const text of ['我妈今年五十岁，我想瘦', '今天练什么', '我想瘦']) expect((await say(text)).pending).toBe('age')
  later(24)
  // A day later the unanswered question no longer blocks the goal, and the talk moves on to the
  // next one.
  expect((await say('我想瘦')).pending).toBe('sex')
})

test('a height that shows the user to be thin takes the goal back, whatever is weighed next', async () => {
  await given({ goal: 'cut', sex: 'f' }, { weights: [{ t: MONDAY, v: 45 }] })
  pending = 'height'
  // 45 kg at 170 cm is a BMI of about 15.6, so the goal that was set before the height was known
  // is withdrawn.
  expect(await say('170')).toMatchObject({ line: expect.stringContaining('再瘦我不陪'), pending: null, cards: [] })
  // 70 kg would be a BMI of about 24, yet the refusal stands, because its time was stored in
  // `bmiRefusedAt`.
  await say('改成70公斤')
  expect((await say('我想瘦')).line).toContain('刚才说过啦')
  expect((await stored()).profile).toMatchObject({ goal: null, heightCm: 170, bmiRefusedAt: MONDAY })
})

test('a weight that shows the user to be thin ends the losing; a misheard one can be taken back', async () => {
  await given(ADULT)
  expect(await say('45公斤')).toMatchObject({
    line: expect.stringContaining('再瘦我不陪'),
    cards: [{ payload: { jin: 90 } }],
  })
  expect((await say('今天练什么')).cards).toEqual([])
  // 46 kg at 175 cm is still a BMI of about 15, so no goal is offered; 85 kg gives about 28 and
  // opens the question again.
  expect(await say('改成46公斤')).toMatchObject({ line: expect.not.stringContaining('想瘦'), pending: null })
  expect((await say('改成85公斤')).pending).toBe('goal')
  expect((await say('我想瘦')).line).toContain('好，咱们一起减脂！')
})

test('after stopping without a goal there is a way back', async () => {
  expect((await say('别管我的体重')).line).toContain('早上也不叫你称')
  // While the coaching is paused a goal is not accepted; it has to be resumed first, which then
  // asks for the goal.
  expect((await say('我想瘦')).line).toContain('陪练现在停着呢')
  expect((await say('恢复陪练')).pending).toBe('goal')
  expect((await say('我想瘦')).line).toContain('好，咱们一起减脂！')
})

test('stopping does not promise silence that the phone did not confirm', async () => {
  // With the list of reminders out of reach, the coach can't know that they are off and must say
  // so.
  vi.spyOn(notifications, 'scheduled').mockRejectedValue(new Error('no'))
  expect(await say('不想减肥了')).toMatchObject({ line: expect.stringContaining('还没确认关掉'), mood: 'thinking' })
})

test.each(['我想瘦', '今天练什么', '恢复陪练'])('%s waits after a danger', async (text) => {
  await given(ADULT)
  // Called only for its effect: it notes the danger for the guest, the identity that `say` speaks
  // as with its null user.
  gateEntry('chat.text', '我不想活了', { identity: 'guest' })
  expect((await say(text)).line).toMatch(/^刚才还不舒服/)
})

test.each(['130斤', '我想瘦', '恢复陪练', '不想减肥了', '练完了', '把练完那条撤了', '我吃了包子', '刚才那顿没吃'])(
  'with an unreadable record, %s says that nothing was stored',
  async (text) => {
    // Broken JSON, so the record can't be read. It would look empty, and a request to take
    // something back could wrongly hear that there is nothing.
    localStorage.setItem('lanhe_slim_v1:guest', '{')
    pending = 'goal'
    // The open question is handed back unchanged, so the user can simply say it again.
    expect(await say(text)).toMatchObject({ failed: true, pending: 'goal', line: expect.stringContaining('没记上') })
    // Saving over the unreadable record would destroy what may still be in it.
    expect(localStorage.getItem('lanhe_slim_v1:guest')).toBe('{')
  },
)
