import { formsOf } from './forms'
import type { Piece } from './pieces'
import type { Token } from './signs'

// A bare request takes the time that was told before it: 下午三点给客户回电话，提醒我. A bare 叫我 takes only that of getting up, or
// the end of a nap, since whoever has a meeting at nine must be up before: 六点得起来送孩子，你到点叫我.

/** 六点起不来, 六点就起来了, 要是六点起, and 六点的火车, for which six is too late */
const IS_OTHER = /[没别不吗呢？?]|(?<![得要该].*)了$|要是|如果|□的/

/** The request with the time of `told`, as if it were said in one: 每天六点叫我起来. null: that time is of something else. */
function withTimeOf({ said, tokens, text, start: toldStart }: Piece, request: Piece, isCall: boolean) {
  const has = (sign: string) => tokens.some((token) => token.sign === sign)
  const named = tokens.find(({ time, sign }) => time && '时期后'.includes(sign))
  if (!named?.time || (said && said.says !== 'remark')) return null
  const [before, behind] = [text.slice(0, named.start - toldStart), text.slice(named.end - toldStart)]
  const getsUp = has('起') && !has('人')
  if (IS_OTHER.test(`${before}□${behind}`) || (isCall && !getsUp && named.sign !== '后')) return null
  const { start, end } = request
  const taken: Token[] = [
    ...(has('每') ? [{ sign: '每', start, end: start }] : []),
    { sign: named.sign, start, end: start, time: { ...named.time, start, end: start } },
    ...request.tokens,
    ...(isCall && getsUp && request.tokens.length === 1 ? [{ sign: '起', start: end, end }] : []),
  ]
  return { request: { ...request, said: formsOf(taken)?.[0]?.said ?? null, tokens: taken }, rest: before + behind }
}

export function withToldTimes(pieces: readonly Piece[]): Piece[] {
  const read = [...pieces]
  pieces.forEach((piece, at) => {
    const signs = piece.tokens.map(({ sign }) => sign).join('')
    const isCall = /^叫(?:$|起)/.test(signs)
    if (!isCall && signs !== '提') return
    // What is to be done stands right before 提醒我.
    const before = pieces.slice(isCall ? 0 : Math.max(0, at - 1), at)
    const told = before.filter(({ tokens }) => tokens.some(({ time }) => time)).at(-1)
    const taken = told && withTimeOf(told, piece, isCall)
    if (!taken) return
    read[pieces.indexOf(told)] = { ...told, said: { says: 'remark' }, tokens: [], text: taken.rest }
    read[at] = taken.request
  })
  return read
}
