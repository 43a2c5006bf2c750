import { hasBodyNumbers } from '@/companion/language/bodyNumbers/bodyNumbers'
import { CLAUSE_MARKS, clausesWithMarks, trimMarksEnd } from '@/companion/language/clauses'
import { anyOf, upTo } from '@/companion/language/patterns'
import { DOUBLE_QUOTES, replaceQuoted } from '@/companion/language/quotes'
import { isReported } from '@/companion/language/stance'
import { SERVERS } from '@/companion/notes/noteConsent'
import { phoneNoteOf } from '@/companion/notes/phoneNoteTalk'

/** What the two buttons of the consent card say for the user. */
export const CONSENT_GIVEN = '同意把身体数据发给豆卷'
export const CONSENT_REFUSED = '身体数据只留在手机'

/** The 体重 of 体重秤 and 体重提醒 is a thing, and no data. */
const BODY_DATA =
  '(?:(?:身体|身材|健康|体检|称重|减[肥脂])上?的?(?:数|信息|[情状]况|资料|记录|档案|报告)|体重|体脂|身高|[三腰]围|BMI|多重)' +
  '(?![秤计]|的?(?:提醒|[周日]?报|目标|计划))'
const ABOUT_BODY = anyOf(BODY_DATA)

const OUTSIDERS = `(?:${SERVERS}|你们?|豆卷|岚禾|公司|后台|商家|店里|别人|外人|人家|任何人)`
const SEND = `(?:${[
  '上[传云]|外[传发泄]|泄[露漏]|说出去|透露|公开|[共分]享|授权|同步|联网|收集|采集|备份|拿走|(?:离开|出)(?:这台|我的?)?手机',
  `[发传]送?(?:[给到](?!我)|[出上走]|[了吧啊]?$)|[发传用](?:我的?)?${BODY_DATA}`,
  `(?:告诉|给)${OUTSIDERS}|让${OUTSIDERS}再?[知看收用拿记]|往外|(?:[往到]|存在)(?:${SERVERS}|网上)|存在你们|[跟和对](?!你)${OUTSIDERS}[说讲]`,
].join('|')})`
const SHARING = '(?:[共分]享|授权|同意|许可|上传|同步|权限)'
const STOP = '(?:撤|取消|解除|收回|作废|不要了|关[掉闭了上一]|停[掉了])'

/** These refuse in a question, too: 能别上传我的体重吗. */
const REFUSES = anyOf(
  `(?:别|甭|勿|不[要许准想愿]|不同意|能不|可以不|拒绝|禁止|停止)${upTo(16)}${SEND}`,
  `${STOP}${upTo(12)}${SHARING}|${SHARING}${upTo(4)}${STOP}`,
)
const KEEPS = anyOf(
  `(?:不(?!能?同步)|没有?(?:同意|允许|让))${upTo(16)}${SEND}`,
  `(?:[只就仅光]${upTo(6)}[留放存在待呆记限]|留)${upTo(4)}(?:手机|本[地机])`,
  '保密|不(?:同意|给)[了吧啊]?$|只[有能给]?我(?:自己)?能?(?:看|知道)',
)
const ASKS = /[吗呢？?]/
const WONDERS = /为什么|为啥|怎么[不没会又还]|如果|要是|什么意思/
/** 能不能别上传 wishes it as 别上传 does; 要不要上传 wishes nothing. */
const YES_OR_NO = /^.*?([要能会可])不\1以?(?=.)/
/** 不要传上去, 只留在手机就好: names nothing, and so is about what was said before. */
const NAMES_NOTHING = anyOf(`(?:${SEND}|手机)[里上去了就行好吧啊哦]{0,4}[${CLAUSE_MARKS}]*$`)
/** Only this one sentence is to be kept back. */
const ONE_SENTENCE = /这一?[句条次件段]|今天(?!起|开始)|刚[才刚]/

function isRefusal(said: string): boolean {
  const clause = trimMarksEnd(said, CLAUSE_MARKS).replace(YES_OR_NO, '')
  const refusal = REFUSES.exec(clause) ?? (ASKS.test(said) ? null : KEEPS.exec(clause))
  return refusal !== null && !WONDERS.test(clause) && !isReported(clause.slice(0, refusal.index))
}

/** Speaks of body data in general. A sentence that holds a number speaks of that number. */
const speaksOfBodyData = (text: string): boolean =>
  ABOUT_BODY.test(text) && !ONE_SENTENCE.test(text) && !hasBodyNumbers(text)

/**
 * The consent to share body data that a text gives or refuses; null for any other text. Only the card's own words
 * give it, and any wish to keep such data on the phone takes it back. A note or a single sentence that is to stay
 * on the phone is no such wish.
 */
export function consentIn(text: string): boolean | null {
  if (text === CONSENT_GIVEN) return true
  const words = text.trim()
  if (!ABOUT_BODY.test(words) || (phoneNoteOf(words)?.text ?? words) !== words) return null
  const refusals = clausesWithMarks(replaceQuoted(words, DOUBLE_QUOTES).replace(/[：:]/g, '，')).filter(isRefusal)
  if (refusals.some(speaksOfBodyData)) return false
  const namesNothing = refusals.some((clause) => !ABOUT_BODY.test(clause) && NAMES_NOTHING.test(clause))
  return namesNothing && speaksOfBodyData(words) ? false : null
}
