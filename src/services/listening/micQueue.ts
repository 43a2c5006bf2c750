import { ToldError } from '@/lib/errorText'
import { files } from '@/platform/files'
import { audio } from '@/platform/sound/audio'
import type { Recorder } from '@/platform/sound/contract'
import { microphone } from '@/platform/sound/microphone'
import { askMic } from './askMic'
import { setMicOpen } from './openMic'
import { createRecQueue, type RecorderPort, type RecQueue } from './recQueue'

export interface MicQueue extends RecQueue {
  /** Ends the recording and gives it as base64. Its file is deleted, whatever becomes of the reading. */
  take(): Promise<string>
  /** False also when the recorder has stopped by itself. */
  isRecording(): boolean
  /** Loudness in dB while recording. */
  level(): number | null
  /** Gives the recorder back to the phone, once nothing records. The next start makes another. */
  free(): void
}

/**
 * The recorder queue on the phone's own microphone. `reason` tells the user what it is for. Whoever sets `givesWay`
 * stops recording while the app speaks; for all others the app waits.
 */
export function createMicQueue(
  reason?: string,
  requestPermission: RecorderPort['requestPermission'] = () => askMic(reason),
  givesWay = false,
): MicQueue {
  const me = {}
  let recorder: Recorder | undefined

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
    requestPermission,
    setRecording: (recording) => {
      setMicOpen(me, recording, givesWay)
      return audio.setMode({ recording, playsInSilentMode: true })
    },
    discard: files.remove,
  })

  async function take() {
    // A phone call pauses an iPhone's recorder. What was said after that may take back what was said before.
    const isWhole = recorder?.recording
    let recording = ''
    await queue.finish(
      async (uri) => {
        recording = await files.readBase64(uri).finally(() => files.remove(uri).catch(() => {}))
      },
      { release: true },
    )
    if (!recording || !isWhole) throw new ToldError('没录上')
    return recording
  }

  return Object.assign(queue, {
    take,
    isRecording: () => recorder?.recording ?? false,
    level: () => recorder?.level() ?? null,
    free: () => {
      recorder?.remove()
      recorder = undefined
    },
  })
}
