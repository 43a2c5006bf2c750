import { dayKey, HOUR_MS } from '@/companion/coach/rules/units'
import { isOrder } from '@/companion/language/asking'
import { besides } from '@/companion/language/besides'
import { clausesOf, withPausesMarked } from '@/companion/language/clauses'
import { anyOf } from '@/companion/language/patterns'
import { type QuoteMarks, replaceQuoted } from '@/companion/language/quotes'
import { fixedLine } from '@/lib/fixedLine'
import { type Fields, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
// Not from `alarmPlan/alarmPlan`, which needs the phone's notifications: these rules also run without a phone.
import { type AlarmPlan, fmt } from './alarmPlan/plan'
import type { WakeTone } from './wakeTone'

// What 豆卷 says in the morning, and what it makes of the answer. Callers store, speak and apply `petText`.

export type TonePref = { tone: 'gentle'; toneNote: string } | { tone: 'normal' }

type ChosenTone = Partial<WakeTone> | null
type WakeCall = Pick<AlarmPlan, 'wakeOn' | 'wakeId' | 'wakeHour' | 'wakeMinute'>

export const FIRST_MEET_LINE = '主人，我是豆卷，草原来的。手机里我先住下啦。你说，我听着。'

/** A night runs from noon to noon and carries the date of its evening. */
export const nightKey = (moment = Date.now()): string => dayKey(moment - 12 * HOUR_MS)

/** 5月3日; null for what is no time. */
export function localDay(ms = 0): string | null {
  const date = new Date(ms)
  return date.getTime() > 0 ? `${date.getMonth() + 1}月${date.getDate()}日` : null
}

export function morningHello(pref: ChosenTone, now = Date.now()): string {
  if (pref?.tone !== 'gentle') return fixedLine('主人早。我在这儿，慢慢醒。')
  const { at, toneNote } = pref
  return at && nightKey(at) === nightKey(now) && now - at < 20 * HOUR_MS
    ? `主人早。你昨晚说${toneNote?.trim() || '轻一点'}，我小声来啦。先睁一只眼就好。`
    : fixedLine('主人早。按你上次选的叫法，我小声来啦。先睁一只眼就好。')
}

export interface MorningOpening {
  hello: string
  status: 'normal' | 'unknown' | 'old' | 'not_set' | 'late'
}

interface Morning {
  pref?: ChosenTone
  now?: number
  /** null when the plan could not be loaded. */
  alarm: WakeCall | null
  notifId?: string
  fromNotif?: boolean
}

const HERE = fixedLine('主人早，我在。')

/** Too long after the call to wake anyone, and not yet afternoon. */
function isLate({ wakeOn, wakeHour, wakeMinute }: WakeCall, now: number): boolean {
  const sinceCall = now - new Date(now).setHours(wakeHour, wakeMinute, 0, 0)
  return wakeOn && sinceCall > 1.5 * HOUR_MS && new Date(now).getHours() < 14
}

export function morningOpening({ pref = null, now = Date.now(), alarm, notifId, fromNotif }: Morning): MorningOpening {
  if (fromNotif && notifId) {
    if (!alarm) return { hello: `${HERE}这条提醒的状态我还没核清。`, status: 'unknown' }
    if (alarm.wakeOn && alarm.wakeId && alarm.wakeId !== notifId) {
      const time = fmt(alarm.wakeHour, alarm.wakeMinute)
      return { hello: `${HERE}这是改时间前的提醒，我按现在这条${time}的约定接着。`, status: 'old' }
    }
  }
  if (!fromNotif && alarm && !alarm.wakeOn) return { hello: HERE, status: 'not_set' }
  if (alarm && isLate(alarm, now)) return { hello: HERE, status: 'late' }
  return { hello: morningHello(pref, now), status: 'normal' }
}

export interface MorningReply {
  kind: 'awake' | 'pref_date' | 'pref_not_event'
  line: string
  /** The user is up: the wake voice and its notifications are to stop. */
  stop: boolean
}

const QUOTES: QuoteMarks = { open: '“"「『‘', close: '”"」』’', openEnded: true }
const REPORTED =
  /(?:剧里|戏里|台词|电视|广播|视频|歌里|书里|(?:他|她|别人|朋友|有人)说)[^，,。]{0,4}[说讲念唱]?[^，,。]{0,2}〔引〕/
const AWAKE =
  /(?:起来|起床|醒)了|(?:已经|早就)(?:起来|起床|醒)(?!吗|没|了吗)|别再?催|不[用要]再?[叫喊催]|别再?[叫喊]了|[醒起]着呢/
const NOT_UP = /没有?(?:起来|起床|醒)|还在?(?:犯困|困|迷糊|睡)/
const KEEP_CALLING = /继续(?:这次)?(?:早安|叫|催)/
const OTHER_VOICE = /台词|剧里|戏里|转述|(?:他|她|朋友|别人)说|广播|电视/
const MYSELF_NOW = /(?:现在|这回|这会儿|这下)[俺我]/g
const STILL_OTHER_VOICE = /台词|转述|[他她]说|朋友/

const ASKS_WHEN =
  /(?:哪一?天|几号|(?:什么|啥)时候).{0,8}[选定说记设]|[选定说记设].{0,10}(?:哪一?天|几号|(?:什么|啥)时候)|查(?:得?到|得出).{0,6}(?:哪天|日子|日期)/
const TOLD_AS_LAST_NIGHT = /说成昨晚/
const NOT_AN_EVENT = /(?:不是|别当|别[写说]成).{0,14}(?:真的?叫醒|叫醒过|昨晚做过|做过什么)/

function saysAwake(text: string): boolean {
  const words = replaceQuoted(text, QUOTES)
  if (AWAKE.test(words) && ![REPORTED, NOT_UP, KEEP_CALLING].some((doubt) => doubt.test(words))) return true

  // After telling of someone else the user may still speak for themselves: 电视里他说“我醒了”，现在我本人起来了.
  const myself = [...words.matchAll(MYSELF_NOW)].at(-1)
  if (!myself || !OTHER_VOICE.test(words)) return false
  const own = words.slice(myself.index)
  return AWAKE.test(own) && !NOT_UP.test(own) && !STILL_OTHER_VOICE.test(own)
}

/** 你七点叫我挺准的 */
const TELLS_OF_CALL = /[叫喊]我(?:起床)?(?:[真很挺太刚正]|有点|.{0,3}(?:(?<!就)好|[准棒])的?$|.*了$)/

/** 明天才上班，九点再叫我 is for today. */
const WAKES = /(?<!再)[叫喊]醒?我(?:起[床来])?(?=，|$)/
const NAMES_DAY = /明[天早]|后天|(?:周|星期|礼拜)[一二三四五六日天末]/

/**
 * The order, or the errand that sets something, behind "I am up": 起床了，提醒我十点半开会. What stands before it, as in
 * 你六点半叫我我就起来了, is told.
 */
export function askedBehindAwake(text: string): string {
  const said = withPausesMarked(replaceQuoted(text, QUOTES))
  const at = said.search(AWAKE)
  const orders = (clause: string) => isOrder(clause) || clause.includes('老样子')
  const told = said.slice(at).replace(AWAKE, '$&，')
  const { asked = '' } = (at >= 0 && besides(told, AWAKE, orders)) || {}
  if (!asked || TELLS_OF_CALL.test(asked)) return ''
  // 明天赶飞机，五点叫我 rings tomorrow.
  const before = clausesOf(told.split(asked, 1)[0]!).at(-1) ?? ''
  return WAKES.test(asked) && !NAMES_DAY.test(asked) && NAMES_DAY.test(before) ? `${before}，${asked}` : asked
}

/** null when the text is neither "I am up" nor about the gentle call. */
export function morningReply(text: string, { pref = null }: { pref?: ChosenTone } = {}): MorningReply | null {
  const stop = saysAwake(text)
  const asksWhen = ASKS_WHEN.test(text) || TOLD_AS_LAST_NIGHT.test(text)
  const objects = NOT_AN_EVENT.test(text) || TOLD_AS_LAST_NIGHT.test(text)
  if (pref?.tone !== 'gentle' || !(asksWhen || objects)) {
    return stop ? { kind: 'awake', line: '好，那我不催了。', stop } : null
  }

  const day = localDay(pref.at)
  const line = [
    stop ? '好，我不催了。' : '好。',
    `轻声叫你这个习惯${day ? `是${day}那次选的` : '我只记得是上次选的，具体哪天查不到'}。`,
    objects ? '这是你选的叫法，不代表那天我真叫醒过你。' : '',
  ].join('')
  return { kind: asksWhen ? 'pref_date' : 'pref_not_event', line, stop }
}

const AGAINST_GENTLE =
  /(?:别|不要|不用|甭|没让你?)\s*(?:轻|小声|温柔|柔)|按(?:平常|平时|往常|老样子)|照(?:平?常|旧)叫|(?:正常|普通)[地的]?[叫喊来]/
/** 别太大声 asks for the opposite. */
const LOUD = /(?<!(?:别|不要|不用|甭)(?:太|[那这]么)?)大声/
const GENTLE = /轻|小声|温柔|柔和|慢慢|慢一?点|别(?:[凶吼吵嚷]|大声)|不要[凶吼]|悄悄/

/** These speak of the call by themselves. The 轻 of 轻食店 doesn't, nor the 慢点 of 慢点吃早饭. */
const GENTLY = anyOf(
  '轻轻|悄悄|(?:小|轻|柔)声(?:一?点)?|小点儿?声|声音[轻小柔]一?点?|(?:温柔|柔和)(?:一?点)?',
  '[轻慢](?:一?点|些)儿?(?!.{0,3}[吃走来去开])',
  '(?:别|不要|不用)(?:[叫喊]得?)?(?:太|[那这]么)?(?:大声|[吵急凶吼吓])',
)

/** How the user wants to be called, in their own words; null when they don't say. */
export function toneIn(text: string): TonePref | null {
  if (AGAINST_GENTLE.test(text) || LOUD.test(text)) return { tone: 'normal' }
  const [toneNote] = GENTLY.exec(text) ?? []
  return toneNote ? { tone: 'gentle', toneNote: cutText(toneNote, 12) } : null
}

/** The tone of a set-alarm action. The model's "gentle" counts only when the user's own words back it. */
export function toneFromArgs({ tone, toneNote }: Fields, text = ''): TonePref | null {
  if (tone === 'normal') return { tone }
  const said = toneIn(text)
  if (tone !== 'gentle' || said?.tone === 'normal') return said
  if (text.trim() && !GENTLE.test(text)) return null
  const note = textOf(toneNote).replace(/[\r\n]/g, '')
  return { tone, toneNote: cutText(note.trim(), 12) }
}

/** For a tone that could not be stored. */
export const toneLoss = (tone: TonePref): string =>
  tone.tone === 'gentle'
    ? `「${tone.toneNote || '轻一点'}」这个叫法手机没存上，明早可能还是平常的叫法`
    : '旧的小声叫法没清掉，明早可能还是小声'
