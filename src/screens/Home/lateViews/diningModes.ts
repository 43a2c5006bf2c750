/*
 * Makes the drawer's dining choices and carries out a tap on one. `dineModeViews` is pure and
 * overlays the chosen mode and the tables' state on a fixed list. `tapChip` changes the shared
 * cart, then tells the companion or opens the menu.
 */
import type { Chat } from '@/companion/turn/chat/chat'
import type { DineMode } from '@/constants/dineMode'
import { fieldsOf, numberOf } from '@/lib/shape'
import { dialogs } from '@/platform/dialogs'
import { auth } from '@/services/account/auth'
import { cart } from '@/services/ordering/cart'
import type { DineModeView } from './ChatHomeDrawer/ChatHomeDrawer'

const DINE_MODES: Pick<DineModeView, 'mode' | 'label' | 'icon'>[] = [
  { mode: 'dine_in', label: '店里吃', icon: 'silverware-fork-knife' },
  { mode: 'takeout', label: '打包走', icon: 'package-variant' },
  { mode: 'delivery', label: '外卖', icon: 'moped-outline' },
  { mode: 'shipping', label: '次日达', icon: 'truck-fast-outline' },
]

/**
 * What is sent as the member's own words, which can differ from the button: "打包走" is sent as "打包".
 */
const MODE_SAYS: Record<DineMode, string> = { dine_in: '店里吃', takeout: '打包', delivery: '外卖', shipping: '次日达' }

const USUAL_WAIT_MINUTES = 30

/** The drawer's choices. `dineIn` is what the store says of its tables; without it they count as free. */
export function dineModeViews(chosen: DineMode, dineIn: unknown): DineModeView[] {
  const { status = 'open', wait_minutes } = fieldsOf(dineIn)
  const whyNot = (label: string) => {
    // `||` also replaces 0, so a busy store with no usable wait reads 等30分, not 等0分.
    if (status === 'busy') return `${label}·等${numberOf(wait_minutes) || USUAL_WAIT_MINUTES}分`
    return status === 'closed' ? '堂食闭餐' : label
  }
  return DINE_MODES.map((row) => {
    // The tables bear on eating in alone.
    const off = row.mode === 'dine_in' && status !== 'open'
    return { ...row, label: off ? whyNot(row.label) : row.label, off, on: row.mode === chosen && !off }
  })
}

/** A member's choice is told to the companion, which answers for it; a guest goes to the menu. */
export function tapChip(chat: Pick<Chat, 'interrupt' | 'sendChatText' | 'go'>, mode: DineMode): void {
  chat.interrupt()
  if (mode === 'shipping' && !cart.getSnapshot().shipOk) {
    void dialogs.show({
      title: '次日达 · 正在储备货源',
      message: '草原好货正在备货，备好了就开放下单，会在这里通知你。现在可以先选店里吃、打包走或外卖。',
      buttons: [{ text: '知道了' }],
    })
    // Leaves before the cart is touched, so the earlier mode stays.
    return
  }
  // Comes before the message or the menu, so that both find the new mode in the cart.
  cart.setDineMode(mode)
  if (auth.getSnapshot().user) void chat.sendChatText(MODE_SAYS[mode])
  else chat.go('Menu')
}
