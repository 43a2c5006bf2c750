import { cutText } from '@/lib/text'

// What a phone-only note is, from the user's words to the store's answer.

/** At most this many notes lie on the phone, and at most this many go out with one request. */
export const MAX_NOTES = 8
export const NOTE_LENGTH = 600

export interface Truncation {
  kept: number
  total: number
}

/** What the user asked to have noted. */
export interface PhoneNoteDraft {
  /** Stored on the phone, held for this conversation only, or not kept at all. */
  scope: 'device' | 'session' | 'deny'
  deny?: true
  text: string
  truncated?: Truncation
  /** May go out with companion requests. */
  egress?: boolean
  /** Withdraws the older notes about the same thing. */
  revokeOld?: true
  /** May go out with one request only. */
  once?: true
  /** The text of the note whose place it takes. */
  insteadOf?: string
}

export interface PhoneNote {
  text: string
  /** With `text` it names the note: the same words noted twice are two notes. */
  at: number
  egress: boolean
  once?: boolean
  revokedAt?: number
  usedAt?: number
}

/** What a revoke leaves behind: no note about `obj` from before `at` goes out any more. */
export interface PhoneNoteTomb {
  obj: string
  at: number
}

export interface PhoneNoteResult {
  ok: boolean
  reason?: 'full' | 'write' | 'no_draft' | 'bad_index'
  /** full, bad_index: how many notes lie on the phone. */
  count?: number
  max?: number
  /** full: the older notes were withdrawn all the same. */
  revoked?: boolean
  /** write: the stored notes could not be read, so nothing was written. */
  readFailed?: boolean
  /** bad_index: the number that was asked for. */
  index?: number
  /** The number of the note that made room. */
  replaced?: number
  truncated?: Truncation
}

export const holds = (notes: PhoneNote[], { text, at }: PhoneNote): boolean =>
  notes.some((note) => note.text === text && note.at === at)

/** The newest notes of some lists, oldest first. Of a note that two lists hold, the earlier list's counts. */
export function unionOf(...lists: PhoneNote[][]): PhoneNote[] {
  const union: PhoneNote[] = []
  for (const note of lists.flat()) if (!holds(union, note)) union.push(note)
  return union.sort((a, b) => a.at - b.at).slice(-MAX_NOTES)
}

/** A once-note's name in the ledger of spent ones. */
export const onceIdOf = ({ at, text }: PhoneNote): string => `${at}|${text.length}|${cutText(text, 24)}`

/** The thing that a note is about: 二维码 in 二维码放在抽屉, 钥匙 in 钥匙现在在鞋柜. */
export const objectOf = (text: string): string =>
  /^(.{2,8}?)(?:现在|[在放挂搁藏摆])/.exec(text)?.[1] ?? cutText(text, 4)
