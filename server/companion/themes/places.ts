import { isQuestion } from '@/companion/language/asking'
import { clausesOf } from '@/companion/language/clauses'
import { isSentOut } from '@/constants/dineMode'
import type { Cart } from '../../ordering/carts'
import { menuOf } from '../../ordering/menu'
import { isOver, ordersOf } from '../../ordering/orders'
import { correctedAddress, isTaste } from '../address'
import { type Answer, type Asked, action, type Intent, joined, say, when } from '../reply'
import { addressCard, checkout } from './checkout'
import { offerDishes, TASTE_LINE } from './menu'

// Where to eat. The first pattern that fits counts.

const STORE = { name: '岚禾', address: '北京青岗苇溪庄' }

/** Whoever names an address wants the meal brought there. */
function bringOut(cart: Cart) {
  if (!isSentOut(cart.mode)) cart.mode = 'delivery'
  return { fulfillment_mode: cart.mode }
}

/** What the delivery screen says for the guest. The address is settled by then, and no word of it is a wish. */
export const addressSettled = when(/^外卖到家，送到：.*。今天外卖能点啥？$/s, (asked) => {
  const { cart } = asked
  cart.address = null
  const settled = say('mode', ['好，就送到这儿。'], bringOut(cart))
  if (cart.quantities.size) return joined(settled, checkout(asked))
  const delivered = menuOf(asked.world).dishes.filter(({ modes }) => !modes || modes.includes('delivery'))
  return joined(settled, offerDishes(asked, delivered))
})

/** 地址写错了，改成阳光小区9号楼. The guest confirms it in the form. */
export const correctAddress: Intent = (asked) => {
  const { world, cart, member, text, mayBeInDanger } = asked
  const address = correctedAddress(text)
  if (!address) return null
  const isOnItsWay = ordersOf(world).all.some(
    (order) => member && order.memberId === member.id && isSentOut(order.fulfillment) && !isOver(order),
  )
  // The form is for the next order. Whoever fills it in for this one would wait at the wrong door.
  if (isOnItsWay && !cart.quantities.size) return say('address', ['上一单已经下了，地址我改不了。', '快找店里的人改。'])
  const way = bringOut(cart)
  if (!address.address) {
    const nav = mayBeInDanger ? undefined : { route: 'Delivery', params: { mode: cart.mode } }
    return say('address', ['你在地址里改一下。'], { ...way, nav })
  }
  cart.address = address
  // 地址错了，是花园街32号 only tells it. Its card leads to the form, too.
  const opens = /[改换]/.test(text) && !mayBeInDanger
  return say('address', ['你核对一下。', clausesOf(text).some(isTaste) && TASTE_LINE], {
    ...way,
    actions: [addressCard(asked, address)],
    nav: opens ? { route: 'Delivery', params: { prefill: address } } : undefined,
  })
}

function showStore(asked: Asked, line = `店在${STORE.address}。`): Answer {
  const cta = { kind: 'navigate', route: 'MapNav', label: '带我去', params: STORE }
  const notice = { event: 'store.info', title: '岚禾 · 苇溪庄店', message: STORE.address, cta }
  return say('page', [line], { actions: [action(asked, 'notice', notice)] })
}

/** Nobody has told this server the hours. */
const tellHours: Intent = (asked) => showStore(asked, '几点开门关门，我这儿没记，去之前问问店里。')

export const PLACES: Intent[] = [
  when(/(店|岚禾)在哪|店的?地址|怎么去(店|岚禾)|(店里?|岚禾)怎么走/, (asked) => showStore(asked)),
]

/** Who asks about another restaurant hears of this one. */
const tellDelivery: Intent = ({ text }) =>
  isQuestion(text) && say('delivery', ['岚禾三公里内能送，不收配送费。', '点好了说「送到」，带上地址。'])

/** The words of these intents also stand in talk of other things, so they come late. */
export const ABOUT_STORE: Intent[] = [
  when(/[有送做点叫供]外[卖送]|送餐|[送货]上门|配送(?!费)|外卖送多远/, tellDelivery),
  when(/开门|关门|关店|打烊|营业|几点(开(?!始)|关)|what time|\b(are you open|opening|close)/i, tellHours),
  when(
    /(?<!收货|我的|送餐|[改换].?)地址(?![改换错])|门店|你们家?(开?在哪|怎么[去走])|怎么[去走到].{0,2}(你们|店)|\b(where are|address)/i,
    (asked) => showStore(asked),
  ),
]
