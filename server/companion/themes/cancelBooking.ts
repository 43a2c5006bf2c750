import { clausesWithMarks } from '@/companion/language/clauses'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { namedTime } from '@/companion/language/times/namedTime'
import { type Answer, type Asked, action, type Intent, joined, say } from '../reply'
import { dishesIn } from '../wishes'
import { type Booking, bookingsOf, comingFor, tellOf } from './preOrders'

// Cancels meals that were booked ahead: those of the day and with the dishes that are named. Where several are left, it
// asks which one.

const CANCEL = '取消|退掉?|删掉?|不(?:要|用|来|去|吃)了'
const ENDS = new RegExp(CANCEL)
/** 预约明晚的羊排，不要葱 cancels nothing. */
const CANCELS = new RegExp(`(?:取消|退掉?|不要).{0,16}(?:预[约订定]|约的)|(?:预[约订定]|约的).{0,12}(?:${CANCEL})`)
const REFUSES = /(?:[别没]|不[要用想能])(?:[给帮]我|先|再)*取消/
const ALL = /都|全|所有|统统/
const NTH = /第([一二三四])[个份]/
/** 预约能取消吗 cancels nothing yet. */
const ASKS_HOW = /怎么|预约(?:还?能|可以)/
const besideNames = withoutSmallWords(`${CANCEL}|都|全部?|所有|统统|预?[约订]|刚才?|第.个|[份顿餐]`)

/** What a clause names of a booking. */
function namedIn({ world, phone }: Asked, clause: string) {
  // 早餐 tells the part of the day, too.
  const text = clause.replace(/([早晚])[点餐饭]/g, '$1上').replace(/(?<!中)午[餐饭]/g, '中午')
  const { rest, mayBe } = namedTime(text, phone.now)
  const dishes = dishesIn(world, text).map(({ dish }) => dish)
  const words = dishes.flatMap(({ name, aliases }) => [name, ...aliases])
  return {
    hasTime: rest !== text,
    hasDish: dishes.length > 0,
    hasNothingElse: !besideNames(words.reduce((left, word) => left.replace(word, ''), rest)),
    fits: ({ at, dishes: booked }: Booking) => mayBe(at) && dishes.every(({ name }) => booked.includes(name)),
  }
}

const askWhich = (bookings: Booking[]) =>
  say('pre-order', ['取消哪一份？', ...bookings.map(tellOf)], {
    asks: { about: 'booking', ids: bookings.map(({ schedule }) => schedule.id) },
  })

function cancel(asked: Asked, clause: string, bookings = comingFor(asked)): Answer {
  if (!bookings.length) return say('pre-order', ['你现在没有预约。'])
  const named = bookings.filter(namedIn(asked, clause).fits)
  if (!named.length) return say('pre-order', ['没有这样的预约，我先不动。', ...bookings.map(tellOf)])
  // 明天来不了了，取消预约 names the day beside it. In 取消预约，明早七点叫我 the time is no booking's.
  const closer = named.filter(namedIn(asked, asked.text).fits)
  const left = closer.length ? closer : named
  const which = clause.includes('刚') ? left.length - 1 : '一二三四'.indexOf(NTH.exec(clause)?.[1] ?? '零')
  const meant = left[which] ? [left[which]] : left
  if (meant.length > 1 && !ALL.test(clause)) return askWhich(meant)
  for (const booking of meant) bookingsOf(asked.cart).delete(booking)
  return say('pre-order', [meant[1] ? '好，这几份都不要了。' : '好，这份不要了。', ...meant.map(tellOf)], {
    actions: meant.map(({ schedule, title, dishes }) =>
      action(asked, 'notice', { event: 'schedule.cancelled', schedule, title, message: dishes }),
    ),
  })
}

/** 明天的, 第二个 or 都取消, to the question which one */
function answerWhich(asked: Asked): Answer | null {
  const { text, question } = asked
  if (question?.about !== 'booking') return null
  const { hasTime, hasDish, hasNothingElse } = namedIn(asked, text)
  if (!hasNothingElse || !(hasTime || hasDish || NTH.test(text) || ALL.test(text) || /取消/.test(text))) return null
  return cancel(
    asked,
    text,
    comingFor(asked).filter(({ schedule }) => question.ids.includes(schedule.id)),
  )
}

/** `answerElse` hears what is said beside it: 取消预约，来份沙拉. */
export const cancelBooking =
  (answerElse: Intent): Intent =>
  async (asked) => {
    const answered = answerWhich(asked)
    if (answered) return answered
    const bookings = comingFor(asked)
    /** 明天的羊排不要了 is of a booking, too, where there is one. */
    function isOfBooking(clause: string): boolean {
      const { hasTime, hasNothingElse, fits } = namedIn(asked, clause)
      return hasTime && hasNothingElse && bookings.some(fits)
    }
    const clauses = clausesWithMarks(asked.text)
    const found = clauses.find((clause) => CANCELS.test(clause) || (ENDS.test(clause) && isOfBooking(clause)))
    if (!found) return null
    if (REFUSES.test(found)) return say('pre-order', ['好，我不动它。'])
    if (ASKS_HOW.test(found) && bookings.length) return askWhich(bookings)
    const others = clauses.filter((clause) => clause !== found).join('')
    const other = (others && (await answerElse({ ...asked, text: others }))) || null
    return joined(cancel(asked, found), other?.actions?.length ? other : null)
  }
