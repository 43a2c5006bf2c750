import type { ActionEnvelope } from '@/api/companion'
import type { Origin } from '@/companion/turn/localAnswers'
import { targetOf } from '@/companion/turn/target'
import { type Fields, fieldsOf } from '@/lib/shape'
import type { RouteName } from '@/services/navigation'
import { cardText } from './cardText'

/** The routes that a reply's button may name, with their page names. `MapNav` is no screen but the phone's map. */
export const CardRoutes = {
  Menu: '看图点餐',
  DoujuanFace: '豆卷',
  Profile: '我的',
  Cart: '购物车',
  Pickup: '取餐进度',
  Register: '登录注册',
  About: '关于岚禾',
  Delivery: '外卖到家',
  Checkin: '晒单领积分',
  Live: '店里现场',
  Gallery: '岚禾图库',
  DishDetail: '菜品详情',
  SharePoster: '晒单赚积分',
  Legal: '法务说明',
  InfoList: '合规清单',
  MapNav: '地图导航',
  MemberCard: '会员卡',
  BlockedUsers: '已拉黑用户',
  StoredValueAgreement: '会员储值协议',
  WritingHome: '写作广场',
  WritingEditor: '说给豆卷听',
  WritingMine: '我的文字',
  WritingAvatar: '做一个你',
} satisfies Partial<Record<RouteName | 'MapNav', string>>

export type CardRoute = keyof typeof CardRoutes

/** Pages that a card itself leads to. No reply can name them. */
export type OwnPage = 'DoujuanRewrite' | 'DoujuanSlim'

export const isOwnPage = (route: string): route is OwnPage => route === 'DoujuanRewrite' || route === 'DoujuanSlim'

export type ActionCta = { label: string } & (
  | { kind: 'reply'; text: string }
  | { kind: 'navigate'; route: RouteName | 'MapNav'; params: Fields }
  | { kind: 'claim' | 'open_promo' }
)

/** What a press on a card does is the screen's business. A button whose handler is missing is not drawn. */
export interface CardHandlers {
  /** Sends words as the user's next utterance. */
  onSendText?: (text: string, origin?: Origin) => void
  onNavigate?: (route: string, params?: Fields) => void
  /**
   * Opens the page of a tuning card or a body card; when absent, `onNavigate` gets these routes. A screen whose
   * `onNavigate` refuses them must give this, or the buttons of these cards do nothing.
   */
  onOpenOwnPage?: (route: OwnPage, params?: Fields) => void
  onOpenPromo?: (action: ActionEnvelope) => void
  onClaimPromo?: (promo: Fields, action: ActionEnvelope) => void
}

/** A card sends every route to `onNavigate`; `ActionCard` sees to those that go another way. */
export interface CardProps extends Omit<CardHandlers, 'onOpenOwnPage'> {
  action: ActionEnvelope
}

interface Allowed {
  allowedKinds?: ReadonlySet<ActionCta['kind']>
  allowedRoutes?: ReadonlySet<CardRoute>
}

const DEFAULT_LABELS = { reply: '就这样说', navigate: '打开页面', claim: '领取', open_promo: '查看' }

const isKey = <Key extends string>(table: Record<Key, string>, word: string): word is Key => Object.hasOwn(table, word)

/** The button that a payload asks for, or null when it asks for something that this card must not do. */
export function normalizeCta(cta: unknown, { allowedKinds, allowedRoutes }: Allowed = {}): ActionCta | null {
  const given = fieldsOf(cta)
  const kind = cardText(given.kind, 20)
  if (!isKey(DEFAULT_LABELS, kind) || allowedKinds?.has(kind) === false) return null
  const label = cardText(given.label, 24) || DEFAULT_LABELS[kind]
  if (kind === 'reply') {
    const text = cardText(given.text, 120)
    return text ? { kind, text, label } : null
  }
  if (kind !== 'navigate') return { kind, label }
  const route = cardText(given.route, 30)
  if (!isKey(CardRoutes, route) || allowedRoutes?.has(route) === false) return null
  const params = fieldsOf(given.params)
  if (route === 'MapNav') return { kind, route, params, label }
  const target = targetOf({ route, params }, [route])
  return target && { kind, route: target.route, params: target.params ?? {}, label }
}

/**
 * The button of a card that leads to one page only: the payload's, or without one the card's own.
 * `params` takes the place of what the payload's button carries.
 */
export function buttonTo(route: CardRoute, label: string, cta: unknown, params?: Fields): ActionCta | null {
  const asked = cta ? fieldsOf(cta) : { kind: 'navigate', route, label }
  return normalizeCta(params ? { ...asked, params } : asked, {
    allowedKinds: new Set(['navigate']),
    allowedRoutes: new Set([route]),
  })
}
