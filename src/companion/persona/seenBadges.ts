import type { VersionHistory } from '@/api/tuning'
import { listOf, textOf } from '@/lib/shape'
import { storage } from '@/platform/storage'
import { deletedAccounts, type Identity } from '@/services/account/identity'
import { readFailed, readRecord, valueOr, writeRecord } from '@/services/storage/record'
import { newlyEarned } from './badges'

const keyOf = (identity: Identity) => `lanhe_cocreate_badges:${identity}`

/** The ids of the badges that are earned and were not seen before; from now on they were. Rejects on a garbled list. */
export async function markBadgesSeen(identity: Identity, history: VersionHistory): Promise<string[]> {
  const stored = await readRecord(keyOf(identity), (value) => listOf(value).map(textOf))
  if (stored.state === 'unreadable' && !readFailed(stored)) throw new Error('seen badges are garbled')
  // Writing over a list that failed to load loses nothing: whatever was seen is still earned.
  const seen = valueOr(stored, [])
  const fresh = newlyEarned(history, seen).map(({ id }) => id)
  if (fresh.length && !deletedAccounts.has(identity)) {
    writeRecord(keyOf(identity), [...seen, ...fresh]).catch(() => {})
  }
  return fresh
}

/** For an account that is deleted. */
export const forgetBadges = (identity: Identity): Promise<void> => storage.remove(keyOf(identity))
