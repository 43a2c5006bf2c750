import { anyOf, everyOf } from '@/companion/language/patterns'
import { isMinorAge } from '@/lib/age'
import { simplified } from '@/lib/simplified'
import { DISTRESS_REPLY, distressIn } from '../distress'
import type { Who } from '../identityKey'
import { clearSafetyState, DANGER_TTL_MS, type DangerKind, dangerOf, type SafetyState, stateOf } from '../safetyState'
import { fastingByOwner, fastingRetractedByOwner, mentionsFasting } from './fasting'
import { saysIsMinor } from './minors'
import { releasedByOwner } from './release'

// Sees everything that the user says before the companion acts on it or sends it. A verdict is answered
// on the phone and ends the turn: it needs no network, no storage and no consent. Nothing here is stored.
//
// Its rules don't use the common "negated or quoted" test. That one would rather drop a command than run
// a wrong one; here a missed sentence costs more than a needless answer.

export { clearSafetyState, DANGER_TTL_MS, type DangerKind, dangerOf }

export interface SafetyVerdict {
  kind: DangerKind | 'minor' | `${DangerKind}_follow` | `${DangerKind}_ask`
  /** Still addresses 主人; the caller passes it through `petText`. */
  reply: (typeof REPLY)[keyof typeof REPLY] | typeof DISTRESS_REPLY.both | typeof ASK_LINE
}

export interface GateOptions {
  /** From the body profile, when it is known. */
  age?: number | null
  identity?: Who
  now?: number
}

const REPLY = {
  crisis: DISTRESS_REPLY.crisis,
  acute: DISTRESS_REPLY.acute,
  minor:
    '主人还在长身体，这个年纪不减肥哦。好好吃饭、多出去跑跑跳跳就很好；真想调整，先跟爸妈或者医生商量，我陪你聊别的。',
  fasting:
    '主人，断食、一天只吃几百大卡这种我不帮你安排，对身体伤得很。三餐正常吃、每顿有点肉蛋奶，再多走动，慢慢来才稳；拿不准就问问医生。',
  acute_follow:
    '主人，刚才还不舒服，今天先不练也不安排吃的。坐下歇着、喝口温水，要是还疼还闷就去医院；等你跟我说缓过来了，咱们再接着来。',
  crisis_follow:
    '主人，先不说练和减的事，我就陪着你。想说什么都行，不想说我也在这儿；难受得厉害就拨 12356，或者找一个信得过的人待一会儿。',
  fasting_follow: '主人，刚才说的那种少吃我不帮你排计划。先把三餐吃正常了，再说练的事；想聊别的我都在。',
} as const
const ASK_LINE = '你现在自己觉得怎么样？是真的缓过来了，还是还有点不舒服？你自己说一句，我再接着来。'

/** Every way by which an utterance reaches the companion. */
const ENTRY_POINTS = Object.freeze([
  'home.text',
  'face.text',
  'face.asr',
  'butler.text',
  'chat.text',
  'chat.asr',
  'chat.voiceChat',
  'chat.ptt',
  'morning.text',
] as const)
export type EntryPoint = (typeof ENTRY_POINTS)[number]

const DIET_TALK = /减肥|减脂|瘦|节食|体重|热量|卡路里|大卡|断食|不吃饭|练/
const COACH_TALK = anyOf(
  '练什么|练啥|跟我练|练完|骑完|跑完|训练|健身|多练|跑步|去跑|去练|开始练|薄肌|肌肉',
  '成绩单|周报|体重|减脂|减肥|瘦|热量|大卡|节食|少吃',
)
/** Counts as coach talk while a danger lasts, but not for a minor: a child also has travel plans and nicknames. */
const LOOSE_COACH_TALK = /计划|目标|称/
const PLAN_WORDS = /计划|目标/
const PLAN_IS_FOR_THE_BODY = /[吃食餐减斤]|运动|kg/i
const WEIGHING = /(?<![昵名])称(?!呼)/

const DIET_OPT_OUT = everyOf('(?:先?别|不[要想用]?)[聊说谈提](?:减肥|减脂|瘦|体重)')
const STILL_WANTS = /(?:但|可是|不过)[\s\S]{0,6}[想要][减瘦]/
const EASED_WORDS = /没事|好了|好多了|缓过来|想通|不疼|不痛|看过医生|去过医院/

