import { getToken } from '@/api/server'
import { stillSame } from '@/lib/stillSame'
import { auth } from '@/services/account/auth'
import { identityOf } from '@/services/account/identity'
import type { Floor } from './speechQueue'
import type { Turn } from './turn'

export const identityNow = () => identityOf(auth.getSnapshot().user)

/** The chat's turns, one after another: each ends the one before it. */
export function createTurns(onBusy: (busy: boolean) => void) {
  let latest: AbortController | null = null
  /** Only the turn that made the chat busy may say that it no longer is. */
  let busyTurn: Turn | null = null
  let conversation = 0

  function setBusy(turn: Turn | null) {
    busyTurn = turn
    onBusy(turn !== null)
  }

  const abort = () => latest?.abort()

  function begin(floor: Floor, aloud: boolean): Turn {
    abort()
    const mine = new AbortController()
    latest = mine
    const belongs = stillSame(identityNow, () => conversation)
    const sameSignIn = stillSame(getToken)
    const turn: Turn = {
      user: auth.getSnapshot().user,
      identity: identityNow(),
      floor,
      aloud,
      signal: mine.signal,
      stale: () => mine.signal.aborted || !belongs() || !sameSignIn(),
      belongs,
      isLatest: () => latest === mine,
      think: () => setBusy(turn),
      rest() {
        if (busyTurn === turn) setBusy(null)
      },
    }
    return turn
  }

  /** Whatever the turns so far still have to say belongs to a conversation that is gone. */
  function forget() {
    abort()
    conversation++
    setBusy(null)
  }

  /** A turn waits for the server, and its answer will be shown. */
  const awaitsAnswer = () => busyTurn !== null && !busyTurn.floor.interrupted()

  return { begin, abort, forget, awaitsAnswer }
}
