import type { ActionEnvelope } from '@/api/companion'
import { petText } from '@/companion/mascot/activity'
import { fieldsOf, textOf } from '@/lib/shape'
import { orderWatch } from '@/services/ordering/orderWatch'
import { cancelScheduled, remindScheduled } from '@/services/reminders/preOrders'
import { actionIdOf, cardsIn } from '../common/envelopes'

// Cards are drawn again whenever the chat comes back or scrolls by. An old one must not book a reminder
// that has been cancelled since, nor set a ready order back.
const doneIds = new Set<string>()
const doneWithoutId = new WeakSet<ActionEnvelope>()

function isNew(action: ActionEnvelope): boolean {
  const id = actionIdOf(action)
  if (id ? doneIds.has(id) : doneWithoutId.has(action)) return false
  if (id) doneIds.add(id)
  else doneWithoutId.add(action)
  return true
}

const withId = (value: unknown) => (textOf(fieldsOf(value).id) ? fieldsOf(value) : null)

/** What a notice has the phone do, once in a run of the app. Never rejects. */
export async function actOnNotice(action: ActionEnvelope): Promise<void> {
  if (!isNew(action)) return
  const { event, schedule, next, order } = fieldsOf(action.payload)
  if (event === 'schedule.created') await remindScheduled(fieldsOf(schedule), petText).catch(() => {})
  else if (event === 'schedule.cancelled') await cancelScheduled(fieldsOf(schedule), withId(next), petText)
  else if (event === 'order.watch') orderWatch.offer(order)
}

/**
 * Drawing a notice carries it out. But the notice of an interrupted reply is never drawn, and one outside the list's
 * window only later and out of order. So notices are carried out as they arrive, and drawing them adds nothing.
 */
export function actOnNotices(cards: ActionEnvelope[]): void {
  for (const { action } of cardsIn(cards, { notice: true })) void actOnNotice(action)
}
