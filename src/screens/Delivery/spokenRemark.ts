import {
  isForOthers,
  isForRider,
  mergeDeliveryAddress,
  type ParsedDeliverySpeech,
  parseDeliverySpeech,
} from '@/services/ordering/deliveryParser/deliveryParser'
import { changedBy } from './clauseChange'
import { otherPlaceIn } from './otherPlace'
import { inDigits, NUMBER, RUNG, rungsLike } from './rungs'

// What a spoken sentence makes of the address that stands in the form. The parser takes any sentence for a first one; but
// most that are said beside an address are about that one.
//
// The remark is read clause by clause. One that surely changes a rung of the address or names another place does so: a
// wrong address brings the meal to a stranger. The rest stands behind the address as it was said if anything in it may
// help a rider, since a hint too many costs nothing; else it is talk, and goes.

/** Speech has no marks: a clause ends with 了 or 呢, too. 到了打电话, 忘了 and 网吧 go on, and so does 取件码 5521. */
const CLAUSE_END = new RegExp(
  [
    '[，,。；;、！!…:：]+|(?<=[？?])',
    '\\s+(?!\\s|[A-Za-z0-9]+(?:$|[\\s，,。])|[对是]吧)',
    '(?<=[^到去不得忘为除]了|[呢哇呀嘛啦啊]|[^网酒水书贴对是]吧|就行)(?=[^了呢吧啊呀哇嘛啦\\s])',
    // 三单元后头那个门
    `(?<=${RUNG})(?=[后前里]头|[左右]手)`,
  ].join('|'),
  'u',
)
const FILLERS = /^(?:[嗯呃哎哦啊诶]+|那个|麻烦|哥们儿?|就(?!是))+/
const PARTICLES = /(?:[了呢啊呀哇嘛啦哦哈哟喽\s]|(?<![网酒水书贴对是])吧|谢+[你您]?)+$/
const plain = (words: string) => words.replace(PARTICLES, '')
/** 楼号改成4, 床号是8, 单元写错了，3 */
const UNIT_FIRST = new RegExp(
  `(?<!${NUMBER}|[号东南西北])(楼|单元|床)号?(?:[写说听打记]?错了?[，\\s]*)?(?:应该)?(?:是|[改换写]成)?(\\d{1,2}|[一二三四五六七八九十]{1,3})(?=[，。\\s]|不是|$)`,
  'g',
)

const clausesOf = (said: string): string[] =>
  said
    .replace(/(?<=[A-Za-z])[零一二三四五六七八九十百]+/g, inDigits)
    .replace(UNIT_FIRST, (_, unit, number) => number + (unit === '楼' ? '号楼' : unit))
    // 南河，河水的河
    .replace(/[，,\s]+\p{L}?(\p{L})\p{L}?的\1(?=$|[，,。\s])/gu, '')
    // 不是宝音，是宝音图 is one clause, and 五十栋，不是十五 says the same in another order.
    .replace(/(不是[^，,\s是]{1,8})[，,\s]+(?=(?:而|应该)?是)/g, '$1')
    .replace(
      /(?<=^|[，,\s])是?([^，,\s是]{1,8})(?:[，,\s]+|(?<=[\d号楼层栋室]))不是([^，,。\s是那]{1,8})(?=$|[，,。\s])/g,
      '不是$2是$1',
    )
    .split(CLAUSE_END)
    .map((clause) => clause.replace(FILLERS, '').trim())
    .filter(Boolean)

/** 算了，还是家里 */
const WITHDRAWN = /^(?:算了|不用?改|还是(?:原来|家里|这))/
/** 换个地址, 全改了: what follows is a first address. */
const ANEW = /(?<=(?:^|[，。\s]).{0,2})(?:换一?个(?=[，\s])|全[改不]|作废)/
/** What will be or might be changes nothing, whatever else is said. */
const NOT_YET = /下[个回次周月礼]|[待等]会儿?再|明[天早晚年]|[改后]天|等?过[了两几年]|要是|如果|万一/
/** Neither does what is refused, what was, and what is always so, unless a move has been made: 上个月搬新楼了. */
const NOT_NOW =
  /^(?:[别甭]|不[要用])[^送]*送[^送在]*$|平时|[天每]天|在.{2,}(?:上[班学]|工作|[念读教]书|毕业的)$|本来|以前|原[先来]|听说|时候|(?:(?<![加写补])上[个回次周月礼]|[去前昨]年|[昨前][天儿晚]|前两天|刚才)(?!.*[搬换挪转调拆])/
