import { createPromotionInbox, type PromotionInbox } from '@/services/promotions/inbox'
import type { Home } from '../home'

const inboxes = new WeakMap<Home, PromotionInbox>()

/** The screen's one inbox, for its cards and its sheet alike. It is made when their code has arrived. */
export function redPacketsOf(home: Home): PromotionInbox {
  const inbox =
    inboxes.get(home) ??
    createPromotionInbox({
      interrupt: home.chat.interrupt,
      say: (message) => void home.chat.messages.add('ai', message),
      signIn: () => home.go('Register'),
    })
  inboxes.set(home, inbox)
  return inbox
}
