import { WEIGHING } from '../bodyNumbers/numberWords'
import { CLAUSE_MARKS } from '../clauses'
import { anyOf } from '../patterns'

// The word lists of `spokenWeight.ts`. Those that end in $ look at what stands directly before a number.

/** These may stand between the words that lead to a number and the number. */
export const SMALL_WORDS = `(?:${[
  '超过|[今当]天|今年|今[早晚儿日]个?|[早晚]上|早[晨起]|[上中下]午|空腹|[早午晚]?饭[前后]|刚[才刚]?|现在|目前|如今|眼下|这会儿|这下|这个?[周月]',
  '已经?|都|才|就|又|还|仍然?|依然|也|竟然|居然|终于|总算|果然|其实|实际上?|只|仅|没想到|怎么|对了|不对|打卡',
  '是|有|为|约|剩下?|显示|的话|上?写[着的]|[量测称]出来|脱了鞋|天[哪呐啊]|[嗯呃哎呀啊哇哟哦]|[卡停稳定保持维在]{2,4}|大概|大约|差不多|应该|估计|好像|可能|正好|刚好|整|得有|左右',
  '改成|改为|纠正|更正|[说记打搞报]?错了?|记[录下上个]?|[，,：:=＝～~…\\s]',
].join('|')})`
export const SMALL_WORD = anyOf(`${SMALL_WORDS}$`)

// What leads to the speaker's weight.

export const OWN = /[我俺称今]|现在|体重/
/** Right before a number, these words tell that it is what the scale shows. */
export const LEADS_TO_WEIGHT = anyOf(`(?:(?<!叫)[我俺]|自己|重量?|^人|${WEIGHING})$`)
/** 产检128斤, 穿着棉袄六十公斤 */
export const SCALE = /[秤磅]|体重|[体产]检|穿着|怀孕|生完|产后/
/** Even 一百三 is a weight behind these, and no price. */
export const NAMES_WEIGHT = anyOf(`重量?|${WEIGHING}|[瘦胖][到成回]`)
export const TELLS_OF_SPEAKER = anyOf(`体重|${WEIGHING}|[瘦胖][到成回]|[我俺](?:现在|这会儿)$`)
/** With one of these in it, a text speaks of a weight, and 一百三 by itself is one. */
export const OF_WEIGHT = anyOf(`体重|[胖瘦]|又[轻重]了|[长涨掉减轻](?:到|了.{1,3}斤)|公斤|kg|${WEIGHING}`)
/** Nothing more is said of the number. */
export const ENDS_CLAUSE = anyOf(
  `^[多整来]?(?:左右|上下)?(?:[了啦喽咯](?!解)|[吧啊呀哦哈]*(?:[${CLAUSE_MARKS}\\s他她不]|$))`,
)
const NOW_WORDS = '这下|现在|目前|如今|眼下|今[天早晚儿]'
export const NOW = anyOf(NOW_WORDS, '这个?[周月]|刚[才刚]|这会儿|还是|体重|终于|总算|竟然|居然')
/** Is cut off before looking for a past or a wish: the 130 of 以前很瘦现在130斤 and 昨晚吃多了体重130斤 is of now. */
export const UNTIL_NOW = anyOf(`^.*(?=${NOW_WORDS}|其实)`, '昨[^称秤量测]{2,8}了(?=体重)')
export const REACHED = /^(?:左右|上下)?[了啦]/
/** 眼神都不对了 corrects nothing. */
export const CORRECTS = /不对(?!了)|哦不|^不是|[说记打搞报数]错|^\s*错了|改[成为]|[纠更]正|应该是|其实/

// What leads to another number.

/** 瘦了60斤: how much went, not what is left. 吃了60斤, 不是60斤, and what tells of the past: 我怀孕前才100斤. */
export const ENDS_IN_OTHER =
  /(?:(?<!不)[胖瘦减掉轻涨增降长多少甩][掉下上去来]?了?|[重没]了|[不没非离前时]|(?:[吃喝点订要送背提推]|(?<![出回起下])来)[了着过]?)$/
/** 瘦到 is a wish unless a 了 tells that it came true; 胖到 is none. */
export const ENDS_IN_UP_TO = /(?<![不没差送改调换加排])[到成回至变]了?$/
export const ENDS_IN_DOWN_TO = /[瘦减降][重肥脂]?[到成回至]$/
/** Even with a 了, a weight after one of these has not been reached. */
export const STILL_AHEAD = /(?<!没)想|没(?!想到|变|动)|[要让快等怕差该]|别再?|希望|打算|准备|[又还就]得/
const GOALS = '目标|理想|标准|争取'
/** 目标达成，60公斤: the next number is no goal any more. */
export const GOAL = anyOf(`^(?!.*(?:达[成到标]|完成|实现)).*(?:${GOALS})`)
export const NOT_MEANT = anyOf(
  GOALS,
  '正常|如果|要是|万一|等我|谁说|是不是|哪有|别说|没说(?!错)|[梦猜]|^就(?!剩)|加起来|一共',
  '(?<!特)(?:别|不要)再?[给帮替把]?我?[记写说当算](?![错漏])',
)
export const PAST =
  /以前|之前|原来|曾|过去|当[年初]|那[年时会阵]|年轻|时候|[去前]年|昨|[大高初中小]学|上个?[周月星礼]|(?<![早晚])上[次回]|(?<![目饭餐睡])前(?=[我体]|[几两]?天)/
export const LOAD =
  /[限承载负]重|硬拉|卧推|深蹲|哑铃|行李|包裹|箱|[这那一][只头条袋包件]|(?<![阿沙])拉|[举扛搬抱拎买寄抬杀宰]|(?<!外)卖/
export const OF_PRICE = /价|[肉油菜]又?涨|[吃花欠还赚]了?我/

// What stands right behind another number.

/** 我60公斤的时候, 130斤减到120斤了, 100斤就好 */
export const NOT_NOW_BEHIND =
  /^(?:了?(?:[吗么]|的?(?:时候|那[时会年阵段])|[瘦减降掉胖涨]到|变|没有|[都全]?[减瘦掉没][掉下没了](?!\s*[\d一二两三四五六七八九十半]))|以[上下内]|就[行好够满可])/
/** 两百斤的人了 tells of the speaker. */
export const OF_A_THING = /^(?:的(?!我|体重|.{0,3}人了)|肉|级)/
/** 120斤算胖吗 and 110斤穿什么码 may be asked of anybody. */
export const ASKED_OF_ANYBODY = /^(?:就?算|[太偏超]?[胖瘦重]|正常|标准|穿)[^，,。！!？?；;了]{0,4}[吗么码不]/
/** Not 只, 打 and 根: 我160只想躺着, 130打算减肥, 130根本没变. */
export const OTHER_UNIT =
  /^\s*(?:多?(?:块|元(?![旦气]))|[份杯串瓶罐碗盒袋张片盘套扎箱条笼碟个卡克积分岁秒米号日月天步%％人桌折度平磅能够]|大卡|千卡|厘米|cm|公分|小时)/i
