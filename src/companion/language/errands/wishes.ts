import { isOrderTalk, ordersDishes } from '../orderTalk'
import type { Span, TimePhrase } from '../times/findTimeWords'
import { deletionIn } from './deletions'
import type { Errand } from './errands'
import type { Alarm, Said } from './forms'
import { noteIn } from './notes'
import { parsePerson } from './people'
import type { Piece } from './pieces'

// Puts the pieces of a sentence together: second thoughts into what they correct, and a time to the call beside it.

export interface AlarmWish {
  alarm: Alarm
  /** null while the time is still to come. */
  time: TimePhrase | null
  /** 每天 */
  isEvery?: boolean
  namesMorning?: boolean
  /** 闹钟 or 起床 */
  namesAlarm?: boolean
  /** 起床 */
  getsUp?: boolean
  /** 把闹钟改到八点 */
  moves?: boolean
  /** 定个赶飞机的闹钟 */
  title?: string
  isTold?: boolean
  isWrong?: boolean
}

export type Wish = Span &
  (
    | { set: AlarmWish }
    | { off: Alarm[]; isBare?: boolean; time: TimePhrase | null }
    /** `noted`: the words of a reminder, for when its time is corrected. */
    | { errand: Errand | null; isSure: boolean; noted?: Piece }
  )

/** What has happened, told before a request, is its reason: 快递到了. */
const TOLD =
  /^(?:[^不别等让改叫关停删算消如要是假说想谁吗什提闹]{1,14}(?:取消|停)?了|(?:刚|昨|上次)[^不别等让改叫关停删算消如假说提]{1,14})$/

/** Of 定个四点半赶飞机的闹钟 the words between the time and the alarm. */
function nameIn({ tokens, text, start }: Piece): string | undefined {
  const words = tokens.find(({ sign }) => '因行人？'.includes(sign))
  return words && /^(.+)的$/.exec(text.slice(words.start - start, tokens.at(-1)!.start - start))?.[1]
}

const MOVES = /[改调换挪]|推迟|提前/

/** What the pieces read so far come to. */
interface Draft {
  now: Date
  pieces: readonly Piece[]
  wishes: Wish[]
  /** 不对 */
  slip: Piece | null
  /** A time without its request. */
  loose: (Span & { time: TimePhrase }) | null
  reasons: Piece[]
  /** The words behind a reminder that say what it is for. */
  told: Piece | null
  /** Words that change nothing about a time, but may say when an alarm is not wanted. */
  beside: Piece[]
}

const unclear = ({ start, end }: Span): Wish => ({ start, end, errand: null, isSure: false })

const clockIn = ({ tokens }: Piece) => tokens.find(({ time }) => time?.clock)?.time ?? null

function alarmIn(piece: Piece) {
  const has = (signs: string) => piece.tokens.some(({ sign }) => signs.includes(sign))
  const namesAlarm = has('钟起')
  return {
    time: clockIn(piece),
    isEvery: has('每'),
    namesMorning: has('明'),
    namesAlarm,
    getsUp: has('起'),
    moves: namesAlarm && MOVES.test(piece.text),
  }
}

/** 晚上十一点提醒我睡觉，改成十二点: what the new time leaves open stays. */
const correctedBy = (time: TimePhrase, old: TimePhrase | null | undefined): TimePhrase => ({
  ...time,
  days: time.days ?? old?.days,
  period: time.period ?? old?.period,
})

/** The wish with another time; null where it has none. */
function timed(wish: Wish, piece: Piece, time: TimePhrase, draft: Draft): Wish | null {
  const { start } = wish
  const { end } = piece
  if ('set' in wish) {
    const namesAlarm = wish.set.namesAlarm || wish.set.isWrong
    return { start, end, set: { ...wish.set, time: correctedBy(time, wish.set.time), isWrong: false, namesAlarm } }
  }
  // 取消七点的闹钟，改成八点
  if ('off' in wish) return { start, end, set: { ...alarmIn(piece), alarm: wish.off[0]!, namesAlarm: true } }
  if (!wish.noted) return null
  const named = wish.noted.tokens.some((token) => token.time)
  const tokens = named
    ? wish.noted.tokens.map((token) => (token.time ? { ...token, time: correctedBy(time, token.time) } : token))
    : [{ sign: '时', start: wish.noted.start, end: wish.noted.start, time }, ...wish.noted.tokens]
  const note = noteIn(tokens, wish.noted.text, '', draft.now)
  return note?.at ? { ...wish, end, errand: { kind: 'note', note } } : null
}

