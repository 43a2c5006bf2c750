/*
 * Mounts the red packet sheet and the offers card, and ties the shared inbox to the screen's life.
 * The inbox's store holds whether the sheet is open, what it lists and which packet is being
 * claimed; this component just draws that and passes presses back. When the offers card reports
 * that it is empty, the packets open instead.
 */
import { useEffect } from 'react'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { HomePromoCard } from '@/components/promotions/HomePromoCard'
import { RedPacketSheet } from '@/components/promotions/RedPacketSheet'
import { useStore } from '@/lib/store'
import { useAuth } from '@/services/account/auth'
import { cart } from '@/services/ordering/cart'
import type { Home } from '../home'
import { redPacketsOf } from './redPackets'

/** The sheet of red packets, and that of the restaurant's offers, which each new `openAt` asks for. */
export function Promotions({ home, openAt }: { home: Home; openAt: number }) {
  const user = useAuth((state) => state.user)
  const inbox = redPacketsOf(home)
  const { redPacketsOpen, promos, promosLoading, claimingKey, promoError } = useStore(inbox)
  const shown = useScreenShown()
  // Stands before the focus effect, because React runs effects in order and the inbox is to be
  // started first.
  useEffect(() => inbox.start(), [inbox])
  useEffect(() => (shown ? inbox.focus() : undefined), [inbox, shown])

  return (
    <>
      <RedPacketSheet
        visible={redPacketsOpen}
        promos={promos}
        loading={promosLoading}
        claimingKey={claimingKey}
        error={promoError}
        onClose={inbox.closeRedPackets}
        onClaim={inbox.claimRedPacket}
        onOpenWallet={() => {
          inbox.closeRedPackets()
          home.go('Profile')
        }}
      />
      <HomePromoCard
        hidePill
        user={user}
        openAt={openAt}
        onEmpty={() => inbox.openRedPackets()}
        onLogin={() => home.go('Register')}
        onOpenDelivery={() => {
          // Set before the menu opens, so that it opens for delivery.
          cart.setDineMode('delivery')
          home.go('Menu')
        }}
        onOpenReviews={() => home.go('ReviewWall')}
      />
    </>
  )
}
