import { CLAUSE_MARKS, clausesWithMarks, withPausesMarked } from '@/companion/language/clauses'
import { CN_NUMERALS, NUMERAL } from '@/companion/language/numerals'
import { isAssent } from '@/companion/language/placesOrder'
import { RELATIVE } from '@/companion/language/relatives'
import { isPartial } from '@/services/ordering/deliveryParser/addressParts'
import {
  canBeFound,
  isForRider,
  isNumbered,
  parseDeliverySpeech,
  VAGUE,
  withReceiver,
} from '@/services/ordering/deliveryParser/deliveryParser'
import type { Cart } from '../ordering/carts'
import { COUNT, MEASURE, PORTIONS, TASTE } from './formula'

// Finds where a meal is to be brought or sent. 送到花园街23号 asks for that. 把孩子送到学校 and 送到了吗 don't.

const HASTE = '尽快|赶[紧快]|快点儿?|快$|马上|立刻|最好|早点|[一待等]会儿?'
/** 六点前, 半小时内 */
const IN_TIME = `(?:今[天晚]|[早中下晚][上午])?(?:${NUMERAL}点(?:半|${NUMERAL}分?)?|(?:半|${NUMERAL})个?半?(?:小时|钟头|刻钟|分钟))[之以]?[前内]`
const POLITE = `(?:麻烦|请|那|还是|[帮给替](?:我们?)?|我[要想]|外[卖送]|直接|现在|就|都|一起|然后|再|顺便|能不能|可以|能|你们?|${HASTE}|${IN_TIME}|[，,\\s])*`
/** No place at a table in the restaurant. 国际中心C座 is a tower. */
const PLACE = `(?!的|[^${CLAUSE_MARKS}]*(?:桌|座位|位子|包[间厢房]|[号我你的那这窗边]座))[^了吗呢么没多几谁啥${CLAUSE_MARKS}]+?`
const END = `(?:[吧啊呀哦哈吗]|可以|谢|(?<![银支])行不?)*[${CLAUSE_MARKS}]*$`
const TO = `(?:(?:配?送|寄)(?:[到至往去][:：]?|(?=.*\\d|我?们?(?:${RELATIVE}){0,2}(?:家|公司|单位|学校|办公室|那[儿里])))|(?:邮?寄|快递)(?:顺丰)?[到至往给回][:：]?)`
/** Before 送到 these words refuse it, tell of it or ask about it. */
const NOT_TO =
  '(?:[别甭没]|(?<!能|可|行)不[用要能会想]?)(?:再|先|[给帮]我)*$|(?<![给帮替])(?:我|[他她]们?)$|昨|前天|刚|上[次回周]|几|谁|哪|怎|什么'
/** 送到 呃，花园街 */
const AFTER_TO = /(?<=[送寄][到至往去])\s+/g
/** What a rider or the kitchen is told right behind a place: 送到3号楼501到了打电话. Speech has no pause there. */
const BEHIND_PLACE =
  '(?<=[\\d号栋幢楼层室院元]|公司|单位|家)(?:快?到(?:楼下|门口)?了(?![吗的都也]|没(?!人就))|(?:没有?)?电梯|家里|我在|门禁|[别不]要?[敲按]|没人就|放门口就|(?<=公司|单位|家)麻烦|麻烦(?![你您]?(?:提醒|[叫喊]))|快一?点|多[给放要拿双](?!了))'
/** 羊汤送到公司到了洒了 tells of a meal that has come, unless one was asked for. The 条 of 薯条 counts nothing. */
const ASKED_FOR = new RegExp(`(?:[来要]|(?<![\\d${CN_NUMERALS}有])点)(?![的了])|${COUNT}${MEASURE}`)
/** 羊肉饭一份，送 */
const ONLY_BRING = /^送吧?(?=[^\p{L}?？]*$)/u
const SENT = /寄(?![封信个存东])|快递(?:[到至往给回走]|[出过]去)|[发走]快递|次日达/

