import { scrubBodyText, withoutPlaceholders } from '@/companion/language/bodyNumbers/bodyNumbers'
import { clausesWithMarks, trimMarksEnd, withPausesMarked } from '@/companion/language/clauses'
import { hasErrand } from '@/companion/language/errands/errands'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { SMALL_WORDS } from '@/companion/language/spokenWeight/weightWords'
import { WHOLE_NAME } from '@/companion/language/whose'
import { type BodyRoute, routeBody } from './routeBody'

/** What people say around a weight, and want no answer to: 早上称了一下, 记一下, 终于瘦了，好开心. */
const leftOfTalk = withoutSmallWords(
  [
    // 宝宝十四斤了
    WHOLE_NAME,
    '教练|汇?报告?(?=[：:])|今日|哈喽|早(?![上点餐饭])|加油|天[哪啊]|妈呀|[哈嘿呵呜哎唉耶哇]+|打卡|第.{1,3}天|[减练瘦坚持]+了[^，,。]{1,4}[天周月年]|记(?:下来?|录|上)?',
    '称(?:[了完好过的]+|体重)?|[上过量]了?秤|[量测称]了一?下?|上完?厕所|体重秤?|体脂率?|身高|[腰臀胸]围|重量|报?个?数字?|报[一个]*(?=体重|$)',
    '[比跟]?(?:昨天|前天|上次|上周|之前)|第一次|没[变动]|一样|我(?!们)|俺',
    '(?:[真太很挺]|超级?|有点|特别|非常)?(?:开心|高兴|激动|满意|难过|伤心|郁闷|崩溃|扎心|惊喜|意外|无语|不错|棒|烦|惨|厉害)(?:死|极)?',
    '没?[胖瘦轻重涨掉减长]死?[了到]?(?:一?点|好?多|不少)?',
    `\\d+(?:\\.\\d+)?(?:公?斤|kg|%)?|${SMALL_WORDS}`,
  ].join('|'),
)

/** 记一下校服买一六五的 keeps its sizes, and is masked for itself before it is sent. */
const REQUEST = /记[一着住]|提醒|叫我/
const MEALS: BodyRoute['kind'][] = ['meal', 'meal_fix', 'meal_unknown']

/**
 * What a text asks for or tells besides that for which the coach takes it: in 我七十公斤明天七点叫我起床 it is the call.
 * Empty when there is nothing more. An order beside a meal is not among it, since the coach itself offers to place that.
 */
export function besideRecord(text: string, kind: BodyRoute['kind']): string {
  const isMeal = MEALS.includes(kind)

  function isTaken(clause: string): boolean {
    const route = routeBody(clause)?.kind
    if (!isMeal) return route === kind && kind !== 'weight'
    return (route && MEALS.includes(route)) || (kind === 'meal' && /[点来要买]/.test(clause) && !hasErrand(clause))
  }

  /** Speech has few marks, so a number may stand in the middle of a clause. */
  function leftOf(clause: string): string[] {
    const parts = withoutPlaceholders(clause).split('…')
    return isTaken(clause) ? parts.slice(1).filter(hasErrand) : parts.filter(leftOfTalk)
  }
  const told = withPausesMarked(text)
  const clauses = clausesWithMarks(told)
  return clausesWithMarks(scrubBodyText(told))
    .flatMap((clause, at) => {
      const said = clauses[at] ?? ''
      const left = leftOf(clause)
      return left.length > 0 && !isMeal && !clause.includes('〔体重〕') && REQUEST.test(said) ? said : left
    })
    .map((part) => trimMarksEnd(part, '，,'))
    .join('，')
}
