import { transcribe } from '@/api/transcribe'
import { createStore, type Readable } from '@/lib/store'
import { speech } from '@/services/speaking/speech'
import { createMicQueue } from './micQueue'

// Hold a button, speak, get the words. The recording is deleted as soon as it was read, whatever
// becomes of it. This is the plain form; the talk bar, which streams while the finger is down, is built on `ptt`.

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
  const queue = createMicQueue(reason)
  let current: { held: boolean } | null = null

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    press: async () => {
      if (state.getSnapshot() === 'recording' || state.getSnapshot() === 'hearing') return 'dropped'
      const mine = { held: true }
      current = mine
      const isCurrent = () => current === mine
      state.set('starting')
      // A voice that still speaks would be recorded too.
      speech.stop()
      try {
        const outcome = await queue.start(() => (isCurrent() && mine.held ? 'record' : 'cancel'))
        if (isCurrent() && mine.held && outcome === 'record') {
          state.set('recording')
          return 'recording'
        }
        if (outcome === 'record') await queue.abort()
        if (isCurrent()) state.set('idle')
        // The system's question takes the press away, too, and a no to it is told all the same.
        if (outcome === 'denied') return 'denied'
        return isCurrent() ? 'early' : 'dropped'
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
        const recording = await queue.take().catch((error) => {
          if (current === mine) throw error
          return ''
        })
        if (current !== mine) return null
        return (await transcribe(recording, 'm4a')).trim()
      } finally {
        if (current === mine) state.set('idle')
      }
    },

    cancel: () => {
      current = null
      state.set('idle')
      void queue.abort().then(() => {
        if (!current) queue.free()
      })
    },

    level: () => (state.getSnapshot() === 'recording' ? queue.level() : null),
  }
}
