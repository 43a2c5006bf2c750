import { useEffect, useEffectEvent, useRef } from 'react'
import { appStates } from '@/platform/appStates'
import { useAuth } from '@/services/account/auth'

/**
 * Asks the server for something to tell the user: `firstMs` after the start and after every change of
 * the signed-in user, and whenever the app comes back, but then not again within `everyMs`.
 */
export function useServerNews(check: () => Promise<void>, { firstMs, everyMs }: { firstMs: number; everyMs: number }) {
  const userId = useAuth(({ user }) => user?.id)
  const askedAt = useRef(0)
  const ask = useEffectEvent((forced: boolean) => {
    if (!forced && Date.now() - askedAt.current < everyMs) return
    askedAt.current = Date.now()
    // No news is no harm: the next occasion asks again.
    void check().catch(() => {})
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: another user may have other news
  useEffect(() => {
    const timer = setTimeout(() => ask(true), firstMs)
    return () => clearTimeout(timer)
  }, [userId, firstMs])

  useEffect(() => appStates.onChange((state) => state === 'active' && ask(false)), [])
}
