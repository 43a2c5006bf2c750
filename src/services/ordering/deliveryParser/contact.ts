import { cutText } from '@/lib/text'
import {
  ADDRESS_LABELS,
  any,
  blanked,
  blankMatch,
  CLAUSE_START,
  CONTACT_LABELS,
  fieldEnd,
  MARKS,
  PHONE_LABELS,
} from './words'

const { raw: r } = String

const LONGEST_NAME = 20

const GREETING = r`(?:(?:你好|您好)\s*)?`
const END = fieldEnd(PHONE_LABELS, ADDRESS_LABELS)
const ANY_END = fieldEnd(r`(?:的\s*)?${any(CONTACT_LABELS, PHONE_LABELS, ADDRESS_LABELS)}`)

const MENTIONED = new RegExp(CLAUSE_START + GREETING + CONTACT_LABELS)
const INTRODUCTION = new RegExp(r`${CLAUSE_START}${GREETING}我是\s*[^${MARKS}]{1,12}?${END}`)
const RETRACTIONS = [
  r`(?:别用|不要用|不用)\s*${CONTACT_LABELS}\s*[^${MARKS}]{1,20}?${END}`,
  r`[^${MARKS}\s]{1,20}\s*(?:不是|别当|不要当)\s*${CONTACT_LABELS}${END}`,
].map((pattern) => new RegExp(pattern))

const NEW_NAME = r`((?:[^${MARKS}]{1,20}?${ANY_END})|[^${MARKS}]{1,20})`
const CORRECTIONS = [
  r`(?:(?:不是|不要)\s*[^${MARKS}]{1,20}|[^${MARKS}]{0,8}?(?:不对|错了|换了|改了))[，,。；;、]\s*(?:而是|是|改成|改为|换成)`,
  '(?:改成|改为|换成)',
].map((words) => new RegExp(r`${CLAUSE_START}${CONTACT_LABELS}\s*${words}\s*${NEW_NAME}`))

const LABELLED = new RegExp(
  r`${GREETING}${CONTACT_LABELS}\s*(?:[是叫为]\s*)?(?:[:：]\s*)?([^${MARKS}]{1,20}?)${ANY_END}`,
  'g',
)

const PLACE_OR_DIGIT = /小区|号楼|单元|门牌|街道|胡同|大厦|公寓|[0-9０-９]/
const NEGATED = /^(?:不是|不要|别用|不用|改成|改为|换成)/
const UNSURE =
  /没定|未定|不知道|不清楚|不确定|忘了|记不清|没想好|待定|先不填|暂时不填|不填|没有|改了|换了|错了|不对|不用了/

const isList = (name: string) => /或者|或是|还是|以及|、/.test(name) || (name.length >= 5 && name.includes('和'))

export interface HeardContact {
  /** Empty unless exactly one clear name was said. */
  contact: string
  mentioned: boolean
  /** The text with everything about the recipient blanked. */
  rest: string
}

/** `text` has no phone in it any more; `said` is the whole sentence. */
export function hearContact(text: string, said: string): HeardContact {
  const introduction = INTRODUCTION.exec(text)
  let rest = blankMatch(text, introduction)

  const retraction = firstOf(RETRACTIONS, rest)
  rest = blankMatch(rest, retraction)
  const mentioned = Boolean(introduction ?? retraction) || MENTIONED.test(said)

  const correction = firstOf(CORRECTIONS, rest)
  rest = blankMatch(rest, correction)

  const names = new Set<string>()
  rest = rest.replace(LABELLED, (match, value: string) => {
    const name = value.replace(/\s+/g, ' ').trim().replace(/的$/, '')
    const isUnclear = isList(name) || NEGATED.test(name) || UNSURE.test(name)
    // What names a place stays, so that it can become part of the address.
    if (!isUnclear && (!name || PLACE_OR_DIGIT.test(name))) return match
    if (!isUnclear) names.add(cutText(name, LONGEST_NAME))
    return blanked(match)
  })

  if (correction) {
    const name = (correction[1] ?? '').replace(/\s+/g, '').replace(/的$/, '')
    return { contact: isList(name) || PLACE_OR_DIGIT.test(name) ? '' : name, mentioned, rest }
  }
  const [name = ''] = names
  return { contact: names.size === 1 ? name : '', mentioned, rest }
}

function firstOf(patterns: RegExp[], text: string): RegExpExecArray | null {
  for (const pattern of patterns) {
    const match = pattern.exec(text)
    if (match) return match
  }
  return null
}
