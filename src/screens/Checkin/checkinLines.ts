import type { User } from '@/api/account'
import { maskedPhone } from '@/lib/mobileNumber'
import { cutText } from '@/lib/text'
import { timeOf } from '@/lib/timeOf'
import type { Order, ReviewResult } from './checkin'
import type { Offer } from './offer'

export const LONGEST_TEXT = 300

const STAR_HINTS = ['很失望', '不太行', '一般般', '挺好吃', '超出预期']
const STANDING_PHRASES = ['分量很足', '送得快', '会再来']
const HASHTAGS = '#岚禾LANHE #苇溪庄美食 #北京青岗'
/** A match may begin only where a run of marks begins: a long run inside the text is then read only once. */
const TRAILING_MARKS = /(?<![，。,\s])[，。,\s]+$/

export const valueLine = (cents: number): string =>
  cents >= 100 ? `1 积分 = ${cents / 100} 元` : `${Math.round(100 / cents)} 积分 = 1 元`

export const pointsFor = (offer: Offer, photos: number): number =>
  photos >= 3 ? offer.photo3 : photos > 0 ? offer.photo : offer.text

export function awardLine(offer: Offer, photos: number): string {
  const { photo, photo3, breakfast } = offer
  if (photos >= 3) return `已经 ${photos} 张，能拿最高 ${photo3} 积分`
  if (photos > 0) return `现在能拿 ${photo} 积分${breakfast ? ' + 霸王早餐' : ''}，再加 ${3 - photos} 张拿 ${photo3}`
  return `传一张照片就能拿 ${photo} 积分${breakfast ? '，还送霸王早餐' : ''}，3 张拿 ${photo3}`
}

export const starHint = (stars: number): string => `${STAR_HINTS[stars - 1]}${stars <= 3 ? '，我们会看并联系你' : ''}`

export const phrasesFor = ({ dishes }: Order): string[] => [
  ...new Set(dishes.slice(0, 3).map((dish) => `${dish}很好吃`)),
  ...STANDING_PHRASES,
]

export function withPhrase(text: string, phrase: string): string {
  const before = text.replace(TRAILING_MARKS, '')
  return cutText(before ? `${before}，${phrase}` : phrase, LONGEST_TEXT)
}

/** The text behind the order's kind. */
export function orderLine({ created_at, pickup_no }: Order): string {
  const date = new Date(timeOf(created_at))
  const day = Number.isNaN(date.getTime()) ? '' : `${date.getMonth() + 1}月${date.getDate()}日`
  return ` · ${day} · 取餐号 ${pickup_no}`
}

export function noOrdersLine({ phone, phone_full: full = '' }: User): string {
  const shown = /^1\d{10}$/.test(full) ? maskedPhone(full) : phone
  const who = shown ? `，现在登录的是 ${shown}` : ''
  return `最近 30 天没有能晒的单（晒过的、取消的、没付款的不算）。\n用下单时的手机号登录才看得到${who}。`
}

export function bigLine({ award, status, breakfast }: ReviewResult): string {
  const line = award ? `+${award} 积分` : status === 'public' ? '谢谢！' : '收到了'
  return breakfast ? `${line} + 霸王早餐` : line
}

export function resultMessage({ message, award, points, status }: ReviewResult): string {
  const line = message || '发出去了'
  if (award) return `${line}，现在一共 ${points} 积分`
  return award === 0 && status === 'public' ? `${line}（今天已经领过晒单积分了，明天再晒还有）` : line
}

export const posterText = ({ text }: ReviewResult): string => text || '在岚禾吃到了好东西'

export const copiedText = (result: ReviewResult): string => `${posterText(result)}\n${HASHTAGS}`

export const statusText = (status: string): string =>
  status === 'public' ? '已上墙' : status === 'hidden' ? '没通过' : '审核中'
