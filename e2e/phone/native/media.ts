import { File, Paths } from 'expo-file-system'
import { AppState, Platform } from 'react-native'
import { nativeModule, SharedObject } from './modules'
import { permission, requestPermission } from './questions'

/** The address of everything that was played, in order. */
export const played: string[] = []

const SOUND_MS = 30

const apple = Platform.OS === 'ios'

/** An iPhone's audio session: one for the whole app, whichever library uses it. */
export const session = {
  on: false,
  /** A phone call has it. Nothing here may begin to sound. */
  taken: false,
  /** Off, or taken over for playing, it leaves a recording without sound. */
  off(after: number, unless = () => false) {
    setTimeout(() => {
      if (unless()) return
      session.on = false
      room.deaf ||= room.recording
    }, after)
  },
}

const DEACTIVATES_AFTER_MS = 100
const anySound = () => [...speaker.players].some(({ playing }) => playing)

export const speaker = {
  /** Sounds go on until the test ends them. */
  lasting: false,
  /** Nothing can be loaded. */
  broken: false,
  /** Those that were not removed. */
  players: new Set<AudioPlayer>(),
  lockScreen: null as { player: AudioPlayer; line: object } | null,
  /** The last one that was set: a phone forgets what a new mode leaves out. */
  mode: {} as { allowsRecording?: boolean; interruptionMode?: string; shouldPlayInBackground?: boolean },
}

/**
 * Android's: asked for by `play()` alone, and given back when the last sound here ends, pauses or is loaded anew. Whoever
 * has it is paused for a phone call. Up to Android 7, other apps' music only gets quieter, unless the mode told to be
 * alone by then.
 */
export const focus = { has: false, alone: false }

function giveFocusBack() {
  if (!apple && !anySound()) focus.has = false
}

/** Another app's music can be heard. An iPhone mixes, unless it is told not to. */
export const musicGoesOn = () =>
  apple ? !session.on || speaker.mode.interruptionMode !== 'doNotMix' : !(focus.has && focus.alone)

class AudioPlayer extends SharedObject {
  currentTime = 0
  duration = 1
  playing = false
  isLoaded = apple
  loop = false
  /** How fast it sounds. */
  rate = 1
  private wantedRate = 1
  private timer?: ReturnType<typeof setTimeout>
  private loading?: ReturnType<typeof setTimeout>
  /** It plays, or will as soon as it is loaded. */
  private wanted = false

  constructor(
    public source: { uri?: string } | null,
    _statusEveryMs: number,
    private keepsSession: boolean,
  ) {
    super()
    speaker.players.add(this)
    this.load()
  }

  get currentStatus() {
    const { isLoaded, currentTime, duration, playing, rate: playbackRate } = this
    return { isLoaded, playing, playbackRate, didJustFinish: false, currentTime, duration, error: null }
  }
  private report(more?: object) {
    this.emit('playbackStatusUpdate', { ...this.currentStatus, ...more })
  }

  /** Android falls silent while it loads, as after a jump or on a bad network. */
  load() {
    if (apple) return
    clearTimeout(this.loading)
    clearTimeout(this.timer)
    const { playing } = this
    Object.assign(this, { isLoaded: false, playing: false })
    if (playing) {
      giveFocusBack()
      this.report({ playing })
    }
    this.loading = setTimeout(() => {
      if (speaker.broken) return this.report({ error: 'Source error' })
      this.isLoaded = true
      if (this.wanted) this.tell(this.currentTime || 0.1)
      else this.report()
    })
  }

  /** Has played up to there. */
  tell(currentTime: number) {
    const didJustFinish = currentTime >= this.duration
    Object.assign(this, { currentTime, playing: !didJustFinish })
    if (this.playing && !speaker.lasting && !this.loop)
      this.timer = setTimeout(() => this.tell(this.duration), SOUND_MS)
    if (didJustFinish) {
      this.wanted = false
      giveFocusBack()
    }
    this.report({ didJustFinish })
    if (didJustFinish) this.dropSession()
  }

  /** It looks for other players, not for a recording. */
  private dropSession() {
    if (apple && !this.keepsSession) session.off(DEACTIVATES_AFTER_MS, anySound)
  }

