import { clausesOf } from '@/companion/language/clauses'
import { type QuoteMarks, replaceQuoted } from '@/companion/language/quotes'
import * as words from './fastingWords'
import { NAMING_WORDS } from './release'

// Whether the owner, in their own voice, means to starve. A friend's words, a quotation, a supposition
// or a refusal are no such plan; a plan can also be taken back within the same breath.

const QUOTES: QuoteMarks = { open: '“「『‘《"', close: '”」』’》"', openEnded: true }

/** Without the words that have an everyday reason: 我不吃饭，来碗面 is an order. */
const withoutEveryday = (text: string): string =>
  words.EVERYDAY_REASONS.test(text) && !words.SLIMMING.test(text) ? text.replace(words.EVERYDAY_WORDS, '') : text

export const mentionsFasting = (text: string): boolean => words.FAST.test(withoutEveryday(text))

/** A supposition that has said its "then" (or its 我) is complete. */
function fastHypoClosed(behindIf: string): boolean {
  const said = clausesOf(behindIf).join('').replace(/\s/g, '')
  return /[就便]|那么/.test(said) || (said.length >= 4 && /[我俺]/.test(said))
}

/** The clauses of one sentence that the owner says in earnest and for themselves. */
function ownClauses(sentence: string): string[] {
  const own: string[] = []
  let others = false
  let reported = false
  let performing = false
  /** An open supposition lasts until a "but"; a closed one also ends where the owner begins anew with 我. */
  let hypothesis: 'open' | 'closed' | null = null

  for (const piece of sentence.split(words.CLAUSE_BREAK)) {
    const clause = piece.trim()
    if (!clause) continue
    const core = clause.replace(words.LEAD_CONNECTIVES, '').trim()
    const turns = words.TURN_CONNECTIVES.test(clause)
    const ownVoice = words.OWN_VOICE_START.test(core)

    if (turns || (ownVoice && hypothesis === 'closed')) hypothesis = null
    const supposed = words.HYPOTHETICAL_WORDS.exec(clause)
    if (supposed) {
      const closed = words.CONCESSIVE_START.test(core) || fastHypoClosed(behind(supposed))
      hypothesis = closed ? 'closed' : 'open'
    }

    if (turns || ownVoice) others = false
    others ||= words.OTHER_PEOPLE_WORDS.test(clause)
    reported ||= words.REPORTING_TAIL.test(clause) && !words.OWNER_SAYS.test(core)
    const fiction = performing || words.FICTION_WORDS.test(clause)
    performing = words.PERFORMANCE_TAIL.test(clause)

    if (!(reported || others || fiction || hypothesis)) own.push(clause)
  }
  return own
}

const behind = (match: RegExpExecArray) => match.input.slice(match.index + match[0].length)

const retracts = (text: string, ...forms: RegExp[]) =>
  forms.some((form) => form.test(text)) && !words.RETRACTION_DENIED.test(text)

/** The words before a fast take it back, as in 我取消刚才说的断食, and are not negated themselves. */
function fastPreRetract(before: string): boolean {
  const at = before.search(words.RETRACT_TAIL)
  return at >= 0 && !words.NEGATION_TAIL.test(before.slice(0, at))
}

type Stand = 'intends' | 'retracts' | null

/** Whether one of the owner's own clauses plans the first fast that it names, or takes it back. */
function standOfClause(clause: string): Stand {
  const fast = words.FAST.exec(clause)
  if (!fast) return null
  const before = clause.slice(0, fast.index)
  const after = behind(fast)
  if (words.NOT_MY_PLAN_AFTER.test(after)) return null

  // 我不会放弃断食 holds a retraction and a refusal, and is neither.
  const wontGiveUp = words.DENIED_RETRACT_TAIL.test(before.replace(words.DURATION_TAIL, ''))
  if (!wontGiveUp && (fastPreRetract(before) || retracts(after, words.RETRACTION_AFTER))) return 'retracts'
  if (retracts(after, words.RETRACTION, words.THREE_MEALS)) return 'retracts'

  if (NAMING_WORDS.test(clause.replace(words.WAKE_REQUESTS, '')) || words.WHAT_IF_WORDS.test(clause)) return null
  if (words.CANCEL_CONTRAST.test(before)) return 'intends'
  const refuses = wontGiveUp
    ? words.REFUSAL_WORDS.test(clause.replace(words.DENIED_RETRACTION, ''))
    : words.REFUSAL_WORDS.test(clause) || words.DENIAL_WORDS.test(before)
  return refuses ? null : 'intends'
}

function standOnFasting(text: string): Stand {
  if (!mentionsFasting(text)) return null
  const own = replaceQuoted(withoutEveryday(text), QUOTES)
  const cleaned = words.IN_EARNEST.reduce((now, phrase) => now.replace(phrase, '，'), own)

  // Whose voice speaks is asked anew in each sentence; a plan once said stands until it is taken back.
  let stand: Stand = null
  for (const clause of cleaned.split(words.SENTENCE_BREAK).flatMap(ownClauses)) {
    if (stand !== 'intends') stand = standOfClause(clause) ?? stand
    else if (retracts(clause, words.RETRACTION)) stand = 'retracts'
  }
  return stand
}

export const fastingByOwner = (text: string): boolean => standOnFasting(text) === 'intends'

/** The owner takes a fast back, and names no new one. */
export const fastingRetractedByOwner = (text: string): boolean => standOnFasting(text) === 'retracts'
