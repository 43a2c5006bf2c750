import {
  type RewriteResult,
  type RollbackReply,
  type TuningState,
  type TuningVersion,
  tuningGet,
  tuningHistory,
  tuningRewrite,
  tuningRollback,
  type VersionHistory,
} from '@/api/tuning'
import { type CallChange, followCall, giveCallBack, takeCall } from '@/companion/look/callChange'
import { sameLook } from '@/companion/look/lookRules'
import { readBackUiSpec, setUiSpec } from '@/companion/look/lookStore'
import { callMe } from '@/companion/mascot/callForm'
import { INCOMPLETE, ToldError } from '@/lib/errorText'
import { fieldsOf } from '@/lib/shape'
import { auth } from '@/services/account/auth'
import { type Identity, identityOf } from '@/services/account/identity'
import { historyOf, recordOf, resultOf, rollbackOf } from './records'

/** One user's companion, on the server and on the phone: all that rewriting and rolling back do to the world. */
export interface Tuner {
  identity: Identity
  read(): Promise<TuningState | null>
  rewrite(text: string, version: number | null): Promise<RewriteResult>
  rollBack(version: number): Promise<RollbackReply>
  history(): Promise<VersionHistory>
  storedLook(): Promise<unknown>
  /** False when the look store refused it. */
  storeLook(look: unknown, version?: number): Promise<boolean>
  /** The form of address belongs to the phone: none of these changes it once another account is signed in. */
  takeCall(diff: unknown): CallChange
  giveCallBack(change: CallChange): void
  followCall(versions: TuningVersion[]): void
}

/** A reply that says neither yes nor no, as one that was cut short, is as good as lost: the change may have taken. */
function answeredResult(reply: unknown): RewriteResult {
  const { ok, reply: words } = fieldsOf(reply)
  if (typeof ok !== 'boolean' && !words) throw new ToldError(INCOMPLETE)
  return resultOf(reply)
}

/** The tuner of whoever is signed in now. It stays theirs: a job takes one at its start and keeps it to its end. */
export function presentTuner(): Tuner {
  const { user } = auth.getSnapshot()
  const identity = identityOf(user)
  // The server answers for whoever is signed in when it is asked, and that look must not be stored as this user's.
  const isPresent = () => identityOf(auth.getSnapshot().user) === identity
  const asOwner = async (request: () => Promise<unknown>) => {
    if (!isPresent()) throw new ToldError('登录的账号变了')
    return request()
  }
  return {
    identity,
    read: () => asOwner(tuningGet).then(recordOf),
    rewrite: (text, version) => asOwner(() => tuningRewrite(text, version, callMe())).then(answeredResult),
    rollBack: (version) => asOwner(() => tuningRollback(version)).then(rollbackOf),
    history: () => asOwner(tuningHistory).then(historyOf),
    storedLook: () => readBackUiSpec(user),
    storeLook: async (look, version) => (await setUiSpec(user, look, { version })) !== null,
    takeCall: (diff) => (isPresent() ? takeCall(diff) : null),
    giveCallBack: (change) => isPresent() && giveCallBack(change),
    followCall: (versions) => isPresent() && followCall(versions),
  }
}

/** Whether a record shows that nothing was changed since a version. */
export const isStill = (version: number | undefined, record: TuningState | null): boolean =>
  version !== undefined && record?.version === version

/**
 * For a rewrite whose reply was lost: takes over the form of address that it chose. The `record`, read since, doesn't
 * tell it, but the history holds each paragraph with what it changed.
 */
export async function takeLostCall(
  tuner: Tuner,
  { text, start, record }: { text: string; start: number | undefined; record: TuningState | null },
): Promise<CallChange> {
  if (!record || start === undefined || isStill(start, record)) return null
  const history = await tuner.history().catch(() => null)
  const entry = history?.items?.find(({ version = 0, said }) => version > start && said === text)
  return entry ? tuner.takeCall(entry.diff) : null
}

/** Stores a record's look; true when the phone then really holds it. */
export const adoptLook = async (tuner: Tuner, { ui, version }: TuningState): Promise<boolean> =>
  (await tuner.storeLook(ui, version)) && sameLook(ui, await tuner.storedLook())
