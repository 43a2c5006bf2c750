import { anyOf } from '@/companion/language/patterns'
import { consent } from './noteConsent'

// Whether the user's words let a note leave the phone. In doubt they don't.

/** One character of the same phrase. */
export const PLAIN = '[^，,。！!？?]'

/** 不要上传 and 别上传 forbid it; 要不要上传 asks, and 不能上传 complains. */
const FORBID = '(?:(?<!要)不[要许准]|别|甭|莫|勿)(?:再|替我|帮我|给我)?'
const NOT = `(?:${FORBID}|不[能用让]?)`
const COMPANIONS_SIDE = '(?:大?模型|大脑|服务[器端]|云(?![南云朵])|AI|ai)'

/** These always forbid sending, whatever the talk is about. */
export const STRICT_NO_EGRESS = anyOf(
  `${NOT}(?:上?传|[发送交]|同步|备份|存(?=[到在进]))[给到去进在]{0,2}(?:${COMPANIONS_SIDE}|网上)`,
  `${FORBID}(?:告诉${COMPANIONS_SIDE}|让${COMPANIONS_SIDE}(?:知道|看|收到|记))`,
  `${NOT}离开手机`,
  `(?:${FORBID}|不)(?:上传|联网)`,
  `${FORBID}(?:同步|[发传]出去)`,
  '只留在?手机|只[存放]在?本[地机]',
)

/** These also catch 别给我看网上的评价, so they count only in what is already known to be a note. */
const BROAD_NO_EGRESS = anyOf(
  `(?:不[许准要能让]?|别|莫)${PLAIN}{0,4}?(?:[发传送喂给看出]|上传|收到|离开|同步|备份)${PLAIN}{0,4}?` +
    '(?:云|模型|大模型|大脑|服务[器端]|AI|ai|外面|网[上络])',
  `(?:云[端上]?|服务[器端]|大脑|模型|AI)${PLAIN}{0,3}(?:不[许准能要该]|别)${PLAIN}{0,2}(?:收到|知道|拿到|[看存碰])`,
  '只留在?(?:这台)?手机',
  '不[能许准要]离开(?:这台)?手机',
  `离开手机${PLAIN}{0,2}不[行准许]`,
)

const PRIVACY_WORD =
  /云|远程|大脑|模型|服务[器端]|后台|同步|上传|联网|网上|许可|授权|本[地机]|往外|外传|离开手机|离机|AI|ai|别人看|外人|只留|隐私/

const REVOCATION = anyOf(
  `(?:许可|授权|同意)${PLAIN}{0,4}(?:撤回|收回|作废|取消)`,
  `(?:撤回|收回|取消)${PLAIN}{0,4}(?:许可|授权|同意)`,
  '旧的(?:那条)?也?(?:别|不[要准许])再?[带发传给]',
)

export const noEgressOf = (text: string): boolean => STRICT_NO_EGRESS.test(text) || BROAD_NO_EGRESS.test(text)

export const revocationOf = (text: string): boolean => REVOCATION.test(text)

/** The text allows sending it, and nothing in it speaks against that. */
export const egress = (text: string): boolean => consent(text) && !noEgressOf(text) && !revocationOf(text)

/** Nothing in the text speaks against sending it. Whoever speaks of the cloud, the model or privacy must consent. */
export const unopposed = (text: string): boolean => (PRIVACY_WORD.test(text) ? egress(text) : !noEgressOf(text))
