import type { Entry } from './record'
import { dayKey, dayStart, round1, toJin } from './units'
import type { Reading } from './weights'

export interface Trend {
  now: number
  /** Against the last value before this week; null without one. */
  diff: number | null
}

export interface WeeklyReport {
  /** Days with a weigh-in. */
  days: number
  /** How much lighter this week was than the one before, on average; null unless both have a weigh-in. */
  lostJin: number | null
  trained: number
  mealDays: number
  fat: Trend | null
  lean: Trend | null
  line: string
}

export interface WeekData {
  weights?: Reading[]
  fats?: Reading[]
  leans?: Reading[]
  workouts?: Entry[]
  meals?: Entry[]
  paused?: boolean
}

const between = (points: Reading[], from: number, to: number) => points.filter(({ t }) => t >= from && t < to)

const average = (points: Reading[]) => points.reduce((sum, { v }) => sum + v, 0) / points.length

function trend(points: Reading[], weekStart: number): Trend | null {
  const last = points.at(-1)
  if (!last) return null
  const before = between(points, 0, weekStart).at(-1)
  return { now: round1(last.v), diff: before ? round1(last.v - before.v) : null }
}

function weekLine(lostJin: number | null, days: number, paused?: boolean): string {
  if (lostJin === null) {
    if (days > 0) return `这周称了 ${days} 天，下周就能看出变化啦。`
    return paused ? '这周没称过，不催你；想看的时候再称。' : '这周还没称过，明早称一下？'
  }
  if (lostJin > 0) return `这周平均比上周轻了 ${lostJin} 斤，稳稳的。`
  if (lostJin < 0) return `这周平均多了 ${-lostJin} 斤，别泄气——看看哪几顿吃晚了，下周咱们改一个就行。`
  return '这周跟上周差不多，稳住了。下周多练一次力量试试。'
}

/** The week is today and the six calendar days before it; the summary for the server counts 7 × 24 hours instead. */
export function weeklyReport(
  { weights = [], fats = [], leans = [], workouts = [], meals = [], paused }: WeekData,
  now = Date.now(),
): WeeklyReport {
  const start = dayStart(now, -6)
  const week = between(weights, start, dayStart(now, 1))
  const weekBefore = between(weights, dayStart(now, -13), start)
  const lostJin = week.length > 0 && weekBefore.length > 0 ? toJin(average(weekBefore) - average(week)) : null
  return {
    days: week.length,
    lostJin,
    trained: workouts.filter(({ t }) => t >= start).length,
    mealDays: new Set(meals.filter(({ t }) => t >= start).map(({ t }) => dayKey(t))).size,
    fat: trend(fats, start),
    lean: trend(leans, start),
    line: weekLine(lostJin, week.length, paused),
  }
}
