import { WEIGHING } from '@/companion/language/bodyNumbers/numberWords'
import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { anyOf } from '@/companion/language/patterns'

// The word lists of `spokenWeight.ts`. Those that end in $ look at what stands directly before a number.

/** These may stand between the words that lead to a number and the number. */
export const SMALL_WORDS = `(?:${[
  '[今当]天|今年|今[早晚儿日]个?|[早晚]上|早[晨起]|[上中下]午|空腹|[早午晚]?饭[前后]|刚[才刚]?|现在|目前|如今|眼下|这会儿|这个?[周月]',
  '已经?|都|才|就|又|还|仍然?|依然|也|竟然|居然|终于|总算|果然|其实|实际上?|只|仅|没想到|怎么|对了|不对|打卡',
  '是|有|为|约|剩下?|显示|的话|上?写着|[量测称]出来|脱了鞋|天[哪呐啊]|[嗯呃哎呀啊哇哟哦]|[卡停稳定保持维在]{2,4}|大概|大约|差不多|应该|估计|好像|可能|正好|刚好|整|得有|左右',
  '改成|改为|纠正|更正|[说记打搞]错了?|记[录下上个]?|[，,：:=＝～~…\\s]',
].join('|')})`
export const SMALL_WORD = anyOf(`${SMALL_WORDS}$`)

// What leads to the speaker's weight.

/** Right before a number, these words tell that it is what the scale shows. */
export const LEADS_TO_WEIGHT = anyOf(`(?:我|俺|阿拉|本人|自己|重量?|分量|^人|${WEIGHING})$`)
/** 产检128斤, 穿着棉袄六十公斤 */
export const SCALE = /[秤磅]|体重|[体产]检|穿着|光着|空着肚子|怀孕|生完|产后/
export const NAMES_WEIGHT = anyOf(`重量?|分量|${WEIGHING}|[瘦胖][到成回]`)
/** With one of these in it, a text speaks of a weight, and 一百三 by itself is one. */
export const OF_WEIGHT = anyOf(`体重|[胖瘦]|减[肥重脂]|[长涨掉减](?:到|了.{1,3}斤)|磅|掉秤|${WEIGHING}`)
/** Nothing more is said of the number. */
export const ENDS_CLAUSE = anyOf(`^[多整来]?(?:左右|上下)?(?:[了啦喽咯](?!解)|[吧啊呀哦哈]*(?:[${CLAUSE_MARKS}\\s]|$))`)
/** Even 一百三 is a weight behind these, and no price. */
export const NAMES_OWN_WEIGHT = /体重|上秤|[我上刚]称|[瘦胖减][到成回]/
const NOW_WORDS = '现在|目前|如今|眼下|今[天年]|今[早晚儿]'
export const NOW = anyOf(NOW_WORDS, '刚[才刚]|这会儿|还是|体重')
/** Is cut off before looking for a past or a wish: the 130 of 以前很瘦现在130斤 and 昨晚吃多了体重130斤 is of now. */
export const UNTIL_NOW = anyOf(
  `^.*(?=${NOW_WORDS})|^.*[说记打搞报]错了?`,
  '昨[^称秤量测]{2,8}(?:了[^称秤量测]{0,2}|[多好晚饱撑])(?=(?:我的?)?体重)',
)
export const REACHED = /^(?:左右|上下)?[了啦]/
export const AT_LAST = /终于|总算|竟然|居然/
/** 眼神都不对了 corrects nothing. */
export const CORRECTS = /不对(?!了)|[说记打搞报]错|改[成为]|[纠更]正|应该是|其实/

// What leads to another number.

/** 瘦了60斤, 再减60斤: how much went, not what is left. */
export const ENDS_IN_CHANGE =
  /(?:[胖瘦减掉轻涨增降长多少甩]了?|[重没]了|[减瘦掉轻降甩][掉下][来去]?了?|[涨长胖]上?[来去]了?|比….{0,2}重|个)$/
