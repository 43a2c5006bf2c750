import { CLAUSE_MARKS, clausesOf, clausesWithMarks } from '@/companion/language/clauses'
import { anyOf, everyOf } from '@/companion/language/patterns'
import { personIn, withoutBystanders } from '@/companion/language/whose'
import { parseMealText } from './foods'
import type { MealEstimate } from './record'

// What the speaker has eaten. The food need not be known: that it was eaten is told by a verb of eating that is
// over, or by where the food has gone (下肚, 见底).

export interface SpokenMeal {
  /** null: it can't be told how much energy it had. */
  meal: MealEstimate | null
  /** The words that tell of it. */
  words: string
  /** What else was said. */
  beside: string
  /** Not of today, and so not for the record. */
  isPast: boolean
}

/** Whoever says more writes a story. */
const LONGEST = 300

const NUMBER = '[\\d一二两三四五六七八九十半俩仨几]'
const HELPING = '[碗盘杯瓶罐桶壶盒顿口份]'
/** What most dishes end in. */
const FOOD =
  '(?:[面粥汤饼馍糕肉蛋奶茶酒菜瓜果鱼虾粉豆饺串排薯梨桃枣酪肠烤鸡鸭饨糖锅皮挞]|玉米|(?<![吃早中午晚晌做煮][完了过好]*)饭|包子|馒头)'
const NAMES_FOOD = anyOf(FOOD, HELPING)

const EATING = '(?:[吃喝啃嚼咽嘬抿尝]|(?<!哆)嗦)'
/** Of these verbs only the food tells that something was eaten. */
const PERHAPS_EATING = '(?:[垫灌整造炫旋塞扒撸酌品蹭分涮]|(?<!肉)干|对付|凑合|打发|打扫|解决|消灭|包圆|拿下)'
const DONE = '[了啦喽咯]'
const OVER = `(?:[完光掉净过好撑饱]*${DONE}(?!吧)|[光掉](?=${NUMBER}|$)|完(?=${NUMBER}+[碗盘杯瓶罐桶份串根块把]))`
const ENDS = `(?=[${CLAUSE_MARKS}\\s]|$)`
/** 中午那碗羊肉汤给我记上, and 记一下 behind a meal */
const RECORDED = '[你给帮我也豆卷]*记(?:一下|[上下着吧])+'

const EATEN = anyOf(
  `${EATING}(?:[完光掉净过]*${DONE}|过${FOOD}{1,4}${DONE}|光+${ENDS}|到(?![了时底]))(?!再|才|会|能|睡|[吗么没]|饭|${NUMBER}+(?:[春夏秋冬]?天|年|次|回|辈子|个月|周))`,
  `刚[刚才]?${EATING}(?:[完光的]|${NUMBER}*${HELPING})(?!饭)`,
  `[早中午晚晌][饭餐点上]?[^吃喝]{0,3}(?:[吃喝]的|(?<=[饭餐点])是)(?!不|太|有点|几|还)`,
  '[下进入]了?肚|[撂放]下[碗筷]|^我?[吃喝]的是|顿[都全]?是',
)
const EATEN_FOOD = anyOf(
  `(?:${EATING}|${PERHAPS_EATING})${OVER}|(?:对付|凑合)${ENDS}|[炫旋撸]${NUMBER}`,
  '一[口气][^，,。]{0,3}[完光掉]',
  // 煮了包饺子吃
  `了[^了想要爱能没不给]{1,10}[吃喝]${ENDS}`,
  `(?<=(?:${FOOD}|${HELPING}).{0,4})(?:见底|没影|下去)|(?<=${NUMBER}[^，,。]{2,8})没了`,
  `(?<=[早中午晚晌那这].{0,9}(?:${FOOD}|${HELPING}).{0,3})${RECORDED}`,
  // 早饭酸奶加一把蓝莓, 晚饭就半根玉米
  `^(?:今[天儿]?|我)*(?:早[上饭餐点]|一早|晌午|中午|午[饭餐]|晚[饭餐](?=[就只才]))(?!.*(?:[来点要别给送留订买想吃喝带份]|打包))(?=.*(?:[俩仨]|${NUMBER}[碗盘杯瓶罐个根块把片串]|[肉加配]|${FOOD}${ENDS}))`,
)
/** The food stands in the clause before: 剩饭炒了个鸡蛋，吃了, and 肠粉加蛋，早餐搞定 */
const ONLY_EATEN = anyOf(
  `^[我也都全就给已经还是]*(?:${EATING}|${PERHAPS_EATING})${OVER}${ENDS}`,
  `^(?:打卡|汇报|报告|完毕)+${ENDS}|^我?刚[刚才]?吃的`,
  `(?:[早中午晚晌][饭餐点]|一顿)[^，,。]{0,4}(?:搞定|解决|完成|打发|过去)|扫而[空光]|精光|光盘|空[盒盘碗]了`,
)
/** 来碗羊肉汤 and 手把肉切两斤 are no food that was eaten, 点了碗羊肉汤 may be. */
const ORDERS = anyOf(
  `(?:[来点要给送留订弄切端盛]|(?<!一)整|(?<![早晚])上|打包)我?${NUMBER}*(?:${HELPING}|[个块串斤根只锅])`,
)
const ONLY_RECORDED = new RegExp(`^(?:${RECORDED})+${ENDS}`)

