import { clausesOf, withPausesMarked } from '../clauses'
import { partsOf, type WakePlan } from '../errands/errands'
import { RELATIVE } from '../relatives'
import { type Clock, withoutSpans } from '../times/findTimeWords'
import { timePhrasesOf } from '../times/joinTimeWords'

// When to be woken and when to be sent to bed, and what 豆卷 says of it.

/**
 * The plan that the words name, at whatever hour. null: they ask for none, or for more than the alarms. Who has one
 * alarm switched off and sets the other hears of the first.
 */
export function parseWake(text: string): WakePlan | null {
  const errands = partsOf(text).map(({ errand }) => errand)
  const first = errands[0]
  return first?.kind === 'alarm' && errands.every((errand) => errand?.kind === 'alarm') ? first.plan : null
}

/** Said of an alarm, in words that ask for nothing that the phone understands: 明早不用叫, 不用起早了. */
const OF_ALARM =
  /(?<!打开|「豆卷)闹[钟铃]|(?<!打字慢.?)(?:别|不[用要必]?|甭|莫)再?(?:[叫喊](?:我|醒|$|[了吧，。！？])|起早|早起)|[点半刻分]再?[叫喊]醒?我|(?:睡觉|睡前)提醒|催我睡/

/** Whoever speaks of an alarm must hear what became of it. */
export const speaksOfAlarm = (text: string): boolean =>
  OF_ALARM.test(text) || partsOf(text).some(({ errand }) => errand?.kind === 'alarm')

/** 没人叫我 tells, 几点叫我 and 会叫我吗 ask, 好了叫我 is of the order, and 老板九点叫我开会 of somebody else. */
const OF_OTHERS = `(?!.*(?:[没别不谁他她们]|干嘛|几点|什么|会.{1,4}我[吗么]|[好齐]了|出餐|老[板师]|主管|领导|医生|客户|${RELATIVE}))`
const CALL = '(?:[叫喊催]醒?|提醒)[我俺]'
/** A clause that ends in a request, as 提前五分钟喊我, or has a time before it: 两点五十就得催我出门. */
const ASKS_TO_RING = new RegExp(
  `^${OF_OTHERS}.*(?:${CALL}(?:起[来床]?)?(?:一?[下声])?[吧啊哈呗哦]*$|□.{0,4}${CALL}(?![的了叫]))`,
)
const RINGS = /[叫喊催]|提醒|闹[钟铃]/

/** Whoever asks to be woken or reminded, in whatever words, relies on it. */
export const asksToRing = (text: string): boolean =>
  partsOf(text).some(({ text, errand }) => {
    if (!errand)
      return clausesOf(withPausesMarked(text)).some((clause) =>
        ASKS_TO_RING.test(withoutSpans(clause, timePhrasesOf(clause, new Date()), '□')),
      )
    return (errand.kind === 'note' || (errand.kind === 'alarm' && !errand.plan.off)) && RINGS.test(text)
  })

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
export const BEDTIME_STAYS_OFF = '每天的睡前提醒会一直关着，要提醒再跟我定一次。'
/** And who asked for one later morning, that all the others moved with it. */
export const STAYS_MOVED = '每天的叫醒都改到这个点了，要改回来再跟我说一次。'

const isMorning = ({ hour }: Clock) => hour >= 4 && hour < 12

/** Who wants a call every evening may not want to lose the one of the morning. Empty where it is no question. */
export const askBeforeMoving = (was: Clock, to: Clock): string =>
  isMorning(was) && !isMorning(to)
    ? `每天的叫醒只有一个：挪到${spoken(to)}，早上${spoken(was, '')}就没人叫你了，我先没动。真要挪，先说「取消闹钟」，再说一遍。`
    : ''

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
