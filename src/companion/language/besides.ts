import { askedInPart, asks } from './asking'
import { hasBodyNumbers } from './bodyNumbers/bodyNumbers'
import { clausesOf, clausesWithMarks, trimMarksEnd } from './clauses'
import { type Part, partsOf, withheldIn } from './errands/errands'
import { asksToRing } from './wakePlan/wakePlan'

// In 安静点，明早七点叫我 the wish for quiet takes only its own words. This finds what else was asked for.

/** Stands for the own words, so that the errands beside them are read in their sentence: 安静点，别叫我 ends no call. */
const OWN = '※'
/** What may stand before the own words or follow them, and says nothing: 豆卷你先安静一会儿, 别烦我了. */
const BEFORE = '(?:小?骆驼|豆卷|[谁你您先就可请快那也把的]|现在|完了|麻烦|能不能){0,6}'
const BEHIND = '(?:[了啦吧啊呀呢嘛哦咯儿着]|一?会儿?|一下){0,6}'
/** 明早七点叫我，算了，别吵我 */
const TAKES_BACK = '算了|不对|不用了'
const ATE = /[吃喝]完?[了的过]/

/** Nothing is taken away beside other words. */
const takesAway = (part: Part) => withheldIn([{ text: OWN, errand: null, isSure: false }, part]).length > 0

const COVERED = new RegExp(`(?:${TAKES_BACK})?${OWN}`, 'g')

/** Speech has few marks. What stands beside the own words and asks for nothing goes with them: 你能不能安静点. */
function parted(clause: string, isAsked: typeof asks): string {
  const covered = clause.match(COVERED)
  if (!covered) return clause
  const apart = clause.replace(COVERED, '，$&，')
  return partsOf(apart).some((part) => askedInPart(part, isAsked).length > 0) ? apart : `${covered.join('')}，`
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
 * null: the own words stand inside an errand, as in 提醒我下午让孩子安静点. `isAsked` knows fewer clauses where other words
 * tell on: 写个故事，讲一只不肯响的闹钟.
 */
export function besides(text: string, own: RegExp, isAsked = asks): Besides | null {
  const words = covering(own)
  const holdsOwn = (part: Part) => part.isSure && own.test(part.text) && part.text.replace(words, '') !== ''
  if (partsOf(text).some(holdsOwn)) return null
  const covered = trimMarksEnd(text, '，,。！!').replace(words, `$1${OWN}`)
  const parts = partsOf(
    clausesWithMarks(covered)
      .map((clause) => parted(clause, isAsked))
      .join(''),
  )
  const undone = parts.filter(takesAway)
  const left = parts.filter((part) => !undone.includes(part))
  // Other words may take an errand back, which only the server can tell.
  const mayChange = withheldIn(left).length > 0
  const asking = left.filter((part) => askedInPart(part, isAsked).length > 0)
  const asked = mayChange && asking.length > 0 ? left : asking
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

/** This needs what other words tell: 我眯半个钟头，别吵，到点喊我. */
const NEEDS_OTHERS = /到点|到时候?/

/** Only the talk before tells of what: 改成六点半吧，别吵我了. */
const NEW_HOUR =
  /^(?!.*了$).*(?:(?:改[成到]?|还是|算了)[\d一二两三四五六七八九十]+点|[\d一二两三四五六七八九十]点.{0,3}吧$)/

/** As `besides`, and with what is to be written down: 我回来了，刚称了129斤. */
export function besidesWish(text: string, own: RegExp): Besides | null {
  const beside = besides(text, own)
  if (!beside) return null
  const { asked, undone } = beside
  const needsAll = asked !== '' && NEEDS_OTHERS.test(text)
  // 我眯一会儿半小时后叫我 holds what was asked for.
  const isAsked = (clause: string) =>
    asked.includes(clause) || clausesOf(asked).some((one) => clause.includes(one)) || asks(clause) || asksToRing(clause)
  const isWanted = (clause: string) =>
    needsAll || isAsked(clause) || hasBodyNumbers(clause) || ATE.test(clause) || NEW_HOUR.test(clause)
  const others = undone.reduce((rest, one) => rest.replace(one, '，'), text.replace(covering(own), '，$1，'))
  const clauses = clausesOf(others).map((clause) => clause.trim())
  const left = clauses.filter((clause) => clause && isWanted(clause))
  return { asked: left.join('，'), undone }
}

export const isAlone = ({ asked, undone }: Besides): boolean => !asked && undone.length === 0

/** Beside an errand or an order, the whole text is for the server. */
export function standsAlone(text: string, own: RegExp, isAsked = asks): boolean {
  const beside = besides(text, own, isAsked)
  return !!beside && isAlone(beside)
}
