import { lateCode } from '@/lib/lateCode'
import { pause } from '@/lib/pause'
import type { Unsubscribe } from '@/platform/contract'

type Jobs = typeof import('./companionJobs')

/** Until the first screen has surely been drawn. No `useDrawn`: jobs are asked for from outside any view. */
const DRAWING_MS = 500

const code = lateCode(() => import('./companionJobs'))
let drawn: Promise<void> | undefined

/** Runs one of the companion's jobs, whose code is fetched after the first screen. Later jobs run at once. */
export async function withCompanion<T>(job: (jobs: Jobs) => T | Promise<T>): Promise<T> {
  drawn ??= pause(DRAWING_MS)
  return job(code.getSnapshot() ?? (await drawn.then(code.load)))
}

/** The same for a job that nobody waits for. Never rejects. */
export const inBackground = (job: (jobs: Jobs) => unknown): Promise<unknown> => withCompanion(job).catch(() => {})

/** The same for a subscription, which can be ended before it has begun. */
export function followCompanion(subscribe: (jobs: Jobs) => Unsubscribe): Unsubscribe {
  const following = withCompanion(subscribe).catch(() => null)
  return () => void following.then((stop) => stop?.())
}
