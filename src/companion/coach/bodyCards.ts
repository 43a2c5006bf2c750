// What the cards under the coach's answers show.

import { effectivePlan, type WorkoutPlan } from './rules/plans'
import type { MealEstimate, SlimProfile } from './rules/record'
import { dailyTargets, type LeanGoal, leanGoal, todayIntake } from './rules/targets'
import { round1, toJin } from './rules/units'
import { type WeeklyReport, weeklyReport } from './rules/weeklyReport'
import { type BodyState, streak } from './rules/weights'

/** Weights are in jin, except the bars. null: nothing to show. */
export interface WeightPayload {
  jin: number | null
  vsPrev: number | null
  vsFirst: number | null
  streak: number
  /** The last days' weights in kg, oldest first. */
  bars: number[]
  fat: number | null
  /** Points of body fat above the lean target. */
  leanGap: number | null
  leanTarget: number | null
}

export interface PlanPayload extends Pick<WorkoutPlan, 'kind' | 'title' | 'line'> {
  moves: string[]
  trained: boolean
}

/** A meal with the day's totals, the totals alone, or only the request for a photo. */
export interface MealPayload extends Partial<MealEstimate> {
  todayKcal?: number
  todayProtein?: number
  goalKcal?: number | null
  goalProtein?: number | null
  ask?: true
}

/** A report that the server made comes as it was sent, so any field may be missing. */
export interface WeekPayload extends Partial<WeeklyReport> {
  leanGap?: number | null
}

export interface BodyCardPayload {
  'body.weight': WeightPayload
  'body.plan': PlanPayload
  'body.meal': MealPayload
  'body.week': WeekPayload
}

export interface BodyCardEnvelope<Type extends keyof BodyCardPayload = keyof BodyCardPayload> {
  protocol: 'lanhe.actions.v1'
  type: Type
  action_id: string
  payload: BodyCardPayload[Type]
}

export function bodyCard<Type extends keyof BodyCardPayload>(
  type: Type,
  payload: BodyCardPayload[Type],
): BodyCardEnvelope<Type> {
  return { protocol: 'lanhe.actions.v1', type, action_id: `${type}-${Date.now()}`, payload }
}

const BARS = 14

/** null unless the user's goal is "lean" and the body fat is known. */
export const leanOf = ({ data: { profile }, fatNow }: BodyState): LeanGoal | null =>
  profile.goal === 'lean' ? leanGoal(fatNow, profile.sex) : null

const gapOf = (lean: LeanGoal | null) => (lean && !lean.reached ? lean.gap : null)

export function weightCard(state: BodyState) {
  const { sum, weights, fatNow } = state
  const lean = leanOf(state)
  const changes = sum && sum.vsPrev !== null ? { vsPrev: toJin(sum.vsPrev), vsFirst: toJin(sum.vsFirst) } : null
  return bodyCard('body.weight', {
    jin: sum?.jin ?? null,
    vsPrev: changes?.vsPrev ?? null,
    vsFirst: changes?.vsFirst ?? null,
    streak: streak(weights),
    bars: weights.slice(-BARS).map(({ v }) => v),
    fat: fatNow === null ? null : round1(fatNow),
    leanGap: gapOf(lean),
    leanTarget: lean?.target ?? null,
  })
}

/** Without a profile it shows the weekday's plan, also on a lighter day. */
export function planCard(trained: boolean, profile?: SlimProfile) {
  const { moves, ...plan } = effectivePlan(profile)
  const texts = moves.map(({ name, sets, reps }) => `${name} ${sets > 1 ? `${sets}×` : ''}${reps}`)
  return bodyCard('body.plan', { ...plan, moves: texts, trained })
}

/** Today's intake, and what it should be; no targets before the first weigh-in. */
export const todayTotals = ({ data, sum }: BodyState) => ({
  intake: todayIntake(data.meals),
  targets: dailyTargets(sum?.kg, data.profile),
})

/** Today's totals, under the meal that was just logged if there is one. */
export function mealCard(state: BodyState, meal?: MealEstimate) {
  const { intake, targets } = todayTotals(state)
  return bodyCard('body.meal', {
    ...meal,
    todayKcal: intake.kcal,
    todayProtein: intake.protein,
    goalKcal: targets?.kcal ?? null,
    goalProtein: targets?.protein ?? null,
  })
}

export const weekOf = ({ weights, fats, leans, data: { workouts, meals, profile } }: BodyState): WeeklyReport =>
  weeklyReport({ weights, fats, leans, workouts, meals, paused: profile.paused })

export const weekCard = (state: BodyState) => bodyCard('body.week', { ...weekOf(state), leanGap: gapOf(leanOf(state)) })
