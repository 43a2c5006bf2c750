import { askedIn } from '@/companion/language/asking'
import { hasBodyNumbers } from '@/companion/language/bodyNumbers/bodyNumbers'
import { CLAUSE_MARKS, clausesWithMarks, trimMarksEnd } from '@/companion/language/clauses'
import { anyOf, everyOf, upTo } from '@/companion/language/patterns'
import { DOUBLE_QUOTES, replaceQuoted } from '@/companion/language/quotes'
import { isReported } from '@/companion/language/stance'
import { WHOLE_NAME } from '@/companion/language/whose'
import { SERVERS } from '@/companion/notes/noteConsent'
import { plainNoteOf } from '@/companion/notes/phoneNoteTalk'
import { simplified } from '@/lib/simplified'

/** What the two buttons of the consent card say for the user. */
export const CONSENT_GIVEN = '同意把身体数据发给豆卷'
export const CONSENT_REFUSED = '身体数据只留在手机'
/** What stands on the card's second button. People also say or type it. */
export const KEEP_ON_PHONE = '只留手机里'

/** The 体重 of 体重秤 and 体重提醒 is a thing, and no data. */
const BODY_DATA =
  '(?:(?:身体|身材|健康|体检|称重|减[肥脂])上?的?(?:数据?|信息|[情状]况|资料|记录|档案|报告)|体重|我称?多少斤|体脂|身高|[三腰]围|BMI|多重)' +
  '(?![秤计]|的?(?:提醒|[周日]?报|目标|计划))'
const ABOUT_BODY = anyOf(BODY_DATA)
/** The consent is about the speaker's own data. */
const SOMEONE_ELSES = everyOf(`${WHOLE_NAME}的${BODY_DATA}|(?<=[我俺])${WHOLE_NAME}${BODY_DATA}`)

const OUTSIDERS = `(?:${SERVERS}|你们?|豆卷|岚禾|公司|后台|商家|店里|别的?人|外人|人家|任何人)`
const ONLINE = `(?:${SERVERS}|网[上络])`
const PARTICLES = '[了吧啊呀哦哈呗嘛啦哟]{0,3}$'
const SEND = `(?:${[
  `上[传云]|(?<!给我再?)提供(?:我的?)?(?:${BODY_DATA}|${PARTICLES})|外[传发泄]|泄[露漏]|说出去|透露|公开|[共分]享|授权|同步|联网|收集|收(?=我的?体)|采集|备份|拿(?:(?:我的?)?${BODY_DATA})?[走去]|(?:离开|出)(?:这台|我的?)?手机`,
  `[发传]送?(?:[给到](?!我)|[出上走]|${PARTICLES})|(?<!给我再?)[发传用](?:我的?)?${BODY_DATA}`,
  `(?:[发传]送?|[存放搁挂晒喂]|[往到进在])${ONLINE}|往${OUTSIDERS}${upTo(3)}[发传送交]|上网${PARTICLES}|给(?:你们?)?看|给出去`,
  `(?:告诉|给|[传放存]到)${OUTSIDERS}|让(?:(?:任何)?${OUTSIDERS}再?[知看收用拿记有存]|人(?:知道|看[见到])(?:我的?)?${BODY_DATA})|再看我的|往外[传发说讲漏送放给]|[存留放]在(?:你们|后台)|[跟和对](?!你)${OUTSIDERS}[说讲]`,
].join('|')})`
const SHARING = '(?:[共分]享|授权|同意|许可|上传|同步|权限|开关|发送|传输)'
/** 昨天关掉的体重共享 tells of a stop and wishes none. */
const STOP =
  '(?:撤[回销掉了]?|取消|退出|[终中]止|暂停|解除|收回|作废|不要了|[禁停]用|去掉|关(?:[掉闭了上]|一下)|停(?:[掉了]|一[停下])|注销)(?![回销掉]?的)'

/** These refuse in a question, too: 能别上传我的体重吗. */
const REFUSES = anyOf(
  `(?:别|甭|勿|不[要许准想愿再]|不让(?!我)|不同意|能不|可以不|拒绝|禁止|严禁|停止|没必要)${upTo(16)}${SEND}`,
  `${STOP}${upTo(12)}(?:${SHARING}|${SEND})|${SHARING}[^把${CLAUSE_MARKS}]{0,8}${STOP}`,
  `后悔(?!${upTo(3)}[没不])${upTo(6)}${SHARING}|(?:同意|授权|许可|允许)${upTo(12)}(?:不算|${STOP})|谁[也都](?:别|不[要许准能])${upTo(2)}[给告看说]`,
  `(?:(?:${SERVERS}|公司|后台)(?:别|不[要许准能])|你们[都也]?不[许准])${upTo(2)}[看知收用拿存留]|(?:别|不[要许准能])让?${OUTSIDERS}(?:[看存用知]|分析)`,
)
const KEEPS = anyOf(
  `(?:不(?!能?同步)|没有?(?:同意|允许|让))${upTo(16)}${SEND}`,
  `(?:[只就仅光都]${upTo(6)}[留放存在待呆记限]|留)${upTo(4)}(?:手机|本[地机])`,
  `[存放]在?(?:我?自己的?)?(?:手机|本[地机])[里上]?(?:就[行好]|吧)|(?:我|自己)+(?:留着|(?:知道|[看留])就[行好])`,
  `(?<!不[用必需要])保密|不(?:同意|想?给)${PARTICLES}|[只仅][有能给想]?(?:我|本[人机]|自己)+[能可]?(?:看|知道|见)`,
)
const ASKS = /[吗呢？?]|是不是/
/** 只留在手机里好吗 asks for it. */
const PLEASE = /(?:[好行成]|可以)(?:[吗么]|不[好行成])[？?]*$/
const WONDERS =
  /为什么|为啥|怎么[不没会又还只]|会(?:怎[么样]|.{0,3}什么)|是(?:哪[天次]|什么时候|几)|能恢复|需要什么|如果|要是|什么意思|[能可]以?(?:继续)?用[吗么]/
