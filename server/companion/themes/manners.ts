import { clausesWithMarks, withPausesMarked } from '@/companion/language/clauses'
import { hasErrand } from '@/companion/language/errands/errands'
import { cleanUtterance } from '@/companion/language/orderTalk'
import { RELATIVE } from '@/companion/language/relatives'
import { remember } from '../../memory'
import { asksForTuning, readTuning, rewrite, tuningOf } from '../../tuning/tuning'
import { PORTIONS } from '../formula'
import { type Answer, type Asked, action, exec, type Intent, say, signInFirst, when } from '../reply'

// How the companion addresses the user, how much it says, and what else they made of it.

const LEAD = '^(?:请|另外|你|就|都|[以往今]后|也|先|快|还有|还是|平时|哈|改口|可以|从?(?:现在|今天)起|见了?面|要)*'
/** 叫我爸来点菜 names nobody. */
const CALL = `(?:(?:叫|喊|称呼)我(?!(?:${RELATIVE})(?:过?来|去)(?!${PORTIONS}))|(?:[管对]|见[了到着]?)我[都要就得该]*[叫喊]|(?:昵称|称呼)[改换]成)`
/** A laugh is taken whole: shared out in every way, a long one would take hours. */
const END =
  '(?:吧|就[行好成][了啦]?|听听|(?:[好行]|可以)吗|[好行]不[好行]|好[了啦]|[哈嘿嘻]{2,}(?![哈嘿嘻]))*(?:(?:没事|也行).*)?'
/** 叫我老板好吗 gives a name, and 以后都叫我老板吗 asks. */
const NAMING = new RegExp(
  `${LEAD}${CALL}(?:名字|一声)?(?![起一去来的吗干怎什啥啊呀哦呗给说把]|吧$|[吃喝][饭药水]|.*(?:起床?|醒|(?<![好行以])吗|名字.*)$)(.{1,8}?)${END}$`,
)
const SHORTER = /[说话].{0,2}(短|少|简单)一?点|少说[点两]|[别太]啰嗦/
const LONGER = /[说话].{0,2}(长|多|详细)一?点|多说[点两]|不用那么短/

const SIGN_IN = '登录了我才记得住。'

const BAN = '(?:别|甭|不[要用许])[再老总]*'
const TITLE = '[妈姐哥弟妹爷奶叔姨婶伯公婆亲人板女士宝爱子傅名字总宾生]'
/** 别叫我大妈, 那个名字你别再叫了, 我不叫宝妈, 你还管我叫小可爱, 别一口一个主人的, 别美女美女的 */
const REFUSES_NAME = new RegExp(
  `(?:${BAN}[叫喊]我|我不叫|还管我叫|一口一个).{0,2}${TITLE}(?:[了的啦]|好不好|[好行]吗)*$|名字.{0,3}${BAN}[叫喊]|${BAN}(.{2,3})\\1的叫?$`,
)
/** Beside such words these give a name: 我叫小满; 我有名字，小满; 叫胖哥; 喊建国就好. */
const GIVES_NAME = /^(?:我有名字叫?|我?[叫喊])(?!我|名字)/
/** 别叫我张女士了, 不用叫我全名, 老叫我先生听着别扭, 别叫大哥, 你叫我大叔？ Beside a name they ask for nothing more. */
const OLD_NAME = new RegExp(
  `^(?:以后|都|你|还有)*(?:${BAN}|老)[叫喊]我?(?![我起醒睡外车]|.*[早晚去来吃])[^，,].{0,11}$|^你[叫喊]我.{1,4}[?？]|还管我叫|我不叫`,
)
/** Speech has few marks. */
const NEXT = [
  // 别叫我宝贝了怪不好意思的叫我小雨, 叫我老板别叫大哥, 我怀孕啦以后叫我团子妈妈
  `(?<=[叫喊]我.{1,8})(?=${BAN}[叫喊])|(?<=${BAN}[叫喊]我?.{1,12}(?<!${BAN}|[早点分半刻钟]))(?=我?[叫喊](?!醒))`,
  '(?<=\\p{L}[^头时钟天周月年分点刻半你\\P{L}])(?=(?:以后|你平?时?|从今天起)[就也都]?(?:[叫喊]我|管我[叫喊]))',
  // 叫我老板来份手把肉, 叫我小敏姐吧你们几点关门
  `(?<=(?:^|[，,\\s])${LEAD.slice(1)}${CALL}[^来给帮明今]{1,4}?${END})(?=(?:再?来(?!的)|给我|[帮给替]我|顺便)(?!电话).|[今明后][天早晚])`,
  '(?<=[叫喊]我?\\S{1,5}(?:就[行好成][了啦]?|吧))(?![了啦吧])(?=[\\p{L}～~])',
].map((begins) => new RegExp(begins, 'gu'))
/** 单位里都喊我林工，你也这么喊 */
const AS_OTHERS = /[^，,。！!\s]*[叫喊]我?(\S{2,4}?)[，,\s]*你(?:也|以后|就)+这[么样][叫喊]/

/** The form of address that a text asks for, and what else it says. */
export function partName(text: string): { call: string; beside: string } | null {
  const known = text.replace(/(我有名字)[，,]/, '$1').replace(AS_OTHERS, '叫我$1')
  const spoken = NEXT.reduce((said, begins) => said.replace(begins, '，'), known)
  const clauses = clausesWithMarks(withPausesMarked(spoken))
  const isOld = (clause: string) =>
    [clause.trim(), cleanUtterance(clause)].some((said) => OLD_NAME.test(said) || REFUSES_NAME.test(said))
  const isRenamed = clauses.some((clause) => /我有名字/.test(clause) || isOld(clause))
  const callIn = (clause: string) => {
    const naming = isRenamed ? clause.trim().replace(GIVES_NAME, '叫我') : clause
    return hasErrand(clause) || isOld(clause) ? '' : (NAMING.exec(cleanUtterance(naming))?.[1] ?? '')
  }
  const call = clauses.map(callIn).find(Boolean)
  return call ? { call, beside: clauses.filter((clause) => !callIn(clause) && !isOld(clause)).join('') } : null
}

const TO_YOU = '^(?:你|豆卷|还|请|麻烦|能不能|可不可以|[以往今]后|从今天起|晚上|[跟对]我)*'
/** 你说话慢着点儿, 以后用东北话跟我聊, 对我凶一点 */
const WAY_OF_SPEAKING = new RegExp(
  `${TO_YOU}(?:(?:[说讲]话|语[速气]|口气).*(?:别|不要|太[快慢]|[^有早晚][着一]?[点些])|[说讲]得?[快慢][一点些]|[用换].*(?:(?<![电笑童句])话|语气?|口气|腔|调[子调])(?:跟我[说讲聊].*)?$|(?:凶|温柔|客气|活泼|严厉)一?[点些](?!叫))`,
)

/** How 豆卷 is to speak to the user, and what else they say. */
export function partStyle(text: string): { style: string; beside: string } | null {
  const clauses = clausesWithMarks(text)
  const isStyle = (clause: string) =>
    [WAY_OF_SPEAKING, REFUSES_NAME].some((words) => words.test(cleanUtterance(clause)))
  const style = clauses.filter(isStyle).join('')
  return style ? { style, beside: clauses.filter((clause) => !isStyle(clause)).join('') } : null
}

/** Of how it speaks only the length can be changed. */
export const keepStyle = (style: string): Answer =>
  REFUSES_NAME.test(cleanUtterance(style))
    ? say('manners', ['那叫你什么？', '说「叫我」，带上名字。'])
    : say('manners', ['我说话就这个调子，改不了，只能说短点、说长点。'])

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
