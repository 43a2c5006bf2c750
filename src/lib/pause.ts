import type { Readable } from './store'

export const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms))

export class TooLate extends Error {}

/** What a promise gives, or a failure once it has taken too long. */
export async function within<T>(ms: number, promise: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLong = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new TooLate()), ms)
  })
  try {
    return await Promise.race([promise, tooLong])
  } finally {
    clearTimeout(timer)
  }
}

/** Asks again, with a pause in between, until the answer is final or the rounds are used up. Never rejects. */
export async function pollUntil<T>(
  ask: () => Promise<T>,
  isFinal: (answer: T) => boolean,
  { rounds, pauseMs }: { rounds: number; pauseMs: number },
): Promise<void> {
  for (let round = 1; round <= rounds; round++) {
    try {
      if (isFinal(await ask())) return
    } catch {
      // A round without an answer is one of the rounds.
    }
    if (round < rounds) await pause(pauseMs)
  }
}

const FIRST_PAUSE_MS = 4000
const LONGEST_PAUSE_MS = 16_000

/**
 * Does a job until it is done, or until the returned function is called. After a failure it is tried again only while
 * somebody sees the outcome: later and later, to spare the battery, but at once for whoever comes back to it.
 */
export function keepTrying(job: (isWanted: () => boolean) => Promise<boolean>, seen: Readable<boolean>): () => void {
  let wanted = true
  let trying = false
  let pauseMs = FIRST_PAUSE_MS
  let timer: ReturnType<typeof setTimeout> | undefined

  async function tryOnce() {
    trying = true
    const done = await job(() => wanted).catch(() => false)
    trying = false
    if (done) stop()
    if (!wanted || !seen.getSnapshot()) return
    timer = setTimeout(tryOnce, pauseMs)
    pauseMs = Math.min(2 * pauseMs, LONGEST_PAUSE_MS)
  }

  const stopLooking = seen.subscribe(() => {
    clearTimeout(timer)
    pauseMs = FIRST_PAUSE_MS
    if (seen.getSnapshot() && !trying) void tryOnce()
  })
  function stop() {
    wanted = false
    clearTimeout(timer)
    stopLooking()
  }
  void tryOnce()
  return stop
}
