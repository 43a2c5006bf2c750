import { createStore, type Readable } from './store'

/** Code that the first screen can do without; null until it has arrived. */
export interface LateCode<T> extends Readable<T | null> {
  /** Fetches it once. After a failure the next call tries again. */
  load(): Promise<T>
}

export function lateCode<T>(fetchCode: () => Promise<T>): LateCode<T> {
  const code = createStore<T | null>(null)
  let loading: Promise<T> | null = null
  const load = async () => {
    loading ??= fetchCode()
    try {
      const arrived = await loading
      code.set(arrived)
      return arrived
    } catch (error) {
      loading = null
      throw error
    }
  }
  return { getSnapshot: code.getSnapshot, subscribe: code.subscribe, load }
}
