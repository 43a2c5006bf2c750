import { doujuanMealCheck, type MealCheckBody } from '@/api/companion'
import { getToken } from '@/api/server'
import { mealOf } from '@/companion/coach/rules/edits'
import type { MealEstimate } from '@/companion/coach/rules/record'
import { mealSentence } from '@/companion/coach/rules/routeBody'
import { textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { pictures } from '@/platform/pictures'

export interface CheckedMeal extends MealEstimate {
  tip: string
}

export const mayUseCamera = async () => (await pictures.requestCameraPermission()).granted

/** From the camera or from the library; null when the user chose none. */
export async function mealPhoto(camera: boolean): Promise<{ uri: string; base64: string } | null> {
  const [picture] = await (camera ? pictures.take : pictures.choose)({ quality: 0.45, base64: true })
  return picture?.base64 ? { uri: picture.uri, base64: picture.base64 } : null
}

/** null when the server saw no meal. Rejects when it could not be asked. */
export async function checkMeal(image: string, bodyNumbers?: MealCheckBody): Promise<CheckedMeal | null> {
  const reply = await doujuanMealCheck(image, bodyNumbers)
  return reply.ok === true ? { ...mealOf(reply), tip: textOf(reply.tip) } : null
}

interface Shot {
  busy: boolean
  hint: string
}

export const NO_SHOT: Shot = { busy: false, hint: '' }

/** The photo check on the meal card. It sends no body data and logs nothing: the meal goes out as the user's words. */
export async function shootForCard(show: (shot: Shot) => void, send: (text: string) => void): Promise<void> {
  const sameUser = stillSame(getToken)
  try {
    const photo = await mealPhoto(await mayUseCamera())
    if (!photo) return
    show({ busy: true, hint: '' })
    const meal = await checkMeal(photo.base64)
    show(meal ? NO_SHOT : { busy: false, hint: '豆卷没看清，直接说「我吃了……」也行。' })
    if (meal && sameUser()) send(mealSentence(meal))
  } catch {
    show({ busy: false, hint: '豆卷这会儿看不了照片，直接说「我吃了……」也行。' })
  }
}
