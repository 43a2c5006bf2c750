/** As many characters as fit side by side in the narrowest bubble. */
const ROW = 16
const PAUSES = '，。？！～：；'

/** More than two rows: the bubble grows into the sky where the titles float. */
export const isLong = (text: string) => text.length > 2 * ROW

/** The end of a text, as far as it fits into two rows. */
export const lastRows = (text: string) => (isLong(text) ? `…${text.slice(1 - 2 * ROW)}` : text)

/** A line of two rows breaks at the pause nearest its middle, not inside a word just before its end. */
export function rowsOf(text: string): string[] {
  if (text.length <= ROW) return [text]
  const longerRow = (cut: number) => Math.max(cut, text.length - cut)
  let best = 0
  for (let cut = 1; cut <= ROW; cut++) {
    if (PAUSES.includes(text.charAt(cut - 1)) && longerRow(cut) < longerRow(best)) best = cut
  }
  return longerRow(best) <= ROW ? [text.slice(0, best), text.slice(best)] : [text]
}
