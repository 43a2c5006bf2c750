import { showStoredUiSpec } from '@/companion/look/lookStore'
import { getActivityPref, petText } from '@/companion/mascot/activity'
import { setFaceLogOwner } from '@/companion/mascot/faceLog'
import { auth } from '@/services/account/auth'
import { identityOf } from '@/services/account/identity'
import { setNativeSources } from '@/services/nativeBridge/nativeBridge'

/** Connects modules that must not know each other. Called once, before anything is drawn. */
export function connect() {
  setNativeSources({ call: () => getActivityPref().call, petText })

  let owner: string | undefined
  const followUser = () => {
    const { user } = auth.getSnapshot()
    if (identityOf(user) === owner) return
    owner = identityOf(user)
    setFaceLogOwner(user?.id)
    void showStoredUiSpec(user)
  }
  followUser()
  auth.subscribe(followUser)
}
