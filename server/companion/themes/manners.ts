import { clausesWithMarks } from '@/companion/language/clauses'
import { hasErrand } from '@/companion/language/errands/errands'
import { cleanUtterance } from '@/companion/language/orderTalk'
import { remember } from '../../memory'
import { asksForTuning, readTuning, rewrite, tuningOf } from '../../tuning/tuning'
import { type Answer, type Asked, action, exec, type Intent, say, signInFirst, when } from '../reply'

// How the companion addresses the user, how much it says, and what else they made of it.

const LEAD = '^(?:请|你|就|都|以后|改口|可以|从?现在起|要)*'
const CALL = '(?:叫|喊|称呼)我'
const END = '(?:吧|就[行好成]|好了|[哈嘿嘻]{2,})*'
const NAMING = new RegExp(
  `${LEAD}(?:${CALL}(?:名字)?|管我叫)(?![起一去来的吗干怎啊呀哦呗给说把]|[吃喝][饭药水])(.{1,8}?)${END}$`,
)
const SHORTER = /[说话].{0,2}(短|少|简单)一?点|少说[点两]|[别太]啰嗦/
const LONGER = /[说话].{0,2}(长|多|详细)一?点|多说[点两]|不用那么短/

const SIGN_IN = '登录了我才记得住。'

/** 别叫主人, beside another name */
const OLD_NAME = /^(?:以后|都|再|你)*(?:别|不要|不用)再?[叫喊](?:主人|我(?![起醒睡]).{0,3}?)了?$/
/** Speech has few marks: 叫我老板来份手把肉 */
const REQUEST = '(?=(?:再?来|给我|[帮给替]我|顺便)(?!电话).|[今明后][天早晚])'
const NAMED = new RegExp(`${LEAD}${CALL}[^来给帮明今]{1,4}?${END}${REQUEST}`)

/** The form of address that a text asks for, and what else it says. */
export function partName(text: string): { call: string; beside: string } | null {
  const clauses = clausesWithMarks(text).flatMap((clause) => {
    const named = NAMED.exec(clause)?.[0] ?? ''
    return named ? [named, clause.slice(named.length)] : [clause]
  })
  const callIn = (clause: string) => (hasErrand(clause) ? '' : (NAMING.exec(cleanUtterance(clause))?.[1] ?? ''))
  const call = clauses.map(callIn).find(Boolean)
  if (!call) return null
  const beside = clauses.filter((clause) => !callIn(clause) && !OLD_NAME.test(cleanUtterance(clause)))
  return { call, beside: beside.join('') }
}

/** The phone says itself that it has learnt the name. */
export function learnName(asked: Asked, call: string): Answer {
  if (asked.member) remember(asked.world, asked.member, { kind: 'nickname', key: 'call', value: call })
  return say('manners', ['好呀。'], { actions: [exec(asked, 'set_call', { call })] })
}

const beBrief =
  (on: boolean, line: string): Intent =>
  (asked) =>
    say('manners', [line], { actions: [exec(asked, 'set_pref', { key: 'brief', on })] })

const showTuning: Intent = (asked) => {
  const { world, member } = asked
  if (!member) return signInFirst(asked, SIGN_IN)
  return say('tuning', ['我现在是这样的。'], {
    actions: [action(asked, 'tuning.card', tuningOf(world, member).card.payload)],
  })
}

/** The phone shows what was changed, and says so once the new look is in place. */
const retune: Intent = (asked) => {
  const { world, member, text, phone } = asked
  if (!asksForTuning(text)) return null
  if (!member) return signInFirst(asked, SIGN_IN)
  const result = rewrite(world, member, text, phone.usedCall)
  // The phone takes the form of address from the result, but not from that of an older server, or of no change.
  const named = readTuning(text).find(({ persona }) => persona.call)
  const agreed = named && !(result.ok && result.v15) && !result.refused.some((refused) => refused.text === named.said)
  return say('tuning', [result.reply], {
    actions: [
      action(asked, 'tuning.rewrite', result),
      ...(agreed ? [exec(asked, 'set_call', { call: named.persona.call })] : []),
    ],
  })
}

export const MANNERS: Intent[] = [
  when(/你叫我(什么|啥)|怎么叫我/, ({ phone }) => say('manners', [`${phone.call}呀。`])),
  when(/(你|豆卷)现在是?(什么|啥)样|看看我的豆卷/, showTuning),
  retune,
  when(LONGER, beBrief(false, '好，那我多说两句。')),
  when(SHORTER, beBrief(true, '好，少说。')),
]
