import { fieldsOf, textOf } from '@/lib/shape'
import { auth } from '@/services/account/auth'
import { loadBook } from './addressBook'
import { cart, type DeliveryInfo } from './cart'
import { deliveryInfoOf } from './cartItems'
import { isPartial } from './deliveryParser/addressParts'
import { hearRemark } from './deliveryParser/spokenRemark'

const HOME = /^(?:[我咱]们?|自己)?家里?(?:门口|楼下)?$/

/** 家 is where all meals went so far. Where they went to several places, it stays 家, and the form asks. */
async function homeOf(said: string, last: DeliveryInfo | null): Promise<string> {
  const book = await loadBook(auth.getSnapshot().user)
  const places = [last, ...book].flatMap((info) => info?.address ?? [])
  // 阳光小区8号楼301，放门口 is no other place.
  const doors = new Set(places.map((place) => place.replace(/，.*/, '')))
  return doors.size > 1 ? said : (places[0] ?? '')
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
  return isPartial(part) && known ? hearRemark(part, known).address || known : said
}

/** Takes an address that the companion heard. No meal goes to another one then, until the guest has confirmed it. */
export async function hearDelivery(given: unknown): Promise<void> {
  const said = deliveryInfoOf(given)
  const card = textOf(fieldsOf(given).action_id)
  if (!said || (card && !cart.isNewCard(card))) return
  const last = cart.getSnapshot().deliveryInfo
  const place = HOME.test(said.address) ? await homeOf(said.address, last) : said.address
  if (!place) return
  const { deliveryInfo, saidDelivery } = cart.getSnapshot()
  const known = (deliveryInfo ?? saidDelivery)?.address ?? ''
  const heard = withEstate(place, known)
  const address = isWithin(known, heard) ? known : heard
  const details = { ...said, address, addr: address }
  const isNew = (['contact', 'phone', 'address'] as const).some(
    (field) => said[field] && details[field] !== deliveryInfo?.[field],
  )
  if (isNew) cart.openDelivery(details)
}
