import { digitsOf } from '@/lib/mobileNumber'
import { isDiscount, toTheCent } from '@/lib/money'
import { type Fields, fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'
import { shortened } from '@/lib/shortened'
import { deliveryIn } from '@/services/ordering/cartItems'
import { memberPriceYuan } from '@/services/ordering/pricing'
import { cardText, entryOf, firstText, yuanText } from '../common/cardText'
import { buttonTo } from '../common/cta'
import type { Summary } from '../common/summary'

// What the cards on the way to a meal say: a dish to choose, the basket, the order, the address.

const PLATE = '🍽\ufe0f'
const UNPRICED = '价格待定'
const LONGEST_ADDRESS = 34

const OrderStatusLabels: Record<string, string> = {
  placed: '已下单',
  making: '制作中',
  ready: '可以取餐',
  done: '已完成',
  delivering: '配送中',
  delivered: '已送达',
  cancelled: '已取消',
}

function pictureAddress(address: string, base: string): string {
  if (!address || /^(https?|data|file):/i.test(address)) return address
  return base + (address.startsWith('/') ? address : `/${address}`)
}

export function choiceOf(item: Fields, base: string) {
  const id = textOf(item.id)
  const name = firstText([item.name, id])
  const price = numberOf(item.price)
  return {
    id,
    name,
    emoji: cardText(item.emoji) || PLATE,
    address: pictureAddress(textOf(item.image).trim() || textOf(item.image_url).trim(), base),
    photoKey: textOf(item.image_key) || id,
    /** Null where `priceText` stands in place of a price tag. */
    price: price !== null && price > 0 ? price : null,
    priceText: cardText(item.price_text) || yuanText(price) || UNPRICED,
    description: cardText(item.description),
    ingredients: listOf(item.ingredients)
      .map((ingredient) => cardText(ingredient))
      .filter(Boolean)
      .join('、'),
    warning: cardText(item.warning),
    reply: cardText(item.reply_text) || `我要${name}`,
  }
}

export type Choice = ReturnType<typeof choiceOf>

export interface ItemRow {
  key: number
  name: string
  qty: number
  /** Empty for a line without a price. */
  amount: string
}

const qtyOf = (line: Fields) => numberOf(line.qty) || 1

function listAmount(line: Fields): number | null {
  const price = numberOf(line.price)
  return numberOf(line.line_total) ?? (price === null ? null : toTheCent(price * qtyOf(line)))
}

/** What a member pays for each line; null unless that is known of every one. */
function memberAmounts(lines: Fields[], rate: number | null): number[] | null {
  const priced = lines.length > 0 && lines.every(({ price }) => (numberOf(price) ?? 0) > 0)
  if (!priced || !isDiscount(rate)) return null
  return lines.map((line) => toTheCent(memberPriceYuan(numberOf(line.price), rate, textOf(line.id)) * qtyOf(line)))
}

const itemRows = (lines: Fields[], amounts: (number | null)[] = lines.map(listAmount)): ItemRow[] =>
  lines.map((line, key) => ({
    key,
    name: `${cardText(line.emoji) || PLATE} ${firstText([line.name, line.id])}`,
    qty: qtyOf(line),
    amount: yuanText(amounts[key]),
  }))

const linesIn = (items: unknown) => listOf(items).filter(isFields)

/** `memberRate` is null for a guest. At the checkout the server's sum is the one that counts. */
export function basketOf(payload: Fields, checkout: boolean, memberRate: number | null) {
  const lines = linesIn(payload.items)
  const member = checkout ? null : memberAmounts(lines, memberRate)
  return {
    title: cardText(payload.title) || (checkout ? '核对订单' : '篮子里又添了点'),
    items: itemRows(lines, member ?? undefined),
    totalLabel: member ? '会员价合计' : checkout ? '应付合计' : '当前合计',
    total: member
      ? yuanText(toTheCent(member.reduce((sum, amount) => sum + amount, 0)))
      : cardText(payload.total_text) || yuanText(payload.total) || UNPRICED,
    intent: buttonTo('Cart', checkout ? '选好了，去买单' : '看看豆卷拎的篮子', payload.cta),
  }
}

export function orderSummary(payload: Fields): Summary & { items: ItemRow[] } {
  const order = fieldsOf(payload.order)
  const status = firstText([order.status, payload.status], 30)
  return {
    icon: '✓',
    eyebrow: '订单状态',
    title: cardText(payload.title, 60) || '订单已创建',
    note: cardText(payload.note, 180) || '订单已经进入门店系统，可以在进度页继续查看。',
    rows: [
      { label: '取餐号', value: firstText([order.pickup_no, payload.pickup_no], 30) },
      { label: '订单号', value: firstText([order.id, payload.order_id], 40) },
      { label: '状态', value: entryOf(OrderStatusLabels, status) ?? status },
      {
        label: '合计',
        value: firstText([payload.total_text, order.total_text], 50) || yuanText(payload.total ?? order.total),
      },
    ],
    items: itemRows(linesIn(order.items ?? payload.items)),
    intent: buttonTo('Pickup', '查看取餐进度', payload.cta, { order }),
    tone: 'green',
  }
}

/** Unlike `maskedPhone`, for any number that the server sends: one that is no mobile number shows less of its end. */
const maskedContact = (phone: string) =>
  phone && `${phone.slice(0, 3)}****${phone.slice(phone.length === 11 ? -4 : -2)}`

/** Without the number of the door, which is the last one in it. */
const maskedAddress = (address: string) => shortened(address.replace(/\d{2,}(?=\D*$)/, '****'), LONGEST_ADDRESS)

/** The card stays in the chat for anyone to see, so only its button carries the details in full. */
export function deliverySummary(payload: Fields): Omit<Summary, 'icon'> {
  const details = deliveryIn(payload)
  const contact = firstText([details.contact, details.contact_name, details.name], 20)
  const phone = digitsOf(firstText([details.phone, details.mobile], 24)).slice(0, 11)
  const address = firstText([details.address, details.addr], 180)
  const missing = [!contact && '收货人', !phone && '手机号', !address && '详细地址'].filter(Boolean)
  const backToCart = [fieldsOf(fieldsOf(payload.cta).params), payload].some(({ returnTo }) => returnTo === 'Cart')
  return {
    eyebrow: '外卖信息',
    title: cardText(payload.title, 60) || '核对联系人和地址',
    note: missing.length
      ? `还缺${missing.join('、')}，进入外卖页补全后再确认。`
      : '信息只会先填进外卖页；你核对并点确认前，不会保存或提交。',
    rows: [
      { label: '收货人', value: contact },
      { label: '手机号', value: maskedContact(phone) },
      { label: '送到', value: maskedAddress(address), lines: 3 },
    ],
    intent: buttonTo('Delivery', '去核对地址', payload.cta, {
      prefill: { contact, phone, address },
      ...(backToCart && { returnTo: 'Cart' }),
    }),
    requiresConfirmation: true,
    tone: 'warm',
  }
}
