import { standsAlone } from '@/companion/language/besides'
import { WRITE, type WriteIntent, writeIntentOf } from '@/companion/language/writeIntent'
import { isLeftToModel } from './leftToModel'

/** The wish to write, where it is the only one and nobody may be in danger. */
export function writeWishIn(text: string): WriteIntent | null {
  const intent = writeIntentOf(text)
  return intent && standsAlone(text, WRITE) && !isLeftToModel(text) ? intent : null
}