/** Before the verb: it was not eaten, is still ahead, or is eaten every day. */
const NOT_EATEN = anyOf(
  '(?:[没不别甭想要会能敢该爱难够太趁]|(?<!好)好|没有|可以|打算|准备)(?:[再去来多少先在都也光得热]|怎么)*$',
  '[被让](?!我)[^了]{1,6}$|如果|要是|万一|等(?:我|会|下)|一会儿?|待会|回头|明[天早晚儿]|每|天天|平时|经常|从来|一般|以为',
)
/** Medicine, a reaction to food, and 吃亏. */
const NO_FOOD = /药|肿|疹|痒|[吃喝]了?(?:一?惊|亏|苦头|官司|败仗|西北风)/
const ASKS = /似的|其实没|谁|怎么|什么(?!都)|啥(?!都)|几[点个碗]|多少|(.)不\1|[吗么没][？?]?$/
/** 刚吃了两碗面会胖吗 tells of a meal, and 吃了面会胖吗 of none. */
const ASKS_OF_MEAL = /(?:刚|今|[早晚]上|中午|我).*(?:会|能|算|要紧|行|可以)/

const AGO =
  '昨(?![天晚儿日夜]?[的剩])|前[天儿晚]|上(?:个?[周月]|个?礼拜|个?星期|[次回])|以前|从前|小时候|年轻|那[时次天阵会]|当年|去年'
const TIMES = everyOf(`(${AGO})|今[天早晚儿]|刚|现在|这会儿`)

/** `before`: all that was said before the clause. null: it tells of no meal of the speaker's. */
function timeOfMeal(clause: string, before: string): 'today' | 'past' | null {
  const last = clausesOf(before).at(-1) ?? ''
  const verb =
    EATEN.exec(clause) ??
    (NAMES_FOOD.test(clause) && !ORDERS.test(clause) ? EATEN_FOOD.exec(clause) : null) ??
    (NAMES_FOOD.test(clause + last) && !ORDERS.test(last + clause) ? ONLY_EATEN.exec(clause) : null)
  if (!verb || NO_FOOD.test(NAMES_FOOD.test(clause) ? clause : before + clause)) return null
  const lead = clause.slice(0, verb.index)
  if (NOT_EATEN.test(lead) || (ASKS.test(clause) && !ASKS_OF_MEAL.test(clause))) return null
  // 狗把我的包子吃了
  if (personIn(withoutBystanders(before + lead.replace(/把.*/, ''))) === 'someone') return null
  return [...(before + lead).matchAll(TIMES)].at(-1)?.[1] ? 'past' : 'today'
}

// Speech has few marks.

/** 吃了碗面三点提醒我开会, 我吃光了再打包一份 */
const BEGINS_REQUEST = anyOf(
  `然后|(?:再|快|还)?(?:[帮给替]我|打包|[来点要]${NUMBER}*[个份碗杯串盘壶瓶罐张])|再[来点要加上给帮]`,
  `(?:[今明后][天早晚]|[早晚下上中][上午])*${NUMBER}+(?:点|分钟|个?小时|个?钟头).*(?:[叫喊]|提醒|闹钟)|提醒我`,
  '(?:现在|[早晚]上|待?会儿?)*(?:还能|能不能|可不可以|(?<=[在上会儿])能)|把[^，,。]+(?:取消|退了|删)|这[个些顿]?(?:大概|一共|算|有)',
)
/** 我睡醒了你可以出声了晌午吃了半碗炒米, 来碗羊汤早上就吃了个鸡蛋, 两碗羊肉汤我从早上到现在就吃了一个鸡蛋 */
const PAUSE = anyOf(
  '(?<=\\S\\S\\s)(?=\\S\\S)|(?<=\\S{4}[^叫喊帮给替让])(?=我(?:从|刚|今天|[早晚]上|中午)[^吃喝,，。]{0,8}[吃喝])',
  `(?=(?:今天)?(?:[早中午晚晌][饭餐上午]|刚)[^吃喝啃，,。]{0,4}[吃喝啃])(?<=.{3}[了吧啦呢]|(?:${BEGINS_REQUEST.source}).*[^天])`,
)

const piecesOf = (text: string): string[] =>
  clausesWithMarks(text)
    .flatMap((clause) => clause.split(PAUSE))
    .flatMap((clause) => {
      const verb = (EATEN.exec(clause) ?? EATEN_FOOD.exec(clause))?.index ?? clause.length
      const at = clause.slice(verb + 1).search(BEGINS_REQUEST)
      return at < 0 ? clause : [clause.slice(0, verb + 1 + at), clause.slice(verb + 1 + at)]
    })

/** 焖面我吃了两碗 counts as 两碗焖面. */
const COUNTED_BEHIND = new RegExp(
  `^(.+?)[我俺就只才都也刚全]*[\\p{L}]了(${NUMBER}+[碗盘杯瓶罐个块根串份])(?=了|\\P{L}|$)`,
  'u',
)

/** What the speaker says to have eaten or drunk; null when the text tells of no such meal. One of today goes first. */
export function spokenMeal(text: string): SpokenMeal | null {
  if (text.length > LONGEST) return null
  const pieces = piecesOf(text)
  const times = pieces.map((piece, at) => timeOfMeal(piece, pieces.slice(0, at).join('')))
  const time = times.includes('today') ? 'today' : 'past'
  const isEaten = (piece: string, at: number): boolean =>
    times[at] === time ||
    // 吃了碗面，记一下，明天三点开会 has the meeting noted.
    (times[at - 1] === time && ONLY_RECORDED.test(piece) && !/[点号明后]/.test(pieces.slice(at).join(''))) ||
    (times[at + 1] === time && ONLY_EATEN.test(pieces[at + 1] ?? '') && NAMES_FOOD.test(piece) && !ORDERS.test(piece))
  const words = pieces.filter(isEaten).join('')
  if (!words) return null
  const beside = pieces.filter((piece, at) => !isEaten(piece, at)).join('')
  return { meal: parseMealText(words.replace(COUNTED_BEHIND, '$2$1')), words, beside, isPast: time === 'past' }
}
