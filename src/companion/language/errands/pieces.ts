import { formsOf, type Said } from './forms'
import { signsOf, type Token } from './signs'

/** A stretch of a sentence that says one thing. */
export interface Piece {
  /** null: it has no form. */
  said: Said | null
  tokens: Token[]
  text: string
  start: number
  end: number
}

export function piecesOf(text: string, now: Date): Piece[] {
  const pieces: Piece[] = []
  const add = (said: Said | null, tokens: Token[], start: number, end: number) =>
    void pieces.push({ said, tokens, text: text.slice(start, end), start, end })

  const beside: Token[] = []
  let clause: Token[] = []
  let clauseStart = 0
  for (const token of [...signsOf(text, now), { sign: '，', start: text.length, end: text.length }]) {
    // 提醒我六点，去接孩子
    const isUnfinished = clause.at(-2)?.sign === '提' && !!clause.at(-1)?.time && token.end < text.length
    if (token.sign === '旁') beside.push(token)
    else if (token.sign !== '，') clause.push(token)
    if (token.sign !== '，' || isUnfinished) continue
    // The 了 of 快递到了六点提醒我 ends a clause, too.
    const clauseEnd = text.startsWith('了', token.start) ? token.end : token.start
    const forms = formsOf(clause)
    if (!forms) add(null, clause, clauseStart, clauseEnd)
    let from = 0
    for (const { said, length } of forms ?? []) {
      const tokens = clause.slice(from, from + length)
      from += length
      add(said, tokens, tokens[0]!.start, from === clause.length ? clauseEnd : tokens.at(-1)!.end)
    }
    clause = []
    clauseStart = token.end
  }
  for (const token of beside) add({ says: 'remark' }, [token], token.start, token.end)
  return pieces
}
