import type { ActionEnvelope } from '@/api/companion'
import { type Fields, fieldsOf, listOf } from '@/lib/shape'
import { cardText, entryOf, firstText } from '../common/cardText'
import { normalizeCta } from '../common/cta'
import type { Summary } from '../common/summary'

// The texts of two cards that report something: a notice, and the companion's present persona.

const ASKS_FIRST = 'memory.confirmation_required'
const CONFIRM = { kind: 'reply', label: '确认记住', text: '确认记住' }

type Form = [icon: string, eyebrow: string, title: string, note?: string]

/** What is kept about someone is told in the app's own words, whatever the server adds. */
const FORMS: Record<string, (told: { pref: string; title: string; message: string }) => Form> = {
  'memory.saved': ({ pref }) => [
    '✓',
    '已经记住',
    pref ? `已记住：${pref}` : '偏好已经记住',
    '以后会用于推荐排序；你随时可以让我忘掉。',
  ],
  [ASKS_FIRST]: ({ pref }) => [
    '?',
    '需要你确认',
    pref ? `要长期记住“${pref}”吗？` : '要长期记住这项偏好吗？',
    '这是敏感偏好，只有你明确确认后才会保存。',
  ],
  'memory.confirmation_cancelled': () => ['–', '没有保存', '已取消这次长期记忆', '本次点餐要求不受影响。'],
  'memory.deleted': ({ pref }) => [
    '✓',
    '已经忘记',
    pref ? `已删除：${pref}` : '这项偏好已删除',
    '后续推荐不再使用这项长期偏好。',
  ],
  'memory.deleted_all': () => ['✓', '已经忘记', '长期偏好已全部删除', '后续推荐不会再使用这些记录。'],
  'memory.not_found': ({ pref }) => ['i', '没有找到', pref ? `没有保存过“${pref}”` : '没有找到这项长期偏好'],
  'schedule.created': ({ title, message }) => ['⏰', '豆卷帮你约好了', title || '已约好', message],
  'schedule.cancelled': ({ title, message }) => ['✓', '预约已取消', title || '已取消', message],
  'order.watch': ({ title, message }) => ['🔔', '豆卷帮你盯着', title || '盯着你的单', message],
  'store.info': ({ title, message }) => ['📍', '岚禾门店', title || '岚禾', message],
}

function formOf(payload: Fields): Form {
  const { label, key } = fieldsOf(payload.preference)
  const title = cardText(payload.title, 60)
  const form = entryOf(FORMS, payload.event)
  if (form) return form({ pref: firstText([label, key], 40), title, message: cardText(payload.message, 180) })
  return [
    cardText(payload.icon, 4) || 'i',
    cardText(payload.eyebrow, 30) || '岚禾提示',
    title || '状态提醒',
    firstText([payload.message, payload.note, payload.description], 180),
  ]
}

export function noticeSummary(action: ActionEnvelope): Summary {
  const payload = fieldsOf(action.payload)
  const [icon, eyebrow, title, note] = formOf(payload)
  const requiresConfirmation = action.requires_confirmation === true
  const cta = payload.cta || (requiresConfirmation && payload.event === ASKS_FIRST && CONFIRM)
  const intent = normalizeCta(cta, { allowedKinds: new Set(['reply', 'navigate']) })
  return { icon, eyebrow, title, note, rows: payload.rows, intent, requiresConfirmation }
}

/** `ownTitle` is the one that the user gave this card in their look. */
export function tuningSummary(payload: Fields, ownTitle: string): Omit<Summary, 'icon'> {
  const version = payload.v15 === true ? cardText(payload.label, 10) : ''
  const creator = cardText(payload.creator_no)
  const extra = cardText(payload.waitlist, 80) || (creator && `创造者 #${creator}`)
  return {
    eyebrow: '我的豆卷',
    title: ownTitle || cardText(payload.title, 30) || '你的豆卷现在是这样的',
    note: [version && `现在是 ${version}`, extra].filter(Boolean).join(' · '),
    rows: listOf(payload.items)
      .map(fieldsOf)
      .map(({ k, v }) => ({ label: cardText(k, 12), value: cardText(v, 60) })),
    intent: { kind: 'navigate', route: 'DoujuanRewrite', params: {}, label: '用一段话改我的豆卷' },
  }
}
