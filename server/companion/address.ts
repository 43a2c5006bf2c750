import { CLAUSE_MARKS, clausesWithMarks } from '@/companion/language/clauses'
import { parseDeliverySpeech } from '@/services/ordering/deliveryParser/deliveryParser'
import type { Cart } from '../ordering/carts'
import { PORTIONS } from './formula'

// Finds where a meal is to be brought. 送到花园街23号 asks for that. 把孩子送到学校 and 送到了吗 don't.

const POLITE =
  '(?:麻烦|请|[帮给替]我们?|我[要想]|外[卖送]|直接|现在|就|都|一起|然后|再|顺便|能不能|可以|能|你们?|[，,])*'
/** No place at a table in the restaurant. */
const PLACE = `(?!的|[^${CLAUSE_MARKS}]*[桌座])[^了吗呢么没多几谁啥${CLAUSE_MARKS}]+?`
const END = `(?:[吧啊呀哦哈吗]|可以|谢+|行不?)*[${CLAUSE_MARKS}]*$`

/** What a rider can find: 花园街23号, but not 公司. */
const FINDABLE =
  /(?:[路街巷道院区村镇园苑厦寓场号栋幢楼]|胡同|单元|公寓).*\d|\d.*[号栋幢楼室]|[一二三四五六七八九十]+[号栋幢]/
const LABELLED = new RegExp(`^${POLITE}(?:我的|收货|送餐)?[地住]址(?:[是在]|[:：])?(${PLACE})${END}`)
const BARE = new RegExp(`^(?:我们?|公司|单位)?(?:家|就|住)?[在是]?(${PLACE})${END}`)
const RECEIVER = /^(?:收[货件]人|联系人|我叫|姓名|联系电话|电话|手机号?)|(?<!\d)1\d{10}(?!\d)/

/** Takes the address out of what a guest says, and leaves 外送 in its place. `dish` finds a dish. */
export function withoutAddress(said: string, dish: string): { text: string; address: Cart['address'] } {
  const told: string[] = []
  const tell = (words: string) => {
    told.push(words)
    return '外送'
  }
  /** 送两份馅饼到花园街, and 送两份馅饼 */
  const bringsDish = new RegExp(`^(${POLITE})送(${dish})(过来|到)?`)
  const brings = new RegExp(
    `^(.*?${dish}(?:${PORTIONS})?)?${POLITE}送(?:[到至往去][:：]?|(?=.*\\d|我?们?(?:家|公司|单位|学校|办公室)))(${PLACE})(?:(?=${PORTIONS}的?${dish})|${END})`,
  )
  const clauses = clausesWithMarks(said).map((clause) =>
    clause
      .replace(bringsDish, (_, before, dishes, to) => `${before}来${dishes}${to === '到' ? '送到' : '，外送，'}`)
      .replace(brings, (_, before = '', place) => `${before}，${tell(place)}，`),
  )
  const isBrought = told.length > 0 || clauses.some((clause) => /外[卖送]|送过来|送上门/.test(clause))
  const rest = clauses.map((clause) => {
    const [, place = ''] = (isBrought && BARE.exec(clause)) || LABELLED.exec(clause) || []
    if (FINDABLE.test(place) && !new RegExp(dish).test(place)) return `${tell(place)}，`
    if (!isBrought || !RECEIVER.test(clause)) return clause
    told.push(clause)
    return ''
  })
  const { contact, phone, address } = parseDeliverySpeech(told.join('，'))
  return { text: rest.join(''), address: FINDABLE.test(address) ? { contact, phone, address } : null }
}
