import { SURNAME_FIRST } from '@/constants/surnames'
import { digitsOf, isMobile, spokenDigits } from '@/lib/mobileNumber'
import { PHONE_LABELS, UNIT_WORDS } from './words'

// Behind an address people tell who gets the meal or the parcel without saying so: 世纪大道100号，张三，幺三八，零零幺三，八洞洞两.

/** 洞, 拐 and 勾 are said for digits that sound like others. */
const READ_OUT: Record<string, string> = { 洞: '零', 拐: '七', 勾: '九' }
const DIGIT = '[\\d０-９零〇洞幺一二两三四五六七拐八九勾]'
/** 139 1234 5678 is read first. Else the room of 1501，139 1234 5678 would be its beginning. */
const GROUPED = new RegExp(`(?<!\\d)[1１一幺]${DIGIT}{2}(?:[，,、\\s-]?${DIGIT}{4}){2}(?!${DIGIT})`, 'g')
const NUMBER = new RegExp(`(?<!\\d)[1１一幺](?:[，,、\\s]?${DIGIT}){10}(?!${DIGIT}|${UNIT_WORDS})`, 'g')

function joined(number: string): string {
  const digits = digitsOf(spokenDigits(number.replace(/[洞拐勾]/g, (sign) => READ_OUT[sign]!)))
  return isMobile(digits) ? digits : number
}

/** 陆家嘴, 马路边, 谢了 and 姜不要 only begin like a name. */
const NAME = `(${SURNAME_FIRST}(?:先生|女士|小姐|[^\\P{Script=Han}不了啦多放]{1,2})(?<![路道街巷边里口汇嘴角庄村镇区桥湾浦河门楼收县市州堡]|(?<!园)园))收?`
const BEFORE_NUMBER = new RegExp(
  `(?<=[，,]\\s?|[\\d号室楼层座栋幢]\\s)${NAME}[，,、\\s]{0,2}(?=${PHONE_LABELS}?[是:：\\s]?1\\d{10})`,
  'gu',
)
const BEHIND_NUMBER = new RegExp(`(?<=1\\d{10}[，,\\s]{1,2})${NAME}(?=[，,。]|$)`, 'gu')

/** The text with the receiver's name and number as the parser knows them: 世纪大道100号，收货人张三，13800138002. */
export const withReceiver = (text: string): string =>
  text
    .replace(GROUPED, joined)
    .replace(NUMBER, joined)
    .replace(BEFORE_NUMBER, '收货人$1，')
    .replace(BEHIND_NUMBER, '收货人$1')
