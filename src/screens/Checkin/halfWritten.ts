import { isFields, listOf, numberOf, textOf } from '@/lib/shape'
import type { Identity } from '@/services/account/identity'
import { createPerIdentity } from '@/services/account/perIdentity'

// What is written for an order stays on the phone until it is sent: where memory is short, the system ends the app
// behind the camera, and a review asks for photos.

interface HalfWritten {
  /** Of the order. */
  id: string
  stars: number
  text: string
}

/** What was written last comes last. */
const reviews = createPerIdentity<HalfWritten[]>({
  key: 'lanhe_review_half_written_v1',
  empty: [],
  shape: (value) =>
    listOf(value)
      .filter(isFields)
      .map(({ id, stars, text }) => ({ id: textOf(id), stars: numberOf(stars) ?? 5, text: textOf(text) })),
  failureCode: 'review_save_failed',
})

export const { load: loadHalfWritten, current: halfWrittenOf, forget: forgetHalfWritten } = reviews

/** Without a text nothing is kept. Never rejects: the form is still in memory. */
export async function keepHalfWritten(identity: Identity, { id, stars, text }: HalfWritten): Promise<void> {
  const kept = text ? [{ id, stars, text }] : []
  const change = reviews.change(identity, (all, save) => save([...all.filter((one) => one.id !== id), ...kept]))
  await change.catch(() => {})
}
