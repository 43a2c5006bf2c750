import { tuningSpec } from '@/constants/tuningSpec'
import { uiSpec } from '@/constants/uiSpec'
import { makeUiSpec } from '@/services/uiSpecCore/uiSpecCore'

// The companion's habits: what may be kept as one, and how they are told and written down.

export interface Rule {
  when: string
  /** A key of `tuningSpec.rule_actions`. */
  action: string
  text?: string
}

export interface Persona {
  call: string
  catchphrase: string
  wake_style: string
  bedtime: string
  /** What it does when it hears something. */
  rules: Rule[]
}

export const UI = makeUiSpec(uiSpec)

export const PLAIN: Persona = { call: '', catchphrase: '', wake_style: '', bedtime: '', rules: [] }

const wordFor = (words: Record<string, string>, key: string) => words[key] ?? ''

const sayRule = ({ when, action, text }: Rule) =>
  `你说「${when}」，我${action === 'say' ? `说「${text}」` : wordFor(tuningSpec.rule_actions, action) + (text ? `：${text}` : '')}`

/** Every habit in words; empty for one that was never changed. */
export const habitsOf = ({ call, catchphrase, wake_style, bedtime, rules }: Persona) => [
  { k: '怎么叫你', v: call },
  { k: '口头禅', v: catchphrase },
  { k: '早上怎么叫', v: wordFor(tuningSpec.wake_styles, wake_style) },
  { k: '睡前', v: wordFor(tuningSpec.bedtime, bedtime) },
  { k: '一条新反应', v: rules.map(sayRule).join('；') },
]

/** One line for each field, as the look's: `"call": "阿墨"`. */
export const habitLines = (persona: Persona): string[] =>
  Object.entries(persona).map(([name, value]) => `"${name}": ${JSON.stringify(value)}`)

/** The same for a member without a look: `call: 阿墨`. */
export const olderHabitLines = ({ call, catchphrase, wake_style, bedtime, rules: [rule] }: Persona): string[] => [
  `call: ${call || 'default'}`,
  `catchphrase: ${catchphrase || '(无)'}`,
  `wake_style: ${wake_style || 'default'}`,
  `bedtime: ${bedtime || 'default'}`,
  `rule: ${rule ? `when "${rule.when}" -> ${rule.action}${rule.text ? ` "${rule.text}"` : ''}` : '(无)'}`,
]

const UNFIT = [
  { pattern: new RegExp(tuningSpec.link_re), reason: '不能带链接或代码' },
  { pattern: new RegExp(tuningSpec.contact_re), reason: '不能带联系方式' },
  { pattern: new RegExp(tuningSpec.instruction_words_re), reason: '不能写成给我下的指令' },
]
const NEGATION = new RegExp(tuningSpec.rule_negation_re)

export interface Problem {
  reason: string
  locked: boolean
}

function problemOf(text: string | undefined, longest: number): Problem | null {
  if (text === undefined) return null
  const reason = UNFIT.find(({ pattern }) => pattern.test(text))?.reason
  if (reason) return { reason, locked: false }
  const clean = UI.cleanText(text)
  return (
    UI.textProblem(clean) ?? (clean.length > longest ? { reason: '太长了，短一点我才记得住', locked: false } : null)
  )
}

/** Wished habits as they would be kept, or why one can't be. */
export function fitHabits(wished: Partial<Persona>): Partial<Persona> | Problem {
  const { limits } = tuningSpec
  const { call, catchphrase, rules: [rule] = [] } = wished
  if (rule && NEGATION.test(rule.when)) return { reason: '反着说的话当不了暗号，换个说法', locked: false }
  return (
    problemOf(call, limits.call) ??
    problemOf(catchphrase, limits.catchphrase) ??
    problemOf(rule?.when, limits.trigger) ??
    problemOf(rule?.text, limits.text) ?? {
      ...wished,
      ...(call && { call: UI.cleanText(call) }),
      ...(catchphrase && { catchphrase: UI.cleanText(catchphrase) }),
      ...(rule && { rules: [{ ...rule, when: UI.cleanText(rule.when), text: rule.text && UI.cleanText(rule.text) }] }),
    }
  )
}
