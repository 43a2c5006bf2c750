import { bumpConsentEpoch } from '@/companion/safety/bodyPrivacy'
import { createChain } from '@/lib/chain'
import type { Someone } from '@/services/account/identity'
import { withProfile } from './rules/edits'
import { editSlim, loadSlim, nextSeqLocal } from './slimStore/slimStore'

// Each change loads the record itself, in its turn: a "no" loaded before a "yes" got stored would look like no change.
const inTurn = createChain()

/** Whether body summaries may go to the server. Rejects with a `SlimStoreError`, and then nothing has changed. */
export const setCloudBodyConsent = (user: Someone, on: boolean): Promise<void> =>
  inTurn(async () => {
    const fields = { cloudBodyConsent: on, shareBody: on }
    await editSlim(user, await loadSlim(user), (record) => withProfile(record, fields), nextSeqLocal())
    bumpConsentEpoch()
  })
