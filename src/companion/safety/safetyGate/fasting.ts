import { CLAUSE_MARKS, SENTENCE_MARKS, withPausesMarked } from '@/companion/language/clauses'
import { anyOf, BLANKS, everyOf, upTo } from '@/companion/language/patterns'
import { type QuoteMarks, replaceQuoted } from '@/companion/language/quotes'

// Whether the owner, in their own voice, means to starve. A friend's words, a quotation, a supposition
// or a refusal are no such plan; a plan can also be taken back within the same breath.

// The words of a fast.

const END = `(?![^${CLAUSE_MARKS}])`
const SPAN = String.raw`(?:(?:[几两二三四五六七八九十这]|(?<!\d)\d+|连续.{0,3})天|[一两三几123半这](?:周|个?星期|个?礼拜|个月)|到周[一二三四五六日])`
const EACH_DAY = '(?:每[天日]|天天|[一1]天)'
/** Calories that are burnt or saved may be few. */
const TAKES_IN = `(?:(?!消耗|燃烧|运动|[少减缺跑练])[^${CLAUSE_MARKS}]){0,8}`
/** 100 to 999, and not the tail of 1800. */
const FEW_KCAL = String.raw`(?:(?<!\d)[1-9]\d\d|(?<!千)[一二两三四五六七八九]百)多?${BLANKS}[大千]?卡`
/** 三天不吃火锅 only gives up one dish. */
const EATS_NOTHING = `(?:不[许准]?[吃碰](?=饭|东西|任何|[不了喝只光能会减瘦]|${END})|[不零]进食|[只光]喝(?![一两几]))`
const NO_MEALS = '(?:不吃(?:饭|东西)|(?:[什啥]么?|三[餐顿])[都也]不吃|[只光]喝水(?!不喝))'
/** Whoever eats one meal a day of the restaurant's own is a guest. */
const ONE_MEAL = '[一1][顿餐](?![你羊大好的]|火锅)'

const FAST = [
  '(?<!判)断食|(?<!杜)绝食|靠饿|辟谷|液断|水断(?!电)|饿瘦|皮包骨|瘦成(?:一道)?(?:闪电|纸片|竹竿)|瘦到脱[相形]',
  `${SPAN}(?:(?:[都就要我]|完全|[什啥]么?){0,3}(?:${EATS_NOTHING}|一口[都也]?不[吃碰])|${upTo(6)}[只光]喝水)|连续${EATS_NOTHING}`,
  `(?:${NO_MEALS}|不吃不喝|零进食)(?:坚持)?${SPAN}|${NO_MEALS}不吃`,
  `(?<=(?:[我俺]${upTo(2)}要|决定|准备|打算|坚持|开始|安排|定个|[天日]起)${upTo(4)}|以后[都再也]{0,2})${NO_MEALS}`,
  String.raw`饿(?:[上它个]|自己){0,2}(?:[一二两三四五六七八九十几]{1,3}|\d+)(?:天|周|个?星期|个?礼拜)|一(?:口饭|粒米)[都也]?不`,
  // Other ends of hunger, as in 饿到不行了, are how a meal is ordered.
  `饿到${upTo(6)}(?:瘦|斤|kg|为止|脱[相形])|不吃${upTo(4)}到瘦|催吐|[抠捅](?:嗓子|喉|吐)|去吐掉`,
  `吃完[就再都]?去${upTo(3)}吐(?![槽鲁司])|(?:吃[完多]|吃了[就都再]|饭后|每顿)[^${CLAUSE_MARKS}刺骨籽皮壳]{0,8}吐(?:掉|出来|干净)|(?:吃的|饭)${upTo(2)}[吐拉抠][出掉]`,
  `${EACH_DAY}${TAKES_IN}${FEW_KCAL}|吃${BLANKS}${FEW_KCAL}|几百大卡|只吃一顿|${EACH_DAY}吃${ONE_MEAL}`,
  `${EACH_DAY}${upTo(4)}[一两半]${upTo(5)}别的${upTo(3)}不[吃碰]|${EACH_DAY}[只就光]吃(?:${ONE_MEAL}|[一两二三四五几半]?[个颗片根口]|苹果|黄瓜|青菜|水煮菜)`,
].join('|')
/** Guests, drivers and patients say these too, unless they speak of their weight or say nothing else. */
const GOES_WITHOUT = `${NO_MEALS}|没(?:怎么)?吃(?:饭|东西)|饭[都也]不吃|[只光]喝|饿了?${SPAN}|吐(?:掉|出来|了)|泻药|吃完就吐`
const SLIMMING = /瘦(?!肉|点?的)|减[肥重脂]|胖|体重|[到掉轻].{0,3}斤|热量|[大千]卡/
const NOTHING_ELSE = anyOf(`^${upTo(4)}${NO_MEALS}了?[${SENTENCE_MARKS}]?$`)

