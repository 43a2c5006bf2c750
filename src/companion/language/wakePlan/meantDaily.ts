import { withoutCourtesies } from '../accounted'
import { clausesOf } from '../clauses'
import { CLOCK_TIME, parseClock } from '../times/clockClauses'
import { dayPartAt } from '../times/hourOfDay'
import type { WakePlan } from './wakePlan'

// There is one wake-up call, and it rings each morning. 明晚七点叫我跑步 asks for a single one, and 我在开会，别叫我 is for
// now: both are the server's.

/** These belong to the alarm itself, at whatever hour it rings. */
const NAMES_ALARM = /闹[钟铃]|起[床来]|醒|每天|天天|以后/
const NAMES_MORNING = /明|早|晨|半夜/
const EARLY_START = /早[班课起]/

/** 明天休息别叫我 */
const FREE_DAY = /明[^，,。]{0,3}(?:休息|放假|请假|调休|周[六日末]|没[事课班]|不[^，,。]?上[班学课])[^先]*$/
/** Beside other words these are for now. */
const BARE_REFUSAL = /^(?:不用|别)再?[叫喊]我了[吧啊]?[^\u4e00-\u9fa5]*$/
/** 我在值夜班，别催我睡觉 */
const FOR_NOW = /[我俺](?:[还正]|现?在(?!家))|这会儿/

function isOffForGood(asked: string, said: string): boolean {
  if (NAMES_ALARM.test(asked) || /明|早|晨/.test(asked) || FREE_DAY.test(said)) return true
  return BARE_REFUSAL.test(withoutCourtesies(said))
}

/** Whether an afternoon or evening is named that lies half a day or more behind the `hour`: 晚上八点有课，七点叫我. */
const isBesideEvening = (said: string, hour: number): boolean =>
  clausesOf(said).some((clause) => {
    const times = /睡|上床|躺下/.test(clause) ? [] : [...clause.matchAll(CLOCK_TIME)]
    return times.some((match) => (parseClock(match, dayPartAt(clause, match.index))?.hour ?? 0) - hour >= 12)
  })

/** `asked` holds the request's own words, `said` also what is told beside it. */
export function isMeantDaily(plan: WakePlan, asked: string, said: string): boolean {
  if (plan.off) return plan.wakeKeep ? !FOR_NOW.test(said) : isOffForGood(asked, said)
  const { hour } = plan
  // One gets up from a nap, too: 晚上七点叫我起来吃饭, 睡个午觉，一点半叫我起来.
  const mayNap = !!hour && (hour >= 12 || /中午|午[觉睡休]/.test(said))
  if (!hour || NAMES_ALARM.test(mayNap ? asked.replace('起来', '') : asked)) return true
  if (hour >= 12) return false
  return NAMES_MORNING.test(asked) || EARLY_START.test(said) || (hour >= 6 && !isBesideEvening(said, hour))
}
