import type { CardKey, SlotKey, UiLook, UiSpec } from '@/constants/uiSpec'

/** Why a text can't stand on a button or card. */
export interface TextProblem {
  reason: string
  locked: boolean
}

export interface Verdict {
  ok: boolean
  errors: string[]
}

const SECTIONS = ['home', 'face', 'cards', 'theme'] as const

const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

const part = (value: unknown, key: string): Record<string, unknown> => {
  const inner = isObject(value) ? value[key] : undefined
  return isObject(inner) ? inner : {}
}

/** Any value as text; nothing for one that has none. */
export function asText(value: unknown): string {
  if (value === null || value === undefined) return ''
  try {
    return String(value)
  } catch {
    return ''
  }
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is removed
const UNWANTED = /[\u0000-\u001f\u007f“”‘’"'「」『』()（）[\]{}<>《》\\]/g
const LINK_OR_CODE = /https?:|www\.|:\/\/|[<>{}$`]|javascript|\.(?:com|cn|net|org|io)(?!\w)/i

export function cleanText(value: unknown, max = Number.POSITIVE_INFINITY): string {
  const text = asText(value).replace(UNWANTED, '').replace(/\s+/g, ' ').trim()
  // Half of a split emoji does not come back from storage as it went in, so it is not kept.
  return text.length > max ? text.slice(0, max).replace(/[\ud800-\udbff]$/, '') : text
}

/** What a look may be: its texts, its canonical form, and whether a value already has that form. */
export function makeLook(spec: UiSpec) {
  const SLOTS = Object.keys(spec.slots) as SlotKey[]
  const CARDS = Object.keys(spec.cards) as CardKey[]
  const lockedPath = new RegExp(spec.locked_path_re, 'i')
  const lockedLabel = new RegExp(spec.locked_label_re)

  const isSlot = (key: unknown): key is SlotKey => typeof key === 'string' && Object.hasOwn(spec.slots, key)
  const isCard = (key: unknown): key is CardKey => typeof key === 'string' && Object.hasOwn(spec.cards, key)

  const defaults = (): UiLook => JSON.parse(JSON.stringify(spec.defaults))

  const pathLocked = (path?: string | null) => lockedPath.test(path ?? '')

  function textProblem(text: string): TextProblem | null {
    if (!text) return { reason: '文案是空的', locked: false }
    if (LINK_OR_CODE.test(text)) return { reason: '文案里不能带链接或代码', locked: false }
    if (lockedLabel.test(text)) {
      return { reason: '这块是锁着的：按钮和小卡的字不能写成钱、支付、订单、官方或安全相关的', locked: true }
    }
    return null
  }

  const maxOf = (path: string) => {
    const field = spec.fields[path]
    return field && 'max' in field ? field.max : undefined
  }

  const labelOr = (value: unknown, max?: number) => {
    // A button must never read "object Object".
    const text = typeof value === 'object' ? '' : cleanText(value, max)
    return textProblem(text) ? null : text
  }

  /** The value when it is one of the field's own keys. */
  function oneOf<T extends string>(path: string, value: unknown, otherwise: T): T {
    const field = spec.fields[path]
    const known = field?.type === 'enum' && typeof value === 'string' && Object.hasOwn(field.values, value)
    return known ? (value as T) : otherwise
  }

  /** Any value as a look in canonical form. */
  function normalize(value: unknown): UiLook {
    const { home, face, cards, theme } = defaults()
    const given = {
      home: part(value, 'home'),
      face: part(value, 'face'),
      cards: part(value, 'cards'),
      theme: part(value, 'theme'),
    }
    const { order, hidden } = given.home

    if (Array.isArray(order)) home.order = [...new Set([...order.filter(isSlot), ...SLOTS])]
    if (Array.isArray(hidden)) {
      home.hidden = [...new Set(hidden.filter(isSlot))].filter((slot) => spec.slots[slot].hideable)
    }
    home.talk_label = labelOr(given.home.talk_label, maxOf('home.talk_label'))

    face.pet_size = oneOf('face.pet_size', given.face.pet_size, face.pet_size)
    face.pet_position = oneOf('face.pet_position', given.face.pet_position, face.pet_position)
    face.talk_label = labelOr(given.face.talk_label, maxOf('face.talk_label'))

    for (const [card, text] of Object.entries(part(given.cards, 'labels'))) {
      const label = isCard(card) && spec.cards[card].label ? labelOr(text, maxOf('cards.labels')) : null
      if (isCard(card) && label !== null) cards.labels[card] = label
    }
    if (Array.isArray(given.cards.hidden)) {
      cards.hidden = [...new Set(given.cards.hidden.filter(isCard))].filter((card) => spec.cards[card].hideable)
    }

    theme.accent = oneOf('theme.accent', given.theme.accent, theme.accent)
    theme.base = oneOf('theme.base', given.theme.base, theme.base)
    theme.talk_shape = oneOf('theme.talk_shape', given.theme.talk_shape, theme.talk_shape)
    return { home, face, cards, theme }
  }

  /** Valid is only what `normalize` would leave exactly as it is, even the order of its keys. */
  function validate(value: unknown): Verdict {
    if (!isObject(value)) return { ok: false, errors: ['不是对象'] }
    const errors = Object.keys(value)
      .filter((key) => !SECTIONS.some((section) => section === key))
      .map((key) => `多余的键 ${key}`)
    for (const section of SECTIONS) {
      const inner = value[section]
      if (!isObject(inner)) {
        errors.push(`缺 ${section}`)
        continue
      }
      const extra = Object.keys(inner).filter((key) => !Object.hasOwn(spec.fields, `${section}.${key}`))
      errors.push(...extra.map((key) => `多余的键 ${section}.${key}`))
    }
    if (!errors.length && JSON.stringify(normalize(value)) !== JSON.stringify(value)) errors.push('有不合法的值')
    return { ok: !errors.length, errors }
  }

  return { SPEC: spec, SLOTS, CARDS, isSlot, isCard, defaults, cleanText, textProblem, pathLocked, normalize, validate }
}

export type LookRules = ReturnType<typeof makeLook>
