import { isConditional, isQuestion, mattersIn } from '../accounted'
import { NUMERAL } from '../numerals'
import { anyOf } from '../patterns'
import { RELATIVE } from '../relatives'
import { ABOUT_ALARMS, CALL, KNOWN, leftOf, TIME } from './alarmWords'
import { CLOCK_TIME } from './clockClauses'

// Which thoughts of a sentence ask something of the daily wake call or the bedtime reminder. Such a thought must hold
// nothing but the words of such a request, or the sentence is left to the server. A thought beside it (晚安, 明天有会,
// 我怕睡过头) changes nothing, unless it puts a condition, asks for something else, or takes the request back.

/** Whether a sentence is worth reading for a wake-up call or a bedtime. */
export const isAboutAlarms = (text: string): boolean => ABOUT_ALARMS.test(text) || text.includes('起床')

/** Nobody says a longer request. The limit keeps the rules quick. */
const LONGEST = 200

// ---- Speech has no commas

/** Where a request can begin. */
const OPENING = new RegExp(
  `${TIME}|[帮给替][我俺]|麻烦|记得|千万|不(?=[用要必需])|[把将别甭莫定设改调取关停删撤闹睡起叫喊催提]`,
  'g',
)
/** Before a request this tells a fact: 我怕睡过头, 明天有会, 放假了, 老年人觉少. Anything else may do what follows: 护士长把闹钟关了. */
const FACT =
  /^(?:[我俺].{2}|昨.{2}|最近|这几?天)|[今明早下][天晚早儿上午].|[要有].{2}|[了啦呢啊吧]$|..[了得不没太要想怕被总]|..[多少早晚忙累困冷]$|[早晚]一?点睡$/
/** The words behind these depend on them, or are someone else's: 让小王, 考试那天, 我妈. */
const GOVERNS = anyOf(
  '^(?:等|以前|[我俺]的.{1,5}$)|让(?!我)|[托叫]|隔(?!壁)|请(?!假)|告诉|提醒|[说讲问](?!明)|(?:[别不每或者昨天时后前候的就才]|(?<![迟报])到|手机上?|日子|已经|一般|经常|[点半刻分]还是|昨[天晚]|前天|上[次回]|刚才)$',
  `(?:${RELATIVE}|[你他她它们人师友居猫狗]|同[事学桌]|前台|酒店|教练|领导|老板|(?<!我)[小老阿](?!家)[\u4e00-\u9fa5])(?:现在|最近|第一次|学?会|非|自己)*$`,
)

const SOMEONE = anyOf(`[他她友猫狗]|${RELATIVE}`)

/** The day begins with these, so 早上六点叫我跑步 asks for the wake call. 八点叫我吃药 doesn't. */
const FIRST_THING = '去?(?:上[班学课]|晨|跑步|锻炼|健身|遛弯|赶[飞火高车])(?!.*太)'
/** Where a new thought can begin behind a request: 七点叫我起床|赶飞机, 七点叫我|我有早课. Not in 七点叫我起床太早了. */
const NEXT_THOUGHT = new RegExp(
  `(?:(?<=起[床来]|睡觉|[了吧啊哈哦呗呀嘛啦])|(?<=${CALL})(?=${TIME}))(?!太|[我俺].?没[听醒起]|真(?!的)|有点|是|会|还|不|没|行|时|前|后|的|也|都|你|结果)|` +
    '(?<![帮给替叫喊催醒让])(?=[我俺](?!.?没[听醒起]|也))|(?=[今明]天|因为|不然|要不|否则|省得|免得|别让|别睡)|' +
    `(?<=[早晨明].*${CALL})(?=${FIRST_THING})`,
  'g',
)

