import { aiAllowed } from '@/api/consent'
import { partsOf } from '@/companion/language/errands/errands'
import { cleanUtterance } from '@/companion/language/orderTalk'
import { petText } from '@/companion/mascot/activity'
import { DISTRESS_REPLY, dangerReply, distressIn, mayBeDanger } from '@/companion/safety/distress'

// Words that may be a cry for help belong to the server's model, whatever else they ask for.

/** Speech has few marks: 提醒我明天开会我头好晕 also tells how the speaker is. */
const TELLS = /[我了]|一直|突然/

/** 晚上九点提醒我打胰岛素, with no remark beside it. */
function isOnePlainRequest(text: string): boolean {
  // 明晚八点提醒我烧炭 is for no medicine.
  if (dangerReply(text) !== DISTRESS_REPLY.acute) return false
  const [part, other] = partsOf(text)
  if (!part?.isSure || other || cleanUtterance(part.text).length < cleanUtterance(text).length) return false
  return part.errand?.kind !== 'note' || !TELLS.test(part.errand.note.title)
}

/** Nothing else that the text asks for may hide it. Sure cries are answered by the safety gate. */
export const mayBeCry = (text: string): boolean => mayBeDanger(text) && !distressIn(text) && !isOnePlainRequest(text)

/**
 * Someone may be in danger: the text goes on whole, and the phone does nothing that it asks for. Whoever has refused
 * the AI is heard by no model, and gets the errand done.
 */
export const isLeftToModel = (text: string): boolean => aiAllowed() && mayBeCry(text)

/** The phone's own `line` for words that no model hears, behind what someone in danger must hear first. */
export const unheardLine = (text: string, line: string): string =>
  mayBeCry(text) ? petText(dangerReply(text)) + line : line
