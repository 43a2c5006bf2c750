import { AMOUNT as A, DISH as D, MODE } from './formula'
import { DISHES } from './grammar'

// Finds the wishes in a clause that also holds words without a sign: 妈呀一百五了奶茶还是得喝来一杯. What may be a wish or mere
// talk is none here: then the dish is only offered.

/** A wish that says enough to stand among unknown words: 今天太累了来两份手把肉我赶时间. */
const STANDS = new RegExp(
  `^(?=.*[+&@])(?=.*${A}).*${D}|${D}${MODE}?${A}(?:[°,]|${MODE})*$|${D}%*-|${D}~.*${D}|^~+${A}?${D}`,
)
/** 羊肉汤快来一碗: other words may stand between a dish and its amount. */
const AMOUNT_APART = new RegExp(`(${D})((?:(?!${D}|${A}).)*[\\p{L}\\p{N}])([+&]+${A})(?!,*${D}|\\p{L})`, 'u')
/** 一份拉丝饼切成四块 and 羊肉饭两份现在吃 are wishes without a verb. 两瓶啤酒下肚 is none. */
const WITHOUT_VERB = new RegExp(`^(?:${A}${D}|${D}${A})(?:${MODE}|[切撒装]|[吃喝做]\\+?$)`)
/** 来碗奶茶，一份薯条尽快 goes on with the list. */
const GOES_ON = new RegExp(`^,*${A}${D}`)
/** 涨没涨都来一碗 */
const ANOTHER = new RegExp(`[+&]${A}$`)
/** 羊排两份没上, 奶茶一杯太淡 */
const TOLD_OF = /^(?:[没太是怎才就倒价]|还没)/
const COUNTED_DISHES = new RegExp(`(?<=${A})${D}`, 'g')
/** Before a wish these words refuse it, tell of it, or put it off. */
const NOT_WISHED = /[不没别甭非][太大很是够想要用能敢让爱再]*$|能.?$|刚$|问|提醒|记|下[次回]|每|到时|如果|要是|么|谁/
/** They tell, unless 来两份 or its like follows: 上次没吃到来两份手把肉. */
const TELLS = /(?<!听)说|昨|前几?天|上个?[次回周月]|以前|平时|本|经常|总|天天|隔壁|别人/
const COUNTED_WISH = new RegExp(`^(?=.*[+&]).*${A}`)
/** 我妈来了再点羊汤 is for later. 我到了来份羊汤 isn't. */
const PUTS_OFF = /等|[来到完]$/
/** 饮料换成热牛奶 within a set meal swaps something that is no dish of its own. */
export const PART_OF_MEAL = '饮料'
/** Behind a wish these ask about it. */
const ASKS = /不$|^一?[些点部]|么|提醒|记|吗|^呢|多[少久大长重高]|几|啥|哪|够|折|时候|问题|[对是]吧|(.)[不没]\1/
/** Whoever asks how long it takes wants it all the same. */
const ASKS_TIME = /(?<![跑走练骑])多久|分钟|小时|几点/
/** 都要打包 orders no dish. */
export const IS_OF_MODE = new RegExp(`^(?!.*(?:${D}|[+&]${A})).*${MODE}`)

/** The parts of a clause that are wishes. Without unknown words, that is all of it. */
export function wishesIn(clause: string, signs: string, goesOn: boolean) {
  /** Signs and unknown words by turns. */
  const parts = signs.replace(AMOUNT_APART, '$2$3$1').split(/([\p{L}\p{N}]+)/u)
  function mayBeWish(part: string, at: number) {
    const before = parts.slice(0, at).join('')
    const behind = parts.slice(at + 1).join('')
    const isTold = TELLS.test(before) || /[吃喝点]了/.test(clause)
    if (NOT_WISHED.test(before) || (isTold && !COUNTED_WISH.test(part))) return false
    if (part.startsWith('&') && PUTS_OFF.test(before)) return false
    if (!/[-+&~=]/.test(part) && TOLD_OF.test(behind)) return false
    if (part.startsWith('~') && before.endsWith(PART_OF_MEAL)) return false
    return !ASKS.test(behind) || ASKS_TIME.test(clause)
  }
  const isListed = goesOn && GOES_ON.test(signs)
  const stands = (part: string, at: number) =>
    STANDS.test(part) ||
    (!at && (isListed || WITHOUT_VERB.test(signs))) ||
    (at === parts.length - 1 && ANOTHER.test(part))
  // 两份手把肉？ only asks.
  const isEcho = /[?？]/.test(clause) && !/[-+&~=%]/.test(signs)
  const isWhole = parts.length === 1
  const wished = parts.filter((part, at) => stands(part, at) && mayBeWish(part, at))
  // 来两份羊肉饭我赶时间要打包
  const isWished = (part: string, at: number) =>
    wished.includes(part) || (wished.length > 0 && IS_OF_MODE.test(part) && mayBeWish(part, at))
  const wishes = isWhole && !isEcho ? parts : parts.filter(isWished)
  const left = parts.filter((part, at) => !wishes.includes(part) && ((!at && isListed) || mayBeWish(part, at)))
  // Beside a wish, 老公吃羊排 only tells. Two bottles of beer would be missed.
  return { isWhole, wishes, skipped: left.join('').match(wishes.length ? COUNTED_DISHES : DISHES) ?? [] }
}
