import { storage } from '@/platform/storage'
import type { Identity } from './identity'

// Names the account whose deletion the server was asked for, until the phone is wiped or the account turns out to
// be alive. Without it, a lost reply or a kill would look like any sign-in that has run out, and the data would stay.
// Nothing here rejects: a phone that can't store this mark must still be able to delete an account.

const KEY = 'lanhe_deleting_v1'

export const markedForDeletion = (): Promise<Identity | null> => storage.get(KEY).catch(() => null)

export const markForDeletion = (identity: Identity): Promise<void> => storage.set(KEY, identity).catch(() => {})

export async function unmarkForDeletion(identity: Identity): Promise<void> {
  if ((await markedForDeletion()) === identity) await storage.remove(KEY).catch(() => {})
}
