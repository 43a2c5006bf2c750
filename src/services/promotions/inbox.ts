import type { ActionEnvelope } from '@/api/companion'
import { claimPromotion, getPromotionInbox, type Promotion } from '@/api/promotions'
import { wasRefused } from '@/api/request'
import { errorText } from '@/lib/errorText'
import { fieldsOf, isFields } from '@/lib/shape'
import { createStore, type Readable } from '@/lib/store'
import { auth } from '@/services/account/auth'
import { GUEST, identityOf, type Someone } from '@/services/account/identity'
import { schedulePromoExpiryReminder, withdrawPromoExpiryReminders } from './expiryReminders'
import { firstOf, isUnclaimedPromotion, promoKey, promotionItems } from './promotion'

export interface InboxState {
  promos: Promotion[]
  redPacketsOpen: boolean
  promosLoading: boolean
  /** The `promoKey` of the packet that is being claimed. */
  claimingKey: string | null
  promoError: string
}

/** What the inbox needs of the chat around it. */
export interface InboxHost {
  /** The user acted: the companion stops speaking. */
  interrupt(): void
  /** Adds a message of the companion, which is not spoken. */
  say(message: { text: string; actions: ActionEnvelope[] }): void
  /** Leaves for the sign-in page. */
  signIn(): void
}

interface Outside {
  account: Readable<{ user: Someone }>
  fetchInbox(): Promise<unknown>
  claim(id: string): Promise<{ benefit?: unknown }>
  remind(claimed: Promotion): Promise<unknown>
  withdrawReminders(): Promise<void>
}

const OUTSIDE: Outside = {
  account: auth,
  fetchInbox: getPromotionInbox,
  claim: claimPromotion,
  remind: schedulePromoExpiryReminder,
  withdrawReminders: withdrawPromoExpiryReminders,
}

const NOTHING = { promos: [], promosLoading: false, claimingKey: null, promoError: '' }

/** How many packets wait to be claimed; made for `useStore(inbox, promoCountOf)`. */
export const promoCountOf = ({ promos }: InboxState): number => promos.filter(isUnclaimedPromotion).length

const confirmationOf = (promo: Promotion) => ({
  text: '领好了，已经放进“我的”。点餐时我会提醒你用。',
  actions: [
    {
      protocol: 'lanhe.actions.v1',
      action_id: `promo.claimed:${firstOf(promo, 'benefit_id', 'id') || Date.now()}`,
      type: 'promo.claimed',
      payload: { promo, cta: { label: '查看红包', kind: 'open_promo' } },
    },
  ],
})

type Claim = [key: string, claimed: Promotion]

function withClaims(promos: Promotion[], claims: Claim[]): Promotion[] {
  const claimed = new Map(claims)
  return promos.map((promo) => claimed.get(promoKey(promo)) ?? promo)
}

export type PromotionInbox = ReturnType<typeof createPromotionInbox>

/** The red packets of whoever is signed in, and the sheet that shows them. None of its promises rejects. */
export function createPromotionInbox(host: InboxHost, outside: Outside = OUTSIDE) {
  const state = createStore<InboxState>({ ...NOTHING, redPacketsOpen: false })
  const change = (part: Partial<InboxState>) => state.update((now) => ({ ...now, ...part }))
  const identity = () => identityOf(outside.account.getSnapshot().user)
  const newVisit = () => ({ identity: identity(), asking: 0, claims: [] as Claim[] })
  /** One person's time with the inbox. An answer is dropped if `visit` has changed since it was asked for. */
  let visit = newVisit()
  let focused = false

  async function refreshPromotionInbox({ quiet = false } = {}): Promise<Promotion[]> {
    const errorLine = (promoError: string) => (quiet ? {} : { promoError })
    if (identity() === GUEST) {
      change({ promos: [], ...errorLine('留个手机号就能查看和领取红包。') })
      return []
    }
    const mine = visit
    const claimsBefore = mine.claims.length
    mine.asking++
    change({ promosLoading: true, ...errorLine('') })
    const outcome: Partial<InboxState> = await outside.fetchInbox().then(
      // A slow list may be older than a claim that went through meanwhile.
      (reply) => ({ promos: withClaims(promotionItems(reply), mine.claims.slice(claimsBefore)) }),
      (error) => errorLine(errorText(error, '红包暂时没打开，再试一次。')),
    )
    if (mine !== visit) return []
    mine.asking--
    change({ ...outcome, promosLoading: mine.asking > 0 })
    return outcome.promos ?? []
  }

  /** `action` is the card that asked; its packet shows at once. */
  function openRedPackets(action?: ActionEnvelope): void {
    host.interrupt()
    const { promo } = fieldsOf(action?.payload)
    if (isFields(promo)) {
      const others = state.getSnapshot().promos.filter((other) => promoKey(other) !== promoKey(promo))
      change({ promos: [promo, ...others] })
    }
    change({ redPacketsOpen: true })
    if (action?.type !== 'promo.claimed') void refreshPromotionInbox({ quiet: isFields(promo) })
  }

  async function claimRedPacket(promo: Promotion): Promise<void> {
    host.interrupt()
    if (identity() === GUEST) {
      change({ redPacketsOpen: false })
      return host.signIn()
    }
    const id = firstOf(promo, 'id', 'campaign_id', 'campaign_key')
    if (!id || state.getSnapshot().claimingKey) return
    const mine = visit
    const key = promoKey(promo)
    change({ claimingKey: key, promoError: '' })
    try {
      const { benefit } = await outside.claim(id)
      if (mine !== visit) return
      const claimed = isFields(benefit) ? benefit : { ...promo, status: 'claimed', claimed: true }
      outside.remind(claimed).catch(() => {})
      mine.claims.push([key, claimed])
      change({ claimingKey: null, promos: withClaims(state.getSnapshot().promos, [[key, claimed]]) })
      host.say(confirmationOf(claimed))
    } catch (error) {
      if (mine !== visit) return
      change({ claimingKey: null, promoError: errorText(error, '红包没领成，再试一次。'), redPacketsOpen: true })
      // The packet is of last week, or was used on another phone.
      if (wasRefused(error)) void refreshPromotionInbox({ quiet: true })
    }
  }

  function followAccount() {
    if (identity() === visit.identity) return
    if (visit.identity !== GUEST) void outside.withdrawReminders()
    visit = newVisit()
    change(NOTHING)
    if (focused) void refreshPromotionInbox({ quiet: !state.getSnapshot().redPacketsOpen })
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    refreshPromotionInbox,
    openRedPackets,
    claimRedPacket,

    closeRedPackets() {
      host.interrupt()
      change({ redPacketsOpen: false })
    },

    /** Follows who is signed in, also while the screen is covered. Gives the function for its end. */
    start(): () => void {
      followAccount()
      return outside.account.subscribe(followAccount)
    },

    /** The screen is on top. Gives the function for when it no longer is. */
    focus(): () => void {
      focused = true
      void refreshPromotionInbox({ quiet: true })
      return () => {
        focused = false
      }
    },
  }
}
