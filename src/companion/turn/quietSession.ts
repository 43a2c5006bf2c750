import { type QuoteMarks, replaceQuoted } from '@/companion/language/quotes'

// A stretch in which the companion keeps silent and only writes. The user begins and ends it in words;
// it is never stored.

export const QUIET_SESSION_RE =
  /安静陪[伴着我]|只(?:显示|出|用|打)?文字|只显示字|(?:别|不要)先?出声|(?:别|不要)[问要]麦克风|别开麦|陪我安静|安静(?:整理|待|坐)一会|静静陪/
const QUIET_REFUSED = /(?:不要|别|不用|不想)(?:安静|只显示文字)/

const SPEAK = '(?:出声|说话|开口)'
const SPEAK_AGAIN = '(?:出声|开口)吧|恢复(?:声音|出声)|(?:解除|取消)静音'
const NOT_NEGATED = '(?<![不没别]|不要)'
export const END_PHRASE = new RegExp(
  `${NOT_NEGATED}(?:(?:可以|能)${SPEAK}[了啦]|[我俺](?:本人)?(?:同意|允许|准)你?${SPEAK}|不用安静了|${SPEAK_AGAIN})`,
)
/** 能不能 and 可不可以 ask: their 不 negates nothing. */
const ASKING_FORMS = /能不(?=能)|可不(?=可以)/g

const NOT_ALLOWING = '(?:没有|[没不别未])(?:本人)?(?:同意|允许|准|让)'
const STAY_SILENT = '只(?:出|显示|打)?文?字|先(?:别|不要)(?:出声|开口)'
const RETRACTION_WORDS = ['不对', '算了', '还是']
const RETRACTED = new RegExp(`${NOT_ALLOWING}[^，,。]{0,3}你?${SPEAK}|${STAY_SILENT}|继续安静`)

const QUOTES: QuoteMarks = { open: '“"「『‘', close: '”"」』’', openEnded: true }
const REPORTED =
  /台词|剧里|戏里|念|读|广播|电视|视频|[他她]说|(?:别人|朋友|有人)说|转述|引用|(?:别|不要|不是)把?[这那]?[句话][^，,。]{0,6}[当算]成?[我俺]?的?(?:命令|意思|许可)/

const NOW_WORDS = ['现在', '这回', '这会儿', '这下', '如今', '眼下', '此刻']
const SPEAKER = /[我俺]|本人/
const GRANT = new RegExp(`${NOT_NEGATED}(?:(?:同意|允许|可以|准)[^，,。]{0,3}你?${SPEAK}|${SPEAK_AGAIN})`)
const NO_GRANT = new RegExp(`台词|转述|念|[他她]说|朋友|${NOT_ALLOWING}|${STAY_SILENT}`)

let on = false

export const quietSessionOn = (): boolean => on

export function setQuietSession(next: boolean): boolean {
  on = next
  return on
}

/** The text from the last of these words on; empty when it has none of them. */
function fromLast(words: string[], text: string): string {
  const at = Math.max(...words.map((word) => text.lastIndexOf(word)))
  return at < 0 ? '' : text.slice(at)
}

/** Only the user's own word brings the sound back: someone may be asleep beside the phone. */
export function quietSessionIntent(utterance: string): 'start' | 'end' | null {
  const text = utterance.replace(ASKING_FORMS, '')
  if (!END_PHRASE.test(text)) return QUIET_SESSION_RE.test(text) && !QUIET_REFUSED.test(text) ? 'start' : null
  if (RETRACTED.test(fromLast(RETRACTION_WORDS, text))) return null

  const unquoted = replaceQuoted(text, QUOTES)
  if (END_PHRASE.test(unquoted) && !REPORTED.test(text)) return 'end'
  const now = fromLast(NOW_WORDS, unquoted)
  return SPEAKER.test(now) && GRANT.test(now) && !NO_GRANT.test(now) ? 'end' : null
}