/** Cuts 明天有会把闹钟改到六点半我怕迟到 into a reason, the request and another reason. */
function thoughtsIn(clause: string): string[] {
  const sign = ABOUT_ALARMS.exec(clause)
  if (!sign || !leftOf(clause)) return [clause]
  const covered = clause.replace(KNOWN, (words) => '□'.repeat(words.length))

  // The request begins behind the last unknown word before its sign.
  const known = covered.slice(0, sign.index).search(/□*$/)
  const start = known && ([...clause.matchAll(OPENING)].find(({ index }) => index >= known)?.index ?? known)
  const before = clause.slice(0, start)
  // 孩子不懂事把闹钟关了
  const isTold = SOMEONE.test(before) && /^把.*(?:[关停删]|取消)/.test(clause.slice(start))
  // 周末要加班，明早七点叫我 is for tomorrow.
  const asked = clause.slice(0, sign.index)
  const isOnce = ENDS_IN_DAY.test(asked) || (isSingleDay(asked) && !/明|每/.test(clause.slice(start)))
  // 考试明早六点叫我, 八点的飞机六点叫我
  const request = clause.slice(start, sign.index)
  const hasOwnTime = request.startsWith('明') || (request.includes('点') && before.includes('点'))
  const isFact = !before || hasOwnTime || FACT.test(before)
  if (isTold || isOnce || !isFact || GOVERNS.test(before) || GOVERNS.test(clause.slice(0, known))) return [clause]

  const end = sign.index + sign[0].length
  const unknown = covered.slice(end).search(/[^□]/)
  if (unknown < 0) return [before, clause.slice(start)]
  const next = [...clause.matchAll(NEXT_THOUGHT)].filter(({ index }) => index >= end && index <= end + unknown).at(-1)
  return next ? [before, clause.slice(start, next.index), ...thoughtsIn(clause.slice(next.index))] : [clause]
}

// ---- What a thought does

/** Asks, quotes, or asks for other things than the alarms: 取消闹钟，提醒我十点吃药; 半夜别叫我. */
const OTHER_TALK = anyOf(
  '(?:半夜|夜里|晚上)(?:别|不[用要])再?[叫喊](?!.*睡)',
  '[就只]今[天晚]|点.*还是.*好[啊呀呢]?$|有没有|是不是|会不会|所以(?!.*[叫喊])|结果|怎么|(?<!那)什么|为啥|干嘛|不[想会再要]+醒|那会儿|小时候|当年|[谁哪“”「」『』"]|记一下|帮我记',
  '(?<!(?:睡[觉前]?|起床|闹钟)(?:的|那个|不用|不要|别)?再?)提醒(?!.{0,8}(?:睡|躺|上床|起床|休息))',
)
/** Only the ringing of this moment is to stop. */
const IS_UP = /(?<![叫喊唤催撵]醒?[我俺]?|[提用该要得没])(?:起来|起床|醒)了/

/** 我睡个午觉四点叫我 asks for one call, not for a daily one. */
const NAP =
  /[眯盹憩歇趴]|小睡|(?<!提醒[我俺]?)(?:午[觉睡休]|补.{0,2}觉)|(?<![再多])睡(?:一?[会下]|.{1,3}(?:分钟|小时|钟头)|一觉)|躺(?!下)|靠[一会着]/
const DAILY = /明|每天|以后/

/** Tells what has happened, or what others say: 今天早上你六点就叫我了, 我把闹钟关了, 医生说. */
const TOLD = anyOf(
  `(?:今早|今天早上|昨[天晚]|前天|上[次回]|那[天次回]|刚才|以前)(?:你|[就又都也]|${TIME})*${CALL}`,
  `^(?!.*(?:[别甭莫不]|取消|[关停删撤])).*${CALL}(?:起[床来])?了|谢谢?你.*${CALL}|(?:${CALL}(?:起床)?|点起床?)的(?!闹|提醒|那)|没(?:在.{2,5})?(?:[叫喊响]|有?闹钟)`,
  '(?<![帮给替])我(?:自己|刚[才刚]?|已经|早上?|在.{1,5})?(?:把|取消|[关停删]|[定设][好了])|[定设]的是|闹钟是|从来|了又|(?<!我)[说讲问][，,：:]$',
)
/** 会改到四点了把闹钟关了, 今天五点就醒了晚上十点提醒我睡觉: what stands before the request has happened. */
const TOLD_FACT = /(?:[点半刻分]钟?|睡|起[床来]|(?<![叫喊])醒|(?<!闹钟|提醒)取消)了(?=[^叫喊催])/g
/** Without a word for a call this tells of oneself: 我每天六点起床. */
const HABIT = /该|得起|每天|天天|平时|(?:[睡起醒][觉床来]?|[点半刻分]钟?)了/
/** Counts whatever else the thought holds: 七点叫我，算了我请假了. */
const TAKES_BACK =
  /算了|照[常旧]|继续|留着|保留|再说|先别定|想想|问问|没想好|等等|等一?下|老时间|当我没说|但是|可是|不[动变]|别别|不对|[说讲]错|就[不别]|^[还是啊哦]*(?:不用|不要|取消|别)了/

