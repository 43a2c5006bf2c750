import { createAudioPlayer, setAudioModeAsync } from 'expo-audio'
import { messageOf } from '@/lib/messageOf'
import { quietly } from '@/lib/quietly'
import ringSound from '../../../assets/ring.wav'
import type { MediaSource, Unsubscribe } from '../contract'
import { device } from '../device'
import type { Audio, AudioMode, AudioPlayer } from './contract'
import { session } from './session'

const android = device.os === 'android'

function createPlayer(source: MediaSource, { statusEveryMs = 200 } = {}): AudioPlayer {
  // Each player would end the session when it pauses, under a recording that has just begun.
  const native = createAudioPlayer(source, { updateInterval: statusEveryMs, keepAudioSessionActive: true })
  let removed = false
  let letGo: Unsubscribe | null = null
  let onLockScreen = false
  let rate = 1
  /** It is to play as soon as it is loaded. */
  let waits = false
  let sounds = false

  const rest = () => {
    letGo?.()
    letGo = null
    waits = false
  }
  native.addListener('playbackStatusUpdate', ({ isLoaded, playing, playbackRate, didJustFinish, error }) => {
    if (didJustFinish || error) rest()
    if (android && !removed) keepSpeaker(isLoaded, playing)
    // After a phone call an iPhone plays on by itself, at the normal speed.
    if (!removed && playing && playbackRate !== rate) applyRate()
  })

  // Android gives the speaker to whoever calls `play()`, and takes it back when the last sound here ends, also if only for
  // a moment, as at a jump or on a bad network. So a sound that goes on asks again: without the speaker it isn't paused for
  // a phone call. And one that isn't loaded yet doesn't ask: it may never sound, and would keep the speaker.
  const keepSpeaker = (isLoaded: boolean, playing: boolean) => {
    const before = sounds
    sounds = isLoaded && playing
    if (waits && isLoaded) begin()
    else if (sounds && !before && native.playing) native.play()
  }

  const begin = () => {
    if (!letGo) return
    waits = android && !native.isLoaded
    if (waits) return
    try {
      native.play()
    } catch (error) {
      // During a phone call an iPhone refuses. To the listeners that is an error like any other.
      native.emit('playbackStatusUpdate', { ...native.currentStatus, playing: false, error: messageOf(error) })
    }
  }

  const pause = () => {
    native.pause()
    rest()
  }

  const applyRate = () => {
    native.shouldCorrectPitch = true
    native.setPlaybackRate(rate, 'high')
  }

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
      if (removed) return
      letGo ??= session.hold()
      session.whenSteady(begin)
    },
    pause: () => {
      if (!removed) pause()
    },
    seekTo: async (seconds) => {
      if (!removed) await native.seekTo(seconds)
    },
    setRate: (wanted) => {
      rate = wanted
      if (!removed) applyRate()
    },
    replace: (next) => {
      if (removed) return
      // Android would start the new sound by itself, also when the old one had ended.
      pause()
      native.replace(next)
      // On iOS the pitch correction belongs to the sound, not to the player.
      applyRate()
    },
    showOnLockScreen: ({ title, artist, album }) => {
      if (removed) return
      native.setActiveForLockScreen(true, { title, artist, albumTitle: album })
      onLockScreen = true
    },
    remove: () => {
      if (removed) return
      removed = true
      pause()
      if (onLockScreen) native.clearLockScreenControls()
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
        const frames = sample.channels[0]?.frames
        if (frames) listener(frames)
      })
      return () => subscription.remove()
    },
  }
}

let mode: AudioMode = { recording: false, playsInSilentMode: true }
const holds = new Set<object>()
const silences = new Set<object>()

/** The phone puts back to its default whatever a new mode leaves out, so all is said each time. */
const applyMode = () =>
  setAudioModeAsync({
    allowsRecording: mode.recording,
    playsInSilentMode: mode.playsInSilentMode,
    // The music of another app would be recorded as the user's words.
    ...((mode.recording || silences.size > 0) && { interruptionMode: 'doNotMix' }),
    ...(holds.size > 0 && { playsInSilentMode: true, shouldPlayInBackground: true, interruptionMode: 'doNotMix' }),
  })

/** Android gives the speaker back to other apps as soon as nothing here plays, so something does, without a sound. */
function playSilence(): Unsubscribe {
  const mine = {}
  let silence: AudioPlayer | undefined
  const begin = () => {
    if (!silences.has(mine)) return
    silence = Object.assign(createPlayer(ringSound), { volume: 0, loop: true })
    silence.play()
  }
  silences.add(mine)
  // Up to Android 7, their music would only get quieter in another mode.
  void applyMode()
    .catch(() => {})
    .then(() => quietly(begin))
  return () => {
    silence?.remove()
    if (silences.delete(mine)) applyMode().catch(() => {})
  }
}

let endSilence: Unsubscribe | null = null

/** On Android a recorder alone doesn't keep other apps quiet. */
function holdWhileRecording() {
  if (mode.recording) endSilence ??= playSilence()
  else {
    endSilence?.()
    endSilence = null
  }
}

export const audio: Audio = {
  createPlayer,
  setMode: async (wanted) => {
    mode = wanted
    try {
      await session.changeMode(wanted.recording, applyMode)
    } finally {
      if (android) holdWhileRecording()
    }
  },
  holdBackground: () => {
    const hold = {}
    const letGo = session.hold()
    holds.add(hold)
    applyMode().catch(() => {})
    return () => {
      letGo()
      if (holds.delete(hold)) applyMode().catch(() => {})
    }
  },
  hold: android ? playSilence : session.hold,
}
