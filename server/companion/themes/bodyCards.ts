import { todayPlan, type WorkoutPlan } from '@/companion/coach/rules/plans'
import type { MealEstimate } from '@/companion/coach/rules/record'
import { dayKey, dayStart, toJin } from '@/companion/coach/rules/units'
import { weeklyReport } from '@/companion/coach/rules/weeklyReport'
import type { Body } from '../context'

// The payloads of the body cards, from the summary that the phone sent. The home chat shows only the
// server's cards, not those that the phone's own tools make.

const BARS = 14

/** `kg` is a weight that the phone has yet to store; the card already counts it as today's. */
export function weightPayload(body: Body, now: number, kg?: number) {
  const weighedToday = body.latestDay === dayKey(now)
  const weights = kg ? [...body.weights.slice(0, weighedToday ? -1 : undefined), kg] : body.weights
  const [before, latest = 0] = [weights.at(-2), weights.at(-1)]
  return {
    jin: toJin(latest),
    vsPrev: before ? toJin(latest - before) : null,
    vsFirst: before && body.firstKg ? toJin(latest - body.firstKg) : null,
    streak: body.streak + (kg && !weighedToday ? 1 : 0),
    bars: weights.slice(-BARS),
    fat: body.fat,
  }
}

export function planPayload(body: Body | null, now: number, { moves, ...plan }: WorkoutPlan = todayPlan(now)) {
  const texts = moves.map(({ name, sets, reps }) => `${name} ${sets > 1 ? `${sets}×` : ''}${reps}`)
  return { ...plan, moves: texts, trained: body?.trainedToday ?? false }
}

/** Today's totals where they are known. `meal` is yet to be stored; the totals already count it. */
export function mealPayload(body: Body | null, meal?: MealEstimate, corrects = false) {
  if (!body || body.todayKcal === null) return { ...meal }
  return {
    ...meal,
    todayKcal: body.todayKcal + (meal?.kcal ?? 0) - (corrects ? body.lastMealKcal : 0),
    todayProtein: (body.todayProtein ?? 0) + (meal?.protein ?? 0) - (corrects ? body.lastMealProtein : 0),
    goalKcal: body.goalKcal,
    goalProtein: body.goalProtein,
  }
}

/** The phone sends the weights without their days: only this week's and those of an unbroken run can be dated. */
export function weekPayload(body: Body, now: number, paused: boolean, mealDays: number) {
  const lastDay = body.latestDay === dayKey(now) ? 0 : -1
  const weights = [...body.weights]
    .reverse()
    .slice(0, Math.max(body.weekDays, body.streak))
    .map((v, daysBack) => ({ v, t: dayStart(now, lastDay - daysBack) }))
  const { days, lostJin, line } = weeklyReport({ weights, paused }, now)
  // Whoever has weighed before would be promised a comparison each week, and never get one.
  const isUndated = days > 0 && lostJin === null && body.weights.length > weights.length
  return { days, lostJin, line: isUndated ? `这周称了 ${days} 天。` : line, trained: body.weekTrained, mealDays }
}
