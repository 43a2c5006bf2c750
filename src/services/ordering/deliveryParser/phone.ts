/*
 * Picks one mobile number out of a spoken sentence and blanks it together with the words that lead
 * to it, so that later steps read what is left. hearPhone looks for candidates in a copy whose
 * spoken digits are written as figures, weighs them against labels, corrections and retractions,
 * and then cuts the text. Positions found in that copy are used on the original, so both must have
 * the same length. Several numbers, or one that was taken back, give an empty phone with
 * "mentioned" set.
 */
import { spokenDigits as digitize, digitsOf, isMobile } from '@/lib/mobileNumber'
import {
  ADDRESS_LABELS,
  any,
  blanked,
  blankMatch,
  blankRange,
  CONTACT_LABELS,
  fieldEnd,
  MARKS,
  PHONE_LABELS,
  UNIT_WORDS,
} from './words'

export interface PhoneCandidate {
  phone: string
  index: number
  /** Counts the separators inside the number too. */
  length: number
}

const { raw: r } = String

const GAP = r`[\t \u00a0—-]`
const DIGIT = '[0-9０-９]'
const BETWEEN = any('而是', '改成', '改为', '换成', '改到', '是', '为')
const BRACKET = r`(?:[(（]\s*)?`
const COUNTRY = r`(?:\+?86${GAP}*)`
const LEAD = r`(?:我的)?${PHONE_LABELS}\s*(?:${BETWEEN}\s*)?(?:[:：]\s*)?`
const FULL_LEAD = `${LEAD}${BRACKET}${COUNTRY}?`
const GONE = any('不是', '不对', '别用', '不要用', '不用', '不要', '作废', '错了', '换了', '改了', '忘了')

/**
 * In 138123456783号 the last 3 goes to the house and 13812345678 is the phone. In 1381234567812号
 * two digits are left over, and nothing matches.
 */
const NUMBER = new RegExp(
  // An eleven-digit number before 号 is a house; one more digit may begin a house number of its own.
  r`(?<!\d)1${GAP}?[3-9](?:${GAP}?\d){9}(?!${UNIT_WORDS}|\d(?!${UNIT_WORDS}))`,
  'g',
)
/**
 * Seven to twelve digits, so a number with some digits missing or one too many still counts as an
 * attempt at one.
 */
const BARE_NUMBER = new RegExp(r`^1(?:${GAP}?\d){6,11}$`)
const SHAPE_GAP = r`[\t \u00a0,，.．、—-]*`
const MOBILE_SHAPE = new RegExp(`[(（]?[1１][3-9３-９]${DIGIT}[)）]?${SHAPE_GAP}${DIGIT}{4}${SHAPE_GAP}${DIGIT}{4}`)
const GLUED_PHONE = new RegExp(`(${LEAD}${COUNTRY}?)([1１]${DIGIT}{10})[一二两三四五六七八九]${UNIT_WORDS}`)
const UNIT_GLUED = new RegExp(r`${LEAD}${COUNTRY}?[1-9]\d{6,}${UNIT_WORDS}`)
/** "电话一下" asks for a call. */
const PHONE_LEAD = new RegExp(`${FULL_LEAD}(?=[0-9０-９零〇一幺么二两三四五六七八九])(?!一[下声定个])`)

const END = fieldEnd(CONTACT_LABELS, ADDRESS_LABELS)
const RETRACTION = new RegExp(
  r`${PHONE_LABELS}\s*(?:[是为]\s*)?${any('不是', '不对', '别用', '不要用', '不用', '不要', '作废', '错了')}\s*[^${MARKS}]{0,40}?${END}`,
)
/**
 * Up to six filler words may stand between the label and the phrase, and the field must end right
 * behind it: 手机号我现在还不确定 fits, 电话换了13812345678 doesn't.
 */
const UNDECIDED = new RegExp(
  r`${PHONE_LABELS}\s*(?:${any('我', '现在', '新的', '新', '还', '已经', '先', '暂时')}\s*){0,6}${any(
    '不确定|不知道|不清楚|记不清了?|忘了|还没定|没定|未定',
    '换了|改了|不用了|不再用了?|别填|不填|没有',
  )}${END}`,
)
/**
 * The flag "y" ties the match to lastIndex, so words further on in the sentence can't take the
 * number back.
 */
const RETRACTED_TAIL = new RegExp(
  r`\s*${any(
    '错了|不对|别用|不要用|不用了?|已(?:经)?不用了?|不再用了?|作废',
    r`不是我的(?:\s*(?:手机号码?|联系电话|电话|手机))?`,
  )}`,
  'y',
)

