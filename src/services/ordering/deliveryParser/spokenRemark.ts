import { withoutCourtesy } from '@/lib/courtesy'
import { PART, withParts } from './addressParts'
import { isForRider, namedPlace, type ParsedDeliverySpeech, parseDeliverySpeech } from './deliveryParser'

// What a spoken sentence makes of the address that stands in the form. The parser takes any sentence for a first one; but
// most that are said beside an address are about that one.
//
// Each clause must say one thing and nothing else: a place, parts of an address, or what the rider is to know. Anything odd
// changes nothing, for a wrong address brings the meal to a stranger.

const MARKS = /[，,。；;、！!…:：\n]+/
/** 盛乐镇 东头村26号 is one place. 密码 2580 is said in one breath, and so is 501放门口. */
const GOES_ON = /(?<=[省市县旗镇乡]|(?<!小)区)[，,\s]+(?=[\p{L}\d])/gu
const PAUSE =
  /(?<!码)\s+|(?<=[\d零〇一二三四五六七八九号栋幢座元层楼室床])(?=放|别|不[要用]|到了|门禁|密码|打电话|麻烦|谢)/g

const AROUND =
  '那|[我咱你]们?|您|家里?|公司|单位|这[次回]|[今明]天|今晚|[早中下晚][上午]|刚才|现(?=在)|新|还|都|就|直接|外卖|东西|餐|饭|[帮给]我?|应该|不过|后面|的'
const WHERE = `在|住(?![院宅])在?|送[到至往去给]*|[改换搬]?[到成去]|[改换]|是|还有|[写加补][上成]|写(?!字)|少写了|[地住]址|(?:房间|门牌|楼栋|单元)号?码?|[楼房]号|[把从]?${PART}(?=[改换搬])`
const LEAD = new RegExp(`^(?:[嗯呃啊哦哎]|那就|对了|你好|您好|师傅|麻烦|请)*(?:(?:${AROUND})*(?:${WHERE}))*`)
const TAIL = /(?:[吧啊呀哈哦呢了]|谢[你您]?|师傅|就[行好]|(?:行|好|可以)[吗不]?|(?<=.)不是.*)+$/
const NAME_AND_PARTS = new RegExp(`^(.*?)((?:${PART})*)$`)
/** 锦绣江南3号楼 needs no word that tells what it is. 再往上一层 and 拐过去3号楼 are no places, and 星期三18号 is a day. */
const WITHOUT_KIND = new RegExp(
  `^(?!.*[走往拐过去来再找])(\\p{Script=Han}{3,}?)(?=${PART})(?:.*(?:号[院楼]|[栋幢座])|(?<!月|天|[周期拜].)(?=.{1,5}号)(?:${PART})+$)`,
  'u',
)
/** 小区3号楼, 楼下超市 and 幸福路对面 belong to the address that is there. */
const NO_NAME =
  /^(?:[放搁挂]|小区|.?.?校区|[东南西北]?院|住院部|门诊|急诊|宿舍|楼[上下]|门口|单位|公司|学校)|[我你他这那哪不没是了到吗呢能]|(?:[旁对]边|对面|附近|隔壁)$/
/** What is said around an address, and tells the rider nothing. */
const TALK = /^(?:不?对|好的?|快点|.{0,4}错|.*不[变改])?$/

/** What is said to be the new address: 送到西头村, 地址改成西头村. */
const IS_NEW = /(?:送[到至往去给]*|[改换搬][到成去]|[地住]址[是在]?|家住在?|不对|错了)[，,\s]*$/

type Clause = ReturnType<ReturnType<typeof clauseIn>>

