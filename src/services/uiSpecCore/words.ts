import type { CardKey, UiLook } from '@/constants/uiSpec'
import type { AppliedOp } from './edits'
import { asText, type LookRules } from './look'

/** A look and its changes in words. */
export function makeWords({ SPEC, isSlot, isCard, normalize }: LookRules) {
  const shownBlocks = ({ home }: UiLook) => home.order.filter((slot) => !home.hidden.includes(slot))

  const word = (path: string, value: string) => {
    const field = SPEC.fields[path]
    return field?.type === 'enum' ? (field.values[value] ?? value) : value
  }

  /** One line for each field, as in a settings file; blocks that are folded away are left out of the order. */
  function lines(value: unknown): string[] {
    const look = normalize(value)
    const values: Record<string, unknown> = { 'home.order': shownBlocks(look) }
    for (const [section, fields] of Object.entries(look)) {
      for (const [name, inner] of Object.entries(fields)) values[`${section}.${name}`] ??= inner
    }
    return Object.keys(SPEC.fields).map((path) => `"ui.${path}": ${JSON.stringify(values[path] ?? null)}`)
  }

  function sayApplied({ path, after, op }: AppliedOp): string {
    const slot = asText(op.slot)
    const block = isSlot(slot) ? SPEC.slots[slot].zh : slot
    const cardKey = asText(op.card)
    const card = isCard(cardKey) ? SPEC.cards[cardKey].zh : cardKey
    const name = asText(op.op)
    const to = asText(op.to)

    if (path === 'home.order') {
      const place = to === 'top' ? '放到最上面' : to === 'bottom' ? '放到最下面' : '换了位置'
      return `首页：${block}${place}`
    }
    if (path === 'home.hidden') {
      if (name === 'hide') return `首页：${block}收起来了`
      return `首页：${block}${name === 'move' && to === 'top' ? '放出来、放到最上面' : '放出来了'}`
    }
    if (path === 'cards.hidden') {
      return card + (name === 'hide_card' ? '先收起来（说「放出来」就回来）' : '放出来了')
    }
    if (path.startsWith('cards.labels.')) return `${card}的标题改成「${asText(after)}」`

    const field = Object.hasOwn(SPEC.fields, path) ? SPEC.fields[path] : undefined
    if (field?.type === 'enum') return `${field.zh}：${word(path, asText(after))}`
    if (field?.type === 'text') return `${field.zh}改成「${asText(after)}」`
    return `${path} 改了`
  }

  /** A few rows that tell a look to people. */
  function describe(value: unknown): { k: string; v: string }[] {
    const look = normalize(value)
    const { home, face, cards, theme } = look
    const label = home.talk_label ?? face.talk_label
    const titles = Object.entries(cards.labels).map(([card, text]) => `${SPEC.cards[card as CardKey].zh}→${text}`)
    const colours = [
      `${word('theme.base', theme.base)}底`,
      `${word('theme.accent', theme.accent)}点缀`,
      `按钮${word('theme.talk_shape', theme.talk_shape)}`,
    ]
    const rows = [
      {
        k: '首页从上到下',
        v: shownBlocks(look)
          .map((slot) => SPEC.slots[slot].zh)
          .join(' → '),
      },
      { k: '说话按钮', v: label ?? '' },
      {
        k: '面对面豆卷',
        v: `${word('face.pet_size', face.pet_size)}、${word('face.pet_position', face.pet_position)}`,
      },
      { k: '颜色', v: colours.join(' · ') },
      { k: '小卡标题', v: titles.join('，') },
      { k: '收起的小卡', v: cards.hidden.map((card) => SPEC.cards[card].zh).join('、') },
    ]
    return rows.filter((row) => row.v)
  }

  return { lines, sayApplied, describe }
}