function takeTime(draft: Draft, piece: Piece, corrects: boolean) {
  const { wishes, loose } = draft
  const last = wishes.at(-1)
  // 提醒我吃药，十点半
  const isOpen = !!last && 'noted' in last && !last.noted?.tokens.some(({ time }) => time)
  const time = clockIn(piece) ?? (isOpen ? (piece.tokens.find(({ time }) => time)?.time ?? null) : null)
  const isAwaited = isOpen || (!!last && 'set' in last && !last.set.time)
  const changed = time && last && (corrects || isAwaited) ? timed(last, piece, time, draft) : null
  if (changed) wishes.splice(-1, 1, changed)
  else if (time && !corrects && !loose) draft.loose = { start: piece.start, end: piece.end, time }
  else if (time || last) wishes.push(unclear(piece))
  // 把晚上的闹钟关了
  else if (piece.tokens.some(({ sign }) => sign === '日')) draft.beside.push(piece)
}

function takeCall(draft: Draft, piece: Piece, said: Extract<Said, { says: 'set' }>, corrects: boolean) {
  const { wishes, loose } = draft
  const last = wishes.at(-1)
  const before = last && 'set' in last && last.set.alarm === said.alarm ? last : null
  const own = alarmIn(piece)
  const time = said.isWrong ? null : own.time
  // The time may have come first: 早上六点五十起床，叫我, or 八点。叫我
  const told = !time && before?.set.isTold ? before : null
  const begun = told ? { start: told.start, time: told.set.time } : time ? null : loose
  if (begun === loose) draft.loose = null
  // 七点不用叫我，八点叫
  const isMoved = !!last && 'off' in last && !!last.time && said.alarm === 'wake'
  if (isMoved || (before && (corrects || before.set.isTold || before.set.isWrong || !before.set.time))) wishes.pop()
  const { alarm, isTold, isWrong, isNamed } = said
  const title = isNamed && nameIn(piece)
  if (isNamed && !title) return void wishes.push(unclear(piece))
  const namesAlarm = own.namesAlarm || !!told
  const set = { ...own, alarm, title, isTold, isWrong, namesAlarm, time: time ?? begun?.time ?? null }
  wishes.push({ start: begun?.start ?? piece.from ?? piece.start, end: piece.end, set })
}

const BEFORE_DEED = '^(?:我|咱们?)?(?:还|也|好)?'
const TO_DO = new RegExp(`${BEFORE_DEED}(?:[要得该把去跟给带拿取交买送打接吃]|记得)`)
/** Beside 锅里炖着肉 it may be what the speaker does meanwhile. Neither 做好了吗 nor 开会别吵我 says what is to be done. */
const TO_DO_ALONE = new RegExp(
  `${TO_DO.source}|${BEFORE_DEED}(?!.*(?:[吗没]$|什么|怎么|几点|哪|别|算了|声|静))(?:[关收喝洗遛做倒煮睡写量喂]|开会|上[课班]|跑步|面试)`,
)

const namesDay = ({ tokens }: Piece) =>
  tokens.some(({ time }) => time && !time.isDayTaken && (time.days !== undefined || time.minutesLater !== undefined))

/** 车停在B2层，晚上八点提醒我, or 把车停在B2层记下来. 来份套餐，六点提醒我去拿 asks for two things. */
function toldBefore(piece: Piece, pieces: readonly Piece[]): Piece | null {
  const before = pieces[pieces.indexOf(piece) - 1]
  if (!before || (before.said && before.said.says !== 'remark')) return null
  return isOrderTalk(before.text) || ordersDishes(before.text) || parsePerson(before.text) ? null : before
}

/** 四点提醒我，我要去接孩子 */
function reasonBehind({ tokens }: Piece, pieces: readonly Piece[], toDo: RegExp): Piece | null {
  const last = tokens.at(-1)
  const next = pieces.find(({ start }) => !!last && start >= last.end)
  const isBare = !!last && '提叫'.includes(last.sign) && tokens.slice(0, -1).every(({ time }) => time)
  return isBare && next && (!next.said || next.said.says === 'remark') && toDo.test(next.text) ? next : null
}

