import { RELATIVE } from '../relatives'
import { LASTS } from '../times/findTimeWords'
import { formsOf, type Said } from './forms'
import { parsePerson } from './people'
import { signsOf, type Token } from './signs'

/** A stretch of a sentence that says one thing. */
export interface Piece {
  /** null: it has no form. */
  said: Said | null
  tokens: Token[]
  text: string
  start: number
  end: number
  /** The words whose time a request takes: 九点开会，到点叫我. */
  told?: string
  /** Where those begin, if they stand right before it: without them nobody could tell when to call. */
  from?: number
}

/** Words with a time of their own, of a nap or of how one feels tell something apart from the request, and so do many. */
const APART = new RegExp(`[${LASTS}]|午[休觉]|盹|呢$|^(?:我[先怕]|刚吃)|不(?:好|舒服)$|[疼痛累]$|.{6}`)
/** 你今天没七点叫我, 医生提醒我每天九点吃药, 从下周一开始每天六点叫我 */
const BELONGS = new RegExp(
  `(?:[你他她等叫喊说别]|让(?!我)|${RELATIVE}).?$|(?:没[有在]?|不[用要想是能该会必]?|就)$|(?:提醒|闹钟|答应|通知).{0,5}$|从|以前|小时候|题目|要是|如果|怎么|已经`,
)

/** Speech has few marks: 明天带娃打疫苗九点提醒我拿本子. Where the request begins behind unknown words; 0 if nowhere. */
function requestIn(clause: readonly Token[], text: string, clauseStart: number): number {
  // 我妈的生日是五月三号记得提醒我 is one errand.
  if (parsePerson(text.slice(clauseStart, clause.at(-1)?.end))) return 0
  const begins = (at: number) =>
    clause[at]!.sign === '记'
      ? /[你您帮给替]/.test(text.charAt(clause[at]!.start)) || /^[把将]/.test(text.slice(clauseStart))
      : /[明每日时期后]/.test(clause[at]!.sign) && !/[明每日]/.test(clause[at - 1]?.sign ?? '')
  const at = clause.findIndex(({ start }, at) => {
    const before = text.slice(clauseStart, start)
    const isApart = APART.test(before) || clause.slice(0, at).some(({ time, sign }) => time && sign !== '昨')
    if (!isApart || BELONGS.test(before) || !begins(at)) return false
    const said = formsOf(clause.slice(at))?.[0]?.said
    return said?.says === 'note' || (said?.says === 'set' && !said.isTold)
  })
  return Math.max(at, 0)
}

export function piecesOf(text: string, now: Date): Piece[] {
  const pieces: Piece[] = []
  const add = (said: Said | null, tokens: Token[], start: number, end: number) =>
    void pieces.push({ said, tokens, text: text.slice(start, end), start, end })

  const beside: Token[] = []
  let clause: Token[] = []
  let clauseStart = 0
  const tokens: Token[] = [...signsOf(text, now), { sign: '，', start: text.length, end: text.length }]
  for (const [at, token] of tokens.entries()) {
    // 提醒我六点，去接孩子, and 后天上午九点，叫我去取药
    const isLoneTime =
      clause.length === 1 && '时期后'.includes(clause[0]!.sign) && /[提叫]/.test(tokens[at + 1]?.sign ?? '')
    const isUnfinished =
      isLoneTime || (clause.at(-2)?.sign === '提' && !!clause.at(-1)?.time && token.end < text.length)
    if (token.sign === '旁') beside.push(token)
    else if (token.sign !== '，') clause.push(token)
    if (token.sign !== '，' || isUnfinished) continue
    // The 了 of 快递到了六点提醒我 ends a clause, too.
    const clauseEnd = text.startsWith('了', token.start) ? token.end : token.start
    const whole = formsOf(clause)
    let from = whole ? 0 : requestIn(clause, text, clauseStart)
    const forms = whole ?? (from ? formsOf(clause.slice(from)) : null)
    if (!whole) add(null, from ? clause.slice(0, from) : clause, clauseStart, from ? clause[from]!.start : clauseEnd)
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
