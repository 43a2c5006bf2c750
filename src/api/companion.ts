import type { DineMode } from '@/constants/dineMode'
import type { CartLine } from './cart'
import type { OrderRecord } from './orders'
import { encode, req, segment, sent } from './request'

/** One thing that the companion asks the phone to do or to show. */
export interface ActionEnvelope {
  protocol?: string
  action_id?: string
  id?: string
  type?: string
  payload?: unknown
  requires_confirmation?: boolean
}

/** A route's name, alone or with its parameters. */
export type NavTarget = string | { route?: string; params?: Record<string, unknown> }

/** A companion turn answered in one piece. */
export interface WholeReply {
  reply?: string
  /** What was heard; only for a recording. */
  asr?: string
  cart?: CartLine[] | null
  order?: OrderRecord | null
  actions?: ActionEnvelope[]
  nav?: NavTarget | null
}

export interface Chip {
  label?: string
  say?: string
  route?: string
  params?: Record<string, unknown>
  mcicon?: string
  emoji?: string
  action?: string
  mode?: DineMode
}

export interface ChipsReply {
  chips?: Chip[]
  dine_in?: { status?: 'open' | 'busy' | 'closed'; wait_minutes?: number } | null
  greeting?: string
}

export interface WeatherDay {
  /** A ready line in the companion's voice. */
  pet?: string
  main?: string
  summary?: string
}

export interface Weather {
  ok?: boolean
  city?: string
  today?: WeatherDay | null
  tomorrow?: WeatherDay | null
}

export interface PhotoMatchResult {
  confirm?: string
  items?: { id: string; name: string; price?: number | null; image?: string | null; emoji?: string }[]
}

/** What a meal check may be told of the user's body; null while it isn't known. */
export interface MealCheckBody {
  kg?: number | null
  left_kcal?: number | null
}

export interface MealCheck {
  ok?: boolean
  what?: string
  kcal?: number
  protein?: number
  tip?: string
}

export interface RtcTokenInfo {
  appId?: string
  roomId?: string
  userId?: string
  token?: string
  ticket?: string
}

export interface RtcStartReply {
  callId?: string
  agentUserId?: string
  taskId?: string
}

export interface CallNavEvent {
  event_id: string
  route: string
  params?: Record<string, unknown>
}

export interface RtcStateReply {
  cart?: CartLine[]
  order?: OrderRecord | null
  actions?: ActionEnvelope[]
  nav_events?: CallNavEvent[]
}

export interface MemoryItem {
  id: string
  kind?: string
  key?: string
  value?: unknown
}

export interface PastDaySummary {
  id: string
  day?: string
  summary?: string
}

/** A streamed turn that is tried again here keeps its `clientMsgId`: the server may have seen it already. */
export const chatWithLanhe = (sessionId: string, text: string, clientMsgId?: string, context?: object | null) =>
  req<WholeReply>(
    '/api/chat',
    sent('POST', { sessionId, text, client_msg_id: clientMsgId || undefined, context: context || undefined }),
  )

/** A spoken turn, as base64 audio. A repeated recording keeps its `clientMsgId`. */
export const voiceChat = (
  sessionId: string,
  audio: string,
  format = 'm4a',
  context?: object | null,
  clientMsgId?: string,
) =>
  req<WholeReply>('/api/voice-chat', {
    ...sent('POST', {
      sessionId,
      audio,
      format,
      client_msg_id: clientMsgId || undefined,
      context: context || undefined,
    }),
    timeoutMs: 30_000,
  })

export const getChips = () => req<ChipsReply>('/api/chips')

export const rtcToken = (sessionId: string) => req<RtcTokenInfo>('/api/rtc/token', sent('POST', { sessionId }))

export const rtcStart = (sessionId: string, ticket: string) =>
  req<RtcStartReply>('/api/rtc/start', sent('POST', { sessionId, ticket }))

export const rtcState = (sessionId: string, callId: string) =>
  req<RtcStateReply>('/api/rtc/state', sent('POST', { sessionId, callId }))

export const rtcStop = (sessionId: string, callId: string) => req('/api/rtc/stop', sent('POST', { sessionId, callId }))

export const fetchMyMemory = () => req<{ items?: MemoryItem[] }>('/api/me/memory')

export const deleteMyMemoryItem = async (itemId: string) =>
  req(`/api/me/memory/${segment(itemId)}`, { method: 'DELETE' })

export const clearMyMemory = () => req('/api/me/memory', { method: 'DELETE' })

export const fetchDoujuanMemory = () => req<{ items?: PastDaySummary[] }>('/api/me/doujuan-memory')

export const deleteDoujuanMemoryItem = async (itemId: string) =>
  req(`/api/me/doujuan-memory/${segment(itemId)}`, { method: 'DELETE' })

export const doujuanWeather = (city?: string | null) =>
  req<Weather>(`/api/doujuan/weather?city=${encode(city ?? '')}`, { timeoutMs: 12_000 })

/** Both take a photo as base64 text. */
export const doujuanPhotoMatch = (image: string) =>
  req<PhotoMatchResult>('/api/doujuan/photo-match', { ...sent('POST', { image }), timeoutMs: 40_000 })

export const doujuanMealCheck = (image: string, extra: MealCheckBody = {}) =>
  req<MealCheck>('/api/doujuan/meal-check', { ...sent('POST', { image, ...extra }), timeoutMs: 40_000 })
