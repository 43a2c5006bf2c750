// The body record: all that the coach knows about one user. Times are ms, weights kg, energy kcal, protein g.

export type Goal = 'cut' | 'lean' | 'keep'
export type Sex = 'm' | 'f'

export interface DndRecord {
  since: number
  /** For how long the user asked. After that a check-in is due; the quiet lasts until the user comes back. */
  days: number
  /**
   * What was on before, to be restored. The two reminders belong to the phone and remember it themselves; only earlier
   * versions noted them here.
   */
  prev: { paused: boolean; slimRemind?: boolean; bedOn?: boolean }
  /** How often the user asked for quiet again meanwhile. */
  repeated: number
}

export interface SlimProfile {
  goal?: Goal | null
  sex?: Sex | null
  heightCm?: number | null
  /** The user answered or skipped the question about their height. */
  heightAsked?: boolean
  age?: number | null
  ageAsked?: boolean
  /** When the coach last insisted on the age. */
  agePending?: number
  paused?: boolean
  healthOn?: boolean
  /** When a goal was first refused for being underweight. Written once, never renewed. */
  bmiRefusedAt?: number
  /** The day on which the user asked for a lighter workout. */
  lightDay?: string
  /** Body numbers may leave the phone only when this is exactly true. */
  cloudBodyConsent?: boolean
  shareBody?: boolean
  /** The last whole percent of body fat that was celebrated. */
  fatMark?: number
  dnd?: DndRecord | null
  /** For each key, the merge sequence of the last write that changed it. Only the store uses it. */
  _gen?: Record<string, number>
}

export interface Entry {
  t: number
  /** The id of the companion's action that wrote it, by which a retry finds its own earlier write. */
  eid?: string
}

export interface WeightEntry extends Entry {
  v: number
  /** The user corrected the day's value. */
  fix?: boolean
}

export interface MealEstimate {
  what: string
  kcal: number
  protein: number
}

export interface MealEntry extends Entry, MealEstimate {}

export interface WorkoutEntry extends Entry {
  /** "strength", "cardio", "walk", or what the server named. */
  kind: string
}

/** Its lists run from the oldest entry to the newest. */
export interface SlimRecord {
  profile: SlimProfile
  weights: WeightEntry[]
  meals: MealEntry[]
  workouts: WorkoutEntry[]
  /** What is stored could not be read: this record stands in for it, empty, and can't be saved. */
  readFailed?: boolean
}

export const emptyRecord = (): SlimRecord => ({ profile: {}, weights: [], meals: [], workouts: [] })
