import { useSyncExternalStore } from 'react'

export interface Readable<T> {
  getSnapshot(): T
  subscribe(listener: () => void): () => void
}

export interface Store<T> extends Readable<T> {
  set(next: T): void
  update(change: (now: T) => T): void
}

/** A value that views can follow. Set a new value, never change the old one in place. */
export function createStore<T>(initial: T): Store<T> {
  let value = initial
  const listeners = new Set<() => void>()
  const set = (next: T) => {
    if (Object.is(next, value)) return
    value = next
    for (const listener of [...listeners]) listener()
  }
  return {
    getSnapshot: () => value,
    subscribe: (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    set,
    update: (change) => set(change(value)),
  }
}

/**
 * The store's value in a view. With `pick` the view draws again only when that part changed;
 * it must give the same part for the same value, so no new objects.
 */
export function useStore<T>(store: Readable<T>): T
export function useStore<T, P>(store: Readable<T>, pick: (value: T) => P): P
export function useStore<T>(store: Readable<T>, pick: (value: T) => unknown = (value) => value) {
  const read = () => pick(store.getSnapshot())
  return useSyncExternalStore(store.subscribe, read, read)
}
