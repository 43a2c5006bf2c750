import { bjToday } from '@/lib/bjDate'
import { pause } from '@/lib/pause'
import { succeeds } from '@/lib/succeeds'
import { storage } from '@/platform/storage'
import type { Care } from './post'

const FOOD_DAY_KEY = 'lanhe_food_prompt_day'

/** Whether the mascot may speak up at the end of a letter. Of food it speaks once a day, whatever is read. */
export async function mayOffer({ kind }: Care): Promise<boolean> {
  if (kind !== 'food') return pause(0).then(() => true)
  const today = bjToday()
  if ((await storage.get(FOOD_DAY_KEY).catch(() => today)) === today) return false
  void succeeds(storage.set(FOOD_DAY_KEY, today))
  return true
}
