// The lines that the app's code holds word for word. They tell nothing of the user, so they may be spoken by
// the speech service also for someone who shares nothing with it.

/** What to send for a line, by the line as it is shown. */
const sendable = new Map<string, string>()

/** No text that was put together: it may hold the user's words. */
export type WrittenOut<Text extends string> = Record<never, never> extends Record<Text, 1> ? never : Text

export function fixedLine<Text extends string>(line: Text & WrittenOut<Text>): Text {
  sendable.set(line, line)
  return line
}

/** The user's form of address has gone into a line. It is shown, and never sent for a fixed line. */
export function addressed(line: string, shown: string): string {
  const own = sendable.get(line)
  if (own !== undefined) sendable.set(shown, own)
  return shown
}

/** null for any line that may hold the user's words. */
export const fixedWords = (shown: string): string | null => sendable.get(shown) ?? null
