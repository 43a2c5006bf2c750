import type { ActionEnvelope } from '@/api/companion'
import { cardsIn } from '@/components/cards/common/envelopes'
import { actOnNotice } from '@/components/cards/notices/noticeEffects'

/**
 * A notice acts when it is drawn, but that of an interrupted reply never is, and one outside the list's
 * window only later and out of order. So they act as they arrive; drawing one then does nothing again.
 */
export function actOnNotices(cards: ActionEnvelope[]): void {
  for (const { action } of cardsIn(cards, { notice: true })) void actOnNotice(action)
}
