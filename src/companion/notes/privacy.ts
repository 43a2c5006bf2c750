import { CLAUSE_MARKS, clausesWithMarks, trimMarksEnd } from '@/companion/language/clauses'
import { anyOf, everyOf, upTo } from '@/companion/language/patterns'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { simplified } from '@/lib/simplified'
import { consent, forThisTime, SERVERS, THINGS_TO_SEND } from './noteConsent'
import { type Parted, partsOfSecret, tellsSecret, withoutSecrecy } from './secrets'

// Whether the user's words let a note leave the phone. In doubt they don't.

/** One character of the same phrase. */
export const PLAIN = '[^，,。！!？?]'

/** Here and nowhere else: 只, 仅, 单独, 只能, 只许. */
export const ONLY = '(?<!(?<!要)不仅?)(?:只|仅仅?|单[单独])(?:[能许准想要让限]|可以|允许)?'
/** 这台, 我自己的 */
const OWN = '[这本我你咱自己的台部]{0,5}'
/** The phone as a place: 手机里, 这台手机上, 本机. */
export const PHONE = `(?:${OWN}手机(?:本[地机]|[上里][面头]?|中)?|本[地机])`
/** May stand between the place and 记: 只在手机上帮我记. */
export const FOR_ME = '(?:[帮给替]我)?再?'
const ENDS = `(?=[了吧啊呀哦噢哈嘛]{0,2}(?:[：:\\s${CLAUSE_MARKS}]|$))`
/** What people publish or store: 文章不要上传，先放草稿箱 is about no words. */
const WORK = '(?:文[件档章]|照片|图片|相册|视频|录[像音]|作[业文品]|论文|稿子?|日历)'

// A wish to keep words here has two halves in one clause: a ban and a way out, or a word for keeping and the phone.
// Up to twelve characters may stand between them, whatever they are.

/** 别人, 特别 and 要不要 ban nothing; the 别 of 提醒我别上传 and 老板让我别外传 is no wish to 豆卷. */
const BAN =
  `(?<!提醒我|[让叫]我|记得|${WORK}[先也都可就]{0,2})` +
  '(?:(?<![特级区性分告识])别(?![人的])|(?<!要)不(?:[要许准让想肯]|希望|可以|允许|同意|愿意?)|甭|莫|勿|唔好|严?禁止?)'
/** Who is beyond the phone. */
const OUTSIDE = `(?:(?:(?:你们|公司)的?|任何)?(?:${SERVERS}|[云网]盘|后台|系统|平台|网上(?![买卖订的]))|(?:你们|豆卷)的?(?:公司|老板|那[边里]))`
const LEARN = '(?:知道|收到|拿到|[看记存学听碰用说讲])'
const WAY_OUT = [
  `上[传载](?:[到给]${OUTSIDE})?|上云(?=端)|同步(?![上下给点])|(?<!不[能想])联网|外[传泄发露]|泄[露漏密]|上报|[往对]外[发传说讲]`,
  `(?<!先(?:别|不要))[发传说讲报露][出上]去|(?:离开|出)${OWN}手机|(?:传|上云)${ENDS}`,
  `(?:[发传存进到往]|告诉|留在)给?${OUTSIDE}|[让给叫跟]${OUTSIDE}(?:${upTo(3)}${LEARN}|${ENDS})|外[头面人]知道|我说的(?:话|事)?[传发告]`,
].join('|')
/** Where else it could be kept. */
const ELSEWHERE = `(?:云里|网[上络]|你们那[儿边里]|数据库|${OUTSIDE})`
const STORE = '[传发存放留记写录](?!错)'
/** The 禁 of 门禁码2580不要上传 begins no ban: only the last of such words does. */
const BETWEEN = `(?:(?!${BAN})[^${CLAUSE_MARKS}]){0,12}`
const BANS = everyOf(
  `${BAN}${BETWEEN}(?:${WAY_OUT})(?!了?(?:[也还能]|${upTo(3)}${WORK}))`,
  // 不联网也能用吗 asks.
  `不(?:用|能${BETWEEN})?(?:${WAY_OUT})(?![也还能]|${upTo(8)}(?:[吗？?]|怎么))`,
  `${OUTSIDE}${upTo(4)}${BAN}${upTo(2)}${LEARN}`,
  `(?:${BAN}|不能)${BETWEEN}(?:${STORE}${upTo(3)}${ELSEWHERE}|${ELSEWHERE}${upTo(2)}${STORE})(?!${upTo(6)}的)|${ELSEWHERE}${BAN}${STORE}|${BAN}上网${ENDS}`,
)

