import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { bodyConsentOf, currentConsentEpoch } from '@/companion/safety/bodyPrivacy'
import { setSafetyProfile } from '@/companion/safety/safetyGate/safetyGate'
import type { User } from '@/services/account/auth'
import type { Identity } from '@/services/account/identity'

/** Whose turn it is, as noted when it began. */
export interface Speaker {
  user: User | null
  identity: Identity
}

export interface BodyProfile {
  age: number | null
  /** Body numbers may leave the phone. */
  consent: boolean
}

let last: (BodyProfile & { identity: Identity; consentEpoch: number }) | null = null

/**
 * What a turn must know of the user's body record. When the record can't be read, the last reading counts, unless it
 * was another user's; its consent counts only if nobody has switched the consent since.
 */
export async function readBodyProfile({ user, identity }: Speaker): Promise<BodyProfile> {
  const consentEpoch = currentConsentEpoch()
  const { profile, readFailed } = await loadSlim(user)
  if (!readFailed) {
    last = { identity, consentEpoch, age: profile.age || null, consent: bodyConsentOf(profile) }
    setSafetyProfile(identity, { age: last.age })
  }
  if (last?.identity !== identity) return { age: null, consent: false }
  return { age: last.age, consent: last.consent && last.consentEpoch === currentConsentEpoch() }
}
