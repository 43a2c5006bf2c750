import { type ButlerRoute, routeButler } from '@/companion/butler/routeButler'
import { type BodyRoute, routeBody } from '@/companion/coach/rules/routeBody'
import { phoneTypesOf } from '@/companion/honesty/phoneTypes'
import { hasBodyNumbers, scrubBodyText } from '@/companion/language/bodyNumbers/bodyNumbers'
import { clausesWithMarks, trimMarksEnd } from '@/companion/language/clauses'
import { ordersDishes } from '@/companion/language/orderTalk'

const ERRANDS: ButlerRoute['kind'][] = ['wake', 'wake_off', 'ask_wake', 'delete', 'weather', 'person']

/** 记一下 beside a weight means the weight. */
function isErrand(clause: string): boolean {
  const route = routeButler(clause)
  if (route.kind === 'note') return route.note.at !== null || /提醒|别忘|记[一得个下]*[买交取带拿还寄]/.test(clause)
  return ERRANDS.includes(route.kind) || phoneTypesOf({ text: clause }).length > 0
}

/**
 * What a text that the coach takes asks for besides: in 我七十公斤，明天七点叫我起床 it is the call. An order beside a
 * meal is not among it, since the coach itself offers to place that.
 */
export function errandsBeside(text: string, coachRoute: BodyRoute): string {
  const clauses = clausesWithMarks(text)
  const others = clauses.filter((clause) => !hasBodyNumbers(clause) && !routeBody(clause, null))
  // 我七十公斤明天七点叫我起床 can't be parted.
  const mixed = clauses.filter(
    (clause) => hasBodyNumbers(clause) && isErrand(scrubBodyText(clause).replace(/^.*〕/, '')),
  )
  const isAsked = (clause: string) => isErrand(clause) || (coachRoute.kind !== 'meal' && ordersDishes(clause))
  return trimMarksEnd([...mixed.map(scrubBodyText), ...others.filter(isAsked)].join(''), '，,')
}
