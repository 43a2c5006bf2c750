import { askedIn, isQuestion } from '@/companion/language/asking'
import { letterKeepOf } from '@/companion/language/letterKeep'
import { COUNT, MEASURE } from './formula'
import { type Answer, type Asked, firstOf, type Intent, joined, say, when } from './reply'
import { askPrices } from './themes/basket'
import { react } from './themes/habits'
import { offerKind, offerOthers } from './themes/kinds'
import { recommend } from './themes/menu'
import { FACE_ONLY, openMenu, PAGES } from './themes/pages'
import { ABOUT_STORE, PLACES } from './themes/places'
import { isSmallTalk } from './themes/smallTalk'
import { openEditor, smallTalk, TALK } from './themes/talk'
import { WEATHER } from './themes/weather'

// One word is enough for these answers: 关门 for the opening hours, 睡不着 for a story. So each thing that is asked for is
// answered by itself, and what is only told beside it decides nothing: 吵得睡不着，给我写两句客气话.

const BY_WORDS: Intent[] = [
  ...WEATHER,
  ...PLACES,
  ...PAGES,
  react,
  ...FACE_ONLY,
  ...TALK,
  offerKind,
  askPrices,
  recommend,
  offerOthers,
  ...ABOUT_STORE,
  openMenu,
]

/** 来两份手把肉，跳个舞, and 来份薯条，明天下雨吗 */
const BESIDE_ORDER: Intent[] = [
  ...WEATHER,
  ...ABOUT_STORE,
  ...FACE_ONLY,
  openEditor,
  // 看了菜单 and 能点菜吗 need none.
  when(/^(?!.*[了过完]).*菜[单谱]/, openMenu),
]

/** 我想投诉，找谁 and 我对鸡蛋过敏，帮我记住 are one wish. */
const NEEDS_REST = /^(?:找谁|怎么办|(?:[帮给]我)?记(?:一?下|[住着上])?)\P{L}*$/u

/** What a text asks for, clause by clause. */
export const wantedIn = (text: string): string[] =>
  letterKeepOf(text) ? [text] : askedIn(text).map((wish) => (NEEDS_REST.test(wish) ? text : wish))

/** Each of the intents answers once: 今天冷不冷，要穿棉袄吗. `open` is what none of them hears. */
async function answerEach(intents: Intent[], asked: Asked) {
  const answers = new Map<Intent, Answer>()
  const open: string[] = []
  for (const text of wantedIn(asked.text)) {
    let found: Answer | null = null
    for (const intent of intents) {
      found = await firstOf([intent], { ...asked, text })
      if (found && !answers.has(intent)) answers.set(intent, found)
      if (found) break
    }
    if (!found) open.push(text)
  }
  return { answers: [...answers.values()], open }
}

const notDone = (text: string) =>
  say('unclear', [`「${text}」我${isQuestion(text) ? '答不上来，店里的人清楚' : '没听准，先没办'}。`])

/** 你几岁，帮我订张票: what isn't answered is named. */
const answerOpen = (asked: Asked, open: string[]): Answer[] => {
  const answers = open.map((text) => (isSmallTalk(text) ? smallTalk({ ...asked, text }) : notDone(text)))
  return [...new Map(answers.map((answer) => [answer.lines[0]?.text, answer])).values()]
}

/** Of what is only told, this answer needs the details: 我吃素，有什么能吃的. */
const needsDetails = ({ path }: Answer) => path === 'recommend'

export const answerByWords: Intent = async (asked) => {
  const { answers, open } = await answerEach(BY_WORDS, asked)
  if (!answers.length && open.length) {
    const isAnswered = open.some(isSmallTalk)
    if (!isAnswered && !isSmallTalk(asked.text)) return smallTalk({ ...asked, text: open.join('，') })
    // 烦死了，推荐部电影: some comfort is no film.
    return [...(isAnswered ? [] : [smallTalk(asked)]), ...answerOpen(asked, open)].reduce(joined)
  }
  const whole = !answers.length || answers.some(needsDetails) ? await firstOf(BY_WORDS, asked) : null
  if (!answers.length) return whole
  const known = answers.map((alone) => (needsDetails(alone) && whole?.path === alone.path ? whole : alone))
  return [...known, ...answerOpen(asked, open)].reduce(joined)
}

/** The order itself answers these: 饿死了，来份手把肉，一共多少钱 */
const IS_OF_ORDER = /饿|[想要][吃喝]|多少钱|价|菜|打包|(?:[来点要上]|号桌)$/
/** 她一份我陪一份 */
const COUNTS = new RegExp(`${COUNT}${MEASURE}`)

/** What else is asked for beside a dish is done or named. What is only told is left in peace. */
export async function answerOthers(asked: Asked): Promise<Answer | null> {
  const { answers, open } = await answerEach(BESIDE_ORDER, asked)
  const isOfOrder = (text: string) => IS_OF_ORDER.test(text) || (COUNTS.test(text) && !isQuestion(text))
  const others = open.filter((text) => !isOfOrder(text))
  const all = [...answers, ...answerOpen(asked, others)]
  return all.length ? all.reduce(joined) : null
}
