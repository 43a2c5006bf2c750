/*
 * Plays the call's sounds through one player slot that the returned functions share. A new sound
 * first removes the player in the slot, so two never overlap, and the looping ring lasts until
 * another sound or `stop` ends it.
 */
import type { MediaSource } from '@/platform/contract'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer } from '@/platform/sound/contract'
import connectSound from '../../../assets/connect.wav'
import ringSound from '../../../assets/ring.wav'

/**
 * The cue is the connect sound again, only quieter.
 */
const CUE_VOLUME = 0.22

export type Sounds = ReturnType<typeof createSounds>

/** The call's own sounds. Each stops the one before it. */
export function createSounds() {
  let effectsPlayer: AudioPlayer | undefined

  function stop() {
    effectsPlayer?.remove()
    effectsPlayer = undefined
  }

  function sfx(sound: MediaSource, { volume = 1, loop = false } = {}) {
    try {
      // Must come before the new player is stored, or the old one could no longer be reached and a
      // looping ring would go on.
      stop()
      effectsPlayer = audio.createPlayer(sound)
      effectsPlayer.volume = volume
      effectsPlayer.loop = loop
      effectsPlayer.play()
    } catch {
      // The call goes on without its sounds.
    }
  }

  return {
    ring: () => sfx(ringSound, { loop: true }),
    connect: () => sfx(connectSound),
    cue: () => sfx(connectSound, { volume: CUE_VOLUME }),
    stop,
  }
}