  play() {
    if (session.taken) throw new Error('Session activation failed')
    session.on = true
    if (!focus.has) Object.assign(focus, { has: true, alone: speaker.mode.interruptionMode === 'doNotMix' })
    this.rate = this.wantedRate
    if (this.wanted) return
    this.wanted = true
    played.push(this.source?.uri ?? '')
    if (!this.isLoaded) return
    this.timer = setTimeout(() => this.tell(this.currentTime < this.duration ? this.currentTime || 0.1 : 0.1))
  }
  pause() {
    clearTimeout(this.timer)
    const { playing } = this
    if (playing) this.timer = setTimeout(() => this.report())
    Object.assign(this, { playing: false, wanted: false })
    if (playing) giveFocusBack()
    this.dropSession()
  }
  remove() {
    clearTimeout(this.timer)
    clearTimeout(this.loading)
    speaker.players.delete(this)
  }
  override release() {}
  replace(source: { uri?: string }) {
    Object.assign(this, { source, currentTime: 0 })
    setTimeout(() => this.report({ isLoaded: false, duration: 0 }))
    this.load()
  }
  async seekTo(seconds: number) {
    this.currentTime = seconds
    this.load()
  }
  setPlaybackRate(rate: number) {
    Object.assign(this, { rate, wantedRate: rate })
  }
  /** What the system has paused goes on where it was. */
  goOn() {
    this.wanted = true
    this.tell(this.currentTime)
  }
  /** After a phone call it does so at the normal speed. */
  resume() {
    this.rate = 1
    this.goOn()
  }
  setActiveForLockScreen(_active: true, line: object) {
    speaker.lockScreen = { player: this, line }
  }
  clearLockScreenControls() {
    if (speaker.lockScreen?.player === this) speaker.lockScreen = null
  }
}

const pausedByPhone = new Set<AudioPlayer>()

/** An app that is left is silent: what sounds is paused, and goes on afterwards. But what still loads will begin. */
AppState.addEventListener('change', (state) => {
  if (speaker.mode.shouldPlayInBackground) return
  for (const player of speaker.players) {
    if (state === 'background' && player.playing) {
      player.pause()
      pausedByPhone.add(player)
    } else if (state === 'active' && pausedByPhone.delete(player)) player.goOn()
  }
})

/** How loud it is around the phone, and what was recorded of it. */
export const room = {
  loudness: -60,
  recording: false,
  /** The last recording was cut off from the microphone. */
  deaf: false,
  files: [] as File[],
}

const recorders = new Set<AudioRecorder>()

class AudioRecorder extends SharedObject {
  isRecording = false
  uri: string | null = null
  constructor() {
    super()
    recorders.add(this)
  }
  async prepareToRecordAsync() {
    if (session.taken) throw new Error('Failed to configure audio session')
    const file = new File(Paths.cache, `recording-${room.files.length}.m4a`)
    file.create()
    file.write('sound')
    room.files.push(file)
    this.uri = file.uri
    session.on = true
  }
  record() {
    if (apple && !speaker.mode.allowsRecording) throw new Error('recording disabled')
    if (session.taken) return
    room.deaf = !session.on
    this.isRecording = room.recording = true
  }
  async stop() {
    this.isRecording = room.recording = false
  }
  getStatus() {
    return { metering: room.loudness }
  }
  override release() {
    recorders.delete(this)
  }
}

/** An iPhone rings: all sound is paused, and the app stays in front. Gives the function that ends the call. */
export function phoneCall() {
  const players = [...speaker.players].filter(({ playing }) => playing)
  const recording = [...recorders].filter(({ isRecording }) => isRecording)
  Object.assign(session, { taken: true, on: false })
  for (const player of players) player.pause()
  for (const recorder of recording) recorder.isRecording = false
  return () => {
    Object.assign(session, { taken: false, on: true })
    for (const player of players) player.resume()
    for (const recorder of recording) recorder.isRecording = room.recording
  }
}

/** The players of every film that was started, in order. A test tells them when they are ready and over. */
export const films: VideoPlayer[] = []

class VideoPlayer extends SharedObject {
  private playing = false
  private turn(playing: boolean) {
    // On an iPhone every start and end takes the session over for playing.
    if (apple && playing !== this.playing) session.off(10, () => !room.recording)
    this.playing = playing
  }
  play() {
    films.push(this)
    this.turn(true)
  }
  pause() {
    this.turn(false)
  }
  replace() {}
  async replaceAsync() {}
  override release() {
    this.playing = false
  }
}

nativeModule('ExpoAudio', {
  AudioPlayer,
  AudioRecorder,
  setAudioModeAsync: async (mode: object) => {
    speaker.mode = mode
  },
  setIsAudioActiveAsync: async (on: boolean) => {
    // Android would play nothing any more.
    if (!apple) throw new Error('sound is switched off for good')
    for (const player of speaker.players) if (!on && player.playing) player.pause()
    if (on) session.on = true
    else session.off(0)
  },
  getRecordingPermissionsAsync: () => permission('microphone'),
  requestRecordingPermissionsAsync: () => requestPermission('microphone'),
})

nativeModule('ExpoVideo', { VideoPlayer, VideoThumbnail: class {} })
