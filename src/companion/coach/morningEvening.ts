import { petText } from '@/companion/mascot/activity'
import type { Someone } from '@/services/account/identity'
import { weekOf } from './bodyCards'
import { bodyState } from './bodyState'
import { eveningRecap, morningBodyLine } from './rules/lines'
import { isMonday } from './rules/units'
import type { WeeklyReport } from './rules/weeklyReport'

/** The coach's part of the morning screen. Mondays bring the report, also while the coaching is paused. */
export async function morningBody(user: Someone): Promise<{ line: string; week: WeeklyReport | null }> {
  const state = await bodyState(user)
  const { profile } = state.data
  const now = Date.now()
  return {
    line: petText(morningBodyLine(profile, now, state.sum?.today)),
    week: profile.goal && isMonday(now) ? weekOf(state) : null,
  }
}

/** The day in one line; empty when there is nothing to say. */
export async function eveningBody(user: Someone): Promise<string> {
  const { data, sum } = await bodyState(user)
  return petText(eveningRecap(data.profile, data.meals, data.workouts, sum?.kg))
}
