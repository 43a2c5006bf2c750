import { createMicQueue } from '@/services/listening/micQueue'
import { speech } from '@/services/speaking/speech'
import { createVad, METER_EVERY_MS } from './vad'

interface Listeners {
  /** Someone began to speak, or it turned out to be no speech. */
  onVoice(speaking: boolean): void
  /** From this call on the ear is closed, and so it is after the two below. The recording is base64. */
  onUtterance(recording: Promise<string>): void
  onNoMeter(): void
  onFailure(error: unknown): void
}

/**
 * The microphone of the loop: records until somebody has said something. It stays shut while the app
 * itself speaks, or "your meal is ready" would be sent as the user's words.
 */
export function createEar({ onVoice, onUtterance, onNoMeter, onFailure }: Listeners) {
  // The call asked for the permission before it rang.
  const mic = createMicQueue(undefined, async () => ({ granted: true }), true)
  let opening: object | null = null
  let meterTimer: ReturnType<typeof setTimeout> | undefined

  function open() {
    if (opening) return
    const mine = {}
    opening = mine
    record(() => opening === mine)
  }

  function record(wanted: () => boolean) {
    if (speech.isSounding()) {
      meterTimer = setTimeout(() => record(wanted), METER_EVERY_MS)
      return
    }
    mic
      .start(() => (wanted() ? 'record' : 'cancel'))
      .then(
        () => wanted() && watchMeter(createVad(Date.now())),
        (error) => wanted() && fail(error),
      )
  }

  function watchMeter(vadTick: ReturnType<typeof createVad>) {
    meterTimer = setTimeout(() => {
      // A browser opens its microphone late and fails without a word; a phone gives it away to a real call.
      if (!mic.isRecording()) return fail(new Error('the recorder has stopped'))
      if (speech.isSounding()) return beginAnew()
      watchMeter(vadTick)
      const event = vadTick(mic.level(), Date.now())
      if (event === 'began' || event === 'dropped') onVoice(event === 'began')
      else if (event === 'ended') {
        stopWatching()
        onUtterance(mic.take())
      } else if (event === 'idle') beginAnew()
      else if (event === 'no-meter') {
        void close()
        onNoMeter()
      }
    }, METER_EVERY_MS)
  }

  function beginAnew() {
    void close()
    onVoice(false)
    open()
  }

  function stopWatching() {
    opening = null
    clearTimeout(meterTimer)
  }

  /** What was recorded so far is deleted. */
  function close(): Promise<void> {
    stopWatching()
    return mic.abort()
  }

  function fail(error: unknown) {
    void close()
    onFailure(error)
  }

  return { open, close, free: () => close().then(mic.free) }
}
