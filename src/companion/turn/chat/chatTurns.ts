import { createTurns } from '../latestTurn'
import type { Floor } from '../speechQueue'
import type { Turn } from './halves'

/** The chat's turns, with what they say aloud and whether they keep the chat busy. */
export function createChatTurns(onBusy: (busy: boolean) => void) {
  const turns = createTurns()
  /** Only the turn that made the chat busy may say that it no longer is. */
  let busyTurn: Turn | null = null

  function setBusy(turn: Turn | null) {
    busyTurn = turn
    onBusy(turn !== null)
  }

  function begin(floor: Floor, aloud: boolean): Turn {
    const turn: Turn = {
      ...turns.begin(),
      floor,
      aloud,
      think: () => setBusy(turn),
      rest() {
        if (busyTurn === turn) setBusy(null)
      },
    }
    return turn
  }

  /** Ends the conversation: what its turns still have to say no longer shows in the chat. */
  function forget() {
    turns.abort()
    setBusy(null)
  }

  /** A turn waits for the server, and its answer will be shown. */
  const awaitsAnswer = () => busyTurn !== null && !busyTurn.floor.interrupted()

  return { begin, forget, awaitsAnswer }
}
