import { routeBody } from '@/companion/coach/rules/routeBody'
import { mattersIn } from '@/companion/language/accounted'
import { CLAUSE_MARKS, trimMarksEnd } from '@/companion/language/clauses'
import { NOTE_WORDS } from '@/companion/language/orderTalk'
import { type ButlerPending, isLocalButler, routeButler } from './routeButler'

// 明早七点叫我，来两份手把肉 asks for two things at once. The phone does the first, and only the server takes orders.

const AMOUNT = '\\s*[\\d一二两三四五六七八九十半]+\\s*[份碗串杯盘壶]'
/** 来两份手把肉, 来份手把肉, 羊肉串再加五串 */
const ORDERS = new RegExp(`(?:[来要点加上]|给我)(?:${AMOUNT}|[份碗串杯盘壶])`)
/** 两份手把肉, 手把肉两份 */
const IS_AMOUNT = new RegExp(`^${AMOUNT}|${AMOUNT}$`)
/** 讲个笑话, 帮我订个包间, 把羊肉串去掉; but 给我定准点 and 帮我看着点 are about the errand itself. */
const ASKS = /^(?:再|也|顺便|另外|然后)*(?:[帮给]我(?![定设记叫看盯])|把|[讲唱][一个首段]|订|打个?车|我?想?[吃喝])/

export const ordersDishes = (clause: string): boolean => ORDERS.test(clause) && !NOTE_WORDS.test(clause)

const isForServer = (clause: string) =>
  IS_AMOUNT.test(trimMarksEnd(clause, CLAUSE_MARKS)) ||
  routeBody(clause, null)?.kind === 'weight' ||
  (ASKS.test(clause) && !NOTE_WORDS.test(clause) && !isLocalButler(routeButler(clause)))

/**
 * Takes out of a text that the butler would answer alone what it can't do, as an order of dishes, or a weight. `rest`
 * is empty when there is none, and all of the text where nobody can part the two: 来两份手把肉明早七点叫我.
 */
export function errandAndRest(text: string, pending: ButlerPending): { errand: string; rest: string } {
  const whole = { errand: text, rest: '' }
  const route = routeButler(text, pending)
  if (!isLocalButler(route)) return whole
  // Behind 记一下牛奶 the words 两份面包 are one more thing to be noted, and so is a weight.
  const keepsThings = route.kind === 'note'
  const isRest = (clause: string) => ordersDishes(clause) || (!keepsThings && isForServer(clause))
  const clauses = mattersIn(text)
  const partOf = (wanted: boolean) =>
    trimMarksEnd(clauses.filter((clause) => isRest(clause) === wanted).join(''), CLAUSE_MARKS)
  const [errand, rest] = [partOf(false), partOf(true)]
  // 帮我记一下，来两份手把肉 is one thing.
  return rest && routeButler(errand).kind !== 'ask_note' ? { errand, rest } : whole
}
