import { type EligibleOrder, reviewCreate, reviewEligible, reviewMine } from '@/api/community'
import { wasRefused } from '@/api/request'
import { reviewsOf, textsOf, type WallReview } from '@/api/reviewWall'
import { errorText, INCOMPLETE, ToldError } from '@/lib/errorText'
import { isFields, listOf, numberOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'
import { auth, isSessionInvalid } from '@/services/account/auth'
import { GUEST, type Identity } from '@/services/account/identity'
import { halfWrittenOf, keepHalfWritten, loadHalfWritten } from './halfWritten'
import { createPhotoTiles, isUploading, type PhotoTile, type PhotoTiles, uploadedOf } from './photoTiles'

const SHORTEST_TEXT = 5

export type Order = Required<EligibleOrder>

/** A review as it left the phone. */
interface Sent {
  text: string
  stars: number
  dishes: string[]
  photo?: PhotoTile
}

export interface ReviewResult extends Sent {
  /** null: the reply was lost, and with it what the review earned. */
  award: number | null
  points: number
  status: string
  message: string
  breakfast: boolean
}

/** What is written for one order. */
interface Form {
  stars: number
  text: string
  photos: PhotoTiles
  /** Why it wasn't sent. */
  message: string
  /** It needs a new sign-in: the server no longer knows this one. */
  lapsed: boolean
}

export interface CheckinState extends Form {
  /** null while they load. */
  orders: Order[] | null
  ordersError: string
  chosen: Order | null
  sending: boolean
  result: ReviewResult | null
  mine: WallReview[]
}

const fetchOrders = async (): Promise<Order[]> =>
  listOf((await reviewEligible()).orders)
    .filter(isFields)
    .map(({ id, kind, created_at, pickup_no, dishes }) => ({
      id: textOf(id),
      kind: textOf(kind),
      created_at: textOf(created_at),
      pickup_no: textOf(pickup_no),
      dishes: textsOf(dishes),
    }))

export type Checkin = ReturnType<typeof createCheckin>

/** One person's check-in. Nothing rejects. */
export function createCheckin({ identity, onSent }: { identity: Identity; onSent: () => void }) {
  const signedIn = identity !== GUEST
  const state = createStore<CheckinState>({
    ...newForm(),
    orders: signedIn ? null : [],
    ordersError: '',
    chosen: null,
    sending: false,
    result: null,
    mine: [],
  })
  const now = state.getSnapshot
  const set = (part: Partial<CheckinState>) => state.set({ ...now(), ...part })
  /** By order. */
  const forms = new Map<string, Form>()
  /** By order: the last send that got no answer, and the reviews that were known before it. */
  const unanswered = new Map<string, { sent: Sent; known: WallReview[] }>()
  /** The order that was chosen last: whoever steps back by mistake finds it again. */
  let lastId = ''
  let loads = 0

  function newForm({ stars, text } = { stars: 5, text: '' }): Form {
    const photos = createPhotoTiles(
      (message, error) => now().photos === photos && set({ message, lapsed: isSessionInvalid(error) }),
    )
    return { stars, text, photos, message: '', lapsed: false }
  }

  function choose(order: Order): void {
    if (order.id === now().chosen?.id) return
    const form = forms.get(order.id) ?? newForm(halfWrittenOf(identity).find(({ id }) => id === order.id))
    forms.set(order.id, form)
    lastId = order.id
    set({ chosen: order, ...form })
  }

  function write(part: Partial<Form>, order = now().chosen): void {
    const form = order && forms.get(order.id)
    // Whoever writes on has seen why it wasn't sent.
    if (form) Object.assign(form, { message: '', lapsed: false }, part)
    if (order?.id === now().chosen?.id) set(part)
  }

  function setWords(part: Partial<Form>): void {
    write(part)
    const { chosen, stars, text } = now()
    if (chosen) void keepHalfWritten(identity, { id: chosen.id, stars, text })
  }

  async function loadMine() {
    const reply = await reviewMine().catch(() => null)
    if (reply) set({ mine: reviewsOf(reply.items) })
  }

  async function loadEligible(orderId: string): Promise<void> {
    if (!signedIn) return
    loads++
    const isLatest = stillSame(() => loads)
    set({ orders: null, ordersError: '' })
    try {
      const [orders, kept] = await Promise.all([fetchOrders(), loadHalfWritten(identity)])
      if (!isLatest()) return
      lastId ||= kept.at(-1)?.id ?? ''
      set({ orders })
      const wanted =
        orders.find(({ id }) => id === (orderId || lastId)) ?? (orders.length === 1 ? orders[0] : undefined)
      if (wanted) choose(wanted)
    } catch (error) {
      if (!isLatest()) return
      set({ orders: [], ordersError: errorText(error, '没查到，再试一次'), lapsed: isSessionInvalid(error) })
    }
    await loadMine()
  }

  /** What became of a send without an answer. null: the order is still open, so it never arrived. */
  async function arrivedBefore(order: Order): Promise<ReviewResult | null> {
    const earlier = unanswered.get(order.id)
    if (!earlier) return null
    const orders = await fetchOrders()
    // In this order: a review that closed the order is then among the member's own.
    await loadMine()
    if (orders.some(({ id }) => id === order.id)) return null

    const { sent, known } = earlier
    const found = now().mine.find(
      ({ id, text, stars }) => text === sent.text && stars === sent.stars && !known.some((old) => old.id === id),
    )
    if (!found) throw new ToldError('这一单晒过了，或者不能再晒了')
    const message = '刚才那条已经发出去了'
    return { ...sent, award: null, points: 0, status: found.status, message, breakfast: false }
  }

  async function create(order: Order, sent: Sent, photoIds: string[]): Promise<ReviewResult> {
    const known = now().mine
    try {
      const reply = await reviewCreate({ orderId: order.id, stars: sent.stars, text: sent.text, photoIds })
      if (reply.award === undefined && !reply.status) throw new ToldError(INCOMPLETE)
      void loadMine()
      return {
        ...sent,
        award: numberOf(reply.award) ?? 0,
        points: numberOf(reply.points) ?? 0,
        status: textOf(reply.status),
        message: textOf(reply.message),
        breakfast: Boolean(reply.breakfast),
      }
    } catch (error) {
      if (!wasRefused(error)) unanswered.set(order.id, { sent, known })
      throw error
    }
  }

  async function send(): Promise<void> {
    const { chosen, sending, result, stars, photos } = now()
    if (!chosen || sending || result) return
    if (isUploading(photos.getSnapshot())) return set({ message: '照片还在传，等一下' })
    const uploaded = uploadedOf(photos.getSnapshot())
    const text = now().text.trim()
    if (!uploaded.length && text.length < SHORTEST_TEXT) return set({ message: '拍张照片，或者多写几个字' })

    write({ message: '', lapsed: false })
    set({ sending: true })
    try {
      const sent = { text, stars, dishes: chosen.dishes, photo: uploaded[0] }
      const photoIds = uploaded.map(({ id }) => id)
      set({ result: (await arrivedBefore(chosen)) ?? (await create(chosen, sent, photoIds)), sending: false })
      forms.delete(chosen.id)
      void keepHalfWritten(identity, { id: chosen.id, stars, text: '' })
      onSent()
    } catch (error) {
      // Another order may be chosen by now.
      write({ message: errorText(error, '没发出去，再试一次'), lapsed: isSessionInvalid(error) }, chosen)
      set({ sending: false })
    }
  }

  return {
    getSnapshot: now,
    subscribe: state.subscribe,
    loadEligible,
    choose,
    send,
    setStars: (stars: number) => setWords({ stars }),
    setText: (text: string) => setWords({ text }),

    open(orderId: string): Promise<void> {
      set({ result: null, chosen: null })
      return loadEligible(orderId)
    },

    /** Whoever was led to a new sign-in comes back from it. */
    goOn(orderId: string): void {
      const { lapsed, ordersError } = now()
      if (!lapsed) return
      write({ message: '', lapsed: false })
      if (ordersError) void loadEligible(orderId)
    },
  }
}

let latest: { identity: Identity; checkin: Checkin } | null = null

/** It outlives the screen, since a step back is soon taken by mistake. Nobody finds what somebody else has written. */
export function checkinOf(identity: Identity): Checkin {
  if (latest?.identity !== identity) {
    // A review earns points, and the cart offers those of the member's record: so that is read again.
    const onSent = () => void auth.refreshMe()
    latest = { identity, checkin: createCheckin({ identity, onSent }) }
  }
  return latest.checkin
}
