import { askedIn } from '@/companion/language/besides'

// Tells what a text asks for from what it only tells: 来碗羊汤，我妈住院了，大车能停门口不 asks one thing beside the order.

/** Speech has no question marks: 够四个人吃不, 下雪了没, 莜面咋蒸才不粘. 什么都行 and 谁也别说 ask nothing. */
const QUESTION =
  /[?？]|吗$|(?:[能会有是够行好放开下]|可以).*(?:不|没有?)$|(?<!没)(?:啥|什么|怎[么样]|咋|哪[儿里个]|谁|多[少大久长远])(?!.{0,5}[都也没])|是.+还是|([^动时好行成中对可])不\1/

/** 行不 asks nothing of its own, and 别问我是谁 nothing at all. */
const ONLY_TAG = /^(?:[行好中成对]|可以)(?:[吗不]|不[行好中成])?[?？]*$|^别/
/** 给我爹过寿呢, 谢谢你提醒我 and 念叨一路了 only tell; 把灯关了 asks. */
const TELLS = /^(?:多?谢|(?!取消|[把将帮给]|麻烦).*了$)|呢$/

export const isQuestion = (clause: string): boolean => QUESTION.test(clause.trim()) && !ONLY_TAG.test(clause.trim())

/** With their marks. */
export const questionsIn = (text: string): string[] =>
  (text.match(/[^，,。！!；;?？]+[?？]*/g) ?? []).filter(isQuestion)

/** The clauses that ask for something. */
export function asksIn(text: string): string[] {
  const questions = questionsIn(text)
  const isRequest = (clause: string) =>
    !TELLS.test(clause.trim()) && !ONLY_TAG.test(clause.trim()) && !questions.some((asked) => asked.includes(clause))
  return [...questions, ...askedIn(text).filter(isRequest)]
}
