import { partsOf } from '../errands/errands'
import { signsOf, type Token } from '../errands/signs'
import type { Clock, TimePhrase } from '../times/findTimeWords'
import { timePhrasesOf } from '../times/joinTimeWords'
import { asSaid, type ClockTime, clockTime } from '../times/timeAgrees'

/** The server chooses or works out the time: 七点叫我，提前十分钟; 九点考试，几点叫我合适; 七点叫我，七点半也行. */
const LEFT_TO_SERVER = /分钟|刻钟|小时|钟头|几点|什么时候|点(?:[半钟]?[之以]?前|多)|也[行可好成]/

/** In a longer text nobody can tell which time is the alarm's. The limit keeps the rules quick, too. */
const LONGEST = 200

const END: Token = { sign: '，', start: 0, end: 0 }
const BEFORE_BETTER_TIME = /应该|其实|要不(?!要)|改口/g
const ONLY_A_TIME = /^[误定明每日钟]*时$/
const OF_ALARM = { wake: /[叫钟起]/, bed: /[睡眠]/ }
/** A time that was refused, is over, or is somebody else's or an event's: 六点太早了, 昨天六点叫我的, 八点上班. */
const OTHER_TIME = /[嫌听别关昨人行因]/

/** The alarm's time in words that have no plain form: 七点半, or 明早七点半准时过来叫我. */
function loosely(text: string, alarm: 'wake' | 'bed', now: Date) {
  const times: TimePhrase[] = []
  let corrects = false
  let isOnlyTime = false
  let clause: Token[] = []
  for (const token of [...signsOf(text.replace(BEFORE_BETTER_TIME, ''), now), END]) {
    corrects ||= token.sign === '误'
    if (token.sign !== '，') {
      clause.push(token)
      continue
    }
    const [time, other] = clause.flatMap(({ time }) => (time?.clock ? time : []))
    const signs = clause.map(({ sign }) => sign).join('')
    const isOther = OTHER_TIME.test(signs) || (alarm === 'wake' && OF_ALARM.bed.test(signs))
    isOnlyTime = ONLY_A_TIME.test(signs)
    if (time && !other && (isOnlyTime || (OF_ALARM[alarm].test(signs) && !isOther))) times.push(time)
    clause = []
  }
  return { time: times.length === 1 || corrects ? times.at(-1) : undefined, corrects, isOnlyTime }
}

/** The plan's time, open where the words leave it open: 十点提醒我睡觉 may mean 10:00. */
function planned({ hour, minute }: Clock, text: string, now: Date): ClockTime {
  const times = timePhrasesOf(text, now)
  const said = times.find(({ clock }) => clock && clock.hour % 12 === hour % 12)
  const time = clockTime({ hour, minute }, said?.period ?? times.find(({ period }) => period)?.period)
  return time.pm || said?.clock?.hour === hour ? time : { ...time, h: hour % 12 }
}

function timeFor(alarm: 'wake' | 'bed', text: string): ClockTime | null {
  const now = new Date()
  let wanted: ClockTime | null = null
  for (const { text: part, errand } of partsOf(text, now)) {
    if (!errand || (errand.kind === 'note' && /[叫喊]我/.test(part))) {
      const { time, corrects, isOnlyTime } = loosely(part, alarm, now)
      // 七点叫我，对了，七点半: only the server can tell.
      if (time && wanted && !corrects && isOnlyTime) return null
      if (time && (corrects || !wanted)) wanted = asSaid(time)
    } else if (errand.kind === 'alarm' && !errand.plan.off) {
      const { hour, minute } = (alarm === 'bed' ? errand.plan.bed : errand.plan) ?? { hour: null, minute: null }
      if (hour !== null && minute !== null) wanted = planned({ hour, minute }, part, now)
    }
  }
  return wanted
}

/**
 * The time that the user wants for the bedtime reminder (`bed`) or the wake alarm, to compare it with the one that was
 * ordered. What the words leave open stays open: 七点 agrees with both 07:00 and 19:00.
 */
export function wantedTime(text: string, bed: boolean): ClockTime | null {
  if (text.length > LONGEST || LEFT_TO_SERVER.test(text)) return null
  // The server may have understood 十点叫我 as the bedtime. 明早七点叫我，睡觉提醒也打开 names none.
  const mayBeBedtime = bed && !text.includes('睡') && !/[，,。]/.test(text)
  return timeFor(bed ? 'bed' : 'wake', text) ?? (mayBeBedtime ? timeFor('wake', text) : null)
}
