import { isConditional, isQuestion, mattersIn } from '../accounted'
import { CLAUSE_MARKS, trimMarksEnd } from '../clauses'
import { cnToNum, NUMERAL } from '../numerals'
import { ABOUT_ALARMS, DAY_WORDS, leftOf } from './alarmWords'
import { BED_WORDS, CLOCK_TIME } from './timeClauses'

// Which clauses of a sentence are about the daily wake call and the bedtime reminder. The others only give a
// reason or ask for something else: their times and off words set nothing.

/** Whether a sentence is worth reading for a wake-up call or a bedtime. */
export const isAboutAlarms = (text: string): boolean => ABOUT_ALARMS.test(text) || text.includes('起床')

const CALL = '[叫喊唤催撵]醒?[我俺]醒?'
/** What people do as soon as they are up. */
const MORNING_HABIT = '晨|早操|跑步|锻炼|遛|散步|健身|做早?饭'
/** 七点叫我起床赶飞机, 七点叫我我有早课, 早上六点叫我跑步. But 七点叫我起床太早了 takes it back. */
const PURPOSE = new RegExp(
  `(?<=醒[我俺]?)[去来].+$|(?<=${CALL})[去来]?(?:上[班学课]|赶[飞火高车]|晨)(?!.{0,6}太).*$|` +
    `(?<=[早晨]\\S{0,12}${CALL})[去来]?(?:${MORNING_HABIT})(?!.{0,6}太).*$|` +
    `(?<=${CALL}起[床来]?|提醒[我俺]\\S{0,12}起床)(?!起|床|来|[吧呀啊哈的了一就]|太|有点|是|会|不|没|行|时|前|后).+$|` +
    `(?<=${CALL}(?:起[床来]?)?)(?:我(?!起|醒)|因为|不然|要不然?|否则|省得|免得).+$`,
)
/** 七点叫我吃药 asks for another reminder. The groups are the words before 叫我 and the errand. */
const ERRAND = new RegExp(`^(.*?)${CALL}[去来]?(.+)$`)
const REFUSES = /[别甭莫不]|取消|[关停删撤]/
const CORRECTS = /不对|不是|错了|口误|算了/

const CLOCK = new RegExp(CLOCK_TIME.source)
/** Words for a time that follow each other: 明天早上七点. */
export const TIME_RUN = new RegExp(`(?:${CLOCK_TIME.source}|${DAY_WORDS})+`, 'g')
/** Whoever is named here may be the one who is to call: 让小王七点叫我. */
const PASSED_ON = /[让请找托叫]|麻烦(?!你)|告诉|提醒|说|别|不[要用必需想许能]|(?:或者?|还是|[到至]|(?<!出)差)$/
const AFTER_LAST_CLOCK = new RegExp(`^.*${CLOCK_TIME.source}`)

/** 明天考试六点叫我, 今天太累了九点叫我. But in 今晚加班八点叫我 the evening may be the call's. */
const GIVES_REASON = /[了呢]$|(?:[明今]天|明早|下午)(?!晚)\S{2}/
/** 明天小王六点叫我 leaves the call to him. */
const ENDS_ON_SOMEONE =
  /(?:[妈爸爹娘爷奶公婆哥姐弟妹姨叔舅姑嫂友他她们人师]|同[事学]|儿子|女儿|孩子|[小老阿][\u4e00-\u9fa5])$/

/** In 下午三点开会，两点叫我 the 下午 holds for both, and so it does in 下午散步，五点叫我. */
const PLANNED = new RegExp(`(下午|晚上|中午|今晚|明晚)${CLOCK_TIME.source}`)
const OWN_HOUR = new RegExp(`^${CLOCK_TIME.source}`)

function withDayPart(request: string, reason: string): string {
  const [, dayPart = '', plan] = PLANNED.exec(reason) ?? (reason.includes('下午') ? ['', '下午', '五'] : [])
  const call = OWN_HOUR.exec(request)?.[1]
  return plan && call && Number(cnToNum(call)) <= Number(cnToNum(plan)) ? dayPart + request : request
}

/** Speech has no commas: in 下午三点开会两点叫我 the request begins at its own time. */
function withoutReasonBefore(clause: string): string {
  const about = clause.search(ABOUT_ALARMS)
  const start = [...clause.slice(0, about).matchAll(TIME_RUN)].at(-1)?.index ?? 0
  const before = clause.slice(0, start)
  const tells =
    (CLOCK.test(before) || GIVES_REASON.test(before)) &&
    !before.match(CALENDAR) &&
    !PASSED_ON.test(before.replace(AFTER_LAST_CLOCK, '')) &&
    !ENDS_ON_SOMEONE.test(before)
  return tells && leftOf(before) ? withDayPart(clause.slice(start), before) : clause
}

/** Tells what has happened, and asks for nothing: 今天早上你六点就叫我了, 我把闹钟关了. */
const TOLD = new RegExp(
  `^(?!.*${REFUSES.source}).*${CALL}(?:起[床来])?了|(?<![帮给替])我(?:已经|刚[才刚]?)?(?:把|取消|[关停删])|[定设]的是`,
)
/** 六点叫我我没醒 */
const IN_VAIN = new RegExp(`${CALL}.{0,12}没[起醒去听来](?!.{0,12}[就再])`)
/** Without a request this tells of a habit or a plan: 我每天六点起床, 我十点要睡了. */
const TOLD_OF_ONESELF = /每天|天天|平时|[睡起][觉床来]?了|[起醒]不(?:来|了)/
/** 我睡会儿，三点半叫我 asks for one call, not for a daily one. */
const NAPS = /(?<![再多])[睡躺眯歇靠]一?会|打个?盹|小睡/
/** Only the ringing of this moment is to stop. */
const IS_UP = /^别再?[叫喊]了$|(?<![叫喊唤催撵]醒?[我俺]?|[提用该要得没])(?:起来|起床|醒)了/

