import { hasBodyNumbers } from './bodyNumbers/bodyNumbers'
import { CLAUSE_MARKS, clausesOf, clausesWithMarks, trimMarksEnd } from './clauses'
import { type Part, partsOf, withheldIn } from './errands/errands'
import { isOrderTalk, ordersDishes } from './orderTalk'
import { anyOf } from './patterns'

// In 安静点，明早七点叫我 the wish for quiet takes only its own words. This finds what else was asked for.

/** Stands for the own words, so that the errands beside them are read in their sentence: 安静点，别叫我 ends no call. */
const OWN = '※'
/** What may stand before the own words or follow them, and says nothing: 豆卷你先安静一会儿, 别烦我了. */
const BEFORE = '(?:小?骆驼|豆卷|[你您先就可请快那也把的]|现在|完了|麻烦|能不能){0,6}'
const BEHIND = '(?:[了啦吧啊呀呢嘛哦咯儿着]|一?会儿?|一下){0,6}'
/** 明早七点叫我，算了，别吵我 */
const TAKES_BACK = '算了|不对|不用了'
/** 我今天七点起床 is told, and 两点提醒我开会 asked for, though its time is open. */
const CALLS = /[叫喊催醒]|闹钟/
const ATE = /[吃喝]完?[了的过]/
const ORDERS = /^(?:[再先就那我想]|顺便|然后|请|麻烦你?|[帮给]我)*(?:[来点加要买整]|打包|下单|结账|付款)(?!.?[了过的])/

/** 来俩馅饼, 要两个大的. No dish has to be known by name, but 要两个小时 orders none. */
const COUNTS =
  /[来点加要买整](?:[俩仨瓶罐听]|[\d两三四五六七八九十]+[个张块串只瓶听罐袋盒])(?!人|月|小时|钟头|星期|礼拜|电话)/

/** 羊排两份 and 孩子醒了 两碗汤, and not 吃了两份 */
const HOW_MANY =
  /(?:^|(?<![吃喝]了?)\s)[^吃喝了过是有天]{0,8}(?:[\d一两二三四五六七八九十半]+[份碗瓶杯串罐壶屉盘锅盒袋包]|[一两二三四五半]斤)/

/** Besides errands and orders that are understood: others, questions, and what 豆卷 is to do. */
const ASKS = anyOf(
  '(?<!^(?:可以|[好行成]))[吗么]$|多[少久长远大高]|几[点度号块个份]|怎么(?:样|还|这么|才)|还没[到好来做]|什么时候|[有是吃喝叫](?:什么|啥)|有没有|哪[里儿个些]|[在到]哪|(?<!别.{0,4})推荐(?!的)|(?<![还都])没有?$|几来着|走起|自然醒|懒觉|管我叫|说得?[快慢]',
  '(?<!不)[想要][吃喝]|饿|外[卖送]送(?:过来|到|上门)(?!了)|记(?:上|一[下笔])|预[订定约]|[送端拿弄整留订定换][一两]?[份碗壶个点些]|([^能行好可成中])不\\1',
  '^(?!.*(?:别|不[用要必动])).*(?:闹钟|提醒|[点分半刻]钟?[十\\d一二三四五]*(?:[你再要]|照常|准时)*(?:[叫喊震]我|再叫|响))',
  '^(?:[再先那就]|请|麻烦你?|顺便|以后)*(?:[帮给替]我|你?[叫喊]我|[把将]|打开|取消|(?!放[学假]|教练)[放讲念唱查搜写跳教删关]|看看|导航|打电话)',
)

const isOrder = (clause: string) =>
  ordersDishes(clause) || HOW_MANY.test(clause) || (ORDERS.test(clause) && (COUNTS.test(clause) || isOrderTalk(clause)))
/** Nothing is taken away beside other words. */
const takesAway = (part: Part) => withheldIn([{ text: OWN, errand: null, isSure: false }, part]).length > 0

/** `asks`: what counts as asked for besides errands and orders. */
const asksFor = (clause: string, asks: RegExp | null) =>
  isOrder(clause.trim()) || (clause.length > 1 && !!asks?.test(clause.trim()))
/** 这个药饭前吃还是饭后吃？, and not 好吗？ */
const QUESTION = new RegExp(`[^${CLAUSE_MARKS}]{5,}[?？]`)
const isAsked = ({ text, errand, isSure }: Part, asks: RegExp | null) =>
  errand
    ? isSure || CALLS.test(text)
    : (asks && QUESTION.test(text)) || clausesOf(text).some((clause) => asksFor(clause, asks))

/** What a text asks for or asks about, without all that it only tells. */
export const askedIn = (text: string): string[] =>
  partsOf(text)
    .filter((part) => isAsked(part, ASKS))
    .flatMap((part) => (part.errand ? part.text : clausesOf(part.text).filter((clause) => asksFor(clause, ASKS))))

