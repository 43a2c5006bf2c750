/*
 * Applies a list of loosely typed edits to a look and reports what changed and what was turned
 * down. `applyOps` works on a normalized copy and passes each edit to the function for blocks,
 * fields or cards, which changes the copy in place or returns a refusal. What was applied is then
 * found by comparing the look before and after, not by asking the edit. One edit can therefore
 * give several changes, a change and a refusal, or nothing at all.
 */
import type { CardKey, SlotKey, UiLook } from '@/constants/uiSpec'
import { asText, type LookRules } from './look'

/**
 * One edit of a look: move, show or hide a home block (`slot`, `to`), set a text or a choice (`path`,
 * `value`), give a card a title (`card`, `value`), or hide_card and show_card.
 */
export interface UiOp {
  op?: unknown
  slot?: unknown
  /** "top", "bottom", "before:" or "after:" and a slot. */
  to?: unknown
  path?: unknown
  card?: unknown
  value?: unknown
}

export interface AppliedOp {
  path: string
  before: unknown
  after: unknown
  op: UiOp
}

interface Refusal {
  path: string | null
  reason: string
  /** It touched something that nobody may change. */
  locked: boolean
}

export interface UiOpsResult {
  next: UiLook
  applied: AppliedOp[]
  dropped: (Refusal & { op: UiOp })[]
}

/** The caller's own objection to a text; nothing when it has none. */
type ExtraTextCheck = (text: string) => string | null | undefined

const LOCKED = '这块是锁着的'
const OFF_PALETTE = '颜色只能从品牌色板里挑（苔藓绿/松针绿/青/藏青；底色奶白/黑钛），不用红橙粉、纯白亮银'

const refused = (path: string | null, reason: string, locked = false): Refusal => ({ path, reason, locked })

/** A field's value by its path, "cards.labels.<card>" included. */
function valueAt(look: UiLook, path: string): unknown {
  // The key of a card may hold dots itself: "cards.labels.body.plan" gives the section "cards",
  // the name "labels" and the rest, which is joined to "body.plan" again. A card without a title
  // of its own gives null.
  const [section = '', name = '', ...card] = path.split('.')
  const field = (look as unknown as Record<string, Record<string, unknown>>)[section]?.[name]
  return card.length ? ((field as UiLook['cards']['labels'])[card.join('.') as CardKey] ?? null) : field
}

