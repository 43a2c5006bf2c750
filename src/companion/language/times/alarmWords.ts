import { knownWords, vocabulary } from '../accounted'
import { anyOf } from '../patterns'
import { CLOCK_TIME } from './clockClauses'

// The words that a request about the daily wake call or the bedtime reminder is made of.

/** 明天早上, 每晚, 凌晨; no single character of these is one. */
const DAY_PART = '(?!明明)[今明每早晚上中下午夜晨凌半深傍清白间天日里]{2,}|[今明]儿个?|一大?早'
const DAY_WORDS =
  '(?<![点半分])[以今往]后|从今|(?<![点半刻分])开始|(?:再?过|待|等)一?会儿?|最近|这几天|暂时|先|到时候?|[按准到][时点]|时[候间]|[早晚]一?[点些]儿?|左右|大概|大约|差不多|[那这]么'
const ALARM =
  '[叫喊唤催撵醒]|闹[钟铃]|(?<=[别不用要再])响|响(?=一[次下]|$|[^\\u4e00-\\u9fa5])|(?<![早没])起(?![不晚])[床来身]?|提醒|让我(?=起)|服务'
/** To go to bed, as part of a request. Beside it people also tell how they sleep: 昨晚没睡好, 中午没睡, 睡得晚. */
const BED =
  '(?<=(?:(?<![早晚])点|[半刻分钟]|[醒叫喊催撵][我俺]?)(?:早点|[去上该])*)(?:上床)?(?:睡觉?|躺下|上床|午睡)|睡觉(?=的|时间|提醒|闹钟|[改调别]|不[用要])|睡前|午睡(?=提醒)|(?:让我)?睡(?=到)'
const SWITCH =
  '取消|暂?停用?|[关删撤去掉闭掐]|留着?|删除|不(?:用|要|必|需要|许|能)?|用不着|[别甭莫]|打开|开启|开(?=一?个|闹)|(?<=闹钟|提醒|服务)开|设[置定]?[为成]?|[定订排加弄整来搞上]|安排|新?建|添|' +
  '[调改换挪拨延变移推][整迟]?[成为到至下回]?|往[前后]|提前|[更修]改|全[部都]?|统统|通通|所有|老是?|一起|一个|[两俩]个?'
const SECOND_THOUGHTS =
  '不对|[说讲听报记弄搞]?错了?|口误|[听当]成|算了|(?<![点半刻分钟整])还是|应该|昨[天晚](?=[定设说让])|刚[才刚]?|之前|原来|[说讲记]'
const TONE =
  '可得|(?<=我)自己|有点|使劲|轻|[小大]声|声音?|温柔|慢慢|悄悄|[太吵烦早晚多]|一?点儿?|[一两三几](?:[次遍声回]|嗓子)'

/** Words for a time that follow each other: 明天早上七点. */
export const TIME = `(?:${CLOCK_TIME.source}(?:分|钟|整)*|${DAY_PART}|${DAY_WORDS})`

const WORDS = [TIME, SECOND_THOUGHTS, ALARM, BED, SWITCH, TONE].join('|')

/** What a clause holds beside these words: the 孩子 of 七点叫孩子起床. */
export const leftOf = vocabulary(WORDS)

/** Finds all these words. */
export const KNOWN = knownWords(WORDS)

/** 叫我, 叫醒我 */
export const CALL = '[叫喊唤催撵]醒?[我俺]醒?'

/** Only talk about the alarms holds these words. A clause without them may use the others freely: 我妈五点起床. */
export const ABOUT_ALARMS = anyOf(
  '叫醒|[叫喊唤催撵](?:一[下声])?[我俺醒]|叫[早起]|把[我俺][叫喊弄]',
  `(?:[别甭莫]|不用|不要|不)(?:${CLOCK_TIME.source})?[叫喊]`,
  '闹[钟铃]|提醒[我俺]?(?:早点|上床|去|该)*(?:睡|躺下|上床|起床|休息)|睡[觉前].{0,3}提醒',
  // 提醒我早上六点起床跑步
  `提醒[我俺]${TIME}{1,4}起床`,
  '(?:起床|睡觉)的?(?:时间|提醒)',
)