const FULL_LEAD_BEFORE = new RegExp(`${FULL_LEAD}$`)
/** What may stand directly before a number and goes with it, the first that fits. */
const LEADS_BEFORE = [
  FULL_LEAD_BEFORE,
  new RegExp(r`(?:^|[\s，,。；;、])${COUNTRY}$`),
  new RegExp(r`${any('而是', '改成', '改为', '换成')}\s*${BRACKET}${COUNTRY}?$`),
  /[(（]\s*$/,
]
/** "手机号换了，改成…": the old number is gone, the new one follows. */
const CORRECTED_BEFORE = new RegExp(
  r`${PHONE_LABELS}[^${MARKS}]{0,12}?${GONE}[^${MARKS}]{0,12}[${MARKS}]?\s*${any('而是', '改成', '改为', '换成', '应该是', '是')}\s*${BRACKET}${COUNTRY}?$`,
)

const ADDRESS_NUMBER = new RegExp(r`(?<=^|[\s,，。；;、.．—-])\d+(?=\s*${UNIT_WORDS})`, 'g')
const NEXT_FIELD = new RegExp(any(CONTACT_LABELS, ADDRESS_LABELS), 'g')

/**
 * For text whose numbers are already blanked: a label then stands before two blanks, a mark or the
 * end.
 */
const EMPTY_LABEL = new RegExp(
  r`${PHONE_LABELS}\s*(?:${any('不是', BETWEEN)}\s*)?(?:[:：]\s*)?(?:\+?86)?(?=\s\s|[，,。；;、]|$)`,
  'g',
)
const EMPTY_CHOICE = new RegExp(
  r`${any('或者', '或是', '还是', '或', '而是', '改成', '改为', '换成', '(?<!不)是')}\s*(?=[，,。；;、]|\s\s|$)`,
  'g',
)

/**
 * Each sign becomes exactly one blank, which keeps positions valid for the original text.
 */
const loosened = (text: string) => text.replace(/[()（）,，.．、—]/g, ' ')

/** Where a pattern with the flag "g" first fits at or after a position; -1 for nowhere. */
function indexFrom(pattern: RegExp, text: string, from: number): number {
  // With the flag "g", exec starts at lastIndex and moves it behind the match. The patterns are
  // shared, so it is set before and cleared after.
  pattern.lastIndex = from
  const index = pattern.exec(text)?.index ?? -1
  pattern.lastIndex = 0
  return index
}

/** The first house or building number that stands for itself; the 12 of A座12号 does not. */
const findDelimitedAddressNumber = (text: string, from: number) => indexFrom(ADDRESS_NUMBER, digitize(text), from)

const findNextFieldStart = (text: string, from: number) => indexFrom(NEXT_FIELD, text, from)

/** Mobile numbers in the order in which they were said. A loose search also reads over brackets and marks. */
function findPhones(text: string, loose: boolean): PhoneCandidate[] {
  const digits = digitize(text)
  return [...(loose ? loosened(digits) : digits).matchAll(NUMBER)].map((match) => ({
    phone: digitsOf(match[0]),
    index: match.index,
    length: match[0].length,
  }))
}

/** 电话13812345678三号楼 would otherwise read as a twelve-digit house number. */
function findGluedPhone(text: string): PhoneCandidate | null {
  // Needs the text as it was said: once 三 is a figure, it can't be told from the digits of the
  // phone.
  const match = GLUED_PHONE.exec(text)
  if (!match) return null
  const [, lead = '', number = ''] = match
  const phone = digitize(number)
  return isMobile(phone) ? { phone, index: match.index + lead.length, length: number.length } : null
}

export interface HeardPhone {
  /** Empty unless exactly one clear number was said. */
  phone: string
  /**
   * False only when no check finds a trace of a phone; the text then comes back unchanged.
   */
  mentioned: boolean
  /** The text with everything about the phone blanked. */
  rest: string
}

export function hearPhone(text: string): HeardPhone {
  const digits = digitize(text)
  const glued = findGluedPhone(text)
  const unitGlued = glued ? null : UNIT_GLUED.exec(digits)
  if (unitGlued) {
    // The search runs on the slice, so the position of the next mark, or of the end, is also the
    // length to blank.
    const length = text.slice(unitGlued.index).search(/[，,。；;\n\r]|$/)
    return { phone: '', mentioned: true, rest: blankRange(text, unitGlued.index, length) }
  }
  // The plain search may have found the glued number as well. It must not count twice, or one
  // number would look like two.
  const withGlued = (found: PhoneCandidate[]) =>
    glued && !found.some(({ index }) => index === glued.index) ? [glued, ...found] : found

  const lead = PHONE_LEAD.exec(text)
  const leadEnd = lead ? lead.index + lead[0].length : 0
  const [first] = findPhones(text, false)
  let addressNumber = findDelimitedAddressNumber(text, lead?.index ?? 0)
  // An address number before the phone must not end the zone. In 3号楼，13812345678 the zone would
  // end at 0 and the phone at 4 would lie outside it.
  if (first && first.index > addressNumber) addressNumber = -1

  // The phone has to lie before the next house number and, if a label introduced it, before the
  // next contact or address label.
  const ends = [addressNumber, lead ? findNextFieldStart(text, leadEnd) : -1].filter((end) => end >= 0)
  const zoneEnd = Math.min(text.length, ...ends)
  const zone = text.slice(0, zoneEnd)

  const isBare = BARE_NUMBER.test(loosened(digits))
  const isBeforeAddress = addressNumber >= 0 && BARE_NUMBER.test(loosened(digitize(zone)).trim())
  const hasShape = MOBILE_SHAPE.test(text)

  // Brackets and marks inside a number are read over only if a label, a bare number or the 3-4-4
  // shape speaks for a phone.
  const inZone = withGlued(findPhones(zone, Boolean(lead) || isBare || hasShape))
  const all = withGlued(findPhones(text, true))
  const [only] = all

  // Counted over the whole text and before any correction is looked at, so naming both the old and
  // the new number also leaves the phone empty.
  if (all.length > 1) {
    const signs = text.split('')
    for (const { index, length } of all) signs.fill(' ', index, index + length)
    const rest = signs.join('').replace(EMPTY_LABEL, blanked).replace(EMPTY_CHOICE, blanked)
    return { phone: '', mentioned: true, rest }
  }

  // Must come before the retraction check, which would also match 手机号错了，改成13812345678. Here the
  // new number is taken, and all 19 signs from the label to its end are blanked.
  const corrected = only && CORRECTED_BEFORE.exec(text.slice(0, only.index))
  if (corrected) {
    const { index } = corrected
    return { phone: only.phone, mentioned: true, rest: blankRange(text, index, only.index + only.length - index) }
  }

  const retracted = only && retractedRange(text, only)
  const retraction = RETRACTION.exec(text)
  const undecided = UNDECIDED.exec(text)
  const [chosen] = inZone
  if (chosen && !retracted && !retraction && !undecided) {
    const before = text.slice(0, chosen.index)
    // The first pattern that fits decides how much goes along. For 电话13812345678，幸福路8号 the label
    // moves the start from 2 to 0, so 13 signs are blanked and ，幸福路8号 stays.
    const start = LEADS_BEFORE.map((pattern) => before.search(pattern)).find((index) => index >= 0) ?? chosen.index
    return {
      phone: chosen.phone,
      mentioned: true,
      rest: blankRange(text, start, chosen.index + chosen.length - start),
    }
  }

  const unclear = (rest: string): HeardPhone => ({ phone: '', mentioned: true, rest })
  if (retracted) return unclear(blankRange(text, retracted.start, retracted.end - retracted.start))
  if (retraction ?? undecided) return unclear(blankMatch(text, retraction ?? undecided))
  if (isBare) return unclear('')
  // In 1381234567，3号楼 the ten digits are no valid phone. The first 11 signs are blanked, and 3号楼
  // is kept for the address.
  if (isBeforeAddress) return unclear(blankRange(text, 0, addressNumber))
  // Blanking stops at the end of the zone, so the field behind an unreadable number survives:
  // 电话1381234，3号楼 keeps 3号楼.
  if (lead) return unclear(blankRange(text, lead.index, (zoneEnd > lead.index ? zoneEnd : text.length) - lead.index))
  if (hasShape) return unclear('')
  return { phone: '', mentioned: false, rest: text }
}

/** A number that was taken back right after it was said: "13812345678错了". */
function retractedRange(text: string, { index, length }: PhoneCandidate) {
  // A successful test moves lastIndex behind the words of retraction, and that becomes the end of
  // the range. For 电话13812345678错了 the range is 0 to 15, label included.
  RETRACTED_TAIL.lastIndex = index + length
  if (!RETRACTED_TAIL.test(text)) return null
  const end = RETRACTED_TAIL.lastIndex
  const start = text.slice(0, index).search(FULL_LEAD_BEFORE)
  return { start: start < 0 ? index : start, end }
}
