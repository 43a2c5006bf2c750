import type { Stage, Turn } from './halves'
import { type MessageContent, WORKING_MARK } from './messages'

type Cards = Pick<MessageContent, 'order' | 'actions'>

/** The one bubble of a streamed reply. It appears with its first paint, and goes when nothing is left in it. */
export function createReplyBubble({ messages, caption }: Stage, turn: Turn) {
  let id: string | null = null
  let shown = ''
  let cards: Cards = {}

  const hasCards = () => Boolean(cards.order || cards.actions?.length)

  function put(text: string, growing: boolean) {
    const content = { text, growing, saidAloud: turn.speaks(), ...cards }
    if (id) messages.edit(id, content)
    else if (text || hasCards()) id = turn.add('ai', content)
    if (turn.isLatest()) caption({ aiSubtitle: text })
  }

  const withLine = (line: string) => [shown, line].filter(Boolean).join('\n')

  return {
    /** The cards show with the next `paint` or `settle`. */
    attach(given: Cards) {
      cards = given
    },

    paint(text: string, working: boolean) {
      shown = text
      put(withLine(working ? WORKING_MARK : ''), true)
    },

    /** Takes the working mark off what was last painted; `lastLine` then stands in its place. */
    settle(lastLine = '') {
      const text = withLine(lastLine)
      if (text || hasCards()) put(text, false)
      else if (id) messages.remove(id)
    },
  }
}
