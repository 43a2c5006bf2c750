/*
 * Drives the inbox through claims, refusals, guests and a change of person, with each request held
 * open until the test answers it. That lets a test choose the order in which a list and a claim
 * come back, which is what most of the rules here depend on. The inbox gets its account, requests
 * and reminders from outside, so state, waiting requests and calls to the host can all be
 * compared.
 */
import { expect, test, vi } from 'vitest'
import type { Promotion } from '@/api/promotions'
import { ApiError } from '@/api/request'
import { ToldError } from '@/lib/errorText'
import { pause } from '@/lib/pause'
import { createStore } from '@/lib/store'
import type { Someone } from '@/services/account/identity'
import { createPromotionInbox, promoCountOf } from './inbox'

/**
 * Claimed by its id p1 but known in the list by its campaign key, so the two names can't be
 * confused unnoticed.
 */
const FRIES = { id: 'p1', campaign_key: 'fries', status: 'claimable' }
const TEA = { campaign_key: 'tea' }

/** An inbox whose requests wait until the test answers them. */
function setUp(user: Someone = { id: 'a' }) {
  const asked: { what: string; settle: (reply: object) => void }[] = []
  const ask = (what: string) =>
    new Promise<object>((resolve, reject) => {
      // An Error given as the answer makes the request fail.
      asked.push({ what, settle: (reply) => (reply instanceof Error ? reject(reply) : resolve(reply)) })
    })
  const host = { interrupt: vi.fn(), say: vi.fn(), signIn: vi.fn() }
  const outside = {
    account: createStore({ user }),
    // Lists wait under the name "inbox", claims under the id that was sent. The reminder fails
    // each time, which must not disturb a claim.
    fetchInbox: () => ask('inbox'),
    claim: ask,
    remind: vi.fn(async (_claimed: Promotion) => Promise.reject(new Error())),
    withdrawReminders: vi.fn(async () => {}),
  }
  const inbox = createPromotionInbox(host, outside)
  inbox.start()
  // Settles the oldest waiting request of that name, then pauses so that the inbox has dealt with
  // it before the test looks.
  const answer = (what: string, reply: object) => {
    const index = asked.findIndex((request) => request.what === what)
    // Without this a wrong name would give -1, and splice would settle the last request instead.
    expect(index).not.toBe(-1)
    asked.splice(index, 1)[0]?.settle(reply)
    return pause(0)
  }
  return { inbox, state: inbox.getSnapshot, host, answer, waiting: () => asked.map(({ what }) => what), ...outside }
}

test('two taps make one claim, which is confirmed, reminded of, and not undone by an older list', async () => {
  const { inbox, state, host, answer, waiting, remind } = setUp()
  inbox.focus()
  await answer('inbox', { items: [FRIES, null, TEA] })
  // The null is dropped, and TEA counts as unclaimed although it has no status.
  expect(promoCountOf(state())).toBe(2)

  inbox.openRedPackets()
  void inbox.claimRedPacket(FRIES)
  void inbox.claimRedPacket(TEA)
  expect([waiting(), state().claimingKey]).toEqual([['inbox', 'p1'], 'fries'])
  const benefit = { ...FRIES, benefit_id: 7, status: 'available' }
  await answer('p1', { benefit })
  // This list was asked for before the claim and still calls FRIES claimable; the claimed record
  // must win.
  await answer('inbox', { items: [FRIES, TEA] })

  expect(state()).toMatchObject({ promos: [benefit, TEA], claimingKey: null, promoError: '', promosLoading: false })
  expect(remind).toHaveBeenCalledExactlyOnceWith(benefit)
  expect(host.say.mock.calls).toMatchObject([[{ actions: [{ action_id: 'promo.claimed:7' }] }]])
})

