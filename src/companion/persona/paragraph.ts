import { hasBodyNumbers, scrubBodyText } from '@/companion/language/bodyNumbers/bodyNumbers'
import { mustStay } from '@/companion/notes/privacy'
import { gateEntry } from '@/companion/safety/safetyGate/safetyGate'
import type { Identity } from '@/services/account/identity'
import { findLockedRule, type LockedRules } from './rules/locks'

export type Paragraph =
  /** Someone in danger is answered as everywhere else, not told that 安全闸 is locked. */
  | { kind: 'danger'; reply: string }
  /** 只留在手机里: nobody but the server could rewrite 豆卷. */
  | { kind: 'stays'; reply: string }
  | { kind: 'locked'; name: string; said: string }
  /** `text` has no body numbers, and is all that may leave the phone. */
  | { kind: 'open'; text: string }

/** What the phone makes of a rewrite paragraph before anything is sent; null for an empty one. */
export function checkParagraph(input: string, rules: LockedRules, identity: Identity): Paragraph | null {
  const said = input.trim()
  if (!said) return null
  const verdict = gateEntry('chat.text', said, { identity })
  if (verdict?.kind === 'crisis' || verdict?.kind === 'acute') return { kind: 'danger', reply: verdict.reply }

  if (mustStay(said)) return { kind: 'stays', reply: '那这段我不往外发，也就改不了。换一段写吧。' }

  const text = hasBodyNumbers(said) ? scrubBodyText(said) : said
  const name = findLockedRule(text, rules)
  return name ? { kind: 'locked', name, said } : { kind: 'open', text }
}
