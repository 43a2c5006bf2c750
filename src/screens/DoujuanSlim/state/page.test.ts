import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { resumeFromDnd } from '@/companion/coach/doNotDisturb'
import { withWorkout } from '@/companion/coach/rules/edits'
import { emptyRecord, type SlimProfile } from '@/companion/coach/rules/record'
import { getSlimRemind } from '@/companion/coach/slimRemind'
import { editSlim, loadSlim, saveSlim } from '@/companion/coach/slimStore/slimStore'
import { clearSafetyState, gateEntry } from '@/companion/safety/safetyGate/safetyGate'
import { DoujuanNative } from '@/native/doujuanNative'
import { dialogs } from '@/platform/dialogs'
import { haptics } from '@/platform/haptics'
import { pictures } from '@/platform/pictures'
import { storage } from '@/platform/storage'
import { createPage, createRequests } from './page'
import { FIRST_SET } from './workout'

const { sayLine, doujuanMealCheck } = vi.hoisted(() => ({
  sayLine: vi.fn(() => ({ done: new Promise(() => {}), stop() {} })),
  doujuanMealCheck: vi.fn(),
}))
vi.mock('@/services/speaking/sayLine', () => ({ sayLine }))
vi.mock('@/api/companion', () => ({ doujuanMealCheck }))

const MONDAY = new Date(2026, 0, 19, 8).getTime()
const DAY_MS = 86_400_000
const ADULT: SlimProfile = { goal: 'cut', sex: 'm', heightCm: 175, age: 30 }
const EGG = { what: '鸡蛋一个', kcal: 75, protein: 7 }

async function open(profile = ADULT) {
  await saveSlim(null, { ...emptyRecord(), profile, weights: [{ t: MONDAY - DAY_MS, v: 80 }] })
  const page = createPage(null)
  page.voice.focus()
  await page.reloadRecord()
  return page
}

beforeEach(() => {
  vi.useFakeTimers({ now: MONDAY })
  vi.spyOn(dialogs, 'show').mockResolvedValue(0)
  vi.spyOn(haptics, 'notice').mockReturnValue()
  const photo = { uri: 'file:///meal.jpg', base64: 'photo', width: 4, height: 3, mimeType: 'image/jpeg' }
  vi.spyOn(pictures, 'choose').mockResolvedValue([photo])
  clearSafetyState()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.clearAllMocks()
})

test('yesterday’s weight is only shown; today’s is said once, and not after the user has left', async () => {
  const page = await open()
  expect(sayLine).not.toHaveBeenCalled()
  await page.addWeight('目标120斤，今天159斤')
  await page.reloadRecord()
  expect(sayLine).toHaveBeenCalledOnce()
  expect(page.voice.getSnapshot()).toMatchObject({ line: expect.stringContaining('1 斤'), mood: 'happy' })

  const saving = page.addWeight('79')
  page.voice.blur()
  await saving
  expect(sayLine).toHaveBeenCalledOnce()
  expect((await loadSlim(null)).weights.map(({ v }) => v)).toEqual([80, 79])
})

test.each([
  ['121', undefined, 60.5],
  ['121', 80, 60.5],
  ['98.5', 80, 98.5],
  ['98。5', 80, 98.5],
  ['129，4斤', undefined, 64.7],
  ['129.4。', 130, 129.4],
  ['110', 130, 110],
  ['今天110了', 130, 110],
  ['110斤', 130, 55],
  ['92', 46.5, 46],
  ['牛肉', 130, undefined],
])('%s, typed after %s 公斤, is stored as %s', async (said, last, kg) => {
  const page = await open()
  await saveSlim(null, { ...emptyRecord(), profile: ADULT, weights: last ? [{ t: MONDAY - DAY_MS, v: last }] : [] })
  await page.reloadRecord()
  await page.addWeight(said)
  expect((await loadSlim(null)).weights.find(({ t }) => t >= MONDAY)?.v).toBe(kg)
})

test('quick taps log nothing twice, the last goal holds, and another writer loses nothing', async () => {
  const page = await open()
  await editSlim(null, await loadSlim(null), (record) => withWorkout(record, { t: MONDAY - DAY_MS, kind: 'walk' }))
  page.meal.openPicker()
  await Promise.all([
    page.meal.logMeal(EGG),
    page.meal.logMeal(EGG),
    page.finishWorkout('cardio'),
    page.finishWorkout('cardio'),
    page.chooseGoal('lean'),
    page.chooseGoal('cut'),
  ])
  expect(await loadSlim(null)).toMatchObject({
    profile: { goal: 'cut' },
    meals: [EGG],
    workouts: [{ kind: 'walk' }, { kind: 'cardio' }],
  })
})

test('a workout that can’t be stored stays open, and is not praised', async () => {
  const page = await open()
  page.startWorkout()
  vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
  await page.finishWorkout('strength')
  expect(dialogs.show).toHaveBeenCalledWith({ title: '没存上', message: '手机里存不进去，等会儿再试一次。' })
  expect(page.workout.getSnapshot()).toEqual(FIRST_SET)
  expect(sayLine).not.toHaveBeenCalled()
})

test('someone who was unwell a moment ago gets no workout and no goal', async () => {
  const page = await open()
  gateEntry('chat.text', '我胸口疼，喘不上气', { identity: 'guest' })
  page.startWorkout()
  await page.chooseGoal('lean')
  expect(page.workout.getSnapshot()).toBeNull()
  expect((await loadSlim(null)).profile.goal).toBe('cut')
  expect(page.voice.getSnapshot().line).toMatch(/^刚才还不舒服/)
})

