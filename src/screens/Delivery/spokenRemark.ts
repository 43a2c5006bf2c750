import {
  isForOthers,
  isForRider,
  namedPlace,
  type ParsedDeliverySpeech,
  parseDeliverySpeech,
} from '@/services/ordering/deliveryParser/deliveryParser'
import { changedBy } from './clauseChange'
import { otherPlaceIn } from './otherPlace'
import { NUMBER, NUMERAL, RUNG } from './rungs'

// What a spoken sentence makes of the address that stands in the form. The parser takes any sentence for a first one; but
// most that are said beside an address are about that one.
//
// The remark is read clause by clause. One that surely changes a rung of the address or names another place does so: a
// wrong address brings the meal to a stranger. The rest stands behind the address as it was said, so that the rider reads
// it. Only what speaks of no place, no number and nothing that the address holds is talk, and goes.

/** Speech has no marks: a clause ends with 了 or 呢, too. 到了打电话, 忘了 and 网吧 go on, and so does 取件码 5521. */
const CLAUSE_END = new RegExp(
  [
    '[，,。；;、！!…:：]+|(?<=[？?])',
    '\\s+(?!\\s|[A-Za-z0-9]+(?:$|[\\s，,。])|[对是]吧)',
    '(?<=不对)(?=(?:还|应该)?是)',
    '(?<=[^到去不得忘为除]了|[呢哇呀嘛啦啊]|[^网酒水书贴对是]吧|就行)(?=[^了呢吧啊呀哇嘛啦\\s])',
  ].join('|'),
  'u',
)
const FILLERS = /^(?:地址.{0,3}[写加补]上|[嗯呃哎哦啊诶]+|那个|麻烦|哥们儿?|不过|就(?!是))+/
const PARTICLES = /(?:[了呢啊呀哇嘛啦哦哈哟喽\s]|(?<![网酒水书贴对是])吧|谢+[你您]?)+$/
const plain = (words: string) => words.replace(PARTICLES, '')
/** 楼号改成4, 床号是8, 单元写错了，3 */
const UNIT_FIRST = new RegExp(
  `(?<!${NUMBER}|[号东南西北])(楼|单元|床)号?(?:[写说听打记]?错了?[，\\s]*)?(?:应该)?(?:是|[改换写]成)?(\\d{1,2}|[一二三四五六七八九十]{1,3})(?=[，。\\s]|不是|$)`,
  'g',
)

const clausesOf = (said: string): string[] =>
  said
    .replace(UNIT_FIRST, (_, unit, number) => number + (unit === '楼' ? '号楼' : unit))
    // 不是宝音，是宝音图 is one clause, and so is 是幸福路，不是幸福里.
    .replace(/(不是[^，,\s是]{1,8})[，,\s]+(?=(?:而|应该)?是)/g, '$1')
    .replace(/[，,\s]+(?=不是[^，,。\s是那]{1,8}(?:[，,。\s]|$))/g, '')
    .split(CLAUSE_END)
    .map((clause) => clause.replace(FILLERS, '').trim())
    .filter(plain)

/** 算了，还是家里 */
const WITHDRAWN = /^(?:算(?:了|$)|不用?改|还是[送到回]*(?:原来|家里|这))/
/** What will be or might be changes nothing, whatever else is said. */
const NOT_YET = /下[个回次周月礼]|[待等]会儿?再|明[天早晚年]|[改后]天|等?过[了两几年]|要是|如果|万一/
/** Neither does what is refused, what was, and what is always so, unless a move has been made: 上个月搬新楼了. */
const NOT_NOW =
  /^(?:[别甭]|不[要用])[^送]*送[^送在]*$|平时|[天每]天|在.{2,}(?:上[班学]|工作|[念读教]书|毕业的)$|本来|以前|原[先来]|听说|时候|(?:(?<![加写补])上[个回次周月礼]|[去前昨]年|[昨前][天儿晚]|前两天|刚[才说])(?!.*[搬换挪转调拆])/
/** Nothing more about a place that was just named. */
const TALK = /^(?:[我你他她咱写快]|可得|不对|送[这过])/
/** 汉庭，解放路那家 */
const BARE_NAME = /^[^我你他这那在到去有没不了来送饿址]{2,4}$/
/** 换到隔壁如家了: the 房间206 behind it is no room of this address. */
const AWAY = /[搬挪转换]到|换一?个|升|[^我们人现]在..$|送(?![过来快早餐]|到$).{2}/
/** 有门禁，2580 */
const CODE = new RegExp(`^${NUMBER}(?:井号?|[#*])*$`)
/** A number, a place where someone is, a mistake, or a character that is explained as in 桃是吃的那个桃. */
const MAY_MATTER = new RegExp(
  `[A-Za-z\\d]|${NUMERAL}(?:${NUMERAL}|号)|${RUNG}|[在到去走送]\\p{L}{2}|[错反漏岔倒名]|不是|重新|[改换写]成|加[上个]|(\\p{L}).{0,4}的.{0,3}\\1`,
  'u',
)
const sharesWord = (clause: string, address: string) =>
  [...clause].some((_, at) => at > 0 && address.includes(clause.slice(at - 1, at + 1)))

