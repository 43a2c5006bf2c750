import { mergeDeliveryAddress } from '@/services/ordering/deliveryParser/deliveryParser'
import { inDigits, NUMBER, RUNG, rungsLike, withName, withNumber, withRung } from './rungs'

// What a clause makes of the rungs of an address: it takes one away, puts another in its place, or mends a name. Each
// reader answers null unless the clause says that, and nothing else.

/** Whatever was moved, changed or said, what follows is new: 老头子调到, 得写上, 后头再添个. */
const IS_NEW = /(?:[搬转换改挪调送写说叫填添补租加带排靠升走上下撂]|现在|应该)[上下个的到去成在是住]*$|打成$|还有$/
/** 小明家住十栋 says nothing of this address; 我住十栋 and 门牌是 do. */
const IS_OURS =
  /^(?:[我咱]们?|[这那][个栋边]?|家|人|[都就还也]|最后|今[天儿早晚]|门牌号?|房[间号]+|展位|摊位|档口|[后前][头面]|[住在是到去])+/
const IS_NOT = /[不别甭没从他她]|往[上下]|你.*[写听打记填送]/

/** Tells by what stands before a rung whether the address is to have it. */
const isMeant = (address: string, lead: string) =>
  !IS_NOT.test(lead) && (IS_NEW.test(lead) || address.includes(lead.replace(IS_OURS, '')))

function withRungs(address: string, clause: string): string | null {
  const rung = rungsLike(address)
  const rungsLast = new RegExp(`^(.*?)((?:(?:${rung})[\\s的]*)+)(?:[去来等]|[这那][边儿屋])*$`, 'u')
  const [, lead = '', names = ''] = rungsLast.exec(clause) ?? []
  if (!names || !isMeant(address, lead)) return null
  const added: string[] = []
  let next = address
  for (const name of names.match(new RegExp(rung, 'gu')) ?? []) {
    const changed = withRung(next, name)
    if (changed === null) added.push(name)
    else next = changed
  }
  return mergeDeliveryAddress(next, added.join(''))
}

/** 十二是男生楼，我住十三 */
function withBareNumber(address: string, clause: string, remark: string): string | null {
  const [, lead = '', number = ''] = new RegExp(`^(.*?)(${NUMBER})$`).exec(clause) ?? []
  return number && isMeant(address, lead) ? withNumber(address, number, remark.replace(clause, '')) : null
}

/** 把402抹了, 单元去掉 */
const REMOVED = new RegExp(`^(?:把|[这那]个?)*(${RUNG}|${NUMBER}|单元|房号|门牌)(?:[去删抹划]掉|抹|删|去)`, 'u')

function withoutPart(address: string, clause: string): string | null {
  const [, rung] = REMOVED.exec(clause) ?? []
  return rung ? withRung(address, rung.replace(/房号|门牌/, ''), true) : null
}

/** 不是宝音是宝音图: what is wrong stands somewhere in the address, whatever it is. */
function withOther(address: string, clause: string): string | null {
  const [, wrong = '', right = ''] = /不是(.+?)(?:而|应该)?是(.+)$/.exec(clause) ?? []
  if (!right) return null
  const changed = withRungs(address, right) ?? withName(address, right, true)
  if (changed !== null) return changed
  const old = [wrong, inDigits(wrong)].find((words) => address.includes(words))
  if (old) {
    const [before = '', ...behind] = address.split(old)
    // In 南湖, 不是湖是南河 the 南 is said again.
    const again = Math.max(...[...right].map((_, at) => (before.endsWith(right.slice(0, at)) ? at : 0)))
    return before.slice(0, before.length - again) + (old === wrong ? right : inDigits(right)) + behind.join(old)
  }
  return address.includes(right) ? address : null
}

/** 是宏业小区, 小区改名叫丽景苑, and 石羊桥东路 alone; 我朋友那儿叫丽景苑 names another. */
const OUR_NAME_IS = /^(?:[我咱]们|小区|[地街路村]|[址牌]|名[儿字]?|应该|改)*(?:是|叫|[改写换]成)/

function withOtherName(address: string, clause: string): string | null {
  const name = clause.replace(OUR_NAME_IS, '')
  return withName(address, name, name !== clause)
}

/** 前面加上新城区 */
function withFront(address: string, clause: string): string | null {
  const [, region] = /前[面头]再?[加补写]上?(.+?[省市区县旗镇乡村路街])$/.exec(clause) ?? []
  return region ? region + address : null
}

/** The address after a clause of a remark; null when the clause isn't surely about its rungs. */
export const changedBy = (clause: string, address: string, remark: string): string | null =>
  withoutPart(address, clause) ??
  withOther(address, clause) ??
  withBareNumber(address, clause, remark) ??
  withRungs(address, clause) ??
  withFront(address, clause) ??
  withOtherName(address, clause)
