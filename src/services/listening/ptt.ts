import { fieldsOf, textOf } from '@/lib/shape'
import { setMicOpen } from './openMic'

// Push to talk: one press of a talk button becomes one text or one line of failure. It knows nothing of
// microphones, files or servers; whoever makes it hands in the five operations that do.

export type PttState = 'idle' | 'arming' | 'rec' | 'uploading'

export const MSG = Object.freeze({
  short: '按住久一点说哦',
  cut: '话说到一半断了，没发出去。再说一遍？',
  noMic: '没有麦克风权限，去设置里打开，或点左边小键盘打字',
  micFail: '麦克风起不来，再按一次试试',
  empty: '没听清，再说一遍？',
  timeout: '网络有点慢，没听写出来，再说一遍？',
  net: '网络打了个盹，再说一遍？',
  noAi: '要先同意用 AI，豆卷才听得懂',
})

export interface Timers {
  set(run: () => void, ms: number): unknown
  clear(timer: unknown): void
}

const platformTimers: Timers = {
  set: (run, ms) => setTimeout(run, ms),
  clear: (timer) => clearTimeout(timer as ReturnType<typeof setTimeout>),
}

/** A press as its operations see it. */
export interface Press {
  /** The finger is down, and neither a cancel nor a later press has ended this one. */
  readonly held: boolean
}

export interface PttOptions<Audio> {
  /** Readies the recorder; fails with the code "no_permission" when the microphone may not be used. */
  prepare(press: Press): Promise<unknown> | unknown
  start(press: Press): Promise<unknown> | unknown
  stop(press: Press): Promise<unknown> | unknown
  readAudio(press: Press): Promise<Audio> | Audio
  transcribe(audio: Audio, press: Press): Promise<string | null | undefined> | string | null | undefined
  /** The press ended before its audio was read: what it recorded and still holds can go. */
  discard?(press: Press): void
  onState?(state: PttState): void
  onText?(text: string): void
  onError?(message: string): void
  onLog?(event: string, detail: string): void
  now?(): number
  timers?: Timers
  /** Shortest accepted hold, counted from the touch. */
  minMs?: number
  prepareTimeoutMs?: number
  startTimeoutMs?: number
  stopTimeoutMs?: number
  /** The least time for a transcription; a long recording gets more. */
  transcribeTimeoutMs?: number
}

export interface Ptt {
  readonly state: PttState
  /** True once it records. If the finger is up again by then, the press ends here, with the result that `up` gives. */
  down(): Promise<boolean>
  /** True when a text was handed over. */
  up(): Promise<boolean>
  cancel(): void
}

/** Bounds the wait, not the work. Unlike `timeLimit` it runs on the timers that a press is handed. */
export function withTimeout<T>(work: Promise<T> | T, ms: number, code: string, timers = platformTimers): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = timers.set(() => reject(Object.assign(new Error(code), { code })), ms)
    Promise.resolve(work)
      .finally(() => timers.clear(timer))
      .then(resolve, reject)
  })
}

/** Starts the work at once and turns a throw into a rejection. */
const attempt = <T>(work: () => Promise<T> | T): Promise<T> => new Promise((resolve) => resolve(work()))

const codeOf = (error: unknown): string => textOf(fieldsOf(error).code)

function unheardLine(code: string): string {
  if (code === 'AI_CONSENT_REQUIRED') return MSG.noAi
  return code.includes('timeout') ? MSG.timeout : MSG.net
}

const detailOf = (error: unknown): string => codeOf(error) || String(fieldsOf(error).message || error)

interface ActivePress {
  held: boolean
  pressedAt: number
  recordingAt: number
}

