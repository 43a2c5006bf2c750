import { quietly } from '@/lib/quietly'
import type { AudioPlayer } from '@/platform/sound/contract'
import clip from '../../../../assets/bgm-night.mp3'
import { OWNER, type SoundEffects } from './voice'

const VOLUME = 0.16

/** The quiet loop under the voice at bedtime. */
export function createNightMusic({ createPlayer, speech }: SoundEffects) {
  let player: AudioPlayer | undefined
  let on = false

  function play() {
    player ??= Object.assign(createPlayer(clip), { loop: true, volume: VOLUME })
    if (speech.claim(player, OWNER, { ambient: true })) player.play()
  }

  function pause() {
    speech.release(player)
    player?.pause()
  }

  return {
    set(wanted: boolean) {
      if (wanted === on) return
      on = wanted
      quietly(wanted ? play : pause)
    },

    stop() {
      speech.release(player)
      player?.remove()
    },
  }
}
