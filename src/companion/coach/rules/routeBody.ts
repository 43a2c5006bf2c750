import { clausesWithMarks, withPausesMarked } from '@/companion/language/clauses'
import { cnAge } from '@/companion/language/numerals'
import { ownerAgeFromText } from '@/companion/language/ownerAge/ownerAge'
import { type SpokenWeight, spokenWeight, withPoint } from '@/companion/language/spokenWeight/spokenWeight'
import { personIn, SOMEONE_ELSE, withoutBystanders } from '@/companion/language/whose'
import { cutText } from '@/lib/text'
import { mealOf } from './edits'
import { namesFood, parseMealText } from './foods'
import type { Goal, MealEstimate, Sex } from './record'
import { asksToResume, isCredibleAge, RESUME_COMMAND } from './refusal'
import { type SpokenMeal, spokenMeal } from './spokenMeal'

export type BodyRoute =
  | { kind: 'opt_out' }
  | { kind: 'weight'; kg: number; fix: boolean }
  | { kind: 'resume' }
  | { kind: 'goal_status' }
  | { kind: 'set_sex'; sex: Sex }
  /** null: the user would rather not say. */
  | { kind: 'set_height'; cm: number | null }
  | { kind: 'set_age'; age: number | null }
  /** The answer to the age question tells no age of the user's own. Not for the coach. */
  | { kind: 'chat' }
  | { kind: 'set_goal'; goal: Goal }
  | { kind: 'weigh' }
  | { kind: 'lighter'; pain: boolean }
  | { kind: 'undo_workout' }
  | { kind: 'done'; cardio: boolean }
  | { kind: 'plan' }
  | { kind: 'week' }
  | { kind: 'intake' }
  /** The food is to be bought; it was not eaten. */
  | { kind: 'clarify_buy'; item: string }
  /** Without a meal, the last one is deleted. */
  | { kind: 'meal_fix'; meal: MealEstimate | null }
  /** `rest`: what was ordered in the same breath. */
  | { kind: 'meal'; meal: MealEstimate; rest?: string }
  | { kind: 'meal_unknown' }

/** What the coach asked last. */
export type BodyPending = 'goal' | 'sex' | 'height' | 'age' | 'weight' | 'order_offer'

interface Heard {
  text: string
  /** The text without the clauses that only wonder: 要不要减肥 neither refuses the coach nor sets a goal. */
  meant: string
  weight: SpokenWeight | null
  eaten: SpokenMeal | null
  pending: BodyPending | null
}

/** A route, or "not ours" to stop looking. Anything false leaves it to the next rule. */
type Rule = (heard: Heard) => BodyRoute | 'not ours' | false | null | undefined

/** The first hit wins. */
const RULES: Rule[] = [
  ({ meant }) => OPTS_OUT.test(meant) && { kind: 'opt_out' },
  ({ weight }) => weight?.is === 'told' && weighIn(weight),
  ({ text, eaten }) => BUTLER_OR_ORDER.test(text) && !eaten && 'not ours',
  ({ text }) => RESUME_COMMAND.test(text) && (resumedByOwnerLocal(text) ? { kind: 'resume' } : 'not ours'),
  ({ text }) => ASKS_GOAL_STATUS.test(text) && { kind: 'goal_status' },
  ({ text, pending }) => pending === 'sex' && sexAnswer(text),
  ({ text, pending }) => pending === 'height' && heightAnswer(text),
  ({ text, pending }) => pending === 'age' && ageAnswer(text),
  ({ meant }) => WANTS_LEAN.test(meant) && { kind: 'set_goal', goal: 'lean' },
  ({ meant }) => KEEPS.test(meant) && WHAT_IS_KEPT.test(meant) && { kind: 'set_goal', goal: 'keep' },
  ({ meant }) => WANTS_CUT.test(meant) && { kind: 'set_goal', goal: 'cut' },
  ({ text, weight, pending }) =>
    pending === 'weight' ? (weighIn(weight) ?? weigh(text)) : WEIGHT_TALK.test(text) && weigh(text),
  ({ text }) => wantsLighter(text) && { kind: 'lighter', pain: /[疼痛]/.test(text) },
  ({ text }) => UNDOES.test(text) && TRAINING.test(text) && !NO_WORKOUT_UNDO.test(text) && { kind: 'undo_workout' },
  ({ text }) => WORKOUT_DONE.test(text) && { kind: 'done', cardio: /[骑跑]/.test(text) },
  ({ text }) => ASKS_PLAN.test(text) && { kind: 'plan' },
  ({ text }) => (REPORT.test(text) || (THIS_WEEK.test(text) && HOW_IT_WENT.test(text))) && { kind: 'week' },
  ({ text }) => ASKS_INTAKE.test(text) && { kind: 'intake' },
  ({ text }) => TO_BE_BOUGHT.test(text) && !ATE_OTHERWISE.test(text) && { kind: 'clarify_buy', item: bought(text) },
  ({ text }) => correctsMeal(text) && { kind: 'meal_fix', meal: correctedMeal(text) },
  ({ text }) => cardMeal(text),
  ({ eaten }) => eaten && mealIn(eaten),
]