/** What a clause of the remark says: a place with a name of its own, with or without parts behind it, or parts alone. */
const clauseIn = (said: string) => (clause: string) => {
  const words = clause.replace(LEAD, '').replace(TAIL, '')
  const [, name = '', end = ''] = NAME_AND_PARTS.exec(words) ?? []
  const [, own = ''] = WITHOUT_KIND.exec(words) ?? []
  const isNamed = (own && !isForRider(own)) || name.split(new RegExp(PART)).some((part) => namedPlace(part))
  const place = name && isNamed && !NO_NAME.test(name) ? words : ''
  return {
    clause,
    place,
    isSaidNew: place !== '' && IS_NEW.test(said.slice(0, said.lastIndexOf(place))),
    parts: end.match(new RegExp(PART, 'g')) ?? [],
    isPartial: !name && end !== '',
    isHint: !place && isForRider(clause),
    isTalk: TALK.test(words),
  }
}

/** The items before the first that fits, and the others. */
function cutAt<Item>(items: Item[], fits: (item: Item, index: number) => boolean): [Item[], Item[]] {
  const at = items.findIndex(fits)
  return at < 0 ? [items, []] : [items.slice(0, at), items.slice(at)]
}

const wordsOf = (clauses: Clause[]) => clauses.map(({ clause }) => clause)
const partsOf = (clauses: Clause[]) => clauses.flatMap(({ parts }) => parts)

/** The place that one of the clauses names, with all that was said behind it and what the rider was told before. */
function newAddress(clauses: Clause[], at: number): string {
  const { clause = '', place = '', isSaidNew } = clauses[at] ?? {}
  const [more, others] = cutAt(clauses.slice(at + 1), ({ isPartial }) => !isPartial)
  const told = clauses.slice(0, at).filter(({ isHint }) => isHint)
  // 幸福路88号，阳光小区3号楼 is one address. In 我在公司，送到阳光小区3号楼 only the last place counts.
  const above = !isSaidNew && clause.startsWith(place) ? clauses[at - 1]?.place : ''
  return [above, withParts(place, partsOf(more)), ...wordsOf([...told, ...others])].filter(Boolean).join('，')
}

/** The address with new parts, and with what the rider is to know behind it. */
function mendedAddress(clauses: Clause[], before: string): string {
  const [changes, told] = cutAt(clauses, ({ isHint }) => isHint)
  const odd = changes.filter(({ isPartial }) => !isPartial)
  // 到火车站了 names another place, but not as the new one.
  if (odd.some(({ place, parts }) => place || parts.length)) return before
  const hints = wordsOf(told)
  // In 锦绣江南2号楼501，取件码5521 the last number is no room.
  const [address, knownHints] = cutAt(before.split('，'), (part, index) => index > 0 && isForRider(part))
  // 3单元1203，不要香菜 is about the room all the same. 我在公司，12楼 isn't.
  const [parts] = cutAt(changes, ({ isPartial }) => !isPartial)
  const mended = withParts(address.join('，'), partsOf(parts))
  return [mended, ...knownHints.filter((known) => !hints.some((hint) => hint.includes(known))), ...hints].join('，')
}

/** Speech has few marks: 不送家里了送到幸福路8号阳光小区3号楼她姓白. Whoever names a road or an estate with its number means it all. */
const WHOLE = new RegExp(
  `^(?:.*(?:送[到至往]|[改换][成到]|住在?(?![院宅])|[了吧]))?(.*(?:(?:[市县旗路街道巷弄园苑厦场镇城店院学]|[小发]区).*?(?:${PART}).*${PART}|(?:[路街道巷弄]|酒店|大学).*?${PART}).*)`,
)

/** 跟上次一样, 还是家里 */
const STAYS = /[次前来天址]的?一样|老地方|还是(?:原来|家里|这)|址是?(?:对的|没错|没问题)/
/** 改成5号楼，算了 */
const TAKEN_BACK = /^.*(?:算了|不用改)/s
/** A clause that is only about the address holds no name, number or code. */
const PLAIN = '[^，,。\\s\\d人名叫话机码门号]'
/** No word of 旧地址改成… or 地址搞错了，是… belongs to the new address. */
const NEW_ADDRESS_FOLLOWS = new RegExp(
  `(?<![^，,。\\s])${PLAIN}{0,10}址(?:[改换]成|${PLAIN}{0,3}(?:不对|错了)[，,\\s]*(?:应该)?是)`,
  'g',
)
/** 电话不对，应该是…; 收件人改一下，李四; 收货人写李四 */
const NEW_ONE_FOLLOWS =
  /(?<=[人字名话号址])[改换]一?下[，,\s]*(?:[是叫]|[改换][成为])?(?=.)|(?:不对|[写说填]?错了)[，,\s]*(?:(?:应该)?[是叫]|(?=[1１一幺]))|(?<=收[货件]人|联系人|名字)就?写(?!错)成?/g
