import type { DiffLine, RewriteResult } from '@/api/tuning'
import { tuningSpec } from '@/constants/tuningSpec'
import { PROUD_TITLE } from '../parts/words'

// The server writes a change as in a settings file: `wake_style: lively`. People read it in Chinese.

const table = (words: Record<string, string>) => new Map(Object.entries(words))

const PLAIN_VALUES = table({ default: '默认', '(无)': '没有' })
const ACTIONS = table(tuningSpec.rule_actions)
const WAKE_STYLES = table(tuningSpec.wake_styles)
const BEDTIMES = table(tuningSpec.bedtime)

/** `when "晚安" -> say "早点睡"` */
const TRIGGER = /^when "([^"]*)" -> (\w+)(?: "(.*)")?$/

function zhRule(value: string): string | undefined {
  const [, trigger, action, text] = TRIGGER.exec(value) ?? []
  return action && `你说「${trigger}」→ ${ACTIONS.get(action) ?? action}${text ? `：${text}` : ''}`
}

const FIELDS = new Map<string, { label: string; inWords?: (value: string) => string | undefined }>([
  ['call', { label: '称呼' }],
  ['catchphrase', { label: '口头禅' }],
  ['wake_style', { label: '叫醒风格', inWords: (key) => WAKE_STYLES.get(key) }],
  ['bedtime', { label: '睡前', inWords: (key) => BEDTIMES.get(key) }],
  ['rule', { label: '反应规则', inWords: zhRule }],
])

/** A change in Chinese; a line of any other form comes back as it is. */
export function zhDiffLine(line = ''): string {
  const [, name = '', value = ''] = /^(\w+): (.*)$/.exec(line) ?? []
  const field = FIELDS.get(name)
  return field ? `${field.label}：${PLAIN_VALUES.get(value) ?? field.inWords?.(value) ?? value}` : line
}

export const inChinese = (diff: DiffLine[]): DiffLine[] => diff.map(({ op, line }) => ({ op, line: zhDiffLine(line) }))

/** Without the lines that stayed as they were. */
export const changesOf = ({ diff = [] }: RewriteResult): DiffLine[] => inChinese(diff.filter(({ op }) => op !== ' '))

export function shareTextOf(result: RewriteResult): string {
  const changed = (result.changed ?? []).map(({ line }) => line)
  const changes = changesOf(result).map(({ op, line }) => `${op} ${line}`)
  return `${PROUD_TITLE} ✓\n${changed.join('\n')}\n\n${changes.join('\n')}\n\n—— 岚禾 App · 前 N 位主人共创`
}
