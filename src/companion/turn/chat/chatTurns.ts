import { stillSame } from '@/lib/stillSame'
import { identityNow } from '@/services/account/auth'
import { createTurns } from '../latestTurn'
import type { Floor } from '../speechQueue'
import type { Turn } from './halves'

/** The chat's turns, one after another: each ends the one before it. */
export function createChatTurns(onBusy: (busy: boolean) => void) {
  const turns = createTurns()
  let latest: Turn | null = null
  /** Only the turn that made the chat busy may say that it no longer is. */
  let busyTurn: Turn | null = null
  let conversation = 0

  function setBusy(turn: Turn | null) {
    busyTurn = turn
    onBusy(turn !== null)
  }

  function begin(floor: Floor, aloud: boolean): Turn {
    const turn: Turn = {
      ...turns.begin(),
      floor,
      aloud,
      belongs: stillSame(identityNow, () => conversation),
      isLatest: () => latest === turn,
      think: () => setBusy(turn),
      rest() {
        if (busyTurn === turn) setBusy(null)
      },
    }
    latest = turn
    return turn
  }

  /** Ends the conversation: what its turns still have to say no longer shows in the chat. */
  function forget() {
    turns.abort()
    conversation++
    setBusy(null)
  }

  /** A turn waits for the server, and its answer will be shown. */
  const awaitsAnswer = () => busyTurn !== null && !busyTurn.floor.interrupted()

  return { begin, abort: turns.abort, forget, awaitsAnswer }
}
