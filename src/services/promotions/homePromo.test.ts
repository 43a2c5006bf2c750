/*
 * Checks how a server reply becomes offers and a footer, and how the store of those offers copes
 * with failures, a change of person and the clock. The request and the clock are passed in, so
 * each test scripts its answers in order.
 */
import { expect, test, vi } from 'vitest'
import { createHomePromo, footerOf, offersOf } from './homePromo'

const on = (more: object) => ({ enabled: true, ...more })

// A group-buy outranks the invitation, and within it the ticket comes before the cooldown. With 2
// of 5 joined, 5 - 2 = 3 are missing.
test.each<[object, boolean, string | undefined]>([
  [{ pin: { ticket: true, cooldown: true } }, true, '拼成了！选外卖把霸王餐加进购物车，0 元'],
  [{ pin: { cooldown: true, joined: 1 } }, true, '你最近拼成过一次，过几天再拼'],
  [{ pin: { joined: 2, need: 5 } }, true, '已拼 2/5 人，再拉 3 个你就免费吃'],
  [{ pin: { need: 5 }, invite: on({ invited: 2 }) }, false, '转给朋友，拼够 5 个人你免费吃一顿'],
  [{ invite: on({ invited: 2 }) }, true, '已邀请 2 位朋友'],
  [{ invite: on({ invite_yuan: 10 }) }, true, '朋友注册填你手机号，你得 10 积分'],
  [{ invite: on({}) }, true, '朋友注册填你手机号，你得 15 积分'],
  [{ invite: on({ invited: 2 }) }, false, '转发给朋友，一起来吃'],
  [{ invite: { invited: 2 }, pin: null, lines: 'broken' }, true, undefined],
])('the footer of %j, signed in: %s', (reply, signedIn, text) => {
  expect(footerOf(offersOf(on(reply))!, signedIn)?.text).toBe(text)
})

test('a failure keeps the offers, and a promotion that is off takes them away', async () => {
  const ask = vi.fn().mockResolvedValueOnce(on({})).mockRejectedValueOnce(new Error()).mockResolvedValue({})
  const promo = createHomePromo(ask)
  await promo.loadFor('u:a')
  await promo.load()
  expect(promo.getSnapshot().offers).not.toBeNull()
  await promo.load()
  expect(promo.getSnapshot().offers).toBeNull()
})

test("nobody shares the last person's invitation, however late it comes", async () => {
  const invitation = on({ share: { text: 'A 的邀请' } })
  const ask = vi.fn().mockResolvedValueOnce(invitation).mockResolvedValueOnce(invitation).mockRejectedValue(new Error())
  const promo = createHomePromo(ask)
  await promo.loadFor('u:a')
  // The first call asks for u:a and gets the second invitation after u:b has taken over, so it is
  // dropped. The request for u:b fails and leaves null.
  await Promise.all([promo.load(), promo.loadFor('u:b')])
  expect(promo.getSnapshot()).toEqual({ owner: 'u:b', offers: null })
})

test('coming back asks at most once a minute', () => {
  let now = 0
  const askedAt: number[] = []
  const promo = createHomePromo(
    async () => askedAt.push(now),
    () => now,
  )
  // Creation at 0 counts as the first asking, and 119,999 is only 59,999 after the second.
  for (now of [59_999, 60_000, 119_999, 120_000]) promo.refresh()
  expect(askedAt).toEqual([60_000, 120_000])
})
