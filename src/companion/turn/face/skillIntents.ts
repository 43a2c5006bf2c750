import { scrubBodyText } from '@/companion/language/bodyNumbers/bodyNumbers'
import type { XpRule } from '@/companion/skills/growth'
import { askRecipe, CANNOT_LEARN_NOW, keepTaught } from '@/companion/skills/learn'
import { runSkill } from '@/companion/skills/runSkill'
import { awardXp, markUsed } from '@/companion/skills/skillsStore'
import { confirmAnswer, looksLikeTeach, matchSkill } from '@/companion/skills/teachTalk'
import type { Identity } from '@/services/account/identity'
import type { Intent } from './scene'

/** Points that nobody waits for or is told of. */
export const award = (rule: XpRule, identity: Identity): void => void awardXp(rule, identity).catch(() => {})

/** An answer other than yes or no drops the lesson, and is then handled like any other text. */
export const confirmSkill: Intent = ({ text, turn, tell, talk }) => {
  const recipe = talk.pendingSkill
  talk.pendingSkill = null
  const answer = recipe && confirmAnswer(text)
  if (!answer) return false
  if (answer === 'no') tell.say(turn, '那主人再教我一遍，说慢一点。', 'think')
  else
    void keepTaught(recipe, turn.identity).then(({ kept, line }) => tell.tellBack(turn, line, kept ? 'happy' : 'think'))
  return true
}

export const teachSkill: Intent = ({ text, turn, tell, talk, bodyConsent }) => {
  if (!looksLikeTeach(text)) return false
  tell.think(turn)
  askRecipe(bodyConsent ? text : scrubBodyText(text)).then(
    ({ recipe, line }) => {
      // An overtaken turn never shows its question, so the next 好 must not count as the answer.
      if (turn.stale() || !turn.isLatest()) return
      talk.pendingSkill = recipe
      tell.tellBack(turn, line, recipe ? 'listen' : 'think')
    },
    () => tell.say(turn, CANNOT_LEARN_NOW, 'think'),
  )
  return true
}

/** Once the user breaks in, the remaining steps are still done, but without a word, and none leaves the screen. */
export const runTaughtSkill: Intent = ({ text, turn, skills, state, voice, go }) => {
  const skill = matchSkill(text, skills)
  if (!skill) return false
  const { identity } = turn
  markUsed(skill.id, identity).catch(() => {})
  award('use_skill', identity)
  state.change({ cards: [], caption: '' })
  state.pose({ face: 'happy' })

  const hasFloor = voice.floor()
  const say = (line: string) =>
    new Promise<void>((over) => {
      if (hasFloor()) voice.speakText({ text: line, pose: { phase: 'speaking' } }, over, over)
      else over()
    })
  const run = runSkill(skill, { ...turn, say, navigate: (route, params) => hasFloor() && go({ route, params }) })
  void run.then(() => hasFloor() && voice.rest())
  return true
}
