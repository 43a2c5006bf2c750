import type { Floor } from '../speechQueue'
import { createTurns } from '../turns'
import type { Turn } from './halves'
import type { Messages } from './messages'

/** The chat's turns, with what they write and say aloud, and whether they keep the chat busy. */
export function createChatTurns(
  messages: Messages,
  onBusy: (busy: boolean) => void,
  caption: (aiSubtitle: string) => void,
) {
  const turns = createTurns()
  /** Those that wait for the server. */
  const thinking = new Set<Turn>()

  function begin(floor: Floor, aloud: boolean, recorded: boolean): Turn {
    function warn(line: string) {
      turn.add('ai', { text: line, saidAloud: turn.speaks() })
      if (turn.isLatest()) caption(line)
      if (turn.aloud) floor.say(line)
    }
    const turn: Turn = {
      ...turns.begin({ recorded, warn }),
      floor,
      aloud,
      speaks: () => turn.aloud && floor.isHeard(),
      add: (from, content) => messages.add(from, content, turn.number),
      think() {
        thinking.add(turn)
        onBusy(true)
      },
      rest() {
        if (thinking.delete(turn) && !thinking.size) onBusy(false)
      },
    }
    return turn
  }

  /** Ends the conversation: what its turns still have to say no longer shows in the chat. */
  function forget() {
    turns.abort()
    thinking.clear()
    onBusy(false)
  }

  return { begin, forget }
}
