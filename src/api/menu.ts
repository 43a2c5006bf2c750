import type { DineMode } from '@/constants/dineMode'
import { isDiscount } from '@/lib/money'
import { type Fields, fieldsOf, isFields, listOf, numberOf, reshaped, textOf } from '@/lib/shape'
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

const PERK_FIELDS = {
  founder_no: numberOf,
  founder_rate: numberOf,
  founder_quota: numberOf,
  founder_taken: numberOf,
  member_rate: numberOf,
}

export const perksOf = (value: unknown): MemberPerks | null => (isFields(value) ? reshaped(value, PERK_FIELDS) : null)

const wordsOf = (value: unknown) => textOf(value) || undefined
const pictureOf = (value: unknown) => wordsOf(isFields(value) ? value.url : value)

/** A dish's option groups, without those that offer no choice. */
const optionsOf = (groups: unknown[]): MenuItem['options'] =>
  groups
    .map(fieldsOf)
    .map(({ title, choices }) => ({
      title: textOf(title),
      choices: [...new Set(listOf(choices).map(textOf).filter(Boolean))],
    }))
    .filter(({ choices }) => choices.length > 0)

/** A dish as the server or the companion sends it; null without an id. Further fields stay on it. */
export function menuItemOf(value: unknown): MenuItem | null {
  const given = fieldsOf(value)
  const id = textOf(given.id)
  if (!id) return null
  return {
    ...given,
    id,
    name: textOf(given.name),
    category: wordsOf(given.category)?.trim(),
    price: numberOf(given.price),
    member_price: numberOf(given.member_price),
    member_zhe: wordsOf(given.member_zhe),
    story: wordsOf(given.story),
    detail: wordsOf(given.detail),
    emoji: wordsOf(given.emoji),
    image: pictureOf(given.image),
    images: listOf(given.images).flatMap((picture) => pictureOf(picture) ?? []),
    options: optionsOf(listOf(given.options)),
    available: given.available !== false,
    unavailable_text: wordsOf(given.unavailable_text),
    stock_left: numberOf(given.stock_left),
  }
}

const menuOf = (reply: Fields) =>
  ({
    items: listOf(reply.items).flatMap((item) => menuItemOf(item) ?? []),
    categories: listOf(reply.categories).map((entry) => textOf(isFields(entry) ? entry.key || entry.name : entry)),
    kitchen: { banner_out: textOf(fieldsOf(reply.kitchen).banner_out) },
    app_discount_rate: numberOf(reply.app_discount_rate),
    opening: perksOf(reply.opening),
  }) satisfies MenuResponse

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
  const menu = menuOf(await req(`/api/menu?${ofMode}cats=all&avail=1`))
  if (isDiscount(menu.app_discount_rate)) menuRate = menu.app_discount_rate
  for (const listener of [...listeners]) {
    try {
      listener(menu.items)
    } catch {
      // The menu is worth showing even when a listener can't use it.
    }
  }
  return menu
}

export const priceText = (price: number | string | null | undefined): string =>
  price === null || price === undefined ? '¥ -- 待定' : `¥ ${price}`
