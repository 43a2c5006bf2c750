import {
  AT_THE_DOOR,
  isForOthers,
  isForRider,
  mergeDeliveryAddress,
  namedPlace,
  type ParsedDeliverySpeech,
  parseDeliverySpeech,
} from '@/services/ordering/deliveryParser/deliveryParser'

// What a spoken sentence makes of the address that stands in the form. The parser takes any sentence for a first one;
// but most that are said beside an address are about that one: a floor to add, a door to mend, or that it is right.

/** 收件人改一下，李四; 名字写错了，叫李四; 收货人写李四 */
const NEW_ONE_FOLLOWS =
  /(?<=[人字名话号址])[改换]一?下[，,\s]*(?:[是叫]|[改换][成为])?(?=.)|不对[，,\s]*应该是|[写说]?错了[，,\s]*(?:(?:应该)?[是叫]|(?=[1１一幺]))|(?<=收[货件]人|联系人|名字)就?写(?!错)成?/g

/** 别送到学校 names where the guest is not. */
const REFUSED = /(?:别|不要|不用)[再给我]*送[到去至往](?![^，,。]*地址)[^，,。]*[，,。]?/g

const DIGIT = '[A-Za-z0-9０-９]'
const NUMBER = '[A-Za-z0-9０-９零〇幺一二两三四五六七八九十百]+'
/** 2 单元 */
const BLANK_IN_PART = /(?<=[A-Za-z0-9０-９])\s+(?=[号栋幢单座层楼期区室])/g
/** 床号是8 */
const UNIT_FIRST = new RegExp(`(楼|单元|床)号?(?:是|[改换]成)(${NUMBER})(?=$|[，,。；;、\\s])`, 'g')
/** Each list holds the words that count the same thing, as a house. The empty one is for 501 without 室. */
const KINDS = [
  ['号院'],
  ['号楼', '号宿舍楼', '栋', '幢', '座'],
  ['单元'],
  ['层', '楼'],
  ['期'],
  ['区'],
  ['号'],
  ['床'],
  ['室', '号房', ''],
]
const PART = `${NUMBER}(?:号[院楼房]|单元|[栋幢座层楼期区室床]|号(?![门口梯柜桌线]))`
const PARTS = new RegExp(
  `${PART}|(?<!${DIGIT})(?=[A-Za-z]*[0-9０-９])${DIGIT}{2,6}(?!${DIGIT})|[零〇幺一二三四五六七八九]{3,}`,
  'g',
)
/** Words beside such a part: 楼号错了，应该是… */
const SMALL =
  /帮我|麻烦|[地住]址|门牌|房间|单元|号码|后面|后来|最后|应该|现在|不对|[写说]错|搬[到去]|[改换写][成为到]?|[我咱]们?|[这那]个?|不?是|加上?|补上?|一个|还有|对了|谢+|备注(?:一下)?|[你您]好|[楼层院房栋室号门数在住送再还要得个把就和都哎嗯吧了啊呀的错\s]/g

/** A blank before a number cuts nothing, as in 取件码 5521, nor one before 对吧, which makes a question. */
const clausesOf = (text: string) => text.split(/[，,。；;、]+|\s+(?![A-Za-z0-9０-９\s]|[对是]吧)/).filter(Boolean)
const leftOver = (text: string) => text.replace(PARTS, '').replace(SMALL, '')

/** The parts that a clause names, after its last 改成 or 是; none when it speaks of anything else. */
function partsOf(clause: string): string[] {
  const [said = ''] = clause.replace(/^.*(?:[改换写][成为到]?|(?<!不)是)/, '').split('不是')
  return leftOver(clause) ? [] : (said.match(PARTS) ?? [])
}

const NAMES_PART = new RegExp(`${PART}|房|门牌|住`)

/**
 * Tells of each clause whether it names parts of the address. 1504 alone is a room, and so it is in 3单元，1504, but not in
 * 有门禁，2580.
 */
function namingParts(clauses: string[]): boolean[] {
  const talking = clauses.filter(leftOver)
  const names: boolean[] = []
  for (const [at, clause] of clauses.entries()) {
    const mayBeRoom = /是|[改换写]/.test(clause) || talking.every((other) => other === clause)
    const isRoom = names[at - 1] || (mayBeRoom && !isForRider(clauses[at - 1] ?? ''))
    names.push(partsOf(clause).length > 0 && (NAMES_PART.test(clause) || isRoom))
  }
  return names
}

