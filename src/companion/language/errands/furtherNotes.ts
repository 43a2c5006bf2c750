import { ordersDishes } from '../orderTalk'
import { CANCEL } from '../stance'
import { formsOf } from './forms'
import type { Piece } from './pieces'
import { CHORE } from './signs'

// 今晚八点提醒我洗衣服，九点吃药 asks for two reminders. The second is read as if 提醒我 were said again.

/** 有雨 and 的火车 tell what happens at that time, and 前要交 when the first errand must be done. */
const HAPPENS = /^(?:[之以]?前|还?有(?!一[次回顿])|的|就|[要得到]|截止|结束|开[始门场演抢售]|关门|起飞|发车)/
const IS_CHORE = new RegExp(`^(?:${CHORE})`)

/** 提醒我八点吃药, and not 八点提醒我吃药: any other time begins another errand. */
const isList = ({ said, tokens }: Piece) =>
  said?.says === 'note' && '提记'.includes(tokens[0]!.sign) && !!tokens[1]?.time

/** The piece that follows a reminder: another one, or why it was asked for, as in 三点五十提醒我出门，四点开会. */
function behindNote(piece: Piece, note: Piece): Piece {
  const { said, tokens, text, start } = piece
  const [first, second] = tokens
  const errand = first ? text.slice(first.end - start) : ''
  const isOther =
    (said && said.says !== 'remark') || CANCEL.test(errand) || /[吗呢？?]$/.test(errand) || ordersDishes(errand)
  if (!first?.time?.clock || !second || isOther) return piece
  if (HAPPENS.test(errand) || (said && !isList(note) && !IS_CHORE.test(errand)))
    return { ...piece, said: { says: 'remark' } }
  return { ...piece, said: { says: 'note' }, tokens: [{ sign: '提', start, end: start }, ...tokens] }
}

/** 五点提醒我告诉妈妈六点吃饭 is one errand. */
const TELLS = /[告通转]|[说讲问叫让约订]/

/** Speech has few marks. Where in 提醒我八点吃药九点开会 the second errand begins; 0 if nowhere. */
function secondIn(piece: Piece): number {
  const { said, tokens, text, start } = piece
  if (said?.says !== 'note' || said.isCall) return 0
  const request = tokens.findIndex(({ sign }) => '提记'.includes(sign))
  const at = tokens.findIndex(({ time }, at) => at > request + 1 && time?.clock && !tokens[at - 1]!.time)
  // The first needs a time, too: 提醒我那个啥明天十点去银行.
  if (at < 0 || !tokens.slice(0, at).some(({ time }) => time)) return 0
  return isList(piece) || !TELLS.test(text.slice(0, tokens[at]!.start - start)) ? at : 0
}

function parted(piece: Piece): Piece[] {
  const { tokens, text, start } = piece
  const at = secondIn(piece)
  if (!at) return [piece]
  const behind = tokens.slice(at)
  const end = behind[0]!.start
  const [only, more] = formsOf(behind) ?? []
  const rest = {
    ...piece,
    said: only && !more ? only.said : null,
    tokens: behind,
    text: text.slice(end - start),
    start: end,
  }
  const second = behindNote(rest, piece)
  if (second.said?.says !== 'note') return [piece]
  return [{ ...piece, tokens: tokens.slice(0, at), text: text.slice(0, end - start), end }, ...parted(second)]
}

export function withFurtherNotes(pieces: readonly Piece[]): Piece[] {
  const read: Piece[] = []
  for (const piece of pieces) {
    const last = read.at(-1)
    const follows = last?.said?.says === 'note' && !last.said.isCall
    read.push(...parted(follows ? behindNote(piece, last) : piece))
  }
  return read
}