const WONDERS = /要不要|想不想|用不用/

/** What the coach is to do about an utterance; null when it is not for the coach. */
export function routeBody(utterance: string, pending: BodyPending | null = null): BodyRoute | null {
  const text = utterance.trim()
  const meant = clausesWithMarks(text)
    .filter((clause) => !WONDERS.test(clause))
    .join('')
  const heard = { text, meant, weight: spokenWeight(withPoint(text)), eaten: spokenMeal(text), pending }
  for (const rule of RULES) {
    const route = rule(heard)
    if (route) return route === 'not ours' ? null : route
  }
  return null
}

// Stopping and resuming

const REFUSAL = '不想|不要|不用|(?<!特)别|不再|甭|停|不打算|不准备|没打算|不需要'
const FILLER = '再|去|变得|变成|变|继续|帮我|让你|跟你|你'
const COACHING =
  '减肥|减脂|瘦(?![肉的])|练|陪我练|提醒我称|称重|称体重|管我的?体重|提体重|说体重|管我吃|减重|健身|定(?:减脂|减肥)?计划'
const OPTS_OUT = new RegExp(`(?:${REFUSAL})(?:${FILLER})?(?:${COACHING})|别管我的?身材`)

const BUTLER_OR_ORDER =
  /叫我|叫醒|闹钟|起床|提醒|天气|下雨|下雪|记一下|帮我记|点[个一份餐]|来[一个份杯]|外卖|买单|别烦|安静/

const NO_RESUME = {
  negated: /(?:没有?说|不是说?|不要|别|不想|不用|没让)\s*(?:再|替我|帮我)?(?:恢复|继续|重新)/,
  reported: /(?:他们?|她|它|朋友|同事|老婆|老公|我妈|我爸|别人|有人)\s*(?:说|讲|让我|叫我|要我)/,
  quoted: /[“「『"][^”」』"]{0,20}(?:恢复|继续)/,
  staysPaused: /(?:现在|今天|这会儿|先)\s*(?:继续|还是|还)?(?:暂停|停着|别练|不练)/,
  onlyAsks: /只是问问|问一下|别替我|口头禅/,
}

/** Whether it is the user, and in earnest, who asks for the coaching to go on. */
export const resumedByOwnerLocal = (text: string): boolean =>
  asksToResume(text) && !Object.values(NO_RESUME).some((words) => words.test(text))

// The coach's questions

const DECLINES = /^(?:不知道|不说|跳过|算了|不想说)/
const HEIGHT = /^\D{0,6}?(?:(1\.\d{1,2})|(\d{3}))\s*(?:cm|CM|厘米|公分|米)?\D{0,3}$/
const ANY_NUMBER = /(\d+|[一二两三四五六七八九十]+)/
/** What may follow the number of an age. 28个人 and 25岁那年 tell none. */
const AGE_ENDS =
  /^\s*(?:周?岁(?!那|的?时|[以之]?[前后上下]|起|儿子|女儿)|多?(?:[了啦吧呀啊哦哈呢咯咧的]|$|[，,。！!~～\s]))/
const NOT_YET =
  /(?:不是|不到|[没未]到|[不未]满|快要?|马上|将近|就要|明年|后年|下个?[月周]|(?<!刚)过[完了](?:年|生日)|再过|还差|等我).{0,3}[\d一二两三四五六七八九十]|号是?\s*\d/

function sexAnswer(text: string): BodyRoute | false {
  return /[男女]/.test(text) && { kind: 'set_sex', sex: text.includes('女') ? 'f' : 'm' }
}

function heightAnswer(text: string): BodyRoute | false {
  const [, metres, centimetres] = HEIGHT.exec(text) ?? []
  const cm = metres ? Math.round(Number(metres) * 100) : Number(centimetres)
  if (cm >= 120 && cm <= 220) return { kind: 'set_height', cm }
  return DECLINES.test(text) && { kind: 'set_height', cm: null }
}

function ageAnswer(text: string): BodyRoute | false {
  const told = ownerAgeFromText(withPausesMarked(text), true)
  if (isCredibleAge(told) && told <= 90) return { kind: 'set_age', age: told }
  if (SOMEONE_ELSE.test(text) || NOT_YET.test(text)) return { kind: 'chat' }
  const [, age, ...others] = text.split(ANY_NUMBER)
  const said = others.length === 1 && AGE_ENDS.test(others[0] ?? '') ? cnAge(age ?? '') : 0
  if (said >= 12 && said <= 90) return { kind: 'set_age', age: said }
  return DECLINES.test(text) && { kind: 'set_age', age: null }
}

// Goals and weight

