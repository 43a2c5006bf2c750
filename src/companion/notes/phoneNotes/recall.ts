import { everyOf } from '@/companion/language/patterns'
import type { PhoneNote } from '../note'

// Answers a question from the notes, so that neither has to leave the phone. A note answers only when it holds
// everything that the question names: 明天天气怎么样 is not for the note 明天要交房租.

const QUESTION = /[哪啥几谁吗么呢？?]|多[少大长高远久重]|来着|记得|还记/
const NEW_NOTE = /只在手机[上里]?(?:记[住着下]|留着)/

/** What people call by several names; the first stands for all of them. */
const SAME_THING: [name: string, names: RegExp][] = [
  ['wifi', /wi-fi|无线网?络?/g],
  ['电话', /(?:电话|手机)?号码|手机号/g],
  ['过敏', /(?:不能|不可以|不让|不)吃|忌口/g],
  ['钱', /块钱?|元/g],
  ['周', /星期|礼拜/g],
]
/** 老张还我五百 also tells how much money, though it doesn't say 钱. */
const SUM = /[百千万]|\d{2,}(?![\d点号月日年:：])/

const CLASSIFIER = '[个些条层栋间张本件只包盒瓶把辆台份家位种项样次页排号床码路章]'
/** Words that name nothing. */
const SMALL_WORDS = everyOf(
  // The verb before a question word names nothing: 放 in 放哪了, 吃 in 吃多少.
  '(?:[放搁摆藏停挂存塞收丢扔落忘住坐埋借抄写打喂点买吃喝][在到去进]?|[穿戴约])[了的]?(?=哪|几|多[少大]|什么(?:地方|位置)|啥地方)',
  '[吃喝穿](?=什么|啥)',
  '(?:什么|啥|哪些)(?:时候|时间|地方|位置|日子|东西|名[字儿])?|多[少大长高远久重]|[怎咋]么?样?|如何',
  `哪(?:[里儿边天年月]|疙瘩|一?${CLASSIFIER})?|几(?:[点月]|${CLASSIFIER})?|[这那]${CLASSIFIER}?|谁`,
  '位置|地方|时间|有问题|[吗呢吧么嘛啊呀哦哈]|儿(?<![女婴幼]儿)(?![子童媳])',
  // How people lead up to their question.
  '(?:只?[在到])?手机[里上]?(?=记|存)|(?<=[记存][在到]?)手机[里上]|笔记(?!本)|备忘录?|记不[清得]|记不?记?得|记[住下着]?|忘[记光]?',
  '我?(?:老[公婆]|[爸妈])问(?!题)|想不?起来?|找不[到着]|[问说想讲提记]过?|[查找看翻](?:[查找看翻]|一?下)|告诉|知不?知?道|帮忙?|麻烦|拜托|请|一下',
  '救命|天哪|完了|赶[紧快]|着急|急死?|快(?=告诉|说|帮|想)|谢谢|对了|话说|只',
  '上次|上回|刚才|刚刚|之前|以前|当时|现在|目前|平时|平常|来着|到底|究竟|具体|大概',
  // Not every 有 and 你 is small: 今天有奶茶吗 and 你们 ask the restaurant, 太阳有多大 asks the world.
  '有(?=什么|啥|几|哪|谁)|有(?<=我[^，,。]{0,6}有)',
  '[不没]有?|可以|应该|需要|自己|豆卷|我家|[他她我咱]们|[我俺您咱她]|他(?<![吉其]他)|你(?!们)',
  '[的了是在把被就都还也又再能要该得跟和与给让叫用去]|会(?<![开约聚]会)(?![议员])',
)
/** A day alone names nothing either, unless the question is what there is to do on it. */
const DAY = everyOf(
  '大?[今明后昨前]天|[今明昨][早晚年]|早上|上午|中午|下午|晚上',
  '[上下]?个?(?:周|星期|礼拜)[一二三四五六日天末]|[上下]个?[周月]|本周|星期|礼拜',
)
/** 我今天把车停哪了: the day only tells when that was. */
const DAY_OF_THE_DEED = /^(?:[今昨前]天|昨晚|今早|早上|上午|中午|下午|晚上)$/
/** Single characters that name a thing. Any other may well be a verb: 我还能吃多少 names nothing. */
const SHORT_THING = /^[车药包伞卡妈爸猫狗鞋表锁证票书笔欠借]$/
const TO_DO = /^(?:事情?|安排|计划|日程|行程|[干做])$/
/** 明天要带什么 asks for what is to be brought on that day. 明天吃什么 is for the restaurant. */
const ERRAND = /([带买拿取交寄还办])(?:上|齐|一?[些点]儿?|的(?:东西)?[是有]?)*(?=什么|啥|哪些)/
/** The second side of a choice (是早上吃还是晚上吃). It is left out, since a note holds only one side. */
const OTHER_CHOICE = /(是[^，,。？?]{1,12}?)还是[^，,。？?]*/g
const PRONOUNS = /[我俺你您的]/g

/** In lower case, with one name for each thing. */
const unified = (text: string): string =>
  SAME_THING.reduce((now, [name, names]) => now.replace(names, name), text.toLowerCase())

const wordsOf = (text: string): string[] => text.match(/[\p{L}\p{N}]+/gu) ?? []

/** What a note must hold to answer; empty when the question names nothing. */
function namedIn(question: string): string[] {
  const rest = question.replace(OTHER_CHOICE, '$1').replace(ERRAND, '$1').replace(SMALL_WORDS, ' ')
  const days = rest.match(DAY) ?? []
  const words = wordsOf(rest.replace(DAY, ' '))
  const things = words.filter((word) => !TO_DO.test(word))
  if (things.some((word) => word.length > 1 || SHORT_THING.test(word))) {
    return [...days.filter((day) => !DAY_OF_THE_DEED.test(day)), ...(days.length ? things : words)]
  }
  const [, errand] = ERRAND.exec(question) ?? []
  if (errand) return days.length ? [...days, errand] : []
  return words.length > things.length ? days : []
}

const pairsOf = (text: string): string[] => Array.from({ length: text.length - 1 }, (_, at) => text.slice(at, at + 2))

/**
 * 妈生日 is in 妈妈的生日是五月三号, but 下雨 is not in 下午带雨伞: of a word, one character
 * at most may stand alone in the note.
 */
function holds(note: string, pairs: Set<string>, word: string): boolean {
  if (word.length > note.length) return false
  const alone = word
    .split('')
    .filter((_, at) => !pairs.has(word.slice(at, at + 2)) && !pairs.has(word.slice(Math.max(0, at - 1), at + 1)))
  return alone.length < 2 && alone.every((character) => note.includes(character))
}

export const asksToRecall = (text: string): boolean => QUESTION.test(text) && !NEW_NOTE.test(text)

/** The note that shares most with the question, the newest among equals, as 豆卷's answer. */
export function recallFrom(notes: PhoneNote[], question: string): string | null {
  if (!notes.length || !asksToRecall(question)) return null
  const asked = unified(question)
  const named = namedIn(asked)
  if (!named.length) return null
  const askedPairs = [...new Set(pairsOf(asked.replace(PRONOUNS, '')))]
  const [best] = notes
    .flatMap((note) => {
      const text = unified(note.text) + (SUM.test(note.text) ? ' 钱' : '')
      const pairs = new Set(pairsOf(text))
      if (!named.every((word) => holds(text, pairs, word))) return []
      return { ...note, shared: askedPairs.filter((pair) => pairs.has(pair)).length }
    })
    .sort((a, b) => b.shared - a.shared || b.at - a.at)
  return best ? `你只在手机记了：${best.text}` : null
}
