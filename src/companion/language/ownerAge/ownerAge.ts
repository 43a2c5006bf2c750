import { CLAUSE_MARKS, clauseBefore, SENTENCE_MARKS } from '../clauses'
import { cnAge } from '../numerals'
import { type QuoteMarks, replaceQuoted } from '../quotes'
import * as words from './ownerAgeWords'

// The age that the speaker gives for themselves, now. The coach plans nothing for a minor, so in doubt
// the answer is null and the coach asks: someone else's age, a quotation, a question, "almost thirty"
// and an age that was taken back are none.

const QUOTES: QuoteMarks = { open: '“「『"', close: '”」』"', openEnded: true }
const QUOTES_AND_TITLES: QuoteMarks = { open: '“「『《"', close: '”」』》"', openEnded: true }
const SENTENCE_END = new RegExp(`[${SENTENCE_MARKS}\n]`)
const REST_OF_CLAUSE = new RegExp(`^[^${CLAUSE_MARKS}]*.?`)

// Each age looks at the words around it, and each correction reads all that follows it.
// These limits, far beyond anything spoken, keep both linear and quick.
const REACH = 120
const MOST_AGES = 100
const MOST_CORRECTIONS = 4

function ageOf(number: string | undefined): number | null {
  const age = cnAge(number ?? '')
  return age >= 10 && age <= 100 ? age : null
}

const justBefore = (text: string, index: number, length: number) => text.slice(Math.max(0, index - length), index)

/** The last match that gives an age, with the number in its `group`. */
function lastAge(text: string, pattern: RegExp, group: number, counts?: (match: RegExpExecArray) => boolean) {
  const latestFirst = [...text.matchAll(pattern)].slice(-MOST_AGES).reverse()
  const last = latestFirst.find((match) => ageOf(match[group]) !== null && (counts?.(match) ?? true))
  return ageOf(last?.[group])
}

/** Whether a clause that begins with `head`, behind the text `before`, passes on what someone said. */
function reportedAgeScope(before: string, head: string): boolean {
  const reports = (text: string, speech: RegExp) => speech.test(text) && !words.OWNER_SAYS.test(text)
  const [sentence = '', previous = ''] = before.split(SENTENCE_END).reverse()
  return (
    reports(head, words.SPEECH_AND_COLON) ||
    reports(sentence, words.SPEECH_AND_PAUSE) ||
    (!head.includes('我') && reports(previous.trim(), words.ENDS_IN_SPEECH))
  )
}

function isOwnStatement(match: RegExpExecArray, asked: boolean) {
  const { 0: statement, 1: me, 2: number = '', 3: ending, index, input: text } = match
  // A bare number may be anything, unless it answers the question.
  if (!me && !ending && !asked) return false
  const at = index + statement.indexOf(number)
  const head = clauseBefore(text, at)
  const rest = REST_OF_CLAUSE.exec(text.slice(at, at + REACH))?.[0] ?? ''
  return !(
    words.QUESTION.test(head + rest) ||
    words.OTHER_PEOPLE.test(head) ||
    (!me && words.ENDS_IN_A_RELATIVE.test(justBefore(text, index, 6))) ||
    words.NOT_OWN_AGE_NOW.test(head.trimEnd().slice(-4)) ||
    reportedAgeScope(justBefore(text, at - head.length, REACH), head)
  )
}

/** After "that was your guess", only an age that the speaker then insists on. */
function restatedAge(text: string): number | null {
  const anchor = words.DISOWNING_ANCHOR.exec(text)
  return anchor && lastAge(text.slice(anchor.index + anchor[0].length), words.RESTATEMENT, 1)
}

function countedAge(text: string): number | null {
  const counted = words.COUNTED_AGE.exec(text)
  return counted && !words.SOMEONE_SAYS.test(justBefore(text, counted.index, 8)) ? ageOf(counted[1]) : null
}

/** The last age that the speaker states, even when they take it back afterwards. */
function ownerAgeIgnoringCorrections(said: string, asked = false): number | null {
  const marked = said.trim().replace(words.MISSING_COMMA, '$&，')
  if (words.DISOWNING.test(marked)) return restatedAge(replaceQuoted(marked, QUOTES_AND_TITLES))
  const text = replaceQuoted(marked, QUOTES)
  return lastAge(text, words.AGE_STATEMENT, 2, (match) => isOwnStatement(match, asked)) ?? countedAge(text)
}

/** The age given behind a correction. Once it was handed to someone else, only a new 我 takes it back. */
function correctedAge(after: string, someoneElses: boolean): number | null {
  const speakerAt = after.search(words.THE_SPEAKER)
  const isSpeakers = (end: number) => !someoneElses || (speakerAt >= 0 && speakerAt < end)
  const isAsserted = ({ 0: statement, index }: RegExpExecArray) =>
    isSpeakers(index + statement.length) && !words.NOT_THE_SPEAKER.test(justBefore(after, index, 6))

  const stated = isSpeakers(after.search(words.AGE_NUMBER)) ? ownerAgeIgnoringCorrections(after) : null
  return stated ?? lastAge(after, words.ASSERTIVE_STATEMENT, 1, isAsserted)
}

function lastNumberAt(text: string): number {
  let at = text.length - 1
  while (at >= 0 && !words.AGE_NUMBER.test(text.charAt(at))) at--
  return at
}

/** The speaker's own present age, 10 to 100, with their corrections honoured; else null. `asked`: it was asked for. */
export function ownerAgeFromText(text: string, asked = false): number | null {
  const corrections = [...text.matchAll(words.CORRECTION)]
  const first = corrections[0]
  const speaksOfAge = words.AGE_MENTION.test(text) || text.search(words.ASSERTIVE_STATEMENT) >= 0
  if (!first || !speaksOfAge) return ownerAgeIgnoringCorrections(text, asked)

  const lastNumber = lastNumberAt(text)
  const beforeANumber = corrections.filter(({ 0: marker, index }) => index + marker.length <= lastNumber)
  for (const { 0: marker, 1: someoneElses, index } of beforeANumber.slice(-MOST_CORRECTIONS).reverse()) {
    const age = correctedAge(text.slice(index + marker.length), someoneElses !== undefined)
    if (age !== null) return age
  }

  const age = ownerAgeIgnoringCorrections(text)
  const takenBack = ownerAgeIgnoringCorrections(text.slice(0, first.index))
  return age === takenBack ? null : age
}

/** An age came up, but not as the speaker's own: the coach must ask. */
export const ageMentionUnresolved = (text: string): boolean =>
  words.AGE_MENTION.test(text) && ownerAgeFromText(text) === null
