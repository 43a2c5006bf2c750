import { anyOf } from '../patterns'
import { alarmTalk, isAboutAlarms } from '../times/alarmTalk'
import { CLOCK_TIME, type Clock, parseClock, splitTimeClauses, withFullTimes } from '../times/clockClauses'
import { dayPartAt, dayPartsIn } from '../times/hourOfDay'
import { isMeantDaily } from './meantDaily'

// When to be woken and when to be sent to bed, said in one breath and often with second thoughts.

export interface WakeTimes {
  off?: undefined
  /** Both null when only a bedtime was given. */
  hour: number | null
  minute: number | null
  bed?: Clock
}

export interface WakeOff {
  off: true
  /** The bedtime reminder is to stop. */
  bedOff?: boolean
  /** The wake-up call stays all the same. */
  wakeKeep?: boolean
}

export type WakePlan = WakeTimes | WakeOff

type Alarm = 'wake' | 'bed'

/** A time, or that there is to be none: 别设闹钟 refuses a new alarm, 取消闹钟 removes the one that is set. */
type Wish = Clock | 'refused' | 'removed'

const isTime = (wish: Wish | undefined): wish is Clock => typeof wish === 'object'

// ---- What one clause says

/** 睡到九点 names the hour of waking, and 我老睡不醒 none. */
const BED_WORDS = /睡(?!到|不[醒着够])|躺下|上床/
const WAKE_WORDS = /起|醒|闹|[叫喊催]/
const RISING = /起|叫醒|(?:闹钟|叫我)[和跟与]|[和跟与]闹钟|闹钟睡/

/** The alarms that the words name. 闹钟 alone may be either: in 睡觉的闹钟 it is the bedtime's. */
function namedIn(clause: string): Alarm[] {
  if (!BED_WORDS.test(clause)) return WAKE_WORDS.test(clause) ? ['wake'] : []
  return RISING.test(clause) ? ['wake', 'bed'] : ['bed']
}

const REFUSE = '(?:[别甭莫]|(?<![能可])不(?:要|用|必|需要|是|许|能)|用不着|没[说让])(?:再|老|总|给我|你|每天|要)?'
/** 闹钟别关 */
const KEEPS = new RegExp(`(?:${REFUSE}|(?<!要)不)(?:把.{0,8}?)?(?:取消|[关停删撤]|不[用要])|留着`)
const REMOVES = /取消|[关停删撤掐]|去掉|明/
const TURNS_OFF = anyOf(
  `取消|[关停删撤掐]|去掉|(?:闹钟|提醒|服务)[就都先也]*不[要用必需][^点]*$|^[啊哦嗯唉]*(?:不用|不要|别)了|不[叫喊][我俺]?了`,
  // 别叫太大声 refuses no call, and 别叫我老师 neither.
  `${REFUSE}(?:把[我俺])?(?:[叫喊催][我俺]?(?=$|[^\u4e00-\u9fa5]|[醒起了啦吧睡去上早])|提醒|[定设排开]?个?(?:起床)?闹钟|响)`,
)
/** The time before these words is wrong, and another one may follow. */
const CORRECTS = /不对|不是|错[了啦]|改|换成|还是|口误|太[早晚]|^[哎呃嗯]*不$|[啊哦噢不]不/

/** 别七点叫我, 你听成八点了 */
const WRONG_BEFORE = new RegExp(
  `(?:${REFUSE}|[听当记写弄搞看错认]成了?|理解成了?|(?<=[你错])设成了?)(?![那这]么[早晚]$)[^点]{0,5}$`,
)
/** 七点叫我太早了, 刚才说的七点是口误 */
const WRONG_AFTER = /^[^吧]{0,8}?(?:太[早晚]|口误|[说讲听]错|[听当]成|不算)/

/** The matches of the times that are wanted. */
function timesIn(clause: string): RegExpExecArray[] {
  const times = [...clause.matchAll(CLOCK_TIME)]
  return times.filter(({ 0: words, index }, place) => {
    const last = times[place - 1]
    const before = clause.slice(last ? last.index + last[0].length : 0, index)
    return !WRONG_BEFORE.test(before) && !WRONG_AFTER.test(clause.slice(index + words.length, times[place + 1]?.index))
  })
}

// ---- Which half of the day

/** Without a word for the part of the day, 十一点提醒我睡觉 is late, and so is 两点叫我 beside 下午三点开会. */
function asUsual(time: Clock, alarm: Alarm, said: string): Clock {
  const { hour } = time
  const isLate = alarm === 'bed' ? hour >= 6 && hour <= 12 : hour <= 5 && said.includes('下午')
  return isLate ? { ...time, hour: (hour + 12) % 24 } : time
}

const isByDay = (hour: number) => hour >= 6 && hour < 18

/** A correction stays in the part of the day of the time that it replaces: 晚上十一点，改成十二点. */
function asCorrection(time: Clock, before: Clock, alarm: Alarm, context: string): Clock {
  const evening = before.hour >= 18
  if (time.hour === 12) return evening && !context ? { ...time, hour: 0 } : time
  const pastMidnight = evening && alarm === 'bed' && time.hour <= 4
  if (context || before.hour < 12 || time.hour === 0 || time.hour > 12 || pastMidnight) return time
  return { ...time, hour: time.hour + 12 }
}

// ---- The walk through the clauses

