import { fetchMyOrders, getPersonalization, setPersonalization } from '@/api/account'
import {
  clearMyMemory,
  deleteDoujuanMemoryItem,
  deleteMyMemoryItem,
  fetchDoujuanMemory,
  fetchMyMemory,
} from '@/api/companion'
import { fetchMenu, type MemberPerks } from '@/api/menu'
import { getWeeklyCoupon } from '@/api/promotions'
import { fetchStoredValue } from '@/api/storedValue'
import { setCloudBodyConsent } from '@/companion/coach/bodyConsent'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { bodyConsentOf } from '@/companion/safety/bodyPrivacy'
import { createChain } from '@/lib/chain'
import { ToldError } from '@/lib/errorText'
import { numberOf, textOf } from '@/lib/shape'
import { createStore } from '@/lib/store'
import { type Identity, identityOf, type Someone } from '@/services/account/identity'
import { attempt, confirmed } from '@/services/asking'
import { type Line, memoryLines, type OrderLine, orderLines, summaryLines } from './lines'

export interface ProfileState {
  perks: MemberPerks | null
  /** null: not fetched yet. */
  orders: OrderLine[] | null
  /** They could not be fetched just now: the newest may be missing. */
  ordersFailed: boolean
  coupon: { name: string; used: boolean } | null
  /** In cents. */
  balance: number | null
  /** null: it could not be fetched. */
  memory: Line[] | null
  summaries: Line[]
  personalised: boolean
  bodyShared: boolean
}

const NOTHING: ProfileState = {
  perks: null,
  orders: null,
  ordersFailed: false,
  coupon: null,
  balance: null,
  memory: null,
  summaries: [],
  personalised: true,
  bodyShared: false,
}

export type Profile = ReturnType<typeof createProfile>

/** One person's page. Another person gets another, so nothing of the first stays or arrives late. Nothing rejects. */
export function createProfile(user: Someone) {
  const state = createStore(NOTHING)
  const inOrder = createChain()
  /** Counts each part's reads and changes: a slow read must not bring back what was forgotten meanwhile. */
  const rounds = new Map<keyof ProfileState, number>()
  /** Where the server has the switch, as far as is known. */
  let agreed = NOTHING.personalised

  function nextRound(part: keyof ProfileState): () => boolean {
    const round = (rounds.get(part) ?? 0) + 1
    rounds.set(part, round)
    return () => rounds.get(part) === round
  }

  function set<Part extends keyof ProfileState>(part: Part, value: ProfileState[Part]) {
    nextRound(part)
    state.update((now) => ({ ...now, [part]: value }))
  }

  /** A failure shows `otherwise`; without one it leaves what is shown. */
  async function read<Part extends keyof ProfileState>(
    part: Part,
    fetch: () => Promise<ProfileState[Part]>,
    otherwise?: ProfileState[Part],
  ) {
    const isLatest = nextRound(part)
    const value = await fetch().catch(() => otherwise)
    if (value !== undefined && isLatest()) set(part, value)
  }

  async function fetchPersonalised() {
    agreed = (await getPersonalization()).on !== false
    return agreed
  }

  async function sendPersonalised(on: boolean) {
    await setPersonalization(on)
    agreed = on
  }

  function readOrders() {
    // One may have been placed since: "none" must not be read before the server has said so again.
    if (!state.getSnapshot().orders?.length) set('orders', null)
    const asked = fetchMyOrders()
    return [
      read('orders', async () => orderLines((await asked).orders)),
      read('ordersFailed', () => asked.then(() => false), true),
    ]
  }

  const readMember = () => [
    ...readOrders(),
    read('memory', async () => memoryLines((await fetchMyMemory()).items), null),
    read('summaries', async () => summaryLines((await fetchDoujuanMemory()).items), []),
    read('coupon', fetchCoupon, null),
    read('balance', async () => numberOf((await fetchStoredValue()).account?.balance_cents) ?? 0, null),
    read('personalised', () => inOrder(fetchPersonalised)),
  ]

  const forget = (part: 'memory' | 'summaries', id: string, remove: (id: string) => Promise<unknown>) =>
    attempt('没删成', async () => {
      await remove(id)
      const left = state.getSnapshot()[part]?.filter((line) => line.id !== id)
      if (left) set(part, left)
    })

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    async load(): Promise<void> {
      await Promise.all([
        read('perks', async () => (await fetchMenu()).opening ?? null, null),
        read('bodyShared', async () => bodyConsentOf((await loadSlim(user)).profile)),
        ...(user ? readMember() : []),
      ])
    },

    forgetMemory: (id: string) => forget('memory', id, deleteMyMemoryItem),
    forgetSummary: (id: string) => forget('summaries', id, deleteDoujuanMemoryItem),

    async confirmClearMemory(): Promise<void> {
      const warning = '称呼、口味、忌口、上次点单会全部删掉，豆卷下次见你就当第一次见。'
      if (!(await confirmed('清空豆卷的记忆？', warning, '清空'))) return
      if (await attempt('没清成', clearMyMemory)) set('memory', [])
    },

    async togglePersonal(on: boolean): Promise<void> {
      set('personalised', on)
      const isLatest = nextRound('personalised')
      // In the order of the taps, so that the switch ends where the server does.
      await attempt('没改成', () => inOrder(() => sendPersonalised(on)))
      if (isLatest()) set('personalised', agreed)
    },

    async confirmBodyWithdrawal(): Promise<void> {
      const warning = '撤回后体重、体脂、吃了多少这些数字只留在这台手机里，不再随对话发给豆卷；已经记下的都还在。'
      if (!(await confirmed('撤回身体数据共享', warning, '撤回'))) return
      const withdraw = () =>
        setCloudBodyConsent(user, false).catch(() => Promise.reject(new ToldError('手机没存住，再试一次')))
      if (await attempt('没改成', withdraw)) set('bodyShared', false)
    },
  }
}

let last: { owner: Identity; profile: Profile } | undefined

/**
 * The page outlives the screen, so that the next visit begins with what the last one showed. Built up anew under a finger
 * that knows its way, it would take the press for another row.
 */
export function profileOf(user: Someone): Profile {
  const owner = identityOf(user)
  if (last?.owner !== owner) last = { owner, profile: createProfile(user) }
  return last.profile
}

async function fetchCoupon(): Promise<ProfileState['coupon']> {
  const { claimed, name, used } = await getWeeklyCoupon()
  return claimed === true ? { name: textOf(name), used: Boolean(used) } : null
}
