import { openTtsUrl } from '@/api/addresses'
import { isNight } from '@/constants/nightHours'
import type { ReaderHost } from '@/constants/reading'
import { createTimers } from '@/lib/timers'
import type { AudioPlayer } from '@/platform/sound/contract'
import type { TtsPiece } from '@/services/writing/ttsPieces'
import { createVoice, HEARD_WITHIN_MS, type Phase, type Surroundings, type Voice } from './voice'

export type LiveFailure = 'broken' | 'slow'

export interface LiveReadState {
  phase: Phase
  idx: number
  total: number
  /** Until this piece is heard. */
  loading: boolean
  /** Something has been heard since the change of voice, or since the last failure. */
  underWay: boolean
  /** This piece is read by the night's voice, whichever host is chosen. */
  byNight: boolean
  err: LiveFailure | null
}

interface Loaded {
  player: AudioPlayer
  byNight: boolean
}

export type LiveRun = ReturnType<typeof createLiveRun>

/** Has the pieces spoken one by one, with the following one loading meanwhile. `play` starts it. */
export function createLiveRun(pieces: TtsPiece[], host: ReaderHost, around: Surroundings) {
  const slow = createTimers()
  let at: Omit<LiveReadState, 'phase' | 'total'> = { idx: 0, loading: true, underWay: false, byNight: false, err: null }
  let voice: Voice | undefined
  let next: Loaded | undefined
  /** Kept until the following piece is heard: Android may not give the lock screen back to an app in the background. */
  let before: Voice | undefined

  function load(idx: number): Loaded | undefined {
    const piece = pieces[idx]
    if (piece === undefined) return
    const byNight = isNight()
    try {
      const address = openTtsUrl(piece, byNight ? 'night' : host === 'doujuan' ? undefined : host)
      return { player: around.createPlayer(address), byNight }
    } catch {
      return
    }
  }

  function preload(idx: number) {
    const loaded = load(idx)
    next = loaded
    // A piece that fails while it waits is loaded again at its turn.
    loaded?.player.onStatus(({ error }) => {
      if (!error || next !== loaded) return
      loaded.player.remove()
      next = undefined
    })
  }

  function dropBefore() {
    before?.remove()
    before = undefined
  }

  function stop() {
    slow.clear()
    dropBefore()
    voice?.remove()
    next?.player.remove()
    voice = next = undefined
  }

  function fail(err: LiveFailure) {
    stop()
    at = { ...at, loading: false, underWay: false, err }
    around.onChange()
  }

  function onPhase() {
    const phase = voice?.phase()
    slow.clear()
    if (phase === 'starting' && at.loading) slow.after(HEARD_WITHIN_MS, () => fail('slow'))
    if (phase === 'sounding') {
      at = { ...at, loading: false, underWay: true }
      dropBefore()
    }
    around.onChange()
  }

  function resume() {
    if (!voice?.play()) around.onEnd(false)
  }

  function playLive(idx: number, goOn: boolean) {
    slow.clear()
    if (idx >= pieces.length) return around.onEnd(goOn)
    dropBefore()
    before = voice
    const loaded = next ?? load(idx)
    at = { ...at, idx, loading: true, byNight: Boolean(loaded?.byNight), err: null }
    if (!loaded) return fail('broken')
    preload(idx + 1)
    const mine: Voice = createVoice(loaded.player, around, {
      onReport: around.onReport,
      onPhase: () => mine === voice && onPhase(),
      onEnd: (goOn) => mine === voice && playLive(idx + 1, goOn),
      onFailure: () => mine === voice && fail('broken'),
    })
    voice = mine
    voice.applyRate()
    voice.showOnLockScreen()
    if (goOn) resume()
    else around.onChange()
  }

  return {
    state: (): LiveReadState => ({ ...at, phase: voice?.phase() ?? 'paused', total: pieces.length }),
    play: () => (voice ? resume() : playLive(at.idx, true)),
    pause: () => voice?.pause(),
    stop,
  }
}
