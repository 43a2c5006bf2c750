import { SURNAME, SURNAME_FIRST } from '@/constants/surnames'
import { CLAUSE_MARKS } from './clauses'
import { anyOf } from './patterns'
import { RELATIVE } from './relatives'

// Whom the words before a weight are about. A husband's weight must never be stored as the speaker's.

const ACQUAINTANCE =
  '[朋男女室舍队战网球校]友|[男女]神|闺蜜|同[事学桌屋]|邻居|发小|死党|客[户人]|领导|上司|下属|助理|合伙人|[男女]票|老[板师乡]|师傅|学生|房东|搭档|偶像|明星|模特|冠军|博主|主播|教练|狗|猫|认识(?:的|一个)|(?<=[的养给杀][大小那这头只]{0,2})[猪羊牛马兔驴鹅](?![肉排上腿奶桶甲])|' +
  '(?:服务|运动|演|店|学|队|球)员|[店班队组校院处科局厂村站]长|主任|经理|司机|厨师|骑手|保[姆安]|月嫂|护士|病人|患者|(?<!\\D)床(?=的?体重)|[这那]个?[男女](?:[的生人孩]|同)|[我俺](?:[男女]人|内人|对门)'
/** 李明现在, 王芳都130斤: a whole name is known by what follows. */
const WHOLE_SURNAME_FIRST = `(?<![^${CLAUSE_MARKS}…])${SURNAME_FIRST}[^${CLAUSE_MARKS}\\s\\d]{1,2}(?=今[天早]|现在|刚|[一上]?[称秤]|的?体重|[都才也有]?\\d)`
const CALLED = `[小老阿](?:${SURNAME}|[明红刚强丽美芳军华宝])|${SURNAME}[总工]|${WHOLE_SURNAME_FIRST}|[大二三]宝|老[大二三幺](?=[今现体称都也才刚\\d])|乐乐|豆豆|果果|朵朵|贝贝|妞妞|毛毛`
const PERSON = `${RELATIVE}|${ACQUAINTANCE}|${CALLED}`
export const SOMEONE_ELSE = anyOf('(?<!其)他|她|它|别人|人家|有人', PERSON)

/** 我家老二 is someone; 我家的秤 and 我家里 are not. */
const HOUSEHOLD = '我家(?!的?(?:体重|电子)?秤|里|附近)'
const HEAVY_THING = `(?:行李|箱子?|包裹?|快递|袋子?)[^${CLAUSE_MARKS}]{0,3}[重沉]`
const MENTION = new RegExp(`(?:${HOUSEHOLD}|${HEAVY_THING}|${SOMEONE_ELSE.source})|(我(?!们)|俺|阿拉|本人)`, 'g')

/** Words that only look like people. 教练 or 老板 with a greeting or a pause behind it is 豆卷. */
const NOBODY =
  '小?朋友圈|热狗|(?<![我俺家个的])哥们儿?|(?<![我俺家个的])(?:教练|师傅|老板|兄弟|姐妹)们?(?=[早好，,])|大?姨妈(?=[来走还没推提痛疼期])|(?:我的)?[妈娘](?=[呀耶啊诶])'
/** 妈妈, 嫂子, 朋友们 */
export const WHOLE_NAME = `(?:${SOMEONE_ELSE.source}){1,3}[子妇儿女们父母]{0,2}`
/** Whoever doubts the scale, sleeps or pays for the meal is not on the scale. */
const IS_BUSY =
  `(?:我.{0,3})?${WHOLE_NAME}[都也还在]{0,2}` +
  `(?:不(?:相|敢)?信|睡(?:[了着]|觉)|[哭闹]|刚?走[了，,]|刚走|请客|不在家|[催等喊]我|过?生日)`
/** 我们家的 */
const OUR = '(?:我[们家的那个]{0,3})?[好老小大]?'
/** 跟老公吃完饭, 老婆做的饭, 我是老师 and 比我重 are about nobody else than without these words. 给老公称了 and 帮老公记 are about him. */
const BESIDE =
  `(?<=(?:[跟和比让被为送接哄遛像随生怀想][了完着过]?${OUR}|我是.{0,6}))${WHOLE_NAME}|` +
  `(?<=[陪给帮带替][了完着过]?${OUR})${WHOLE_NAME}(?![^，,]{0,3}(?:[称量秤记报]|体检))|` +
  `${WHOLE_NAME}(?=家|[做买煮包炖熬炒蒸烤烙腌带送给请寄剩]+的)|(?<=[跟和比像随])我`
const ASIDE = new RegExp([NOBODY, IS_BUSY, BESIDE].join('|'), 'g')

/** The text without those who are named and have no part in a weight. */
export const withoutBystanders = (text: string): string => text.replace(ASIDE, '…')

/** Who was named last, in a text without bystanders; null when nobody was. */
export function personIn(words: string): 'speaker' | 'someone' | null {
  const last = [...words.matchAll(MENTION)].at(-1)
  return last ? (last[1] ? 'speaker' : 'someone') : null
}

const ENDS = `[了吧啊呀哦哈]?(?:[${CLAUSE_MARKS}]|$)`
/** 130斤，我老公的: whose the weight was is told behind it. The 老板 of 130斤，老板 is spoken to. */
const GIVES_AWAY = anyOf(
  `^的${WHOLE_NAME}|${WHOLE_NAME}刚?称?的(?:体重)?${ENDS}`,
  `(?:^[我俺]|[${CLAUSE_MARKS}][我俺]|[是替帮][我俺]?)(?:家的?)?${WHOLE_NAME}${ENDS}`,
)
export const givesAway = (behind: string): boolean => GIVES_AWAY.test(behind)
