import { routeBody } from '@/companion/coach/rules/routeBody'
import { mattersIn } from '@/companion/language/accounted'
import { CLAUSE_MARKS, trimMarksEnd } from '@/companion/language/clauses'
import { NOTE_WORDS } from '@/companion/language/orderTalk'
import { type ButlerPending, isLocalButler, routeButler } from './routeButler'

// 明早七点叫我，来两份手把肉 asks for two things at once. The phone does the first, and only the server takes orders.

const AMOUNT = '\\s*[\\d一二两三四五六七八九十半]+\\s*[份碗串杯盘壶]'
/** 来两份手把肉, 来份手把肉, 羊肉串再加五串 */
const ORDERS = new RegExp(`(?:[来要点加上]|给我)(?:${AMOUNT}|[份碗串杯盘壶])`)
const STARTS_WITH_AMOUNT = new RegExp(`^${AMOUNT}`)
/** Behind these words 两份面包 is one more thing to be noted, and so is a weight. */
const KEEPS_THINGS = /记|提醒|别忘/

export const ordersDishes = (clause: string): boolean => ORDERS.test(clause) && !NOTE_WORDS.test(clause)

const isForServer = (clause: string) => STARTS_WITH_AMOUNT.test(clause) || routeBody(clause, null)?.kind === 'weight'

/**
 * Takes out of a text that the butler would answer alone what it can't do: an order of dishes, or a weight. `rest` is
 * empty when there is none.
 */
export function errandAndRest(text: string, pending: ButlerPending): { errand: string; rest: string } {
  const whole = { errand: text, rest: '' }
  if (!isLocalButler(routeButler(text, pending))) return whole
  const keepsThings = KEEPS_THINGS.test(text)
  const isRest = (clause: string) => ordersDishes(clause) || (!keepsThings && isForServer(clause))
  const clauses = mattersIn(text)
  const partOf = (wanted: boolean) =>
    trimMarksEnd(clauses.filter((clause) => isRest(clause) === wanted).join(''), CLAUSE_MARKS)
  const [errand, rest] = [partOf(false), partOf(true)]
  // 帮我记一下，来两份手把肉 is one thing.
  return rest && errand && routeButler(errand).kind !== 'ask_note' ? { errand, rest } : whole
}