/** A note, a date, a deletion, or words without a form. */
function takeWords(draft: Draft, piece: Piece, corrects: boolean) {
  const { wishes, pieces, reasons, now } = draft
  const { said, tokens, text, start, end } = piece
  const person = parsePerson(text)
  if (person) return wishes.push({ start, end, errand: { kind: 'person', person }, isSure: true })

  const last = wishes.at(-1)
  const earlier = toldBefore(piece, pieces)
  const reason = reasonBehind(piece, pieces, earlier && earlier !== draft.told ? TO_DO : TO_DO_ALONE)
  draft.told = reason
  const before = reason || piece.told ? null : earlier
  const told = piece.told ?? (reason ?? before)?.text.replace(/^[把将]/, '') ?? ''
  const note = said?.says === 'note' ? noteIn(tokens, text, told, now) : null
  if (note) {
    // 明天出差，八点提醒我收拾行李 may mean either day, and 面条煮好了，提醒我关火 any time.
    const isOpen = (!namesDay(piece) && pieces.some(namesDay)) || (reasons.length > 0 && !note.at)
    const isCall = said?.says === 'note' && said.isCall
    // 八点提醒我吃药，不对，九点提醒我吃药
    const old = last && 'errand' in last ? last.errand : undefined
    const usesTold = !!told && note.title.includes(told)
    const isCorrected = corrects && old?.kind === 'note' && old.note.title === note.title
    if (isCorrected || (old === null && usesTold)) wishes.pop()
    // What 昨天忘了吃药，八点提醒我吃 is about is a guess.
    const isSure = !note.unclear && !isOpen && !isCall && !(told.includes('忘') && told.includes(note.title))
    const from = piece.from ?? (usesTold && before ? before.start : start)
    return wishes.push({ start: from, end: reason?.end ?? end, errand: { kind: 'note', note }, isSure, noted: piece })
  }
  if (TOLD.test(text) && !last && piece !== pieces.at(-1)) return reasons.push(piece)
  const target = deletionIn(text)
  // 吃药的闹钟 may as well be one of the phone's own clock.
  const isSure = !/闹[钟铃]/.test(text)
  return wishes.push(target ? { start, end, errand: { kind: 'delete', target }, isSure } : unclear(piece))
}

export function wishesIn(pieces: readonly Piece[], now: Date): Wish[] {
  const namesTomorrow = pieces.some(({ tokens }) => tokens.some(({ sign }) => sign === '明'))
  const draft: Draft = { now, pieces, wishes: [], slip: null, loose: null, reasons: [], told: null, beside: [] }
  const { wishes, reasons, beside } = draft

  for (const piece of pieces) {
    const { said, start, end } = piece
    if (piece === draft.told) continue
    if (said?.says === 'remark') {
      // 明天休息 is known, and no condition. 我休息了 may be for now.
      if (!said.isFreeDay || !namesTomorrow) beside.push(piece)
      continue
    }
    const isSlip = said?.says === 'slip'
    const settles = said?.says === 'time' && (!!said.corrects || piece.text.endsWith('吧'))
    const { slip } = draft
    const corrects = !!slip || !!clockIn(piece)?.isCorrected || settles
    draft.slip = isSlip && (wishes.length > 0 || draft.loose) ? piece : null
    if (isSlip) continue
    if (said?.says === 'time') takeTime(draft, piece, corrects)
    else if (said?.says === 'set') takeCall(draft, piece, said, corrects)
    else if (said?.says === 'off')
      wishes.push({ start, end, off: said.alarms, isBare: said.isBare, time: clockIn(piece) })
    else if (said?.says !== 'keep') takeWords(draft, piece, corrects)
    else if (wishes.length > 0) wishes.push(unclear(piece))
    else beside.push(piece)
    // 算了，让我老婆叫吧
    const last = wishes.at(-1)
    if (slip && last?.start === start && 'errand' in last && !last.errand) last.start = slip.start
  }
  for (const open of [draft.loose, draft.slip]) if (open) wishes.push(unclear(open))
  // Whoever is asleep can't notice that the alarm is gone. So it isn't taken away beside words that may say more.
  if (wishes.some((wish) => 'off' in wish)) wishes.push(...[...reasons, ...beside].map(unclear))
  return wishes.sort((a, b) => a.start - b.start)
}
