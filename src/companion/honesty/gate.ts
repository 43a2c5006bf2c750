import { CLAUSE_MARKS, clausesWithMarks, SENTENCE_MARKS, trimMarksEnd } from '@/companion/language/clauses'
import { gateSentences, isAskClause, isBareDone, isBareTime, isCompletionSpeech, isPhoneClaim } from './claims'
import { clausePhoneType, type Expectation, isPhoneTail, turnPhoneTypes } from './phoneTypes'
import { hasDeviceTopic, hasServerTopicOnly } from './topics'

// The companion may say only what the phone has done. The gate parts a reply into what may be shown
// and spoken at once, and what must wait for the receipts (`binding.ts`).

export interface GateOptions extends Expectation {
  /** No phone action will come, so nothing waits for one. */
  released?: boolean
  /** The user's words ask for an alarm or a note, or about one, or they name a time. */
  asksPhone?: boolean
  /** They ask what the phone keeps. */
  asksOfKept?: boolean
}

export interface GateResult {
  /** May be shown and spoken now. */
  shown: string
  /** Claims of finished work, each once and with an end mark. */
  done: string[]
  /** Clauses of a phone action that is still expected. */
  tails: string[]
  /** Claims that an app is open, where no such action is expected. */
  miss: string[]
}

type Verdict = 'kept' | 'done' | 'tail' | 'miss'

/** Marks that promise more to come. */
const JOINING_MARKS = '，,；;、'
const END_MARK = new RegExp(`[${SENTENCE_MARKS}]$`)

/** A part of a sentence as a sentence of its own. */
function closed(part: string, mark = '。'): string {
  const text = trimMarksEnd(part, JOINING_MARKS)
  return END_MARK.test(text) ? text : text + mark
}

function judge(
  clause: string,
  expected: readonly string[],
  inHeldLine: () => boolean,
  { asksPhone, asksOfKept }: GateOptions,
): Verdict {
  if (isAskClause(clause)) return 'kept'
  const isTail = isPhoneTail(expected, clause)
  if (isPhoneClaim(clause)) return isTail || expected.includes(clausePhoneType(clause)) ? 'tail' : 'miss'
  // Asked before `isTail`, since tails are spoken unchecked when no action comes: 买牛奶记下了 needs its receipt.
  if (isCompletionSpeech(clause) && !hasServerTopicOnly(clause)) return 'done'
  if ((asksPhone && isBareDone(clause)) || (asksOfKept && isBareTime(clause))) return 'done'
  if (isTail) return 'tail'
  // In a line that is known to be about unfinished work, naming the work is enough.
  return hasDeviceTopic(clause) && inHeldLine() ? 'done' : 'kept'
}

export function gateReply(reply: string, options: GateOptions = {}): GateResult {
  const expected = options.released ? [] : turnPhoneTypes({ ...options, reply })
  const held = [...new Set(options.held?.map((line) => line.trim()))].filter(Boolean)
  const heldBeside = held.filter((line) => !reply.includes(trimMarksEnd(line, `${CLAUSE_MARKS}、`)))
  const withheld: Record<Exclude<Verdict, 'kept'>, string[]> = { done: [], tail: [], miss: [] }
  let shown = ''

  for (const piece of [...gateSentences(reply), ...heldBeside]) {
    const text = piece.trim()
    if (!text) continue
    let isHeld: boolean | undefined
    const inHeldLine = () => (isHeld ??= held.some((line) => line.includes(text) || text.includes(line)))
    const clauses = clausesWithMarks(piece)
    let kept = ''
    let whole = true
    for (const standing of clauses.length ? clauses : [piece]) {
      const clause = standing.trim()
      if (!clause) continue
      const verdict = judge(clause, expected, inHeldLine, options)
      if (verdict === 'kept') kept += standing
      else {
        withheld[verdict].push(clause)
        whole = false
      }
    }
    if (kept) shown += whole ? kept : closed(kept, END_MARK.exec(text)?.[0])
  }

  const done = [...new Set(withheld.done.map((claim) => closed(claim)))]
  return { shown, done, tails: withheld.tail, miss: withheld.miss }
}
