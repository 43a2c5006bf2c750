// Nothing in the app calls this file yet.

import { nightKey } from '@/companion/alarms/morning'
import { hasBodyNumbers } from '@/companion/language/bodyNumbers/bodyNumbers'
import { DOUBLE_QUOTES, replaceQuoted } from '@/companion/language/quotes'
import { within } from '@/lib/pause'
import { fieldsOf, numberOf, parseJson } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { type Identity, identityOf, type Someone } from '@/services/account/identity'

// The rules of 豆卷's bedtime letters: which night it is, what is read, and whether it may go to the speech service.

export const LETTER_MAX = 120

export const GENERIC_LETTER = '主人，今天辛苦了。不用说什么，也不用变厉害。我在这儿陪你，安静一会儿就好。——豆卷'
export const LETTER_FAILED = '这封没念成，声音没出来。字在这儿，你想看就看一眼。'
export const LETTER_LOCAL_ONLY = '这封只在手机上显示，没送去朗读——里面有身体的事，你还没同意它离开手机。'
export const LETTER_PERM_UNKNOWN =
  '这封先只在手机上显示，没送去朗读——你的朗读许可这会儿没核清。字在手机里，我先陪你看。'

/** Counts the nights with a letter. `save` is the text to store and to hand in next time. */
export function nextLetterNight(stored: string | null, now = Date.now()) {
  const value = parseJson(stored)
  const last = typeof value === 'number' ? { n: value } : fieldsOf(value)
  const nights = Math.max(0, numberOf(last.n) ?? 0)
  const key = nightKey(now)
  const changed = !(nights && last.key === key)
  const n = changed ? nights + 1 : nights
  return { n, changed, save: JSON.stringify({ n, key }) }
}

export interface LetterPlan {
  letter: string | null
  /** The letter is the app's own, not the server's. */
  local: boolean
  stopAfterOne: boolean
}

export function firstLetterPlan({ letter = '', one = false, firstNight = false } = {}): LetterPlan {
  const written = cutText(letter.replace(/\s+/g, ' ').trim(), LETTER_MAX)
  const stopAfterOne = one || firstNight
  if (written) return { letter: written, local: false, stopAfterOne }
  return { letter: firstNight ? GENERIC_LETTER : null, local: firstNight, stopAfterOne }
}

export const letterSignature = (n?: number | null): string => (n && n >= 1 ? `豆卷写给我 · 第${n}晚` : '豆卷写给我')

export const playbackStarted = (status?: { playing?: boolean; currentTime?: number } | null): boolean =>
  status?.playing === true || (status?.currentTime ?? 0) > 0

const BODY_WORD =
  /体重|体脂|血压|血糖|心率|心慌|胸口|胸闷|疼|痛|药|生病|病了|医院|看医生|失眠|焦虑|抑郁|减肥|减脂|节食|斤|大卡|热量|月经|怀孕|过敏/
const KEEP_LOCAL =
  /只[在放留给]?(?:这台)?[手本]机|[不别][发送]去?(?:云端?)?朗读|不[许准要让]它?离开?(?:这台)?手?机|别离开手机|别[发送]出去/

export const letterNeedsConsent = (text: string): boolean => BODY_WORD.test(text) || hasBodyNumbers(text)

export const letterSaysLocalOnly = (text: string): boolean =>
  KEEP_LOCAL.test(replaceQuoted(text, { ...DOUBLE_QUOTES, openEnded: true }, ''))

type ProfileRead = { profile?: object | null; readFailed?: boolean } | null | undefined

function permissionIn(read: ProfileRead): boolean | undefined {
  const { textEgressPermission } = fieldsOf(read?.profile)
  return typeof textEgressPermission === 'boolean' ? textEgressPermission : undefined
}

const firstReads = new Map<Identity, Promise<boolean | undefined>>()

/** Remembers a profile read that is under way, so that no letter goes out ahead of a "no" in it. */
export function trackLetterPerm<Read extends ProfileRead>(user: Someone, read: Promise<Read>): Promise<Read> {
  firstReads.set(
    identityOf(user),
    read.then(permissionIn, () => undefined),
  )
  return read
}

export interface LetterPermission {
  /** Whether the text may leave the phone; absent when nobody has said. */
  tep?: boolean
  /** The phone could not find out whether the text may leave. */
  unknown: boolean
  why: 'text' | 'read' | 'fresh' | 'wait' | 'initial' | 'closure' | 'missing'
}

interface LetterAsk {
  /** The permission as the caller last saw it. */
  closure?: boolean
  text?: string
  say?: string
  waitMs?: number
}

export async function letterPermDecide(
  user: Someone,
  read: () => Promise<ProfileRead>,
  { closure, text = '', say = '', waitMs = 3000 }: LetterAsk = {},
): Promise<LetterPermission> {
  if (letterSaysLocalOnly(text) || letterSaysLocalOnly(say)) return { tep: false, unknown: false, why: 'text' }

  const fresh = await Promise.resolve()
    .then(read)
    .catch((): ProfileRead => ({ readFailed: true }))
  if (fresh?.readFailed) return { unknown: true, why: 'read' }
  const tep = permissionIn(fresh)
  if (tep !== undefined) return { tep, unknown: false, why: 'fresh' }

  const firstRead = firstReads.get(identityOf(user))
  const first = firstRead && (await within(waitMs, firstRead).catch(() => 'late'))
  if (first === 'late') return { unknown: true, why: 'wait' }
  if (first === false) return { tep: false, unknown: false, why: 'initial' }
  return closure === false ? { tep: false, unknown: false, why: 'closure' } : { unknown: false, why: 'missing' }
}
