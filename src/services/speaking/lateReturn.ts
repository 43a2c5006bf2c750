import { appStates } from '@/platform/appStates'
import type { AppStateName } from '@/platform/contract'
import { isCoveredByQuestion } from '@/services/reminders/byKind'

/** Whoever is away for longer reads the rest of an answer. */
const GOES_ON_WITHIN_MS = 60_000

/**
 * Calls `listener` whenever the app comes back after more than a minute: a phone pauses what sounds while the app is away,
 * and lets it go on afterwards, even after hours. Timers stand still meanwhile, so the clock has to tell. Whoever answers
 * Android's question about notifications was not away.
 */
export function onLateReturn(listener: () => void): () => void {
  const since = (state: AppStateName) =>
    state === 'background' && !isCoveredByQuestion() ? Date.now() : Number.POSITIVE_INFINITY
  let leftAt = since(appStates.current())
  return appStates.onChange((state) => {
    if (state === 'active' && Date.now() - leftAt > GOES_ON_WITHIN_MS) listener()
    if (state !== 'inactive') leftAt = since(state)
  })
}
