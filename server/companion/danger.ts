import { dangerReply, distressIn } from '@/companion/safety/distress'
import { type Intent, say } from './reply'
import { askPrices, BASKET } from './themes/basket'
import { keepLiking } from './themes/likings'
import { recommend } from './themes/menu'

// No model stands behind this server to tell what may be a cry from what is none. So it answers as if it were one,
// and does nothing on the phone that was asked for beside it.

/** 我对花生过敏，别放花生 is said at table. */
const AT_TABLE: Intent[] = [keepLiking, ...BASKET, askPrices, recommend]
const HAPPENS_NOW = /刚吃|突然|越来越|像被|(?:敏|肿|翻|叫不醒)了/

export const answerDanger: Intent = async (asked) => {
  const reply = dangerReply(asked.text)
  if (!reply) return null
  if (!distressIn(asked.text) && !HAPPENS_NOW.test(asked.text)) {
    for (const intent of AT_TABLE) {
      const found = await intent(asked)
      if (found) return found
    }
  }
  return say('danger', [reply])
}
