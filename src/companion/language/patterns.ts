import { CLAUSE_MARKS } from './clauses'

// Builds patterns from long word lists. Such a pattern stays quick on a long text when its gaps have a limit
// and no two runs of blanks stand side by side.

/** Finds any of the forms; at one place they are tried in this order. */
export const anyOf = (...forms: string[]) => new RegExp(forms.join('|'))

/** The same, for every occurrence. */
export const everyOf = (...forms: string[]) => new RegExp(forms.join('|'), 'g')

/** A gap inside one clause. */
export const upTo = (characters: number) => `[^${CLAUSE_MARKS}]{0,${characters}}`

export const BLANKS = String.raw`\s*`
