import { useMemo } from 'react'
import type { SkillRecipe } from '@/api/skills'
import { randomPart, timePart } from '@/lib/ids'
import { type Fields, fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { useAuth } from '@/services/account/auth'
import { type Identity, identityOf } from '@/services/account/identity'
import { createPerIdentity, usePerIdentity } from '@/services/account/perIdentity'
import {
  applyXp,
  type GrowthState,
  growthOf,
  type LevelProgress,
  progress,
  unlockedAt,
  type XpResult,
  type XpRule,
} from './growth'
import { LONGEST_TRIGGER, MOST_TRIGGERS, triggersOf } from './recipe'

// What each user's 豆卷 has learned, and how far it has grown. It stays on the phone.
// Every change rejects with `SaveFailed` when the phone did not keep it.

const MOST_SKILLS = 100

export interface Skill {
  id: string
  /** As it came. Read it through `./recipe`. */
  recipe: SkillRecipe
  from: 'taught' | 'square'
  square_id: string | null
  created_at: string
  uses: number
}

export interface SkillsState {
  /** Newest first. */
  skills: Skill[]
  growth: GrowthState
}

const skillOf = (stored: Fields): Skill => ({
  id: textOf(stored.id) || timePart() + randomPart(4),
  recipe: stored.recipe as SkillRecipe,
  from: stored.from === 'square' ? 'square' : 'taught',
  square_id: textOf(stored.square_id) || null,
  created_at: textOf(stored.created_at),
  uses: numberOf(stored.uses) ?? 0,
})

const records = createPerIdentity<SkillsState>({
  key: 'lanhe_doujuan_skills_v1',
  empty: { skills: [], growth: { xp: 0, day: '', counts: {} } },
  shape: (value) => ({
    skills: listOf(fieldsOf(value).skills)
      .map(fieldsOf)
      .filter(({ recipe }) => isFields(recipe))
      .map(skillOf),
    growth: growthOf(fieldsOf(value).growth),
  }),
  failureCode: 'skills_save_failed',
})

const changeSkills = (identity: Identity, change: (skills: Skill[]) => Skill[]) =>
  records.change(identity, (record, save) => save({ ...record, skills: change(record.skills) }))

const changeSkill = (identity: Identity, id: string, change: (skill: Skill) => Skill) =>
  changeSkills(identity, (skills) => skills.map((skill) => (skill.id === id ? change(skill) : skill)))

/** Keeps a skill, in place of every other one that has a trigger in common with it. */
export async function saveSkill(
  recipe: SkillRecipe,
  { from = 'taught', squareId = null }: { from?: Skill['from']; squareId?: string | null },
  identity: Identity,
): Promise<Skill> {
  const id = timePart() + randomPart(4)
  const skill: Skill = { id, recipe, from, square_id: squareId, created_at: new Date().toISOString(), uses: 0 }
  const taken = new Set(triggersOf(recipe))
  const stays = (old: Skill) => !triggersOf(old.recipe).some((trigger) => taken.has(trigger))
  await changeSkills(identity, (skills) => [skill, ...skills.filter(stays)].slice(0, MOST_SKILLS))
  return skill
}

export const removeSkill = (id: string, identity: Identity): Promise<void> =>
  changeSkills(identity, (skills) => skills.filter((skill) => skill.id !== id))

/** The new trigger goes first and names the skill; the former ones go on working. */
export async function renameTrigger(id: string, given: string, identity: Identity): Promise<void> {
  const name = cutText(given.trim(), LONGEST_TRIGGER)
  if (!name) return
  await changeSkill(identity, id, (skill) => {
    const triggers = [name, ...triggersOf(skill.recipe).filter((old) => old !== name)].slice(0, MOST_TRIGGERS)
    return { ...skill, recipe: { ...(fieldsOf(skill.recipe) as SkillRecipe), name, triggers } }
  })
}

export const markUsed = (id: string, identity: Identity): Promise<void> =>
  changeSkill(identity, id, (skill) => ({ ...skill, uses: skill.uses + 1 }))

export const awardXp = (rule: XpRule, identity: Identity): Promise<XpResult> =>
  records.change(identity, async (record, save) => {
    const result = applyXp(record.growth, rule)
    await save({ ...record, growth: result.state })
    return result
  })

/** For code outside views. Never rejects: a record that can't be read looks empty. */
export const loadSkills = (identity: Identity): Promise<SkillsState> => records.load(identity)

/** Removes an identity's skills and growth from the phone, when its account is deleted. */
export const forgetSkills = (identity: Identity): Promise<void> => records.forget(identity)

export interface DoujuanSkills extends SkillsState, LevelProgress {
  identity: Identity
  /** The keys of everything that this level has unlocked. */
  unlocks: string[]
}

/** The skills and the growth of whoever uses the app now. */
export function useDoujuanSkills(): DoujuanSkills {
  const identity = useAuth((state) => identityOf(state.user))
  const record = usePerIdentity(records, identity)
  const reached = progress(record.growth.xp)
  const unlocks = useMemo(() => unlockedAt(reached.level), [reached.level])
  return { identity, ...record, ...reached, unlocks }
}
