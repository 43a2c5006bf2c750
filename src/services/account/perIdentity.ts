import { useEffect, useSyncExternalStore } from 'react'
import { createChain } from '@/lib/chain'
import { messageOf } from '@/lib/messageOf'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'
import { succeeds } from '@/lib/succeeds'
import { storage } from '@/platform/storage'
import { tabs } from '@/platform/tabs'
import { readFailed, readRecord, valueOr, writeChecked, writeRecord } from '@/services/storage/record'
import { deletedAccounts, type Identity } from './identity'

/** A change was not kept. The message is the store's code, a colon and the cause. */
export class SaveFailed extends Error {}

export interface PerIdentity<T> {
  /** What is in memory, else the empty record. */
  current(identity: Identity): T
  /** Read once, then from memory. A failed read gives what is in memory and is tried again next time. */
  load(identity: Identity): Promise<T>
  /**
   * Runs a job after all earlier ones, of every identity. Its `save` shows the record at once and takes
   * it back unless the phone kept it. A record that could not be read fails the job before it starts.
   */
  change<R>(identity: Identity, job: (record: T, save: (next: T) => Promise<void>) => Promise<R>): Promise<R>
  /** Removes a deleted account's record, after all earlier jobs. */
  forget(identity: Identity): Promise<void>
  subscribe(listener: () => void): () => void
}

/** One JSON record for each identity, under `<key>:<identity>`. An absent or garbled one counts as `empty`. */
export function createPerIdentity<T>({
  key,
  empty,
  shape,
  failureCode,
}: {
  key: string
  empty: T
  shape: (value: unknown) => T
  failureCode: string
}): PerIdentity<T> {
  const memory = createStore<ReadonlyMap<Identity, T>>(new Map())
  const inTurn = createChain()
  const known = (identity: Identity) => memory.getSnapshot().get(identity)
  const show = (identity: Identity, record: T) => memory.update((all) => new Map(all).set(identity, record))
  /** Whose record was read, and written by no other tab since. */
  const upToDate = new Set<Identity>()

  /** Undefined when the phone could not read. */
  async function read(identity: Identity): Promise<T | undefined> {
    if (!upToDate.has(identity)) {
      const same = stillSame(() => known(identity))
      const stored = await readRecord(`${key}:${identity}`, shape)
      if (readFailed(stored)) return undefined
      // A change that overtook this read is the newer one.
      if (same()) show(identity, valueOr(stored, empty))
      upToDate.add(identity)
    }
    return known(identity)
  }

  tabs.onTold(key, (identity) => {
    upToDate.delete(identity as Identity)
    void read(identity as Identity)
  })

  async function save(identity: Identity, before: T, next: T) {
    if (deletedAccounts.has(identity)) throw new SaveFailed(`${failureCode}:deleted`)
    // Another tab wrote during the job, as while this one asked whether it may notify.
    if (known(identity) !== before) throw new SaveFailed(`${failureCode}:overtaken`)
    show(identity, next)
    try {
      await writeChecked(`${key}:${identity}`, next)
    } catch (error) {
      show(identity, before)
      // The failed write may have gone through, whole or in part: without this the next start would find it.
      await succeeds(writeRecord(`${key}:${identity}`, before))
      throw new SaveFailed(`${failureCode}:${messageOf(error)}`)
    }
    tabs.tell(key, identity)
  }

  return {
    current: (identity) => known(identity) ?? empty,
    load: async (identity) => (await read(identity)) ?? known(identity) ?? empty,
    change: (identity, job) =>
      inTurn(async () => {
        const record = await read(identity)
        if (record === undefined) throw new SaveFailed(`${failureCode}:unreadable`)
        return job(record, (next) => save(identity, record, next))
      }),
    forget: (identity) =>
      inTurn(async () => {
        await storage.remove(`${key}:${identity}`)
        show(identity, empty)
        tabs.tell(key, identity)
      }),
    subscribe: memory.subscribe,
  }
}

/** The identity's record in a view: the empty one until it is loaded, then every change. */
export function usePerIdentity<T>(records: PerIdentity<T>, identity: Identity): T {
  useEffect(() => void records.load(identity), [records, identity])
  return useSyncExternalStore(records.subscribe, () => records.current(identity))
}
