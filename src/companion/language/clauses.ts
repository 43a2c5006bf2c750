// Cutting a text into sentences and clauses.

/** Both lists can be put into a pattern's character class as they are. */
export const SENTENCE_MARKS = '。！!？?；;'
export const CLAUSE_MARKS = `，,${SENTENCE_MARKS}`

const CLAUSE = new RegExp(`[^${CLAUSE_MARKS}]+`, 'g')
const FIRST_CLAUSE = new RegExp(`^[^${CLAUSE_MARKS}]*`)
const LAST_CLAUSE = new RegExp(`[^${CLAUSE_MARKS}]*$`)
const MARKED_CLAUSE = new RegExp(`[^${CLAUSE_MARKS}]+[${CLAUSE_MARKS}]*`, 'g')
const MARKED_SENTENCE = new RegExp(`[^${SENTENCE_MARKS}]+[${SENTENCE_MARKS}]*`, 'g')

/** The clauses without their marks; none is empty, none is trimmed. */
export const clausesOf = (text: string): string[] => text.match(CLAUSE) ?? []

/** The clauses, each with the run of marks that ends it. */
export const clausesWithMarks = (text: string): string[] => text.match(MARKED_CLAUSE) ?? []

/** The sentences, each with the run of marks that ends it. */
export const sentencesWithMarks = (text: string): string[] => text.match(MARKED_SENTENCE) ?? []

const NUMERAL = '\\d一二两三四五六七八九十百'
/** 七点叫我, 六十公斤: a number that says something new. */
const BEGINS_ANEW = `[${NUMERAL}.点半]+(?:公斤|[叫喊]|提醒)`
const BLANK = '\\s～~…'
/**
 * Speech, and whoever types like that, has blanks for pauses; others write 好的～ or 好的…. One before any other number or its
 * unit only sets that off, one beside a lone character is a slip (奶 茶), and 送到 阳光小区 and 密码 lanhe 客厅 go on.
 */
const PAUSE = new RegExp(
  `(?<=[^${BLANK}][^${BLANK}a-zA-Z])(?<!送到|[在是])[${BLANK}]+(?=\\S\\S)(?=${BEGINS_ANEW}|[^\\w${NUMERAL}])(?!(?<=[${NUMERAL}][${BLANK}]+)[多半斤公千米岁周])`,
  'g',
)

export const withPausesMarked = (text: string): string => text.trim().replace(PAUSE, '，')

/** No spoken clause is longer. The limit keeps rules quick that ask this for every match of a text without marks. */
const CLAUSE_REACH = 80

/** What stands before `index` in the same clause. */
export const clauseBefore = (text: string, index: number): string =>
  LAST_CLAUSE.exec(text.slice(Math.max(0, index - CLAUSE_REACH), index))?.[0] ?? ''

/** What stands from `index` on in the same clause. */
export const clauseFrom = (text: string, index: number): string =>
  FIRST_CLAUSE.exec(text.slice(index, index + CLAUSE_REACH))?.[0] ?? ''

/** The text without the `marks` and blanks at its end. A pattern that ends in `+$` would be slow on a long text. */
export function trimMarksEnd(text: string, marks: string): string {
  let end = text.length
  while (end > 0 && (marks.includes(text.charAt(end - 1)) || !text.charAt(end - 1).trim())) end--
  return text.slice(0, end)
}
