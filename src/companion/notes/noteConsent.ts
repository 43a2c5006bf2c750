import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { anyOf, everyOf } from '@/companion/language/patterns'
import { DOUBLE_QUOTES, replaceQuoted } from '@/companion/language/quotes'

// Whether the user lets a note leave the phone. What a note tells may sound the same (网盘可以上传照片,
// 客户同意传到云端). So a consent is a clause that holds nothing else, and it is about the note itself.

/** 这条, 这条笔记, 这件事: the note. */
const THIS = '(?:这一?[条句段个](?:笔记|内容|记录|备注|信息|消息|话)?|这件事|这事)'
const NOW_ONLY = '[这此]一?[次回]'
const OPENING =
  '(?:不过|但是?|而且|另外|当然|嗯|好的?|行|那)?' +
  `(?:${THIS}|${NOW_ONLY}|[我俺](?:本人)?|你|豆卷|现在|明确|确实|以后都|也|都|就|只有?|仅|是|愿意){0,5}`
const AGREE = '(?:允许|准许|同意|授权)'
const ALLOW = `(?:可以|${AGREE})`
/** The companion's side. 云 alone is no cloud: 云吞, 云南, 祥云小区. */
export const SERVERS = `(?:大?模型|大脑|人工智能|AI|ai|服务[器端]|云(?:[端上]|(?=知道|看|收到|[${CLAUSE_MARKS}：:]|$)))`
const RECIPIENT = `(?:(?:你们?|豆卷|岚禾|云端)的?)?${SERVERS}`
const HAND_ON = '(?:让|告诉|(?:[发传带交送]|分享)?给|(?:上?传|[发存放带]|同步|备份)到)'
const SEND = '(?:上传|同步|联网|外传|[发传带]出去|往外[发传带])'
const LEARN = '(?:知道|看[到见]?|收到|了解|参考|记住|带上|用)?'
const NO_MATTER = '[也都]?(?:行|可以|没关系|没问题|没事|无所谓)'
const ENDING = '[的了吧啊呀哦噢啦哈嘛～~]{0,3}$'

/** The 这 of 这次 names no note, and 这个 may be anything. */
const THE_NOTE = '这(?!个|一?[次回])'
const NAMES_NOTE = `(?=.*${THE_NOTE})`
const SAYS_I = '(?=.*(?:[我俺]|明确|确实|现在))'

const CONSENT = anyOf(
  ...[
    `${OPENING}${ALLOW}你?(?:把?${THIS})?${HAND_ON}${RECIPIENT}${LEARN}(?:${THIS})?`,
    `${NAMES_NOTE}${OPENING}${ALLOW}${RECIPIENT}${LEARN}(?:${THIS})?`,
    `${OPENING}让${RECIPIENT}知道${NO_MATTER}`,
    // 仅这次让模型知道 limits what it allows.
    `[只就仅]${NOW_ONLY}让${RECIPIENT}知道`,
    `${OPENING}${AGREE}大?模型(?:知道|看)`,
    `${NAMES_NOTE}${OPENING}${HAND_ON}${RECIPIENT}${LEARN}${NO_MATTER}`,
    `${OPENING}${RECIPIENT}(?:(?:可以|尽管)知道|尽管[看用])(?:${THIS})?`,
    // 可以上传 alone is what a website can do.
    `${NAMES_NOTE}${OPENING}${ALLOW}你?${SEND}(?:${THIS})?`,
    `${SAYS_I}${OPENING}${AGREE}你?${SEND}`,
  ].map((form) => `^${form}${ENDING}`),
)
/** Any other consent may be about the things that the note tells of: 照片太多，可以存到云上. */
const SURELY_OF_NOTE = anyOf(THE_NOTE, '让.+知道')
export const THINGS_TO_SEND =
  /盘|照片|图片|片子|相[册机]|视频|录[像音]|监控|文[件档章]|资料|数据|作业|论文|合同|报告|简历|备份|代码|账号|空间|内存/

/** The one phrase that counts behind the note's own words, for speech recognition leaves out commas. */
const BEHIND_NOTE = new RegExp(`可以让${RECIPIENT}知道${ENDING}`)
/** Beside these words nobody consents: they tell of someone else, a condition, another time, or a no. */
const NOT_PLAIN =
  /[不没未莫甭勿说讲问写听他她谁等明后]|别(?!人)|如果|要是|假如|万一|除非|只有|也许|可能|或许|应该|以后|下[周次]|到时|将来|今天/

/** Behind 他说, or behind any colon but that of the request (记住：), the note only reports what someone said. */
const REPORTS =
  /(?:[说讲问写念答唱]|回复|表示|通知|规定|提醒|例如|比如)(?:道|的是?|了|过|着|是|叫)?：?$|^[^记存留]*[：:]$/
const TAKEN_BACK = everyOf('不[行要许准能对]|别(?!人|的)|算了|开玩笑|反悔|当我没说|说错|作废')

/** 下次别带, 以后不行: said beside a consent, this limits it to one request and takes nothing back. */
const NOT_AGAIN =
  '(?:下一?[次回]|以后|往后|之后)[^，,。！!？?]{0,3}(?:(?:不[用要许准能让]?|别|甭|无需)再?(?:上?传|[带发给让用看])|不(?:行|可以))' +
  '[^，,。！!？?]{0,8}'
const NOT_AGAIN_WORDS = everyOf(NOT_AGAIN)
/** These words limit a consent to one request. */
export const ONCE = anyOf(NOT_AGAIN, `[只就仅]有?${NOW_ONLY}`, `${NOW_ONLY}[我俺]?${ALLOW}`)

/** The text as it holds for the next request. */
export const forThisTime = (text: string): string => text.replace(NOT_AGAIN_WORDS, '')

/** Each clause with the mark behind it. */
const CLAUSES = new RegExp(`([^${CLAUSE_MARKS}：:、\\s]+)([${CLAUSE_MARKS}：:、\\s]*)`, 'g')
/** No spoken consent is shorter or longer. */
const SHORTEST = 5
const LONGEST = 40

function isConsent(clause: string, ofThings: boolean): boolean {
  if (clause.length < SHORTEST) return false
  if (clause.length <= LONGEST && CONSENT.test(clause)) return !ofThings || SURELY_OF_NOTE.test(clause)
  return BEHIND_NOTE.test(clause.slice(-LONGEST)) && !NOT_PLAIN.test(clause)
}

/** The user consents in so many words and does not take it back. In doubt there is no consent. */
export function consent(said: string): boolean {
  const text = replaceQuoted(said, DOUBLE_QUOTES)
  const ofThings = THINGS_TO_SEND.test(text)
  const takenBackAt = [...text.matchAll(TAKEN_BACK)].at(-1)?.index ?? -1
  let before = ''
  return [...text.matchAll(CLAUSES)].some(({ 1: clause = '', 2: marks = '', index }) => {
    const reported = REPORTS.test(before)
    before = clause.slice(-LONGEST) + (/[：:]/.test(marks) ? '：' : '')
    // 现在不行，以后都可以让模型知道 is none yet.
    const upheld = takenBackAt < (clause.includes('以后') ? 0 : index)
    return !reported && !/[？?]/.test(marks) && upheld && isConsent(clause, ofThings)
  })
}
