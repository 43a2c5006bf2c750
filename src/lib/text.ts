/** The first `units` UTF-16 units of a text, without half of a split character at the end. */
export function cutText(text: string, units: number): string {
  const cut = text.slice(0, units)
  const last = cut.charCodeAt(cut.length - 1)
  return last >= 0xd800 && last <= 0xdbff ? cut.slice(0, -1) : cut
}
