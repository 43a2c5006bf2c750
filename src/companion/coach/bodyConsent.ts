import { bumpConsentEpoch } from '@/companion/safety/bodyPrivacy'
import { createChain } from '@/lib/chain'
import type { Someone } from '@/services/account/identity'
import { withProfile } from './rules/edits'
import { editSlim, loadSlim, nextSeqLocal } from './slimStore/slimStore'

/** What the two buttons of the consent card say for the user. */
export const CONSENT_GIVEN = '同意把身体数据发给豆卷'
export const CONSENT_REFUSED = '身体数据只留在手机'

// Loading belongs to the turn: a "no" that was loaded before a "yes" got stored would look like no change.
const inTurn = createChain()

/** Whether body summaries may go to the server. Rejects with a `SlimStoreError`, and then nothing has changed. */
export const setCloudBodyConsent = (user: Someone, on: boolean): Promise<void> =>
  inTurn(async () => {
    const fields = { cloudBodyConsent: on, shareBody: on }
    await editSlim(user, await loadSlim(user), (record) => withProfile(record, fields), nextSeqLocal())
    bumpConsentEpoch()
  })

/** The consent that a text gives or refuses; null for any text but the card's two. */
export const consentIn = (text: string): boolean | null =>
  text === CONSENT_GIVEN ? true : text === CONSENT_REFUSED ? false : null
