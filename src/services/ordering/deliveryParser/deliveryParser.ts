import { type HeardAddress, hearAddress } from './address'
import { hearContact } from './contact'
import { hearPhone } from './phone'
import { ADDRESS_LABELS, any, blanked, CONTACT_LABELS, PHONE_LABELS } from './words'

// One spoken sentence, taken apart into who receives the meal, the mobile number and the address.
// A field is filled only when exactly one clear value was said. What is doubtful comes back empty and
// "mentioned", so that the form asks again instead of sending a rider to the wrong door.

export { mergeDeliveryAddress } from './address'

export interface ParsedDeliverySpeech extends HeardAddress {
  contact: string
  contactMentioned: boolean
  phone: string
  phoneMentioned: boolean
}

/** "电话不用改": what stays as it is was not said anew. */
const UNCHANGED = new RegExp(
  String.raw`(?:${any(CONTACT_LABELS, PHONE_LABELS)}\s*(?:[和跟与、]\s*)?){1,3}(?:都|也|还是)?${any(
    '(?:不用|不要|不需要|不|别|没)[改换变动]了?',
    '(?:还是|就?用)(?:原来|之前|以前|上次)的?',
  )}`,
  'g',
)

/** "麻烦把收货人改成…" begins with its label, like "收货人改成…". */
const BEFORE_LABEL = new RegExp(
  `(?:麻烦|请|帮我|给我|替我){0,3}把(?=${any(CONTACT_LABELS, PHONE_LABELS, ADDRESS_LABELS)})`,
  'g',
)

export function parseDeliverySpeech(text: unknown): ParsedDeliverySpeech {
  const said = String(text ?? '')
    .trim()
    .replace(UNCHANGED, blanked)
    .replace(BEFORE_LABEL, blanked)
  const { phone, mentioned: phoneMentioned, rest: withoutPhone } = hearPhone(said)
  const { contact, mentioned: contactMentioned, rest } = hearContact(withoutPhone, said)
  return { contact, contactMentioned, phone, phoneMentioned, ...hearAddress(rest, said) }
}
