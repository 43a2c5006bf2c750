import { type Fields, fieldsOf, parseJson, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { shareText } from '@/services/share'

/** What the app does for each `type` of message from a page. */
export type PageMessages = Record<string, (message: Fields) => unknown>

const LONGEST_SHARE = 400

/** The messages that every page may send. */
export const commonMessages = (openMenu: () => void): PageMessages => ({
  go: ({ to }) => to === 'menu' && openMenu(),
  share: ({ text }) => shareText({ text: cutText(textOf(text), LONGEST_SHARE) }),
})

/** Never rejects: nobody is told about a message that makes no sense, or whose work fails. */
export async function takeMessage(messages: PageMessages, text: string): Promise<void> {
  const message = fieldsOf(parseJson(text))
  const type = textOf(message.type)
  try {
    if (Object.hasOwn(messages, type)) await messages[type]?.(message)
  } catch {
    // The page stays as it is.
  }
}
