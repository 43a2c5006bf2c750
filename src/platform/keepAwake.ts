import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import { createChain } from '@/lib/chain'
import type { KeepAwake } from './contract'

const TAG = 'open-screen'

const inTurn = createChain()
let holds = 0

/**
 * Android may make the app's window anew, and the new one knows nothing of what was asked of the old. The library
 * asks a window only with its first tag: so there is one tag for all, and it is taken anew each time.
 */
const renew = () =>
  void inTurn(async () => {
    await deactivateKeepAwake(TAG)
    if (holds) await activateKeepAwakeAsync(TAG)
  }).catch(() => {})

export const keepAwake: KeepAwake = {
  hold: () => {
    holds++
    renew()
    return () => {
      holds--
      renew()
    }
  },
}
