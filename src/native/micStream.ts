/*
 * Offers the native microphone component as a `MicStream`: calls go down to it, and its events
 * come back with their fields checked. Starting also opens a recording in the sound session, and
 * `endRecording` holds the function that closes it until a stop or the next start.
 */
import { NativeEventEmitter, NativeModules } from 'react-native'
import { quietlyAsync } from '@/lib/quietly'
import { fieldsOf, numberOf, textOf } from '@/lib/shape'
import { session } from '@/platform/sound/session'
import type { MicStream, MicStreamBridge } from './contract'

const bridge: MicStreamBridge | null = NativeModules.LanheMicStream ?? null
const events = bridge?.addListener ? new NativeEventEmitter(NativeModules.LanheMicStream) : null

const on = (event: string, listener: (fields: Record<string, unknown>) => void) =>
  events?.addListener(event, (fields) => listener(fieldsOf(fields))) ?? { remove: () => {} }

let endRecording = () => {}

export const micStream: MicStream = {
  available: bridge !== null,
  canWarm: Boolean(bridge?.warm),
  warm: (sampleRate = 16_000, chunkMs = 100) =>
    quietlyAsync(() => (bridge?.warm ? bridge.warm(sampleRate, chunkMs) : Promise.resolve(false))),
  start: async (sampleRate = 16_000, chunkMs = 100) => {
    if (!bridge) throw new Error('no_mic_module')
    // A second start without a stop closes the earlier recording first.
    endRecording()
    endRecording = session.record()
    return bridge.start(sampleRate, chunkMs)
  },
  // `finally` gets the function held at the time of the call, so a start made while this stop is
  // still running keeps its own recording.
  stop: () => quietlyAsync(() => (bridge ? bridge.stop() : Promise.resolve(false))).finally(endRecording),
  release: () => quietlyAsync(() => (bridge?.release ? bridge.release() : bridge?.stop())),
  onPcm: (listener) =>
    on('pcm', ({ data, level }) =>
      listener({ data: textOf(data), level: typeof level === 'number' ? numberOf(level) : null }),
    ),
  onError: (listener) => on('error', ({ code }) => listener({ code: textOf(code) })),
}
