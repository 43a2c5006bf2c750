import {
  mergeDeliveryAddress,
  type ParsedDeliverySpeech,
  parseDeliverySpeech,
} from '@/services/ordering/deliveryParser/deliveryParser'

// What a spoken sentence makes of the address that stands in the form. The parser takes any sentence for a first one;
// but most that are said beside an address are about that one: a floor to add, a door to mend, or that it is right.

/** 收件人改一下，李四; 名字写错了，叫李四; 收货人写李四 */
const NEW_ONE_FOLLOWS =
  /(?<=[人字名话号址])[改换]一?下[，,\s]*(?:[是叫]|[改换][成为])?(?=.)|[写说]?错了[，,\s]*(?:(?:应该)?[是叫]|(?=[1１一幺]))|(?<=收[货件]人|联系人|名字)就?写(?!错)成?/g

/** 别送到学校 names where the guest is not. */
const REFUSED = /(?:别|不要|不用)[再给我]*送[到去至往](?![^，,。]*地址)[^，,。]*[，,。]?/g

const DIGIT = '[A-Za-z0-9０-９]'
const NUMBER = '[A-Za-z0-9０-９零〇一二两三四五六七八九十百]+'
/** Each list holds the words that count the same thing, as a house. The empty one is for 501 without 室. */
const KINDS = [['号院'], ['号楼', '栋', '幢', '座'], ['单元'], ['层', '楼'], ['期'], ['区'], ['号'], ['室', '号房', '']]
const PARTS = new RegExp(
  `${NUMBER}(?:号[院楼房]|单元|[栋幢座层楼期区号室])|(?<!${DIGIT})${DIGIT}{2,6}(?!${DIGIT})|[零〇一二三四五六七八九]{3,}`,
  'g',
)
/** Words beside such a part: 楼号错了，应该是… */
const SMALL =
  /帮我|麻烦|[地住]址|门牌|房间|单元|号码|后面|最后|应该|现在|不对|写错|[改换写][成为到]?|[我咱]们?|[这那]个?|不?是|加上?|补上?|一个|还有|对了|[楼房栋室号门数在住再还要得个把就和都哎嗯吧了啊呀的错]/g

const marksOf = /[，,。；;、\s]+/
const leftOver = (text: string) => text.replace(PARTS, '').replace(SMALL, '')

/** The parts that a clause names, after its last 改成 or 是; none when it speaks of anything else. */
function partsOf(clause: string): string[] {
  const [said = ''] = clause.replace(/^.*(?:[改换写][成为到]?|(?<!不)是)/, '').split('不是')
  return leftOver(clause) ? [] : (said.match(PARTS) ?? [])
}

/** The address with this part in the place of the one of its kind. */
function withPart(address: string, part: string): string {
  const kind = KINDS.find((units) => units.some((unit) => part.endsWith(unit)))!
  const isRoom = kind.includes('')
  const pattern = isRoom
    ? `[A-Za-z0-9０-９]{2,}(室|号房|)(?=$|[，,。；;、\\s])`
    : `${NUMBER}(${kind.join('|')})(?![院楼房])`
  const old = [...address.matchAll(new RegExp(`(?<!${NUMBER.slice(0, -1)})${pattern}`, 'g'))].pop()
  if (!old) return address
  const unit = isRoom && !/[室房]$/.test(part) ? old[1] : ''
  return address.slice(0, old.index) + part + unit + address.slice(old.index + old[0].length)
}

/** What stands behind it is a whole address, whatever it is called: 地址是育才小学, 家住锦绣江南. */
const LABEL =
  /[地住]址(?:[^，,。]{0,4}[，,。]?(?:[改换写][成为到]|写上|(?<!不)[是在写]))?|(?:家|公司|单位)现?在?在|(?:家|我|现在)住在?|住[在到]|搬到了?|送[到去至往]/g
/** Alone they are no address, so that the parser drops them. */
const AT_THE_DOOR =
  /门[禁铃卡口岗卫把]|[东南西北前后侧正]门|大[厅堂]|前台|传达室|会议室|驿站|电梯|物业|保安|密码|柜|隔壁/
/** 地址跟上次一样, 送到了 and 送到家 name no other place. */
const NO_PLACE =
  /^(?:$|[的了得后时之以也都还就又再这那哪写填加补改换能有里少删详]|清空|对[的了吧]?$|我?(?:家(?:[里就吧门]|$)|重)|老[地样]|.了?$)|^.{0,3}[不没吗呢你您请给错看帮跟太几多]|原来|上次|一样|正确/
