import type { MemberPerks } from './menu'
import { req, sent } from './request'

/** The member as the server knows them. Further fields come with `/api/me` and are kept. */
export interface User {
  id: string
  name?: string
  /** With its middle digits hidden; `phone_full` has them all. */
  phone?: string
  phone_full?: string
  points?: number
  member_discount_rate?: number | null
  opening?: MemberPerks | null
  /** Not in the answer to a registration. */
  writer_avatar_url?: string | null
}

export interface Registration extends User {
  token: string
  /** Whether the friend who sent the member here was found. */
  referral?: { ok?: boolean } | null
}

export interface MyPoints {
  points?: number
  points_value?: { point_cents?: number; cap_ratio?: number } | null
}

export interface AgeRange {
  key: string
  label: string
}

export interface MyOrder {
  id: string
  pickup_no?: string
  items?: { name: string; qty: number }[]
  status?: string
}

/** `retry_after_seconds` is the wait before the next code; a refusal carries it in `retryAfterSeconds`. */
export const sendCode = (phone: string) =>
  req<{ retry_after_seconds?: number }>('/api/auth/send-code', sent('POST', { phone }))

export const registerUser = (phone: string, code: string, name: string, inviterPhone?: string) =>
  req<Registration>('/api/auth/register', sent('POST', { phone, code, name, inviter_phone: inviterPhone || undefined }))

export const logoutSession = () => req('/api/auth/logout', { method: 'POST' })

export const fetchMe = () => req<User>('/api/me')

/** The same record, read for the points alone; the checkout does not wait long for it. */
export const fetchMyPoints = () => req<MyPoints>('/api/me', { timeoutMs: 8000 })

export const fetchMyAge = () => req<{ need_age?: boolean; ranges?: AgeRange[] }>('/api/me/age', { timeoutMs: 8000 })

export const saveMyAge = (ageRange: string, birthday?: string) =>
  req('/api/me/age', sent('POST', { age_range: ageRange, birthday: birthday || undefined }))

export const deleteAccount = () => req('/api/me/delete', { method: 'POST' })

export const getPersonalization = () => req<{ on?: boolean }>('/api/me/personalization')

export const setPersonalization = (on: boolean) =>
  req<{ on?: boolean }>('/api/me/personalization', sent('POST', { on: Boolean(on) }))

export const fetchMyOrders = () => req<{ orders?: MyOrder[] }>('/api/my/orders')
