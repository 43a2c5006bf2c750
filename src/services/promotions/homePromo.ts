import { getHomePromo } from '@/api/promotions'
import { fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'
import { createStore } from '@/lib/store'
import type { Identity } from '@/services/account/identity'

// The restaurant's current offers to members: a list, an invitation and a group-buy.

const REFRESH_AFTER_MS = 60_000
const USUAL_AWARD = 15
const FORWARD = '转发给朋友'

export type Offers = NonNullable<ReturnType<typeof offersOf>>
export type OfferLine = Offers['lines'][number]

/** What the sheet shows of the server's reply; null unless the promotion is on. */
export function offersOf(reply: unknown) {
  const { enabled, title, lines, pin, ...more } = fieldsOf(reply)
  if (enabled !== true) return null
  const invite = fieldsOf(more.invite)
  const share = fieldsOf(more.share)
  return {
    title: textOf(title) || '岚禾会员福利',
    lines: listOf(lines)
      .filter(isFields)
      .map((line, index) => ({
        key: `${index}:${textOf(line.key)}`,
        isDelivery: line.key === 'waimai',
        title: `${textOf(line.icon)} ${textOf(line.title)}`.trim(),
        sub: textOf(line.sub),
        countdownTo: textOf(line.countdown_to),
        countdownLabel: textOf(line.countdown_label) || '还有',
      })),
    invite: {
      enabled: invite.enabled === true,
      invited: numberOf(invite.invited) ?? 0,
      award: numberOf(invite.invite_award) ?? numberOf(invite.invite_yuan) ?? USUAL_AWARD,
    },
    pin: isFields(pin)
      ? {
          ticket: Boolean(pin.ticket),
          cooldown: Boolean(pin.cooldown),
          joined: numberOf(pin.joined) ?? 0,
          need: numberOf(pin.need) ?? 0,
        }
      : null,
    share: { title: textOf(share.title), text: textOf(share.text), url: textOf(share.url) },
  }
}

/** The words and the button under the list; null where there is nothing to pass on to friends. */
export function footerOf({ pin, invite }: Offers, signedIn: boolean): { text: string; button: string } | null {
  if (pin) {
    const { ticket, cooldown, joined, need } = pin
    if (ticket) return { text: '拼成了！选外卖把霸王餐加进购物车，0 元', button: FORWARD }
    if (cooldown) return { text: '你最近拼成过一次，过几天再拼', button: FORWARD }
    return joined > 0
      ? { text: `已拼 ${joined}/${need} 人，再拉 ${need - joined} 个你就免费吃`, button: '继续拉人' }
      : { text: `转给朋友，拼够 ${need} 个人你免费吃一顿`, button: '发起拼团' }
  }
  if (!invite.enabled) return null
  if (!signedIn) return { text: '转发给朋友，一起来吃', button: FORWARD }
  const text = invite.invited > 0 ? `已邀请 ${invite.invited} 位朋友` : `朋友注册填你手机号，你得 ${invite.award} 积分`
  return { text, button: FORWARD }
}

/** The offers as one card knows them. They carry their owner's invitation, so they are never another person's. */
export function createHomePromo(fetchPromo: () => Promise<unknown> = getHomePromo, now: () => number = Date.now) {
  const state = createStore<{ owner: Identity | null; offers: Offers | null }>({ owner: null, offers: null })
  let refreshedAt = now()

  /** What was shown stays when the server can't be asked. */
  async function load(): Promise<void> {
    const { owner } = state.getSnapshot()
    try {
      const offers = offersOf(await fetchPromo())
      if (state.getSnapshot().owner === owner) state.set({ owner, offers })
    } catch {
      // Nobody asked for this, so nobody is told.
    }
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    load,

    /** Begins anew for this person. */
    loadFor(owner: Identity): Promise<void> {
      state.set({ owner, offers: null })
      return load()
    },

    /** The user is back. Asks at most once a minute. */
    refresh(): void {
      if (now() - refreshedAt < REFRESH_AFTER_MS) return
      refreshedAt = now()
      void load()
    },
  }
}
