import { type Fields, fieldsOf, isFields, numberOf, reshaped, textOf } from '@/lib/shape'
import { emptyRecord, type SlimRecord } from '../rules/record'

// A stored body record as the rules and the screens may trust it. Fields that this version doesn't know
// are kept, or the next save would lose them.

const oneOf =
  (...known: string[]) =>
  (value: unknown) =>
    known.find((one) => one === value) ?? null

const PROFILE_FIELDS = {
  goal: oneOf('cut', 'lean', 'keep'),
  sex: oneOf('m', 'f'),
  heightCm: numberOf,
  age: numberOf,
  fatMark: numberOf,
  dnd: (dnd: unknown) => (isFields(dnd) ? dnd : null),
  _gen: fieldsOf,
}

/** An entry without a time belongs to no day. */
const dated = (list: unknown[]): (Fields & { t: number })[] =>
  list.map(fieldsOf).flatMap((entry) => {
    const t = numberOf(entry.t)
    return t === null ? [] : [{ ...entry, t }]
  })

/** null for what is not a body record. */
export function shapeRecord(value: unknown): SlimRecord | null {
  if (value === null) return emptyRecord()
  if (!isFields(value)) return null
  const profile = value.profile ?? {}
  const lists = [value.weights, value.meals, value.workouts].map((list) => list ?? [])
  if (!isFields(profile) || !lists.every(Array.isArray)) return null
  const [weights = [], meals = [], workouts = []] = lists.map(dated)
  return {
    profile: reshaped(profile, PROFILE_FIELDS),
    weights: weights.map((weight) => ({ ...weight, v: numberOf(weight.v) })).filter(({ v }) => v !== null),
    meals: meals.map((meal) => ({
      ...meal,
      what: textOf(meal.what),
      kcal: numberOf(meal.kcal) ?? 0,
      protein: numberOf(meal.protein) ?? 0,
    })),
    workouts: workouts.map((workout) => ({ ...workout, kind: textOf(workout.kind) })),
  } as SlimRecord
}
