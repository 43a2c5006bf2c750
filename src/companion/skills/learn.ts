import { type SkillRecipe, skillsTeach } from '@/api/skills'
import { fieldsOf, isFields, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import type { Identity } from '@/services/account/identity'
import { levelUpLine, type XpRule } from './growth'
import { firstTrigger } from './recipe'
import { awardXp, saveSkill } from './skillsStore'

// A lesson, the same on every screen that teaches: the server tells the recipe back, the user says yes,
// the phone keeps it. The lines are still to go through `petText`.

export const CANNOT_LEARN_NOW = '豆卷现在学不了新本事，等会儿再教我。'
export const NOT_KEPT = '这个本事没存住——手机里存不进去，等会儿再教我一次。'

/** With a `recipe`, the line asks whether it was understood rightly; without, it says why not. Rejects like a request. */
export async function askRecipe(sentence: string): Promise<{ recipe: SkillRecipe | null; line: string }> {
  const { ok, recipe, confirm, hint } = fieldsOf(await skillsTeach(sentence))
  if (ok && isFields(recipe)) return { recipe: recipe as SkillRecipe, line: textOf(confirm) }
  return { recipe: null, line: textOf(hint) || '这个豆卷还学不会，换个说法教我？' }
}

/** How to use the new skill, and whether 豆卷 has grown. Lost points are no failure, since the skill is kept. */
async function reward(recipe: SkillRecipe, rule: XpRule, identity: Identity): Promise<string> {
  const award = await awardXp(rule, identity).catch(() => null)
  const grown = award?.leveledUp ? levelUpLine(award.level, award.unlocked) : ''
  return `以后主人说『${firstTrigger(recipe)}』就行。${grown}`
}

/** After the user's yes. Never rejects. */
export async function keepTaught(recipe: SkillRecipe, identity: Identity): Promise<{ kept: boolean; line: string }> {
  if (!(await succeeds(saveSkill(recipe, { from: 'taught' }, identity)))) {
    return { kept: false, line: NOT_KEPT }
  }
  return { kept: true, line: `记住啦！${await reward(recipe, 'learn_skill', identity)}` }
}

/** Gives the line to say; rejects when the phone did not keep the skill. */
export async function keepAdopted(recipe: SkillRecipe, squareId: string, identity: Identity): Promise<string> {
  await saveSkill(recipe, { from: 'square', squareId }, identity)
  return `学会啦！${await reward(recipe, 'adopt_skill', identity)}`
}
