import { forgetLedger } from '@/companion/actions/executor/ledger'
import { setStylePref } from '@/companion/actions/replyStyle'
import { forgetButler } from '@/companion/butler/butlerBook'
import { stopSlimRemind } from '@/companion/coach/slimRemind'
import { forgetSlim, readSlimTyped } from '@/companion/coach/slimStore/slimStore'
import { forgetUiSpec } from '@/companion/look/lookStore'
import { forgetFaceLog } from '@/companion/mascot/faceLog'
import { forgetPhoneNotes } from '@/companion/notes/phoneNotes/phoneNotes'
import { forgetBadges } from '@/companion/persona/seenBadges'
import { forgetSkills } from '@/companion/skills/skillsStore'
import { forgetHalfWritten } from '@/screens/Checkin/halfWritten'
import type { Identity, Someone } from '@/services/account/identity'
import { pendingOrders } from '@/services/ordering/checkout/pendingOrders'
import { withdrawPromoExpiryReminders } from '@/services/promotions/expiryReminders'
import { forgetRemindersOf } from '@/services/reminders/handOver'
import { forgetPreOrders } from '@/services/reminders/preOrders'

// Removes a deleted account's data from the phone; this code is loaded only then. Each store removes its own keys,
// after the writes that it has begun. The phone's settings and alarms belong to nobody, and stay.

/** All users share one weigh-in reminder: it goes only if this account has a body record, which is removed last. */
async function forgetBody(user: Someone) {
  const hasRecord = (await readSlimTyped(user)).status !== 'absent'
  if (hasRecord && (await stopSlimRemind()).state === 'residue') throw new Error('reminders_left')
  await forgetSlim(user)
}

/** Rejects when something stayed, once every store has had its try. It may be run again. */
export async function forgetAccountData(identity: Identity): Promise<void> {
  const [, id] = /^u:(.+)/.exec(identity) ?? []
  if (!id) return
  const removals = [
    forgetBody({ id }),
    forgetButler(identity),
    forgetPhoneNotes(identity),
    forgetSkills(identity),
    forgetBadges(identity),
    forgetUiSpec({ id }),
    forgetLedger(identity),
    forgetFaceLog(identity),
    forgetHalfWritten(identity),
    setStylePref(identity, { brief: false }),
    pendingOrders.discard(id),
    forgetPreOrders(),
    forgetRemindersOf(identity),
    withdrawPromoExpiryReminders(),
  ]
  await Promise.allSettled(removals)
  await Promise.all(removals)
}