/** Before 送到公司 these change nothing: 今天送到公司, 算了还是送公司. */
const THIS_TIME = /今[天儿]|这[次回]|改(?!天)|算了|不对|[，,]/g
/** Where the guest is, or where the last meal went: 送到这儿, 送到小区门口, 送到上次那儿 */
const SAME_PLACE = /^(?:[^家]$|[这哪]|楼上|小区|我[手这那]|老地方|上[次回]|原来|之前|昨天)/
const IS_VAGUE = new RegExp(`^${VAGUE}$`)
/** 我公司, 我妈家里 */
const ENDS_VAGUE = new RegExp(`^[^不别]{0,4}${VAGUE}[里来]?$`)
/** In 李四13812345678 the name would pass for a digit. */
const BEFORE_PHONE = /(?<=[一二三四五六七八九十])(?=1\d{10}(?!\d))/g
const LABELLED = new RegExp(`^${POLITE}(?:我的|收货|送餐)?[地住]址(?:[是在]|[改换][成到]|[:：])?(${PLACE})${END}`)
const BARE = new RegExp(
  `^(?!.*(?:送到|[别不].?送))(?:[我他她]们?|公司|单位)?(?:家|就|住|还)?[在是]?(${PLACE})呢?${END}`,
)
/** 3单元，501 */
const ROOM = new RegExp(`^\\d{3,4}[${CLAUSE_MARKS}]*$`)
const RECEIVER = /^(?:收[货件]人|联系人|我叫|姓名|联系电话|电话|手机号?)|(?<!\d)1\d{10}(?!\d)/

/** Takes the address out of what a guest says, and leaves in its place how the meal gets there. `dish` finds a dish. */
export function withoutAddress(said: string, dish: string): { text: string; address: Cart['address'] } {
  const way = SENT.test(said) ? '走快递' : '外送'
  const found: string[] = []
  /** 公司 and 公司，12楼 are told as they are said, unless a place that can be found stands beside them. */
  let vague = ''
  const details: string[] = []
  const tell = (words: string) => {
    if (canBeFound(words)) found.push(words)
    else vague = words.replace(/(?:就|[来去]$|\s).*/s, '')
    return way
  }
  const hasDish = new RegExp(dish)
  /** 送两份馅饼到花园街, and 送两份馅饼 */
  const bringsDish = new RegExp(`^(${POLITE})([送寄])(${dish})(过[来去]|到)?`)
  /** 送薯条吗. 能送两份馅饼吗 is a polite order. */
  const asksForPresent = new RegExp(`^(?!.*(?:能|可以)).*送${dish}[吗么不没][${CLAUSE_MARKS}]*$`)
  /** 十二碗羊肉汤送护士站 */
  const toDesk = `(?<=${dish}(?:${PORTIONS})?)送(?=[^了的${CLAUSE_MARKS}]{0,4}[站台室楼门厅堂舍间处院所岗亭口])`
  const brings = new RegExp(
    `^(.*?)(?:${TO}|${toDesk})(${PLACE})(?:(?=${PORTIONS}的?${dish}|${dish}${PORTIONS}|来${PORTIONS})|${END})`,
  )
  const isPolite = new RegExp(`^(?:.*?${dish}(?:${PORTIONS})?)?${POLITE}$`)
  const isNot = new RegExp(`${NOT_TO}|[把将](?![餐饭菜它这那]|外卖|东西)`)
  /** The 把 of 手把肉 takes nobody anywhere. */
  const withDishesCovered = (text: string) => text.replace(new RegExp(dish, 'g'), '菜')
  const isOfWay = new RegExp(`${HASTE}|${IN_TIME}|${POLITE}$`, 'g')
  const behindPlace = new RegExp(`${BEHIND_PLACE}.*?(?=(?:再?来)?${dish}|[${CLAUSE_MARKS}]|$)`, 'g')
  const spoken = withPausesMarked(withReceiver(said.replace(AFTER_TO, ''))).replace(
    behindPlace,
    (found, at: number, whole: string) =>
      /^快?到/.test(found) && !isForRider(found) && !ASKED_FOR.test(whole.slice(0, at)) ? found : `，${found}，`,
  )
  const clauses = clausesWithMarks(spoken).map((clause) =>
    clause
      .replace(ONLY_BRING, way)
      .replace(bringsDish, (found, before, verb, dishes, to) =>
        asksForPresent.test(clause) ? found : `${before}来${dishes}${to === '到' ? `${verb}到` : `，${way}，`}`,
      )
      .replace(brings, (found, lead, place) => {
        const isMeant =
          canBeFound(place) && !hasDish.test(place)
            ? !isNot.test(withDishesCovered(lead))
            : // 今天送到公司 asks for it, and 今天送到公司的汤洒了 tells.
              isPolite.test(ENDS_VAGUE.test(place) ? lead.replace(THIS_TIME, '') : lead)
        return isMeant ? `${lead.replace(isOfWay, '')}，${tell(place)}，` : found
      }),
  )
  const isBrought = clauses.some((clause) => /外[卖送]|送过[来去]|送上门/.test(clause) || SENT.test(clause))
  const rest = clauses.map((clause) => {
    const [, place = ''] = LABELLED.exec(clause) || (isBrought && BARE.exec(clause)) || []
    // 我还在公司呢，送到家 is for home.
    const isTold = isNumbered(place) || (IS_VAGUE.test(place) && !vague)
    if (isTold && !hasDish.test(place)) return `${tell(place)}，`
    const isDetail = found.length > 0 && (isForRider(clause) || ROOM.test(clause)) && !hasDish.test(clause)
    if (!isBrought || !(isDetail || RECEIVER.test(clause))) return clause
    details.push(clause)
    return ''
  })
  const isWhole = found.some((place) => !isPartial(place))
  const told = [isWhole ? '' : vague, ...found, ...details].filter(Boolean).join('，')
  const heard = parseDeliverySpeech(`送到${told.replace(BEFORE_PHONE, '，')}`)
  const { contact, phone, address, addressMode } = heard
  // 门口 and 送到后打电话 name no place.
  const isPlace = address && (canBeFound(address) || (addressMode === 'replace' && !SAME_PLACE.test(address)))
  return { text: rest.join(''), address: isPlace ? { contact, phone, address } : null }
}

