/*
 * Draws a message's cards and wires their buttons to this screen: texts go to the chat, pages to
 * its navigation, and red packets to the inbox that the sheet shares, so both show the same
 * claims.
 */
import type { ActionEnvelope } from '@/api/companion'
import { ActionCards } from '@/components/cards/ActionCards'
import type { Home } from '../home'
import { redPacketsOf } from './redPackets'

/** A message's cards, with what their buttons do on this screen. */
export function MessageCards({ home, actions }: { home: Home; actions?: ActionEnvelope[] }) {
  const { chat } = home
  const inbox = redPacketsOf(home)
  return (
    <ActionCards
      actions={actions}
      onSendText={(text, origin) => void chat.sendChatText(text, origin)}
      onNavigate={chat.navigateFromAction}
      onOpenOwnPage={home.go}
      onOpenPromo={inbox.openRedPackets}
      onClaimPromo={inbox.claimRedPacket}
    />
  )
}
