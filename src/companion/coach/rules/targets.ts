import { numberOf } from '@/lib/shape'
import type { Goal, MealEntry, MealEstimate, Sex, SlimProfile } from './record'
import { isMinor, underweight } from './refusal'
import { onDay, round1 } from './units'

/** In the order of the pickers. The deficit is kcal a day, the protein grams for each kg of body weight. */
export const GOAL_KINDS = {
  cut: { name: '减脂', deficit: 500, protein: 1.6 },
  lean: { name: '练出薄肌', deficit: 300, protein: 1.8 },
  keep: { name: '保持', deficit: 0, protein: 1.4 },
} as const satisfies Record<Goal, unknown>

/** The body fat, in percent, at which a goal is reached. */
export const GOALS = { lean: { m: 15, f: 22 } } as const

export const isGoal = (value: unknown): value is Goal => typeof value === 'string' && Object.hasOwn(GOAL_KINDS, value)

export const goalKind = (goal: unknown) => GOAL_KINDS[isGoal(goal) ? goal : 'cut']

export interface DailyTargets {
  kcal: number
  protein: number
  deficit: number
}

/** A day of sitting and some walking, as a multiple of the need at rest. */
const ACTIVITY_FACTOR = 1.4

/** What a body needs at rest, by Mifflin–St Jeor, or by a rule of thumb while height or age is unknown. */
function restingKcal(kg: number, { heightCm, age, sex }: SlimProfile): number {
  if (!(heightCm && heightCm > 0 && age && age > 0)) return kg * 22
  return 10 * kg + 6.25 * heightCm - 5 * age + (sex === 'f' ? -161 : 5)
}

/** No goal counts as losing weight. A minor, or someone underweight, is never asked to eat less, whatever is stored. */
export function dailyTargets(kg: number | null | undefined, profile: SlimProfile = {}): DailyTargets | null {
  if (!(kg && kg > 0)) return null
  const { deficit, protein } = goalKind(isMinor(profile) || underweight(profile, kg) ? 'keep' : profile.goal)
  const least = profile.sex === 'f' ? 1200 : 1500
  const kcal = Math.round((restingKcal(kg, profile) * ACTIVITY_FACTOR - deficit) / 50) * 50
  return { kcal: Math.max(least, kcal), protein: Math.round(kg * protein), deficit }
}

export interface Intake {
  kcal: number
  protein: number
  count: number
}

export function todayIntake(meals: readonly MealEntry[], now = Date.now()): Intake {
  const today = onDay(meals, now)
  const total = (part: 'kcal' | 'protein') => today.reduce((sum, meal) => sum + (numberOf(meal[part]) ?? 0), 0)
  return { kcal: total('kcal'), protein: total('protein'), count: today.length }
}

export interface MealVerdict {
  level: 'ok' | 'over' | 'good'
  line: string
}

/** `intake` is today's, with this meal in it. */
export function mealVerdict(meal: MealEstimate, intake: Intake, targets: DailyTargets | null): MealVerdict {
  if (!targets) return { level: 'ok', line: '记下了！告诉豆卷体重，就能帮你算一天该吃多少。' }
  const left = targets.kcal - intake.kcal
  if (left < -200) {
    return { level: 'over', line: '今天吃得有点多了，没关系——晚上散步 40 分钟，明天早饭清淡点就回来了。' }
  }
  const room = `今天还能吃约 ${Math.max(0, left)} 大卡`
  if (meal.protein >= 25) return { level: 'good', line: `这顿蛋白质够了，很棒！${room}。` }
  const short = targets.protein - intake.protein
  const advice = short > 0 ? `，蛋白质还差 ${Math.round(short)} 克——下顿加个鸡蛋、一块肉或一杯牛奶` : ''
  return { level: 'ok', line: `${room}${advice}。` }
}

/** In percent of body fat. */
export interface LeanGoal {
  target: number
  now: number
  gap: number
  reached: boolean
}

export function leanGoal(fat: number | null | undefined, sex?: Sex | null): LeanGoal | null {
  if (!(fat && fat > 0)) return null
  const target = GOALS.lean[sex === 'f' ? 'f' : 'm']
  const gap = Math.max(0, round1(fat - target))
  return { target, now: round1(fat), gap, reached: gap <= 0 }
}

/** The mark to store next, one percent lower, with the line that celebrates it. The very first has no line. */
export function fatMilestone(
  fat: number | null | undefined,
  mark?: number | null,
): { mark: number; line: string } | null {
  if (!(fat && fat > 0)) return null
  if (!mark) return { mark: Math.ceil(fat), line: '' }
  const next = mark - 1
  return fat < next ? { mark: next, line: `体脂掉到 ${next}% 以下啦！又少了一个点，薄肌在向主人招手。` } : null
}