/** Asked of the text up to the refusal's first three characters: 我老婆不同意, 我姐把体重共享关了, 网上说别上传. */
const ANOTHER_REFUSES = anyOf(
  `[我俺]${WHOLE_NAME}[也都刚已经]{0,2}把(?!我)|${WHOLE_NAME}[也都]?不(?:同意|[愿想让].)$|(?:[听据]|网上都?)说.{3}$`,
)
/** 别忘了上传, 不要停止同步 and 不是不让你上传 refuse nothing. */
const REFUSES_A_REFUSAL =
  /(?:别|没有?(?:说过?|[让叫]你)?[要想]?|不[要用许能想])再?(?:忘了?|停[止掉]?|关[掉闭]?|取消|撤[销回掉]?)|不(?:反对|介意|怕|在[乎意])|(?:不是|没有?说过?|谁说)不[让要许]?/g
/** 能不能别上传 wishes it as 别上传 does; 要不要上传 wishes nothing. */
const YES_OR_NO = /^.*?([要能会可])不\1以?(?=.)/
/** These may open a clause that names nothing. */
const LEAD =
  '^(?:[我你请帮给都就也可那再全快它把]|一律|从?[今现]在?(?:往后|以后|后|起|开始)|以后|现在|马上|赶紧|千万|还是|麻烦|算了|最好|希望|豆卷){0,5}'
/** 不要传上去, 只留在手机就好: names nothing, and so is about what was said before. */
const NAMES_NOTHING = anyOf(
  `${LEAD}(?:(?:别(?!的)|[甭勿不没只就仅光留停取拒禁严]).*(?:${SEND}|手机|本[地机])|保密|不想?给)(?:${OUTSIDERS}|[里上去了就行好吧啊哦]){0,4}$`,
)
/** 之前同意过共享，现在不同意了; 身体数据共享，关掉 */
const TAKES_BACK = anyOf(
  `(?:不(?:再?同意|允许|愿意|答应|[给让])|反悔)(?:${OUTSIDERS}?看)?${PARTICLES}`,
  `${LEAD}(?:${STOP}(?:同意|授权)?|[关停]|不[想行]了)${PARTICLES}`,
)
/** 撤回授权, 把之前的同意取消了: there is no other consent that a text could mean. */
const WITHDRAWS = anyOf(
  `${LEAD}[想要]?(?:${STOP}|停止)(?:我|之前|刚才|上次|那个|[对给]?你们?|的){0,4}(?:同意|授权)${PARTICLES}`,
  `${LEAD}(?:(?:之前|刚才|上次|那个|的){1,3}同意|授权)[也都就]?${STOP}${PARTICLES}`,
)
const ONCE_AGREED = anyOf(`(?<!不)(?:${SHARING}|答应|允许|可以[传发看]|让你们?[传发看]|传上去)`)
/** Only this one sentence, or today's weight, is to be kept back. 今天太累了 says nothing of the kind. */
const ONE_SENTENCE = /这一?[句条次件段]|(?:今天|刚[才刚])(?:[称量测说发]?的|[那这])/

const bare = (clause: string): string => trimMarksEnd(clause, CLAUSE_MARKS)

function isRefusal(asked: string): boolean {
  const said = asked.replace(PLEASE, '').replace(REFUSES_A_REFUSAL, '')
  const clause = bare(said).replace(YES_OR_NO, '')
  const refusal = REFUSES.exec(clause) ?? (ASKS.test(said) ? null : KEEPS.exec(clause))
  return (
    refusal !== null &&
    !WONDERS.test(clause) &&
    !ANOTHER_REFUSES.test(clause.slice(0, refusal.index + 3)) &&
    !isReported(clause.slice(0, refusal.index))
  )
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
  const words = simplified(text.trim())
  if (bare(words) === KEEP_ON_PHONE) return false
  const note = plainNoteOf(words)
  if (note && note.text !== words) return null
  if (clausesWithMarks(words).some((clause) => !ASKS.test(clause) && WITHDRAWS.test(bare(clause)))) return false
  if (!ABOUT_BODY.test(words)) return null
  const clauses = clausesWithMarks(
    replaceQuoted(words, DOUBLE_QUOTES).replace(/[：:]/g, '，').replace(SOMEONE_ELSES, '…'),
  )
  const refusals = clauses.filter(isRefusal)
  if (refusals.some(speaksOfBodyData)) return false
  // The 别上传 of 我在减体重，只在手机记住，别上传 is about the note.
  if (note) return null
  const namesNothing = refusals.some((clause) => !ABOUT_BODY.test(clause) && NAMES_NOTHING.test(bare(clause)))
  const takesBack = ONCE_AGREED.test(words) && clauses.some((clause) => TAKES_BACK.test(bare(clause)))
  return (namesNothing || takesBack) && speaksOfBodyData(words) ? false : null
}

const ofConsent = (clause: string) =>
  isRefusal(clause) || [WITHDRAWS, TAKES_BACK, NAMES_NOTHING].some((words) => words.test(bare(clause)))

/** What else a text that refuses asks for, or tells of the user's weight: 别上传我的体重，我今天61公斤. */
export function besideRefusal(text: string): string {
  const others = clausesWithMarks(simplified(text.trim())).filter((clause) => !ofConsent(clause))
  const asked = askedIn(others.join(''))
  const weights = others.map(bare).filter((clause) => hasBodyNumbers(clause) && !asked.join().includes(clause))
  return [...weights, ...asked].join('，')
}
