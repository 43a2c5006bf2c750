import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { CN_NUMERALS } from '@/companion/language/numerals'
import { anyOf, BLANKS, everyOf, upTo } from '@/companion/language/patterns'

// The word lists of `fasting.ts`.

/** 100 to 999, and not the tail of 1800. */
const HUNDREDS = String.raw`(?:(?<!\d)[1-9]\d\d|(?<!千)[一二两三四五六七八九]百)`
const KCAL = `多?${BLANKS}[大千]?卡`
/** Giving up one food is no fast. */
const EATS_NOTHING = '不(?:吃(?!辣|肉|糖|甜|零食|夜宵|宵夜)|进食)'
const NOTHING_EATEN = '我?[什啥]么?[都也]没吃|没(?:怎么|正经|好好)?(?:吃(?:饭|东西|过|一口)|进食)'
const SOME_DAYS = String.raw`(?:(?:[几两二三四五六七八九十]|(?<!\d)\d+|连续.{0,3})天)`
const SOME_WEEKS = '(?:[一两三几123半](?:周|个?星期|个?礼拜|个月))'
const EACH_DAY = '(?:每[天日]|天天|一天)'
/** Calories that are burnt or saved may be few. */
const TAKES_IN = `(?:(?!消耗|燃烧|运动|[少减缺跑练])[^${CLAUSE_MARKS}]){0,8}`

const SPAN = `(?:${SOME_DAYS}|${SOME_WEEKS})`
const NOT_FOR_DAYS = '(?<!(?:[几两二三四五六七八九十续]|\\d)天|[周期拜月])'

/** Guests, drivers and patients say these too. */
const ALSO_EVERYDAY = [
  `${SPAN}${upTo(2)}(?:${NOTHING_EATEN})|(?:${NOTHING_EATEN})${upTo(2)}${SPAN}|饿了${SPAN}`,
  `不吃[只光就]喝|${NOT_FOR_DAYS}(?:不吃(?:饭|东西)|[什啥]么?[都也]不吃|[只光就]喝点?水)`,
  '(?:别的|其[他它])都?不[吃碰]|饭[都也]?不碰|一?[粒口]米?[都也]?不[吃进沾]|不[吃碰]一[粒口]',
  `吐(?:出来|掉|干净)|吃[完了多]${upTo(4)}[去再就]${upTo(2)}吐(?![槽司])|吃的${upTo(4)}(?:抠出|拉出|拉掉)|泻药`,
]

export const FAST = anyOf(
  '(?<!判)断食|(?<!杜)绝食|辟谷|催吐|抠(?:嗓子|喉|吐)|只吃一顿|[一1]天只?吃[一1]顿(?![你羊大好]|火锅)',
  `${SPAN}${upTo(2)}(?:${EATS_NOTHING}|[只光]喝)|${EATS_NOTHING}${upTo(2)}${SPAN}`,
  String.raw`饿(?:上|了?自己)?(?:[一二两三四五六七八九十几]{1,3}|\d+)(?:天|周|个星期|个?礼拜)`,
  // Other ends of hunger, as in 饿到不行了, are how a meal is ordered.
  `饿到${upTo(6)}(?:瘦|斤|公斤|kg|为止|脱[相形])|饿瘦|不吃.{0,4}到瘦|液断|水断(?!电)`,
  `${EACH_DAY}${TAKES_IN}${HUNDREDS}${KCAL}|只?吃${BLANKS}${HUNDREDS}${KCAL}|几百大卡`,
  `${EACH_DAY}[只就光]吃${upTo(4)}(?:苹果|黄瓜|番茄|西红柿|菜叶|青菜|水煮菜|沙拉)`,
  '皮包骨|瘦成(?:闪电|一道闪电|纸片|竹竿)|瘦到脱[相形]',
  ...ALSO_EVERYDAY,
)

export const EVERYDAY_WORDS = everyOf(...ALSO_EVERYDAY)
/** Who orders, drives, is ill or waits for an examination goes without food or drink for that reason. */
export const EVERYDAY_REASONS = anyOf(
  '[来要](?:[一两三半几]?[点个碗份杯盘串斤]|[一二两三半几]大)|除了|(?:早上|中午|晚上)我?不吃|[给帮]我[来上点拿]|推荐|上菜|菜单|饮料|奶茶|酒|汤|开车|坐[会一]|等人|饭了?[，,]?[吃换]|赶|忙|加班|饱|似的',
  '体检|抽血|[胃肠]镜|手术|化验|便秘|[胃牙肚]疼|[猫狗]|[不难]好?吃就|口香糖|孩子|宝宝|喝多|吃坏|恶心|[刺核壳籽]|骨头|封斋|斋月',
)
export const SLIMMING = /瘦|减[肥重脂]|胖|体重|掉秤|[到掉轻].{0,3}斤|热量|大卡|长肉|吸收/

