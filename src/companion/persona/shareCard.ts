import type { RewriteResult } from '@/api/tuning'
import { listOf, parseJson } from '@/lib/shape'

// What a rewrite tells other people. It is made of fixed phrases alone, so that no word the user said
// and no text they chose can leave the phone on it.

export interface ShareCard {
  from: string | null
  to: string | null
  lines: string[]
  fields: string[]
  undone: boolean
}

export interface UndoRecord {
  undone?: boolean
  /** The label of the version that the undo made. */
  label?: string
}

const MOST_LINES = 5
const MOST_FIELDS = 8

type Phrase = string | ((value: unknown) => string)

export const SAFE_PHRASE: Readonly<Record<string, Phrase>> = Object.freeze<Record<string, Phrase>>({
  call: '我给自己换了个称呼',
  catchphrase: '我给豆卷加了句口头禅',
  wake_style: '我改了豆卷叫醒我的方式',
  bedtime: '我改了睡前的习惯',
  rules: '我教了豆卷一条新反应',
  'ui.home.order': '我调了首页的顺序',
  'ui.home.hidden': (hidden) => (listOf(hidden).includes('weather') ? '我把首页天气收起来了' : '我把首页天气放出来了'),
  'ui.home.talk_label': '我改了说话按钮上的字',
  'ui.face.talk_label': '我改了面对面按钮上的字',
  'ui.face.pet_size': (size) =>
    size === 'l' ? '我把豆卷调大了' : size === 's' ? '我把豆卷调小了' : '我把豆卷调回原来大小',
  'ui.face.pet_position': (side) =>
    side === 'left' ? '我让豆卷站到左边' : side === 'right' ? '我让豆卷站到右边' : '我让豆卷站到中间',
  'ui.cards.labels': '我改了小卡的标题',
  'ui.cards.hidden': '我收了一张小卡',
  'ui.theme.accent': '我换了点缀色',
  'ui.theme.base': (base) => (base === 'dark' ? '我把底色换成了黑钛' : '我把底色换成了奶白'),
  'ui.theme.talk_shape': (shape) => (shape === 'round' ? '我把按钮改圆了' : '我把按钮改方了'),
})

/** A changed field, as the server writes it: `"ui.theme.base": "dark"` */
const CHANGE = /^"([^"]+)":([\s\S]*)$/

export function safeShareCardOf(result: RewriteResult, undo?: UndoRecord | null): ShareCard {
  if (undo?.undone) {
    const lines = [`我把豆卷退回到了 ${undo.label || '旧版'}`]
    return { from: result.to_label || null, to: undo.label || null, lines, fields: [], undone: true }
  }
  const lines = new Set<string>()
  const fields = new Set<string>()
  for (const { op, line } of result.diff ?? []) {
    const [, field = '', value = ''] = CHANGE.exec(line) ?? []
    const phrase = Object.hasOwn(SAFE_PHRASE, field) && SAFE_PHRASE[field]
    if (op !== '+' || !phrase) continue
    lines.add(typeof phrase === 'string' ? phrase : phrase(parseJson(value)))
    fields.add(field)
  }
  return {
    from: result.from_label || null,
    to: undo?.label || result.to_label || null,
    lines: [...lines].slice(0, MOST_LINES),
    fields: [...fields].slice(0, MOST_FIELDS),
    undone: false,
  }
}
