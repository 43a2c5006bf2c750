import { fieldsOf, textOf } from '@/lib/shape'
import { auth } from '@/services/account/auth'
import { loadBook } from './addressBook'
import { cart } from './cart'
import { deliveryInfoOf } from './cartItems'
import { isPartial } from './deliveryParser/addressParts'
import { canBeFound } from './deliveryParser/deliveryParser'
import { hearRemark } from './deliveryParser/spokenRemark'

/** Where the last meal went, unless others went elsewhere. */
const HOME = /^(?:[我咱]们?)?家里?$/

/** 阳光小区8号楼 is where 阳光小区8号楼301 is. But room 301 isn't room 3012, nor 花园小区 the same as 东花园小区. */
const isWithin = (known: string, said: string) =>
  known.startsWith(said) && !/^\d\d$/.test(said.slice(-1) + known.charAt(said.length))

/** 3号楼501 is in the estate that is known. */
function withEstate(said: string, known: string): string {
  if (!isPartial(said) || !canBeFound(known)) return said
  return hearRemark(said, known).address || (known.includes(said) ? known : said)
}

/** Takes an address that the companion heard. No meal goes to another one then, until the guest has confirmed it. */
export async function hearDelivery(given: unknown): Promise<void> {
  const said = deliveryInfoOf(given)
  const card = textOf(fieldsOf(given).action_id)
  if (!said || (card && !cart.isNewCard(card))) return
  if (HOME.test(said.address)) {
    const book = await loadBook(auth.getSnapshot().user)
    const last = cart.getSnapshot().deliveryInfo?.address
    if (!book.some(({ address }) => address !== last)) return
  }
  const { deliveryInfo, saidDelivery } = cart.getSnapshot()
  const known = (deliveryInfo ?? saidDelivery)?.address ?? ''
  const heard = withEstate(said.address, known)
  const address = isWithin(known, heard) ? known : heard
  const details = { ...said, address, addr: address }
  const isNew = (['contact', 'phone', 'address'] as const).some(
    (field) => said[field] && details[field] !== deliveryInfo?.[field],
  )
  if (isNew) cart.openDelivery(details)
}
