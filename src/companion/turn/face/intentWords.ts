import { RETRACT_RE } from '@/companion/butler/cartGuard'
import { isOrderTalk, withoutPunctuation } from '@/companion/language/orderTalk'
import { anyOf } from '@/companion/language/patterns'

// The words of the intents that only the face screen knows.

const FINAL_MARK = '[。！!~～]?$'

export const DANCE = anyOf(
  `^(?:给我|[来再你])?[跳扭](?:一?[个支段]|一下)?(?:舞|蒙古舞|走马)(?:[吧呗]|给我看|看看)?${FINAL_MARK}`,
  '^来段(?:舞|走马)',
)

export const asksToDance = (text: string): boolean => DANCE.test(text.trim())

export const DECLINES = anyOf(RETRACT_RE.source, '不[用要加了]|算了|别加|先不')
const YES = '可以|加上|来吧|[要好嗯行加对]'
/** Nothing but agreement: 好困啊 and 加班好累 order no food. */
const ONLY_YES = new RegExp(`^(?:${YES})(?:${YES}|[的呀啊吧呗啦了呢哈哦噢嘞咯喽哇滴哒嘛])*$`)
const LONGEST_YES = 8

export function offerAnswer(text: string): 'yes' | 'no' | null {
  if (DECLINES.test(text)) return 'no'
  const words = withoutPunctuation(text).replaceAll('…', '')
  return words.length <= LONGEST_YES && ONLY_YES.test(words) ? 'yes' : null
}

const REFUSES_MENU = anyOf(
  '不是不[会想]点',
  '(?:别|不要|不用|甭)(?:给[我俺]|替我|帮我)?(?:[递开上拿弹跳]|打开|跳到)个?菜单',
  '别给我点菜|不是来(?:吃饭|点菜|点餐)',
)
const BARE_CANNOT = /^[我俺]?(?:还是)?不太?会[啊呀呢哎欸诶]?[。！!，,…]*$/
const CHOOSING = '选(?:$|[\\s，,。！!？?…吃喝菜啥哪餐单饭]|什么)'
const ORDERING = '点(?![个一两]?[^\\s，,。！!？?]{0,2}(?:专业|工作|学校|衣服|东西|方向))'
export const ASKS_FOR_MENU = anyOf(
  `[我俺](?:不太?会|不知道怎么)(?:点[单餐菜]|下单|${CHOOSING}|${ORDERING})`,
  '怎么点|不会点|给我看看?菜单|看看菜单|菜单(?:呢|在哪)|我自己点|我要自己选',
)
const ABOUT_ORDERING = /菜单|点[餐单菜]|[吃喝堡饼饿]|篮子|下单|加车/

interface Before {
  /** The companion's last answer. */
  lastLine: string
  prevUserText: string
  basketFilled: boolean
}

/** A bare 我不会 counts only where the talk was about ordering. */
export function cannotOrder(text: string, { lastLine, prevUserText, basketFilled }: Before): boolean {
  if (REFUSES_MENU.test(text)) return false
  if (!BARE_CANNOT.test(text.trim())) return ASKS_FOR_MENU.test(text)
  return lastLine ? ABOUT_ORDERING.test(lastLine) : basketFilled || isOrderTalk(prevUserText)
}
