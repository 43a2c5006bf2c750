import { ttsUrl } from '@/api/addresses'
import type { MediaSource } from '@/platform/contract'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer } from '@/platform/sound/contract'
import { onLateReturn } from './lateReturn'
import { speech } from './speech'

export interface SayOptions {
  /** Who speaks, for the speech arbiter. */
  owner: string
  ambient?: boolean
  /** 0 to 1; full when absent. */
  volume?: number
  /** A clip of the app, in place of the server's voice. */
  source?: MediaSource
  /** A player made beforehand, so that its sound is already there. It is removed at the end like any other. */
  player?: AudioPlayer
  /** The first sound is out: the moment for captions and mouths. */
  onBegin?: () => void
  /** Another owner, the talk bar or a long absence has ended the line. */
  onSilenced?: () => void
  /** How long to wait for the first sound. */
  beginWithinMs?: number
  /** How long the line may sound. */
  endWithinMs?: number
}

export interface SpokenLine {
  /** Settles when the line is over, however it ended; true when it was heard. Never rejects. */
  done: Promise<boolean>
  /** False also while the rest of it is still loading, as on a bad network. */
  sounds(): boolean
  stop(): void
}

const BEGIN_WITHIN_MS = 12_000
/** A spoken character takes about 0.2 s; the rest is for a network that stalls. */
const MS_PER_CHARACTER = 300
const MARGIN_MS = 8000

function playerFor(source: MediaSource | null): AudioPlayer {
  if (source === null) throw new Error('The line may only be shown')
  return audio.createPlayer(source)
}

/** Speaks one line. Another owner's claim, a press of the talk bar or `stop` end it early. */
export function sayLine(text: string, options: SayOptions): SpokenLine {
  const { owner, ambient = false, beginWithinMs = BEGIN_WITHIN_MS } = options
  const { endWithinMs = MARGIN_MS + text.length * MS_PER_CHARACTER } = options
  let begun = false
  let over = false
  let loaded = false
  let player: AudioPlayer | undefined
  let watchdog: ReturnType<typeof setTimeout> | undefined
  let stopFollowing = () => {}
  let settle: (heard: boolean) => void = () => {}
  const done = new Promise<boolean>((resolve) => {
    settle = resolve
  })

  // The arbiter pauses whoever has to give way. A line that was paused never goes on, so it is over.
  const claimant = {
    pause() {
      options.onSilenced?.()
      end()
    },
    setSampling: (on: boolean) => player?.setSampling?.(on),
    onSamples: (listener: (frames: ArrayLike<number>) => void) => player?.onSamples?.(listener) ?? (() => {}),
  }

  function end() {
    if (over) return
    over = true
    clearTimeout(watchdog)
    stopFollowing()
    speech.release(claimant)
    player?.remove()
    settle(begun)
  }

  function begin() {
    if (begun || over) return
    begun = true
    clearTimeout(watchdog)
    watchdog = setTimeout(end, endWithinMs)
    options.onBegin?.()
  }

  try {
    player = options.player ?? playerFor(options.source ?? ttsUrl(text))
    if (options.volume !== undefined) player.volume = options.volume
    player.onStatus((status) => {
      if (over) return
      loaded = status.loaded
      // The position is told only a few times a second: too late for a mouth.
      if (status.currentTime > 0 || (status.loaded && status.playing && !status.error)) begin()
      // Some platforms stop at the end without saying so.
      const ranOut = begun && !status.playing && status.duration > 0 && status.currentTime >= status.duration - 0.05
      if (status.finished || status.error || ranOut) end()
    })
    watchdog = setTimeout(end, beginWithinMs)
    // Whoever waits to say more learns of it, too.
    stopFollowing = onLateReturn(() => speech.stop(owner))
    if (speech.claim(claimant, owner, { ambient })) player.play()
    else end()
  } catch {
    end()
  }
  return { done, sounds: () => begun && loaded, stop: end }
}
