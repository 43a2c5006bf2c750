import { audio } from '@/platform/audio'
import type { AudioPlayer } from '@/platform/contract'
import connectSound from '../../../../assets/connect.wav'

// Where the conversation meets a voice call. A chat that is given no call has none: a text that asks for
// one goes to the server like any other.

/** What the conversation asks of a call. The call itself sets the input mode "call" while it shows. */
export interface ChatCall {
  start(): void
  /** Ends a call that runs or is starting; without one it does nothing. */
  hangup(): void
  /** Its permission dialogs send the app to the background, which is then no reason to stop. */
  asksPermission(): boolean
  /** A real-time room is starting or live: the server speaks, and the chat does not. */
  inRoom(): boolean
  /** The record-and-reply loop runs and its microphone is not muted. */
  mayListen(): boolean
  listen(): void
  isRecording(): boolean
}

export const asksForCall = (text: string): boolean => /^(?:语音|说话|通话)/.test(text)

export const asksToType = (heard: string): boolean => heard.length <= 10 && /打字|键盘|文字|安静/.test(heard)

const BEFORE_CUE_MS = 450
const AFTER_CUE_MS = 350
const CUE_VOLUME = 0.22

/** Hands the word back to the user in the record-and-reply call: a pause, a soft cue, then the microphone. */
export function createListeningCue(call: Pick<ChatCall, 'mayListen' | 'listen'>) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let player: AudioPlayer | undefined

  function cancel() {
    clearTimeout(timer)
    player?.remove()
    player = undefined
  }

  function after(ms: number, step: () => void) {
    timer = setTimeout(() => call.mayListen() && step(), ms)
  }

  function sound() {
    try {
      player = audio.createPlayer(connectSound)
      player.volume = CUE_VOLUME
      player.play()
    } catch {
      // The call goes on without its cue.
    }
  }

  function start() {
    cancel()
    after(BEFORE_CUE_MS, () => {
      sound()
      after(AFTER_CUE_MS, () => call.listen())
    })
  }

  return { start, cancel }
}