/** 收货人写李四就行 放门口 names 李四. */
const NAME_ENDS = /(?<=(?:[货件系]人|名字|我叫|叫我).{2,8})(?:就(?:[行好]|可以)了?|\s+(?=[住放送在到搁别]))/g
/** 我是3号楼的 names no one. */
const NO_ONE = /我们?(?=是[^，,。\s]*(?:[的说]|[家户边楼层](?:[，,。\s]|$)))/g
/** 别把地址改成4号楼 and 你怎么把地址改成4号楼了 ask for no change. What stands beside them may, and so does 怎么把地址改成… */
const REFUSED = new RegExp(
  '[^，,。\\s]*(?:(?:别|不[要用]|(?:怎么?|谁)(?=[^，,。\\s]*了))(?:再|又|乱|能|就|让你|[给帮]我)*把[^，,。\\s]{0,5}址|址怎么?(?=[^，,。\\s]*了))' +
    '[改换变][^，,。\\s了]*了?',
  'g',
)
/** Nobody says more in one breath. */
const LONGEST = 500

/** As the parser hears it, but with the address that the form is to show afterwards. */
export function hearRemark(remark: string, before: string): ParsedDeliverySpeech {
  const text = withoutCourtesy(remark.slice(0, LONGEST)).replace(REFUSED, '')
  const said = text
    .replace(NO_ONE, '')
    .replace(NAME_ENDS, '，')
    .replace(NEW_ADDRESS_FOLLOWS, '改成')
    .replace(NEW_ONE_FOLLOWS, '改成')
  const heard = parseDeliverySpeech(said)
  const stays = heard.addressAction === 'keep' || STAYS.test(said)
  const isGone = heard.addressAction === 'clear'
  // Beside an address, the parser is asked again without the words about that one: 地址错了，送到幸福路88号.
  const beside = before || isGone ? `地址是${said.replace(/[^，,。\s]*址[^，,。\s]*/g, '')}` : ''
  const about = heard.address || parseDeliverySpeech(beside).address

  const all = about.replace(TAKEN_BACK, '').replace(GOES_ON, '').replace(PAUSE, '，').split(MARKS).map(clauseIn(said))
  const isAgain = ({ place }: Clause) => place !== '' && before.includes(place)
  const clauses = all.filter((clause) => !clause.isTalk && !isAgain(clause))
  // 到火车站了 is no address, even before 5号楼.
  const isWhole = ({ clause, place, parts }: Clause, index: number) =>
    place !== '' && (parts.length > 0 || (clauses[index + 1]?.isPartial === true && !clause.endsWith('了')))
  const saidNewAt = clauses.map(({ isSaidNew }) => isSaidNew).lastIndexOf(true)
  const at = stays ? -1 : saidNewAt < 0 ? clauses.map(isWhole).lastIndexOf(true) : saidNewAt
  if (isGone && at < 0) return heard

  const inEmptyForm = stays ? '' : parseDeliverySpeech(text).address
  const whole = at < 0 && !stays ? WHOLE.exec(heard.address)?.[1] : ''
  const address = at >= 0 ? newAddress(clauses, at) : whole || (before ? mendedAddress(clauses, before) : inEmptyForm)
  if (address !== before) return { ...heard, address, addressAction: 'apply', addressMode: 'replace' }
  return { ...heard, address: '', addressAction: before && (stays || all.some(isAgain)) ? 'keep' : 'none' }
}
