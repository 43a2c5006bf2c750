import { aiAllowed } from '@/api/consent'
import { petText } from '@/companion/mascot/activity'
import { dangerReply, distressIn, mayBeDanger } from '@/companion/safety/distress'
import { isPlainWish } from '@/companion/safety/plainWish'

// Words that may be a cry for help belong to the server's model, whatever else they ask for.

/** Nothing else that the text asks for may hide it. Sure cries are answered by the safety gate. */
export const mayBeCry = (text: string): boolean => mayBeDanger(text) && !distressIn(text) && !isPlainWish(text)

/**
 * Someone may be in danger: the text goes on whole, and the model sees to what else it asks for. Only where no model hears
 * it does the phone do that.
 */
export const isLeftToModel = (text: string): boolean => aiAllowed() && mayBeCry(text)

/** The phone's own `line` for words that no model hears, behind what someone in danger must hear first. */
export const unheardLine = (text: string, line: string): string => petText(dangerReply(text)) + line
