/*
 * Wraps expo-audio's native player in the app's own player contract and sets the phone's audio
 * mode. Status and sample events from the native side are reshaped and passed straight to the
 * listener, each subscription ending through the function it returned. The calls that act on a
 * player share one flag, which turns them into no-ops or resting values once the player is
 * removed.
 */
import { createAudioPlayer, setAudioModeAsync } from 'expo-audio'
import type { Audio, AudioPlayer, MediaSource } from './contract'

const OTHERS = { mix: 'mixWithOthers', stop: 'doNotMix', duck: 'duckOthers' } as const

function createPlayer(source: MediaSource): AudioPlayer {
  const native = createAudioPlayer(source, { updateInterval: 200 })
  // A released native object must not be touched again, so the getters, setters and controls check
  // this first and answer 0 or false.
  let removed = false
  return {
    get currentTime() {
      return removed ? 0 : native.currentTime
    },
    get duration() {
      return removed ? 0 : native.duration
    },
    get playing() {
      return !removed && native.playing
    },
    get volume() {
      return removed ? 0 : native.volume
    },
    set volume(volume) {
      if (!removed) native.volume = volume
    },
    get loop() {
      return !removed && native.loop
    },
    set loop(loop) {
      if (!removed) native.loop = loop
    },
    play: () => {
      if (!removed) native.play()
    },
    pause: () => {
      if (!removed) native.pause()
    },
    seekTo: async (seconds) => {
      if (!removed) await native.seekTo(seconds)
    },
    setRate: (rate) => {
      if (!removed) native.setPlaybackRate(rate)
    },
    remove: () => {
      if (removed) return
      // Set before the native calls, so a second remove returns at once instead of releasing
      // twice.
      removed = true
      native.pause()
      native.remove()
      // Without this the sound's decoder, of which a phone has few, stays taken until memory runs short.
      native.release()
    },
    onStatus: (listener) => {
      const subscription = native.addListener('playbackStatusUpdate', (status) =>
        listener({
          loaded: status.isLoaded,
          playing: status.playing,
          finished: status.didJustFinish,
          currentTime: status.currentTime,
          duration: status.duration,
          error: status.error,
        }),
      )
      return () => subscription.remove()
    },
    setSampling: (on) => {
      if (!removed && native.isAudioSamplingSupported) native.setAudioSamplingEnabled(on)
    },
    onSamples: (listener) => {
      const subscription = native.addListener('audioSampleUpdate', (sample) => {
        // Listeners get the first channel only; a sample without channels is dropped.
        const frames = sample.channels[0]?.frames
        if (frames) listener(frames)
      })
      return () => subscription.remove()
    },
  }
}

export const audio: Audio = {
  createPlayer,
  // Absent options are left out of the call rather than sent as undefined. A `background` of false
  // is still sent, since only undefined skips it.
  setMode: ({ recording, playsInSilentMode, others, background }) =>
    setAudioModeAsync({
      allowsRecording: recording,
      playsInSilentMode,
      ...(others && { interruptionMode: OTHERS[others] }),
      ...(background !== undefined && { shouldPlayInBackground: background }),
    }),
}
