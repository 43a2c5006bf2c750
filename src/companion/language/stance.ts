import { CLAUSE_MARKS } from './clauses'
import { type QuoteMarks, quotedSpans, replaceQuoted } from './quotes'

// Whether the speaker means a word: it doesn't count when it is negated, quoted or someone else's.
// Keyword patterns handed in here must not have the `g` flag.

export const NEGATION = /别|不要|不用|不许|不能|不是|没说|没让|不想|不准|先别|甭|不必|用不着/

const REPORTED_SPEECH = /(?:他|她|朋友|同事|老婆|老公|我妈|我爸|别人|有人|客服)\s*(?:说|讲|问|让我|叫我|要我|非要|逼我)/
const TRAILING_NEGATION = /(?:别|不要|不用|不许|不能|不是|没说|不想|不准|别急着)\s*(?:再|给我|帮我|把|去|就)?\s*$/
export const CANCEL = /算了|不要|别|不用|不清|取消|留着|还是要/
const PAUSE = new RegExp(`[${CLAUSE_MARKS}\\s]+`)

export const SHORT_QUOTES: QuoteMarks = { open: '“‘「『"\'', close: '”’」』"\'', longest: 40 }

/** The text passes on what someone else said or asked for. */
export const isReported = (text: string): boolean => REPORTED_SPEECH.test(text)

/** A negation word begins before the first keyword of the clause. */
export function negatedIn(clause: string, keyword: RegExp): boolean {
  const negation = clause.search(NEGATION)
  return negation >= 0 && negation < clause.search(keyword)
}

const onlyQuoted = (text: string, keyword: RegExp): boolean =>
  quotedSpans(text, SHORT_QUOTES).some(({ start, end }) => keyword.test(text.slice(start, end))) &&
  !keyword.test(replaceQuoted(text, SHORT_QUOTES, ''))

/** The keyword is reported, only quoted, negated in its clause, or taken back afterwards (清空篮子算了). */
export function negatedOrQuoted(text: string, keyword: RegExp): boolean {
  if (isReported(text) || onlyQuoted(text, keyword)) return true

  const found = [...text.matchAll(new RegExp(keyword, `${keyword.flags}g`))]
  const first = found[0]
  const last = found.at(-1)
  if (!first || !last) return false

  return (
    TRAILING_NEGATION.test(text.slice(Math.max(0, first.index - 6), first.index)) ||
    text.split(PAUSE).some((clause) => NEGATION.test(clause.slice(0, Math.max(0, clause.search(keyword))))) ||
    CANCEL.test(text.slice(last.index + last[0].length))
  )
}
