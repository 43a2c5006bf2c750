import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SkillRecipe } from '@/api/skills'
import { storage } from '@/platform/storage'
import { keepTaught } from './learn'
import { triggersOf } from './recipe'
import { awardXp, forgetSkills, loadSkills, markUsed, renameTrigger, saveSkill } from './skillsStore'

const REFUSED = new Error('refused')

// Records stay in memory, so each test has a user of its own.
let users = 0
let me = ''
beforeEach(() => {
  me = `u:${++users}`
})
afterEach(() => vi.restoreAllMocks())

const key = () => `lanhe_doujuan_skills_v1:${me}`
const save = (...triggers: string[]) => saveSkill({ triggers, steps: [] }, {}, me)
const known = async () => (await loadSkills(me)).skills.map(({ recipe }) => triggersOf(recipe).join())

test('a skill replaces those that share a trigger with it, and the oldest of 101 falls away', async () => {
  await save('出门', '回家')
  await save('出门吧')
  await save('走了', '出门')
  expect(await known()).toEqual(['走了,出门', '出门吧'])
  for (let more = 0; more < 99; more++) await save(`口令${more}`)
  expect((await known()).slice(99)).toEqual(['走了,出门'])
})

test.each([
  ['  ', '甲,乙,丙,丁,戊'],
  ['乙', '乙,甲,丙,丁,戊'],
  [' 一二三四五六七八九十一二三', '一二三四五六七八九十一二,甲,乙,丙,丁'],
])('the new trigger "%s"', async (name, triggers) => {
  await renameTrigger((await save(...'甲乙丙丁戊')).id, name, me)
  expect(await known()).toEqual([triggers])
})

test('a recipe of the wrong shape is kept as it came, and breaks nothing after it', async () => {
  const recipe = { triggers: 7, steps: 'none', more: [1] }
  const { id } = await saveSkill(recipe as unknown as SkillRecipe, { from: 'square', squareId: 'sk1' }, me)
  await Promise.all([markUsed(id, me), save('出门')])
  expect(JSON.parse(localStorage.getItem(key())!).skills[1]).toMatchObject({ recipe, square_id: 'sk1', uses: 1 })
})

test('awards made together keep the day’s cap', async () => {
  const awards = await Promise.all([awardXp('open_app', me), awardXp('open_app', me)])
  expect(awards.map(({ gained }) => gained)).toEqual([5, 0])
})

test('a pat after a failed read does not wipe the skills', async () => {
  localStorage.setItem(key(), '{"skills":[{"id":"1","recipe":{"triggers":["出门"]}}],"growth":{"xp":70}}')
  vi.spyOn(storage, 'get').mockRejectedValueOnce(REFUSED)
  await expect(awardXp('touch', me)).rejects.toThrow('skills_save_failed:')
  expect((await awardXp('touch', me)).state.xp).toBe(72)
  expect(await known()).toEqual(['出门'])
})

test('a skill that was kept is told as learned, also when its points were not', async () => {
  const { set } = storage
  vi.spyOn(storage, 'set').mockImplementationOnce(set).mockRejectedValue(REFUSED)
  const learn = (trigger: string) => keepTaught({ triggers: [trigger], steps: [] }, me)
  expect(await learn('出门')).toEqual({ kept: true, line: '记住啦！以后主人说『出门』就行。' })
  expect((await learn('回家')).line).toContain('没存住')
  expect(await known()).toEqual(['出门'])
})

test('a deleted account leaves nothing, also of a write that was on its way', async () => {
  await Promise.all([save('出门'), forgetSkills(me)])
  expect([localStorage.getItem(key()), await known()]).toEqual([null, []])
})
