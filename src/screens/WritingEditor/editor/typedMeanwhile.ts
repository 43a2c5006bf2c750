import { withAddition } from '@/services/writing/additions'

// A field's text can change while someone types in it, as when a dictated passage arrives. A phone does not show such a
// text when a newer key is on its way to the app: that key has then changed the text before.

/** The lengths of the start that two texts share, and of the end behind it. */
function sharedBy(one: string, other: string) {
  const most = Math.min(one.length, other.length)
  let start = 0
  while (start < most && one[start] === other[start]) start++
  let end = 0
  while (end < most - start && one[one.length - 1 - end] === other[other.length - 1 - end]) end++
  return { start, end }
}

function distance(one: string, other: string): number {
  const { start, end } = sharedBy(one, other)
  return one.length + other.length - 2 * (start + end)
}

/** Where a place in the text before is in the one after. */
function placeIn(after: string, before: string, at: number): number {
  const { start, end } = sharedBy(before, after)
  return at > before.length - end ? after.length - (before.length - at) : Math.min(at, start)
}

/**
 * Where the caret belongs after the change. At the end of the text it goes behind what was added, unless that is a new
 * paragraph below the caret's own.
 */
export function caretIn(after: string, before: string, caret: number): number {
  const { length } = before.trimEnd()
  const isBelow = after[length] === '\n' && !before.includes('\n\n', length)
  return caret === before.length && !isBelow ? after.length : placeIn(after, before, caret)
}

/**
 * The text after the change, with what was typed. `now` is what the field reports, and `shown` what it may have shown
 * when the key was pressed.
 */
export function withTyped(after: string, shown: string[], now: string): string {
  const before = shown
    .filter((text) => text !== after)
    .reduce((nearest, text) => (distance(text, now) < distance(nearest, now) ? text : nearest), after)
  if (before === after) return now
  const kept = before.trimEnd()
  const added = after.startsWith(kept) ? after.slice(kept.length).trimStart() : ''
  if (added) return withAddition(now, added)
  const { start, end } = sharedBy(before, now)
  const [from, to] = [start, before.length - end].map((at) => placeIn(after, before, at))
  return after.slice(0, from) + now.slice(start, now.length - end) + after.slice(to)
}
