import { logEvent } from '@/api/track'
import { transcribe } from '@/api/transcribe'
import type { TalkBarState } from '@/companion/turn/talkStates'
import { doujuanFlags } from '@/constants/flags'
import { pause } from '@/lib/pause'
import { createStore, type Readable } from '@/lib/store'
import { micStream } from '@/native/micStream'
import { dialogs } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { links } from '@/platform/links'
import { audio } from '@/platform/sound/audio'
import type { Recorder } from '@/platform/sound/contract'
import { microphone } from '@/platform/sound/microphone'
import { askMic } from '@/services/listening/askMic'
import { type AsrStream, createAsrStream } from '@/services/listening/asrStream'
import { createPtt, MSG, type Press } from '@/services/listening/ptt'
import { BAR_STATES, recorderLevel, streamLevel, wasSilent } from './rules'

// One press of the talk button takes one of two roads. "stream" sends raw audio to the server while the
// user speaks; "file" records and uploads afterwards. A stream that gives no audio turns into a file
// within the press. The microphone listens only while the finger is down, so after every wait the press
// is asked whether it is still held.

const RATE = 16_000
const CHUNK_MS = 100
const MIN_HOLD_MS = 250
const PING_MS = 20_000
const NO_AUDIO_MS = 400
const RECORDER_STARTS_MS = 30
const LEVEL_MS = 120

interface VoiceState {
  state: TalkBarState
  /** The line that tells why the last press gave no text. */
  error: string
}

interface VoiceEvents {
  onText(text: string): void
  /** 0 to 1 while recording, and 0 when it ends. */
  onLevel(level: number): void
  onPartial(text: string): void
}

interface TalkVoice extends Readable<VoiceState> {
  /** Gets ready for presses; the returned function frees everything. */
  open(): () => void
  /** The bar's screen has come to the front, or has left it. */
  focus(): void
  blur(): void
  down(): void
  up(): void
  /** The phone has taken the finger away. Half a sentence is not sent: 六点叫我，不对 must set no alarm. */
  cut(): void
}

/** What one press holds and has heard. */
interface Take {
  press: Press
  road: 'file' | 'stream'
  chunks: number
  peak: number
  recorder?: Recorder
  file?: string
  /** Runs while a stream is being turned into a file. */
  switching?: Promise<void>
  /** What was said before the switch to a file; null when it could not be understood. */
  before?: Promise<string | null>
  stopped?: boolean
  /** Nobody reads this press's recording any more: a file that comes late is deleted. */
  over?: boolean
  noAudio?: ReturnType<typeof setTimeout>
  meter?: ReturnType<typeof setInterval>
}

let hinting = false

async function hintAtSettings() {
  if (hinting) return
  hinting = true
  const pressed = await dialogs.show({
    title: '需要打开麦克风',
    message: '豆卷要听见你说话，得打开岚禾的麦克风权限：设置 → 权限 → 麦克风 → 允许。',
    buttons: [{ text: '先打字', style: 'cancel' }, { text: '去打开' }],
  })
  hinting = false
  if (pressed === 1) await links.openSettings().catch(() => {})
}

const thisPhone = {
  canStream: doujuanFlags.STREAM_ASR && micStream.available,
  mic: micStream,
  createStream: createAsrStream,
  createRecorder: () => microphone.createRecorder({ metering: true }),
  setRecording: (recording: boolean) => audio.setMode({ recording, playsInSilentMode: true }),
  readFile: files.readBase64,
  removeFile: files.remove,
  transcribe: (recording: string) => transcribe(recording, 'm4a'),
  /** Once granted it stays so, for every bar. */
  permission: { granted: false },
  checkPermission: microphone.permission,
  askMic,
  hintAtSettings,
  log: logEvent,
}

const failure = (code: string) => Object.assign(new Error(code), { code })

