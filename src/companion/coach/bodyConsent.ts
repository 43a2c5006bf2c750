import { anyOf } from '@/companion/language/patterns'
import { bumpConsentEpoch } from '@/companion/safety/bodyPrivacy'
import { createChain } from '@/lib/chain'
import type { Someone } from '@/services/account/identity'
import { withProfile } from './rules/edits'
import { editSlim, loadSlim, nextSeqLocal } from './slimStore/slimStore'

/** What the two buttons of the consent card say for the user. */
export const CONSENT_GIVEN = '同意把身体数据发给豆卷'
export const CONSENT_REFUSED = '身体数据只留在手机'

// Each change loads the record itself, in its turn: a "no" loaded before a "yes" got stored would look like no change.
const inTurn = createChain()

/** Whether body summaries may go to the server. Rejects with a `SlimStoreError`, and then nothing has changed. */
export const setCloudBodyConsent = (user: Someone, on: boolean): Promise<void> =>
  inTurn(async () => {
    const fields = { cloudBodyConsent: on, shareBody: on }
    await editSlim(user, await loadSlim(user), (record) => withProfile(record, fields), nextSeqLocal())
    bumpConsentEpoch()
  })

/** Whoever types or speaks a refusal words it in their own way, and the recogniser ends it with a full stop. */
const REFUSES = anyOf(
  '^(?:我的?)?身体的?数据(?:以后|还是|都|就){0,2}只[留放]在?(?:我的?)?手机[里上]?(?:吧|就行|就好)?[。.！!]?$',
  '^(?:以后)?(?:别|不[要许准])再?把(?:我的?)?身体的?数据(?:上传|[发传]出去|[发传]给)',
  '^(?:以后)?(?:别|不[要许准])再?(?:上传|外传)(?:我的?)?身体的?数据',
)

/** The consent to share body data that a text gives or refuses; null for any other text. Only the card's own words give it. */
export const consentIn = (text: string): boolean | null =>
  text === CONSENT_GIVEN ? true : REFUSES.test(text) ? false : null