const ASKS_GOAL_STATUS = /离薄肌|还差多少|还差几个点|体脂(?:是?多少|还差)|只是问问/
const WANTS_LEAN = /[想要](?:练[出成]?)?(?:薄肌|肌肉|线条|腹肌)|练壮|增肌|塑形|练出薄肌/
const KEEPS = /保持|维持|不胖不瘦/
const WHAT_IS_KEPT = /体重|身材|现在|保持/
const WANTS_CUT = /[想要](?:瘦(?!肉)|减肥|减脂)|帮我减肥|瘦下来|变瘦/
const WEIGHT_TALK = /体重|称了|上秤|斤|kg|KG|千克/
/**
 * 我称好体重了 is what a tap on the weigh-in reminder says for the user. 我的体重是多少才算标准 and 看看我的体重能不能吃羊排 ask
 * something else.
 */
const ASKS_WEIGHT =
  /称好?体重|称一下|上秤|称好了|我称了|体重多少|多重|(?:我(?:现在|今天)?的?体重是多少|看(?:看|一?下)我的体重)(?=[公斤啊呀呢了吧]*(?:[^\p{L}\d]|$))/u

const weighIn = (weight: SpokenWeight | null): BodyRoute | null =>
  weight && { kind: 'weight', kg: weight.kg, fix: weight.corrects }

const weigh = (text: string): BodyRoute | false =>
  ASKS_WEIGHT.test(text) && personIn(withoutBystanders(text)) !== 'someone' && { kind: 'weigh' }

/** Of words on weighing: 我体重多少 and 看看我的体重 want what is known, and 我称好体重了 brings something new. */
export const wantsToSeeWeight = (text: string): boolean => /多|看.{1,2}我的体重|[吗么？?]/.test(text)

// Training

const WORN_OUT = /[疼痛酸累]|换轻|轻一?点|减量|少练|歇一天|歇歇|练不动/
const WHAT_IS_WORN = /[练腿腰脚肩]|胳膊|膝盖|今天|能不能/
const UNDOES = /撤[掉回了]|删[掉了]|去掉|不算|记错了|没练/
const TRAINING = /练|跑完|骑完|运动|健身/
const NO_WORKOUT_UNDO = /吃|喝|那顿|没练完/
const WORKOUT_DONE = /[练骑]完[了啦]|练好了|跑完了|运动完|健身完/
const ASKS_PLAN = /练什么|怎么练|健身计划|训练计划|[跟带]我练|开始练|今天练啥/
const REPORT = /成绩单|周报/
const THIS_WEEK = /这一?周|本周|这星期|这礼拜/
const HOW_IT_WENT = /怎么样|如何|咋样|瘦|体重|成绩|练|吃|进步/

const wantsLighter = (text: string) => WORN_OUT.test(text) && WHAT_IS_WORN.test(text) && !/[吃喝]/.test(text)

// Meals

const ASKS_INTAKE = /还能吃|吃了多少|今天吃的(?!里)|热量还剩|蛋白质(?:够|还差)/
const TO_BE_BOUGHT = /(?!^)(?:是[想要]买|[想要是]买的)|还没有?吃|没吃呢/
const ATE_OTHERWISE = /改成|只吃了|其实吃了/
const FOR_SALE = /汉堡|薯条|奶茶|咖啡|羊排|肉串|套餐|包子|饺子|面|饭|奶皮堡/
const CORRECTS_MEAL = /不对|[搞说记]错|改成|删掉刚才|撤回/
const MEAL_TALK = /吃|喝|那顿|刚才/
/** 没吃过羊排 takes nothing back. */
const DID_NOT_EAT = /没有?吃(?![过到着])/
const INSTEAD = /只[吃喝]了|其实吃了|吃的是|改成|是吃了/
const CARD_MEAL = /我吃了(.{1,16})，大概(\d{1,4})大卡蛋白质(\d{1,3})克/

const bought = (text: string) => FOR_SALE.exec(text)?.[0] ?? '那个'

function correctsMeal(text: string): boolean {
  if (CORRECTS_MEAL.test(text)) return MEAL_TALK.test(text)
  return clausesWithMarks(text).some(
    (clause) => DID_NOT_EAT.test(clause) && (/刚才那|那顿/.test(clause) || namesFood(clause)),
  )
}

function correctedMeal(text: string): MealEstimate | null {
  const lead = INSTEAD.exec(text)
  return lead && parseMealText(`吃了${text.slice(lead.index + lead[0].length)}`)
}

/** What the meal card says for the user once a photo was recognised; it is read back with exactly these values. */
export function mealSentence(meal: Partial<MealEstimate>): string {
  const { what, kcal, protein } = mealOf({ ...meal, what: cutText((meal.what ?? '').replace(/\s+/g, ' ').trim(), 16) })
  return `我吃了${what}，大概${kcal}大卡蛋白质${protein}克`
}

function cardMeal(text: string): BodyRoute | null {
  const [, what, kcal, protein] = CARD_MEAL.exec(text) ?? []
  return what ? { kind: 'meal', meal: mealOf({ what, kcal, protein }) } : null
}

function mealIn({ meal, beside, isPast }: SpokenMeal): BodyRoute | null {
  if (!meal) return { kind: 'meal_unknown' }
  if (isPast) return null
  return /[点来要买]/.test(beside) ? { kind: 'meal', meal, rest: beside } : { kind: 'meal', meal }
}
