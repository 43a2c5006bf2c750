/*
 * Asks the server for updates, announcements and big news, and reports a gift claimed or an
 * announcement opened or closed. Update and announcement replies pass through a table with a
 * converter for each field; big news is handed on as it came.
 */
import { fieldsOf, isFields, listOf, numberOf, reshaped, textOf } from '@/lib/shape'
import { req, segment, sent } from './request'
import { APP_VERSION } from './server'

// What the restaurant wants the app itself to tell: a new version, an announcement, big news.
// The first two are drawn over every screen, where a field of the wrong kind would take the whole app down.

const SOON_MS = 8000

export interface UpdateInfo {
  has_update?: boolean
  latest?: string
  title?: string
  notes?: string[]
  gift_text?: string
  gift_ready?: boolean
  url?: string
  fallback_url?: string
}

export interface AnnouncementItem {
  id?: string
  title?: string
  body?: string
  cta?: { label?: string; path?: string } | null
}

export interface BigNewsItem {
  id: string
  title?: string
  body?: string
  notify_at?: string
}

/**
 * `has_update` and `gift_ready` have no converter, so nothing here checks their kind.
 */
const UPDATE_FIELDS = {
  latest: textOf,
  title: textOf,
  notes: (notes: unknown) => listOf(notes).map(textOf).filter(Boolean),
  gift_text: textOf,
  url: textOf,
  fallback_url: textOf,
}

const ANNOUNCEMENT_FIELDS = {
  id: textOf,
  title: textOf,
  body: textOf,
  cta: (cta: unknown) => (isFields(cta) ? reshaped(cta, { label: textOf, path: textOf }) : null),
}

export const appUpdateCheck = async (): Promise<UpdateInfo> =>
  reshaped(await req(`/api/app/update?platform=android&version=${APP_VERSION}`, { timeoutMs: SOON_MS }), UPDATE_FIELDS)

export async function appUpdateGift() {
  const { ok, points } = await req('/api/app/update-gift', {
    ...sent('POST', { version: APP_VERSION, platform: 'android' }),
    timeoutMs: SOON_MS,
  })
  // Only a literal `true` is success; a missing or odd `ok` is not.
  return { ok: ok === true, points: numberOf(points) }
}

export async function announcementCurrent(): Promise<{ item: AnnouncementItem }> {
  const { item } = await req('/api/announcements/current', { timeoutMs: SOON_MS })
  // Without an announcement this is still a record, never null, so a caller must look at its
  // fields.
  return { item: reshaped(fieldsOf(item), ANNOUNCEMENT_FIELDS) }
}

/**
 * As the function is `async`, an id that `segment` refuses rejects the promise instead of throwing
 * at the call.
 */
export const announcementSeen = async (announcementId: string, action: 'open' | 'close') =>
  req(`/api/announcements/${segment(announcementId)}/seen`, { ...sent('POST', { action }), timeoutMs: SOON_MS })

export const getBigNews = () => req<{ items?: BigNewsItem[] }>('/api/big-news', { timeoutMs: SOON_MS })