test('a weigh-in that shows there is nothing to lose ends the goal, and is not applauded', async () => {
  const page = await open()
  await page.addWeight('100 斤')
  await page.reloadRecord()
  expect(await loadSlim(null)).toMatchObject({ profile: { goal: null }, weights: [{ v: 80 }, { v: 50 }] })
  expect(page.voice.getSnapshot().line).toContain('再瘦我不陪')
  expect(haptics.notice).not.toHaveBeenCalled()
})

test('a reminder that is on tells that it can’t ring once notifications are withdrawn', async () => {
  localStorage.setItem('browser.notifications.permission', 'granted')
  const page = await open()
  await page.toggleRemind(7, 30)
  expect(page.reminder.getSnapshot()).toMatchObject({ on: true, silenced: '' })
  localStorage.setItem('browser.notifications.permission', 'denied')
  await page.reminder.read()
  expect(page.reminder.getSnapshot()).toMatchObject({ on: true, silenced: expect.stringContaining('通知权限') })
})

test('a minor’s age ends goal and reminder, and no pill brings them back', async () => {
  localStorage.setItem('browser.notifications.permission', 'granted')
  const page = await open()
  await page.toggleRemind(7, 0)
  expect(page.reminder.getSnapshot()?.on).toBe(true)
  await page.saveForm({ age: 17, heightCm: 160 })
  expect(page.reminder.getSnapshot()?.on).toBe(false)
  await page.chooseGoal('keep')
  await page.toggleRemind(7, 0)
  expect((await loadSlim(null)).profile).toMatchObject({ age: 17, heightCm: 160, goal: null, paused: true })
  expect((await getSlimRemind())?.on).toBe(false)
  expect(page.voice.getSnapshot().line).toContain('长身体')
})

test.each<[string, number, boolean]>([
  ['a goal that the setup card takes ends the pause', 30, false],
  ['a minor’s pause stays', 16, true],
])('%s', async (_what, age, paused) => {
  const dnd = { since: MONDAY, days: 7, prev: { paused: true, slimRemind: false, bedOn: false }, repeated: 0 }
  const page = await open({ paused: true, dnd })
  await page.finishSetup({ sex: 'f', heightCm: 165, age, goal: 'cut' })
  expect((await loadSlim(null)).profile.paused).toBe(paused)
  expect(page.voice.getSnapshot().line).toMatch(paused ? /长身体/ : /^好！一起慢慢瘦下来/)
  await resumeFromDnd(null)
  expect((await loadSlim(null)).profile.paused).toBe(paused)
})

test('a record that could not be read for a moment takes the second try', async () => {
  const page = await open()
  const failing = vi.spyOn(storage, 'get').mockRejectedValue(new Error('busy'))
  await page.reloadRecord()
  failing.mockRestore()
  await page.addWeight('79')
  expect(dialogs.show).toHaveBeenCalledWith({ title: '没存上', message: expect.stringContaining('一笔没动') })
  await page.addWeight('79')
  expect(await loadSlim(null)).toMatchObject({ profile: ADULT, weights: [{ v: 80 }, { v: 79 }] })
})

test('what the route asks for is done once, and the workout only on its day', async () => {
  const page = await open()
  const follow = createRequests()
  vi.setSystemTime(MONDAY + DAY_MS)
  await follow(page, { coach: 1, say: '79 公斤', at: 1 })
  vi.setSystemTime(MONDAY + 2 * DAY_MS)
  await follow(page, { coach: 1, say: '79 公斤', at: 1 })
  expect(page.workout.getSnapshot()).toBeNull()
  expect((await loadSlim(null)).weights).toHaveLength(2)
  await follow(page, { coach: 2 })
  expect(page.workout.getSnapshot()).toEqual(FIRST_SET)
})

test('a late check opens a closed sheet again, but leaves the picks made meanwhile', async () => {
  const { meal, voice } = await open({ ...ADULT, cloudBodyConsent: true })
  const checkWhile = (meanwhile: () => void) => {
    doujuanMealCheck.mockImplementation(async () => {
      await Promise.resolve()
      meanwhile()
      return { ok: true, ...EGG }
    })
    return meal.shoot(false)
  }
  await checkWhile(meal.close)
  expect(doujuanMealCheck).toHaveBeenCalledWith('photo', { kg: 80, left_kcal: 1950 })
  expect(meal.getSnapshot()).toMatchObject({ step: 'result', meal: EGG })

  await checkWhile(() => {
    meal.openPicker()
    meal.pick('rice')
  })
  expect(meal.getSnapshot()).toEqual({ step: 'picker', picks: ['rice'] })
  expect(voice.getSnapshot().mood).toBe('idle')
})

test('a linked scale sets the first mark of body fat in silence, and celebrates the next', async () => {
  let fat = 19.4
  vi.spyOn(DoujuanNative, 'healthAvailable').mockReturnValue(true)
  vi.spyOn(DoujuanNative, 'requestHealth').mockResolvedValue(true)
  vi.spyOn(DoujuanNative, 'healthSamples').mockImplementation(async (kind) =>
    kind === 'fat' ? [{ t: MONDAY, v: fat }] : [],
  )
  const page = await open({ ...ADULT, goal: 'lean' })
  await page.connectHealth()
  expect(sayLine).toHaveBeenCalledOnce()
  fat = 17.9
  await page.reloadRecord()
  expect((await loadSlim(null)).profile).toMatchObject({ healthOn: true, fatMark: 18 })
  expect(page.voice.getSnapshot().line).toMatch(/^体脂掉到 18% 以下啦/)
})