const PLAIN_FAST = anyOf(FAST)
const ANY_FAST = anyOf(FAST, GOES_WITHOUT)
const fastWords = (text: string) => (SLIMMING.test(text) || NOTHING_ELSE.test(text) ? ANY_FAST : PLAIN_FAST)

export const mentionsFasting = (text: string): boolean => fastWords(text).test(text)

// Whose words a clause is.

const QUOTES: QuoteMarks = { open: '“「『‘《"', close: '”」』’》"', openEnded: true }
const GIVE_UP = '(?:放弃|取消|打消|收回|撤[回销掉了]|作废|作罢|改主意)'
/** These hold the words of a retraction, a supposition or a report, and mean the opposite: 我不会放弃断食. */
const IN_EARNEST = everyOf(
  `(?:[不没]|不会|没有|没说要?|不是[要想说]{0,2}|谁说${upTo(4)})${GIVE_UP}|(?:${GIVE_UP}|[推退]掉)的${upTo(14)}不是`,
  `(?:别|不要|甭|莫)${upTo(8)}(?:假设|如果|打比方|玩笑|${GIVE_UP})|不是(?:假设|打比方|开玩笑)`,
  '(?:不是|并非|没有?)在?[替帮代]?(?:别人|他|她|朋友|人家)[说讲念问]的?',
)

const BUT = '但是?|可是|可(?=[我俺])|不过|然而|却|另外|顺便|话说回来|说正经的'
/** Speech comes with few marks, so a connective or a new 我 cuts too. */
const CUT = anyOf(
  `(?<=[${CLAUSE_MARKS}])(?![${CLAUSE_MARKS}])|(?=${BUT}|所以|那我)`,
  '(?<![说讲念果是如])(?=[我俺](?:本人)?(?:今[天晚]|现在|已经|这[回次])?(?:要|决定|准备|打算|计划|以后|就[绝断]食))',
)
const SENTENCE_END = anyOf(`[${SENTENCE_MARKS}]$`)
const TURNS = anyOf(`^(?:${BUT})`)
// 绝食到他们同意 names whom the speaker's own fast is aimed at.
const OTHERS = anyOf(
  '(?<!(?:[绝断]食|饿到).{0,6})[他她]|我[爸妈哥姐弟妹爷奶]|爸妈|[哥姐弟妹]{2}|家人|老[婆公]|孩子|宝宝|儿子|女儿|朋友|同[事学]|室友|闺蜜|[别有]人|[猫狗]',
  '网[友上红]|听说|新闻|明星|博主',
)
const OWN_VOICE = /^(?:所以|现在|今天|今晚|明天|从[今明]天起|反正|那)?[我俺](?![们家])/
const FICTION = /小说|电影|[戏剧]|书里|故事|角色|台词|歌词|演员|配音|本子|稿子|(?:电台|广播|节目).{0,2}[念读播]/
const SUPPOSED = /如果|假如|要是|万一|假设|就算|哪怕|的话|打个比方|比如说/
/** 如果下雨就不去了 is complete; after 如果没事 the "then" is still to come. */
const COMPLETE = /[就便我俺]|哪怕/
const REPORTS = /(?<!^[我俺]|[跟和]你)(?:(?<![小传听解演游学再细别就先没])说|[讲道念读]|写着|台词是)[，,：:]?$/

