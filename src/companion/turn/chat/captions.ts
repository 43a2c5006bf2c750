import type { OrderRecord } from '@/api/orders'
import { createStore } from '@/lib/store'
import { orderWatch } from '@/services/ordering/orderWatch'

/** What a call's screen shows of the conversation. */
export interface Captions {
  aiSubtitle: string
  /** `aiSubtitle` tells of a failure, for which there is no voice. */
  failed: boolean
  userSubtitle: string
  /** Not after an answer that came without one. */
  showsBasket: boolean
  currentOrder: OrderRecord | null
}

const NONE: Captions = { aiSubtitle: '', failed: false, userSubtitle: '', showsBasket: false, currentOrder: null }

export function createCaptions() {
  const store = createStore(NONE)
  const change = (part: Partial<Captions>) =>
    store.update((now) => ({ ...now, failed: now.failed && part.aiSubtitle === undefined, ...part }))

  /** Removes the order from the captions when the order watch drops it. Gives the function that stops this. */
  function followOrderWatch() {
    const isCurrent = ({ id }: OrderRecord) => id === store.getSnapshot().currentOrder?.id
    let before = orderWatch.getSnapshot().orders
    return orderWatch.subscribe(() => {
      const { orders } = orderWatch.getSnapshot()
      if (before.some(isCurrent) && !orders.some(isCurrent)) change({ currentOrder: null })
      before = orders
    })
  }

  const { getSnapshot, subscribe } = store
  return { getSnapshot, subscribe, change, clear: () => store.set(NONE), followOrderWatch }
}