/** 换到隔壁如家了 and 钥匙在物业: in 房间206 behind it the room isn't one of this address. */
const AWAY = /[搬挪转换盖]到|升|现在住|[^我们人现]在..$|送(?![过来快早餐]|到$).{2}/
/** A change of the address may hide in it: 房号前面还有个字母A. */
const MAY_CHANGE = new RegExp(
  `${AWAY.source}|(?:^|[我们人现])在..|[搬挪走]|得写|写上|^${NUMBER}$|[听打].?[错岔反颠]|字母|少`,
)
const TALK = /^(?:[我你他她咱写快]|可得|不对|送[这过])/
/** 汉庭，解放路那家 */
const BARE_NAME = /^[^我你他这那在到去有没不了来送饿址]{2,4}$/

/** 地址后面写上靠近地铁站, 送到楼下. In 送到锦绣江南 the rider needs the verb. */
const withoutLead = (hint: string) =>
  hint.replace(/^地址.{0,3}[写加补]上|^送[到去]/, (lead, _, all) => (isForRider(all.slice(lead.length)) ? '' : lead))

/** The address after a remark, and what else may help the rider. */
function readRemark(before: string, said: string) {
  const clauses = clausesOf(said)
  const isNotYet = NOT_YET.test(said)
  let address = before
  let rest: string[] = []
  /** Another place was named, and more about it follows. */
  let isOther = false
  for (const [at, words] of clauses.entries()) {
    const clause = plain(words)
    const last = plain(clauses[at - 1] ?? '')
    if (WITHDRAWN.test(clause)) {
      address = before
      rest = []
      isOther = false
    }
    if (WITHDRAWN.test(clause) || isForOthers(clause)) continue
    // 有门禁，2580
    const isCode = new RegExp(`^${NUMBER}(?:井号?|[#*])*$`).test(clause) && isForRider(last)
    const isSure = !isNotYet && !NOT_NOW.test(clause) && !isCode
    const changed = isSure && !rest.some((other) => AWAY.test(other)) ? changedBy(clause, address, said) : null
    const place = isSure && (!isOther || last === '不对') ? otherPlaceIn(clause, address) : ''
    if (changed !== null) address = changed
    else if (place) {
      address = before === '' && BARE_NAME.test(last) ? `${last}，${place}` : place
      rest = []
      isOther = true
    } else if (isOther && !TALK.test(clause)) address = mergeDeliveryAddress(address, clause.replace(/^送[到去]?/, ''))
    else rest.push(words)
  }
  // 东门锁着 only tells why it is the 西门 now.
  const gone = (before.match(new RegExp(rungsLike(before), 'gu')) ?? []).filter((rung) => !address.includes(rung))
  const useful = rest.filter((words) => !gone.some((rung) => words.includes(rung)))
  const helps = (clause: string) =>
    !NOT_NOW.test(clause) && (isForRider(clause) || (address === before && !isNotYet && MAY_CHANGE.test(clause)))
  return { address, hint: useful.map(plain).some(helps) ? withoutLead(useful.join('，')) : '' }
}

/** 收件人改一下，李四; 名字写错了，叫李四; 收货人写李四 */
const NEW_ONE_FOLLOWS =
  /(?<=[人字名话号址])[改换]一?下[，,\s]*(?:[是叫]|[改换][成为])?(?=.)|不对[，,\s]*应该是|[写说]?错了[，,\s]*(?:(?:应该)?[是叫]|(?=[1１一幺]))|(?<=收[货件]人|联系人|名字)就?写(?!错)成?/g

/** Nobody says more in one breath. Each clause is held against all others, which would take long in a longer text. */
const LONGEST = 500

/** As the parser hears it, but with the address that the form is to show afterwards. */
export function hearRemark(text: string, before: string): ParsedDeliverySpeech {
  // 我是一期的 and 我是左边那家 name no one.
  const said = text.slice(0, LONGEST).replace(/我们?(?=是[^，,\s]*[一二三四五六七八九十\d边家门楼层户的])/g, '')
  const heard = parseDeliverySpeech(said.replace(NEW_ONE_FOLLOWS, '改成'))
  const about = heard.contact || heard.phoneMentioned ? heard.address : said
  const [, first = ''] = about.split(ANEW)
  const anew = readRemark('', first)
  const isWhole = anew.address !== '' && !new RegExp(`^(?:${RUNG}|${NUMBER})`, 'u').test(anew.address)
  const { address: changed, hint } = isWhole ? anew : readRemark(before, about)
  if (changed === before && heard.addressAction === 'clear') return heard
  const address = changed && hint && !changed.includes(hint) ? `${changed}，${hint}` : changed
  if (address !== before) return { ...heard, address, addressAction: 'apply', addressMode: 'replace' }
  const isRight = heard.addressAction === 'keep' || /[地住]址(?!.*(?:错|不对|[改换]))/.test(text)
  return { ...heard, address: '', addressAction: isRight ? 'keep' : 'none' }
}
