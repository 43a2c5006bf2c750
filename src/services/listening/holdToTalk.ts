import { transcribe } from '@/api/transcribe'
import { ToldError } from '@/lib/errorText'
import { createStore, type Readable } from '@/lib/store'
import { audio } from '@/platform/audio'
import type { Recorder } from '@/platform/contract'
import { files } from '@/platform/files'
import { microphone } from '@/platform/microphone'
import { speech } from '@/services/speaking/speech'
import { askMic } from './askMic'
import { createRecQueue } from './recQueue'

// Hold a button, speak, get the words. The recording is deleted as soon as it was read, whatever
// becomes of it.

/** "hearing" is the time in which speech becomes text. */
export type HoldState = 'idle' | 'starting' | 'recording' | 'hearing'

export interface HoldToTalk extends Readable<HoldState> {
  /**
   * "early": the button was let go before the microphone was ready, so nothing was recorded.
   * "dropped": a later press or `cancel` took this one's place. Rejects when the recorder does not start.
   */
  press(): Promise<'recording' | 'early' | 'denied' | 'dropped'>
  /** The words, "" when none were understood, null when nothing was recorded or `cancel` came between. */
  release(): Promise<string | null>
  /** Ends whatever runs and frees the microphone; nothing is sent. */
  cancel(): void
  /** Loudness in dB while recording. */
  level(): number | null
}

/** `reason` tells the user what the microphone is for when the system has to be asked. */
export function createHoldToTalk(reason?: string): HoldToTalk {
  const state = createStore<HoldState>('idle')
  let recorder: Recorder | undefined
  let current: { held: boolean } | null = null

  const queue = createRecQueue({
    recorder: {
      prepare: () => {
        recorder ??= microphone.createRecorder({ metering: true })
        return recorder.prepare()
      },
      record: () => recorder?.record(),
      stop: async () => recorder?.stop(),
      get uri() {
        return recorder?.uri ?? null
      },
    },
    requestPermission: () => askMic(reason),
    setRecording: (recording) => audio.setMode({ recording, playsInSilentMode: true }),
    discard: files.remove,
  })

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    press: async () => {
      if (state.getSnapshot() === 'recording' || state.getSnapshot() === 'hearing') return 'dropped'
      const mine = { held: true }
      current = mine
      const isCurrent = () => current === mine
      state.set('starting')
      // What still speaks would be recorded too.
      speech.stop()
      try {
        const outcome = await queue.start(() => (isCurrent() && mine.held ? 'record' : 'cancel'))
        if (isCurrent() && mine.held && outcome === 'record') {
          state.set('recording')
          return 'recording'
        }
        if (outcome === 'record') await queue.abort()
        if (!isCurrent()) return 'dropped'
        state.set('idle')
        return outcome === 'denied' ? 'denied' : 'early'
      } catch (error) {
        if (!isCurrent()) return 'dropped'
        state.set('idle')
        throw error
      }
    },

    release: async () => {
      const mine = current
      if (mine) mine.held = false
      if (state.getSnapshot() !== 'recording') return null
      state.set('hearing')
      try {
        let recording = ''
        await queue.finish(
          async (uri) => {
            recording = await files.readBase64(uri).finally(() => files.remove(uri).catch(() => {}))
          },
          { release: true },
        )
        if (current !== mine) return null
        if (!recording) throw new ToldError('没录上')
        return (await transcribe(recording, 'm4a')).trim()
      } finally {
        if (current === mine) state.set('idle')
      }
    },

    cancel: () => {
      current = null
      state.set('idle')
      void queue.abort().then(() => {
        if (current) return
        recorder?.remove()
        recorder = undefined
      })
    },

    level: () => (state.getSnapshot() === 'recording' ? (recorder?.level() ?? null) : null),
  }
}
