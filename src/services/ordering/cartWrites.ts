import { clearCartSrv, pushCartQty } from '@/api/cart'
import { ApiError } from '@/api/request'
import { createChain } from '@/lib/chain'
import { pause } from '@/lib/pause'
import { dialogs } from '@/platform/dialogs'
import type { QtyChange } from './cartItems'

const TRY_AGAIN_MS = 1500

type Write = QtyChange | 'clear'

interface Basket {
  /** Tells later whether the basket is still the same person's. */
  same(): () => boolean
  /** The server has refused a dish: its line goes back. */
  takeBack(change: QtyChange): void
}

/** The taps on their way to the server: one after another, each repeated once when it gets lost. */
export function createCartWrites({ same, takeBack }: Basket) {
  const inTurn = createChain()
  /** Writes that have not been sent, oldest first. */
  const waiting: Write[] = []
  let unfinished = 0
  /** Dishes whose refusal is on the screen. */
  const told = new Set<string>()

  function write(entry: Write) {
    const mine = same()
    waiting.push(entry)
    unfinished++
    void inTurn(async () => {
      waiting.shift()
      if (mine()) await push(entry, mine)
    })
      .catch(() => {})
      .finally(() => unfinished--)
  }

  async function push(entry: Write, mine: () => boolean) {
    for (const last of [false, true]) {
      try {
        // A clearing that got lost would bring back the basket that was just ordered, so it is repeated too.
        await (entry === 'clear' ? clearCartSrv() : pushCartQty(entry.id, entry.qty))
        return
      } catch (error) {
        if (!mine()) return
        if (entry !== 'clear' && error instanceof ApiError && error.status === 409) return refuse(entry, error.message)
        if (last) return
        await pause(TRY_AGAIN_MS)
        if (!mine()) return
      }
    }
  }

  function refuse(entry: QtyChange, message: string) {
    // A later tap on the same dish still has its own answer to come: the line waits for that one.
    const next = waiting.find((later) => later === 'clear' || later.id === entry.id)
    if (!next) takeBack(entry)
    else if (next !== 'clear') next.back = entry.back

    // Quick taps on a refused dish are refused one by one; one dialog says it.
    if (told.has(entry.id)) return
    told.add(entry.id)
    void dialogs
      .show({ title: '没加进去', message: message || '这道菜和你说过的过敏/忌口有冲突' })
      .finally(() => told.delete(entry.id))
  }

  return {
    write,
    underWay: () => unfinished > 0,
    async allWritten() {
      while (unfinished) await inTurn(() => {})
    },
  }
}
