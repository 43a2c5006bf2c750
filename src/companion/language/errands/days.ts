import { NEGATION } from '../stance'
import type { TimePhrase } from '../times/findTimeWords'
import { momentOf, setsOut } from '../times/moment'
import type { Piece } from './pieces'

// A time without a day takes the one that was named before it: 明天赶飞机，五点叫我. So does the second of two reminders:
// 明晚八点提醒我开会，七点提醒我出门.

/** What the words before a time say of it. */
interface Before {
  time: TimePhrase
  at: Date | null
  /** It was only told: 明天考试. */
  isEvent: boolean
  setsOut: boolean
}

const NOON = 12
/** Nobody gets up for the day before three. */
const EARLIEST = 3
/** Before six a bare hour of another day may be either one. */
const EARLY = 6
/** A call for something this evening is no earlier. Before that it may be for the next morning. */
const MOST_AHEAD = 2

/** 明晚有演出, too */
const namesHour = ({ clock, period }: TimePhrase) => !!(clock || period)
const isEvening = ({ period = '', clock }: TimePhrase) => /[晚夜]/.test(period) || (clock?.hour ?? 0) >= 18

/** Whether 七点 is nearer to the time before it at 19:00. What is for an event comes before that. */
function isNearerLate({ hour, minute }: { hour: number; minute: number }, { at, isEvent }: Before): boolean {
  if (!at) return false
  const distance = (hour: number) => {
    const hours = hour - at.getHours() + (minute - at.getMinutes()) / 60
    return Math.abs(hours) + (isEvent && hours > 0 ? NOON : 0)
  }
  return distance(hour + NOON) < distance(hour)
}

/** 周六五点化妆，四点半叫我 may be before dawn, and 今晚十点下班，七点叫我 for tomorrow. */
function isEither(hour: number, { time, at, isEvent }: Before): boolean {
  if (!time.days) return !!at && at.getHours() - hour - NOON > MOST_AHEAD
  return isEvent && !time.period && !!time.clock && Math.max(time.clock.hour, hour) < EARLY
}

/** `isCall`: someone is to be woken. On another day that is in the morning. */
function withDay(time: TimePhrase, before: Before, isCall: boolean, now: Date): TimePhrase {
  const { clock, period } = time
  const { isEvent, time: named } = before
  const { days = 0, isTomorrow } = named
  // 明天考试，晚上十点提醒我收拾书包 is for tonight.
  if (isEvent && isEvening(time)) return time
  const taken = days ? { ...time, days, isTomorrow, isDayTaken: true as const } : time
  // 今晚忙死了，四点提醒我量体温, said at three in the night
  const isNight = !days && now.getHours() < EARLY
  if (!clock || period || clock.hour === 0 || clock.hour >= NOON || isNight) return taken
  const late = { ...taken, clock: { ...clock, hour: clock.hour + NOON } }
  const isLaterToday = momentOf(late, now)?.getDate() === now.getDate()
  // 今晚熬夜，七点叫我 and 我九点上班，七点叫我 are for the morning.
  const isBeforeEvent = isEvent && !!(days || (named.clock && named.period))
  const mayBeLate = (isBeforeEvent || !isCall) && (!!days || isLaterToday)
  const isLate = mayBeLate && isNearerLate(clock, before)
  if (isCall && (days || isLate) && isEither(clock.hour, before)) return { ...taken, clock: null }
  if (isLate) return late
  const isEarly = !!days && clock.hour >= EARLIEST && (isCall || before.setsOut)
  return isEarly ? { ...taken, period: '早上' } : taken
}

/** 五点半叫我，明天要去钓鱼, but not 六点叫我，周六不用 */
function tellsDay(piece: Piece): boolean {
  const { days, clock } = timeIn(piece) ?? {}
  return !!days && days > 0 && (piece.said ? piece.said.says === 'remark' : !clock && !NEGATION.test(piece.text))
}

const isTold = ({ said }: Piece) => !said || said.says === 'remark'
const timeIn = ({ tokens }: Piece) => tokens.find(({ time, sign }) => time && '时明日期'.includes(sign))?.time

function beforeIn(piece: Piece, time: TimePhrase, now: Date): Before {
  const at = namesHour(time) ? momentOf(time, now, piece.text) : null
  return { time, at, isEvent: isTold(piece), setsOut: setsOut(piece.text) }
}

/** The pieces, each with the day and the half of the day that its time takes from the others. */
export function withDays(pieces: readonly Piece[], now: Date): Piece[] {
  let before: Before | undefined
  return pieces.map((piece) => {
    const { said, tokens } = piece
    const own = timeIn(piece)
    // 把七点的闹钟关了 and 十点提醒我睡觉 are of what rings daily.
    if (!own || own.days === null || said?.says === 'off' || (said?.says === 'set' && said.alarm === 'bed'))
      return piece
    const isCall = said?.says === 'set'
    // 六点叫我，明天要考试
    const event = isCall && !before?.time.days && pieces.find(tellsDay)
    const named = event ? beforeIn(event, timeIn(event)!, now) : before
    const time = own.days === undefined && named ? withDay(own, named, isCall, now) : own
    // 七点叫我 leaves open which half of the day is meant, and 今天太累了 is of no time behind it.
    const isKnown = time.days || (!isCall && namesHour(time) && (!before?.time.days || time.days === 0))
    if (isKnown) before = beforeIn(piece, time, now)
    if (time === own) return piece
    return { ...piece, tokens: tokens.map((token) => (token.time === own ? { ...token, time } : token)) }
  })
}
