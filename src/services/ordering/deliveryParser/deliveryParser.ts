import { spokenDigits } from '@/lib/mobileNumber'
import { type HeardAddress, hearAddress } from './address'
import { hearContact } from './contact'
import { hearPhone } from './phone'
import { withReceiver } from './receiver'
import { ADDRESS_LABELS, any, blanked, CONTACT_LABELS, PHONE_LABELS } from './words'

// One spoken sentence, taken apart into who receives the meal, the mobile number and the address.
// A field is filled only when exactly one clear value was said. What is doubtful comes back empty and
// "mentioned", so that the form asks again instead of sending a rider to the wrong door.

export { mergeDeliveryAddress } from './address'
export { canBeFound, isForRider, isNumbered, namedPlace, VAGUE } from './places'
export { withReceiver } from './receiver'

export interface ParsedDeliverySpeech extends HeardAddress {
  contact: string
  contactMentioned: boolean
  phone: string
  phoneMentioned: boolean
}

const THE_ADDRESS = '(?:我的)?(?:收货|送货|配送|详细)?[地住]址'

/** "电话不用改", "地址和电话都不变": what stays as it is was not said anew. */
const UNCHANGED = new RegExp(
  String.raw`(?:${any(CONTACT_LABELS, PHONE_LABELS, THE_ADDRESS)}\s*(?:(?:[和跟与、]|还有|以及)\s*)?){1,3}(?:都|也)?(?:还是)?${any(
    '(?:不用|不要|不需要|不|别|没)(?:[改换变]|动(?!产))了?',
    '(?:还是|就?用)(?:原来|之前|以前|上次)的?',
  )}`,
  'g',
)

/** "麻烦把收货人改成…" begins with its label, like "收货人改成…". */
const BEFORE_LABEL = new RegExp(
  `(?:麻烦|请|帮我|给我|替我){0,3}把(?=${any(CONTACT_LABELS, PHONE_LABELS, ADDRESS_LABELS)})`,
  'g',
)

/**
 * Later, two blanks in a row mark a part that was taken out. So any that the text came with shrink to one, except
 * between digits, where they separate two numbers.
 */
const withSingleBlanks = (text: string) =>
  text.replace(/[^\S\n\r]{2,}/g, (run, at: number) =>
    /^\d\d$/.test(spokenDigits(text.charAt(at - 1) + text.charAt(at + run.length))) ? run : ' ',
  )

export function parseDeliverySpeech(text: unknown): ParsedDeliverySpeech {
  const whole = withReceiver(withSingleBlanks(String(text ?? '').trim()))
  const addressStays = (whole.match(UNCHANGED) ?? []).some((words) => new RegExp(THE_ADDRESS).test(words))
  const said = whole.replace(UNCHANGED, blanked).replace(BEFORE_LABEL, blanked)
  const { phone, mentioned: phoneMentioned, rest: withoutPhone } = hearPhone(said)
  const { contact, mentioned: contactMentioned, rest } = hearContact(withoutPhone, said)
  return { contact, contactMentioned, phone, phoneMentioned, ...hearAddress(rest, said, addressStays) }
}
