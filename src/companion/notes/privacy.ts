import { CLAUSE_MARKS, clausesWithMarks } from '@/companion/language/clauses'
import { anyOf, upTo } from '@/companion/language/patterns'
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
/** The same, where nothing else tells it from 手机号 and 手机店. */
const SURELY_PHONE = `(?:${OWN}手机(?=[里上中就吧别不：:${CLAUSE_MARKS}]|本[地机]|$)|本[地机])`

/** 不要上传 forbids it; 要不要上传 asks. */
const FORBID = '(?:(?<!要)不[要许准]|(?<![让叫]我)别|甭|莫|勿)(?:再|替我|帮我|给我)?'
/** 别把这句发给服务器: what is not to be sent may stand before the verb. */
const WHAT = `(?:[把将让]${PLAIN}{1,16}?)?`
const TO_SERVERS = [
  `(?:上?传|发送?|送(?!.{0,2}云(?!端))|交|同步|备份|[存放](?=[到在进]))[给到去进在]{0,2}(?:任何|你们的?)?(?:${SERVERS}|网上)`,
  `[往给向](?:${SERVERS}|云|网上)(?:那?边|[里上])?(?:上?传|[发送说放存])|往外[发传说]|告诉${SERVERS}`,
  `[让给]${SERVERS}(?:知道|收到|[看记用听存]|[：:${CLAUSE_MARKS}]|$)`,
].join('|')

/** These forbid sending, whatever else is said or asked. */
const FORBIDS = anyOf(
  `${FORBID}${WHAT}(?:${TO_SERVERS}|上传|上云(?=[端了吧啊：:${CLAUSE_MARKS}]|$)|联网|同步|外[传发]|[发传](?:[出上]去|走|上网|[：:]))`,
  `(?:${FORBID}|不[能让])${WHAT}(?:离开|出)${OWN}手机(?![壳店号])|不出${OWN}手机(?=[：:${CLAUSE_MARKS}]|$)`,
  // 悄悄记手机里，别传
  `(?:手机|本[地机])[里上]?[^。！!？?]{0,6}${FORBID}[发传](?=[啊哦]?(?:[：:${CLAUSE_MARKS}]|$))`,
)
const THESE_WORDS = '(?:这一?[句话段条]|以下|下面|刚[才刚])'
/** These do too, unless the clause asks: 不联网也能用吗. 只留手机号 keeps nothing back. */
const KEEPS = anyOf(
  `不(?:[能用让想]|可以)?${WHAT}(?:${TO_SERVERS})|(?:不(?:允许|同意)?|禁止|严禁)你?(?:上传|联网|离开手机)`,
  `(?:${ONLY}记录?|(?:${ONLY}|[把将]${PLAIN}{0,3}${THESE_WORDS}${PLAIN}{0,6}|这(?:一?[句段条]|[话事])${PLAIN}{0,4})(?:[留放待搁藏锁]|保?存|保留|限(?!本地)))[在到进于]?${SURELY_PHONE}`,
  `${ONLY}在?${PHONE}${FOR_ME}(?:留(?!个?提醒)|保?存(?![款钱])|放[着好])(?![了过得不的多])`,
  // 仅本机可见：… and 这些话只在手机里说说
  `${ONLY}${upTo(4)}${PHONE}${upTo(3)}(?:[记写藏]|可见|知道|保密|备忘)${upTo(3)}(?:[：:${CLAUSE_MARKS}]|$)`,
  `(?:(?<![电对说])话|秘密)${upTo(2)}${ONLY}${upTo(4)}${PHONE}(?!号)`,
  `${THESE_WORDS}${PLAIN}{0,4}不(?:能|可以)上[传云]|不能上[传云][：:]`,
)
const ASKS = /[吗呢？?]|怎么|能不能/
/** 照片只存在手机里，怎么传到电脑 tells where files lie. */
const FILES_LIE = anyOf(`(?:${THINGS_TO_SEND.source}|[码券歌]|发票|音乐)${upTo(6)}${ONLY}(?!${upTo(8)}记)`)
const MOVES_FILES = /怎么.{0,4}[传导拷转迁发分弄用付]|换手机/
export const movesFiles = (text: string): boolean => FILES_LIE.test(text) && MOVES_FILES.test(text)

/** The text is not to be sent. In doubt it may: the server is to hear all else. */
export const forbidsSending = (text: string): boolean =>
  FORBIDS.test(text) ||
  (!movesFiles(text) &&
    clausesWithMarks(text.replace(/[：:]/g, '：，')).some((clause) => KEEPS.test(clause) && !ASKS.test(clause)))

/** These also catch 别给我看网上的评价, so they count only in what is already known to be a note. */
const BROAD_NO_EGRESS = anyOf(
  `(?:不[许准要能让]?|别|莫)${PLAIN}{0,4}?(?:[发传送喂给看出]|上传|收到|离开|同步|备份)${PLAIN}{0,4}?` +
    `(?:${SERVERS}|外面|网[上络])`,
  `${SERVERS}${PLAIN}{0,3}(?:不[许准能要该]|别)${PLAIN}{0,2}(?:收到|知道|拿到|[看存碰])`,
  `离开手机${PLAIN}{0,2}不[行准许]`,
)

const PRIVACY_WORD = anyOf(
  SERVERS,
  '远程|后台|同步|上传|联网|网上|许可|授权|本[地机]|往外|外传|离开手机|离机|别人看|外人|只留|隐私',
)

const REVOCATION = anyOf(
  `(?:许可|授权|同意)${PLAIN}{0,4}(?:撤回|收回|作废|取消)`,
  `(?:撤回|收回|取消)${PLAIN}{0,4}(?:许可|授权|同意)`,
  '旧的(?:那条)?也?(?:别|不[要准许])再?[带发传给]',
)

const noEgressOf = (text: string): boolean => forbidsSending(text) || BROAD_NO_EGRESS.test(text)

export const revocationOf = (text: string): boolean => REVOCATION.test(text)

/** The text allows sending it, and nothing in it speaks against that. */
export function egress(said: string): boolean {
  const text = forThisTime(said)
  return consent(text) && !noEgressOf(text) && !revocationOf(text)
}

/** Nothing in the text speaks against sending it. Whoever speaks of the cloud, the model or privacy must consent. */
export const unopposed = (text: string): boolean => (PRIVACY_WORD.test(text) ? egress(text) : !noEgressOf(text))
