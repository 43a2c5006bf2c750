import type { UiSpec } from '@/constants/uiSpec'
import { colorRuleProblems } from './colours'
import { makeEdits } from './edits'
import { makeLook } from './look'
import { makeWords } from './words'

export type { UiOp } from './edits'

/** The rules for a user's own look, made from the data that says what may change. Pure: the server runs them too. */
export function makeUiSpec(spec: UiSpec) {
  const rules = makeLook(spec)
  return { ...rules, ...makeEdits(rules), ...makeWords(rules), colorRuleProblems: () => colorRuleProblems(spec) }
}