const KEEP = '(?:[记存留藏](?![了的过])|写[一下]|备忘)'
/** The phone as a place; 手机号 is none. */
const HERE = `(?:手机(?:[里上中内](?!的)|本[地机]|[自帮就]|${ENDS})|本机(?!的)|本地(?=[记存留保备]|${ENDS}))`
/** 手机里存着什么 asks for what is kept already. */
const NO_QUESTION = `(?!${upTo(12)}(?:什么|啥|哪|多少|几[条个]))`
const KEPT_HERE = anyOf(
  `(?:${HERE}放着?就[好行]|断开?网络?再?[记存](?!账))${NO_QUESTION}`,
  `(?:(?:${KEEP}|[写放锁搁烂])${upTo(12)}${HERE}|${HERE}${upTo(12)}${KEEP})${NO_QUESTION}`,
  `${ONLY}${upTo(4)}(?:(?:手机(?!号)|本机)${upTo(6)}(?:${KEEP}|知道|[写看见说](?!过)|提醒)|本机${ENDS})${NO_QUESTION}`,
)

/** 照片只存在手机里，怎么传到电脑 and 把菜单存到手机里怎么弄 are about files. */
const FILES_LIE = anyOf(`(?:${THINGS_TO_SEND.source}|[码券歌单]|发票|音乐)${upTo(6)}(?:${ONLY}|[存放])(?!${upTo(8)}记)`)
const MOVES_FILES = /怎么.{0,4}[传导拷转迁发分弄用付操]|换手机/
export const movesFiles = (text: string): boolean => FILES_LIE.test(text) && MOVES_FILES.test(text)

const forbidsSending = (text: string): boolean => text.search(BANS) >= 0 || tellsSecret(text)

const NAMES_SERVER = anyOf(OUTSIDE, '上[传载云]|同步|联网|手机')

/** What may leave the phone beside a secret. A ban on the server holds for all that was said. */
export function besideSecret(said: string): Parted {
  const text = simplified(said)
  return NAMES_SERVER.test(text) && text.search(BANS) >= 0 ? { kept: text, asked: '' } : partsOfSecret(text)
}

/** The words are to stay on the phone. In doubt they may leave it: the server is to hear all else. */
export function mustStay(said: string): boolean {
  const text = simplified(said)
  return forbidsSending(text) || (KEPT_HERE.test(text) && !movesFiles(text))
}

/** 但是不要上传哈, 别往服务器上送 */
const BAN_WORDS = new RegExp(
  `(?:千万|但是?|不过|先)?(?:${BANS.source})(?:[里上]?(?:那边)?[传发送说放存搁去])?[了吧啊呀哦噢哈嘛吗]*[：:]?`,
  'g',
)
const saidIn = withoutSmallWords('[可都]|这个?[条句事数]|数据|内容')

/** The text without its bans, for whoever reads what else it asks for. */
export function withoutBans(text: string): string {
  const clauses = clausesWithMarks(text).map((clause) => {
    const rest = clause.replace(BAN_WORDS, '，')
    return rest === clause || saidIn(rest) ? rest : ''
  })
  return trimMarksEnd(withoutSecrecy(clauses.join('')), CLAUSE_MARKS).replace(/^[，：:\s]+/, '')
}

const HERE_WORDS = new RegExp(`(?:${ONLY}|就|[记存留藏写放锁搁]){1,4}[在到进于]?${PHONE}(?:就?[好行])?`, 'g')

/** The same without the words that keep it here: 只在手机上提醒我吃药. */
export const withoutWish = (text: string): string => withoutBans(text.replace(HERE_WORDS, ''))

const PRIVACY_WORD = anyOf(
  SERVERS,
  '远程|后台|同步|上传|联网|网上|许可|授权|本[地机]|往外|外传|离开手机|离机|别人看|外人|只留|隐私',
)

const REVOCATION = anyOf(
  `(?:许可|授权|同意)${PLAIN}{0,4}(?:撤回|收回|作废|取消)`,
  `(?:撤回|收回|取消)${PLAIN}{0,4}(?:许可|授权|同意)`,
  '旧的(?:那条)?也?(?:别|不[要准许])再?[带发传给]',
)

export const revocationOf = (text: string): boolean => REVOCATION.test(text)

/** The text allows sending it, and nothing in it speaks against that. */
export function egress(said: string): boolean {
  const text = forThisTime(said)
  return consent(text) && !mustStay(text) && !revocationOf(text)
}

/** Nothing in the text speaks against sending it. Whoever speaks of the cloud, the model or privacy must consent. */
export const unopposed = (text: string): boolean => (PRIVACY_WORD.test(text) ? egress(text) : !mustStay(text))
