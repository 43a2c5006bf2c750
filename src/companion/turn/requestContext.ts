import { recentActionsFor } from '@/companion/actions/recentActions'
import { styleContext, whenStyleLoaded } from '@/companion/actions/replyStyle'
import { coachingOpen, openCoachingSession } from '@/companion/actions/serverCaps'
import { peekAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
import { peekButler } from '@/companion/butler/butlerBook'
import { bodyState } from '@/companion/coach/bodyState'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { getActivityPref, whenLoaded } from '@/companion/mascot/activity'
import { bodyRecordWrites, currentCacheRound, currentConsentEpoch } from '@/companion/safety/bodyPrivacy'
import { notifications } from '@/platform/notifications'
import { identityOf, type Someone } from '@/services/account/identity'
import {
  assembleRaw,
  type ClientSummary,
  getSummaryCache,
  type SummarySources,
  setSummaryCache,
  trimForRequest,
  withRecentActions,
} from './clientSummary'

// Reads the phone's stores for the `context` of a request. A source that fails is left out.

const MOST_ASSEMBLIES = 3

const permissionNow = (): Promise<string> =>
  notifications.permission().then(
    ({ granted, canAskAgain }) => (granted ? 'granted' : canAskAgain ? 'undetermined' : 'denied'),
    () => 'unknown',
  )

/** Without its weights the record still tells the age, and whether coaching is paused. */
const bodySource = (user: Someone): Promise<SummarySources['st']> =>
  bodyState(user).catch(async () => {
    const data = await loadSlim(user)
    return { data, weights: [], fats: [], leans: [], sum: null, fatNow: null, partial: true }
  })

/** null when the body record changed under every attempt. */
async function assemble(user: Someone): Promise<ClientSummary | null> {
  const identity = identityOf(user)
  for (let attempt = 0; attempt < MOST_ASSEMBLIES; attempt++) {
    const ledgerVersion = bodyRecordWrites()
    const consentEpoch = currentConsentEpoch()
    const round = currentCacheRound()
    const [alarm, butler, st, perm] = await Promise.all([
      peekAlarm().catch(() => null),
      peekButler(identity).catch(() => null),
      bodySource(user),
      permissionNow(),
    ])
    if (ledgerVersion !== bodyRecordWrites()) continue
    const dropBody = consentEpoch !== currentConsentEpoch()
    const pref = getActivityPref()
    const summary = assembleRaw({ alarm, butler, st, perm, pref, consentEpoch, ledgerVersion, dropBody })
    // An action that ended meanwhile may have changed what was read before it.
    if (round === currentCacheRound()) setSummaryCache(identity, summary)
    return summary
  }
  return null
}

export type RequestContext = Awaited<ReturnType<typeof buildClientSummary>>

/** What the phone knows and may share for one turn about `text`. */
export async function buildClientSummary(user: Someone, text = '') {
  const identity = identityOf(user)
  // The first look into the book counts as news of it, and would keep the summary from being stored.
  await Promise.all([whenLoaded(), whenStyleLoaded(), peekButler(identity).catch(() => null)])
  const summary = getSummaryCache(identity) ?? (await assemble(user))
  // A user about whom nothing could be read counts as a paused minor: no body data goes out, and nobody asks for any.
  const known = summary ?? { ...assembleRaw({ pref: getActivityPref() }), minor: true, paused: true }
  const trimmed = trimForRequest(known, text, { openCoachingSession, coachingOpen })
  return withRecentActions({ ...trimmed, ...styleContext(identity, summary !== null) }, recentActionsFor(identity))
}