/** But 加油站 and 时代小学 do, whatever they begin with. */
const BUILDING =
  /^[^不没放打按叫找等交了上个]+(?:[学医]院|小学|中学|大学|学校|幼儿园|[酒网]吧|[站宫馆城厅庄]|大楼|公司|超市|银行|客栈)$/
/** Nor do 小区东门 and 一楼大厅. */
const IN_THE_HOUSE = new RegExp(
  `^(?:[我咱]们|小区|院子?|单元|${NUMBER}[楼层]|菜鸟|快递)*(?:${AT_THE_DOOR.source}|楼[上下]|对面)`,
)
const ROAD_OR_ESTATE =
  /^(.+?)(?:[路街巷镇村苑庭]|胡同|大道|小区|[花家]园|公寓|大厦|广场|中心|[酒饭]店|宾馆|商场|[A-Za-z0-9０-９一二三四五六七八九十]+(?:号[院楼]?|[栋幢座区]))/
/** They tell the way to a door: 从幸福路那个门进, 旁边有个超市. */
const WAY = /(?:旁边|对面|附近|隔壁|后面|靠近)(?!的)|[进走拐]$|[左右]转|等我|[路街]上$/

/** 我们小区 and 放小区门口 name no estate. */
const UNNAMED = /^(?:[我咱]们?|[这那]个?|放[在到]?|[从在就把])+/

const withoutMarks = (text: string) => text.replace(/^[，,。；;、:：\s]+/, '')

function isDetail(text: string): boolean {
  const [first = ''] = text.split(marksOf)
  const { address, addressMode } = parseDeliverySpeech(text)
  return partsOf(first).length > 0 || WAY.test(first) || (address !== '' && addressMode === 'append')
}

const tellsDetail = (clause: string) =>
  !/[吗呢？?]$|^(?:帮我|把)*电话[是改换留写]/.test(clause) &&
  (AT_THE_DOOR.test(clause) || parseDeliverySpeech(clause.replace(/[地住]址|送[到去至]/g, '')).address !== '')

function isNamed(clause: string): boolean {
  const name = ROAD_OR_ESTATE.exec(clause.replace(/^.*[改换写][成为到]/, ''))?.[1] ?? ''
  return leftOver(name) !== '' && name.replace(UNNAMED, '').length > 1 && !WAY.test(clause)
}

const namesPlace = (clause: string) =>
  isNamed(clause) || (!IN_THE_HOUSE.test(clause) && (BUILDING.test(clause) || !NO_PLACE.test(clause)))

function wholeAddress(said: string, heard: string): string {
  // The last counts: 改地址，送到工人文化宫.
  for (const label of [...said.matchAll(LABEL)].reverse()) {
    const rest = withoutMarks(said.slice(label.index + label[0].length))
    const [first = ''] = rest.split(marksOf)
    if (namesPlace(first) && !isDetail(rest)) return parseDeliverySpeech(`地址是${rest}`).address
  }
  const place = heard
    .split(marksOf)
    .find((clause) => isNamed(clause) || partsOf(clause).length > 0 || tellsDetail(clause))
  return place && isNamed(place) ? heard.slice(heard.indexOf(place)) : ''
}

function changed(before: string, said: string): string {
  const clauses = said.split(marksOf).filter(Boolean)
  const parts = clauses.flatMap(partsOf)
  const address = mergeDeliveryAddress(parts.reduce(withPart, before), parts.join(''))
  const others = clauses.filter((clause) => leftOver(clause))
  const from = others.findIndex(tellsDetail)
  return from < 0 ? address : mergeDeliveryAddress(address, others.slice(from).join('，'))
}

/** As the parser hears it, but with the address that the form is to show afterwards. */
export function hearRemark(text: string, before: string): ParsedDeliverySpeech {
  const said = text.replace(REFUSED, '').replace(NEW_ONE_FOLLOWS, '改成')
  const heard = parseDeliverySpeech(said)
  if (!before || heard.addressAction === 'clear' || heard.addressAction === 'keep') return heard
  const isOther = heard.contactMentioned || heard.phoneMentioned
  const about = heard.address || (isOther ? '' : said)
  const address = wholeAddress(said, heard.address) || changed(before, about)
  if (address !== before) return { ...heard, address, addressAction: 'apply', addressMode: 'replace' }
  return { ...heard, address: '', addressAction: /[地住]址/.test(said) ? 'keep' : 'none' }
}
