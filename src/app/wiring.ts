import { showStoredUiSpec } from '@/companion/look/lookStore'
import { getActivityPref, petText } from '@/companion/persona/activity'
import { auth } from '@/services/auth'
import { setFaceLogOwner } from '@/services/faceLog'
import { identityOf } from '@/services/identity'
import { setNativeSources } from '@/services/nativeBridge'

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
