import { logEvent } from '@/api/track'
import type { InputMode } from '@/companion/turn/talkStates'
import { errorText } from '@/lib/errorText'
import { fixedLine } from '@/lib/fixedLine'
import { messageOf } from '@/lib/messageOf'
import { speech } from '@/services/speaking/speech'
import type { Sounds } from '../sounds'
import type { Surroundings, Way } from '../way'
import { createEar } from './ear'

const GREETING = fixedLine('我是豆卷，草原来的。说吧，想吃啥？')
const RESUMED_GREETING = fixedLine('网络切换了一下，接着说就行。')
const NO_METER_LINE = '这台手机不支持自动听音，按住下面的按钮跟我说吧。'

const BEFORE_CUE_MS = 450
const AFTER_CUE_MS = 350

export interface LoopWay extends Way {
  /** `resumed`: the call had been live in the room. */
  greet(resumed: boolean): void
  listen(): void
  listenAfterCue(): void
  stopListening(): void
}

interface OfCall {
  isMuted(): boolean
  sounds: Sounds
  /** Ends the call, and says why. */
  giveUp(line: string, inputMode: InputMode): void
}

/** The call on the phone alone: record an utterance, have the chat answer it aloud, listen again. */
export function createLoopWay(chat: Surroundings['chat'], { isMuted, sounds, giveUp }: OfCall): LoopWay {
  let cueTimer: ReturnType<typeof setTimeout> | undefined

  const ear = createEar({
    onVoice(speaking) {
      if (speaking) chat.captions.change({ userSubtitle: '', aiSubtitle: '' })
      chat.state.change({ indicator: speaking ? 'hearing' : 'listening' })
    },
    onUtterance(recording) {
      // The turn reports a failed recording. An overtaken turn never asks for it, and nobody would catch the error.
      recording.catch(() => {})
      chat.state.change({ indicator: 'thinking' })
      void chat.sendRecording(() => recording)
    },
    onNoMeter() {
      logEvent('vad_no_metering', 'fallback to ptt')
      giveUp(NO_METER_LINE, 'ptt')
    },
    onFailure(error) {
      logEvent('mic_start_fail', messageOf(error))
      giveUp(`麦克风起不来(${errorText(error, '录音没能开始')})，先用打字吧`, 'text')
    },
  })

  const userHasWord = () => ['listening', 'hearing'].includes(chat.state.getSnapshot().indicator)

  /** It is the user's turn to speak. Also set while muted, so that unmuting opens the microphone. */
  function listen() {
    clearTimeout(cueTimer)
    // The rest of a chime, a finger's breadth from the microphone, would pass for speech.
    sounds.stop()
    chat.state.change({ indicator: 'listening' })
    if (isMuted()) void ear.close()
    else ear.open()
  }

  function stopListening() {
    clearTimeout(cueTimer)
    void ear.close()
  }

  return {
    listen,
    stopListening,

    greet(resumed) {
      const greeting = resumed ? RESUMED_GREETING : GREETING
      chat.captions.change({ aiSubtitle: greeting })
      chat.speak(greeting)
    },

    listenAfterCue() {
      stopListening()
      cueTimer = setTimeout(() => {
        // A pickup number, say, that the answer had cut off.
        if (speech.isSounding()) return this.listenAfterCue()
        if (!isMuted()) sounds.cue()
        cueTimer = setTimeout(listen, AFTER_CUE_MS)
      }, BEFORE_CUE_MS)
    },

    followMute() {
      // While the companion thinks or speaks, the microphone is closed either way.
      if (userHasWord()) listen()
    },

    bargeIn() {
      chat.interrupt()
      listen()
    },

    stop() {
      clearTimeout(cueTimer)
      return ear.free().catch(() => {})
    },
  }
}