const COVERED = new RegExp(`(?:${TAKES_BACK})?${OWN}`, 'g')

/** Speech has few marks. What stands beside the own words and asks for nothing goes with them: 你能不能安静点. */
function parted(clause: string, asks: RegExp | null): string {
  const covered = clause.match(COVERED)
  if (!covered) return clause
  const apart = clause.replace(COVERED, '，$&，')
  return partsOf(apart).some((part) => isAsked(part, asks)) ? apart : `${covered.join('')}，`
}

export interface Besides {
  /** To be answered by whoever can; empty when nothing else was asked for. */
  asked: string
  /** An alarm or an entry that was to be taken away. Beside other words the phone does not do that. */
  undone: string[]
}

/** The own words, with what was taken back before them and says nothing around them. */
const covering = (own: RegExp) => new RegExp(`(?:(${TAKES_BACK})[，,。\\s]*)?${BEFORE}(?:${own.source})${BEHIND}`, 'g')

/**
 * null: the own words stand inside an errand, as in 提醒我下午让孩子安静点. `asks` is null where other words only tell on:
 * 写个故事，讲一只不肯响的闹钟.
 */
export function besides(text: string, own: RegExp, asks: RegExp | null = ASKS): Besides | null {
  const words = covering(own)
  const holdsOwn = (part: Part) => part.isSure && own.test(part.text) && part.text.replace(words, '') !== ''
  if (partsOf(text).some(holdsOwn)) return null
  const covered = trimMarksEnd(text, '，,。！!').replace(words, `$1${OWN}`)
  const parts = partsOf(
    clausesWithMarks(covered)
      .map((clause) => parted(clause, asks))
      .join(''),
  )
  const undone = parts.filter(takesAway)
  const left = parts.filter((part) => !undone.includes(part))
  // Other words may take an errand back, which only the server can tell.
  const mayChange = withheldIn(left).length > 0
  const asked = left.some((part) => isAsked(part, asks)) ? left.filter((part) => mayChange || isAsked(part, asks)) : []
  return {
    asked: asked
      .flatMap((part) => clausesOf(part.text.replaceAll(OWN, '')))
      .map((clause) => clause.trim().replace(/^(?:不过|但是?|可是)/, ''))
      // 嘘，安静点
      .filter((clause) => clause.length > 1)
      .join('，'),
    undone: undone.map((part) => part.text),
  }
}

/** What is told to be done, in any words: 六点该叫还得叫, 饭送到门口就行. A reason that passes for it costs one line. */
const TOLD_TO =
  /^(?!.*呢$).*(?:(?:别|不要|甭)(?![说叫吱提生介怪见])|不能[停放少]|(?<!我)[还就也可都了点]得.|记(?:[着住]|得(?!我))|[送放搁][到在门]|就[行好成中]|照[样常旧叫喊响]|语气|调调|[以往今]后.{4}|告诉我|[叫喊催]我|^叫.{1,4}$|来[一两三俩仨][个份碗])/

/** These need what other words tell: 我眯半个钟头，别吵，到点喊我, and 记着，药在抽屉里. */
const NEEDS_OTHERS = /到点|到时候?|那会儿|记[着住]/

/** As `besides`, and with all that is to be written down (我回来了，刚称了129斤) or else passes for a reason. */
export function besidesWish(text: string, own: RegExp): Besides | null {
  const beside = besides(text, own)
  if (!beside) return null
  const clauses = clausesOf(text.replace(covering(own), '，')).map((clause) => clause.trim())
  if (beside.asked && beside.undone.length === 0 && NEEDS_OTHERS.test(text)) {
    return { ...beside, asked: clauses.filter(Boolean).join('，') }
  }
  const asked = clausesOf(beside.asked)
  const isHeard = (clause: string) =>
    [...asked, ...beside.undone].some((one) => one.includes(clause) || clause.includes(one))
  const others = clauses
    .filter((clause) => hasBodyNumbers(clause) || ATE.test(clause) || TOLD_TO.test(clause) || asksFor(clause, ASKS))
    .filter((clause) => !isHeard(clause))
  const inOrder = [...others, ...asked].sort((one, other) => text.indexOf(one) - text.indexOf(other))
  return { ...beside, asked: inOrder.join('，') }
}

export const isAlone = ({ asked, undone }: Besides): boolean => !asked && undone.length === 0

/** Beside an errand or an order, the whole text is for the server. */
export function standsAlone(text: string, own: RegExp, asks?: RegExp | null): boolean {
  const beside = besides(text, own, asks)
  return !!beside && isAlone(beside)
}
