import { lateCode } from '@/lib/lateCode'
import { pause } from '@/lib/pause'
import type { Unsubscribe } from '@/platform/contract'

type Jobs = typeof import('./lateJobs')

/** Until the first screen has surely been drawn. No `useDrawn`: jobs are asked for from outside any view. */
const DRAWING_MS = 500

const code = lateCode(() => import('./lateJobs'))
let drawn: Promise<void> | undefined

/** Runs one of the jobs whose code is fetched after the first screen. Later ones run at once. */
export async function runLate<T>(job: (jobs: Jobs) => T | Promise<T>): Promise<T> {
  drawn ??= pause(DRAWING_MS)
  return job(code.getSnapshot() ?? (await drawn.then(code.load)))
}

/** The same for a job that nobody waits for. Never rejects. */
export const inBackground = (job: (jobs: Jobs) => unknown): Promise<unknown> => runLate(job).catch(() => {})

/** The same for a subscription, which can be ended before it has begun. */
export function followLate(subscribe: (jobs: Jobs) => Unsubscribe): Unsubscribe {
  const following = runLate(subscribe).catch(() => null)
  return () => void following.then((stop) => stop?.())
}
