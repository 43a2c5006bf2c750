import type { User } from '@/api/account'
import type { FaceLogLine } from '@/companion/mascot/faceLog'
import { isDiscount, zheOf } from '@/lib/money'
import { numberOf } from '@/lib/shape'

const RECENT_LINES = 3

/** "会员 · 全场 7 折 · 积分 120", as far as that is known. */
export function memberLine({ member_discount_rate, points }: Omit<User, 'id'>): string {
  const rate = numberOf(member_discount_rate)
  return ['会员', isDiscount(rate) && `全场 ${zheOf(rate)} 折`, numberOf(points) !== null && `积分 ${points}`]
    .filter(Boolean)
    .join(' · ')
}

/** The last few things that the user said, newest first, each once. */
export function recentLines(log: FaceLogLine[]): string[] {
  const said = log.filter(({ who }) => who === 'me').map(({ text }) => text)
  return [...new Set(said.reverse())].slice(0, RECENT_LINES)
}
