import { expect, test } from 'vitest'
import { redPacketOffer } from './redPacket'

const claim = { kind: 'claim' }

test.each<[string, unknown, string, string | undefined]>([
  ['promo.inbox', undefined, '岚禾红包', '打开红包'],
  ['promo.inbox', { status: 'available' }, '已领取', '去看看'],
  ['promo.inbox', { promo: { status: 'expired' } }, '岚禾红包', '查看'],
  ['promo.inbox', { promo: { cta: claim } }, '岚禾红包', '领取'],
  ['promo.inbox', { promo: { status: 'used' }, cta: claim }, '岚禾红包', undefined],
  ['promo.inbox', { cta: { kind: 'pay' } }, '岚禾红包', undefined],
  ['promo.claimed', { cta: claim }, '已领取', undefined],
  ['promo.reminder', { status: 'claimed' }, '到期提醒', '去看看'],
])('%s with %j', (type, payload, eyebrow, button) => {
  const offer = redPacketOffer({ type, payload })
  expect([offer.eyebrow, offer.intent?.label]).toEqual([eyebrow, button])
})
