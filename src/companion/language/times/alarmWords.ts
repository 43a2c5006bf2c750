import { vocabulary } from '../accounted'
import { anyOf } from '../patterns'
import { CLOCK_TIME } from './timeClauses'

// The words that a request about the daily wake call or the bedtime reminder is made of.

export const DAY_WORDS =
  '明个?[天早晚儿日朝]儿?|今[天早晚儿晨夜]|早[上晨]|清[早晨]|一?大早|一早|上午|中午|下午|傍晚|晚[上间]|夜[里间]头?|[半深午]夜|凌晨|白天|' +
  '每个?(?:[天日夜]|[早晚]上?)|天天|以后|今后|往后|开始|最近|这阵子?|(?:这|后面|接下来)[两几]天|暂时|先|平[时常]|照常|到时候?|[按准]时|到点|准点|时[候间]|[早晚]一?点儿?|左右|[那这]么'
/** Reasons for a day off are so common that they come without a comma: 明天放假不用叫我. */
const DAY_OFF =
  '(?<=[今明]天)是?(?:周[六日末]|星期[六日天]|放假|休[息假]|[调轮]休|请假|没[课班事]|不用?上[班课学])|' +
  '(?:周末|周[六日])?(?:放假|休[息假]|请假|不上[班课学])了?(?=取消|把|关)'
const ALARM =
  '叫[早起]|弄醒|[叫喊唤催撵醒]|闹[钟铃]|打铃|响(?!了)|起[床来身]?|提醒|睡[觉前]?觉?|躺下|上床|[午懒]觉|午睡|' +
  '去(?=睡|躺|上床|叫)|让我(?=睡|起)|早点休息|休息(?=提醒)|(?<=躺下|睡觉|上床)休息|服务'
const SWITCH =
  '取消掉?|暂停|停用|老是?|总是?|关[上闭]|删除|[关停撤删去]掉?|不(?:用|要|必|需要|许|能)?|用不着|[别甭莫没免]|打开|开启?|设[置定]?|' +
  '[定订排加弄整来搞上]|安排|[调改换挪延变移]整?[成为到至下]?|往[前后]|推迟|提前|更改|修改|全部|所有|一起|一个|[两俩]个?'
const SECOND_THOUGHTS =
  '不对|[说讲听报记弄搞]错|错了?|口误|说岔|[听当]成|理解成|算了|(?<![点半刻分钟整])还是|应该|昨[天晚](?=[定设说让])|刚[才刚]|前面|之前|' +
  '原来|旧|[说讲记误]|按照?|留着?|保留|照旧|老时间|不[动变]|别动|等等|等一?下|等会儿?|当我没说|再说|再?想想|没想好'
const TONE = '轻轻|轻[声点]?|温柔|小声|大声|声音|慢慢|柔和|悄悄|[太吵烦]|一点儿?|那种|[一两三几][次遍声回]'

/** What a clause holds beside these words: the 孩子 of 七点叫孩子起床. */
export const leftOf = vocabulary(
  [`${CLOCK_TIME.source}(?:分|钟|整)*`, SECOND_THOUGHTS, DAY_OFF, DAY_WORDS, ALARM, SWITCH, TONE].join('|'),
)

/** Words that only talk about the alarms holds. A clause without them may use the others freely: 我妈五点起床. */
export const ABOUT_ALARMS = anyOf(
  '叫醒|[叫喊唤催撵](?:一[下声])?[我俺醒]|叫[早起]|把[我俺][叫喊弄吵]',
  `(?:[别甭莫]|不用|不要|不)(?:${CLOCK_TIME.source})?[叫喊]`,
  '闹[钟铃]|提醒[我俺]?(?:早点|上床|去|该)*(?:睡|躺下|上床|起床|休息)|睡[觉前].{0,3}提醒',
  // 提醒我早上六点起床跑步
  `提醒[我俺](?:${CLOCK_TIME.source}|${DAY_WORDS}){1,4}起床`,
)
