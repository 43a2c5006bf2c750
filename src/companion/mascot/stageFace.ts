import { createStore, type Readable } from '@/lib/store'
import { followVoice, MOUTH_READ_MS, type MouthFrame } from './mouth'

// What the face-to-face screen tells its stage: which face to show, and how far the mouth is open.

/** The faces that are a short film. */
export type ClipFace =
  | 'happy'
  | 'shy'
  | 'ouch'
  | 'earflick'
  | 'giggle'
  | 'squint'
  | 'stomp'
  | 'shake'
  | 'lick'
  | 'yawn'
  | 'lookaround'
  | 'dance'

export type FaceName = 'idle' | 'blink' | 'listen' | 'think' | MouthFrame | ClipFace

/** How far the mouth is open, from 0 to 1. A store of its own, so that only the mouth is drawn again. */
export interface Mouth extends Readable<number> {
  /** A line has begun to sound. The talk face is the caller's to set. */
  startMouth(): void
  /** Closes the mouth; the face stays as it is. */
  stopMouth(): void
}

/** The movement of a speaking mouth, for a voice whose loudness can't be measured: two waves that seldom coincide. */
const babble = (seconds: number) =>
  Math.min(1, Math.max(0, 0.4 + 0.35 * Math.sin(13.7 * seconds) + 0.2 * Math.sin(5.3 * seconds + 1)))

export function createMouth({
  loudness,
  acting,
}: {
  /** Of the voice that sounds; null while none is measured. */
  loudness: () => number | null
  /** A reaction or an idle act holds the face, and the mouth waits. */
  acting: () => boolean
}): Mouth {
  const open = createStore(0)
  let timer: ReturnType<typeof setInterval> | undefined

  const stopMouth = () => {
    clearInterval(timer)
    open.set(0)
  }

  const startMouth = () => {
    stopMouth()
    const start = Date.now()
    timer = setInterval(() => {
      if (!acting()) open.update((now) => followVoice(now, loudness() ?? babble((Date.now() - start) / 1000)))
    }, MOUTH_READ_MS)
  }

  return { getSnapshot: open.getSnapshot, subscribe: open.subscribe, startMouth, stopMouth }
}
