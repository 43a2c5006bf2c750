import type { MealCheckBody } from '@/api/companion'
import { todayTotals } from '@/companion/coach/bodyCards'
import { mealOf, withMeal } from '@/companion/coach/rules/edits'
import type { MealEstimate } from '@/companion/coach/rules/record'
import { mealVerdict } from '@/companion/coach/rules/targets'
import type { BodyState } from '@/companion/coach/rules/weights'
import { bodyConsentOf } from '@/companion/safety/bodyPrivacy'
import { type CheckedMeal, checkMeal, mayUseCamera, mealPhoto } from '@/components/coach/mealPhoto'
import { createStore } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import type { ShownRecord } from './record'
import type { Voice } from './voice'

export type MealSheetState =
  | { step: 'checking'; photo: string }
  | { step: 'result'; photo: string; meal: CheckedMeal }
  /** A food's id stands in `picks` once for each portion. */
  | { step: 'picker'; photo?: string; picks: string[] }

/** What goes to the server beside the photo: nothing, unless the user has allowed it. */
function bodyNumbers(state: BodyState | null): MealCheckBody {
  if (!state || !bodyConsentOf(state.data.profile)) return {}
  const { intake, targets } = todayTotals(state)
  return { kg: state.sum?.kg ?? null, left_kcal: targets && targets.kcal - intake.kcal }
}

export type Meal = ReturnType<typeof createMeal>

/** Logging a meal, by photo or by picking foods. null: the sheet is closed. */
export function createMeal(record: ShownRecord, voice: Voice) {
  const sheet = createStore<MealSheetState | null>(null)
  /** The check whose answer is wanted. It opens a closed sheet again, but never replaces a newer one. */
  let awaited: Promise<unknown> | null = null

  async function check({ uri: photo, base64 }: { uri: string; base64: string }) {
    sheet.set({ step: 'checking', photo })
    voice.setMood('thinking')
    const answer = checkMeal(base64, bodyNumbers(record.getSnapshot())).catch(() => null)
    awaited = answer
    const meal = await answer
    if (awaited === answer) open(meal ? { step: 'result', photo, meal } : { step: 'picker', photo, picks: [] })
  }

  function open(state: MealSheetState) {
    if (awaited) voice.setMood('idle')
    awaited = null
    sheet.set(state)
  }

  const changePicks = (change: (picks: string[]) => string[]) =>
    sheet.update((now) => (now?.step === 'picker' ? { ...now, picks: change(now.picks) } : now))

  return {
    getSnapshot: sheet.getSnapshot,
    subscribe: sheet.subscribe,
    close: () => sheet.set(null),
    openPicker: () => open({ step: 'picker', picks: [] }),
    pick: (id: string) => changePicks((picks) => [...picks, id]),
    unpick: (id: string) => changePicks((picks) => picks.filter((_, place) => place !== picks.lastIndexOf(id))),

    async shoot(camera: boolean) {
      try {
        if (camera && !(await mayUseCamera())) {
          return void dialogs.show({ title: '没拿到相机权限', message: '可以从相册选一张，或者点下面常吃的。' })
        }
        const photo = await mealPhoto(camera)
        if (photo) await check(photo)
      } catch {
        // An iPhone may keep only a small copy of a photo, and fetch the photo itself when it is chosen.
        if (!camera)
          void dialogs.show({ title: '这张照片打不开', message: '可能还在云端，联网再试。也可以点下面常吃的。' })
      }
    },

    logMeal: (meal: MealEstimate) =>
      record.change(async (body) => {
        // The second of two quick taps.
        if (!sheet.getSnapshot()) return
        const entry = { t: Date.now(), ...mealOf(meal) }
        await body.save((old) => withMeal(old, entry))
        sheet.set(null)
        const { intake, targets } = todayTotals(body.state)
        const { level, line } = mealVerdict(entry, intake, targets)
        voice.coachSay(line, level === 'good' ? 'happy' : 'talking')
      }),
  }
}