export function makeEdits({ SPEC, CARDS, isSlot, isCard, normalize, cleanText, textProblem, pathLocked }: LookRules) {
  // A move may change two fields, and people hear first that the block is back.
  const paths = [
    'home.hidden',
    'home.order',
    ...Object.keys(SPEC.fields).filter((path) => !['home.hidden', 'home.order', 'cards.labels'].includes(path)),
    ...CARDS.map((card) => `cards.labels.${card}`),
  ]

  // A locked name gets the same answer whether or not such a thing exists, and the caller's
  // `reason` is used for the others.
  const unknown = (path: string, name: string, reason: string) =>
    pathLocked(name) ? refused(path || null, LOCKED, true) : refused(path || null, reason)

  const cantHide = (path: string, zh: string) => refused(path, `「${zh}」不能收起来（这块是锁着的）`, true)

  // Each edit changes the look that it is given, or says why not.

  function place(order: SlotKey[], slot: SlotKey, to: string): SlotKey[] | null {
    // The slot is taken out first, so the anchor's index already fits the shortened list, and a
    // slot can't be its own anchor. With pet, talk and food_link, moving pet "after:talk" leaves
    // talk and food_link, inserts at 0 + 1 and gives talk, pet, food_link.
    const others = order.filter((one) => one !== slot)
    if (to === 'top') return [slot, ...others]
    if (to === 'bottom') return [...others, slot]
    // Without a match `anchor` is undefined, which is no slot, so an unclear target ends in null.
    const [, side, anchor] = /^(before|after):(\w+)$/.exec(to) ?? []
    if (!isSlot(anchor) || !others.includes(anchor)) return null
    const index = others.indexOf(anchor) + (side === 'after' ? 1 : 0)
    return [...others.slice(0, index), slot, ...others.slice(index)]
  }

  function editBlock({ home }: UiLook, name: string, op: UiOp): Refusal | null {
    const slot = asText(op.slot)
    if (!isSlot(slot)) return unknown(`home.${slot}`, slot, '首页没有这一块')
    const { zh, hideable } = SPEC.slots[slot]
    if (name === 'hide') {
      if (!hideable) return cantHide('home.hidden', zh)
      if (!home.hidden.includes(slot)) home.hidden = [...home.hidden, slot]
      return null
    }
    // A move brings a hidden block back, too. This happens before the target is read, so a move to
    // an unclear place still shows the block, although it is refused.
    home.hidden = home.hidden.filter((one) => one !== slot)
    if (name === 'show') return null
    const order = place(home.order, slot, asText(op.to))
    if (!order) return refused('home.order', '没说清挪到哪')
    home.order = order
    return null
  }

  // Returns a string when the text may stand and a refusal otherwise; callers tell them apart by
  // `typeof`. The caller's own check comes last and sees the cleaned and shortened text.
  function textFor(value: unknown, max: number, path: string, extra?: ExtraTextCheck): string | Refusal {
    const text = cleanText(value, max)
    const problem = textProblem(text)
    if (problem) return { path, ...problem }
    const objection = extra?.(text)
    return objection ? refused(path, objection) : text
  }

  function setField(look: UiLook, op: UiOp, extra?: ExtraTextCheck): Refusal | null {
    const path = asText(op.path)
    // `hasOwn` keeps inherited names such as "toString" from passing as fields.
    const field = Object.hasOwn(SPEC.fields, path) ? SPEC.fields[path] : undefined
    // Lists like the order of the blocks can't be set as a whole; they change through the edits
    // made for them.
    if (field?.type !== 'text' && field?.type !== 'enum') return unknown(path, path, '这一项不在可改清单里')

    let value: string | Refusal
    if (field.type === 'text') value = textFor(op.value, field.max, path, extra)
    else if (typeof op.value === 'string' && Object.hasOwn(field.values, op.value)) value = op.value
    else if (path.startsWith('theme.')) value = refused(path, OFF_PALETTE)
    else value = refused(path, `只能是：${Object.values(field.values).join('/')}`)
    if (typeof value !== 'string') return value

    const [section = '', name = ''] = path.split('.')
    Object.assign(look[section as keyof UiLook], { [name]: value })
    return null
  }

  function editCard({ cards }: UiLook, name: string, op: UiOp, extra?: ExtraTextCheck): Refusal | null {
    const card = asText(op.card)
    if (!isCard(card)) return unknown(`cards.${card}`, card, '没有这张小卡')
    const { zh, label, hideable } = SPEC.cards[card]
    if (name === 'label') {
      const path = `cards.labels.${card}`
      if (!label) return refused(path, `「${zh}」的标题不能改`)
      const field = SPEC.fields['cards.labels']
      // Without a known maximum the text is cut to nothing and refused as empty.
      const text = textFor(op.value, field && 'max' in field ? field.max : 0, path, extra)
      if (typeof text !== 'string') return text
      cards.labels[card] = text
      return null
    }
    if (!hideable) return cantHide('cards.hidden', zh)
    // An equal length means that the card was not hidden yet. Hiding it again leaves the list and
    // its order alone.
    const others = cards.hidden.filter((one) => one !== card)
    if (name === 'show_card') cards.hidden = others
    else if (others.length === cards.hidden.length) cards.hidden = [...others, card]
    return null
  }

  function edit(look: UiLook, op: UiOp, extra?: ExtraTextCheck): Refusal | null {
    const name = asText(op.op)
    if (['move', 'show', 'hide'].includes(name)) return editBlock(look, name, op)
    if (name === 'set') return setField(look, op, extra)
    if (['label', 'hide_card', 'show_card'].includes(name)) return editCard(look, name, op, extra)
    // The first of these that has a text names the refused edit. Both it and the edit's own name
    // are tested against the lock, so "pay" is locked by its name and "zoom" on "item_price" by
    // its path.
    const path = asText(op.path) || asText(op.slot) || asText(op.card) || name
    return unknown(path, pathLocked(path) ? path : name, '看不懂的改动，丢了')
  }

  /** Makes each edit that is allowed and gives a reason for each that is not. */
  function applyOps(look: unknown, ops: unknown, { extraTextCheck }: { extraTextCheck?: ExtraTextCheck } = {}) {
    // `normalize` builds a new look from the defaults, so the caller's look is never changed.
    const result: UiOpsResult = { next: normalize(look), applied: [], dropped: [] }
    for (const given of Array.isArray(ops) ? ops : []) {
      // An entry that is no object becomes an empty edit, which is dropped with a reason like any
      // other that makes no sense.
      const op: UiOp = typeof given === 'object' && given !== null ? given : {}
      // Has to be a deep copy, because the edits write into `result.next` itself.
      const before: UiLook = JSON.parse(JSON.stringify(result.next))
      const refusal = edit(result.next, op, extraTextCheck)
      for (const path of paths) {
        const change = { path, before: valueAt(before, path), after: valueAt(result.next, path), op }
        // An edit that asks for what is already so is neither applied nor dropped.
        if (JSON.stringify(change.before) !== JSON.stringify(change.after)) result.applied.push(change)
      }
      if (refusal) result.dropped.push({ op, ...refusal })
    }
    // Cutting a text can leave a space at its end; this pass trims it, so that the result is in
    // canonical form.
    result.next = normalize(result.next)
    return result
  }

  return { applyOps }
}
