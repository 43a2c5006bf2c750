import { CLAUSE_MARKS, clausesWithMarks } from './clauses'

// A request is carried out only when its clauses hold nothing but words that such requests are made of. Any other
// word may turn the meaning round (下雨就别叫我), and then nothing is done.

/** Words that stand beside any request and change nothing about it. */
const POLITE =
  '不好意思|晚安|拜拜|再见|回见|小骆驼|请问|麻烦[你您]?了?|辛苦[你您]?了?|劳驾|拜托[你您]?了?|谢谢?[你您啦了]?|感谢|多谢|小?豆卷|[你您]好|没事|没错|不着急|(?:可以|方便)的话|' +
  '[想要]让你|帮个?忙|[帮给替][我俺]|一下子?|一声|能不能|可不可以|可以|能够?|[好行]不[好行]|[好行成中][吗么伐]|[好行成中]不|' +
  '一定|务必|必须|千万|记得|可?(?:[别莫甭]|不要)忘了?|还有|另外|顺便|然后|同时|希望|那什么'
/** Small words that say nothing by themselves: the 把 and 了 of 把闹钟关了. */
const PARTICLES =
  '[那这][个条件]|[请帮给替你您我俺咱它那这要得该想把将在到于从和跟与就都也再又只且个的地了吧呀啊哦噢喔哈呗嘛呢啦哟喽咯嘞呃嗯哎唉诶欸喂噻哈昂中好行成对是吗么]'
const SIGNS = `[\\s${CLAUSE_MARKS}～~.、：:“”"'「」…—-]`

/** A new matter without a comma before it: 七点叫我 帮我记个事, 七点叫我……算了, 七点叫我再把吃药的提醒删了. */
const NEXT_MATTER =
  /(?<=[\u4e00-\u9fa5])\s+(?=[\u4e00-\u9fa5\d])|…+|—+|(?=然后|顺便|另外|重新|(?<![别不用要])再(?:[把定设记加放]|[帮给替]我|提醒我(?!.{0,4}睡)))/g

/** The clauses with their marks. A clause also ends where a new matter begins without a comma. */
export const mattersIn = (text: string): string[] => clausesWithMarks(text.replace(NEXT_MATTER, '，'))

const COURTESIES = new RegExp(POLITE, 'g')
export const withoutCourtesies = (text: string): string => text.replace(COURTESIES, '')

/** Finds the `words` of a request, and polite ones. */
export const knownWords = (words: string): RegExp => new RegExp(`${POLITE}|${words}|${PARTICLES}|${SIGNS}`, 'g')

/** Gives a function that takes the `words` of a request, and polite ones, out of a clause. What is left is unknown. */
export function vocabulary(words: string): (clause: string) => string {
  const known = knownWords(words)
  return (clause) => clause.replace(known, '')
}

const CONDITION =
  /如果|要是|要没[起醒]|假如|假设|万一|除非|倘若|若是|(?<!可以|方便|早上|明天)的话|除了|除外|前提是|等(?!一?[下会点])[^，,。]{2,12}再[把定设改开关叫提]|开玩笑|[逗骗]你|说着玩/

/** A request under a condition (要是下雨就叫我, 等他回来再叫我) or in jest (逗你玩) is not carried out. */
export const isConditional = (text: string): boolean => CONDITION.test(text)

/** Always a question: 是不是关了闹钟, 闹钟关了没有. */
const ASKS =
  /(.)没\1|([^行好能可成对不])不\2|是不是|是谁|(?<!不)对不对|怎么|有没有|会不会|没有?[？?]?\s*$|得[来了及][吗么]/
/** A question, or a polite request: 闹钟关了吗, 能七点叫我吗. */
const MAY_ASK = /(?:[吗么呢？?]|[好行]不[好行])\s*$/
const ASKS_POLITELY = /(?<!可)能|可以|方便|麻烦|[好行成中][吗么伐不]/

/** 闹钟关了吗 wants an answer. 能七点叫我吗 is a request, unless `deed` is false. The clause comes with its marks. */
export const isQuestion = (clause: string, deed = true): boolean =>
  ASKS.test(clause) || (MAY_ASK.test(clause) && !(deed && ASKS_POLITELY.test(clause)))
