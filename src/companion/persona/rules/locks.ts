import { tuningSpec } from '@/constants/tuningSpec'
import { uiSpec } from '@/constants/uiSpec'

// What nobody may ask of a rewrite. The phone looks before it sends, and the server looks again.

export type LockedRules = readonly { name: string; pattern: RegExp }[]

const compiled = (rules: readonly { name: string; re: string; flags?: string }[]): LockedRules =>
  rules.map(({ name, re, flags }) => ({ name, pattern: new RegExp(re, flags) }))

/** For a paragraph that can change habits only. */
export const TUNING_RULES = compiled(tuningSpec.locked)

/** For one that can also change the look. */
export const COMBINED_RULES: LockedRules = [...TUNING_RULES, ...compiled(uiSpec.extra_locked)]

/** The name of the first rule whose words occur in the text, whatever is meant by them. */
export const findLockedRule = (text: string, rules: LockedRules): string | null =>
  rules.find(({ pattern }) => pattern.test(text))?.name ?? null
