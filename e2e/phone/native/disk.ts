interface Library {
  multiSet(pairs: [string, string][]): Promise<unknown>
  multiRemove(keys: string[]): Promise<unknown>
}

/** `holds` is what a restart finds. */
export const disk = { full: false, holds: new Map<string, string>() }

/**
 * A write to a full phone fails. On an iPhone the library has changed its memory by then, and answers every read from
 * that until the app ends; its next write that succeeds takes along whatever the memory holds.
 */
export function onDisk<T extends Library & { __INTERNAL_MOCK_STORAGE__: Record<string, string> }>(library: T): T {
  const { multiSet, multiRemove } = library
  const isApple = process.env.EXPO_OS === 'ios'
  const writing =
    <A extends unknown[]>(change: (...given: A) => Promise<unknown>) =>
    async (...given: A) => {
      if (isApple || !disk.full) await change(...given)
      if (disk.full) throw new Error('Failed to write manifest file.')
      disk.holds = new Map(Object.entries(library.__INTERNAL_MOCK_STORAGE__))
    }
  return Object.assign(library, { multiSet: writing(multiSet), multiRemove: writing(multiRemove) })
}
