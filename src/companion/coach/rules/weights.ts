import { numberOf } from '@/lib/shape'
import type { SlimRecord } from './record'
import { dayKey, dayStart, round1, toJin, variant } from './units'

/** A weigh-in, or a sample from the phone's health store. */
export interface Reading {
  t: number
  v: number
  fix?: boolean
}

export interface DayPoint extends Reading {
  day: string
}

/** One point for each day, oldest first: a correction, else the earliest, which is the one on an empty stomach. */
export function byDay(...lists: (readonly Reading[] | null | undefined)[]): DayPoint[] {
  const days = new Map<string, DayPoint>()
  for (const reading of lists.flatMap((list) => list ?? [])) {
    const t = numberOf(reading.t) ?? 0
    const v = numberOf(reading.v) ?? 0
    if (t <= 0 || v <= 0) continue
    const point = { t, v, day: dayKey(t), fix: Boolean(reading.fix) }
    const held = days.get(point.day)
    if (!held || (point.fix === held.fix ? t < held.t : point.fix)) days.set(point.day, point)
  }
  return [...days.values()].sort((a, b) => a.t - b.t)
}

/** Lean mass as measured; without that, worked out for each day that has both a weight and a body fat. */
export function deriveLean(weights: DayPoint[], fats: DayPoint[], leans: DayPoint[] = []): DayPoint[] {
  if (leans.length > 0) return leans
  const kgOn = new Map(weights.map(({ day, v }) => [day, v]))
  return fats.flatMap(({ t, day, v: fat }) => {
    const kg = kgOn.get(day)
    return kg ? [{ t, day, v: round1(kg * (1 - fat / 100)) }] : []
  })
}

/** The latest weight, and its changes in kg. */
export interface WeightSummary {
  kg: number
  jin: number
  today: boolean
  at: number
  /** null for the very first weigh-in. */
  vsPrev: number | null
  vsFirst: number
  firstAt: number
  count: number
}

export function weightSummary(points: DayPoint[], now = Date.now()): WeightSummary | null {
  const [first, before, last] = [points[0], points.at(-2), points.at(-1)]
  if (!first || !last) return null
  return {
    kg: last.v,
    jin: toJin(last.v),
    today: last.day === dayKey(now),
    at: last.t,
    vsPrev: before ? round1(last.v - before.v) : null,
    vsFirst: round1(last.v - first.v),
    firstAt: first.t,
    count: points.length,
  }
}

/** Days in a row with a point. Not having weighed yet today breaks nothing. */
export function streak(points: DayPoint[], now = Date.now()): number {
  const days = new Set(points.map((point) => point.day))
  const skipped = days.has(dayKey(now)) ? 0 : 1
  let count = 0
  while (days.has(dayKey(dayStart(now, -skipped - count)))) count++
  return count
}

export interface HealthSamples {
  weight: Reading[]
  fat: Reading[]
  lean: Reading[]
}

/** The view of the record from which every answer of the coach starts. */
export interface BodyState {
  data: SlimRecord
  weights: DayPoint[]
  fats: DayPoint[]
  leans: DayPoint[]
  sum: WeightSummary | null
  fatNow: number | null
}

export function stateOf(data: SlimRecord, samples?: HealthSamples | null, now = Date.now()): BodyState {
  const weights = byDay(samples?.weight, data.weights)
  const fats = byDay(samples?.fat)
  const leans = deriveLean(weights, fats, byDay(samples?.lean))
  return { data, weights, fats, leans, sum: weightSummary(weights, now), fatNow: fats.at(-1)?.v ?? null }
}

const LIGHTER = [
  '又轻了 {d} 斤！主人好厉害，豆卷给你鼓掌～',
  '掉了 {d} 斤！昨天的饭没白忍，今天也一起加油。',
  '{d} 斤没了！照这样，过年穿衣服都松了。',
]
const HEAVIER = [
  '多了 {d} 斤，没事的——喝水、吃咸了都会这样，不是胖了。今天照常就好。',
  '涨了 {d} 斤，豆卷陪你，看一周不看一天，咱们稳稳的。',
  '{d} 斤而已，可能是昨晚吃得晚。今天早点吃晚饭，明天再看。',
]
const SAME = ['跟昨天一样，稳住就是赢。肌肉在长的时候秤会偷懒。', '没变也很好，说明主人守住了。今天多走两步？']

export function weighLine(summary: WeightSummary | null, seed = Date.now()): string {
  if (!summary) return '早上起来、上完厕所称一下，把数告诉豆卷，或者让秤自动同步过来。'
  const { vsPrev } = summary
  if (vsPrev === null) return '第一次称！豆卷记下了，从今天起陪主人一起变轻。'
  const lines = vsPrev <= -0.05 ? LIGHTER : vsPrev >= 0.05 ? HEAVIER : SAME
  return variant(lines, seed).replace('{d}', String(toJin(Math.abs(vsPrev))))
}
