import { routeBody } from '@/companion/coach/rules/routeBody'
import { isOrder } from '@/companion/language/asking'
import { standsAlone } from '@/companion/language/besides'
import { beforeWriting, WRITE, type WriteIntent, writeIntentOf } from '@/companion/language/writeIntent'
import { isLeftToModel } from './leftToModel'
import { mannerIn } from './manners'

/**
 * The wish to write, where it is the only one, no weight or meal before it is to be recorded and nobody may be in danger. In
 * 安静点，帮我写篇日记 the wish for quiet has its turn first.
 */
export function writeWishIn(text: string): WriteIntent | null {
  const intent = writeIntentOf(text)
  const told = routeBody(beforeWriting(text))?.kind
  const isOnly = intent && standsAlone(text, WRITE, isOrder) && told !== 'weight' && told !== 'meal'
  return isOnly && !mannerIn(text) && !isLeftToModel(text) ? intent : null
}
