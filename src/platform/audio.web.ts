/*
 * Plays each sound through an audio element of its own and turns that element's events into status
 * reports. Samples take a second path: once they are wanted and the sound is playing, the element
 * is routed through an analyser that a timer reads. Switching sampling on and the element's
 * "playing" event both try to start that timer, so either may come first. Removal stops the timer,
 * drops the listeners and unloads the sound.
 */
import type { Audio, AudioPlayer, MediaSource, PlayerStatus } from './contract'
import { addressOf } from './media.web'

const SAMPLE_EVERY_MS = 50

let context: AudioContext | undefined

/** Sound passes through the page's one audio context; a context that may not run yet would mute it. */
function usableContext(): AudioContext | null {
  if (!navigator.userActivation?.hasBeenActive) return null
  context ??= new AudioContext()
  // Asked for each time, because a context may be suspended; resuming one that runs changes
  // nothing.
  void context.resume()
  return context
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
  let sampling: ReturnType<typeof setInterval> | undefined
  let wantsSamples = false

  const report = (change: Partial<PlayerStatus> = {}) => {
    if (removed) return
    // The element's duration is NaN before its metadata arrives and infinite for a live stream;
    // both become 0. The change comes last, so "ended" can override the values read here.
    const status = {
      loaded: sound.readyState >= 2,
      playing: !sound.paused,
      finished: false,
      currentTime: sound.currentTime,
      duration: Number.isFinite(sound.duration) ? sound.duration : 0,
      error: null,
      ...change,
    }
    // Goes over a copy, so a listener may unsubscribe while it is being called.
    for (const listener of [...listeners]) listener(status)
  }
  for (const event of ['loadeddata', 'playing', 'pause', 'timeupdate']) sound.addEventListener(event, () => report())
  sound.addEventListener('ended', () => report({ finished: true, playing: false }))
  sound.addEventListener('error', () => report({ error: sound.error?.message || 'sound failed', playing: false }))

  const listen = () => {
    if (sampling || !wantsSamples || sound.paused) return
    if (!analyser) {
      const running = usableContext()
      // Nothing is lost by giving up: the next "playing" event or setSampling(true) tries again.
      if (!running) return
      analyser = running.createAnalyser()
      analyser.fftSize = 1024
      // From here the element sounds only through the context, so the chain must end at its
      // destination. An element accepts one such source in its life, hence the analyser is made
      // once and kept.
      running.createMediaElementSource(sound).connect(analyser).connect(running.destination)
    }
    // 1024 values, about 21 ms of sound at 48 kHz, read every 50 ms. The array is reused, so a
    // listener that keeps frames must copy them.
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

  return {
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
        // A pause or a new load before playback begins rejects with AbortError, which is no
        // failure.
        if (error.name !== 'AbortError') report({ error: error.message, playing: false })
      })
    },
    pause: () => sound.pause(),
    seekTo: async (seconds) => {
      sound.currentTime = seconds
    },
    setRate: (rate) => {
      sound.playbackRate = rate
    },
    remove: () => {
      if (removed) return
      removed = true
      deafen()
      listeners.clear()
      sampleListeners.clear()
      sound.pause()
      sound.removeAttribute('src')
      // Loading without a source makes the element let go of its media.
      sound.load()
    },
    onStatus: (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    setSampling: (on) => {
      wantsSamples = on
      if (on) listen()
      else deafen()
    },
    onSamples: (listener) => {
      sampleListeners.add(listener)
      return () => sampleListeners.delete(listener)
    },
  }
}

export const audio: Audio = { createPlayer, setMode: async () => {} }
