import { CLAUSE_MARKS, clausesWithMarks } from '@/companion/language/clauses'
import { anyOf } from '@/companion/language/patterns'
import { consent, forThisTime, SERVERS } from './noteConsent'

// Whether the user's words let a note leave the phone. In doubt they don't.

/** One character of the same phrase. */
export const PLAIN = '[^，,。！!？?]'

/** 不要上传 forbids it; 要不要上传 asks. */
const FORBID = '(?:(?<!要)不[要许准]|别|甭|莫|勿)(?:再|替我|帮我|给我)?'
/** 别把这句发给服务器: what is not to be sent may stand before the verb. */
const WHAT = `(?:[把将]${PLAIN}{1,16}?)?`
const TO_SERVERS = [
  `(?:上?传|发送?|送(?!.{0,2}云(?!端))|交|同步|备份|[存放](?=[到在进]))[给到去进在]{0,2}(?:${SERVERS}|网上)`,
  `[往给向](?:${SERVERS}|云|网上)(?:那?边|[里上])?(?:上?传|[发送说])|往外[发传说]|告诉${SERVERS}`,
  `[让给]${SERVERS}(?:知道|收到|[看记用听存]|[：:${CLAUSE_MARKS}]|$)`,
].join('|')

/** These forbid sending, whatever else is said or asked. */
const FORBIDS = anyOf(
  `${FORBID}${WHAT}(?:${TO_SERVERS}|上传|联网|同步|[发传](?:[出上]去|上网))`,
  '不[要许准能让]离开(?:这台)?手机',
)
const THESE_WORDS = '(?:这一?[句话段条]|以下|下面|刚[才刚])'
/** These do too, unless the clause asks: 不联网也能用吗. 只留手机号 keeps nothing back. */
const KEEPS = anyOf(
  `不(?:[能用让想]|可以)?${WHAT}(?:${TO_SERVERS})|(?:不(?:允许|同意)?|禁止|严禁)你?(?:上传|联网|离开手机)`,
  `(?:[只仅]|[把将]${PLAIN}{0,3}${THESE_WORDS}${PLAIN}{0,6}|这一?[句段条]${PLAIN}{0,4})[留放存]在?` +
    `(?:(?:这台)?手机(?=[里上就吧别不：:${CLAUSE_MARKS}]|$)|本[地机])`,
  `${THESE_WORDS}${PLAIN}{0,4}不(?:能|可以)上传|不能上传[：:]`,
)
const ASKS = /[吗呢？?]|怎么|能不能/

/** The text is not to be sent. In doubt it may: the server is to hear all else. */
export const forbidsSending = (text: string): boolean =>
  FORBIDS.test(text) || clausesWithMarks(text).some((clause) => KEEPS.test(clause) && !ASKS.test(clause))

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
