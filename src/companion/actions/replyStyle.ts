import { createChain } from '@/lib/chain'
import { type Fields, fieldsOf, parseJson, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { storage } from '@/platform/storage'
import { deletedAccounts, GUEST, type Identity } from '@/services/account/identity'
import { writeRecord } from '@/services/storage/record'

/** The wish for short replies. Only those who have it have a record. */
export interface StylePref {
  brief: true
  /** The words that asked for it. */
  src: string
  /** ISO time. */
  at: string | null
}

export interface StyleContext {
  prefV: 1
  style: StylePref | null
}

/** One key for the phone, with a member for each identity. */
const KEY = 'lanhe_doujuan_style_v1'
const SRC_LENGTH = 40

const inOrder = createChain()

/** What is stored; null until it could be read. */
let everyones: Fields | null = null
let firstLoad: Promise<unknown> | undefined

/** Rejects when the phone can't read: the wishes of the others may lie there, and must not be written over. */
async function read(): Promise<Fields> {
  everyones = fieldsOf(parseJson(await storage.get(KEY)))
  return everyones
}

/** Settles when the stored wishes are there; never fails. Until then nobody seems to have one. */
export function whenStyleLoaded(): Promise<unknown> {
  firstLoad ??= inOrder(read).catch(() => {})
  return firstLoad
}

export function stylePrefOf(identity: Identity = GUEST): StylePref | null {
  void whenStyleLoaded()
  const stored = fieldsOf(everyones?.[identity || GUEST])
  if (!stored.brief) return null
  return { brief: true, src: cutText(textOf(stored.src), SRC_LENGTH), at: textOf(stored.at) || null }
}

/** Rejects when the change could not be stored; it is not used then either. */
export const setStylePref = (
  identity: Identity,
  { brief, src = '' }: { brief: boolean; src?: string },
  now = Date.now(),
): Promise<StylePref | null> =>
  inOrder(async () => {
    if (brief && deletedAccounts.has(identity)) throw new Error('account_deleted')
    const next = { ...(await read()) }
    if (brief) next[identity || GUEST] = { brief, src: cutText(src, SRC_LENGTH), at: new Date(now).toISOString() }
    else delete next[identity || GUEST]
    await writeRecord(KEY, next)
    everyones = next
    return stylePrefOf(identity)
  })

export const styleContext = (identity: Identity, include: boolean): Partial<StyleContext> =>
  include ? { prefV: 1, style: stylePrefOf(identity) } : {}
