import type { NavigationProp } from '@react-navigation/native'
import type { IconName } from '@/components/basic/Icon'
import { goFace, goHome, openGame, openSquare, type RouteParams } from '@/services/navigation'
import { cart } from '@/services/ordering/cart'
import { ensureWriterProfile } from '@/services/writing/writerProfile'

export type ChipNavigation = Pick<NavigationProp<RouteParams>, 'navigate' | 'dispatch' | 'getState' | 'isFocused'>

interface ChipOptions {
  goDelivery: () => void
  /** For a screen that answers words itself; else the face screen does. */
  onHeard?: (text: string) => void
  /** "写长文" leads to the editor instead of the square. */
  write?: boolean
}

/** Opens the editor: with words, to make a text of them at once; without, ready for dictation. */
export function openWrite(navigation: ChipNavigation, words = ''): void {
  const seed = words.trim()
  const request = seed ? { seed, seedKind: 'article' } : { mode: 'talk' }
  void ensureWriterProfile(navigation, 'WritingEditor', { ...request, at: Date.now() })
}

/** Opens the menu for an order that is to be delivered. */
export function openDeliveryMenu(navigation: Pick<ChipNavigation, 'navigate'>): void {
  cart.setDineMode('delivery')
  navigation.navigate('Menu')
}

/** The shortcuts above the talk bar of the writing screens. */
export function appChips(
  navigation: ChipNavigation,
  { goDelivery, onHeard, write = false }: ChipOptions,
): { label: string; icon: IconName; onPress: () => void }[] {
  // Each call opens a face screen of its own, and a second tap lands while the first one still slides in.
  const sayToFace = (say: string) => {
    if (navigation.isFocused()) goFace(navigation, { say, at: Date.now() })
  }
  return [
    { label: '点外卖', icon: 'moped-outline', onPress: () => goDelivery() },
    { label: '点餐', icon: 'silverware-fork-knife', onPress: () => goHome(navigation) },
    { label: '玩游戏', icon: 'gamepad-variant-outline', onPress: () => openGame(navigation) },
    { label: '写长文', icon: 'pencil-outline', onPress: () => (write ? openWrite : openSquare)(navigation) },
    { label: '帮我做事', icon: 'hand-heart-outline', onPress: () => (onHeard ?? sayToFace)('你能帮我做哪些事') },
    { label: '叫醒我', icon: 'alarm', onPress: () => navigation.navigate('DoujuanAlarm') },
    { label: '跳个舞', icon: 'music-note', onPress: () => sayToFace('跳个舞') },
  ]
}
