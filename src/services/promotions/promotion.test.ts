/*
 * Checks how the sheet settles a packet's state from its flags and status, and how a packet gets
 * its key.
 */
import { expect, test } from 'vitest'
import type { Promotion } from '@/api/promotions'
import { promoKey, promoState } from './promotion'

// Used outranks expired, and expired outranks claimed, whether a flag or the status says so.
test.each<[Promotion, string]>([
  [{ used: true, status: 'claimed' }, 'used'],
  [{ expired: true, status: 'available' }, 'expired'],
  [{ claimed: true, status: 'expired' }, 'expired'],
  [{ status: 'available' }, 'claimed'],
  [{ claimed: true }, 'claimed'],
  [{ status: 'new' }, 'unclaimed'],
])('%j is %s', (promo, state) => expect(promoState(promo)).toBe(state))

test('a packet is known by its campaign, else by its id, else by its place', () => {
  const keys = [promoKey({ id: 'p', campaign_key: '', campaignId: 'c' }), promoKey({}, 2), promoKey(null)]
  expect(keys).toEqual(['c', 'promo-2', 'promo-0'])
})
