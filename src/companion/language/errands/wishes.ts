import type { TimePhrase } from '../times/findTimeWords'
import { deletionIn } from './deletions'
import type { Errand } from './errands'
import type { Alarm } from './forms'
import { noteIn } from './notes'
import { parsePerson } from './people'
import type { Piece } from './pieces'
import type { Token } from './signs'

// Puts the pieces of a sentence together: second thoughts into what they correct, and a time to the call beside it.

export interface AlarmWish {
  alarm: Alarm
  /** null while the time is still to come. */
  time: TimePhrase | null
  namesMorning?: boolean
  /** 闹钟 or 起床 */
  namesAlarm?: boolean
  /** The day of a remark beside it, counted from today: 明天不上班，九点叫我. */
  dayBeside?: number
  isTold?: boolean
  isWrong?: boolean
}

interface Span {
  start: number
  end: number
}

export type Wish = Span &
  (
    | { set: AlarmWish }
    | { off: Alarm[]; isBare?: boolean }
    /** `noted`: the words of a reminder, for when its time is corrected. */
    | { errand: Errand | null; isSure: boolean; noted?: Piece }
  )

/** What has happened, told before a request, is its reason: 快递到了. */
const TOLD =
  /^(?:[^不别等让改叫关停删算消如要是假说想谁吗什提闹]{1,14}(?:取消)?了|(?:刚|昨|上次)[^不别等让改叫关停删算消如假说提]{1,14})$/

const takesAway = (wish: Wish) => 'off' in wish || ('errand' in wish && wish.errand?.kind === 'delete')
/** 晚上十一点提醒我睡觉，改成十二点: what the new time leaves open stays. */
const correctedBy = (time: TimePhrase, old: TimePhrase | null | undefined): TimePhrase => ({
  ...time,
  days: time.days ?? old?.days,
  period: time.period ?? old?.period,
})

const namesDay = ({ time }: Token) => time?.days !== undefined || time?.minutesLater !== undefined

export function wishesIn(pieces: readonly Piece[], now: Date): Wish[] {
  const wishes: Wish[] = []
  const unclear = ({ start, end }: Span) => void wishes.push({ start, end, errand: null, isSure: false })
  const dayBeside = pieces
    .filter(({ said }) => said?.says === 'remark')
    .flatMap(({ tokens }) => tokens.flatMap(({ time }) => time?.days ?? []))
    .find((days) => days > 0)
  const reasons: Piece[] = []
  /** 不对 */
  let slip: Piece | null = null
  /** A time without its request. */
  let loose: (Span & { time: TimePhrase }) | null = null

  for (const piece of pieces) {
    const { said, tokens, text, start, end } = piece
    if (said?.says === 'remark') continue
    const last = wishes.at(-1)
    const lastSet = last && 'set' in last ? last.set : null
    const time = tokens.find((token) => token.time?.clock)?.time ?? null
    const corrects =
      !!slip || !!time?.isCorrected || (said?.says === 'time' && (!!said.corrects || text.endsWith('吧')))
    slip = said?.says === 'slip' && (last || loose) ? piece : null
    const own = {
      time,
      namesMorning: tokens.some(({ sign }) => '明每'.includes(sign)),
      namesAlarm: tokens.some(({ sign }) => '钟起'.includes(sign)),
      dayBeside,
    }
    const replaceLast = (set: AlarmWish) => wishes.splice(-1, 1, { start: last!.start, end, set })

    switch (said?.says) {
      case 'slip':
        break
      case 'time':
        if (time && lastSet && (corrects || !lastSet.time)) {
          const isOpen = lastSet.namesAlarm || lastSet.isWrong
          replaceLast({ ...lastSet, time: correctedBy(time, lastSet.time), isWrong: false, namesAlarm: isOpen })
        } else if (time && last && 'off' in last && corrects) {
          replaceLast({ alarm: last.off[0]!, ...own, namesAlarm: true })
        } else if (time && last && 'noted' in last && last.noted && corrects) {
          const { noted } = last
          const timed = noted.tokens.map((token) =>
            token.time ? { ...token, time: correctedBy(time, token.time) } : token,
          )
          const note = noteIn(timed, noted.text, '', now)
          if (note?.at) wishes.splice(-1, 1, { ...last, end, errand: { kind: 'note', note } })
          else unclear(piece)
        } else if (time && !corrects && !loose) loose = { start, end, time }
        else if (time || last) unclear(piece)
        break
      case 'set':
      case 'call': {
        const set = { alarm: 'wake' as const, isWrong: false, ...said }
        const isSame = lastSet?.alarm === set.alarm
        if (isSame && lastSet.isTold && !time) {
          replaceLast({ ...lastSet, isTold: false })
          break
        }
        if (isSame && (corrects || lastSet.isTold || lastSet.isWrong || !lastSet.time)) wishes.pop()
        const takesLoose = !!loose && (!time || !!set.isWrong)
        wishes.push({
          start: takesLoose ? loose!.start : start,
          end,
          set: { ...set, ...own, time: takesLoose ? loose!.time : set.isWrong ? null : time },
        })
        if (takesLoose) loose = null
        break
      }
      case 'off':
        wishes.push({ start, end, off: said.alarms, isBare: said.isBare })
        break
      case 'keep':
        if (last) unclear(piece)
        break
      default: {
        const person = parsePerson(text)
        const isNote = said?.says === 'note'
        const isCall = isNote && said.isCall
        // 车停在B2层，晚上八点提醒我
        const isFirst = !last || (wishes.length === 1 && 'errand' in last && !last.errand)
        const told = (isFirst && pieces[pieces.indexOf(piece) - 1]?.text) || ''
        const note = isNote ? noteIn(tokens, text, told, now) : null
        const target = note || person ? null : deletionIn(text)
        if (person) wishes.push({ start, end, errand: { kind: 'person', person }, isSure: true })
        else if (note) {
          // 明天九点有面试，八点提醒我 may mean either day.
          const isDayOpen = !tokens.some(namesDay) && pieces.some((one) => one.tokens.some(namesDay))
          // 面条煮好了，提醒我关火
          const isOpen = isDayOpen || (reasons.length > 0 && !note.at)
          if (last && told && note.title.startsWith(told)) wishes.pop()
          wishes.push({
            start,
            end,
            errand: { kind: 'note', note },
            isSure: !note.unclear && !isOpen && !isCall,
            noted: piece,
          })
        } else if (TOLD.test(text) && !last && piece !== pieces.at(-1)) reasons.push(piece)
        else if (target) wishes.push({ start, end, errand: { kind: 'delete', target }, isSure: true })
        else unclear(piece)
      }
    }
  }
  for (const open of [loose, slip]) if (open) unclear(open)
  // Nothing is taken away beside words that may say more than a reason: 我要走了，明天不用叫我.
  if (wishes.some(takesAway)) reasons.forEach(unclear)
  return wishes.sort((a, b) => a.start - b.start)
}
