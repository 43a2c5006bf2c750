import { clausesOf, withPausesMarked } from '@/companion/language/clauses'
import { speaksOfAlarm } from '@/companion/language/wakePlan/wakePlan'
import { DOUBT_LINE, dangerReply, distressIn } from '@/companion/safety/distress'
import { besideDoubt } from '@/companion/safety/plainWish'
import { type Asked, type Intent, joined, say } from './reply'
import { hearWishes } from './wishes'

// No model stands behind this server to tell what may be a cry from what is none. So whoever says one hears first whom to
// call, as the phone tells it where no model is. Then all else that was asked for is done, except beside a sure cry.

const NOT_MEANT = '不是的话，换个说法再跟我说一遍。'

/** 来一份羊汤，别放花生, and nothing else beside it. */
function isPlainOrder(asked: Asked): boolean {
  const heard = hearWishes(asked)
  return heard !== null && !heard.rest && !heard.skipped.length && !heard.problems.length
}

export const answerDanger =
  (answerOther: Intent): Intent =>
  async (asked) => {
    const { text } = asked
    const reply = dangerReply(text)
    if (!reply) return null
    const warning = say('danger', [reply])
    if (distressIn(text)) return warning
    // 奶茶喝多了心慌，今天换酸奶吧
    const calm = clausesOf(withPausesMarked(text)).filter((clause) => !dangerReply(clause))
    const wish = calm.join('，')
    const beside = besideDoubt(text) || (isPlainOrder({ ...asked, text: wish }) ? wish : '')
    if (beside === text || isPlainOrder(asked)) return null
    const other = beside && (await answerOther({ ...asked, text: beside, mayBeInDanger: true }))
    if (other && other.path !== 'talk') return { ...joined(warning, other), react: undefined }
    // 撑不住了，明早别叫我
    return joined(warning, say('danger', [speaksOfAlarm(text) && '闹钟先不动。', reply === DOUBT_LINE && NOT_MEANT]))
  }
