import { isOrder } from '@/companion/language/asking'
import { besides } from '@/companion/language/besides'
import { clausesOf } from '@/companion/language/clauses'
import { partsOf } from '@/companion/language/errands/errands'
import { cleanUtterance } from '@/companion/language/orderTalk'
import { anyOf } from '@/companion/language/patterns'
import { beforeWriting, writeIntentOf } from '@/companion/language/writeIntent'
import { dangerReply, distressIn, mayBeDanger, speaksOfDeath } from './distress'
import { BODY, GLOOM, LEAVE_FIRST, THREAT } from './distressWords/perhaps'

// Plain wishes that hold words of danger and are no cry, and those that stand beside what may be one.

/** Speech has few marks: 提醒我明天开会我头好晕 also tells how the speaker is. */
const TELLS = /[我了]|一直|突然/

/** 晚上九点提醒我打胰岛素, with no remark beside it. */
function isReminder(text: string): boolean {
  const [part, other] = partsOf(text)
  if (!part?.isSure || other || cleanUtterance(part.text).length < cleanUtterance(text).length) return false
  // 明晚八点提醒我烧炭 is for no medicine.
  return (part.errand?.kind !== 'note' || !TELLS.test(part.errand.note.title)) && !speaksOfDeath(text)
}

const FAREWELL =
  /道个?别|[告永诀]别|遗[书言嘱]|绝笔|保重|来世|下辈子|最后的?一?[封次]|对不起|(?:我[走死]|离开|不在)了?(?:以?后|的时候)/

/** 写篇日记，我撑不住了 tells how the speaker is. 写篇文章，讲我爸中风那年 names a topic. */
const tellsOfOwn = (clause: string) => /^\s*(?:我|孩子|宝宝|老[公婆伴])/.test(clause) && dangerReply(clause) !== ''

/** 写个故事，讲一只走丢的猫 names what to write about. 我妈叫不醒了，帮我写篇文章 does not. */
const isTopic = (text: string): boolean =>
  writeIntentOf(text) !== null &&
  !mayBeDanger(beforeWriting(text)) &&
  !FAREWELL.test(text) &&
  !clausesOf(text).some(tellsOfOwn)

export const isPlainWish = (text: string): boolean => isReminder(text) || isTopic(text)

const DOUBTFUL = anyOf(BODY.source, THREAT.source, GLOOM.source, LEAVE_FIRST.source)
/** Speech has few marks: 明早七点叫我我头好晕 */
const BEGINS_TO_TELL = new RegExp(`(?<![叫醒])(?=我[^，,]{0,4}(?:${DOUBTFUL.source}))`, 'g')
/**
 * Questions and wishes that no errand and no order begins with. There are few, since most questions are of the danger:
 * 有什么办法, 要吃什么药.
 */
const ASKS = /[吗么][?？]?$|.{5}[?？]$|几[点度号]|多少|天气|(?<!不)[想要][吃喝](?!.*药)|不要了|换成|去掉|[约订]/
const isAsked = (clause: string) => isOrder(clause) || ASKS.test(clause)

/** What a clause asks for, apart from the words of a doubt. 提醒我烧炭 asks for nothing else. */
function besideWords(clause: string): string {
  if (!DOUBTFUL.test(clause)) return clause
  const isWithin = partsOf(clause).some(({ text, errand }) => errand && DOUBTFUL.test(text))
  return isWithin ? '' : (besides(clause, DOUBTFUL, isAsked)?.asked ?? '')
}

/**
 * What is to be done behind the line that tells whom to call: the errands, orders and questions beside what may be a cry.
 * 我头晕，明早七点叫我 gives 明早七点叫我. Beside a sure cry all waits; a text without a doubt is given back whole.
 */
export function besideDoubt(text: string): string {
  if (distressIn(text)) return ''
  if (!dangerReply(text) || isPlainWish(text)) return text
  const clauses = clausesOf(text.trim().replace(/\s+/g, '，').replace(BEGINS_TO_TELL, '，'))
    // 胳膊断了两点半叫我 has no mark where the errand begins.
    .flatMap((clause) => partsOf(clause).map((part) => part.text))
  // Of 手断了，七点叫我 the first clause would pass for a cry that ends at 我.
  const calm = clauses.map(besideWords).filter((clause) => !dangerReply(clause))
  const beside = besides(calm.join('，'), DOUBTFUL, isAsked)
  // Whoever may not want to wake up keeps the alarm.
  const asked = beside && [beside.asked, ...(speaksOfDeath(text) ? [] : beside.undone)].filter(Boolean).join('，')
  return !asked || mayBeDanger(asked) ? '' : asked
}
