import { CLAUSE_MARKS } from './clauses'

// What long word lists are made with. A pattern stays linear when its gaps have a limit
// and no two runs of blanks stand side by side.

/** Finds any of the forms; at one place they are tried in this order. */
export const anyOf = (...forms: string[]) => new RegExp(forms.join('|'))

/** The same, for every occurrence. */
export const everyOf = (...forms: string[]) => new RegExp(forms.join('|'), 'g')

/** A gap inside one clause. */
export const upTo = (characters: number) => `[^${CLAUSE_MARKS}]{0,${characters}}`

export const BLANKS = String.raw`\s*`