/** The address with this part in the place of the one of its kind; null when it has none. */
function withPart(address: string, part: string): string | null {
  const kind = KINDS.find((units) => units.some((unit) => part.endsWith(unit)))!
  const isRoom = kind.includes('')
  const pattern = isRoom
    ? `[A-Za-z0-9０-９]{2,}(室|号房|)(?=$|[，,。；;、\\s])`
    : `${NUMBER}(${kind.join('|')})(?![院楼房])`
  const old = [...address.matchAll(new RegExp(`(?<!${NUMBER.slice(0, -1)})${pattern}`, 'g'))].pop()
  if (!old) return null
  // 15号楼 is the 15号宿舍楼 where there was a 12号宿舍楼, and 502 the 502室.
  const [, number = '', said = ''] = new RegExp(`^(${DIGIT}+|${NUMBER})(.*)$`).exec(part) ?? []
  const unit = old[1]?.endsWith(said.slice(-1)) ? old[1] : said
  return address.slice(0, old.index) + number + unit + address.slice(old.index + old[0].length)
}

/** What stands behind it is a whole address, whatever it is called: 地址是育才小学, 家住锦绣江南. */
const LABEL =
  /[地住]址(?:[^，,。]{0,4}[，,。]?(?:[改换写][成为到]|写上|(?<!不)[是在写]))?|(?:家|公司|单位)现?在?在|(?:家|我|现在)住在?|住[在到]|搬到了?|送(?:[到去至往]|(?=[^，,。\s]{1,30}\d))/g
/** 我们小区, 放小区门口 and 快递柜 name no other place. */
const IN_THE_HOUSE = new RegExp(
  `^(?:[我咱]们?|[这那]个?|放[在到]?|[从在就把]|老?小区|院子?|校|单元|${NUMBER}[楼层]|快递|菜鸟|丰巢|${AT_THE_DOOR})+`,
)
/** 地址跟上次一样, 送到了 and 送到家 don't either. */
const NO_PLACE =
  /^(?:$|[的了得后时之以也都还就又再这那哪写填加补改换能有里少删详]|清空|对[的了吧]?$|我?(?:家(?:[里就吧门]|$)|重)|老[地样]|.了?$)|^.{0,3}[不没吗呢你您请给错看帮跟太几多]|原来|上次|一样|正确|清楚|^(?:最后|[后前]面)/
/** They tell the way to a door: 从幸福路那个门进, 旁边有个超市. */
const WAY = /(?:旁边|对面|附近|隔壁|后面|靠近|挨着)(?!的)|[进走拐吗？?]$|[左右][转拐]|等[我你]|[路街]上$|有[个家]|那栋$/

/** 我在洗澡 and 二楼是仓库 are no part of an address, nor for the rider. */
const TALK = new RegExp(`^(?:[我你他她咱](?!.*(?:${PART}|[拿取接]))|${PART}是(?!.*的$))|哈$`)
const isTalk = (clause: string) => TALK.test(clause) && !isForRider(clause) && !isNamed(clause)
const CLAUSE = /(^|[，,。；;、\s]+)([^，,。；;、\s]+)/g
const AROUND_PLACE = /^(?:我|今天|现在)*(?:住?在|住(?!院)|送到)|^新?地址是|(?:(?<![酒网水书])吧|等)$|那个/g
/** 派出所，巧报镇派出所 */
const NAMED_ANEW = /^([^，,。；;、\s\d]{2,})[，,。；;、\s]+(?=[^，,。；;、\s]+\1)/

/** A whole address without what else was said: 我在协和医院 三楼 我值班呢. */
const plainAddress = (said: string) =>
  withoutMarks(
    said
      .replace(CLAUSE, (_, mark, clause) => (isTalk(clause) ? '' : mark + clause.replace(AROUND_PLACE, '')))
      .replace(NAMED_ANEW, ''),
  ) || said

const withoutMarks = (text: string) => text.replace(/^[，,。；;、:：\s]+/, '')

function isDetail(text: string): boolean {
  const [first = ''] = clausesOf(text)
  const { address, addressMode } = parseDeliverySpeech(text)
  return partsOf(first).length > 0 || WAY.test(first) || (address !== '' && addressMode === 'append')
}

/** 2号楼在最里面 tells the way, and 转到骨科了 where to. 今天下雨路滑 only holds a word of places. */
function tellsDetail(clause: string): boolean {
  const { address, addressMode } = parseDeliverySpeech(clause.replace(/[地住]址|送[到去至]/g, ''))
  const isWay = address !== '' && (addressMode === 'append' || new RegExp(NUMBER).test(clause))
  return !isForOthers(clause) && (isForRider(clause) || isWay || /[转搬换]到/.test(clause))
}

/** 今天在, 我在 and 改送, before a place. */
const LEAD = /^(?:.*(?:[改换写搬][成为到送]|了在)|[你您]好|麻烦|今[天晚]|现在|我(?=[在现们住])|[们就在住送去到])+/

