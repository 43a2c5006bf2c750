import { type Besides, besidesWish } from './besides'
import { CLAUSE_MARKS } from './clauses'
import { withoutPunctuation } from './orderTalk'
import { anyOf, upTo } from './patterns'
import { type QuoteMarks, replaceQuoted } from './quotes'
import { beforeWriting, writeIntentOf } from './writeIntent'

// How loud 豆卷 is to be: the plain words that wish for quiet, or for its end. All others are for the server.

// ---- In so many words

const QUIET_ONLY = /^(?:别烦我|别吵|安静点?|闭嘴吧|让我静静|别说话了)[。！!~～]?$/
const STOP_ONLY = /^(?:停下?|别说了|闭嘴|够了别说了|好了好了)[。！!~～]?$/

/** Whether the whole text asks for quiet, or only cuts 豆卷 short. null: nothing was said. */
export function heardRoute(text: string): 'quiet' | 'stop' | 'face' | null {
  const said = text.trim()
  if (!said) return null
  if (QUIET_ONLY.test(said)) return 'quiet'
  return STOP_ONLY.test(said) ? 'stop' : 'face'
}

// ---- Quiet for a day

const START = `(?<=^|[${CLAUSE_MARKS}\\s])`
const END = `(?=$|[${CLAUSE_MARKS}\\s])`
const BAN = '(?:别|不要|甭)'
/** 别烦我妈 is for others, and so are 让孩子安静点 and 我跟老张说你闭嘴吧. */
const ME = '我(?![妈爸们家哥姐弟妹老的])'
const OF_OTHERS = `(?:(?:[让叫劝](?![我了])|(?<![我你都])说(?![话了]))${upTo(4)}|[让劝]我)`

const QUIET = new RegExp(
  `(?<!${OF_OTHERS})(?:${[
    `${BAN}[再来]?(?:烦|吵[醒到]?|打扰)(?:了|${ME})|别吵(?![架闹他她它])`,
    // 安静点的包间 asks for a room.
    '安静(?:一?[点下会]|会儿|些)(?!儿?的)',
    `闭嘴|别出声|别理我|少说(?:两句|点)|${BAN}[说讲]话(?!了?[吧不那这太得])|别[说讲]了${END}`,
    '请安静|让我(?:静静|安静)|我想(?:一个人)?静静',
    `(?:^|你|豆卷)(?:[太好]吵|话[太真好]多)|(?:${START}|你|豆卷)(?:安静(?![的地得死不极]|[^，]{0,4}[吗么])|嘘(?!寒))`,
  ].join('|')})`,
)

/** Alone, or nearly so: in a longer text it may only be told of. */
export function isQuietRequest(text: string): boolean {
  const said = text.replace(/[\s，。！？!?,.~～]/g, '')
  return said.length <= 24 && QUIET.test(said)
}

// ---- Left alone until the user is back

const AWAY = anyOf(
  `(?:最近|这几天|这段时间)${BAN}来?(?:找|联系|叫|烦|打扰)${ME}(?!起)`,
  `${BAN}来?(?:找|联系)${ME}`,
  '让我一个人[待呆静]|等我准备好|我想一个人[待呆]',
)
export const isDndRequest = (text: string): boolean => AWAY.test(text.trim())

/** Also behind a name or a greeting. 回来了吗 asks. */
const BACK = new RegExp(
  `(?:^回来了|(?<=${START}|豆卷|[嗨嘿好早])我回来[了啦])(?!.{0,2}[吗没么])|^(?:我准备好了|可以来?找我了|我好了|我没事了可以聊)`,
)
export const isResumeRequest = (text: string): boolean => BACK.test(text.trim())

// ---- Only in writing, until the user lets it speak

export const QUIET_SESSION_RE = anyOf(
  '安静陪[伴着我]|只(?:显示|出|用|打)?文字|只显示字|(?:别|不要)先?[出发]声|(?:别|不要)[问要]麦克风|别开麦|陪我安静|安静(?:整理|待|坐)一会|静静陪',
  `(?<!${OF_OTHERS})(?:${START}(?:请?静音(?![了的])|把声音关)|(?<!(?:[叫喊]我|闹钟).{0,12})(?:小点儿?声|小声点|声音小点))|(?<!怎么)关[闭掉]声音`,
)
const QUIET_REFUSED = /(?:不要|别|不用|不想)(?:安静|只显示文字)/

