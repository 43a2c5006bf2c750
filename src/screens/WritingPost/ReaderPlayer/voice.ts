import { quietly } from '@/lib/quietly'
import type { AudioPlayer, LockScreenLine, PlayerStatus } from '@/platform/sound/contract'
import type { ClaimingPlayer, speech } from '@/services/speaking/speech'

export const OWNER = 'reader'

const HEARD_FROM_S = 0.05
/** A player that stays silent for longer after a press is given up. */
export const HEARD_WITHIN_MS = 8000

export interface SoundEffects {
  createPlayer(source: string | number): AudioPlayer
  speech: Pick<typeof speech, 'claim' | 'release' | 'stop'>
}

/** What both ways of reading are given by the bar. */
export interface Surroundings extends SoundEffects {
  lockScreenLine(): LockScreenLine
  rate(): number
  /** Called at every report of a player, before anything follows from it. */
  onReport(): void
  onChange(): void
  /** The whole post has been read. `goOn` is false when it was stopped at that very moment. */
  onEnd(goOn: boolean): void
}

/** "starting": asked to play, and not heard yet. */
export type Phase = 'paused' | 'starting' | 'sounding'

interface Events {
  onReport(status: PlayerStatus): void
  onPhase(): void
  onEnd(goOn: boolean): void
  onFailure(): void
}

export type Voice = ReturnType<typeof createVoice>

/**
 * A player that holds the arbiter's claim for as long as it plays, whoever starts or stops it: the bar, the
 * lock screen, a phone call or another speaker of the app.
 */
export function createVoice(player: AudioPlayer, { speech, rate, lockScreenLine }: Surroundings, events: Events) {
  let phase: Phase = 'paused'
  let removed = false

  const claimant: ClaimingPlayer = { pause, setSampling: player.setSampling, onSamples: player.onSamples }

  function enter(next: Phase) {
    if (next === phase) return
    phase = next
    if (next === 'paused') speech.release(claimant)
    events.onPhase()
  }

  function pause() {
    player.pause()
    enter('paused')
  }

  function follow({ loaded, playing, currentTime }: PlayerStatus) {
    if (phase === 'starting') {
      // "Not playing" means nothing yet: a phone goes on reporting it until the sound begins.
      if (playing && (loaded || currentTime > HEARD_FROM_S)) enter('sounding')
    } else if (phase === 'sounding') {
      if (!playing && !player.playing) enter('paused')
    } else if (playing && player.playing) {
      // The player is asked as well, because a report may be older than the last press.
      if (speech.claim(claimant, OWNER)) enter('sounding')
    }
  }

  const stopWatching = player.onStatus((status) => {
    if (removed) return
    events.onReport(status)
    if (!status.error && !status.finished) return follow(status)
    const goOn = phase !== 'paused'
    // Nobody is told of this pause: the icon and the music would blink between two sounds.
    phase = 'paused'
    speech.release(claimant)
    if (status.error) events.onFailure()
    else events.onEnd(goOn)
  })

  return {
    phase: () => phase,
    pause,
    applyRate: () => quietly(() => player.setRate(rate())),
    showOnLockScreen: () => quietly(() => player.showOnLockScreen(lockScreenLine())),

    /** False when the arbiter refuses. */
    play(): boolean {
      if (!speech.claim(claimant, OWNER)) return false
      enter('starting')
      player.play()
      return true
    },

    /** Tells nobody. */
    remove() {
      removed = true
      phase = 'paused'
      stopWatching()
      speech.release(claimant)
      player.remove()
    },
  }
}
