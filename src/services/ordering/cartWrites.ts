import { type CartLine, clearCartSrv, nextChange, pushCartQty } from '@/api/cart'
import { ApiError } from '@/api/request'
import { createChain } from '@/lib/chain'
import { messageOf } from '@/lib/messageOf'
import { pause } from '@/lib/pause'
import { dialogs } from '@/platform/dialogs'
import { type QtyChange, qtyOf } from './cartItems'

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
  /** Those that no network took, with the test of whether the basket is still the same person's. */
  let lost: { entry: Write; mine: () => boolean }[] = []
  let unfinished = 0
  /** Dishes whose refusal is on the screen. */
  const told = new Set<string>()

  function write(entry: Write, isRepeated = false) {
    const mine = same()
    waiting.push(entry)
    unfinished++
    void inTurn(async () => {
      waiting.shift()
      const isLost = mine() && !(await push(entry, mine))
      if (isLost && !isRepeated) lost.push({ entry, mine })
    })
      .catch(() => {})
      .finally(() => unfinished--)
  }

  /** False when no network took it. */
  async function push(entry: Write, mine: () => boolean, number = nextChange(), isLast = false): Promise<boolean> {
    try {
      // A clearing that got lost would bring back the basket that was just ordered, so it is repeated too.
      await (entry === 'clear' ? clearCartSrv(number) : pushCartQty(entry.id, entry.qty, number))
      return true
    } catch (error) {
      if (!mine()) return true
      const status = error instanceof ApiError ? error.status : undefined
      if (entry !== 'clear' && status === 409) {
        refuse(entry, messageOf(error))
        return true
      }
      if (isLast) return status !== undefined
      await pause(TRY_AGAIN_MS)
      return !mine() || push(entry, mine, number, true)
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
    write: (entry: Write) => write(entry),
    /**
     * The network is back: what it did not take is sent once more, as the phone shows it now. False when there is
     * nothing.
     */
    sendLost(server: CartLine[], shown: CartLine[]): boolean {
      const again = lost.filter(({ mine }) => mine()).map(({ entry }) => entry)
      lost = []
      const ids = again.flatMap((entry) => (entry === 'clear' ? [...server, ...shown].map(({ id }) => id) : entry.id))
      for (const id of new Set(ids)) write({ id, qty: qtyOf(shown, id), back: qtyOf(server, id) }, true)
      return ids.length > 0
    },
    /** The server has made a basket of its own since. */
    forgetLost() {
      lost = []
    },
    hasLost: () => lost.length > 0,
    underWay: () => unfinished > 0,
    async allWritten() {
      while (unfinished) await inTurn(() => {})
    },
  }
}
