import { DOUBT_LINE, dangerReply, distressIn } from '@/companion/safety/distress'
import { isPlainWish } from '@/companion/safety/plainWish'
import { type Asked, type Intent, say } from './reply'
import { hearWishes } from './wishes'

// No model stands behind this server to tell what may be a cry from what is none. So it does only what it understands to
// the last word, and answers all else as the phone does where no model is.

/** Behind the short line, since the phone's other warnings are for whoever surely needs them. */
const ELSE = '不是的话，换个说法再跟我说一遍。'

/** 来一份羊汤，别放花生, and nothing else beside it. */
function isPlainOrder(asked: Asked): boolean {
  const heard = hearWishes(asked)
  return heard !== null && !heard.rest && !heard.skipped.length && !heard.problems.length
}

export const answerDanger: Intent = (asked) => {
  const { text } = asked
  const reply = dangerReply(text)
  if (!reply || (!distressIn(text) && (isPlainWish(text) || isPlainOrder(asked)))) return null
  return say('danger', [reply, reply === DOUBT_LINE && ELSE])
}
