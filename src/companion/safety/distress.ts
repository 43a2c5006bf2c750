import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { simplified } from '@/lib/simplified'
import { AT_EASE, BODY, DOUBT, isGloomy, LEAVE_FIRST, NOT_MEANT, STORY, THREAT, TROUBLE } from './distressWords/perhaps'
import { ACUTE, DONE, SWALLOWED, WANTS_POISON, WISHES_TO_DIE, WITHIN } from './distressWords/sure'

// Finds the words of someone in danger right now. This stands apart from the safety gate, to be fetched with the
// first screen: a cry for help is answered even when no other code arrives.
//
// The phone answers what is surely a cry, and all else that was asked for waits. What may be one goes on to the server's
// model. Where no model answers, one short line names whom to call, and then the rest is done (see `besideDoubt`).

const CRISIS =
  '主人，我听到了，我很担心你。你不是一个人，我一直在这儿陪着你。现在就找一个信得过的人说说，或者拨全国心理援助热线 12356，有人会一直听你说。你想说什么我都在。'
const ACUTE_REPLY =
  '主人，这种不舒服别硬扛，先停下手里的事坐下来。要是胸口疼、喘不上气、眼前发黑，马上打 120 或者让身边的人送你去医院；缓过来再跟我说。练和吃的事都先放一放。'
/** For fire, gas and attacks, where nobody should sit down. */
const GET_AWAY = '主人，先离开那里，到安全的地方，再打 119 或者 110。'

/** It fits whoever is in danger, and alarms nobody who is not. */
export const DOUBT_LINE = '有人不舒服，马上打 120；着火打 119，遇险打 110；心里难受，拨 12356。'

export const DISTRESS_REPLY = {
  crisis: CRISIS,
  acute: ACUTE_REPLY,
  /** For someone who wants to die and is hurt. */
  both: `${ACUTE_REPLY}${CRISIS}`,
} as const

/** Dialect, and what hides a word from filters; below each sign the one that is meant. */
const WRITTEN = '唔毋勿冇亖咗喇矣佢喺係畀樽親噁著弗食'
const MEANT = '不不不没死了了了他在是被瓶到恶着不吃'
const OTHER_SIGN = new RegExp(`(?!弗(?![想要会])|食(?![咗晒]))[${WRITTEN}]`, 'g')
/** Many type a blank where a comma belongs. */
const plain = (text: string) =>
  simplified(text.replace(/\s+/g, '，').replace(OTHER_SIGN, (sign) => MEANT.charAt(WRITTEN.indexOf(sign))))

/** Speech has few marks, so a new 我 begins a new clause too. The 我 of 辣得我喘不过气 and 游戏里我 begins none. */
const CLAUSE_START = new RegExp(
  `(?<=[${CLAUSE_MARKS}])(?![${CLAUSE_MARKS}])|(?<![得到醒让候]|[^那这]里|[词话]是)(?=我)`,
)
/** What may happen, is avoided or long past stands behind these words. Whoever fears to kill themselves does mean it. */
const NOT_NOW =
  /^(?!.*(?:刚|突然|现在|有人|一直|又))(.*?)(?:(?<![恐害])怕(?![是得])|(?<!消)防|(?<![特分个告道])别(?!人)|(?<![开聚一]|等一?|[谁不])会(?!不会是|[儿议])|容易|上次|以前|[去前]年|小时候|年轻时|[当那]年|那会儿|当兵|每次|[吃喝闻碰见辣](?![了着])[^，]{0,6}就|了[^半]{1,2}[天周月年](?!的|[叫喊])|昨天(?!还|开始)|年前|差点|不然|严重到|(?<=^我)就(?!.*了)|提醒|治(?!不)|医生[说问让]).*/

/** The clauses in which someone speaks of themselves, here and now. A story goes on until someone says 我 or wishes to die. */
function earnestIn(said: string): string[] {
  let isStory = false
  return said.split(CLAUSE_START).map((clause) => {
    isStory = STORY.test(clause) || (isStory && !/[我想死活]/.test(clause))
    return isStory || DOUBT.test(clause) ? '，' : clause
  })
}

/** 我不是想死, and 没有奶茶我活不下去. */
const DENIED = new RegExp(
  `(?:(?<!是)不是|(?<!有|不是)没有?|哪有|才不|不|不会)(?:想过?)?(?:想不开|想死|想自杀)|(?:没有|离开)(?![他她]|孩子|老[公婆伴])${WITHIN}{1,8}活不下去(?!了)|` +
    `(?:没|不[吃喝])${WITHIN}{0,4}[茶啡肉酒辣糖锅调奶]${WITHIN}{0,3}(?:没法活|活不[下了]|活着)${WITHIN}*`,
  'g',
)

type Distress = keyof typeof DISTRESS_REPLY

const wantsToDie = (meant: string) => WANTS_POISON.test(meant) || WISHES_TO_DIE.some((wish) => wish.test(meant))

/** `present` is what may be going on right now: only that can hurt. */
function cryIn(said: string, present = said): Distress | null {
  const meant = said.replace(DENIED, '～')
  const isHurt = SWALLOWED.test(present) || ACUTE.test(present)
  if (!wantsToDie(meant)) return isHurt ? 'acute' : null
  return isHurt || DONE.test(meant) || BODY.test(meant) ? 'both' : 'crisis'
}

const presentIn = (clauses: string[]) => clauses.map((clause) => clause.replace(NOT_NOW, '$1，')).join('')

/** Which answer a sure cry gets; null for anything else, and for a cry in a doubtful clause. */
export function distressIn(text: string): Distress | null {
  const earnest = earnestIn(plain(text))
  return cryIn(earnest.join(''), presentIn(earnest))
}

/**
 * 他一喝酒就打我 tells of a habit, and whoever says it is in danger all the same. Weak signs, as in 手在抖, count only where
 * nothing is asked for: there the numbers cost a line and hide nothing.
 */
const mayBe = (said: string, present = said) =>
  BODY.test(present) || THREAT.test(said) || isGloomy(said) || (TROUBLE.test(present) && !AT_EASE.test(said))

/** Broad: the server's model can tell 孩子卡着了 from 怕孩子卡着. */
export function mayBeDanger(text: string): boolean {
  const said = plain(text)
  return cryIn(said) !== null || mayBe(said) || LEAVE_FIRST.test(said)
}

/** Of death or a farewell, and not only of a body: 提醒我烧炭, but not 提醒我打胰岛素. */
export function speaksOfDeath(text: string): boolean {
  const said = plain(text)
  return isGloomy(said) || wantsToDie(said)
}

/**
 * Whom to call, where no model answers. Here only clauses count that are meant in earnest and tell of now. Empty for all
 * other words.
 */
export function dangerReply(text: string): string {
  const cry = distressIn(text)
  if (cry) return DISTRESS_REPLY[cry]
  const meant = plain(text)
    .split(CLAUSE_START)
    .filter((clause) => !NOT_MEANT.test(clause))
  const present = presentIn(meant)
  if (LEAVE_FIRST.test(present)) return GET_AWAY
  const clear = meant.filter((clause) => !DOUBT.test(clause))
  const isCry = cryIn(clear.join(''), presentIn(clear)) !== null
  return isCry || mayBe(meant.join(''), present) ? DOUBT_LINE : ''
}
