/*
 * Gathers what the drawer shows from the account, the cart, the order watch and the inbox, and
 * gives each of its entries an action. Whether the drawer and the chat log are open is kept in
 * `home`, where other parts of the screen can reach it; the help sheet and the call for offers are
 * local state. The sheets stand beside the drawer, not in it, and so outlast its closing.
 */
import { useEffect, useState } from 'react'
import { getChips } from '@/api/companion'
import { getFaceLog } from '@/companion/mascot/faceLog'
import { ChatLogSheet } from '@/components/talk/ChatLogSheet'
import { HumanHelpSheet } from '@/components/talk/HumanHelpSheet'
import { useStore } from '@/lib/store'
import { useAuth } from '@/services/account/auth'
import { useCart } from '@/services/ordering/cart'
import { useOrderWatch } from '@/services/ordering/orderWatch'
import { promoCountOf } from '@/services/promotions/inbox'
import type { Home } from '../home'
import { orderTag, shownOrder } from '../homeRules'
import { ChatHomeDrawer } from './ChatHomeDrawer/ChatHomeDrawer'
import { dineModeViews, tapChip } from './diningModes'
import { Promotions } from './Promotions'
import { redPacketsOf } from './redPackets'

/** The drawer, and the sheets that it opens. */
export function Sheets({ home }: { home: Home }) {
  const { chat, go } = home
  const user = useAuth((state) => state.user)
  // Null once the order has a status that is not shown; the tag is then empty and "我的订单" leads to
  // the profile instead of the pickup page.
  const order = useOrderWatch(shownOrder)
  const dineMode = useCart((state) => state.dineMode)
  const drawerOpen = useStore(home.drawerOpen)
  const inbox = redPacketsOf(home)
  const promoCount = useStore(inbox, promoCountOf)
  // A time, not a flag: a later tap gives a new number, so the offers can be asked for again
  // without a reset.
  const [promoOpenAt, setPromoOpenAt] = useState(0)
  const [helpOpen, setHelpOpen] = useState(false)
  const logList = useStore(home.logList)

  // Stays undefined until the reply comes, and for good if the request fails; `dineModeViews` then
  // counts the tables as free. It is asked once per mount.
  const [dineIn, setDineIn] = useState<unknown>()
  useEffect(() => {
    getChips().then(
      (reply) => setDineIn(reply.dine_in),
      () => {},
    )
  }, [])

  return (
    <>
      <Promotions home={home} openAt={promoOpenAt} />
      <HumanHelpSheet visible={helpOpen} onClose={() => setHelpOpen(false)} />
      <ChatHomeDrawer
        visible={drawerOpen}
        onClose={() => home.drawerOpen.set(false)}
        user={user}
        orderTag={orderTag(order)}
        promoCount={promoCount}
        modes={dineModeViews(dineMode, dineIn)}
        onProfile={() => go('Profile')}
        onLogin={() => go('Register')}
        onMenu={() => go('Menu')}
        onOrders={() => (order ? go('Pickup', { order }) : go('Profile'))}
        onPromo={() => setPromoOpenAt(Date.now())}
        onCoupons={() => inbox.openRedPackets()}
        onDouyin={() => go('DouyinRedeem')}
        onGame={home.openGame}
        onSquare={home.openSquare}
        onHuman={() => setHelpOpen(true)}
        onMode={({ mode }) => tapChip(chat, mode)}
        onNewChat={chat.newChat}
        onHistory={() => void getFaceLog().then(home.logList.set)}
      />
      <ChatLogSheet list={logList} onClose={() => home.logList.set(null)} />
    </>
  )
}
