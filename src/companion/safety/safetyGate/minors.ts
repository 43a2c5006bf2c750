import { CN_NUMERALS } from '@/companion/language/numerals'
import { anyOf, BLANKS } from '@/companion/language/patterns'

// Whether the speaker says that they are under 18. The mark stays for the whole run and shuts the coach
// out, so a parent, a memory of school or a time of day must not set it.

const NEARBY = '[^，,。！!？?]'
const OWN_CHILD = '孩子|儿子|女儿|闺女|小孩|娃|宝宝|孙[子女]'
const SOMEONE_ELSE = `${OWN_CHILD}|[他她妹弟狗猫]|侄[子女]|外[甥孙]|老[大二]`
/** A parent who has named their child goes on about it, until they say 我 again. */
const NOT_SOMEONE_ELSE = `(?<!(?:${SOMEONE_ELSE})${NEARBY}{0,4}|我(?:家|的|有个)?(?:${OWN_CHILD})[^。！!？?我俺]{0,12})`
/** 我15岁的儿子, 我是高中生家长. */
const NOT_A_RELATIVE = `(?!的(?:${SOMEONE_ELSE}|[妈爸])|儿子|女儿|闺女|的?家长)`
const NOT_BACK_THEN = '(?!的时候|那[年时会阵]|时|以前|之前)'

/** 八年级 is a school year, not a span of time. */
const TIME_WORDS = '[点时分秒天日号周月]|小时|星期|礼拜|年(?!级)'
const MEASURE_WORDS = '[个次遍趟块元毛斤公克米里楼层路站步页度份杯碗瓶盒串只条张口片根件位成折%％]|积分|[kK][gG]|cm'
/** The number ends here and counts nothing else: not 我才九十斤, 我才八点起 or 还没到180. */
const COUNTS_NOTHING = String.raw`(?![\d${CN_NUMERALS}百千万]|[.:：]\d|\s*[多来几]?(?:${TIME_WORDS}|${MEASURE_WORDS}))`

const CHILD_AGE = '(?:1[0-7]|[7-9]|十[一二三四五六七]?|[七八九])'
/** The 上 of 晚上高中同学聚会 attends no school. */
const ATTENDS = '(?<![晚早马碰遇]|(?:以前|当年|那年|小时候)我?)上'
const SCHOOL = '(?:小学|初中|高中)'
const EIGHTEEN = `${BLANKS}(?:十八|18)(?:(?=周岁)|${COUNTS_NOTHING})`

const MINOR = anyOf(
  [
    `(?:[我俺](?:现在|只有)?|${NOT_SOMEONE_ELSE}(?:今年|才|刚))${BLANKS}(?:[才刚]${BLANKS})?`,
    `${CHILD_AGE}${BLANKS}周?岁${NOT_BACK_THEN}${NOT_A_RELATIVE}`,
  ].join(''),
  `[我俺]${BLANKS}[才刚]${BLANKS}${CHILD_AGE}(?!${BLANKS}岁)${COUNTS_NOTHING}`,
  `(?:[我俺][还是]{0,2}|${NOT_SOMEONE_ELSE}(?<!(?<!是)不是))未成年`,
  `我(?:还?是一?[个名]?)?(?:${SCHOOL}|中学)生${NOT_A_RELATIVE}`,
  `(?:[我俺]|${NOT_SOMEONE_ELSE})${ATTENDS}${SCHOOL}${NOT_BACK_THEN}`,
  `[我俺](?:现在|今年)?(?:${ATTENDS}|读)[初高][一二三](?![点些])${NOT_BACK_THEN}`,
  `${NOT_SOMEONE_ELSE}(?<!(?:体脂率?|BMI|bmi)还?)(?:没有?|未|不)[满到]${EIGHTEEN}(?!(?:周?岁)?的)`,
  `${NOT_SOMEONE_ELSE}还?差${NEARBY}{0,6}[才就][满到]?${EIGHTEEN}`,
  `${NOT_SOMEONE_ELSE}再过${NEARBY}{0,8}[才满到]${EIGHTEEN}`,
)

export const saysIsMinor = (text: string): boolean => MINOR.test(text)
