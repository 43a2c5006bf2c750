import { AT_THE_DOOR, namedPlace, parseDeliverySpeech } from '@/services/ordering/deliveryParser/deliveryParser'
import { NAME, NUMBER } from './rungs'

// Finds the place to which a clause moves the meal. It takes the place of the whole address, so a landmark, a way to the
// door, the house itself or somebody else's place must not pass for one.

/** Where someone is, or wants the meal. */
const TO = '(?:改|给)?送(?:[到去至往]|给)?|[搬挪][到去来]?|在|住(?!院)在?|[到来]|去(?!趟)|回(?!民)|[改换]成|[地住]址是?'
const LEAD = new RegExp(`^(?:现在|${TO}|[我咱]们?(?=${TO}|宿舍)|宿舍|[上中下]午|重?新?写上?|马路对[过面])+`)
/** 三号楼 is no other place, but 前门大街 is. In 往后都送村委会 the place begins later. */
const NO_NAME = new RegExp(
  `^.{0,2}${NUMBER}(?:号|单元|[栋幢座层楼期区室房床排队组班])|.(?:住(?![院宅])|回(?!民)|[送靠搬去])`,
)
const IN_THE_HOUSE = /^(?:[从过走进沿往放搁挂存留]|绕(?!城)|.{0,2}(?:图书馆|体育馆|食堂|宿舍|教学楼|办公楼))|[路街巷]$/
const LANDMARK = /旁边|对面|附近|隔壁|挨着|[左右][手转拐]/
/** Behind the name of a place: a part of it, and no word of what is done there. */
const PART_OF_IT = new RegExp(`^$|${NUMBER}|${AT_THE_DOOR}|[里外头边下口旁室店户家处站场诊部科]$`)
/** 住锦江之星 and 二中北门 are places where no address stands yet. */
const LIVES_AT = /^.*(?:住(?!院)在?|送[到去]?|叫|搜)/

/** 我在新世纪广场跳舞 tells where the meal goes, whatever is done there; 我妹住 and 老板说公司要搬去 don't. */
const IS_AT = '(?:在|住在?|[搬挪][到去来]?)$'
const WE_ARE_AT = new RegExp(`(?:^|[我咱]们?|人|现在|自个儿|今[天儿晚])[就正还都刚]?${IS_AT}`)

/** Another place than that of the address; empty when the clause names none for sure. */
export function otherPlaceIn(clause: string, address: string): string {
  const isFirst = address === ''
  const starts = [...clause.matchAll(new RegExp(TO, 'g'))].map((match) => match.index + match[0].length)
  for (const start of [0, ...starts]) {
    const place = clause
      .slice(start)
      .replace(LEAD, '')
      .replace(/[来去]$/, '')
    const name = namedPlace(place)
    const lead = clause.slice(0, start)
    if (!name || address.includes(name) || NO_NAME.test(place)) continue
    const isHere = WE_ARE_AT.test(lead)
    if (!isHere && new RegExp(IS_AT).test(lead)) continue
    const isSure = isHere || (PART_OF_IT.test(place.slice(name.length)) && !LANDMARK.test(clause))
    if ((isSure && !IN_THE_HOUSE.test(place)) || isFirst) return place
  }
  if (!isFirst) return ''
  const place = clause.replace(LIVES_AT, '')
  if (NAME.test(place) && (place !== clause || /..[东南西北后正]门$/.test(place))) return place
  const heard = parseDeliverySpeech(clause)
  // 地址我得问问 names none yet.
  const isPlace = heard.addressMode === 'replace' && !/^我?得/.test(heard.address)
  return isPlace ? heard.address.replace(LEAD, '') : ''
}
