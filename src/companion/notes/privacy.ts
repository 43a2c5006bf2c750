import { askedIn } from '@/companion/language/besides'
import { CLAUSE_MARKS, clausesOf, clausesWithMarks, trimMarksEnd } from '@/companion/language/clauses'
import { anyOf, everyOf, upTo } from '@/companion/language/patterns'
import { RELATIVE } from '@/companion/language/relatives'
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
const WAY_OUT = [
  `上[传载](?:[到给]${OUTSIDE})?|上云(?=端)|同步(?![上下给点])|(?<!不[能想])联网|外[传泄发露]|泄[露漏密]|上报|[往对]外[发传说讲]`,
  `(?<!先(?:别|不要))[发传说讲报露][出上]去|(?:离开|出)${OWN}手机|(?:传|上云)${ENDS}`,
  `(?:[发传存进到往]|告诉|留在)给?${OUTSIDE}|[让给叫跟]${OUTSIDE}(?:${upTo(3)}${LEARN}|${ENDS})|外[头面人]知道|我说的(?:话|事)?[传发告]`,
].join('|')
/** The 禁 of 门禁码2580不要上传 begins no ban: only the last of such words does. */
const BETWEEN = `(?:(?!${BAN})[^${CLAUSE_MARKS}]){0,12}`
const BANS = everyOf(
  `${BAN}${BETWEEN}(?:${WAY_OUT})(?!了?(?:[也还能]|${upTo(3)}${WORK}))`,
  // 不联网也能用吗 asks.
  `不(?:用|能${BETWEEN})?(?:${WAY_OUT})(?![也还能]|${upTo(8)}(?:[吗？?]|怎么))`,
  `${OUTSIDE}${upTo(4)}${BAN}${upTo(2)}${LEARN}`,
)

/** Who could hear of it, and where else it could be kept. 别告诉厨师放辣 is an order to the staff. */
const OTHERS =
  '(?:(?:任何|其[他它]|别的|第[二三]个?)人|[别外旁]人|(?<=[让给跟])人|谁(?!都[^别不])|第三方|外面|到处|别(?:处|的地方)|群里?' +
  `|[我俺]?(?:们?家)?(?:${RELATIVE}|家里?人|同[事学]|朋友|室友|闺蜜|领导|邻居|(?<=[跟和对])(?:[小老阿](?!板)[一-龥]|[他她])|[他她](?!说))们?)`
const ELSEWHERE = `(?:云里|网[上络]|你们那[儿边里]|数据库|${OUTSIDE})`
const PASS = '(?:[传转发讲说提存交](?![错账话醒])|告诉|[透泄]露)'
const STORE = '[传发存放留记写录](?!错)'
const SECRECY = [
  `(?<![会能])[替帮给为]我保密|(?<![不没]|不需|不用|不必)(?:^|(?<=[${CLAUSE_MARKS}\\s你请要得万定必]))保密(?:${ENDS}|(?=[我俺]))|(?<!不)(?:保守|守住)(?:这个|一个)?秘密`,
  '(?:是|[说讲]|告诉你)(?:一?个|咱们?|我们?|俩|的)*秘密|咱们?(?:俩(?:之间)?|之间)[知说]|你知我知',
  '(?:偷偷|悄悄|秘密)地?(?:告诉你|[跟和对]你[说讲])|[就只]有?你(?:一个?人)?知道',
  // 我妈问起来你就说不知道
  `[^${CLAUSE_MARKS}]{0,8}问[^${CLAUSE_MARKS}]{0,4}你就说[^${CLAUSE_MARKS}]{0,8}|你[也就]?当(?:什么都)?(?:不知道|没听[见过说])|你[也可]?别提${ENDS}`,
].join('|')
const PASSED_ON = everyOf(
  `(?:${BAN}|不能)${BETWEEN}(?:${PASS}${upTo(3)}${OTHERS}|${OTHERS}${upTo(2)}(?:${PASS}|知道|[看听](?!出)[见到]?))`,
  `(?:${BAN}|不能)${BETWEEN}(?:${STORE}${upTo(3)}${ELSEWHERE}|${ELSEWHERE}${upTo(2)}${STORE})`,
  `${OTHERS}[也都]?${BAN}${PASS}|${ELSEWHERE}${BAN}${STORE}`,
  `${BAN}(?:传[播开]|散[播布]|转发|[说走透]漏嘴?|[跟和对][他她]透风|声张|张扬|嚷嚷|上网${ENDS})|${SECRECY}`,
)
/** 科目二又挂了 and 明天去面试, but not 给老婆一个惊喜 */
const TELLS = /[我俺咱了去名]|体重|密码|\d{4}/
const ASKS_WHAT = /哪|什么|谁/
/** 别把我怀孕的事告诉别人, 我妈问你就说我在学习 */
const TOLD_IN_BAN = /就说[我俺咱]|把[我俺咱](?!们?(?:说|讲|告诉)?的?(?:[话事]|秘密)?(?:告诉|[说讲传]))/
/** Speech has few marks: 我失业了明天八点叫我, 我有糖尿病能吃什么 */
const TOLD_FIRST =
  /^[^来点要帮]*[我俺咱](?:[^想要来点订帮吃喝饿]+了(?=.)|[^，,]{0,4}(?:有|得|患|是)[^，,]{1,6}[病炎癌症])/

/** With a pause behind what is only told, so that a request beside it can be named by itself. */
export const withStatementsApart = (text: string): string => text.replace(TOLD_FIRST, '$&，')

/** The text tells something that may not be passed on. 别告诉别人，我想吃手把肉 orders, and 别告诉别人我坐哪桌 tells nothing. */
function forbidsPassingOn(text: string): boolean {
  if (text.search(PASSED_ON) < 0) return false
  const rest = clausesOf(text.replace(PASSED_ON, (ban) => (TOLD_IN_BAN.test(ban) ? '，我的事，' : '，')))
  const isTold = (clause: string) =>
    TOLD_FIRST.test(clause) || (!ASKS_WHAT.test(clause) && askedIn(clause).length === 0)
  return rest.some((clause) => TELLS.test(clause) && isTold(clause))
}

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

const forbidsSending = (text: string): boolean => text.search(BANS) >= 0 || forbidsPassingOn(text)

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
    const rest = clause.replace(BAN_WORDS, '')
    return rest === clause || saidIn(rest) ? rest : ''
  })
  return trimMarksEnd(clauses.join(''), CLAUSE_MARKS).replace(/^[：:\s]+/, '')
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
