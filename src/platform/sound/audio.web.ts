import { addressOf } from '../browser/media.web'
import type { MediaSource } from '../contract'
import type { Audio, AudioPlayer, LockScreenLine, PlayerStatus } from './contract'

const SAMPLE_EVERY_MS = 50
const CONTEXT_RESTS_AFTER_MS = 3000

let context: AudioContext | undefined
/** How many players sound through the context. */
let passing = 0
let resting: ReturnType<typeof setTimeout> | undefined

/** Sound passes through the page's one audio context; a context that may not run yet would mute it. */
function usableContext(): AudioContext | null {
  if (!navigator.userActivation?.hasBeenActive) return null
  context ??= new AudioContext()
  clearTimeout(resting)
  void context.resume()
  return context
}

/** While its context runs, a browser keeps every sound that ever passed through it. */
function restContext() {
  clearTimeout(resting)
  resting = setTimeout(() => passing === 0 && void context?.suspend(), CONTEXT_RESTS_AFTER_MS)
}

let onLockScreen: AudioPlayer | undefined

/** The browser shows it on a phone's lock screen, and among a computer's media controls. */
function setLockScreen(player?: AudioPlayer, line?: LockScreenLine) {
  onLockScreen = player
  const session = navigator.mediaSession
  if (!session) return
  session.metadata = line ? new MediaMetadata(line) : null
  session.setActionHandler('play', player?.play ?? null)
  session.setActionHandler('pause', player?.pause ?? null)
  session.setActionHandler('seekto', player ? ({ seekTime = 0 }) => void player.seekTo(seekTime) : null)
}

function createPlayer(source: MediaSource): AudioPlayer {
  const sound = new Audio()
  sound.crossOrigin = 'anonymous'
  sound.preload = 'auto'
  sound.src = addressOf(source)

  const listeners = new Set<(status: PlayerStatus) => void>()
  const sampleListeners = new Set<(frames: ArrayLike<number>) => void>()
  let removed = false
  let analyser: AnalyserNode | undefined
  let wired: MediaElementAudioSourceNode | undefined
  let sampling: ReturnType<typeof setInterval> | undefined
  let wantsSamples = false

  const report = (change: Partial<PlayerStatus> = {}) => {
    if (removed) return
    const status = {
      loaded: sound.readyState >= 2,
      playing: !sound.paused,
      finished: false,
      currentTime: sound.currentTime,
      duration: Number.isFinite(sound.duration) ? sound.duration : 0,
      error: null,
      ...change,
    }
    for (const listener of [...listeners]) listener(status)
  }
  // A browser pauses a sound just before it tells of its end; a listener would take that for someone's pause.
  for (const event of ['loadeddata', 'playing', 'pause', 'timeupdate']) {
    sound.addEventListener(event, () => sound.ended || report())
  }
  sound.addEventListener('ended', () => report({ finished: true, playing: false }))
  sound.addEventListener('error', () => report({ error: sound.error?.message || 'sound failed', playing: false }))

  const listen = () => {
    if (sampling || !wantsSamples || sound.paused) return
    if (!analyser) {
      const running = usableContext()
      if (!running) return
      analyser = running.createAnalyser()
      analyser.fftSize = 1024
      wired = running.createMediaElementSource(sound)
      wired.connect(analyser).connect(running.destination)
      passing++
    }
    const frames = new Float32Array(analyser.fftSize)
    sampling = setInterval(() => {
      if (sound.paused) return
      analyser?.getFloatTimeDomainData(frames)
      for (const listener of [...sampleListeners]) listener(frames)
    }, SAMPLE_EVERY_MS)
  }
  const deafen = () => {
    clearInterval(sampling)
    sampling = undefined
  }
  sound.addEventListener('playing', listen)

  const player: AudioPlayer = {
    get currentTime() {
      return sound.currentTime
    },
    get duration() {
      return Number.isFinite(sound.duration) ? sound.duration : 0
    },
    get playing() {
      return !removed && !sound.paused
    },
    get volume() {
      return sound.volume
    },
    set volume(volume) {
      sound.volume = volume
    },
    get loop() {
      return sound.loop
    },
    set loop(loop) {
      sound.loop = loop
    },
    play: () => {
      if (removed) return
      // A page that was not touched yet may not sound; that is an error like any other to the listener.
      sound.play().catch((error: Error) => {
        if (error.name !== 'AbortError') report({ error: error.message, playing: false })
      })
    },
    pause: () => sound.pause(),
    seekTo: async (seconds) => {
      sound.currentTime = seconds
    },
    setRate: (rate) => {
      // A new source starts at the default rate.
      sound.defaultPlaybackRate = rate
      sound.playbackRate = rate
    },
    replace: (next) => {
      if (!removed) sound.src = addressOf(next)
    },
    showOnLockScreen: (line) => {
      if (!removed) setLockScreen(player, line)
    },
    remove: () => {
      if (removed) return
      removed = true
      if (onLockScreen === player) setLockScreen()
      deafen()
      listeners.clear()
      sampleListeners.clear()
      // Otherwise the page's audio thread would go on working for every line ever spoken.
      wired?.disconnect()
      analyser?.disconnect()
      if (wired) passing--
      restContext()
      sound.pause()
      sound.removeAttribute('src')
      sound.load()
    },
    onStatus: (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    setSampling: (on) => {
      wantsSamples = on
      if (!on) return deafen()
      // Now, and not when the sound begins: a context that still wakes up would swallow its first syllable.
      usableContext()
      listen()
    },
    onSamples: (listener) => {
      sampleListeners.add(listener)
      return () => sampleListeners.delete(listener)
    },
  }
  return player
}

/** A page has no modes: its sound goes on in the background by itself. */
export const audio: Audio = {
  createPlayer,
  setMode: async () => {},
  holdBackground: () => () => {},
  hold: () => () => {},
}
