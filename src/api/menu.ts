import type { DineMode } from '@/constants/dineMode'
import { listOf, numberOf } from '@/lib/shape'
import { encode, req } from './request'

/** The opening offer as it stands for this member. */
export interface MemberPerks {
  enabled?: boolean
  founder_no?: number | null
  founder_rate?: number
  founder_full?: boolean
  founder_quota?: number
  founder_taken?: number
  member_rate?: number
  fries?: 'claimed' | 'used' | null
}

export type PictureRef = string | { url?: string }

export interface MenuItem {
  id: string
  name: string
  category?: string
  /** In yuan; null while the price is not fixed. */
  price?: number | null
  member_price?: number | null
  /** The discount shown with a fixed member price. */
  member_zhe?: string | number | null
  story?: string
  detail?: string
  emoji?: string
  image?: PictureRef | null
  images?: PictureRef[]
  options?: { title: string; choices: string[] }[]
  /** Only false means off sale. */
  available?: boolean
  unavailable_text?: string
  stock_left?: number | null
}

export interface MenuResponse {
  items?: MenuItem[]
  categories?: (string | { key?: string; name?: string })[]
  kitchen?: { banner_out?: string } | null
  app_discount_rate?: number | null
  opening?: MemberPerks | null
}

let menuRate: number | null = null
const listeners = new Set<(items: MenuItem[]) => void>()

/** The member rate of the last menu that named one. */
export const getMenuRate = () => menuRate

/** Hears the dishes of every menu that arrives. */
export function onMenu(listener: (items: MenuItem[]) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export async function fetchMenu(mode?: DineMode | null): Promise<MenuResponse> {
  const ofMode = mode && mode !== 'dine_in' ? `mode=${encode(mode)}&` : ''
  const menu = await req<MenuResponse>(`/api/menu?${ofMode}cats=all&avail=1`)
  const rate = numberOf(menu.app_discount_rate)
  if (rate !== null && rate > 0 && rate < 1) menuRate = rate
  for (const listener of [...listeners]) {
    try {
      listener(listOf(menu.items) as MenuItem[])
    } catch {
      // The menu is worth showing even when a listener can't use it.
    }
  }
  return menu
}

export const priceText = (price: number | string | null | undefined): string =>
  price === null || price === undefined ? '¥ -- 待定' : `¥ ${price}`