/** 地址写错了，改成…; 把地址改成…; 换个地址，… */
const CORRECTS = new RegExp(
  `^(?:小?豆卷)?${POLITE}(?:把?(?:我的|刚才的?|收货|送餐|外卖)*[地住]址(?:[写填说]?错了|不对|[改换])|修?[改换](?:一?[个下])?(?:收货|送餐)?[地住]址)`,
)
/** 算了，换成公司的地址 */
const TO_OWN = new RegExp(`^(?:算了|不对|还是|那|就|[，,])*(?:[改换]成?|用)(我?们?${VAGUE}里?)的?[地住]址`)
/** What follows is the right one, as behind 改成. */
const RIGHT_ONE = /[写填说]?(?:错了|不对)[，,\s]*(?:应该)?是/

/** 少放辣 is for the kitchen, and 别放门口 for the rider. */
export const isTaste = (clause: string) => TASTE.test(clause) && !isForRider(clause)

/** The address that a guest gives in place of a wrong one, where they speak of nothing else. 换个地址 gives an empty one. */
export function correctedAddress(text: string): Cart['address'] {
  const said = text.replace(TO_OWN, '地址改成$1')
  if (!CORRECTS.test(said)) return null
  const words = said.replace(/(?:[吧啊呀谢]|[^\p{L}\p{N}])+$/u, '')
  if (!/[\p{L}\p{N}]/u.test(words.replace(CORRECTS, ''))) return { contact: '', phone: '', address: '' }
  const { contact, phone, address } = parseDeliverySpeech(words.replace(RIGHT_ONE, '改成'))
  const [told = '', ...others] = address.split(/[，,\s]+/).filter((clause) => !isAssent(clause))
  // Speech has few marks: 是86号别放花生.
  const place = isTaste(told) ? told.replace(TASTE, '') : told
  const details = others.filter((clause) => !isTaste(clause))
  const isPlace = canBeFound(place) || isPartial(place) || ENDS_VAGUE.test(place)
  const isWhole = isPlace && details.every((clause) => isForRider(clause) || isNumbered(clause))
  return isWhole ? { contact, phone, address: [place, ...details].join('，') } : null
}