export const ENDS_IN_DENIAL = /(?:[不没非离]|不是我)$/
/** 瘦到 is a wish unless a 了 tells that it came true; 胖到 is none. */
export const ENDS_IN_UP_TO = /(?<![不没差])[到成回至]了?$/
export const ENDS_IN_DOWN_TO = /[瘦减降][重肥脂]?[到成回至]$/
/** Even with a 了, a weight after one of these has not been reached. */
export const STILL_AHEAD =
  /(?<!没)想|没(?!想到|变|动)|[要让]|快|等|怕|差(?:点|…)|别再?[回胖涨长]|希望|打算|准备|争取|如果|该|需|[又还就]得|[定设]/
export const GOAL_WORD = /目标|理想|标准|正常|争取/
/** 目标达成，60公斤: the next number is no goal any more. */
export const GOAL_REACHED = /(?:达[成到标]|完成|实现)了?(?:目标)?[了啦]?[，,。！!～~\s]*$/
export const GOAL = anyOf(GOAL_WORD.source, '[瘦减降][重肥脂]?到(?!.{0,12}了)')
export const NOT_MEANT =
  /如果|要是|了的话|假[如设]|万一|等我|谁说|哪有|胡说|别说|(?<!特)(?:别|不要)再?[给帮替把]?我?[记写说当算](?![错漏])|怎么.{0,3}[记写算]成|没说(?!错)|谁告诉|[梦猜]|^就|加起来|[一总]共/
export const PAST =
  /以前|之前|原来|原先|曾|过去|当[年初]|那[年时会阵]|年轻|时候|[去前]年|昨|小时候|[大高初中小]学|[高初]中|上个?[周月星礼]|(?<![早晚])上[次回]|下个?[月周]|年底|年前|(?<![目饭餐睡])前(?=[我体]|[几两]?天)|(?<!平)时我/
/** 我怀孕前才100斤 tells of the past. 饭前 does not, and is already gone as a `SMALL_WORD`. */
export const ENDS_IN_PAST = /[前时]$/
export const LOAD = anyOf(
  '[限承载负包]重|最[大多高]|硬拉|卧推|深蹲|推举|哑铃|杠铃|行李|快递|包裹|箱|[这那一][只头条袋包件]|(?<!阿)拉|[举扛搬抱拎买寄抬]|(?<!外)卖',
)
/** 吃了60斤 */
export const ENDS_IN_TAKING = /(?:[吃喝点订要送背提推]|(?<![出回起下])来)[了着过]?$/

/** 羊肉八十八一斤 */
export const ENDS_IN_GOODS = /[肉排骨米面油菜果瓜奶糖煤草料]$/

// What stands right behind another number.

export const GOAL_BEHIND = /^(?:以[上下内]|我就(?!是)|就(?:行|好|够|满|可以)|为止|是(?:我的)?(?:目标|以前|过去|去年))/
/** 我60公斤的时候, 130斤那会儿 */
export const ASKED_OR_GONE =
  /^了?(?:[吗么]|的?(?:时候|那[时会年阵段]|时(?![间尚]))|[瘦减降掉胖涨]到|没有|[都全]?没了|[都全]?[减瘦掉][掉下没了](?!\s*[\d一二两三四五六七八九十半]))/
/** 两百斤的人了 tells of the speaker. */
export const OF_A_THING = /^(?:的(?!我|体重|.{0,3}(?:人|汉子?|胖子|爷们)了)|肉|级)/
/** 120斤算胖吗 and 110斤穿什么码 may be asked of anybody. */
export const ASKED_OF_ANYBODY =
  /^(?:算不算|(?:就?算|属于|[太偏超]?[胖瘦重]|正常|标准|穿)[^，,。！!？?；;了]{0,4}(?:[吗么码]|(?<=([胖瘦重]))不\1))/
/** Not 只, 打 and 根: 我160只想躺着, 130打算减肥, 130根本没变. */
export const OTHER_UNIT =
  /^\s*(?:多?[块元]|[份杯串瓶罐碗盒袋张片盘套扎箱条笼碟个卡克分岁秒米号日月天步%％人桌折度]|大卡|千卡|厘米|cm|公分|小时)/i
/** What the number before leaves behind: 165的个子118斤. */
export const REST_OF_LAST_NUMBER = /^\s*(?:厘米|cm|公分|米|周?岁|的?(?:身高|个[子头儿]|高)|[天号日月周次，,])*\s*/i
