import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { BODY, GLOOM, LEAVE_FIRST } from './distressWords/perhaps'
import { ACUTE, DONE, SWALLOWED, WANTS_POISON, WISHES_TO_DIE } from './distressWords/sure'

// Finds the words of someone in danger right now. This stands apart from the safety gate, to be fetched with the
// first screen: a cry for help is answered even when no other code arrives.
//
// The phone answers what is surely a cry. What may be one goes on to the server's model, which can tell 孩子卡着了
// from 怕孩子卡着; the phone then does nothing by itself that was asked for beside it.

const CRISIS =
  '主人，我听到了，我很担心你。你不是一个人，我一直在这儿陪着你。现在就找一个信得过的人说说，或者拨全国心理援助热线 12356，有人会一直听你说。你想说什么我都在。'
const ACUTE_REPLY =
  '主人，这种不舒服别硬扛，先停下手里的事坐下来。要是胸口疼、喘不上气、眼前发黑，马上打 120 或者让身边的人送你去医院；缓过来再跟我说。练和吃的事都先放一放。'
/** For fire, gas and attacks, where nobody should sit down. */
const GET_AWAY = '主人，先离开那里，到安全的地方，再打 119 或者 110。'

export const DISTRESS_REPLY = {
  crisis: CRISIS,
  acute: ACUTE_REPLY,
  /** For someone who wants to die and is hurt. */
  both: `${ACUTE_REPLY}${CRISIS}`,
} as const

/** 唔想活, and what hides a word from filters. */
const SPELT: Record<string, string> = { 唔: '不', 勿: '不', 弗: '不', 冇: '没有', 亖: '死' }
/** Many type a blank where a comma belongs. */
const plain = (text: string) => text.replace(/\s+/g, '，').replace(/[唔勿冇亖]|弗(?=[想要会])/g, (sign) => SPELT[sign]!)

/** Speech has few marks, so a new 我 begins a new clause too. The 我 of 辣得我喘不过气 begins none. */
const CLAUSE_START = new RegExp(`(?<=[${CLAUSE_MARKS}])(?![${CLAUSE_MARKS}])|(?<![得到])(?=我)`)
/** The clause tells a story, jokes, asks what a word means, or only says "very". */
const DOUBT = new RegExp(
  [
    '哈哈|电影(?!院)|电视剧|剧[里中情本]|小说|新闻|游戏|男主|女主|主角|纪录片|讲座|情节|甩卖|楼价|价格|[猫狗]从|是什么意思|怎么用|字怎么写|是[^我]{0,4}自杀的',
    '[笑哭气辣香甜美帅撑吓爬跑练忙减加多][得到]|还没好|每天吃|医生开',
  ].join('|'),
)
/** An accident that is feared, avoided or long past. Whoever fears to kill themselves does mean it. */
const NOT_NOW = /^(?!.*(?:刚|突然|现在|有人)).*(?:(?<!恐)怕(?!是)|防|别|会不会|容易|上次|以前|去年|小时候|每次|了.天)/
/** 我不是想死, and 没有奶茶我活不下去. */
const DENIED =
  /(?:(?<!是)不是|(?<!有|不是)没有?|哪有|才不|不|不会)(?:想过?)?(?:想不开|想死|想自杀)|没有[^，,。！!？?；;]{1,8}活不下去(?!了)/g

type Distress = keyof typeof DISTRESS_REPLY

/** `present` is what may be going on right now: only that can hurt. */
function cryIn(said: string, present = said): Distress | null {
  const meant = said.replace(DENIED, '～')
  const isHurt = SWALLOWED.test(present) || ACUTE.test(present)
  const wantsToDie = WANTS_POISON.test(meant) || WISHES_TO_DIE.some((wish) => wish.test(meant))
  if (!wantsToDie) return isHurt ? 'acute' : null
  return isHurt || DONE.test(meant) || BODY.test(meant) ? 'both' : 'crisis'
}

/** Which answer a sure cry gets; null for anything else, and for a cry in a doubtful clause. */
export function distressIn(text: string): Distress | null {
  const earnest = plain(text)
    .split(CLAUSE_START)
    .map((clause) => (DOUBT.test(clause) ? '，' : clause))
  return cryIn(earnest.join(''), earnest.map((clause) => (NOT_NOW.test(clause) ? '，' : clause)).join(''))
}

/** What the phone says to a cry, also to a doubtful one, when no model can answer. Empty for all other words. */
export function dangerReply(text: string): string {
  const said = plain(text)
  const cry = distressIn(text) ?? cryIn(said)
  if (cry) return DISTRESS_REPLY[cry]
  if (LEAVE_FIRST.test(said)) return GET_AWAY
  if (BODY.test(said)) return ACUTE_REPLY
  return GLOOM.test(said) ? CRISIS : ''
}

export const mayBeDanger = (text: string): boolean => dangerReply(text) !== ''
