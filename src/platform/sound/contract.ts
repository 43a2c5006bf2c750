import type { MediaSource, Permission, Unsubscribe } from '../contract'

// What the app expects of the phone's speaker and microphone.

export interface DeviceSpeech {
  speak(text: string, options: { language: string; pitch: number; rate: number }): void
  stop(): void
}

export interface PlayerStatus {
  loaded: boolean
  playing: boolean
  /** True once, in the status that reports the end. */
  finished: boolean
  currentTime: number
  duration: number
  error: string | null
}

export interface LockScreenLine {
  title: string
  artist: string
  album: string
}

export interface AudioPlayer {
  readonly currentTime: number
  readonly duration: number
  readonly playing: boolean
  volume: number
  loop: boolean
  /** Sound that may not begin is an error in the status: on an iPhone during a phone call, on a page before any touch. */
  play(): void
  pause(): void
  seekTo(seconds: number): Promise<void>
  /** The pitch stays as it is. */
  setRate(rate: number): void
  /** Loads another sound and waits at its beginning. The rate, the listeners and the lock screen stay. */
  replace(source: MediaSource): void
  /**
   * Puts the player on the lock screen until it is removed or another takes its place. The buttons there
   * work past the app, which learns of them from the status. Without this, Android ends sound in the
   * background after three minutes.
   */
  showOnLockScreen(line: LockScreenLine): void
  /** Stops and frees the player; later calls do nothing. */
  remove(): void
  onStatus(listener: (status: PlayerStatus) => void): Unsubscribe
  /** Sample frames (-1 to 1) of the first channel while playing; absent where the platform gives none. */
  setSampling?(on: boolean): void
  onSamples?(listener: (frames: ArrayLike<number>) => void): Unsubscribe
}

export interface AudioMode {
  recording: boolean
  playsInSilentMode: boolean
}

export interface Audio {
  /** `statusEveryMs`: for a long sound, whose position need not be told several times a second. */
  createPlayer(source: MediaSource, options?: { statusEveryMs?: number }): AudioPlayer
  setMode(mode: AudioMode): Promise<void>
  /**
   * Until it is released, and whatever mode is set meanwhile, sound goes on in the background and on a
   * silenced phone, and does not mix with that of other apps.
   */
  holdBackground(): Unsubscribe
  /**
   * For pauses, and for sound that is not made here. A phone gives the speaker back to other apps, and their music goes
   * on, as soon as nothing here sounds; until this is released, it doesn't.
   */
  hold(): Unsubscribe
}

export interface Recorder {
  /** Readies a new recording without listening; needed before each `record`. */
  prepare(): Promise<void>
  record(): void
  /** Closes the file and frees the microphone. */
  stop(): Promise<void>
  /** False when `record` did not take, and once the recorder has stopped by itself. What it has recorded is kept. */
  readonly recording: boolean
  /** The last recorded file, or null. */
  readonly uri: string | null
  /** Loudness in dB (-160 to 0) while recording, or null where the platform gives none. */
  level(): number | null
  remove(): void
}

export interface Microphone {
  permission(): Promise<Permission>
  requestPermission(): Promise<Permission>
  /** Records speech to an "m4a" file; with `metering` also its loudness. */
  createRecorder(options?: { metering?: boolean }): Recorder
}
