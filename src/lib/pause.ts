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

const TRY_AGAIN_MS = 4000

/** Does a job until it is done, with a pause after each failure, or until the returned function is called. */
export function keepTrying(job: (isWanted: () => boolean) => Promise<boolean>): () => void {
  let wanted = true
  const tryOnce = async () => !wanted || (await job(() => wanted).catch(() => false))
  void pollUntil(tryOnce, Boolean, { rounds: Number.POSITIVE_INFINITY, pauseMs: TRY_AGAIN_MS })
  return () => {
    wanted = false
  }
}
