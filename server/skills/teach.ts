import { SENTENCE_MARKS } from '@/companion/language/clauses'
import { coverQuoted, PAIRED_QUOTES } from '@/companion/language/quotes'
import {
  describeRecipe,
  LEAVES,
  LONGEST_TRIGGER,
  MOST_TRIGGERS,
  type SkillRecipe,
  type SkillStep,
} from '@/companion/skills/recipe'
import { stepOf, unquoted } from './steps'

// 以后我说『出门』，你就告诉我天气、提醒我带钥匙: triggers, then things to do.
// A sentence is learned whole or not at all, so that nobody counts on a step that was dropped.

export const MOST_STEPS = 8

/** The app puts its own 以后我说 before a sentence that begins with 我一说. */
const OPENING = /^.*?我一?说(?:(?:以后|往后|下次|每次)?(?:只要)?我一说)?/

/** Where the triggers end. A bare 你 counts last: it may be part of one. */
const TRIGGER_ENDS = [/(?<=.)(?:的时候|[，,]|(?:你|豆卷)?就)/, /(?<=.)(?:你|豆卷)/]
const QUOTED_END = /(?<=□)(?!□|(?:或者?|[、和])□)/
const BETWEEN_TRIGGERS = /或者|或|、|(?<=□)和/g
const BETWEEN_STEPS = new RegExp(`[，,、${SENTENCE_MARKS}]|然后|并且|顺便|接着|(?<![说句声])再(?!见)`, 'g')
const LEAD_IN = /^(?:的时候|时|你|豆卷|就|请|先|也|还要?|最后|帮我|给我|\s)+/

/** Cuts at a pattern, but never inside quotes. */
function cutAt(text: string, pattern: RegExp): string[] {
  const pieces: string[] = []
  let from = 0
  for (const { index, 0: mark } of coverQuoted(text, PAIRED_QUOTES).matchAll(pattern)) {
    pieces.push(text.slice(from, index))
    from = index + mark.length
  }
  return [...pieces, text.slice(from)]
}

function partsOf(sentence: string): { triggers: string[]; clauses: string[] } {
  const lesson = OPENING.test(sentence) ? sentence.replace(OPENING, '') : ''
  const covered = coverQuoted(lesson, PAIRED_QUOTES)
  const quoted = covered.startsWith('□')
  const end = (quoted ? [QUOTED_END] : TRIGGER_ENDS).map((mark) => covered.search(mark)).find((at) => at > 0) ?? 0
  const triggers = cutAt(lesson.slice(0, end), BETWEEN_TRIGGERS).map(unquoted)
  const clauses = cutAt(lesson.slice(end), BETWEEN_STEPS).map((clause) => clause.replace(LEAD_IN, '').trim())
  return { triggers: [...new Set(triggers)].filter(Boolean), clauses: clauses.filter(Boolean) }
}

type TeachReply = { ok: true; recipe: SkillRecipe; confirm: string } | { ok: false; recipe?: never; hint: string }

const refusal = (hint: string): TeachReply => ({ ok: false, hint })

export function teach(sentence: string): TeachReply {
  const { triggers, clauses } = partsOf(sentence)
  if (!triggers.length || !clauses.length)
    return refusal('我没听出口令和要办的事。这样说：以后我说『出门』，你就告诉我天气。')
  if (triggers.some(({ length }) => length > LONGEST_TRIGGER))
    return refusal(`口令太长啦，${LONGEST_TRIGGER}个字以内我才记得住。`)
  if (triggers.length > MOST_TRIGGERS || clauses.length > MOST_STEPS) return refusal('一次太多啦，分成两个本事教我吧。')

  const staying: SkillStep[] = []
  const leaving: SkillStep[] = []
  for (const clause of clauses) {
    const step = stepOf(clause)
    if (!step)
      return refusal(`「${clause}」我还不会。说话、提醒、看天气、记一笔、念信、开页面、点吃的、定叫醒，这些我会。`)
    if (LEAVES.has(step.do)) leaving.push(step)
    else staying.push(step)
  }
  if (leaving.length > 1) return refusal('一个本事只能带主人去一个地方，挑一个吧。')

  // The step that opens another screen comes last: nothing would run after it.
  const recipe: SkillRecipe = { name: triggers[0], triggers, steps: [...staying, ...leaving] }
  const said = triggers.map((trigger) => `『${trigger}』`).join('或者')
  return {
    ok: true,
    recipe,
    confirm: `以后主人说${said}，我就${describeRecipe(recipe).replaceAll(' → ', '，再')}，对吗？`,
  }
}
