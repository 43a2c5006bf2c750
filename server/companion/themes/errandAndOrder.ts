import { clausesWithMarks, withPausesMarked } from '@/companion/language/clauses'
import { partsOf } from '@/companion/language/errands/errands'
import { EXEC, type Intent } from '../reply'
import { dishesIn } from '../wishes'
import { alsoOrder } from './basket'
import { ERRANDS } from './errands'

const ORDERS = /^(?:再|顺便|然后|另外|还有|对了|那|请|[帮给].{1,3}?|我)*(?:[来点要加上]|把.+[换改]成)/

const isErrand = (clause: string) => partsOf(clause).some(({ errand }) => errand)

/** 明早七点叫我，来两份手把肉 wants both. An errand that says nothing without the order is none of its own. */
export const errandAndOrder: Intent = async (asked) => {
  const clauses = clausesWithMarks(withPausesMarked(asked.text))
  const start = clauses.findIndex((clause) => ORDERS.test(clause) && dishesIn(asked.world, clause).length)
  if (start < 0 || !clauses.some(isErrand)) return null
  const length = clauses.slice(start).findIndex(isErrand)
  const order = clauses.splice(start, length < 0 ? clauses.length : length).join('')
  const errand = { ...asked, text: clauses.join('') }
  for (const intent of ERRANDS) {
    const done = await intent(errand)
    if (done) return !!done.actions?.some(({ type }) => type === EXEC) && alsoOrder(asked, done, order)
  }
  return null
}
