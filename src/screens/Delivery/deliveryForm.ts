import type { User } from '@/api/account'
import type { OrderDelivery } from '@/api/orders'
import { errorText } from '@/lib/errorText'
import { digitsOf, isMobile } from '@/lib/mobileNumber'
import { type Fields, fieldsOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore, type Readable } from '@/lib/store'
import { cutText } from '@/lib/text'
import { type Identity, identityOf } from '@/services/account/identity'
import type { HoldToTalk } from '@/services/listening/holdToTalk'
import { type AddressBookEntry, withEntry, withoutEntry } from '@/services/ordering/addressBook'
import type { DeliveryInfo } from '@/services/ordering/cart'
import { canBeFound, type ParsedDeliverySpeech } from '@/services/ordering/deliveryParser/deliveryParser'
import { hearRemark } from '@/services/ordering/deliveryParser/spokenRemark'

// Who gets the meal, at which number and at which door: typed, picked from the book, or said in one
// sentence. What a person typed is never overwritten by an answer that comes later.

type Field = keyof OrderDelivery

interface DeliveryState extends OrderDelivery {
  book: AddressBookEntry[]
  /** One line for the user, empty for none. */
  status: string
  /** What was said is on its way into the fields. */
  filling: boolean
  /** The finger has moved up so far that lifting it drops the recording. */
  cancelling: boolean
  /** The details that are being checked and saved. */
  confirming: DeliveryInfo | null
}

interface DeliveryEffects {
  hold: Pick<HoldToTalk, 'getSnapshot' | 'press' | 'release' | 'cancel'>
  loadBook(user: User | null): Promise<AddressBookEntry[]>
  changeBook(user: User | null, change: (book: AddressBookEntry[]) => AddressBookEntry[]): Promise<void>
  parseDeliveryRemote(text: string, current: OrderDelivery): Promise<unknown>
  checkDeliveryRange(address: string): Promise<unknown>
}

export interface DeliveryForm extends Readable<DeliveryState> {
  /** Call this with the user and the details of the last order, at first and at every change. */
  follow(user: User | null, info: DeliveryInfo | null): void
  /** Details that the companion heard; to be checked by the user. */
  propose(prefill: Fields): void
  type(field: Field, text: string): void
  pick(entry: AddressBookEntry): void
  removeAddr(entry: AddressBookEntry): void
  /** The checked and saved details, or null when something is wrong with them. Parcels go everywhere. */
  confirm(mode: 'delivery' | 'shipping'): Promise<DeliveryInfo | null>
  /** The finger on the talk button; `y` is its height on the page. */
  press(y: number): Promise<void>
  move(y: number): void
  lift(): Promise<void>
  /** Drops what is being recorded. */
  cancel(): void
  close(): void
}

export const LONGEST = { contact: 20, phone: 11, address: 120 } as const
const SHORTEST_ADDRESS = 5
const CANCEL_ABOVE = 70

const FIELDS: Field[] = ['contact', 'phone', 'address']
const NO_DETAILS: OrderDelivery = { contact: '', phone: '', address: '' }
const OUT_OF_RANGE = '这个地址超出配送范围了——可以到店自取，或问岚禾"原野鲜送"寄到家。'

/** The phone's own suggestion begins with the country code. */
const phoneOf = (text: string) =>
  digitsOf(text)
    .replace(/^86(?=1\d{10}$)/, '')
    .slice(0, LONGEST.phone)

function mobileOf(user: User | null): string {
  const phone = digitsOf(textOf(user?.phone_full || user?.phone))
  return isMobile(phone) ? phone : ''
}

/** What is wrong with the details, empty when nothing is. */
function faultOf({ contact, phone, address }: OrderDelivery): string {
  if (!contact) return '告诉骑手怎么称呼您，填一下收货人。'
  if (!isMobile(phone)) return '手机号要填 11 位，骑手到了才能联系您。'
  return address.length < SHORTEST_ADDRESS ? '地址再写详细一点，至少到小区、楼栋或门牌。' : ''
}

