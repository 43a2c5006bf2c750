import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { fetchMenu, type MenuItem } from '@/api/menu'
import { getHomePromo } from '@/api/promotions'
import { leftOf } from '@/components/basic/Countdown'
import { screenSeen } from '@/components/basic/screenSeen'
import type { DineMode } from '@/constants/dineMode'
import { errorText } from '@/lib/errorText'
import { keepTrying } from '@/lib/pause'
import type { RouteParams } from '@/services/navigation'
import { categoriesOf } from './sections'

interface Loaded {
  categories: string[]
  items: MenuItem[]
  /** The kitchen's notice above the menu; empty for none. */
  banner: string
}

/** The menu of a dining mode, asked for until it comes. That of the last mode stays until then. */
export function useMenu(mode: DineMode): { menu: Loaded | null; error: string } {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const [menu, setMenu] = useState<Loaded | null>(null)
  const [error, setError] = useState('')
  useEffect(
    () =>
      keepTrying(async (isWanted) => {
        const reply = await fetchMenu(mode).catch((reason) => {
          if (isWanted()) setError(errorText(reason))
        })
        if (!reply || !isWanted()) return false
        const { items, kitchen } = reply
        setMenu({ categories: categoriesOf(reply), items: items ?? [], banner: kitchen?.banner_out ?? '' })
        setError('')
        return true
      }, screenSeen(navigation)),
    [mode, navigation],
  )
  return { menu, error }
}

/** When the next free meal is drawn, if the restaurant says so. */
export function useFreeMeal(): [at: string | null, done: () => void] {
  const [at, setAt] = useState<string | null>(null)
  useEffect(() => {
    let open = true
    getHomePromo()
      .then(({ lines = [] }) => open && setAt(lines.find((line) => leftOf(line.countdown_to))?.countdown_to ?? null))
      .catch(() => {})
    return () => {
      open = false
    }
  }, [])
  return [at, () => setAt(null)]
}
