import type { AudioPlayer } from '@/platform/sound/contract'
import type { Turn } from './scene'
import { type Line, preloadSay, type Voice } from './voice'

interface Sentence extends Pick<Line, 'text' | 'captionShown'> {
  /** Runs when the reply was cut off before this sentence was spoken. */
  onDropped?: () => void
}

/**
 * One reply's sentences, spoken in their order; `onQuiet` runs when none is left, or they are cut off. The chat's
 * `speechQueue` only speaks: here each sound is fetched ahead, and brings its caption and the mouth with it.
 */
export function createSentences(voice: Voice, turn: Turn, onQuiet: () => void) {
  const hasFloor = voice.floor()
  const queue: (Sentence & { player: AudioPlayer | null })[] = []
  let playing = false
  let cut = false
  const interrupted = () => cut || !turn.isLatest() || !hasFloor()

  function drop() {
    cut = true
    playing = false
    for (const { player, onDropped } of queue.splice(0)) {
      player?.remove()
      onDropped?.()
    }
    onQuiet()
  }

  function playNext() {
    const next = queue.shift()
    playing = Boolean(next)
    if (!next) return onQuiet()
    const { text, player, captionShown } = next
    voice.speakText({ text, player, captionShown, pose: { phase: 'speaking' } }, playNext, drop)
  }

  function add(sentence: Sentence) {
    if (!sentence.text) return
    if (interrupted()) return sentence.onDropped?.()
    queue.push({ ...sentence, player: preloadSay(sentence.text) })
    if (!playing) playNext()
  }

  return { add, interrupted, playing: () => playing }
}
