import { type RtcStateReply, rtcState } from '@/api/companion'
import { ApiError } from '@/api/request'
import { cardsOf } from '@/companion/turn/replyCards'
import { turnEndOf } from '@/companion/turn/replyShape'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { cart } from '@/services/ordering/cart'
import { hearDelivery } from '@/services/ordering/hearDelivery'
import { orderWatch } from '@/services/ordering/orderWatch'
import type { Surroundings } from '../way'
import type { ServerCall } from './session'

const AFTER_REPLY_MS = 450
const WHILE_BUSY_MS = 300

export type StatePoll = ReturnType<typeof createStatePoll>

/** Gives the test of whether an id comes for the first time. An empty one never does. */
function createFirstSight() {
  const seen = new Set([''])
  return (id: unknown) => !seen.has(textOf(id)) && Boolean(seen.add(textOf(id)))
}

/** Asks the server again and again what the agent has done in a call. Each reply tells all of it anew. */
export function createStatePoll(
  { chat, hasCards }: Surroundings,
  { sessionId, callId }: ServerCall,
  onCallGone: (error: ApiError) => void,
) {
  const isNewAction = createFirstSight()
  const isNewNavEvent = createFirstSight()
  const isNewOrder = createFirstSight()
  let lastOrder = ''
  let timer: ReturnType<typeof setTimeout> | undefined
  let busy = false
  let stopped = false

  function apply(reply: RtcStateReply) {
    const { cart: lines, order, delivery, actions } = turnEndOf(reply)
    cart.replace(lines)
    void hearDelivery(delivery)
    // The same order is passed on only once: the order watch stores it, and may know a newer state from elsewhere.
    if (order && JSON.stringify(order) !== lastOrder) {
      lastOrder = JSON.stringify(order)
      orderWatch.watch(order)
      // The same order comes again with each step of the kitchen.
      if (isNewOrder(order.id)) cart.forgetSaidDelivery()
      chat.captions.change({ currentOrder: order })
    }
    // Only the cards are used: nothing else that the agent asks of the phone is done.
    const cards = cardsOf(actions.filter((action) => isNewAction(action.action_id)))
    chat.onCards(cards)
    if (hasCards(cards)) chat.messages.add('ai', { text: '', actions: cards })

    const navEvent = listOf(reply.nav_events).find((event) => isNewNavEvent(fieldsOf(event).event_id))
    if (navEvent) chat.navigateToTarget(navEvent)
  }

  async function syncRtcState() {
    if (busy) return schedule(WHILE_BUSY_MS)
    busy = true
    try {
      const reply = await rtcState(sessionId, callId)
      if (!stopped) apply(reply)
    } catch (error) {
      if (error instanceof ApiError && error.code === 'RTC_CALL_NOT_FOUND') onCallGone(error)
    }
    busy = false
    schedule(AFTER_REPLY_MS)
  }

  /** In place of the poll that was planned. */
  function schedule(ms: number) {
    clearTimeout(timer)
    if (!stopped) timer = setTimeout(() => void syncRtcState(), ms)
  }

  function stop() {
    stopped = true
    clearTimeout(timer)
  }

  return { schedule, stop }
}
