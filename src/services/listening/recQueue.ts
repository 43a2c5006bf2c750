import { createChain } from '@/lib/chain'
import { quietlyAsync } from '@/lib/quietly'

// Holding, releasing, tapping and leaving a screen arrive faster than a recorder can be switched on
// and off. The queue runs every start, finish and abort strictly one after another.

export interface RecorderPort {
  recorder: {
    prepare(): Promise<void>
    record(): void
    stop(): Promise<void>
    /** Address of the last recorded file. */
    readonly uri: string | null
  }
  requestPermission(): Promise<{ granted: boolean }>
  /** Puts the phone's audio mode into recording or out of it. */
  setRecording(on: boolean): Promise<void>
  onDenied?(): void
  /** Deletes a recording that nobody takes. One that `finish` hands on is its taker's to delete. */
  discard(uri: string): Promise<void>
}

export type PressState = 'record' | 'locked' | 'cancel'

export interface RecQueue {
  /** The microphone is on for this queue. */
  readonly owned: boolean
  /**
   * Starts recording unless `check` answers "cancel". It is asked again after every step that takes
   * time, since the press that it describes may have ended meanwhile.
   */
  start(check: () => PressState): Promise<PressState | 'denied'>
  /**
   * Stops recording and hands the file on; does nothing when nothing was recorded. `release` also
   * leaves the recording mode; without it the next recording starts sooner.
   */
  finish(onFile?: ((uri: string) => unknown) | null, options?: { release?: boolean }): Promise<void>
  /** Stops recording without handing the file on. */
  abort(): Promise<void>
}

export function createRecQueue(port: RecorderPort): RecQueue {
  const { recorder, requestPermission, setRecording, onDenied } = port
  const inTurn = createChain()
  let owned = false
  /** The last recording handed on. Its taker may still need it when the recorder names it again. */
  let taken: string | null = null
  /** The recording mode was left on for a next recording, which may never come. */
  let between = false

  const stop = () => quietlyAsync(() => recorder.stop())
  const release = async () => {
    between = false
    await quietlyAsync(() => setRecording(false))
  }
  const drop = async () => {
    await stop()
    await release()
    const { uri } = recorder
    if (uri && uri !== taken) await quietlyAsync(() => port.discard(uri))
  }

  return {
    get owned() {
      return owned
    },
    start: (check) =>
      inTurn(async () => {
        if (check() === 'cancel') return 'cancel'
        const permission = await requestPermission()
        if (permission?.granted !== true) {
          onDenied?.()
          return 'denied'
        }
        if (check() === 'cancel') {
          await release()
          return 'cancel'
        }
        try {
          await setRecording(true)
          if (check() === 'cancel') {
            await release()
            return 'cancel'
          }
          await recorder.prepare()
          const answer = check()
          if (answer === 'cancel') {
            await drop()
            return 'cancel'
          }
          recorder.record()
          owned = true
          return answer
        } catch (error) {
          // A recorder that was readied but did not start would keep the microphone.
          await drop()
          throw error
        }
      }),
    finish: (onFile, { release: releases = false } = {}) =>
      inTurn(async () => {
        if (!owned) return releases && between ? release() : undefined
        owned = false
        if (!onFile) return drop()
        await stop()
        const { uri } = recorder
        taken = uri
        between = true
        if (releases) await release()
        if (uri) await onFile(uri)
      }),
    abort: () =>
      inTurn(async () => {
        if (!owned) return between ? release() : undefined
        owned = false
        await drop()
      }),
  }
}

/** Whether a long dictation may go on with its next recording: it is the same session, still open and in talk mode. */
export const mayStartRecording = (now: {
  sess: number
  curSess: number
  mounted: boolean
  active: boolean
  mode: string
  recMode: string
}): boolean => now.sess === now.curSess && now.mounted && now.active && now.mode === 'talk' && now.recMode !== 'idle'

/** A shorter touch is a tap. */
export const TAP_MS = 400

/** What a press wants once the microphone is ready. A short tap locks recording on where that is allowed. */
export function afterMicReady({
  released,
  pressAt,
  releasedAt,
  tapMs = TAP_MS,
  allowLock = true,
}: {
  released: boolean
  pressAt: number
  releasedAt: number
  tapMs?: number
  allowLock?: boolean
}): PressState {
  if (!released) return 'record'
  return allowLock && releasedAt - pressAt < tapMs ? 'locked' : 'cancel'
}
