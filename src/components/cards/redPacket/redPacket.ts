import type { ActionEnvelope } from '@/api/companion'
import { fieldsOf, isFields } from '@/lib/shape'
import { promoLine, promoTitle, stateByStatus } from '@/services/promotions/promotion'
import { normalizeCta } from '../common/cta'

const OPEN_LABELS = { unclaimed: '打开红包', claimed: '去看看', used: '查看', expired: '查看' }

/** What the card of a red packet says. */
export function redPacketOffer({ type, payload: given }: ActionEnvelope) {
  const payload = fieldsOf(given)
  const promo = isFields(payload.promo) ? payload.promo : payload
  const justClaimed = type === 'promo.claimed'
  const state = justClaimed ? 'claimed' : stateByStatus(promo)
  const claimed = state === 'claimed'
  const standing = claimed ? '已领取' : '岚禾红包'
  const intent = normalizeCta(payload.cta || promo.cta || { kind: 'open_promo', label: OPEN_LABELS[state] })
  return {
    promo,
    eyebrow: type === 'promo.reminder' ? '到期提醒' : standing,
    title: promoTitle(promo, justClaimed ? '红包领取成功' : '你有一个岚禾红包'),
    note: promoLine(promo, claimed ? '已经放进“我的”，点餐时可以使用。' : '打开看看，喜欢再领。'),
    intent: intent?.kind === 'claim' && state !== 'unclaimed' ? null : intent,
  }
}
