import { uiSpec } from '@/constants/uiSpec'
import { withoutPoliteEnd } from '@/lib/courtesy'
import type { UiOp } from '@/services/uiSpecCore/uiSpecCore'
import type { Persona, Rule } from './habits'

// Reads what a paragraph wishes of the companion and of the look of the app:
// "把天气放最上面，按钮改成圆的，以后叫我阿墨".

/** One part of the paragraph. Without edits and habits it wishes nothing that this server knows. */
export interface Wish {
  said: string
  ops: UiOp[]
  persona: Partial<Persona>
}

type Words = [RegExp, string][]

const SLOTS: Words = [
  [/天气/, 'weather'],
  [/点餐/, 'food_link'],
  [/按钮|说话键|按住说话/, 'talk'],
  [/豆卷/, 'pet'],
]
const CARDS: Words = [
  [/称重卡/, 'body.weight'],
  [/成绩单/, 'body.week'],
  [/计划|练什么/, 'body.plan'],
  [/豆卷卡/, 'tuning.card'],
]
const ACCENTS: Words = [
  [/苔藓绿/, 'moss'],
  [/松针绿/, 'pine'],
  [/藏青/, 'navy'],
  [/青色/, 'teal'],
  // "other" is no colour of the look: its rules refuse it, and name the colours that there are.
  [/(颜色|点缀|底色|背景|按钮).*(红|橙|黄|蓝|紫|粉|桃|玫瑰|白色|银|荧光)/, 'other'],
]
const WAKE: Words = [
  [/温柔/, 'gentle'],
  [/热闹/, 'lively'],
  [/严厉|赖床/, 'strict'],
  [/轻/, 'quiet'],
]
const BEDTIME: Words = [
  [/说说今天/, 'recap'],
  [/信/, 'letter'],
  [/故事/, 'story'],
  [/陪着|别说/, 'quiet'],
]
/** What a rule does; a group takes the text that goes with it. */
const DEEDS: Words = [
  [/^[说报].{0,2}天气$/, 'weather'],
  [/^(?:给我)?[念读].{0,2}信$/, 'letter'],
  [/^(?:开始)?哄我?睡/, 'bedtime'],
  [/^提醒我(.+)$/, 'note'],
  [/^说(.+)$/, 'say'],
]

export const ABOUT_WAKING = /(早上|早晨|起床).*叫|叫醒/

/** 我说累，你就念一封信 is one wish. */
const PAUSE_IN_RULE = /(我说[^，,。]{1,14})[，,]\s*(?=你?就)/g

const keyIn = (words: Words, said: string) => words.find(([pattern]) => pattern.test(said))?.[1]

const set = (path: string, value: unknown): UiOp => ({ op: 'set', path, value })

