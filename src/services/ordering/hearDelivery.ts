import { fieldsOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { auth, identityNow } from '@/services/account/auth'
import { loadBook } from './addressBook'
import { cart, type DeliveryInfo } from './cart'
import { deliveryInfoOf } from './cartItems'
import { isPartial, PART } from './deliveryParser/addressParts'
import { canBeFound } from './deliveryParser/deliveryParser'
import { hearRemark } from './deliveryParser/spokenRemark'

const HOME = /^(?:[我咱]们?|自己)?家里?(?:门口|楼下)?$/
/** The names of places where nobody lives. In 人民医院家属院 people do. */
const NO_HOME = /^(?!.*(?:小区|公寓|家属院)).*(?:公司|写字楼|大厦|SOHO|医院|酒店|宾馆|学校|[大中小]学)/i

/** 家 is the one known place where somebody may live. Where there are several or none, it stays 家, and the form asks. */
function homeIn(known: DeliveryInfo[]): DeliveryInfo | undefined {
  const homes = known.filter(({ address }) => !NO_HOME.test(address))
  // 阳光小区8号楼301，放门口 is no other place.
  const doors = new Set(homes.map(({ address }) => address.replace(/，.*/, '')))
  return doors.size === 1 ? homes[0] : undefined
}

/** 阳光小区8号楼 is where 阳光小区8号楼301 is. But room 301 isn't room 3012, nor 人民医院 the same as 人民医院家属院. */
function isWithin(known: string, said: string): boolean {
  const next = known.charAt(said.length)
  const isSame = /\d/.test(said)
    ? !/\d\d/.test(said.slice(-1) + next)
    : /^[\dA-Za-z一二三四五六七八九十，]?$/.test(next)
  return isSame && known.startsWith(said)
}

/** 3号楼501 and 我们小区3号楼 are in the estate that is known. */
function withEstate(said: string, known: string): string {
  const part = said.replace(/^(?:[我咱]们?)?小区|，不是.*/g, '')
  if (!isPartial(part) || !known) return said
  const isKnown = (part.match(new RegExp(PART, 'g')) ?? []).every((one) => known.includes(one))
  return hearRemark(part, known).address || (isKnown ? known : said)
}

/** Takes an address that the companion heard. No meal goes to another one then, until the guest has confirmed it. */
export async function hearDelivery(given: unknown): Promise<void> {
  const said = deliveryInfoOf(given)
  const card = textOf(fieldsOf(given).action_id)
  if (!said || (card && !cart.isNewCard(card))) return
  const same = stillSame(identityNow)
  const before = cart.getSnapshot().deliveryInfo
  const book = await loadBook(auth.getSnapshot().user)
  if (!same()) return
  const { deliveryInfo, saidDelivery } = cart.getSnapshot()
  // The guest has confirmed another one meanwhile.
  if (deliveryInfo && deliveryInfo !== before) return
  const last = deliveryInfo ?? saidDelivery
  const isHome = HOME.test(said.address)
  // 送到望京街10号, said before 送到家, doesn't make that street a home.
  const known = [deliveryInfo, isHome ? null : saidDelivery, ...book].flatMap((info) => info ?? [])
  if (isHome && !known.length) {
    // 送到公司，算了送家里. Behind 阳光小区3号楼501 home is that flat.
    if (saidDelivery && (NO_HOME.test(saidDelivery.address) || !canBeFound(saidDelivery.address)))
      cart.forgetSaidDelivery()
    return
  }
  const heard = withEstate(said.address, last?.address ?? '')
  const found = isHome ? homeIn(known) : known.find(({ address }) => isWithin(address, heard))
  // Another building of the same estate is for the same person.
  const meant = found ?? (heard === said.address ? null : last)
  const address = found?.address ?? heard
  const contact = said.contact || (meant?.contact ?? '')
  const person = meant?.contact === contact ? meant : known.find((one) => one.contact === contact)
  const details = { contact, phone: said.phone || (person?.phone ?? ''), address, addr: address }
  const isNew = (['contact', 'phone', 'address'] as const).some((field) => details[field] !== deliveryInfo?.[field])
  if (isNew) cart.openDelivery(details)
}
