import { GRANTED, nativeModule, SharedObject } from './modules'

/** The address of everything that was played, in order. */
export const played: string[] = []

const SOUND_MS = 30

class AudioPlayer extends SharedObject {
  currentTime = 0
  duration = 1
  playing = false
  private timer?: ReturnType<typeof setTimeout>

  constructor(private readonly source: { uri?: string } | null) {
    super()
  }

  private tell(currentTime: number) {
    const didJustFinish = currentTime >= this.duration
    Object.assign(this, { currentTime, playing: !didJustFinish })
    const { duration, playing } = this
    this.emit('playbackStatusUpdate', { isLoaded: true, playing, didJustFinish, currentTime, duration, error: null })
    if (this.playing) this.timer = setTimeout(() => this.tell(this.duration), SOUND_MS)
  }

  play() {
    played.push(this.source?.uri ?? '')
    this.timer = setTimeout(() => this.tell(0.1))
  }
  pause() {
    clearTimeout(this.timer)
    this.playing = false
  }
  remove() {}
  override release() {}
  replace() {}
  setPlaybackRate() {}
}

class AudioRecorder extends SharedObject {
  isRecording = false
  uri = null
  async prepareToRecordAsync() {}
  record() {
    this.isRecording = true
  }
  async stop() {
    this.isRecording = false
  }
  getStatus() {
    return { metering: -60 }
  }
  override release() {}
}

class VideoPlayer extends SharedObject {
  play() {}
  pause() {}
  replace() {}
  async replaceAsync() {}
  override release() {}
}

nativeModule('ExpoAudio', {
  AudioPlayer,
  AudioRecorder,
  setAudioModeAsync: async () => {},
  getRecordingPermissionsAsync: async () => GRANTED,
  requestRecordingPermissionsAsync: async () => GRANTED,
})

nativeModule('ExpoVideo', { VideoPlayer, VideoThumbnail: class {} })
