import { asks, spokenClauses } from '@/companion/language/asking'
import { CLAUSE_MARKS, clausesWithMarks, trimMarksEnd } from '@/companion/language/clauses'
import { hasErrand } from '@/companion/language/errands/errands'
import { anyOf, everyOf, upTo } from '@/companion/language/patterns'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { simplified } from '@/lib/simplified'
import { consent, forThisTime, SERVERS, THINGS_TO_SEND } from './noteConsent'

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
const STORE = '[传发存放留记写录](?!错)'
const WAY_OUT = [
  `上[传载](?:[到给]${OUTSIDE})?|上云(?=端)|同步(?![上下给点])|(?<!不[能想])联网|外[传泄发露]|泄[露漏密]|上报|[往对]外[发传]`,
  `(?<!先(?:别|不要))(?:[发传报露][出上]去|(?:发送|转发)${ENDS})|(?:离开|出)${OWN}手机|(?:传|上云)${ENDS}`,
  `(?:[发传存进到往]|告诉|留在)给?${OUTSIDE}|[让给叫跟]${OUTSIDE}(?:${upTo(3)}${LEARN}|${ENDS})|我说的(?:话|事)?[传发告]`,
  `(?:${STORE}${upTo(4)}${OUTSIDE}|(?:[发传送喂给看出]|收到|离开|同步|备份)${upTo(4)}(?:${SERVERS}|网[上络]|(?<=[发传喂给步份]到?)外面))(?!${upTo(6)}[的那])`,
].join('|')
/** The 禁 of 门禁码2580不要上传 begins no ban: only the last of such words does. */
const BETWEEN = `(?:(?!${BAN})[^${CLAUSE_MARKS}]){0,12}`
/** 不联网也能用吗, 模型不能看图吗 */
const NO_QUESTION_BEHIND = `(?![也还能]|${upTo(8)}(?:[吗？?]|怎么))`
const BANS = everyOf(
  `${BAN}${BETWEEN}(?:${WAY_OUT})(?!了?(?:[也还能]|${upTo(3)}${WORK}))`,
  `(?<!能)不(?:用|[能把]${BETWEEN})?(?:${WAY_OUT})${NO_QUESTION_BEHIND}`,
  `${OUTSIDE}${upTo(4)}${BAN}${upTo(2)}${LEARN}`,
  `(?:${SERVERS}|(?<![一-龥])云(?=[不别]))${upTo(3)}(?:${BAN}|不[能该])${upTo(2)}(?:收到|拿到|知道|[看存碰])${NO_QUESTION_BEHIND}|(?<!我)离开${OWN}手机${upTo(2)}不[行准许]`,
  `(?:${BAN}|不能)${BETWEEN}${OUTSIDE}${upTo(2)}${STORE}(?!${upTo(6)}的)|${OUTSIDE}${BAN}${STORE}|${BAN}上网${ENDS}`,
)

/** Who could hear of it. */
const OTHERS = `(?:(?:任何|其[他它]|别的|第[二三]个?)人|[别外旁]人|(?<=[让给跟])人|谁(?!都[^别不])|第三方|外[面头]|到处|别(?:处|的地方)|群里?)`
const PASS = '(?:[传转发讲说提存交](?![错账醒])|告诉|[透泄]露)'
/** 别告诉别人我坐哪桌 is an order to the staff. It is about the words only where something is told beside it. */
const PASSED_ON = everyOf(
  `(?:${BAN}|不能)${BETWEEN}(?:${PASS}${upTo(3)}${OTHERS}|${OTHERS}${upTo(2)}(?:${PASS}|知道|[看听](?!出)[见到]?)|[说讲]出去|[往对]外[说讲])`,
  `${OTHERS}[也都]?${BAN}${PASS}|${BAN}(?:传[播开]|散[播布])|咱们?(?:俩|之间)[知说]`,
  `(?<!会)[替帮给]我保(?:守秘)?密|(?<![会我])保密(?:${ENDS}|(?=[啊呀哦噢哟哈我俺]))`,
)
/** In doubt a clause tells something. The ban itself does, too, in 别把我怀孕的事告诉别人. */
const tells = (clause: string): boolean =>
  clause.search(PASSED_ON) >= 0
    ? /(?<![替帮给跟])我/.test(clause)
    : hasErrand(clause) ||
      /密码|\d{4}|[记存](?![不得])/.test(clause) ||
      (/[我俺咱]/.test(clause) && (clause.includes('了') || !asks(clause)))
const tellsInConfidence = (text: string): boolean =>
  text.search(PASSED_ON) >= 0 && spokenClauses(text.replace(PASSED_ON, '，$&，')).some(tells)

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

const forbidsSending = (text: string): boolean => text.search(BANS) >= 0 || tellsInConfidence(text)

/**
 * What may leave the phone beside something that is told in confidence: 我怀孕了，别告诉别人，来碗奶茶. A ban on sending holds
 * for all that was said.
 */
export function askedBeside(said: string): string[] {
  const text = simplified(said)
  if (text.search(BANS) >= 0 || !tellsInConfidence(text)) return []
  return spokenClauses(text.replace(PASSED_ON, '，')).filter((clause) => asks(clause) && !tells(clause))
}

/** The words are to stay on the phone. In doubt they may leave it: the server is to hear all else. */
export function mustStay(said: string): boolean {
  const text = simplified(said)
  return forbidsSending(text) || (KEPT_HERE.test(text) && !movesFiles(text))
}

/** 但是不要上传哈, 别往服务器上送 */
const BAN_WORDS = new RegExp(
  `(?:千万|但是?|不过|先)?(?:${BANS.source}|${PASSED_ON.source})(?:[里上]?(?:那边)?[传发送说放存搁去])?[了吧啊呀哦噢哈嘛吗]*[：:]?`,
  'g',
)
const saidIn = withoutSmallWords('[可都]|这个?[条句事数]|数据|内容')

/** The text without its bans, for whoever reads what else it asks for. */
export function withoutBans(text: string): string {
  const clauses = clausesWithMarks(text).map((clause) => {
    const rest = clause.replace(BAN_WORDS, '，')
    return rest === clause || saidIn(rest) ? rest : ''
  })
  return trimMarksEnd(clauses.join(''), CLAUSE_MARKS).replace(/^[，：:\s]+/, '')
}

const HERE_WORDS = new RegExp(`(?:${ONLY}|就|[记存留藏写放锁搁]){1,4}[在到进于]?${PHONE}(?:就?[好行])?[了吧]?`, 'g')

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