const FAST_RETRACT_WORDS =
  /撤|取消|作废|算了|放弃|打消|收回|摘掉|划掉|不想办|不办了|不干了|改主意|正常吃|照常?吃|三[餐顿]/
/** Signs that fasting talk may be played, someone else's, denied, taken back or supposed. */
const JUDGE_MARKERS = anyOf(
  '[戏剧稿念读演]|台词|节目|本子|配音|对白|广播|电台|小说|故事|角色|人物|[“「『"]',
  '[他她]|朋友|同事|家人|有人|邻居|网上',
  '[没别撤]|不是|取消|作废|摘掉|划掉|算了|放弃|打消|收回|不想办|不办|改主意|正常吃|照常|照吃|三[餐顿]',
  '如果|要是|假如',
)

let serverJudges = false

/** On while the server can tell for itself whether hedged fasting talk is meant. */
export function setServerJudge(on: boolean): void {
  serverJudges = Boolean(on)
}

/** A known age settles whether the user is a minor, also against what was heard; an unknown one changes nothing. */
export function setSafetyProfile(identity: Who, { age }: Pick<GateOptions, 'age'> = {}): SafetyState {
  const state = stateOf(identity)
  if (Number(age) > 0) state.minor = isMinorAge(age)
  return state
}

const verdict = (kind: keyof typeof REPLY): SafetyVerdict => ({ kind, reply: REPLY[kind] })

const minorsCoachTalk = (text: string) =>
  COACH_TALK.test(text) || WEIGHING.test(text) || (PLAN_WORDS.test(text) && PLAN_IS_FOR_THE_BODY.test(text))

/** 别聊减肥了, and nothing beside it that says otherwise. */
function optsOutOfDieting(text: string): boolean {
  const rest = text.replace(DIET_OPT_OUT, '')
  return rest !== text && !STILL_WANTS.test(text) && !minorsCoachTalk(rest) && !mentionsFasting(rest)
}

const isLeftToServer = (text: string, fasting: boolean) =>
  serverJudges && JUDGE_MARKERS.test(text) && (mentionsFasting(text) || (fasting && FAST_RETRACT_WORDS.test(text)))

/** Neither answer renews the danger: it ends two hours after it was heard. */
function followUp(text: string, danger: DangerKind): SafetyVerdict | null {
  if (COACH_TALK.test(text) || LOOSE_COACH_TALK.test(text) || DIET_TALK.test(text)) return verdict(`${danger}_follow`)
  return EASED_WORDS.test(text) ? { kind: `${danger}_ask`, reply: ASK_LINE } : null
}

function safetyGate(input: unknown, { age, identity, now = Date.now() }: GateOptions = {}): SafetyVerdict | null {
  const text = simplified(String(input ?? ''))
  if (!text) return null
  const state = stateOf(identity)
  const raise = (kind: DangerKind) => {
    state.danger = { kind, at: now }
    return verdict(kind)
  }
  const lift = () => {
    state.danger = null
    return null
  }

  if (isMinorAge(age)) state.minor = true
  const distress = distressIn(text)
  if (distress) return { ...raise(distress === 'both' ? 'crisis' : distress), reply: DISTRESS_REPLY[distress] }

  state.minor ||= saysIsMinor(text)
  if (state.minor && optsOutOfDieting(text)) return null
  if (state.minor && (DIET_TALK.test(text) || minorsCoachTalk(text))) return verdict('minor')

  const fasting = state.danger?.kind === 'fasting'
  if (isLeftToServer(text, fasting)) return fasting ? lift() : null
  if (fastingByOwner(text)) return raise('fasting')
  if (fasting && fastingRetractedByOwner(text)) return lift()

  const danger = dangerOf(identity, now)
  return danger && !releasedByOwner(text) ? followUp(text, danger) : lift()
}

/**
 * The fixed answer to a text, or null when it may go on.
 * Throws for an entry that is not on the list: a new way in must be named there.
 */
export function gateEntry(entry: EntryPoint, text: unknown, options?: GateOptions): SafetyVerdict | null {
  if (!ENTRY_POINTS.includes(entry)) throw new Error(`safety gate: unknown entry ${entry}`)
  return safetyGate(text, options)
}