/** The address after a remark, and what else the rider is to read. */
function readRemark(before: string, said: string, known: string[] = []) {
  const clauses = clausesOf(said)
  const isNotYet = NOT_YET.test(said)
  let address = before
  let rest: string[] = []
  let isOther = false
  let isInDoubt = !isNotYet
  for (const [at, words] of clauses.entries()) {
    const clause = plain(words)
    const last = plain(clauses[at - 1] ?? '')
    if (WITHDRAWN.test(clause)) {
      address = before
      rest = []
      isOther = false
      continue
    }
    if (isForOthers(clause)) continue
    const isCode = CODE.test(clause) && isForRider(last)
    const isSure = !isNotYet && !NOT_NOW.test(clause) && !isCode
    const changed = isSure && ![...known, ...rest].some((other) => AWAY.test(other)) ? changedBy(clause, address) : null
    const isCorrected = last === '不对'
    const named = isCorrected ? clause.replace(/^是/, '') : clause
    const place = isSure && (!isOther || isCorrected) ? otherPlaceIn(named, address) : ''
    if (changed !== null) {
      address = changed
      isInDoubt = false
    } else if (place) {
      address = before === '' && BARE_NAME.test(last) ? `${last}，${place}` : place
      rest = []
      isOther = true
    } else if (isOther && !TALK.test(clause)) address += `，${clause}`
    else rest.push(words)
  }
  // Where no rung was surely changed, the rider must read whatever may have been meant to.
  const isTalk = (clause: string) =>
    NOT_NOW.test(clause) ||
    !(
      isForRider(clause) ||
      namedPlace(/^就?是(.+)/.exec(clause)?.[1] ?? '') ||
      (isInDoubt && (MAY_MATTER.test(clause) || sharesWord(clause, before)))
    )
  return { address, hints: rest.map(plain).every(isTalk) ? [] : rest, isOther }
}

/** 收件人改一下，李四; 名字写错了，叫李四; 收货人写李四 */
const NEW_ONE_FOLLOWS =
  /(?<=[人字名话号址])[改换]一?下[，,\s]*(?:[是叫]|[改换][成为])?(?=.)|不对[，,\s]*应该是|[写说]?错了[，,\s]*(?:(?:应该)?[是叫]|(?=[1１一幺]))|(?<=收[货件]人|联系人|名字)就?写(?!错)成?/g

/** Nobody says more in one breath. Each clause is held against all others, which would take long in a longer text. */
const LONGEST = 500

/** 收货人写李四就行 放门口 names 李四. */
const NAME_ENDS = /就[行好]|\s+(?=[住放送在到搁别])/g
/** 我是一期的 and 我是左边那家 name no one. */
const NO_ONE = /我们?(?=是[^，,\s]*[一二三四五六七八九十\d边家门楼层户的])/g

/** As the parser hears it, but with the address that the form is to show afterwards. */
export function hearRemark(text: string, before: string): ParsedDeliverySpeech {
  const said = text.slice(0, LONGEST)
  const heard = parseDeliverySpeech(said.replace(NO_ONE, '').replace(NAME_ENDS, '，').replace(NEW_ONE_FOLLOWS, '改成'))
  const about = heard.contact || heard.phoneMentioned ? heard.address : said
  // In 锦绣江南2号楼501，取件码5521 the last number is no room.
  const parts = before.split('，')
  const hintsAt = parts.findIndex((part, at) => at > 0 && isForRider(part))
  const old = hintsAt < 0 ? [] : parts.splice(hintsAt)
  const place = parts.join('，')
  const { address: changed, hints, isOther } = readRemark(place, about, old)
  if (changed === place && heard.addressAction === 'clear') return heard
  // What is said again stands there once, and last.
  const isAgain = (part: string) =>
    hints.some((hint) => part === hint || (isForRider(part) && (part.startsWith(hint) || hint.includes(part))))
  const [name = '', ...more] = [changed, ...(isOther ? [] : old)].join('，').split('，')
  const address = changed && [name, ...more.filter((part) => part && !isAgain(part)), ...hints].join('，')
  if (address !== before) return { ...heard, address, addressAction: 'apply', addressMode: 'replace' }
  const isRight = hints.length > 0 || heard.addressAction === 'keep' || /^(?!.*(?:错|不对|[改换])).*[地住]址/.test(text)
  return { ...heard, address: '', addressAction: isRight && before ? 'keep' : 'none' }
}
