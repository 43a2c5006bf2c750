import { mergeDeliveryAddress } from '@/services/ordering/deliveryParser/deliveryParser'
import { inDigits, NUMBER, RUNG, rungsLike, withRung } from './rungs'

// What a clause makes of the rungs of an address: it takes one away or puts another in its place. Each reader answers null
// unless the clause says that, and nothing else.

/** Whatever was moved, changed or said, what follows is new: 老头子调到, 得写上, 后头再添个. */
const IS_NEW = /(?:[搬转换改挪调送写说叫填添补租加带排靠升走上下撂]|现在|应该)[上下个的到去成在是住]*$|打成$|还有$/
/** 小明家住十栋 says nothing of this address; 我住十栋 and 门牌是 do. */
const IS_OURS =
  /^(?:[我咱]们?|[这那][个栋边]?|同一?[个栋]的?|家|人|[都就还也]|最后|今[天儿早晚]|门牌号?|房[间号]+|展位|摊位|档口|[后前][头面]|[住在是到去的])+/
const IS_NOT = /[不别甭没从他她怎码禁柜尾]|往[上下]|你.*[写听打记填送]/

function withRungs(address: string, clause: string): string | null {
  const rung = rungsLike(address)
  const rungsLast = new RegExp(`^(.*?)((?:(?:${rung})[\\s的]*)+)(?:[去来等]|[这那][边儿屋])*$`, 'u')
  const [, lead = '', names = ''] = rungsLast.exec(clause) ?? []
  const isMeant = !IS_NOT.test(lead) && (IS_NEW.test(lead) || address.includes(lead.replace(IS_OURS, '')))
  if (!names || !isMeant) return null
  const added: string[] = []
  let next = address
  for (const name of names.match(new RegExp(rung, 'gu')) ?? []) {
    const changed = withRung(next, name)
    if (changed === null) added.push(name)
    else next = changed
  }
  return mergeDeliveryAddress(next, added.join(''))
}

/** 把402抹了, 单元去掉 */
const REMOVED = new RegExp(`^(?:把|[这那]个?)*(${RUNG}|${NUMBER}|单元|房号|门牌)(?:[去删抹划]掉|抹|删|去)`, 'u')

function withoutPart(address: string, clause: string): string | null {
  const [, rung] = REMOVED.exec(clause) ?? []
  return rung ? withRung(address, rung.replace(/房号|门牌/, ''), true) : null
}

/** 是幸福路不是幸福里 */
const RIGHT_FIRST = new RegExp(`^(?:.{0,4}是|(?=${NUMBER}))([^送在到的]+)不是([^是]+)$`)
/** 纬三路改成经三路. In 小区改成南湖花园 the first word is only a kind of place. */
const CHANGED = /^把?(.{3,}?)[改换]成/

/** 不是宝音是宝音图: what is wrong stands somewhere in the address, whatever it is. */
function withOther(address: string, clause: string): string | null {
  const wrongFirst = clause.replace(RIGHT_FIRST, '不是$2是$1').replace(CHANGED, '不是$1是')
  const [, wrong = '', right = ''] = /不是(.+?)(?:而|应该)?是(.+)$/.exec(wrongFirst) ?? []
  if (!right || IS_NOT.test(wrong)) return null
  const changed = withRungs(address, right)
  if (changed !== null) return changed
  const old = [wrong, inDigits(wrong)].find((words) => address.includes(words))
  if (old) return address.replace(old, () => (old === wrong ? right : inDigits(right)))
  return address.includes(right) ? address : null
}

/** The address after a clause of a remark; null when the clause isn't surely about its rungs. */
export const changedBy = (clause: string, address: string): string | null =>
  withoutPart(address, clause) ?? withOther(address, clause) ?? withRungs(address, clause)
