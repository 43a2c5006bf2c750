import { DoujuanNative } from '@/native/doujuanNative'
import type { Someone } from '@/services/account/identity'
import { withProfile } from './rules/edits'
import type { SlimProfile } from './rules/record'
import { type BodyState, type HealthSamples, stateOf } from './rules/weights'
import { type Edit, editSlim, loadSlim } from './slimStore/slimStore'

export type { BodyState }

const HEALTH_DAYS = 90

/** null unless the user has linked a health store and the phone has one. */
async function readHealth({ healthOn }: SlimProfile): Promise<HealthSamples | null> {
  if (!healthOn || !DoujuanNative.healthAvailable()) return null
  const read = (kind: keyof HealthSamples) => DoujuanNative.healthSamples(kind, HEALTH_DAYS)
  const [weight, fat, lean] = await Promise.all([read('weight'), read('fat'), read('lean')])
  return { weight, fat, lean }
}

/** Asks to read the health store, where there is one that isn't linked yet. True: the user has just allowed it. */
export const offerHealth = async ({ healthOn }: SlimProfile): Promise<boolean> =>
  !healthOn && DoujuanNative.healthAvailable() && DoujuanNative.requestHealth()

/** Rejects only when the health store fails; an unreadable record gives the empty state, with `data.readFailed`. */
export async function bodyState(user: Someone): Promise<BodyState> {
  const data = await loadSlim(user)
  return stateOf(data, await readHealth(data.profile))
}

/** The record, open for one command. */
export interface OpenBody {
  /** As loaded, and after each save as stored. */
  state: BodyState
  readonly profile: SlimProfile
  /** The latest weight. */
  readonly kg: number | null
  /** Rejects with a `SlimStoreError`. */
  save(edit: Edit): Promise<void>
  saveProfile(fields: SlimProfile): Promise<void>
}

/** Never rejects: without the health store the stored weigh-ins will do. `seq` stamps every save. */
export async function openBody(user: Someone, seq?: number | null): Promise<OpenBody> {
  const data = await loadSlim(user)
  const samples = await readHealth(data.profile).catch(() => null)
  const body: OpenBody = {
    state: stateOf(data, samples),
    get profile() {
      return body.state.data.profile
    },
    get kg() {
      return body.state.sum?.kg ?? null
    },
    async save(edit) {
      body.state = stateOf(await editSlim(user, body.state.data, edit, seq), samples)
    },
    saveProfile: (fields) => body.save((record) => withProfile(record, fields)),
  }
  return body
}
