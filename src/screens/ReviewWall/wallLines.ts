/*
 * Turns the wall's statistics and single reviews into short display texts, without state or side
 * effects. While the statistics are null, the figures show a dash, the chips are an empty list and
 * the subline falls back to a general phrase.
 */
import type { WallReview, WallStats } from '@/api/reviewWall'

export const REAL_ORDER = '✓ 真实下单'

export const REPORT_REASONS = ['不是真实的', '广告或二维码', '不文明、骂人', '侵犯隐私', '其它']

const UNKNOWN = '—'

/**
 * `2024-05-03` gives `5月3日`, since parseInt drops the leading zeros. A text without exactly three
 * parts, or with a month or day that is zero or no number, gives an empty string.
 */
function dayText(day: string): string {
  const parts = day.split('-')
  const [, month, date] = parts.map((part) => Number.parseInt(part, 10))
  return parts.length === 3 && month && date ? `${month}月${date}日` : ''
}

export const whoLine = ({ name, kind, order_day }: WallReview): string => [name, kind, dayText(order_day)].join(' · ')

/**
 * Zero orders show as `0`, but an average of zero shows as the dash, because `avg_stars` is tested
 * for truth.
 */
export const figuresOf = (stats: WallStats | null) => [
  { label: '单真实下单', value: stats ? String(stats.orders) : UNKNOWN },
  { label: '位客人晒了', value: stats ? String(stats.reviews) : UNKNOWN },
  { label: '平均星级', value: stats?.avg_stars ? stats.avg_stars.toFixed(1) : UNKNOWN },
]

export const chipsOf = (stats: WallStats | null): { id: string; label: string }[] =>
  stats?.dishes.length
    ? [{ id: '', label: '全部' }, ...stats.dishes.map(({ id, name, n }) => ({ id, label: n ? `${name} ${n}` : name }))]
    : []

export function postSubline(stats: WallStats | null): string {
  if (!stats?.award) return '送积分抵钱'
  return stats.breakfast ? '送积分 + 霸王早餐' : `带图送 ${stats.award.photo} 积分 · 3 张以上 ${stats.award.photo3}`
}
