import { clearOrigin } from '@/api/track'
import { showStoredUiSpec } from '@/companion/look/lookStore'
import { getActivityPref, petText } from '@/companion/mascot/activity'
import { setFaceLogOwner } from '@/companion/mascot/faceLog'
import { clearAllergyGuard } from '@/companion/safety/dairyGuard'
import { clearSafetyState, moveSafetyState } from '@/companion/safety/safetyState'
import { auth, onAccountDeleted, onSignOut } from '@/services/account/auth'
import { GUEST, identityOf } from '@/services/account/identity'
import { setNativeSources } from '@/services/nativeBridge/nativeBridge'
import { forgetOrderingWithAccount } from '@/services/ordering/accountData'
import { followLate, inBackground, runLate } from './runLate'

/** What the phone knew of a member's basket must not go out with the next one's order. */
function forgetBasketDetails() {
  clearOrigin()
  void inBackground((jobs) => jobs.forgetOpts())
}

/** Connects modules that must not know each other. Called once, before anything is drawn. */
export function connect() {
  setNativeSources({
    call: () => getActivityPref().call,
    petText,
    alarmPlan: () => runLate((jobs) => jobs.peekAlarm()),
    weatherLine: () => runLate((jobs) => jobs.todaysWeather()),
    butlerNotes: (identity) => runLate((jobs) => jobs.notesOf(identity)),
    onAlarmChange: (listener) => followLate((jobs) => jobs.onAlarmChanged(listener)),
    onButlerChange: (listener) => followLate((jobs) => jobs.subscribeButler(listener)),
  })
  // What 豆卷 has learnt of the one who signs out must not colour its talk with the next.
  onSignOut((identity) => {
    clearSafetyState(identity)
    clearSafetyState(GUEST)
    clearAllergyGuard()
  })
  forgetOrderingWithAccount()
  auth.session.subscribe(() => auth.session.getSnapshot() && void inBackground((jobs) => jobs.startOutbox()))
  onAccountDeleted((identity) => runLate((jobs) => jobs.forgetDraftsOf(identity)))
  onAccountDeleted((identity) => import('./accountData').then((file) => file.forgetAccountData(identity)))

  let owner: string | undefined
  let reminded: string | undefined
  const followUser = () => {
    const { user } = auth.getSnapshot()
    if (user && identityOf(user) !== reminded) {
      reminded = identityOf(user)
      void inBackground((jobs) => jobs.handRemindersTo(identityOf(user)))
    }
    if (identityOf(user) === owner) return
    if (owner && owner !== GUEST) forgetBasketDetails()
    if (owner === GUEST) moveSafetyState(GUEST, identityOf(user))
    owner = identityOf(user)
    setFaceLogOwner(user?.id)
    void showStoredUiSpec(user)
  }
  followUser()
  auth.subscribe(followUser)
}
