import { AT_THE_DOOR, namedPlace, parseDeliverySpeech } from '@/services/ordering/deliveryParser/deliveryParser'
import { NUMBER } from './rungs'

// Finds the place to which a clause moves the meal. It takes the place of the whole address, so a landmark, a way to the
// door, the house itself or somebody else's place must not pass for one: the clause names the place, and nothing else.

/** Where someone is, or wants the meal. */
const LEAD =
  /^(?:[我咱]们?|人(?=[在都])|自个儿|现在|往后|今[天儿晚]|[上中下]午|[就正还都刚又请]|重?新?写上?|(?:改|给)?送(?:[到去至往]|给)?|[搬挪][到去来]?|在|住(?!院)在?|[到来]|去(?!趟)|回(?!民)|[改换]成|新?[地住]址是?)+/
const IN_THE_HOUSE =
  /^(?:[靠从过走进沿往放搁挂存留]|[小社园]区|物业|地下|绕(?!城)|.{0,2}(?:楼[上下]|.?[书育球]馆|食堂|宿舍|教学楼|办公楼|门口))|[路街巷]$|旁边|对[面过]|附近|隔壁|挨着|[左右][手转拐]/
/** Behind the name of a place: a part of it, and no word of what is done there. */
const PART_OF_IT = new RegExp(`^$|${NUMBER}|${AT_THE_DOOR}|[里外头边下口旁室房店户家处站场诊部科]$`)
/** 住锦江之星 and 二中北门 are places where no address stands yet. */
const LIVES_AT = /^.*(?:住(?!院)在?|送[到去]?|叫|搜)/
const NAME = /^[^我你他这那就在到去从把给有没不了进出过走送找等是叫隔旁附，\d]{3,8}$/

/** 三号楼 is no other place, but 前门大街 is. */
const NO_NAME = new RegExp(
  `^.{0,2}${NUMBER}(?:号|单元|[栋幢座层楼期区室房床排队组班])|.(?:住(?![院宅])|回(?!民)|[送靠搬去改换])`,
)

/** Another place than that of the address; empty when the clause names none for sure. */
export function otherPlaceIn(clause: string, address: string): string {
  const place = clause.replace(LEAD, '').replace(address ? /[来去]$/ : /^是|[来去]$/g, '')
  const name = namedPlace(place)
  if (address) {
    const isOther = name && !address.includes(name) && !NO_NAME.test(place)
    return isOther && PART_OF_IT.test(place.slice(name.length)) && !IN_THE_HOUSE.test(place) ? place : ''
  }
  if (name) return place
  // 我和同事在万达写字楼
  const where = clause.replace(/^.*在/, '')
  if (namedPlace(where)) return where
  const named = clause.replace(LIVES_AT, '')
  if (NAME.test(named) && (named !== clause || /..[东南西北后正]门$/.test(named))) return named
  const heard = parseDeliverySpeech(clause)
  // 地址我得问问 names none yet.
  const isPlace = heard.addressMode === 'replace' && !/^我?得/.test(heard.address)
  return isPlace ? heard.address.replace(LEAD, '') : ''
}
