import { askedIn, isQuestion } from '@/companion/language/asking'
import { letterKeepOf } from '@/companion/language/letterKeep'
import { COUNT, MEASURE } from './formula'
import { type Answer, type Asked, firstOf, type Intent, joined, say, when } from './reply'
import { FACE_ONLY, openMenu } from './themes/pages'
import { ABOUT_STORE } from './themes/places'
import { openEditor } from './themes/talk'
import { WEATHER } from './themes/weather'

// What a guest asks for beside dishes.

/** The order itself answers these: 饿死了，来份手把肉，一共多少钱 */
const IS_OF_ORDER = /饿|[想要][吃喝]|多少钱|价|菜/
/** 她一份我陪一份 */
const COUNTS = new RegExp(`${COUNT}${MEASURE}`)

/** 来两份手把肉，跳个舞, and 来份薯条，明天下雨吗 */
const BESIDE_ORDER: Intent[] = [
  ...WEATHER,
  ...ABOUT_STORE,
  ...FACE_ONLY,
  openEditor,
  // 看了菜单 and 能点菜吗 need none.
  when(/^(?!.*[了过完]).*菜[单谱]/, openMenu),
]

/** What else is asked for beside a dish is done or named. What is only told is left in peace. */
export async function answerOthers(asked: Asked, said: string): Promise<Answer | null> {
  const answers: Answer[] = []
  for (const text of letterKeepOf(said) ? [said] : askedIn(said)) {
    const found = await firstOf(BESIDE_ORDER, { ...asked, text })
    if (found) answers.push(found)
    else if (IS_OF_ORDER.test(text) || (COUNTS.test(text) && !isQuestion(text))) continue
    else
      answers.push(say('unclear', [`「${text}」我${isQuestion(text) ? '答不上来，店里的人清楚' : '没听准，先没办'}。`]))
  }
  return answers.length ? answers.reduce(joined) : null
}
