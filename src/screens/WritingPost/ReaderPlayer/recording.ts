import { createVoice, HEARD_WITHIN_MS, type Phase, type Surroundings } from './voice'

export interface RecordingState {
  phase: Phase
  partIndex: number
  parts: number
  /** Seconds, within the part. */
  position: number
  duration: number
  /** The part could not be loaded, or broke off. */
  broken: boolean
}

export type Recording = ReturnType<typeof createRecording>

/** Plays the parts that the server has made, one after another in the same player. Throws when there is no player. */
export function createRecording(parts: string[], around: Surroundings) {
  const player = around.createPlayer(parts[0] ?? '')
  let at = { partIndex: 0, position: 0, duration: 0, broken: false }
  let finished = false
  /** Where a part that broke off goes on, once it is loaded again. */
  let resumeAt = 0
  let slow: ReturnType<typeof setTimeout> | undefined

  const voice = createVoice(player, around, {
    onReport({ currentTime, duration, loaded, error }) {
      around.onReport()
      if (error || at.broken) return
      if (resumeAt === 0) move({ position: currentTime || 0, duration: duration || 0 })
      else if (loaded) {
        seekTo(resumeAt)
        resumeAt = 0
      }
    },
    onPhase() {
      clearTimeout(slow)
      // Where the network was lost half-way, an iPhone's player tells of no error and never goes on. One that loads its
      // part anew gets all the time it needs.
      if (voice.phase() === 'starting' && at.position > 0 && !resumeAt) slow = setTimeout(giveUp, HEARD_WITHIN_MS)
      if (voice.phase() !== 'paused') {
        finished = false
        // Play is refused during a phone call, after which the system may play on by itself.
        at = { ...at, broken: false }
      }
      around.onChange()
    },
    onEnd(goOn) {
      finished = at.partIndex + 1 >= parts.length
      if (finished) {
        // Otherwise a tap on the progress bar would start the finished player again.
        player.pause()
        return around.onEnd(goOn)
      }
      load(at.partIndex + 1)
      if (goOn) voice.play()
      around.onChange()
    },
    onFailure: giveUp,
  })

  function giveUp() {
    voice.pause()
    move({ broken: true })
  }

  function move(change: Partial<typeof at>) {
    at = { ...at, ...change }
    around.onChange()
  }

  function load(partIndex: number, position = 0) {
    at = { partIndex, position, duration: position > 0 ? at.duration : 0, broken: false }
    resumeAt = position
    player.replace(parts[partIndex] ?? '')
  }

  function seekTo(position: number) {
    if (!at.broken) player.seekTo(position).catch(() => {})
    move({ position })
  }

  voice.applyRate()
  voice.showOnLockScreen()

  return {
    state: (): RecordingState => ({ ...at, phase: voice.phase(), parts: parts.length }),
    pause: voice.pause,
    applyRate: voice.applyRate,

    stop() {
      clearTimeout(slow)
      voice.remove()
    },

    play() {
      if (finished) load(0)
      else if (at.broken) load(at.partIndex, at.position)
      voice.play()
    },

    seek(fraction: number) {
      if (!at.duration) return
      const position = Math.min(1, Math.max(0, fraction)) * at.duration
      finished = false
      if (resumeAt > 0) resumeAt = position
      seekTo(position)
    },
  }
}