/** `before` is the part before this one: in "豆卷放大一点，靠右" only that names 豆卷. */
function lookWishes(said: string, before: string): UiOp[] {
  // What follows is a text of the user's own, not another wish.
  const text = said.match(/(?:按钮|说话键)?.{0,3}字.{0,3}(?:写成|改成|换成|改为)(.+)$/)?.[1]
  if (text) return [set('home.talk_label', text), set('face.talk_label', text)]

  // Whoever hides a card is told to say just 放出来 to get it back. That names no card, so all come back.
  if (said === '放出来' && !before) {
    return Object.entries(uiSpec.cards).flatMap(([card, { hideable }]) => (hideable ? [{ op: 'show_card', card }] : []))
  }

  const has = (pattern: RegExp) => pattern.test(said)
  const card = keyIn(CARDS, said)
  const title = said.match(/(?:改?叫|改成|换成)(.+)$/)?.[1]
  if (card && title) return [{ op: 'label', card, value: title }]

  const away = has(/藏(?!青)|收起|收了|不要|别放/) && !has(/(别|不要|不用)(再|把|天气)*(藏|收)/)
  const back = !away && has(/藏(?!青)|收|放出来|显示/)
  if (card) return away || back ? [{ op: away ? 'hide_card' : 'show_card', card }] : []

  const ops: UiOp[] = []
  const slot = keyIn(SLOTS, said)
  if (slot && has(/最上|前头|第一/)) ops.push({ op: 'move', slot, to: 'top' })
  else if (slot && has(/最下|最后|底下/)) ops.push({ op: 'move', slot, to: 'bottom' })
  else if (slot && (away || back)) ops.push({ op: away ? 'hide' : 'show', slot })

  if (slot === 'talk' && has(/(?<!别|不|不要)圆/)) ops.push(set('theme.talk_shape', 'round'))
  else if (slot === 'talk' && has(/方(?!便|向)/)) ops.push(set('theme.talk_shape', 'square'))

  if (has(/(豆卷|你).*(放大|大一?点|变大)/)) ops.push(set('face.pet_size', 'l'))
  else if (has(/(豆卷|你).*(缩小|小一?点|变小)/)) ops.push(set('face.pet_size', 's'))
  const side = said.match(/(?:靠|放|站|挪|移)(?:到|在)?([左右中])/)?.[1]
  if (side && /豆卷|你/.test(before + said))
    ops.push(set('face.pet_position', side === '左' ? 'left' : side === '右' ? 'right' : 'center'))

  if (!has(/背景|底色|颜色|点缀|换|改/)) return ops
  if (has(/黑钛|深色|黑色/)) ops.push(set('theme.base', 'dark'))
  else if (has(/奶白/)) ops.push(set('theme.base', 'paper'))
  const accent = keyIn(ACCENTS, said)
  if (accent) ops.push(set('theme.accent', accent))
  return ops
}

/** 我说话你就说话 names no word to wait for, and 是不是我说累你就念信 only asks. */
const RULE = /^(?!.{0,6}(?:是不是|是否|为什么|为啥|怎么|难道)).*?我说(?!话)(.{1,14}?)(?:的时候)?你?就(.{1,48})$/

function ruleIn(said: string): Rule | undefined {
  const [, when, deed = ''] = said.match(RULE) ?? []
  const [pattern, action] = DEEDS.find(([pattern]) => pattern.test(deed)) ?? []
  return when && pattern && action ? { when, action, text: pattern.exec(deed)?.[1] } : undefined
}

/**
 * Neither 下班以后叫我买菜 nor 以后叫我起床大声点 gives a name. 每天都叫我一声 is of the wake call, and a question gives none
 * either: 以后都叫我吗, 以后叫我什么.
 */
const NAMING =
  /(?:(?<![班课学饭觉醒点时钟完到家]|[几两\d]天)以后(?:每次都)?|改口|(?<![天日末次]|[早晚]上?)都)叫我(?!起[来床]|吧$|么$|什么|啥|.*吗$|[去醒的]|[吃喝][饭药水])(.+?)吧?(?:[哈嘿嘻]{2,})?$/

function habitWishes(said: string): Partial<Persona> {
  const rule = ruleIn(said)
  if (rule) return { rules: [rule] }
  const catchphrase = said.match(/口头禅(?:改成|换成|叫|是|用)?(.+)$/)?.[1]
  if (catchphrase) return { catchphrase }
  const call = withoutPoliteEnd(said).match(NAMING)?.[1]
  if (call) return { call }
  const wake_style = ABOUT_WAKING.test(said) ? keyIn(WAKE, said) : undefined
  const bedtime = /睡前(?!的?小?故事)/.test(said) ? keyIn(BEDTIME, said) : undefined
  return { ...(wake_style && { wake_style }), ...(bedtime && { bedtime }) }
}

export function readTuning(text: string): Wish[] {
  const parts = text
    .replace(PAUSE_IN_RULE, '$1')
    .split(/[，,。；;！!？?…\n]/)
    .map((part) => part.trim())
  return parts.filter(Boolean).map((said, index, all) => {
    const persona = habitWishes(said)
    return { said, persona, ops: Object.keys(persona).length ? [] : lookWishes(said, all[index - 1] ?? '') }
  })
}
