import { TOLD_TIME } from '../times/findTimeWords'
import { formsOf } from './forms'
import { parsePerson } from './people'
import type { Piece } from './pieces'
import type { Token } from './signs'

// 到点 and 提前十分钟 are of the time that was told last: 七点半视频，到时候提醒我. A bare request takes that of the words right
// before it: 下午三点给客户回电话，提醒我. A bare 叫我 takes only that of getting up, or the end of a nap, since whoever has a meeting
// at nine must be up before: 六点得起来送孩子，叫我. An alarm may also be for setting out: 五点二十出车，定个闹钟.

/** 六点起不来, 六点就起来了, 要是六点起, and 六点的火车, for which six is too late */
const IS_OTHER = /[没别不吗呢？?]|(?<![得要该].*)了$|要是|如果|□的/
/** 到点叫我, said of these, would be too late as well. */
const LEAVES = /□的|火车|高铁|动车|大巴|航班|飞机/

const SETS_OUT = /出[门车发摊工海]|动身|上路/
/** 快递三点到，喊我下楼拿 is for that hour. Of 八点的火车，催我出门 nobody can tell it. */
const ARRIVES = /[来到]/
const MEETS = /[接拿取收迎]|下楼|开门|回家|出去/
/** 叫我老王 is a name. */
const HAS_ERRAND = /(?:[叫喊催]|招呼)[我俺咱们一声]+[去来回下上出起看开关拿取接送带买做收赶走]/

const signsIn = ({ tokens }: Piece) => tokens.map(({ sign }) => sign).join('')
const timeIn = ({ tokens }: Piece) =>
  tokens.find(({ time, sign }) => '时期后'.includes(sign) && (sign === '期' || time?.clock || time?.minutesLater))
const refersIn = ({ tokens }: Piece) => tokens.find(({ time }) => time?.ahead !== undefined && !time.clock)

function without(token: Token | undefined, piece: Piece): Piece {
  if (!token) return piece
  const tokens = piece.tokens.filter((other) => other !== token)
  const start = tokens[0]?.start ?? piece.end
  return {
    ...piece,
    said: formsOf(tokens)?.[0]?.said ?? null,
    tokens,
    start,
    text: piece.text.slice(start - piece.start),
  }
}

/** The request with the time of `told`, as if it were said in one: 每天六点叫我起来. null: that time is of something else. */
function withTimeOf(told: Piece, request: Piece, refers: Token | undefined) {
  const has = (sign: string) => told.tokens.some((token) => token.sign === sign)
  const named = timeIn(told)
  if (!named?.time || (!refers && told.said && told.said.says !== 'remark')) return null
  const [before, behind] = [told.text.slice(0, named.start - told.start), told.text.slice(named.end - told.start)]
  const around = `${before}□${behind}`
  const ahead = refers?.time?.ahead
  const isCall = /^叫起?$/.test(signsIn(request))
  const getsUp = has('起') && !has('人')
  const isAlarm = signsIn(request) === '定钟'
  const sleepsTillThen = getsUp || named.sign === '后'
  const getsUpFor = isCall && !sleepsTillThen && signsIn(request) === '叫起'
  const isTooLate = isCall && !ahead && (LEAVES.test(around) || getsUpFor)
  if (refers ? isTooLate : IS_OTHER.test(around) || (isCall && !sleepsTillThen)) return null
  if (isAlarm && !getsUp && (has('人') || !SETS_OUT.test(around))) return null
  const wakes = isCall && (sleepsTillThen || getsUpFor)
  const { start, end, tokens } = request
  const taken: Token[] = [
    ...(has('每') ? [{ sign: '每', start, end: start }] : []),
    { sign: named.sign, start, end: start, time: { ...named.time, ahead, start, end: start } },
    // 九点开会，到点叫我 wakes nobody.
    ...tokens
      .filter(({ sign }) => sign !== '定')
      .map((token) => (token.sign === '叫' && !wakes ? { ...token, sign: '提' } : token)),
    ...(isCall && getsUp && tokens.length === 1 ? [{ sign: '起', start: end, end }] : []),
  ]
  const said =
    signsIn(request).startsWith('叫') && !wakes
      ? ({ says: 'note', isCall: true } as const)
      : (formsOf(taken)?.[0]?.said ?? null)
  const rest = (before + behind).replace(/^的/, '')
  return { request: { ...request, said, tokens: taken, told: rest }, rest }
}

