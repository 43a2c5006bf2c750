import { aiConsentLoaded } from '@/api/consent'
import { fetchMenu, getMenuRate, type MenuItem } from '@/api/menu'
import type { DineMode } from '@/constants/dineMode'
import { cart } from '@/services/ordering/cart'
import { unheardLine } from '../leftToModel'
import type { MessageContent } from './messages'

const OPEN_THE_MENU = '点左上角 ☰ 里的「菜单点餐」选菜'
const TO_CHAT = '想跟豆卷聊，点一下「好的，开始聊」，再说一遍就行。'
const NOT_UNDERSTOOD = '没开豆卷 AI，我看不懂你说的。'
const TO_ORDER = '想让豆卷帮你点，在弹出来的窗口点「好的，开始聊」，再说一遍。'

const dishesFor = (mode: DineMode): Promise<MenuItem[]> =>
  fetchMenu(mode).then(
    ({ items }) => items ?? [],
    () => [],
  )

function wording(hasDishes: boolean, matched: boolean): string {
  if (!aiConsentLoaded())
    return hasDishes ? `菜都在这，点一下进去加到购物车。${TO_CHAT}` : `${OPEN_THE_MENU}；${TO_CHAT}`
  if (matched) return '没开豆卷 AI，我先在菜单里帮你找到了，点一下进去加到购物车：'
  return `${NOT_UNDERSTOOD}${hasDishes ? '菜都在这，点一下进去加到购物车' : OPEN_THE_MENU}；${TO_ORDER}`
}

/** Without the consent to the AI the words stay on the phone, which can still look for them in the menu. */
export async function menuAnswer(text: string): Promise<MessageContent> {
  const answer = unheardLine(text, NOT_UNDERSTOOD)
  if (answer !== NOT_UNDERSTOOD) return { text: answer }

  const { dineMode } = cart.getSnapshot()
  let dishes = await dishesFor(dineMode)
  if (!dishes.length && dineMode !== 'dine_in') dishes = await dishesFor('dine_in')

  const words = text.replace(/\s/g, '')
  const matches = dishes.filter(
    ({ name }) => name && (words.includes(name) || (words.length >= 2 && name.includes(words))),
  )
  return {
    text: wording(dishes.length > 0, matches.length > 0),
    ...(dishes.length > 0 && { menu: matches.length ? matches : dishes, menuRate: getMenuRate() }),
  }
}
