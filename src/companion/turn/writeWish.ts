import { routeBody } from '@/companion/coach/rules/routeBody'
import { standsAlone } from '@/companion/language/besides'
import { beforeWriting, WRITE, type WriteIntent, writeIntentOf } from '@/companion/language/writeIntent'
import { isLeftToModel } from './leftToModel'

/** The wish to write, where it is the only one, no weight before it is to be recorded and nobody may be in danger. */
export function writeWishIn(text: string): WriteIntent | null {
  const intent = writeIntentOf(text)
  const isOnly = intent && standsAlone(text, WRITE) && routeBody(beforeWriting(text))?.kind !== 'weight'
  return isOnly && !isLeftToModel(text) ? intent : null
}