export function createTalkVoice(events: VoiceEvents, phone: typeof thisPhone = thisPhone): TalkVoice {
  const shown = createStore<VoiceState>({ state: 'idle', error: '' })
  const takes = new WeakMap<Press, Take>()
  let current: Take | null = null

  let stream: AsrStream | null = null
  let streaming = phone.canStream
  let missedStarts = 0
  let chunks = { remove: () => {} }

  /** True while the bar is open and its screen in front. Otherwise nothing is made ready for a next press. */
  let awake = false
  /** A recording made ready ahead of the next press. */
  let spare: Recorder | null = null
  let preparing: Promise<void> | null = null

  const removeFile = (file: string | null | undefined) => {
    if (file) phone.removeFile(file).catch(() => {})
  }

  function throwAway(recorder: Recorder | null | undefined) {
    if (!recorder) return
    const { uri } = recorder
    recorder.remove()
    removeFile(uri)
  }

  const stopRecordingMode = () => phone.setRecording(false).catch(() => {})

  async function prepareSpare() {
    const recorder = phone.createRecorder()
    try {
      await recorder.prepare()
    } catch {
      recorder.remove()
      return
    }
    if (awake) spare = recorder
    else throwAway(recorder)
  }

  /** Leaves the recording mode and readies the next recording. A press waits until this is through. */
  function settle() {
    if (current?.press.held) return
    const steps = async () => {
      await stopRecordingMode()
      if (!awake || spare) return
      await prepareSpare()
      await stopRecordingMode()
    }
    preparing ??= steps().finally(() => {
      preparing = null
    })
  }

  function warm() {
    if (!awake || !phone.permission.granted) return
    if (streaming) void phone.mic.warm(RATE, CHUNK_MS)
    else settle()
  }

  // ---- the file road

  async function prepareFile(take: Take) {
    await preparing
    if (!take.press.held) return
    await phone.setRecording(true)
    if (!take.press.held) return settle()
    take.recorder = spare ?? phone.createRecorder()
    if (spare) spare = null
    else await take.recorder.prepare()
  }

  async function startFile(take: Take) {
    const { press, recorder } = take
    if (!recorder || !press.held) return
    try {
      recorder.record()
    } catch {
      // The recorder gets a second chance below.
    }
    await pause(RECORDER_STARTS_MS)
    if (!press.held) return
    if (!recorder.recording) {
      await recorder.prepare().catch(() => {})
      if (!press.held) return
      recorder.record()
    }
    take.meter = setInterval(() => {
      if (!press.held) return
      // It may go on after the phone call, and would then lack the words in between.
      if (brokeOff(take)) return cut()
      const level = recorder.level()
      if (level !== null) events.onLevel(recorderLevel(level))
    }, LEVEL_MS)
  }

  async function stopFile(take: Take) {
    const { recorder } = take
    clearInterval(take.meter)
    if (!recorder) return
    try {
      await recorder.stop()
    } finally {
      if (take.over) removeFile(recorder.uri)
      else take.file = recorder.uri ?? undefined
      take.recorder = undefined
      recorder.remove()
      events.onLevel(0)
      settle()
    }
  }

  /** A phone call pauses an iPhone's recorder, and may leave the finger on the button. */
  const brokeOff = ({ meter, recorder }: Take) => Boolean(meter && recorder && !recorder.recording)

  // ---- the stream road

  async function stopMic() {
    // By the time the microphone has stopped, `chunks` may be the next press's.
    const ended = chunks
    await phone.mic.stop()
    ended.remove()
  }

  async function startStream(take: Take) {
    chunks.remove()
    chunks = phone.mic.onPcm(({ data, level }) => {
      if (!data || take.road === 'file') return
      if (take.chunks++ === 0) missedStarts = 0
      stream?.sendAudio(data)
      if (level === null) return
      take.peak = Math.max(take.peak, level)
      events.onLevel(streamLevel(level))
    })
    try {
      await phone.mic.start(RATE, CHUNK_MS)
    } catch (error) {
      // After an error event this press goes on as a file; its failed stream no longer matters.
      if (!take.switching) throw error
    }
    if (take.switching) {
      await phone.mic.stop()
      return take.switching
    }
    take.noAudio = setTimeout(() => {
      if (take.chunks || take.road === 'file' || !take.press.held) return
      missedStarts++
      phone.log('stream_no_pcm', String(missedStarts))
      if (missedStarts >= 2) streaming = false
      turnIntoFile(take)
    }, NO_AUDIO_MS)
  }

  function turnIntoFile(take: Take) {
    take.road = 'file'
    clearTimeout(take.noAudio)
    // "不要" that was already heard must not get lost before a "放辣" that is still to come.
    if (take.chunks) take.before = stream?.finish().catch(() => null)
    else stream?.cancel()
    const change = async () => {
      await stopMic()
      await phone.mic.release()
      await prepareFile(take)
      await startFile(take)
    }
    take.switching = change().catch(() => {})
  }

  // ---- one press

  const takeOf = (press: Press): Take => {
    const take = takes.get(press)
    if (!take) throw failure('no_take')
    return take
  }

  const ptt = createPtt<string>({
    minMs: MIN_HOLD_MS,

    prepare: async (press) => {
      if (!phone.permission.granted) {
        const answer = await phone.askMic()
        if (!answer.granted) {
          if (!answer.canAskAgain) void phone.hintAtSettings()
          throw failure('no_permission')
        }
        phone.permission.granted = true
      }
      if (!press.held) return
      const take: Take = { press, road: streaming && stream ? 'stream' : 'file', chunks: 0, peak: 0 }
      takes.set(press, take)
      current = take
      if (take.road === 'stream') stream?.begin()
      else await prepareFile(take)
    },

    start: (press) => {
      const take = takeOf(press)
      return take.road === 'stream' ? startStream(take) : startFile(take)
    },

    stop: async (press) => {
      const take = takes.get(press)
      if (!take) return
      take.stopped = true
      clearTimeout(take.noAudio)
      await take.switching
      if (take.road === 'file') return stopFile(take)
      await stopMic()
      events.onLevel(0)
      warm()
    },

    readAudio: async (press) => {
      const take = takeOf(press)
      if (take.road === 'stream') return 'stream'
      const { file } = take
      take.over = true
      take.file = undefined
      if (file) return phone.readFile(file).finally(() => removeFile(file))
      // The button was let go before the file could take over: there is only what the stream heard.
      if (take.switching) return ''
      throw failure('no_uri')
    },

    transcribe: async (recording, press) => {
      const take = takeOf(press)
      if (take.road === 'file') {
        const [before = '', text] = await Promise.all([take.before, recording && phone.transcribe(recording)])
        if (before === null) throw failure('lost_words')
        return before + text
      }
      const text = (await stream?.finish()) ?? ''
      if (!text && wasSilent(take.chunks, take.peak)) {
        phone.log('stream_silent', `${take.chunks}pkt peak${take.peak.toFixed(4)}`)
        streaming = false
      }
      return text
    },

    discard: (press) => {
      const take = takes.get(press)
      if (!take) return
      take.over = true
      clearTimeout(take.noAudio)
      clearInterval(take.meter)
      removeFile(take.file)
      take.file = undefined
      if (take.stopped) return
      // This press ended before `stop` was called for it, so the microphone may be half on.
      if (take.road === 'stream') return void stopMic()
      throwAway(take.recorder)
      take.recorder = undefined
      settle()
    },

    onState: (state) => shown.update((now) => ({ ...now, state: BAR_STATES[state] })),
    onText: events.onText,
    onError: (error) => shown.update((now) => ({ ...now, error })),
    onLog: phone.log,
  })

  function up() {
    if (current?.press.held && brokeOff(current)) cut()
    else void ptt.up()
  }

  function cut() {
    // The system's question for the microphone takes the finger away too, before anything is said.
    if (!phone.permission.granted) return void ptt.up()
    if (shown.getSnapshot().state !== 'rec') return
    ptt.cancel()
    shown.update((now) => ({ ...now, error: MSG.cut }))
  }

  function blur() {
    awake = false
    ptt.cancel()
    throwAway(spare)
    spare = null
  }

  function focus() {
    awake = true
    warm()
  }

  function open() {
    let ping: ReturnType<typeof setInterval> | undefined
    if (phone.canStream) {
      stream = phone.createStream({ onPartial: events.onPartial, onLog: phone.log })
      stream.connect()
      ping = setInterval(() => stream?.ping(), PING_MS)
    }
    const errors = phone.mic.onError(({ code }) => {
      if (current?.road !== 'stream' || !current.press.held) return
      phone.log('stream_reset', code)
      turnIntoFile(current)
    })
    phone.checkPermission().then(
      ({ granted }) => {
        if (!granted) return
        phone.permission.granted = true
        warm()
      },
      () => {},
    )
    return () => {
      blur()
      clearInterval(ping)
      errors.remove()
      chunks.remove()
      void phone.mic.release()
      void stopRecordingMode()
      stream?.close()
      stream = null
    }
  }

  return {
    getSnapshot: shown.getSnapshot,
    subscribe: shown.subscribe,
    open,
    focus,
    blur,
    down: () => {
      shown.update((now) => ({ ...now, error: '' }))
      void ptt.down()
    },
    up,
    cut,
  }
}
