import { useEffect, useEffectEvent, useState } from 'react'
import { subscribeBoard } from '@/api/feeds'
import {
  type DeliveryTrack,
  fetchDeliveryTrack,
  fetchOrderPublic,
  type LockerInfo,
  type OrderRecord,
} from '@/api/orders'
import { stillSame } from '@/lib/stillSame'
import { identityNow } from '@/services/account/auth'
import { orderWatch, type SeenOrder } from '@/services/ordering/orderWatch'
import { alertReady, ensureNotifyReady } from '@/services/ordering/readyAlert'
import {
  findOnBoard,
  isBrought,
  isOver,
  isUnpaid,
  mergeTrackedOrder,
  normalizeTrackedOrder,
  ordersAhead,
  type TrackedOrder,
} from '@/services/ordering/trackedOrder'

const ASK_EVERY_MS = 15_000

/** What the order watch knows comes first: an old chat message leads here with its order as it was back then. */
function firstSight(given: OrderRecord): SeenOrder {
  const known = orderWatch.recall(given.id)
  return known
    ? { order: mergeTrackedOrder(given, known.order), ahead: known.ahead }
    : { order: normalizeTrackedOrder(given), ahead: null }
}

/** An order as the pickup board shows it, followed while the screen is there. Calls it when it is ready. */
export function useTrackedOrder(given: OrderRecord): SeenOrder & { hasLapsed: () => Promise<boolean> } {
  const [seen, setSeen] = useState(() => firstSight(given))
  const [sameUser] = useState(() => stillSame(identityNow))
  const { id } = given

  useEffect(() => {
    if (!id) return
    void ensureNotifyReady()
    return subscribeBoard((board) =>
      setSeen((now) => {
        const mine = findOnBoard(now.order, board)
        if (!mine) return now
        const order = mergeTrackedOrder(now.order, mine)
        return { order, ahead: ordersAhead(order, mine, board) }
      }),
    )
  }, [id])

  const { order } = seen
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each change of the status
  useEffect(() => {
    if (!sameUser()) return
    // An order that is over is not followed, until the board says otherwise: "picked up" is easily pressed by mistake.
    orderWatch.offer(order)
    if (order.status === 'ready')
      alertReady(order, () => sameUser() && !isOver(orderWatch.recall(order.id)?.order ?? order))
  }, [order.status])

  /** Whether the order was cancelled, as one is that nobody pays. The board tells that only for a while. */
  const hasLapsed = async () => {
    const { status } = await fetchOrderPublic(id ?? '')
    if (status !== 'cancelled') return false
    setSeen((now) => ({ ...now, order: { ...now.order, status } }))
    // Whoever follows it elsewhere must not ask for its money either.
    if (sameUser()) orderWatch.watch({ ...order, status })
    return true
  }
  useAsking(Boolean(id) && isUnpaid(order), hasLapsed, (lapsed) => lapsed)
  return { ...seen, hasLapsed }
}

/** Asks at once and then every 15 seconds while `active`, until `take` says that this was the last word. */
function useAsking<T>(active: boolean, ask: () => Promise<T>, take: (answer: T) => boolean) {
  const askNow = useEffectEvent(ask)
  const takeNow = useEffectEvent(take)
  useEffect(() => {
    if (!active) return
    let open = true
    let timer: ReturnType<typeof setTimeout> | undefined
    const turn = async () => {
      const over = await askNow().then(
        (answer) => open && takeNow(answer),
        () => false,
      )
      if (open && !over) timer = setTimeout(() => void turn(), ASK_EVERY_MS)
    }
    void turn()
    return () => {
      open = false
      clearTimeout(timer)
    }
  }, [active])
}

/** The rider's way; the last news stays when there is no other. */
export function useDeliveryTrack(id: string, isDelivery: boolean): DeliveryTrack | null {
  const [track, setTrack] = useState<DeliveryTrack | null>(null)
  useAsking(
    id !== '' && isDelivery,
    () => fetchDeliveryTrack(id),
    ({ track: news }) => {
      if (news) setTrack(news)
      return news?.stage === 'done' || news?.stage === 'cancelled'
    },
  )
  return track
}

/** The locker that a ready order waits in, if it does. */
export function useLocker({ id, status, source }: TrackedOrder): LockerInfo | null {
  const [locker, setLocker] = useState<LockerInfo | null>(null)
  const waits = status === 'ready' && !isBrought(source) && id !== ''
  useAsking(
    waits,
    () => fetchOrderPublic(id),
    ({ locker: news }) => {
      setLocker(news)
      return false
    },
  )
  return waits ? locker : null
}