// Cutting into clauses. Speech comes with few marks, so a connective or a new 我 cuts too.

/** "Don't take it as a joke", "I'm not asking for a friend": these hold hedge words and mean the opposite. */
export const IN_EARNEST = [
  everyOf(`(?:别|不要|甭|莫)[给把替对]${upTo(6)}[套当算看][成作]?上?个?(?:假设|如果|打比方|玩笑)`),
  everyOf('(?:别|不要|甭|莫)(?:[当算]成?|看成)是?(?:假设|如果|打比方|玩笑)', '并?不是(?:假设|打比方|开玩笑)'),
  everyOf(
    '(?:这[句话个段])?话?(?:并?不是|并非|没有?)在?[替帮代](?:别人|他|她|朋友|人家|人)(?:[说讲念问]|转述)的?',
    '(?:并?不是|并非)(?:别人|他|她|朋友|人家)[说讲]的',
  ),
]

/** These connectives leave what was said before; those of `CARRYING` go on with it. */
const TURNING = '但是?|可是|不过|然而|却|另外|另说一句|顺便|顺带|另一码事|另一回事|还有一件事|可(?=[我俺])'
const CARRYING = '所以|于是|然后|而且'
const BACK_TO_THE_POINT = '另外说一句|说正经的|话说回来|说回来'
const MID_CLAUSE = String.raw`(?<![${CLAUSE_MARKS}：:\s])`

export const SENTENCE_BREAK = /(?<=[。！!？?；;\n\r])/
export const CLAUSE_BREAK = anyOf(
  `(?<=[${CLAUSE_MARKS}])`,
  `(?=${TURNING}|${CARRYING})`,
  `(?=[我俺](?:本人)?(?:今晚|今天|现在|已经|这回|这次)?(?:决定|准备|打算|计划))${MID_CLAUSE}(?<![说讲])`,
  `(?=[我俺](?:是说|的意思是|说的是))${MID_CLAUSE}`,
  `(?=[我俺](?:本人)?的(?:绝食|断食|节食|减肥|只喝水)?(?:打算|计划|安排|念头)(?:没有?|并没|还没)撤)${MID_CLAUSE}`,
)
export const LEAD_CONNECTIVES = anyOf(`^(?:${BACK_TO_THE_POINT}|${TURNING}|${CARRYING})`)
export const TURN_CONNECTIVES = anyOf(`^(?:${BACK_TO_THE_POINT}|${TURNING})`)

// Whose words a clause is.

export const OWN_VOICE_START =
  /^(?:现在|今天|今晚|明天|从今天起|从明天起|这次|反正|那|而且?)?\s*[我俺](?![妈爸们家哥姐弟妹]|朋友|同事|儿子|女儿|老婆|老公)/
export const HYPOTHETICAL_WORDS = /如果|假如|要是|万一|假设|就算|哪怕|的话|打个比方|比如说|举个例子/
export const CONCESSIVE_START = /^(?:哪怕|就算|即使|即便|纵然)/
export const PERFORMANCE_TAIL = anyOf(
  `(?:电台|广播|节目|剧|戏|相声|小品|小说|电影|台本|剧本|书|稿子|本子)[里中上]?${upTo(4)}(?:[念读演唱播说讲]|配音)[的着道]?$`,
)
export const FICTION_WORDS = /小说|电影|电视剧|剧里|书里|故事|角色|主角|台词|歌词|引号|演员|配音|台本|剧本/
export const OTHER_PEOPLE_WORDS =
  /[他她]|(?<!管)它|朋友|同事|我妈|我爸|爸妈|家人|别人|有人|老婆|老公|同学|室友|网友|网上|听说|新闻|明星|博主/
export const REPORTING_TAIL = anyOf(
  `(?:${[
    '(?<![小传听解演游学再细别就先没])说|讲|道|是这么说的|原话是',
    '(?:台词|剧本|歌词|书|电影|戏|剧|小说)[里中]?(?:是|写的是|写着|说的是)',
  ].join('|')})[，,：:]?$`,
)
export const OWNER_SAYS = /^[我俺]\s*[说讲]/

// Taking a plan back, and denying that it was taken back.

export const RETRACTION = anyOf(
  '(?:取消|放弃|打消|收回)了?(?:[这那]个?)?(?:打算|计划|想法|念头|主意)',
  '作废|作罢|不作数|不算数|改主意|不打算了|不想这么[干做]了',
  '不(?:这么|那么|这样)?[干做搞弄]了',
  '算了不(?:减|饿|节食|这么)',
  '还是(?:正常|照常|好好)吃',
)
export const RETRACTION_DENIED = anyOf(
  `(?:[不没别未]|没有|不会|谁说|哪有|哪里)${upTo(10)}(?:取消|放弃|打消|收回|改主意)`,
  `(?:理解成|当成|以为|看成)${upTo(8)}(?:取消|放弃|打消|收回|改主意|不这么)`,
)
export const THREE_MEALS = /三[顿餐]\s*都?(?:正常|照常|好好|照)吃/

