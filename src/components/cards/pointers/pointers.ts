import { type Fields, fieldsOf, listOf, numberOf } from '@/lib/shape'
import { cardText, entryOf, firstText } from '../common/cardText'
import { buttonTo, CardRoutes, normalizeCta } from '../common/cta'
import type { Summary } from '../common/summary'

// The texts of the cards that lead the user somewhere: to a page, to signing in, to their points.

const SIGN_IN_REASONS: Record<string, string> = {
  customer_memory: '登录后，岚禾才能把你明确要求记住的偏好安全地存到本人账号。',
  claim_promotion: '登录后才能把红包放进你自己的账户。',
}

const SHOWN_ENTRIES = 3

/** Null when the page is none that may be offered. */
export function pageOffer({ route, label, params, cta }: Fields): Summary | null {
  const page = cardText(label, 30) || entryOf(CardRoutes, cardText(route, 30)) || '这个页面'
  const intent = normalizeCta({
    kind: 'navigate',
    route,
    params,
    label: cardText(fieldsOf(cta).label) || `打开${page}`,
  })
  if (!intent) return null
  return {
    icon: '↗',
    eyebrow: 'App 页面',
    title: `要打开${page}吗？`,
    note: '点一下再打开，不会替你提交订单或修改资料。',
    intent,
  }
}

export function signInRequest({ cta, route, title, note, message, reason }: Fields): Summary {
  const label = '去登录'
  return {
    icon: '👤',
    eyebrow: '需要本人操作',
    title: cardText(title, 60) || '登录后继续',
    note: firstText([note, message], 180) || entryOf(SIGN_IN_REASONS, reason) || '验证码和账号确认仍由你本人完成。',
    intent: buttonTo('Register', label, cta || (route && { kind: 'navigate', route, label })),
    tone: 'warm',
  }
}

function pointsText(value: unknown): string {
  const points = numberOf(value)
  return points === null ? cardText(value, 40) : `${points} 分`
}

export function pointsSummary(payload: Fields): Summary {
  const balance = pointsText(payload.balance ?? payload.points ?? payload.available_points ?? payload.available)
  const entries = listOf(payload.entries ?? payload.ledger ?? payload.items).slice(0, SHOWN_ENTRIES)
  return {
    icon: '★',
    eyebrow: '积分账户',
    title: cardText(payload.title, 60) || (balance ? `现有 ${balance}` : '积分摘要'),
    note: firstText([payload.note, payload.description], 180) || '余额和流水以积分账本为准；这里不会执行转赠或抵扣。',
    rows: [
      { label: '可用积分', value: balance },
      { label: '即将到期', value: pointsText(payload.expiring_points ?? payload.expiring) },
      { label: '到期时间', value: firstText([payload.expires_at, payload.expiring_at], 50) },
      ...entries.map(fieldsOf).map((entry) => ({
        label: firstText([entry.label, entry.title, entry.reason], 30) || '积分变动',
        value: pointsText(entry.amount ?? entry.points ?? entry.delta),
      })),
    ],
    intent: buttonTo('Profile', '查看积分明细', payload.cta),
  }
}
