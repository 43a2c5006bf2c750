import { OF_RINGING } from '../errands/signs'
import { withoutSpans } from '../times/findTimeWords'
import { timePhrasesOf } from '../times/joinTimeWords'

/** What stands right before 的闹钟, behind a time (□), a verb or a small word. */
const NAMED_ALARM = /([^□，,。！!？?\s把将给个定设订取消关掉我你那这再些]{2,6})的闹[钟铃]|(?:吃药|喝水|开会)闹[钟铃]/
/** 早上叫我起床的闹钟 is the daily call, and 买早饭的闹钟 isn't. */
const OF_DAILY_CALL = new RegExp(
  `[早晚](?![饭餐点])|睡|起床|[叫喊]|上[班课学]|工作|平[时常]|每|所有|全部|其[他它]|原来|之前|刚才|手机|休息|周末|${OF_RINGING}`,
)

/** 把吃药的闹钟关了 and 开会闹钟九点 are of a reminder, and not of the daily call. */
export function namesOtherAlarm(said: string): boolean {
  const text = withoutSpans(said, timePhrasesOf(said, new Date()), '□')
  const [found, activity = ''] = NAMED_ALARM.exec(text) ?? []
  return !!found && !OF_DAILY_CALL.test(activity)
}
