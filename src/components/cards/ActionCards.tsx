import { type ComponentType, memo, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import type { ActionEnvelope } from '@/api/companion'
import { openStoreMap } from '@/companion/actions/phoneLinks'
import { visibleChoices } from '@/companion/safety/dairyGuard'
import { Contained } from '@/components/basic/Contained'
import { BodyCard } from '@/components/coach/BodyCard'
import { type Fields, fieldsOf, isFields } from '@/lib/shape'
import type { CartState } from '@/services/ordering/cart'
import { cardText, entryOf } from './common/cardText'
import { type CardHandlers, type CardProps, isOwnPage } from './common/cta'
import { cardsIn } from './common/envelopes'
import { NoticeCard, TuningCard } from './notices/NoticeCards'
import { CatalogChoices } from './ordering/CatalogChoices'
import { CartCard, DeliveryCard, isToCheck, OrderCard } from './ordering/OrderingCards'
import { AuthCard, NavigationCard, PointsCard } from './pointers/PointerCards'
import { pageOffer } from './pointers/pointers'
import { PromoCard } from './redPacket/PromoCard'

const DOUBLE_TAP_MS = 600

/** The view for each type of action. Types that have no row are not cards. */
const CARDS: Record<string, ComponentType<CardProps>> = {
  'catalog.show_choices': CatalogChoices,
  'cart.updated': CartCard,
  'checkout.open': CartCard,
  'order.created': OrderCard,
  'delivery.prefill': DeliveryCard,
  'navigation.open': NavigationCard,
  'auth.required': AuthCard,
  'points.summary': PointsCard,
  'body.weight': BodyCard,
  'body.plan': BodyCard,
  'body.meal': BodyCard,
  'body.week': BodyCard,
  'body.consent': BodyCard,
  'notice': NoticeCard,
  'tuning.card': TuningCard,
  'promo.inbox': PromoCard,
  'promo.claimed': PromoCard,
  'promo.reminder': PromoCard,
}

/** Of the cards that may have nothing to show: whether they have. */
const FILLED: Record<string, (payload: Fields, action: ActionEnvelope, cart?: CartState) => boolean> = {
  'catalog.show_choices': (payload) => visibleChoices(payload).some(isFields),
  'navigation.open': (payload) => pageOffer(payload) !== null,
  'delivery.prefill': (_payload, action, cart) => !cart || isToCheck(action, cart),
}

/**
 * Whether anything of these actions is drawn. Whoever follows the cart gives it too: an address card shows only once its
 * address has reached the cart, and goes when that is confirmed.
 */
export const hasCards = (actions: unknown, cart?: CartState): boolean =>
  cardsIn(actions, CARDS).some(
    ({ action }) => entryOf(FILLED, action.type)?.(fieldsOf(action.payload), action, cart) ?? true,
  )

/** The cards of one message, one below the other. They take the width that they are given. */
export const ActionCards = memo(function ActionCards({ actions, ...handlers }: CardHandlers & { actions?: unknown }) {
  const cards = cardsIn(actions, CARDS)
  if (!cards.length) return null
  return (
    <View style={styles.stack}>
      {cards.map(({ key, action }) => (
        <ActionCard key={key} action={action} {...handlers} />
      ))}
    </View>
  )
})

function ActionCard({ onSendText, onNavigate, onOpenOwnPage, ...props }: CardProps & CardHandlers) {
  const sent = useRef({ text: '', at: 0 })
  const Card = entryOf(CARDS, props.action.type)
  if (!Card) return null
  // Said twice, a choice would put two portions into the basket.
  const send: CardHandlers['onSendText'] = (text, origin) => {
    const before = sent.current
    sent.current = { text, at: Date.now() }
    if (text !== before.text || Math.abs(sent.current.at - before.at) > DOUBLE_TAP_MS) onSendText?.(text, origin)
  }
  const open = (route: string, params?: Fields) => {
    if (route === 'MapNav') void openStoreMap({ name: cardText(params?.name), address: cardText(params?.address) })
    else if (onOpenOwnPage && isOwnPage(route)) onOpenOwnPage(route, params)
    else onNavigate?.(route, params)
  }
  return (
    <Contained>
      <Card {...props} onSendText={onSendText && send} onNavigate={onNavigate && open} />
    </Contained>
  )
}

const styles = StyleSheet.create({
  stack: { gap: 10, marginTop: 9 },
})
