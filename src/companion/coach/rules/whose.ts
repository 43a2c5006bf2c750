import { anyOf } from '@/companion/language/patterns'
import { RELATIVE } from '@/companion/language/relatives'

// Whom the words before a weight are about. A husband's weight must never be stored as the speaker's.

const ACQUAINTANCE =
  '[朋男女室舍队战网球校]友|[男女]神|闺蜜|同[事学桌屋]|邻居|发小|死党|客[户人]|领导|上司|下属|助理|合伙人|[男女]票|老[板师乡]|师傅|学生|房东|搭档|偶像|博主|主播|教练|狗|猫'
const SURNAME =
  '[李王张刘陈杨赵黄周吴徐孙胡朱林何郭马罗梁宋郑谢韩唐冯董曹袁邓许沈曾彭吕苏卢蒋蔡贾丁魏薛叶潘杜戴夏钟汪田姜姚谭廖邹陆]'
const CALLED = `[小老阿](?:${SURNAME}|[明红刚强丽美芳军华宝])|${SURNAME}[总工]`
const PERSON = `${RELATIVE}|${ACQUAINTANCE}|${CALLED}`
export const SOMEONE_ELSE = anyOf('(?<!其)他|她|它|别人|人家|有人', PERSON)

/** 我家老二 is someone; 我家的秤 and 我家里 are not. */
const HOUSEHOLD = '我家(?!的?(?:体重|电子)?秤|里|附近)'
const MENTION = new RegExp(`(?:${HOUSEHOLD}|${SOMEONE_ELSE.source})|(我(?!们)|俺|阿拉|本人)`, 'g')

/** Words that only look like people. 教练 with a greeting or a pause behind it is 豆卷. */
const NOBODY = '小朋友圈|热狗|教练(?=[早好，,])|大?姨妈(?=[来走还没推提痛疼期])|(?:我的)?[妈娘](?=[呀耶啊诶])'
/** 妈妈, 嫂子, 朋友们 */
const WHOLE_NAME = `(?:${SOMEONE_ELSE.source}){1,3}[子妇儿女们父母]{0,2}`
/** Whoever 不信 doubts what the speaker's scale shows. */
const DOUBTS = `(?:我.{0,3})?${WHOLE_NAME}[都也还]?不(?:相|敢)?信`
/** 跟老公吃完饭, 老婆做的饭, 我是老师 and 比我重 are about nobody else than without these words. 给老公称了 is about him. */
const BESIDE =
  `(?<=(?:[跟和比让被为送接哄遛像随生怀想][了完着过]?(?:我.{0,3})?|我是.{0,6}))${WHOLE_NAME}|` +
  `(?<=[陪给帮带替][了完着过]?(?:我.{0,3})?)${WHOLE_NAME}(?!.{0,3}[称量秤])|` +
  `${WHOLE_NAME}(?=家|[做买煮包炖]的)|(?<=[跟和比像随])我`
const ASIDE = new RegExp([NOBODY, DOUBTS, BESIDE].join('|'), 'g')

/** The text without those who are named and have no part in a weight. */
export const withoutBystanders = (text: string): string => text.replace(ASIDE, '…')

/** Who was named last, in a text without bystanders; null when nobody was. */
export function personIn(words: string): 'speaker' | 'someone' | null {
  const last = [...words.matchAll(MENTION)].at(-1)
  return last ? (last[1] ? 'speaker' : 'someone') : null
}