const isNamed = (clause: string) =>
  leftOver(namedPlace(clause.replace(LEAD, '').replace(IN_THE_HOUSE, ''))) !== '' && !WAY.test(clause)

/** Behind a mere 地址 anything may be said of it: 地址比较偏. */
const namesPlace = (clause: string, label: string) =>
  isNamed(clause) || !(label.endsWith('址') || IN_THE_HOUSE.test(clause) || NO_PLACE.test(clause))

/** 送去学校，第二实验小学: the name follows. */
const UNNAMED = /^(?:我们?|孩子)?(?:公司|单位|学校|医院|宿舍|家里?)[里吧]?[，,\s]+/

function wholeAddress(said: string, about: string, before: string): string {
  // The last counts: 改地址，送到工人文化宫.
  for (const label of [...said.matchAll(LABEL)].reverse()) {
    const behind = withoutMarks(said.slice(label.index + label[0].length))
    const named = behind.replace(UNNAMED, '')
    const rest = isNamed(named) ? named : behind
    const [first = ''] = clausesOf(rest)
    // 急诊门口 is at the hospital that the address names.
    const isThere = before.includes(first.slice(0, 2)) && isForRider(first) && !isNamed(first)
    if (namesPlace(first, label[0]) && !isThere && !isDetail(rest))
      return plainAddress(parseDeliverySpeech(`地址是${rest}`).address)
  }
  const place = clausesOf(about).find((clause) => isNamed(clause) || partsOf(clause).length > 0 || tellsDetail(clause))
  return place && isNamed(place)
    ? plainAddress(parseDeliverySpeech(`地址是${about.slice(about.indexOf(place)).replace(LEAD, '')}`).address)
    : ''
}

function changed(before: string, said: string): string {
  const clauses = clausesOf(said)
  const names = namingParts(clauses)
  const parts = clauses.flatMap((clause, at) => (names[at] ? partsOf(clause) : []))
  const isNew = (part: string) => withPart(before, part) === null
  const address = parts.reduce((now, part) => withPart(now, part) ?? now, before)
  const added = mergeDeliveryAddress(address, parts.filter(isNew).join(''))
  const others = clauses
    .filter((clause, at) => leftOver(clause) || (partsOf(clause)[0] && !names[at]))
    .filter((clause) => !isForOthers(clause) && !isTalk(clause))
  if (!others.some(tellsDetail)) return added
  // 地址后面写上靠近地铁站
  const remarks = others.map((clause) => clause.replace(/^.*(?:[写加补]上|备注)/, ''))
  return mergeDeliveryAddress(added, remarks.join('，'))
}

/** 是西头村 and 改到西门 mend one name in the address. */
const RIGHT_NAME =
  /(?:^[^址家]{0,4}(?<!不)是|改[到成](?=[东南西北]门))([^是不]{1,6}?(路|街|巷|村|小区|花园|苑|镇|门))[吧啊哈]?$/
const BEFORE_NAME = /(?:^|[省市区县旗镇乡路街道号学校院园])$/

function withRightName(before: string, clause: string): string {
  const [, name = '', kind = ''] = RIGHT_NAME.exec(clause) ?? []
  const end = before.lastIndexOf(kind) + kind.length
  const start = end - name.length
  const isThere = name && end >= name.length && BEFORE_NAME.test(before.slice(0, start))
  return isThere ? before.slice(0, start) + name + before.slice(end) : before
}

/** 前面加上新城区 */
const IN_FRONT = /^(?:地址)?最?前[面头]再?(?:[加补]上?|写上)([^，,。\s]+?[省市区县旗镇乡村路街])(?=$|[吧，,。\s])/

/** As the parser hears it, but with the address that the form is to show afterwards. */
export function hearRemark(text: string, before: string): ParsedDeliverySpeech {
  const said = text
    .replace(REFUSED, '')
    .replace(NEW_ONE_FOLLOWS, '改成')
    .replace(BLANK_IN_PART, '')
    .replace(UNIT_FIRST, (_, unit, number) => number + (unit === '楼' ? '号楼' : unit))
  const heard = parseDeliverySpeech(said)
  if (heard.addressAction === 'clear' || heard.addressAction === 'keep') return heard
  if (!before) return { ...heard, address: plainAddress(heard.address) }
  const isOther = heard.contactMentioned || heard.phoneMentioned
  const about = heard.address || (isOther ? '' : said)
  const [, front = ''] = IN_FRONT.exec(said) ?? []
  const mended = clausesOf(about).reduce(withRightName, front + before)
  const address = mended !== before ? mended : wholeAddress(said, about, before) || changed(before, about)
  if (address !== before) return { ...heard, address, addressAction: 'apply', addressMode: 'replace' }
  return { ...heard, address: '', addressAction: /[地住]址/.test(said) ? 'keep' : 'none' }
}
