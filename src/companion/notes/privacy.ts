import { anyOf, everyOf } from '@/companion/language/patterns'

// Whether the user's words let a note leave the phone. In doubt they don't.

/** One character of the same phrase. */
export const PLAIN = '[^，,。！!？?]'

/** These mean nothing else, whatever the talk is about. */
export const STRICT_NO_EGRESS = anyOf(
  '不要?发给?(?:模型|大模型|服务器|云|大脑)',
  '不[能许准要]离开手机',
  '别[发传](?:出去|给模型|到云)',
  '不[准许要]?(?:上传|联网)',
  '只留在?手机',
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

/** The group is the character before the first form, which is no part of the phrase. */
const CONSENT = everyOf(
  `(^|[^不没别未莫])(?:可以|允许|准许|同意|授权)让?${PLAIN}{0,8}?(?:云|模型|大脑|服务[器端]|同步|上传|知道|看|带[上给])`,
  '(?:明确|确实|现在)同意(?:同步|上传|[发给让])',
  `(?:云端?|模型|大脑|服务器)${PLAIN}{0,3}(?:可以|能|尽管)(?:知道|收到|[看用])`,
)
/** Where a note would go. The 云 of 云南 is no such place. */
const DESTINATION =
  /云(?:[端上里看也可能尽]|知道|收到|同步|服务|[^\u4e00-\u9fff]|$)|模型|大脑|服务[器端]|同步|上传|远程|后台|AI|ai/
const NEGATION_BEFORE = /[不没别未莫]/
const NEGATION_INSIDE = /[不没未莫]|别(?!人)/
const CONSENT_REFUSED = /[不没别未]有?(?:给|同意|允许|授权|许可)/

const REVOCATION = anyOf(
  `(?:许可|授权|同意)${PLAIN}{0,4}(?:撤回|收回|作废|取消)`,
  `(?:撤回|收回|取消)${PLAIN}{0,4}(?:许可|授权|同意)`,
  '旧的(?:那条)?也?(?:别|不[要准许])再?[带发传给]',
)

function isNegated(text: string, { 0: match, 1: guard = '', index }: RegExpExecArray): boolean {
  const start = index + guard.length
  return (
    NEGATION_BEFORE.test(text.slice(Math.max(0, start - 4), start)) ||
    // 模型不可以知道 has the form of a consent.
    NEGATION_INSIDE.test(match) ||
    CONSENT_REFUSED.test(text.slice(start, start + match.length + 2))
  )
}

/** 只有我可以看 and 可以去云南 have the form of a consent too. */
const namesDestination = (text: string, { 0: match, index }: RegExpExecArray): boolean =>
  DESTINATION.test(text.slice(Math.max(0, index - 4), index + match.length + 4))

export const noEgressOf = (text: string): boolean => STRICT_NO_EGRESS.test(text) || BROAD_NO_EGRESS.test(text)

export const revocationOf = (text: string): boolean => REVOCATION.test(text)

/** The text consents, and neither negates that nor takes it back. */
export const consent = (text: string): boolean =>
  !revocationOf(text) &&
  [...text.matchAll(CONSENT)].some((phrase) => namesDestination(text, phrase) && !isNegated(text, phrase))

/** The text speaks of the cloud, the model or privacy, without consenting. */
const privacyBlocked = (text: string): boolean => PRIVACY_WORD.test(text) && !consent(text)

/** Nothing in the text speaks against sending it. */
export const unopposed = (text: string): boolean => !noEgressOf(text) && !privacyBlocked(text)

/** The text allows sending it, in words that name where it would go. */
export const egress = (text: string): boolean => PRIVACY_WORD.test(text) && unopposed(text)