/** A request for what was told with its time right before, and without a time of its own. null: it is none. */
function forEvent(request: Piece, event: Piece | undefined): Piece | null {
  if (!/^[叫提](?!人)[^提叫时明日期后]+$/.test(signsIn(request)) || !event || !timeIn(event)?.time?.clock) return null
  const met = ARRIVES.test(event.text) && MEETS.test(request.text) && withTimeOf(event, request, undefined)
  if (met) return met.request
  const { start, tokens } = request
  const open: Token = { sign: '后', start, end: start, time: { start, end: start, minutesLater: null } }
  return HAS_ERRAND.test(request.text)
    ? { ...request, said: { says: 'note', isCall: true }, tokens: [open, ...tokens] }
    : null
}

/** When a person's date is announced anyway. */
const ON_SUCH_DATES = new RegExp(`^(?:${TOLD_TIME}|提前(?:[一三13]天)?|每年|都|要)*$`)

/** 我妈的生日是五月三号，到时候提醒我 asks for nothing more than the date. 提醒我买蛋糕 does. */
function isOfPerson({ tokens, text, start }: Piece, at: number, pieces: readonly Piece[]): boolean {
  const others = tokens.filter(({ sign }) => !'提记'.includes(sign))
  const when = others.map((token) => text.slice(token.start - start, token.end - start)).join('')
  const dated = pieces.slice(0, at).filter((piece) => piece.tokens.some(({ time }) => time))
  const told = dated.at(-1) ?? pieces[at + 1]
  return others.length < tokens.length && ON_SUCH_DATES.test(when) && !!told && parsePerson(told.text) !== null
}

export function withToldTimes(pieces: readonly Piece[]): Piece[] {
  const read = [...pieces]
  pieces.forEach((piece, at) => {
    if (isOfPerson(piece, at, pieces)) {
      read[at] = { ...piece, said: { says: 'remark' }, tokens: [] }
      return
    }
    const refers = refersIn(piece)
    const request = without(refers, piece)
    const signs = signsIn(request)
    const isCall = /^叫(?:$|起)/.test(signs)
    // 五点出车，定个闹钟四点半 has a time of its own.
    const isBareAlarm = signs === '定钟' && !pieces.slice(at + 1, at + 2).some(timeIn)
    if (!refers && !isCall && signs !== '提' && !isBareAlarm) {
      const met = forEvent(piece, pieces[at - 1])
      if (met) read[at] = met
      return
    }
    // What is to be done stands right before 提醒我.
    const before = pieces.slice(isCall || refers ? 0 : Math.max(0, at - 1), at)
    // 到点喊我，五点半接娃
    const behind = refers && pieces.slice(at + 1, at + 2).find(timeIn)
    const told = before.filter(refers ? timeIn : ({ tokens }) => tokens.some(({ time }) => time)).at(-1) ?? behind
    // 她七点到，我提前二十分钟走，到时候喊我
    const ahead = refers && pieces.slice(0, at).map(refersIn).find(Boolean)
    const taken = told && withTimeOf(told, request, ahead ?? refers)
    if (taken) {
      // 我妈的生日是五月三号，到时候提醒我买蛋糕 asks for both.
      const isTold = (!told.said || told.said.says === 'remark') && !parsePerson(told.text)
      if (isTold) read[pieces.indexOf(told)] = { ...told, said: { says: 'remark' }, tokens: [], text: taken.rest }
      read[at] = { ...taken.request, from: pieces[at - 1] === told ? told.start : undefined }
    } else if (refers?.time?.ahead === 0) read[at] = request
  })
  return read
}
