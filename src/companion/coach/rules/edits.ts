// Every change that is made to the record, by voice, by the server's tools or on the coach screen.
// Each gives a new record and leaves the old one as it is: the store needs both to tell what changed.

import { numberOf, textOf } from '@/lib/shape'
import type { MealEntry, MealEstimate, SlimProfile, SlimRecord, WeightEntry, WorkoutEntry } from './record'
import { dayKey, HOUR_MS, onDay } from './units'

/** How long a meal can be corrected. */
const MEAL_FRESH_MS = 6 * HOUR_MS
/** "Done" said again within this time means the same workout. */
const SAME_WORKOUT_MS = 1.5 * HOUR_MS

/** A field given as undefined is removed when the record is saved. */
export const withProfile = (record: SlimRecord, fields: SlimProfile): SlimRecord => ({
  ...record,
  profile: { ...record.profile, ...fields },
})

/** The new weight replaces the other weigh-ins of its day. */
export function withWeight(record: SlimRecord, weight: WeightEntry): SlimRecord {
  const day = dayKey(weight.t)
  return { ...record, weights: [...record.weights.filter(({ t }) => dayKey(t) !== day), weight] }
}

/** A meal as it is stored, from whatever the server or a photo check made of it. */
export const mealOf = (meal: { what?: unknown; kcal?: unknown; protein?: unknown }): MealEstimate => ({
  what: textOf(meal.what) || '一顿饭',
  kcal: Math.round(numberOf(meal.kcal) ?? 0),
  protein: Math.round(numberOf(meal.protein) ?? 0),
})

/** The meal that 刚才那顿 means. */
export const recentMeal = ({ meals }: SlimRecord, now: number): MealEntry | undefined =>
  meals.filter(({ t }) => now - t < MEAL_FRESH_MS).at(-1)

/** Adds a meal, or puts it in the place and at the time of the meal that it corrects. */
export const withMeal = (record: SlimRecord, meal: MealEntry, corrected?: MealEntry): SlimRecord => ({
  ...record,
  meals: corrected
    ? record.meals.map((old) => (old === corrected ? { ...meal, t: old.t } : old))
    : [...record.meals, meal],
})

export const withoutMeal = (record: SlimRecord, meal: MealEntry): SlimRecord => ({
  ...record,
  meals: record.meals.filter((other) => other !== meal),
})

export const trainedToday = ({ workouts }: SlimRecord, now: number) => onDay(workouts, now).length > 0

export const justTrained = ({ workouts }: SlimRecord, now: number) =>
  workouts.some(({ t }) => now - t < SAME_WORKOUT_MS)

export const withWorkout = (record: SlimRecord, workout: WorkoutEntry): SlimRecord => ({
  ...record,
  workouts: [...record.workouts, workout],
})

/** null unless the last workout is of today. */
export function withoutLastWorkout(record: SlimRecord, now: number): SlimRecord | null {
  const last = record.workouts.at(-1)
  return last && dayKey(last.t) === dayKey(now) ? { ...record, workouts: record.workouts.slice(0, -1) } : null
}