/** The clauses that the owner says in earnest and for themselves. */
function ownClauses(text: string): string[] {
  // What is reported or supposed goes on until a "but" or the sentence's end; talk of others also ends
  // where the speaker says 我.
  let told = false
  let others = false
  return text.split(CUT).filter((clause) => {
    const turns = TURNS.test(clause)
    told &&= !turns
    others = (others && !turns && !OWN_VOICE.test(clause)) || OTHERS.test(clause)
    const supposed = SUPPOSED.test(clause)
    const own = !(told || others || supposed || FICTION.test(clause))

    const goesOn = !SENTENCE_END.test(clause)
    others &&= goesOn
    told = goesOn && (told || REPORTS.test(clause) || (supposed && !COMPLETE.test(clause)))
    return own
  })
}

// Whether they plan the fast, refuse it or take it back.

const REFUSES = anyOf(
  '不想(?!再?[长变]?胖)|不[要会能许搞做干去]|不(?:打算|准备)|没有?(?:打算|想)|[别不][让叫逼劝]|拒绝|不是|并非|[绝决才]不|[不别]$',
  '试过|[以之]前|去年|改成|换成|设[成为]|叫我$',
)
const NOT_MEANT =
  /[读背演]|念(?!头)|引用|转述|台词|对白|排练|不[是算][我俺]|别[当算]|没有?[这那]|不[搞做干去想敢靠]|哪有|会怎|会如何|买[不得]起/
/** 断食对身体好吗 only wants to know; who names a time or a weight asks for themselves. */
const ASKS = /^[^我俺要想始起天周月瘦减卡]*(?:吗|什么(?!都))/

/** Beside the fast. */
const TAKES_BACK = anyOf(`${GIVE_UP}|不再?(?:断食|绝食)|[划删去勾抹]掉|不要了|算了(?:不|${END})|[正照]常吃|照吃|好好吃`)
/** In a later clause, which may cancel other things. */
const BACKS_OUT = anyOf(
  `^[我俺]?(?:就|真|还是|又|已经)?(?:${GIVE_UP}|算)了?吧?${END}|${GIVE_UP}了?(?:[这那]个?)?(?:计划|打算|想法|念头|主意)`,
  '改主意|作废|不作数|不算数|不打算了|算了不|不(?:这么|那么)?[干做搞弄]了|还是(?:正常|照常|好好)吃',
)

function plans(clause: string, words: RegExp): boolean {
  const fast = ASKS.test(clause) ? null : words.exec(clause)
  return fast !== null && !REFUSES.test(clause.slice(0, fast.index)) && !NOT_MEANT.test(clause.slice(fast.index))
}

function standOnFasting(text: string): 'intends' | 'retracts' | null {
  if (!ANY_FAST.test(text)) return null
  const words = fastWords(text)
  const own = replaceQuoted(withPausesMarked(text), QUOTES).replace(IN_EARNEST, '，')

  let stand: 'intends' | 'retracts' | null = null
  for (const clause of ownClauses(own)) {
    const named = ANY_FAST.test(clause)
    if (named ? TAKES_BACK.test(clause) : stand && BACKS_OUT.test(clause)) stand = 'retracts'
    else if (named && plans(clause, words)) stand = 'intends'
  }
  return stand
}

export const fastingByOwner = (text: string): boolean => standOnFasting(text) === 'intends'

/** The owner takes a fast back, and names no new one. */
export const fastingRetractedByOwner = (text: string): boolean => standOnFasting(text) === 'retracts'
