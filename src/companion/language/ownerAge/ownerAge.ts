import { CLAUSE_MARKS, clausesWithMarks, SENTENCE_MARKS, withPausesMarked } from '../clauses'
import { cnAge } from '../numerals'
import { anyOf } from '../patterns'
import { type QuoteMarks, replaceQuoted } from '../quotes'
import { RELATIVE } from '../relatives'

// The age that the speaker gives for themselves, now. The coach plans nothing for a minor, so in doubt
// the answer is null and the coach asks: someone else's age, a quotation, a question, "almost thirty"
// and an age that was taken back are none.

const QUOTES: QuoteMarks = { open: '“「『《"', close: '”」』》"', openEnded: true }

const NUMERAL = '[一二两三四五六七八九十]'
/** Whole or not at all: the 3 of 30斤 is no age. */
const AGE = String.raw`(\d{1,3}(?!\d)|${NUMERAL}{1,3}(?!${NUMERAL}))`
const YEARS = String.raw`\s*周?岁`
const AGE_MENTION = anyOf(
  AGE + YEARS,
  String.raw`(?:快要?|马上|将近|差不多|大概|就要|明年|估计)\s*${AGE}(?!\s*(?:[点斤天周个分号月块元米]|公斤|kg|厘米|cm))`,
)

const SOMEONE = `(?:[他她它]|${RELATIVE}|朋友|同[事学]|邻居|别人|有人)`
/** Only what is said behind the last of these counts. */
const CORRECTION = anyOf(
  '[说讲报记搞念弄][错岔反急快]了?|口误了?|改口了?|不[对认]|脑补的?|[说报]?秃噜了?|[磕结]巴了?|拌蒜了?|舌头[打拌].|报准了?',
  '嘴(?:打?[急快滑瓢]|没跟上(?:脑子)?)了?|顺[口嘴](?:[说报讲]?(?:出[去来]|错))?了?',
  '[按记以](?:最?后|现在)[^，,。]{0,4}(?:句|[个边面]|说的)(?:为准)?',
  '你(?:瞎?[猜说编估推念]|推测|估计|以为)的|没[报说]过?(?:年龄|岁数)|不是[我俺]',
  `(?:[说讲指]的|属于|[是归])(?=是?[我俺]?的?[大二三小表堂亲]?${SOMEONE}{1,2}(?:的(?:岁数|年[纪龄])|[${CLAUSE_MARKS}]|$))`,
)

const SURELY = '本人|其实|实际上?|真实|确实|今年|现在'
/** Gives the 我, the number and the 岁 or 了 behind it. 快30岁 and 我妈30岁 are no such clause. */
const STATEMENT = new RegExp(
  String.raw`^[${CLAUSE_MARKS}\s]{0,4}(?:(?:其实|实际上?)(?=[我俺]))?([我俺]?)((?:${SURELY}|自己|已经|正式|[实周虚]岁|[都刚满是才真整]|\s){0,12})${AGE}` +
    String.raw`(${YEARS}(?![的时起前后]|那[年时会阵]|以[前上下内]|之前|开始|生日(?!已?经?刚?过)|左右|儿子|女儿)|了?(?=[${CLAUSE_MARKS}\s]*$))`,
)
/** 我今年三十想减肥: where an age ends and a wish begins, or the other way round, nobody need pause. */
const UNMARKED_PAUSE = new RegExp(
  `(?<=今年(?:\\d{2}|${NUMERAL}{1,3})|岁|了)(?=[就也又还]?(?:想|打算|准备|[需该]?要|怎么[减瘦]))|(?<=岁|[减瘦][肥脂重]?了?)(?=[我俺](?:今年|\\d{2}岁))`,
  'g',
)
const INSISTS = anyOf(SURELY)
const ASKS = /[吗呢么？?]|是不是|算不算|是否/
/** Behind 我儿子 or 他说 a clause without 我 is not about the speaker, and behind 他说， not even one with 我. */
const ENDS_IN_SOMEONE = new RegExp(`(?:${SOMEONE}(?:今年|现在)?|[说讲道])[${CLAUSE_MARKS}]*$`)
const QUOTES_SOMEONE = /^(?!\s*[我俺][说讲]).*(?:[说讲道]|告诉我|词是|原话是)\s*[，,]$/
const ENDS_SENTENCE = new RegExp(`[${SENTENCE_MARKS}]$`)

/** The speaker's own present age, 10 to 100; else null. `asked`: it was asked for, so a bare number is an answer. */
export function ownerAgeFromText(text: string, asked = false): number | null {
  const parts = replaceQuoted(withPausesMarked(text).replace(UNMARKED_PAUSE, '，'), QUOTES).split(CORRECTION)
  const corrected = parts.length > 1
  let age: number | null = null
  let someoneElse = false
  let quoted = false
  for (const clause of clausesWithMarks(parts.at(-1) ?? '')) {
    const [, me, small = '', number = '', ending] = STATEMENT.exec(clause) ?? []
    const isOwn = me ? !quoted : !someoneElse && (ending || asked || (corrected && INSISTS.test(small)))
    const years = cnAge(number)
    if (isOwn && !ASKS.test(clause) && years >= 10 && years <= 100) age = years
    someoneElse = ENDS_IN_SOMEONE.test(clause)
    quoted = QUOTES_SOMEONE.test(clause) || (quoted && !ENDS_SENTENCE.test(clause))
  }
  return age
}

/** An age came up, but not as the speaker's own: the coach must ask. */
export const ageMentionUnresolved = (text: string): boolean => AGE_MENTION.test(text) && ownerAgeFromText(text) === null