/** What is wished in the end; null when it stays open. `asked` holds the requests, `said` also the reasons. */
function wishesIn(asked: string[], said: string): Partial<Record<Alarm, Wish>> | null {
  const clauses = splitTimeClauses(asked.join('，'))
  const wishes: Partial<Record<Alarm, Wish>> = {}
  let isOpen = false
  let corrects = false
  let calls = false
  // A clause that names no alarm goes on about the last one: 睡觉提醒，改成十点.
  let about = clauses.map(namedIn).find(({ length }) => length) ?? []
  // 晚上提醒我睡觉，五点半
  let dayPart = ''

  for (const clause of clauses) {
    const named = namedIn(clause)
    // The evening of 今晚早点睡，七点叫我 is the bedtime's alone.
    if (named.length && named[0] !== about[0]) dayPart = ''
    if (named.length) about = named

    const keeps = KEEPS.test(clause)
    if (TURNS_OFF.test(clause) && !keeps) {
      const both = /都|全部|所有/.test(clause) && clause.includes('闹')
      for (const alarm of both ? (['wake', 'bed'] as const) : about) {
        // 七点叫我，算了，别叫了 leaves open whether the old call stays.
        isOpen ||= calls
        wishes[alarm] = REMOVES.test(clause) ? 'removed' : 'refused'
      }
      continue
    }
    if (keeps || /算了|别别|再说/.test(clause)) for (const alarm of about) delete wishes[alarm]

    const alarm = about[0] ?? 'wake'
    const times = timesIn(clause)
    corrects ||= CORRECTS.test(clause)
    for (const match of times) {
      const context = dayPartAt(clause, match.index) || dayPart
      const time = parseClock(match, context)
      if (!time) continue
      const before = isTime(wishes[alarm]) ? wishes[alarm] : null
      // 六点或者七点叫我
      if (before && !corrects && !/吧|算/.test(clause)) {
        isOpen = true
        continue
      }
      if (corrects) isOpen = false
      const usual = context || (before && isByDay(before.hour)) ? time : asUsual(time, alarm, said)
      wishes[alarm] = before ? asCorrection(usual, before, alarm, context) : usual
      calls = /[叫喊]/.test(clause)
    }
    dayPart = times.length ? '' : dayPartsIn(clause) || dayPart
    corrects &&= !times.length
  }
  return isOpen ? null : wishes
}

function planOf({ wake, bed }: Partial<Record<Alarm, Wish>>): WakePlan | null {
  // A plan can't switch one off and set the other: 取消闹钟，十点提醒我睡觉.
  if ((wake === 'removed' && isTime(bed)) || (bed === 'removed' && isTime(wake))) return null
  if (isTime(bed)) return { hour: null, minute: null, ...(isTime(wake) && wake), bed }
  if (bed) return { off: true, bedOff: true, ...((!wake || isTime(wake)) && { wakeKeep: true }) }
  return isTime(wake) ? wake : wake ? { off: true } : null
}

function readPlan(said: string): { plan: WakePlan; asked: string } | null {
  const asked = alarmTalk(withFullTimes(said))
  const wishes = asked && wishesIn(asked, said)
  const plan = wishes && planOf(wishes)
  return plan && { plan, asked: asked.join('，') }
}

/** What the words ask for if they are about the wake-up call, as an answer to 几点叫你？ is. */
export const readWake = (said: string): WakePlan | null => readPlan(said)?.plan ?? null

/** null: nothing to set, or it may mean more than these rules can tell. */
export function parseWake(said: string): WakePlan | null {
  const read = readPlan(said)
  return read && isMeantDaily(read.plan, read.asked, said) ? read.plan : null
}

/**
 * Only for words for which `parseWake` gives null. True when they do speak of a change of the alarms, but it stays
 * open which one, or whether it is wanted: 下雨就别叫我起床.
 */
export const isUnclearWake = (said: string): boolean =>
  isAboutAlarms(said) && (said.search(CLOCK_TIME) >= 0 || TURNS_OFF.test(said))

// ---- The confirmation

function periodOf(hour: number): string {
  if (hour === 0) return '半夜'
  if (hour < 6) return '凌晨'
  if (hour < 12) return '上午'
  if (hour === 12) return '中午'
  return hour < 18 ? '下午' : '晚上'
}

function spoken({ hour, minute }: Clock, period = periodOf(hour)): string {
  return `${period}${hour % 12 || 12}点${minute === 30 ? '半' : minute ? `${minute}分` : ''}`
}

/** The call is a daily one: who asked for one morning off must hear that it doesn't come back by itself. */
export const STAYS_OFF = '每天的叫醒会一直关着，要叫再跟我定一次。'

export function wakeConfirm(plan: WakePlan): string {
  if (plan.off) {
    if (plan.wakeKeep) return '好，不提醒你睡觉了，叫醒没动。'
    return `好，明早不叫你了，睡个懒觉。${STAYS_OFF}`
  }

  const { hour, minute, bed } = plan
  const parts: string[] = []
  if (hour !== null) {
    parts.push(`${spoken({ hour, minute: minute ?? 0 }, hour >= 6 && hour < 12 ? '明早' : periodOf(hour))}叫你`)
  }
  if (bed) parts.push(`${spoken(bed)}提醒你睡觉`)
  return `好，记下了，${parts.join('，')}。`
}
