import { req, segment, sent } from './request'
import { APP_VERSION } from './server'

// What the restaurant wants the app itself to tell: a new version, an announcement, big news.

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

export const appUpdateCheck = () =>
  req<UpdateInfo>(`/api/app/update?platform=android&version=${APP_VERSION}`, { timeoutMs: SOON_MS })

export const appUpdateGift = () =>
  req<{ ok?: boolean; points?: number }>('/api/app/update-gift', {
    ...sent('POST', { version: APP_VERSION, platform: 'android' }),
    timeoutMs: SOON_MS,
  })

export const announcementCurrent = () =>
  req<{ item?: AnnouncementItem | null }>('/api/announcements/current', { timeoutMs: SOON_MS })

export const announcementSeen = async (announcementId: string, action: 'open' | 'close') =>
  req(`/api/announcements/${segment(announcementId)}/seen`, { ...sent('POST', { action }), timeoutMs: SOON_MS })

export const getBigNews = () => req<{ items?: BigNewsItem[] }>('/api/big-news', { timeoutMs: SOON_MS })
