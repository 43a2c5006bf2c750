import { standsAlone } from '@/companion/language/besides'
import { WRITE, type WriteIntent, writeIntentOf } from '@/companion/language/writeIntent'
import { isLeftToModel, mayBeCry } from './leftToModel'

const FAREWELL =
  /道个?别|[告永诀]别|遗[书言嘱]|最后[的一]|保重|来世|下辈子|对不起(?:大家|所有|爸|妈|你们)|(?:我[走死]|离开|不在)了?(?:以?后|的时候)/

/**
 * A piece may be about anything: 帮我写篇文章，关于孤独 is no cry for help. A danger that is told before the wish may be
 * one, and so may a farewell.
 */
export function writeWishIn(text: string): WriteIntent | null {
  const intent = writeIntentOf(text)
  if (!intent || !standsAlone(text, WRITE)) return null
  const before = text.slice(0, text.toLowerCase().search(WRITE))
  return isLeftToModel(text) && (mayBeCry(before) || FAREWELL.test(text)) ? null : intent
}