export function createDeliveryForm(effects: DeliveryEffects): DeliveryForm {
  const state = createStore<DeliveryState>({
    ...NO_DETAILS,
    book: [],
    status: '',
    filling: false,
    cancelling: false,
    confirming: null,
  })
  const now = state.getSnapshot
  const change = (part: Partial<DeliveryState>) =>
    state.update((before) => {
      const after = { ...before, ...part }
      // What was corrected meanwhile is not what the user asked to save: the button has to be pressed again.
      if (FIELDS.some((field) => after[field] !== before[field])) after.confirming = null
      return after
    })

  let user: User | null = null
  let info: DeliveryInfo | null = null
  let identity: Identity | null = null
  /** Grows when the form changes hands and when it closes: answers to earlier questions are dropped. */
  let epoch = 0
  let bookLoaded = false
  /** How often each field was changed by hand. */
  let edits = { contact: 0, phone: 0, address: 0 }
  let editsAtPress = edits
  /** Fields that the user has changed: they may be empty on purpose, and are not filled in again. */
  const settled = new Set<Field>()
  /** What the companion heard, where no rider finds it: 公司. The user picks an address, or writes more. */
  let vague = ''
  let press: { startY: number; y: number } | null = null

  const same = () => stillSame(() => epoch)
  const countEdits = (...fields: Field[]) => {
    edits = { ...edits }
    for (const field of fields) {
      edits[field]++
      settled.add(field)
    }
  }

  /** Puts known details into fields that are still empty. */
  const fill = (known: OrderDelivery) => {
    const given: Partial<OrderDelivery> = {}
    for (const field of FIELDS) {
      if (!now()[field] && !settled.has(field) && known[field]) given[field] = known[field]
    }
    change(given)
  }

  const fillKnown = () =>
    fill({
      contact: info?.contact || textOf(user?.name),
      phone: info?.phone || mobileOf(user),
      address: info?.address ?? '',
    })

  const judge = () => {
    if (!press || effects.hold.getSnapshot() !== 'recording') return
    change({ cancelling: press.startY - press.y > CANCEL_ABOVE })
  }

  const cancel = () => {
    if (!press) return
    press = null
    change({ cancelling: false })
    effects.hold.cancel()
  }

  /** The server's parser decides; when it does not answer or finds nothing, the phone's own does. */
  const understand = async (text: string): Promise<ParsedDeliverySpeech> => {
    const { contact, phone, address } = now()
    const answer = fieldsOf(await effects.parseDeliveryRemote(text, { contact, phone, address }).catch(() => null))
    const heard = { contact: textOf(answer.contact), phone: textOf(answer.phone), address: textOf(answer.address) }
    if (answer.ok !== true || !FIELDS.some((field) => heard[field])) return hearRemark(text, now().address)
    return {
      ...heard,
      contactMentioned: heard.contact !== '',
      phoneMentioned: heard.phone !== '',
      addressAction: heard.address ? 'apply' : 'none',
      addressMode: 'replace',
    }
  }

  const apply = (heard: ParsedDeliverySpeech) => {
    const next: Partial<OrderDelivery> = {}
    const filled: string[] = []
    const cleared: string[] = []
    const put = (field: Field, value: string, notes: string[], note: string) => {
      if (edits[field] !== editsAtPress[field]) return
      next[field] = value
      settled.add(field)
      notes.push(note)
    }

    const { contact, phone, address, addressAction } = heard
    if (contact) put('contact', contact, filled, '收货人')
    else if (heard.contactMentioned) put('contact', '', cleared, '收货人')
    if (phone) put('phone', phone, filled, '手机号')
    else if (heard.phoneMentioned) put('phone', '', cleared, '手机号')
    // Whoever meant to correct the address must see that the old one still stands.
    const isLonger = now().address !== '' && address.startsWith(now().address)
    if (address) put('address', cutText(address, LONGEST.address), filled, isLonger ? '原地址后面的补充' : '地址')
    else if (addressAction === 'clear') put('address', '', cleared, '地址（请重新确认）')
    else if (addressAction === 'keep') put('address', now().address, filled, '原地址保持不变')

    const status = cleared.length
      ? `${cleared.join('、')}没听清或出现多个候选。请再按住单独说，或点输入框手动确认。`
      : filled.length
        ? `已自动填：${filled.join('、')}。上面的输入框都可以点开手动修改。`
        : contact || phone || address
          ? '识别期间您已经手动修改，岚禾保留了手填内容，没有覆盖。'
          : '岚禾没听出收货信息。可以再说一次，也可以直接点输入框手动填写。'
    change({ ...next, status })
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    follow: (nextUser, nextInfo) => {
      user = nextUser
      info = nextInfo
      const next = identityOf(user)
      if (next !== identity) {
        const isFirst = identity === null
        identity = next
        epoch++
        bookLoaded = false
        settled.clear()
        if (!isFirst) {
          cancel()
          change({ ...NO_DETAILS, book: [], status: '', filling: false })
        }
        const isCurrent = same()
        void effects.loadBook(user).then((book) => {
          if (!isCurrent()) return
          bookLoaded = true
          change({ book })
          if (book[0]) fill(book[0])
          fillKnown()
        })
      }
      if (info || bookLoaded) fillKnown()
    },

    propose: (prefill) => {
      const given: OrderDelivery = {
        contact: cutText(textOf(prefill.contact || prefill.name).trim(), LONGEST.contact),
        phone: phoneOf(textOf(prefill.phone)),
        address: cutText(textOf(prefill.address || prefill.addr).trim(), LONGEST.address),
      }
      vague = canBeFound(given.address) ? '' : given.address
      // 公司 never takes the place of what a person typed.
      if (vague && settled.has('address')) given.address = ''
      const known = FIELDS.filter((field) => given[field])
      change({
        ...Object.fromEntries(known.map((field) => [field, given[field]])),
        status: '请核对收货信息，确认后才会用于本次外卖。',
      })
    },

    type: (field, text) => {
      countEdits(field)
      change({ [field]: field === 'phone' ? phoneOf(text) : text })
    },

    pick: (entry) => {
      vague = ''
      countEdits(...FIELDS)
      change({
        contact: entry.contact || textOf(user?.name),
        phone: phoneOf(entry.phone || mobileOf(user)),
        address: entry.address,
        status: '',
      })
    },

    removeAddr: (entry) => {
      change({ book: withoutEntry(now().book, entry) })
      void effects.changeBook(user, (book) => withoutEntry(book, entry))
    },

    confirm: async (mode) => {
      const { confirming, contact, phone, address } = now()
      if (confirming) return null
      const details = {
        contact: cutText(contact.trim(), LONGEST.contact),
        phone: digitsOf(phone),
        address: address.trim(),
      }
      const fault = faultOf(details.address === vague ? { ...details, address: '' } : details)
      change({ status: fault })
      if (fault) return null

      const confirmed: DeliveryInfo = { ...details, addr: details.address }
      change({ confirming: confirmed })
      const isCurrent = stillSame(
        () => epoch,
        () => now().confirming,
      )
      try {
        if (mode === 'delivery') {
          const range = fieldsOf(await effects.checkDeliveryRange(details.address).catch(() => null))
          if (!isCurrent()) return null
          if (range.ok === false) {
            change({ status: textOf(range.reason) || OUT_OF_RANGE })
            return null
          }
        }
        const entry = { ...confirmed, ts: Date.now() }
        change({ book: withEntry(now().book, entry) })
        await effects.changeBook(user, (book) => withEntry(book, entry))
        return isCurrent() ? confirmed : null
      } finally {
        if (isCurrent()) change({ confirming: null })
      }
    },

    press: async (y) => {
      if (now().filling || press) return
      const pressed = { startY: y, y }
      press = pressed
      editsAtPress = edits
      const isCurrent = same()
      const tell = (status: string) => {
        if (press === pressed) press = null
        if (isCurrent()) change({ status })
      }
      try {
        const outcome = await effects.hold.press()
        if (outcome === 'denied') tell('麦克风没授权，那就在框里打字补吧。')
        if (outcome === 'recording') judge()
      } catch (error) {
        tell(`麦克风起不来（${errorText(error, '录音没能开始')}），在框里打字也行。`)
      }
    },

    move: (y) => {
      if (press) press.y = y
      judge()
    },

    lift: async () => {
      if (!press) return
      if (now().cancelling) return cancel()
      press = null
      const recorded = effects.hold.getSnapshot() === 'recording'
      const spoken = effects.hold.release()
      if (!recorded) return
      const isCurrent = same()
      change({ filling: true })
      try {
        const text = await spoken
        if (!isCurrent()) return
        if (!text) return change({ status: '岚禾没听清，再说一遍？' })
        const heard = await understand(text)
        if (isCurrent()) apply(heard)
      } catch (error) {
        if (isCurrent()) change({ status: `没听成（${errorText(error)}），再按住说一次。` })
      } finally {
        if (isCurrent()) change({ filling: false })
      }
    },

    cancel,

    close: () => {
      epoch++
      effects.hold.cancel()
    },
  }
}
