import { scrubBodyText } from '@/companion/language/bodyNumbers/bodyNumbers'
import { type Fields, isFields } from '@/lib/shape'

// Body data stays on the phone unless the user agreed to share it. Every request to the companion's
// server passes through here last.

export const bodyConsentOf = (profile?: { cloudBodyConsent?: unknown } | null): boolean =>
  profile?.cloudBodyConsent === true

// What was read about the body goes stale when the record is written or the consent changes. Whoever reads
// it compares these counters from before and after. They are kept here and not beside the summary's cache in
// `turn`, because the coach and the executor raise them, and must not import from `turn`.
let consentEpoch = 1
let recordWrites = 1
let cacheRound = 1

export const currentConsentEpoch = () => consentEpoch
export const bodyRecordWrites = () => recordWrites
/** A cached summary holds only for the round in which it was stored. */
export const currentCacheRound = () => cacheRound

/** After anything that a request's context tells about has changed: an alarm, a note, the city. */
export function invalidateSummaryCache(): void {
  cacheRound++
}

/** After every stored change of consent. */
export function bumpConsentEpoch(): number {
  invalidateSummaryCache()
  return ++consentEpoch
}

/** After every successful write of the body record. */
export function countBodyRecordWrite(): number {
  invalidateSummaryCache()
  return ++recordWrites
}

const mapValues = (fields: Fields, change: (value: unknown, key: string) => unknown): Fields =>
  Object.fromEntries(Object.entries(fields).map(([key, value]) => [key, change(value, key)]))

const isPlain = (value: unknown): value is Fields =>
  isFields(value) && [Object.prototype, null].includes(Object.getPrototypeOf(value))

function deepCopy(value: unknown, consent: boolean): unknown {
  if (typeof value === 'string') return consent ? value : scrubBodyText(value)
  if (Array.isArray(value)) return value.map((item) => deepCopy(item, consent))
  return isPlain(value) ? mapValues(value, (field) => deepCopy(field, consent)) : value
}

function scrubContext(context: Fields, consent: boolean): Fields {
  const copy = mapValues(context, (field) => deepCopy(field, consent))
  return consent ? copy : { ...copy, body: null, bodyShared: false }
}

/** These hold no words of the user's. An id or a recording that happens to hold "5kg" would be ruined by masking. */
const NEVER_MASKED = ['sessionId', 'client_msg_id', 'audio', 'format']

/**
 * A copy of a whole request; without consent its texts are masked and its `context` has no body part. `question`: what
 * the companion has asked, and `text` may answer with no more than a number.
 */
export function scrubOutgoing<Payload extends object>(
  payload: Payload | null | undefined,
  consent: boolean,
  { question }: { question?: string } = {},
): Payload {
  return mapValues({ ...payload }, (value, key) => {
    if (NEVER_MASKED.includes(key)) return value
    if (key === 'text' && question !== undefined && !consent && typeof value === 'string')
      return scrubBodyText(value, question)
    return key === 'context' && isFields(value) ? scrubContext(value, consent) : deepCopy(value, consent)
  }) as Payload
}

/** The fields that count as body data. */
export const BODY_KEYS: readonly string[] = [
  'latestKg',
  'prevKg',
  'firstKg',
  'fat',
  'todayKcal',
  'todayProtein',
  'lastMealKcal',
  'lastMealProtein',
  'goalKcal',
  'goalProtein',
  'weights14',
  'goal',
  'heightCm',
  'age',
  'sex',
  'streak',
  'weekDays',
  'weekTrained',
  'trainedToday',
  'lastWorkoutAt',
]

const keysIn = (value: unknown): string[] =>
  typeof value === 'object' && value !== null
    ? Object.entries(value).flatMap(([key, field]) => [key, ...keysIn(field)])
    : []

/** Which body fields a value holds at any depth, each once, in the order first met. */
export const leakedBodyKeys = (value: unknown): string[] =>
  [...new Set(keysIn(value))].filter((key) => BODY_KEYS.includes(key))
