import { petText } from '@/companion/mascot/activity'
import { shakeLine } from '@/companion/mascot/shake'
import { type BodyPart, createTouchAnswers } from '@/companion/mascot/touchZones'
import { haptics } from '@/platform/haptics'
import { identityNow } from '@/services/account/auth'
import type { Scene } from './scene'
import { award } from './skillIntents'
import { stopRecorder } from './voice'

/** How long a reaction without a line lasts. */
const SILENT_MS = 2000

/** What the mascot does when it is touched or shaken. `stir` hears of every touch. */
export function createReactions({ state, voice, tell }: Scene, stir: () => void) {
  const answerTo = createTouchAnswers()
  let lastShakeLine = ''

  return {
    touch(part: BodyPart, hold = false) {
      stir()
      tell.hush()
      // A tap while it speaks only asks it to stop.
      if (!hold && state.phase() === 'speaking') {
        state.pose({ face: 'listen' })
        return voice.listenAfterGuard()
      }
      const { face, vibration, line } = answerTo(part, hold)
      void stopRecorder(state)
      award('touch', identityNow())
      haptics.vibrate(vibration)
      state.change({ bounceKey: state.getSnapshot().bounceKey + 1 })
      // No laughing above the hotline.
      if (tell.keepsText()) {
        state.pose({ phase: 'off' })
        return voice.holdFace('listen', SILENT_MS)
      }
      voice.speakText({ text: line, hold: face, pose: { phase: 'speaking' } }, voice.rest)
    },

    shaken() {
      lastShakeLine = shakeLine(lastShakeLine)
      state.change({ wobbleKey: state.getSnapshot().wobbleKey + 1 })
      if (!tell.keepsText()) tell.sayLocal({ shown: petText(lastShakeLine) }, 'ouch')
    },
  }
}