const SPEAK = '(?:出声|说话|开口)'
const SPEAK_AGAIN = '(?:出声|开口)吧|恢复(?:声音|出声)'
/** 能不能 and 可不可以 ask. */
const ALLOWED = '(?<!(?<![能可])不|[没别]|不要)'
const SESSION_END = new RegExp(
  `${ALLOWED}(?:(?:可以|能)${SPEAK}了|[我俺](?:本人)?(?:同意|允许|准)你?${SPEAK}|不用安静了|${SPEAK_AGAIN})`,
)
const GRANT = new RegExp(`${ALLOWED}(?:(?:同意|允许|可以|准)[^，,。]{0,3}${SPEAK}|${SPEAK_AGAIN})`)
const REFUSED = new RegExp(
  `(?:没有|[没不别未])(?:本人)?(?:同意|允许|准|让)[^，,。]{0,4}${SPEAK}|只(?:出|显示|打)?文?字|先(?:别|不要)(?:出声|开口)|继续安静`,
)

const QUOTES: QuoteMarks = { open: '“"「『‘', close: '”"」』’', openEnded: true }
const REPORTED =
  /台词|剧里|戏里|念|读|广播|电视|视频|[他她]说|(?:别人|朋友|有人)说|转述|引用|(?:别|不要|不是)把?[这那]?[句话][^，,。]{0,6}[当算]成?[我俺]?的?(?:命令|意思|许可)/

/** What is said behind the last of these words; empty without them. */
const behindLast = (words: RegExp, text: string) => text.split(words).slice(1).at(-1) ?? ''

/** Only the user's own word brings the sound back: someone may be asleep beside the phone. */
export function quietSessionIntent(text: string): 'start' | 'end' | null {
  if (!SESSION_END.test(text)) return QUIET_SESSION_RE.test(text) && !QUIET_REFUSED.test(text) ? 'start' : null
  if (REFUSED.test(behindLast(/不对|算了|还是/, text))) return null
  const unquoted = replaceQuoted(text, QUOTES)
  if (SESSION_END.test(unquoted) && !REPORTED.test(text)) return 'end'
  // 刚才是台词，现在我同意你出声
  const now = behindLast(/现在|这回|这会儿|这下|如今|眼下|此刻/, unquoted)
  return /[我俺]|本人/.test(now) && GRANT.test(now) && !REFUSED.test(now) && !REPORTED.test(now) ? 'end' : null
}

// ---- Any of them

export type QuietWish =
  /** Only writing, in this talk. */
  | 'silent'
  /** Quiet for a day. */
  | 'quiet'
  /** Left alone until the user is back. */
  | 'away'
  | 'back'
  | 'aloud'

const LIVELY =
  /(?:多|可以)[跟和陪]我(?:说说?话|聊)|多说[点些话]|(?:活泼|热闹)[点些](?!的)|别那么安静|别安静了|(?:取消|解除)免打扰/
const SOUND_ON = /(?:取消|解除)静音|打开声音|声音打开|(?:^|[，,\s])说话吧/
const ALL = anyOf(...[SESSION_END, SOUND_ON, LIVELY, QUIET_SESSION_RE, AWAY, BACK, QUIET].map(({ source }) => source))
const OF_MORNING = new RegExp(`(?:明[天早]|早上|周末)${upTo(2)}(?:${ALL.source})`)

function wishIn(text: string): QuietWish | null {
  const session = quietSessionIntent(text)
  if (session) return session === 'start' ? 'silent' : 'aloud'
  if (LIVELY.test(text) || SOUND_ON.test(text)) return 'aloud'
  if (isDndRequest(text)) return 'away'
  if (isResumeRequest(text)) return 'back'
  // Beside a request it may stand in a longer text.
  return QUIET.test(text) || isQuietRequest(text) ? 'quiet' : null
}

export interface WishAndMore extends Besides {
  wish: QuietWish
  /** 明早别吵我: whoever relies on the wake call must hear that it stays. */
  isOfMorning: boolean
  /** 可以出声了: whoever wants to be left alone still does. 取消免打扰 ends that, too. */
  isOfSound: boolean
}

/** null: no such wish, or none that is sure. */
export function quietWishIn(told: string): WishAndMore | null {
  // 帮我写篇日记，今天孩子让我闭嘴: what is to be written wishes for no quiet.
  const wish = wishIn(replaceQuoted(writeIntentOf(told) ? beforeWriting(told) : told, QUOTES))
  if (!wish) return null
  // Speech may pause inside the words: 让我 安静
  const beside = besidesWish(ALL.test(told) ? told : withoutPunctuation(told), ALL)
  const endsAll = LIVELY.test(told) || told.includes('不用安静了') || isResumeRequest(told)
  return beside && { wish, isOfMorning: OF_MORNING.test(told), isOfSound: wish === 'aloud' && !endsAll, ...beside }
}
