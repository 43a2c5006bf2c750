import { type CardKey, uiSpec } from '@/constants/uiSpec'
import { makeUiSpec } from '@/services/uiSpecCore/uiSpecCore'

// What screens draw from a user's own look. Any value is accepted, null included: it is normalized first.

/** The one instance of the rules that the whole app uses. */
export const UI = makeUiSpec(uiSpec)
export const SPEC = UI.SPEC

/** Two looks are the same when their canonical forms are. */
export const sameLook = (one: unknown, other: unknown) =>
  JSON.stringify(UI.normalize(one)) === JSON.stringify(UI.normalize(other))

export const PET_SCALE = Object.freeze({ s: 0.8, m: 1, l: 1.15 })

/** The home blocks that show, from top to bottom. */
export function homeSlots(look: unknown) {
  const { order, hidden } = UI.normalize(look).home
  return order.filter((slot) => !hidden.includes(slot))
}

export function themeOf(look: unknown) {
  const { base, accent } = UI.normalize(look).theme
  const { bg, ink, dim } = SPEC.palette.base[base]
  return { base, bg, ink, dim, accent: SPEC.palette.accent[accent].hex, dark: base === 'dark' }
}

export const talkRadius = (look: unknown, size = 52) =>
  UI.normalize(look).theme.talk_shape === 'round' ? Math.round(size / 2) : 12

export const petScale = (look: unknown) => PET_SCALE[UI.normalize(look).face.pet_size]

const ALIGN = { center: 'center', left: 'flex-start', right: 'flex-end' } as const

export const petAlign = (look: unknown) => ALIGN[UI.normalize(look).face.pet_position]

export function talkLabel(look: unknown, place: 'home' | 'face', fallback: string): string {
  const { home, face } = UI.normalize(look)
  return (place === 'face' ? face : home).talk_label ?? fallback
}

export function cardLabel(look: unknown, type: string, fallback: string): string {
  const { labels } = UI.normalize(look).cards
  return Object.hasOwn(labels, type) ? (labels[type as CardKey] ?? fallback) : fallback
}

export const cardHidden = (look: unknown, type: string) => UI.normalize(look).cards.hidden.some((card) => card === type)