test("a card's claim opens the sheet only when it fails, and can be tried again", async () => {
  const { inbox, state, host, answer, waiting } = setUp()
  // This field can name a packet in the list, but it isn't one that a claim is sent with.
  await inbox.claimRedPacket({ campaignId: 'names no claim' })
  expect(waiting()).toEqual([])

  void inbox.claimRedPacket(TEA)
  await answer('tea', new TypeError('Network request failed'))
  expect(state()).toMatchObject({ redPacketsOpen: true, promoError: '红包没领成，再试一次。', claimingKey: null })

  inbox.closeRedPackets()
  void inbox.claimRedPacket(TEA)
  // The reply has no benefit, so the inbox marks the packet itself as claimed.
  await answer('tea', {})
  expect(state()).toMatchObject({ redPacketsOpen: false, promoError: '' })

  // The confirmation card brings its packet along, so the sheet shows it without asking for the
  // list.
  inbox.openRedPackets(host.say.mock.calls[0]?.[0].actions[0])
  expect([state().promos, waiting()]).toEqual([[{ ...TEA, status: 'claimed', claimed: true }], []])
})

test('a packet that can no longer be claimed gives way to what there is now', async () => {
  const { inbox, state, answer } = setUp()
  inbox.openRedPackets()
  await answer('inbox', { items: [FRIES] })
  void inbox.claimRedPacket(FRIES)
  // A refusal asks for the list again, quietly, so the message stays while the new packet replaces
  // the old one.
  await answer('p1', new ApiError('那个红包过期了，领这周的吧', 'NO_SUCH_PACKET', 404))
  const next = { ...FRIES, id: 'p2' }
  await answer('inbox', { items: [next] })
  expect(state()).toMatchObject({ promos: [next], promoError: '那个红包过期了，领这周的吧', promosLoading: false })
})

test("a card's packet comes first and stays when the list fails; only the drawer's way shows that", async () => {
  const { inbox, state, answer } = setUp()
  inbox.focus()
  await answer('inbox', { items: [FRIES, TEA] })
  // Replaces the TEA of the list, which has the same key, and moves to the front.
  inbox.openRedPackets({ type: 'promo.inbox', payload: { promo: { ...TEA, title: '奶茶' } } })
  await answer('inbox', new ToldError('忙'))
  expect(state()).toMatchObject({ promos: [{ title: '奶茶' }, FRIES], promoError: '' })

  inbox.openRedPackets()
  await answer('inbox', new ToldError('忙'))
  expect(state()).toMatchObject({ promoError: '忙', promosLoading: false })
})

test('a guest is told to sign in only when asking, and nothing is sent', async () => {
  // null is the guest; undefined would fall back to the signed-in default.
  const { inbox, state, host, waiting } = setUp(null)
  inbox.focus()
  expect(state().promoError).toBe('')
  inbox.openRedPackets()
  expect(state().promoError).toBe('留个手机号就能查看和领取红包。')
  await inbox.claimRedPacket(FRIES)
  expect([state().redPacketsOpen, waiting(), host.signIn.mock.calls.length]).toEqual([false, [], 1])
})

test("the next person gets nothing of the last one's: no list, no late answer, no reminder", async () => {
  const { inbox, state, host, answer, account, remind, withdrawReminders } = setUp()
  inbox.focus()
  await answer('inbox', { items: [FRIES] })
  inbox.openRedPackets()
  void inbox.claimRedPacket(FRIES)

  account.set({ user: { id: 'b' } })
  // The oldest list request is the one of the first person. It and the claim are dropped, and
  // loading stays true because the second person's own request is still out.
  await answer('inbox', { items: [FRIES] })
  await answer('p1', {})
  expect(state()).toMatchObject({ promos: [], claimingKey: null, promosLoading: true })
  await answer('inbox', { items: [TEA] })
  // A new object for the same person is no change: the list stays and reminders aren't withdrawn
  // again.
  account.set({ user: { id: 'b' } })

  expect(state()).toMatchObject({ promos: [TEA], promosLoading: false })
  expect([host.say, remind, withdrawReminders].map(({ mock }) => mock.calls.length)).toEqual([0, 0, 1])
})