/** Another errand beside the alarm's. The weather is offered after each alarm. */
const NEXT_ERRAND = /^(?:再|重新|然后|顺便|另外)(?!.*天气)/

/** Single days, to which a daily alarm can't be limited: 周末, 25号, 后天. */
const SINGLE_DAY = `(?:[上下]*个?(?:周|星期|礼拜)[一二三四五六日天末]|下+个?(?:周|星期|礼拜|月)|双休日?|工作日|平日|节假日|假期|${NUMERAL}[月日号]|大?后天|隔天|月[底末初中]|初[一二三四五六]|除夕|春节|元旦|国庆|五一|中秋|端午|清明|圣诞)`
const SINGLE_DAYS = new RegExp(SINGLE_DAY, 'g')
/** The request itself is for one: 周日早上九点叫我. */
const ENDS_IN_DAY = new RegExp(`(?<!明天是?)${SINGLE_DAY}(?:[的早上晨]|${CLOCK_TIME.source})*$`)
/** 六点叫我，周六不用 limits the request. 明天周六 is only a reason. */
const isSingleDay = (words: string) => words.search(SINGLE_DAYS) >= 0 && !/[明今]天|了/.test(words)

const isLimit = (thought: string) => isSingleDay(thought) && !leftOf(thought.replace(SINGLE_DAYS, ''))

const ENDS_IN_TIME = new RegExp(`${CLOCK_TIME.source}[分钟整]*(?:[吧呗啊哈]|就?[够行好]了?)*[^\u4e00-\u9fa5\\w]*$`)

/** The thoughts that ask something of the alarms; null when the text may mean more than these rules can tell. */
export function alarmTalk(text: string): string[] | null {
  const isDaily = DAILY.test(text)
  if (text.length > LONGEST || isConditional(text) || OTHER_TALK.test(text) || IS_UP.test(text)) return null
  if (!isDaily && NAP.test(text)) return null

  const asked: string[] = []
  const thoughts = mattersIn(text.replace(TOLD_FACT, '$&，')).flatMap(thoughtsIn)
  const namesAlarm = thoughts.some((thought) => ABOUT_ALARMS.test(thought))
  for (const thought of thoughts) {
    const isAbout = ABOUT_ALARMS.test(thought)
    const isKnown = !leftOf(thought)
    const asksBack = isQuestion(thought, isKnown)
    if (TOLD.test(thought) || (isAbout ? asksBack || !isKnown : !isKnown && NEXT_ERRAND.test(thought))) return null
    if (isKnown && !asksBack && (isAbout || !HABIT.test(thought))) asked.push(thought)
    else if (TAKES_BACK.test(thought)) asked.push('算了')
    // 七点起床 is a request. Beside other words it may as well tell of a plan: 七点起床，够睡吗.
    if (!isKnown && ((!namesAlarm && /[睡起]/.test(text)) || isLimit(thought))) return null
    // 七点叫我，干脆六点半吧. In 七点叫我，七点半出门 the second time is for something else.
    if (!isKnown && !isAbout && asked.length && ENDS_IN_TIME.test(thought)) return null
  }
  return asked
}