export function createPtt<Audio>(options: PttOptions<Audio>): Ptt {
  const {
    now = Date.now,
    timers = platformTimers,
    minMs = 400,
    prepareTimeoutMs = 4000,
    startTimeoutMs = 3000,
    stopTimeoutMs = 3000,
    transcribeTimeoutMs = 10_000,
  } = options

  let state: PttState = 'idle'
  /** The press that may still change the state and report; any other is over. */
  let current: ActivePress | null = null
  /** The press that has the recorder, from its `prepare` until its `stop`. */
  let owner: ActivePress | null = null
  /** Settles when no earlier press is preparing, starting or stopping the recorder. */
  let busy: Promise<void> | null = null

  const go = (next: PttState) => {
    if (state === next) return
    state = next
    setMicOpen(options, next === 'arming' || next === 'rec')
    options.onState?.(next)
  }
  const log = (event: string, error: unknown) => options.onLog?.(event, detailOf(error))

  /** Keeps the next press from the recorder until this work has settled. */
  function occupy<T>(work: Promise<T>): Promise<T> {
    const free = Promise.allSettled([busy, work]).then(() => {
      if (busy === free) busy = null
    })
    busy = free
    return work
  }

  function end(press: ActivePress) {
    press.held = false
    if (current !== press) return
    current = null
    go('idle')
  }

  async function stopRecorder(press: ActivePress, onFailure: (error: unknown) => void = () => {}) {
    const stopping = attempt(() => options.stop(press))
    await withTimeout(stopping, stopTimeoutMs, 'stop_timeout', timers).catch(onFailure)
    if (owner === press) owner = null
  }

  async function silence(press: ActivePress) {
    await stopRecorder(press)
    options.discard?.(press)
  }

  /** A `start` that was given up may still switch the microphone on. */
  async function silenceLate(press: ActivePress) {
    while (busy) await busy
    if (!owner) await occupy(silence(press))
  }

  /** True when the recorder runs for this press. */
  async function arm(press: ActivePress): Promise<boolean> {
    const giveUp = (message: string) => {
      if (owner === press) owner = null
      const told = current === press
      // First: `discard` leaves the recording mode only for a press that is over.
      end(press)
      options.discard?.(press)
      if (told) options.onError?.(message)
      return false
    }

    owner = press
    try {
      await withTimeout(
        attempt(() => options.prepare(press)),
        prepareTimeoutMs,
        'prepare_timeout',
        timers,
      )
    } catch (error) {
      if (current === press) log('ptt_prepare_fail', error)
      return giveUp(codeOf(error) === 'no_permission' ? MSG.noMic : MSG.micFail)
    }
    if (!press.held) return giveUp(MSG.short)

    const starting = attempt(() => options.start(press))
    try {
      await withTimeout(starting, startTimeoutMs, 'start_timeout', timers)
    } catch (error) {
      starting.then(
        () => silenceLate(press),
        () => {},
      )
      if (current === press) log('ptt_start_fail', error)
      return giveUp(MSG.micFail)
    }
    if (current !== press) {
      await silence(press)
      return false
    }
    press.recordingAt = now()
    go('rec')
    return true
  }

  async function hear(press: ActivePress): Promise<string> {
    const audio = await withTimeout(
      attempt(() => options.readAudio(press)),
      stopTimeoutMs,
      'read_timeout',
      timers,
    )
    if (current !== press) return ''
    const recordedMs = Math.max(0, now() - press.recordingAt)
    const budget = Math.max(transcribeTimeoutMs, Math.round(recordedMs * 0.6) + 4000)
    const text = await withTimeout(
      attempt(() => options.transcribe(audio, press)),
      budget,
      'asr_timeout',
      timers,
    )
    return (text ?? '').trim()
  }

  async function release(press: ActivePress): Promise<boolean> {
    if (state !== 'rec' || current !== press) return false
    const heldMs = now() - press.pressedAt
    go('uploading')
    await occupy(stopRecorder(press, (error) => log('ptt_stop_fail', error)))
    if (current !== press || heldMs < minMs) {
      options.discard?.(press)
      if (current === press) options.onError?.(MSG.short)
      end(press)
      return false
    }

    let text = ''
    let failure: string = MSG.empty
    try {
      text = await hear(press)
    } catch (error) {
      if (current === press) log('ptt_asr_fail', error)
      failure = unheardLine(codeOf(error))
    }
    if (current !== press) return false
    try {
      if (text) options.onText?.(text)
      else options.onError?.(failure)
    } finally {
      end(press)
    }
    return text !== ''
  }

  async function down(): Promise<boolean> {
    if (state === 'rec') return false
    if (current) {
      options.onLog?.('ptt_supersede', state)
      end(current)
    }
    const press: ActivePress = { held: true, pressedAt: now(), recordingAt: 0 }
    current = press
    go('arming')
    // The press before may still be switching the microphone on or off; its transcription is not waited for.
    while (busy) await busy
    if (current !== press) return false
    if (!press.held) {
      end(press)
      options.onError?.(MSG.short)
      return false
    }
    if (!(await occupy(arm(press)))) return false
    return press.held || release(press)
  }

  async function up(): Promise<boolean> {
    const press = current
    if (!press) return false
    press.held = false
    // While the microphone is being switched on, `down` sees the release and deals with it.
    return release(press)
  }

  function cancel() {
    const press = current
    if (!press) return
    // While uploading, the recorder is stopped or being stopped already.
    const stops = state !== 'uploading' && owner === press
    end(press)
    if (stops) void occupy(silence(press))
  }

  return {
    get state() {
      return state
    },
    down,
    up,
    cancel,
  }
}