/** Single days, to which a daily alarm can't be limited: 周末, 25号, 后天. */
const CALENDAR = new RegExp(
  `[上下]*个?(?:周|星期|礼拜)[一二三四五六日天末]|周末|双休日?|工作日|平日|节假日|假期|${NUMERAL}[月日号]|大?后天|隔天`,
  'g',
)
/** A clause such as 周末除外 limits the request. 明天周六 is only a reason. */
const isLimit = (clause: string, left: string) => !left.replace(CALENDAR, '') && !/[明今]天是?/.test(clause)

const ENDING = new RegExp(`[吗么]?[${CLAUSE_MARKS}]*$`)
const wordsOf = (clause: string) => clause.replace(ENDING, '')

interface Clause {
  words: string
  /** A reason or another matter, which sets nothing. */
  aside?: boolean
}

/** 昨天闹钟没响. But 昨天定的闹钟取消 is a request. */
const OF_THE_PAST = /^[^别不取关停删撤]*(?:昨[天晚早儿夜]|前天|上[次回])[^别用取关停删撤]*$/
/** 我妈会叫我 */
const SOMEONE_ELSE_CALLS = /^[^让请别不]*(?:[妈爸婆公友事他她人])[会来能]?[叫喊][我俺]/
/** 提醒我取消闹钟 is for later. */
const NOTES_DOWN = /提醒[我俺](?!.{0,40}[睡躺起])|记一下|帮我记/

/** What a clause asks of the alarms; null when it may mean more than these rules can tell. */
function judge(clause: string): Clause | null {
  const about = ABOUT_ALARMS.test(clause)
  const left = leftOf(wordsOf(clause))
  if (isQuestion(clause, about)) return about ? null : { words: '', aside: true }
  if (IN_VAIN.test(clause)) return null
  if (!left) {
    if (NOTES_DOWN.test(clause) && /取消|[关停删撤]/.test(clause)) return { words: '', aside: true }
    if (TOLD.test(clause)) return null
    return { words: clause, aside: !about && TOLD_OF_ONESELF.test(clause) }
  }
  // 闹钟太早了 counts, since a new time may follow. 六点叫我太早了 does not: it refuses its own time.
  if (/^[早晚]$/.test(left) && !CLOCK.test(clause)) return { words: clause }
  if (OF_THE_PAST.test(clause) || (SOMEONE_ELSE_CALLS.test(clause) && !CLOCK.test(clause)))
    return { words: '', aside: true }
  if (!about) return isLimit(clause, left) ? null : { words: '', aside: true }

  const request = withoutReasonBefore(clause.replace(PURPOSE, ''))
  if (!leftOf(wordsOf(request))) return { words: request }
  const [, before = '', errand] = ERRAND.exec(request) ?? []
  return errand && !leftOf(before) && !REFUSES.test(before) ? { words: '', aside: true } : null
}

const namesAlarm = (clause: string) => ABOUT_ALARMS.test(clause) || BED_WORDS.test(clause) || clause.includes('起')

const TAKES_BACK =
  /算了|留着|保留|照旧|当我没说|再说|想想|没想好|先别|别别|不[改动变关停删撤]|[别甭莫][改动关停删撤]|老时间|等等|等一?下/
/** 六点叫我，不用了 */
const CALLS_OFF = /不用|不要|取消|别了/
/** The request names an alarm that is set, so 取消 behind it switches that off: 叫我起床那个，取消. */
const NAMES_ALARM = /闹钟|[那这]个/

/** The request is followed by words that undo it: 六点叫我，算了，照旧. 别忘了 and 不用太大声 don't. */
function isTakenBack(asked: string[]): boolean {
  const last = asked.map((clause) => namesAlarm(clause) || CLOCK.test(clause)).lastIndexOf(true)
  const after = asked.slice(last + 1).join()
  const request = asked[last] ?? ''
  return TAKES_BACK.test(after) || (CALLS_OFF.test(after) && !REFUSES.test(request) && !NAMES_ALARM.test(request))
}

/** Puts 不对 before a correction that has no such word: 六点半叫我，六点吧. */
function withMarkedCorrections(asked: string[]): string[] {
  const firstTime = asked.findIndex((clause) => CLOCK.test(clause))
  return asked.map((clause, place) => {
    const corrects = place > firstTime && /吧|算/.test(clause) && CLOCK.test(clause) && !namesAlarm(clause)
    return corrects ? `不对，${clause}` : clause
  })
}

/** The part of the text that asks something of the alarms; null when it may mean more than these rules can tell. */
export function alarmTalk(text: string): string | null {
  if (isConditional(text) || IS_UP.test(trimMarksEnd(text, CLAUSE_MARKS)) || NAPS.test(text)) return null
  const asked: string[] = []
  let reason = ''
  for (const clause of mattersIn(text)) {
    // In 会取消了，不对，改期了，七点叫我 the 不对 corrects the reason, not the request.
    if (reason && !namesAlarm(clause) && (REFUSES.test(clause) || CORRECTS.test(clause))) continue
    const judged = judge(clause)
    if (!judged) return null
    if (!judged.aside) asked.push(withDayPart(wordsOf(judged.words), reason))
    reason = judged.aside ? clause : ''
  }
  return isTakenBack(asked) ? null : withMarkedCorrections(asked).join('，')
}
