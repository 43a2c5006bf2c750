/**
 * Tells later whether what a step started from still holds, so that a late answer can be dropped:
 *
 *     const same = stillSame(getToken, identity)
 *     const cart = await fetchCart()
 *     if (!same()) return
 */
export function stillSame(...reads: (() => unknown)[]): () => boolean {
  const then = reads.map((read) => read())
  return () => reads.every((read, index) => Object.is(read(), then[index]))
}