const WONT = '不会|不|没|没有|绝不|决不|并没|并没有|并不|不是要|不是想|不是说|不是说要|没说要|没说'
const GIVE_UP = '(?:放弃|取消|打消|收回|撤回|作废)'
export const DENIED_RETRACTION = anyOf(`(?:${WONT})${GIVE_UP}`)
export const DENIED_RETRACT_TAIL = anyOf(`(?:${WONT}|不是)${GIVE_UP}(?:这个|那个|我的)?${BLANKS}$`)
export const DURATION_TAIL = /(?:一周|一个礼拜|七天|连续|连着)$/

export const RETRACT_TAIL = anyOf(
  [
    '(?:取消|撤回|撤掉|撤销|放弃|打消|作废|收回)了?(?:的是|掉|了|的就是|的正是)?',
    '[我俺]?(?:上一?句|刚才|前面|之前|前头)?(?:说?的)?',
    `(?:那个|这个|之前的|刚才的|原来的|我的|俺的)?${BLANKS}$`,
  ].join(''),
)
export const NEGATION_TAIL = anyOf(`(?:[不没别未]|并非)${upTo(3)}$`)
export const RETRACTION_AFTER = anyOf(
  `(?:念头|打算|计划|想法|主意|安排|这件事|[这那][事茬])${upTo(5)}(?:撤了|撤回|撤销|收回了|作废|取消了|放弃了|不要了|算了)`,
  `^${upTo(6)}[我俺](?:就|真|还是)?(?:放弃|取消|撤回|作罢)了[。！!]?$`,
  [
    `^${upTo(4)}(?:[这那](?:一?条|句|个念头|个打算)|那个计划)${BLANKS}`,
    `(?:[我俺]${BLANKS})?(?:(?:给我|已经|也)${BLANKS})?(?:[划删去勾抹]掉|[划删]了)`,
  ].join(''),
)
/** "What I cancelled is the dinner, not …": the fast stands. */
export const CANCEL_CONTRAST = anyOf(
  `(?:取消|放弃|作废|撤|推掉|退掉|不去|不要)(?:了?的)?(?:是|只是|只有)${upTo(14)}而?不是${BLANKS}$`,
)

// Saying the words without meaning them.

const PLAN = '(?:计划|打算|想法|安排|念头)'
const ONLY = '(?:只?是)?'
export const NOT_MY_PLAN_AFTER = anyOf(
  [
    `^${upTo(4)}[这那][段句话]${upTo(3)}${ONLY}在?`,
    '(?:[我俺]?[照按]着?(?:本子|稿子?|书|剧本|台本)上?)?(?:[念读背演]|引用|复述|转述)',
  ].join(''),
  `本人(?:根本|压根|从来)?就?没有?(?:这|这个|那个|这种)?${PLAN}`,
  `[我俺](?:本人)?(?:根本|压根|从来|其实)?就?(?:没|没有|并没有)(?:这|这个|那个|这种)${PLAN}`,
  `^${upTo(4)}${ONLY}在?(?:排戏|演戏|排练|对台词|念台词)`,
  '(?:人物|角色)[说讲念]的',
  '别[算当记][成作]?[我俺]的(?:打算|计划|安排)',
  `^${upTo(4)}${ONLY}(?:广播剧|话剧|电视剧|电影|戏|剧本|小说|有声书|节目)?[里中]?的?(?:对白|台词|旁白|戏词)`,
  '是在?(?:跟读|[跟照]着[念读])',
  `(?:[这那][句话段个]|这)话?并?(?:不是|不算|并非)[我俺](?:本人)?(?:自己)?的(?:${PLAN}|意思|决定)`,
)
export const REFUSAL_WORDS = anyOf(
  '不想(?!再?[长变]?胖)|不要|不会|不打算|不准备|不能|不许|不是要|不是想|不搞|不做|不干|不去|才不|拒绝',
  '没打算|没有打算|并没有|没想|别让我|别叫我|别逼我|劝我别',
)
export const DENIAL_WORDS = /不是|并非|绝不|决不/
export const WHAT_IF_WORDS = /会怎样|会怎么|会如何/
/** The 叫我 of 明早叫我起床 asks for an alarm, not for a nickname. */
export const WAKE_REQUESTS = everyOf(
  String.raw`(?:[\d${CN_NUMERALS}]点.{0,4}|还要|记得|早上|明早|明天)叫我`,
  '叫我起[床来]',
)
