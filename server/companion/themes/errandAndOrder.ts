import { deletionIn } from '@/companion/language/bookTalk'
import { clausesWithMarks, withPausesMarked } from '@/companion/language/clauses'
import { butlerIntent } from '@/companion/language/noteTalk'
import { NOTE_WORDS } from '@/companion/language/orderTalk'
import { isAboutAlarms } from '@/companion/language/times/alarmTalk'
import { EXEC, type Intent } from '../reply'
import { dishesIn } from '../wishes'
import { ALARMS } from './alarms'
import { alsoOrder } from './basket'
import { NOTES } from './notes'

const ORDERS = /^(?:再|顺便|然后|另外|还有|对了|那|请|[帮给].{1,3}?|我)*(?:[来点要加上]|把.+[换改]成)/

/** Beside an order, 别忘了放筷子 is about the order. */
const isErrand = (clause: string) =>
  isAboutAlarms(clause) ||
  (NOTE_WORDS.test(clause) && !!deletionIn(clause)) ||
  (butlerIntent(clause) !== null && !/^(?:记得|别忘|不要忘)/.test(clause))

/** 明早七点叫我，来两份手把肉 wants both. An errand that says nothing without the order is none of its own. */
export const errandAndOrder: Intent = async (asked) => {
  const clauses = clausesWithMarks(withPausesMarked(asked.text))
  const start = clauses.findIndex((clause) => ORDERS.test(clause) && dishesIn(asked.world, clause).length)
  if (start < 0 || !clauses.some(isErrand)) return null
  const length = clauses.slice(start).findIndex(isErrand)
  const order = clauses.splice(start, length < 0 ? clauses.length : length).join('')
  const errand = { ...asked, text: clauses.join('') }
  for (const intent of [...ALARMS, ...NOTES]) {
    const done = await intent(errand)
    if (done) return !!done.actions?.some(({ type }) => type === EXEC) && alsoOrder(asked, done, order)
  }
  return null
}
