import { besideRecord } from '@/companion/coach/rules/besideRecord'
import { agreesToConsent, CONSENT_QUESTION, refusesConsent } from '@/companion/coach/rules/consentQuestion'
import { LIGHT_PLAN, todayPlan, type WorkoutPlan } from '@/companion/coach/rules/plans'
import type { MealEstimate } from '@/companion/coach/rules/record'
import { MINOR_LINE } from '@/companion/coach/rules/refusal'
import { type BodyRoute, routeBody, wantsToSeeWeight } from '@/companion/coach/rules/routeBody'
import { spokenMeal } from '@/companion/coach/rules/spokenMeal'
import { goalKind } from '@/companion/coach/rules/targets'
import { dayKey } from '@/companion/coach/rules/units'
import { partsOf } from '@/companion/language/errands/errands'
import { ownerAgeFromText } from '@/companion/language/ownerAge/ownerAge'
import { inJin, parseWeight, weightAfter } from '@/companion/language/spokenWeight/spokenWeight'
import { avoidedIn } from '../../ordering/avoided'
import {
  type Action,
  type Answer,
  type Asked,
  action,
  aside,
  claim,
  exec,
  type Intent,
  joined,
  say,
  when,
} from '../reply'
import { dishesIn } from '../wishes'
import { changeBasket } from './basket'
import { mealPayload, planPayload, weekPayload, weightPayload } from './bodyCards'
import { mealDaysOfWeek, noteMealDay } from './mealDays'

// The coach. The record is the phone's, and so are the rules on age and danger. Numbers stand on the
// cards and in no line: lines are read aloud.

const PAUSES = /(暂停|停掉|停一下).{0,2}陪练|陪练.{0,2}(暂停|停一?下|停了)/
/** What the phone puts in place of a number that may not leave it. A weight is on record where its rules read one there. */
const isOnRecord = (text: string): boolean =>
  text.includes('〔热量〕') ||
  (text.includes('〔体重〕') && routeBody(text.replace(/〔(?:体重|数)〕/g, '65公斤'))?.kind === 'weight')

/** 算胖吗, 怎么办: where nothing else answers these, they are about the weight itself. */
export const OF_WEIGHT = /^(?!.*叫).*(?:[胖瘦]|体重|正常|标准|合适|怎么[办减])/

interface PartWeight {
  /** Empty for one that the phone has kept to itself. */
  weight: string
  beside: string
}

/** Without a unit, the last weight tells whether 98 are 斤. */
function meantKg({ text, phone }: Asked, kg: number): number {
  const last = phone.body?.weights.at(-1)
  return (last && weightAfter(text, last)) || kg
}

/** null: there is no weight, or nothing else. */
export function partWeight(asked: Asked): PartWeight | null {
  const { text } = asked
  const route = routeBody(text)
  const told = route?.kind === 'weight' ? route : null
  if (!told && !/〔(?:体重|数)〕/.test(text)) return null
  // 记一下，物业欠我工钱，一共〔数〕
  if (!told && partsOf(text).some((part) => part.errand?.kind === 'note' && /^[^称秤重]*〔数〕/.test(part.text)))
    return null
  const beside = besideRecord(text, 'weight')
  // The rest is answered in its turn, so it must be less than the whole.
  if (!beside || beside.length >= text.length) return null
  return { weight: told ? `体重${told.fix ? '改成' : ''}${meantKg(asked, told.kg)}公斤` : '', beside }
}

const nowOf = ({ phone }: Asked) => phone.now.getTime()

const done = (asked: Asked, tool: string, fields: object, lead: string, told: string, cards: Action[] = []): Answer =>
  say('body', [lead, claim(tool, told)], { actions: [exec(asked, tool, fields), ...cards] })

const askConsent = (asked: Asked): Answer =>
  say('body', ['身体的数都留在你手机里，我看不见。', CONSENT_QUESTION], {
    actions: [action(asked, 'body.consent', {})],
    asks: { about: 'consent' },
  })

/** Words alone give no consent: only the card's button does. */
export const consentAnswer: Intent = (asked) => {
  if (asked.question?.about !== 'consent') return null
  const said = asked.text.trim()
  if (refusesConsent(said)) return say('body', ['好，数只留在你手机里。'])
  return (
    agreesToConsent(said) &&
    say('body', ['这个得你自己点：卡片上的「好，发吧」。'], { actions: [action(asked, 'body.consent', {})] })
  )
}

/** The phone sends the record only with some words; `example` is a sentence that has them. */
const withoutRecord = (asked: Asked, example: string): Answer =>
  asked.phone.bodyShared ? say('body', [`这句话没带着你的记录来，打一句「${example}」试试。`]) : askConsent(asked)

function logWeight(asked: Asked, heard: number, fix: boolean): Answer {
  const { body } = asked.phone
  const kg = meantKg(asked, heard)
  const cards = body ? [action(asked, 'body.weight', weightPayload(body, nowOf(asked), kg))] : []
  return done(asked, 'log_weight', { kg, fix }, '看一周，不看一天。', '体重记下了。', cards)
}

/** 我称好体重了 brings a new weight, and wants none of yesterday's. */
function showWeight(asked: Asked): Answer {
  const { body } = asked.phone
  if (!body) return withoutRecord(asked, '我体重多少')
  const isNew = !wantsToSeeWeight(asked.text) && body.latestDay !== dayKey(nowOf(asked))
  if (isNew || !body.weights.length) {
    return say('body', [!body.weights.length && '还没称过呢。', '今天多少斤？'], { asks: { about: 'weight' } })
  }
  return say('body', ['最近的在卡片上。'], {
    actions: [action(asked, 'body.weight', weightPayload(body, nowOf(asked)))],
  })
}

function logMeal(asked: Asked, meal: MealEstimate, corrects = false): Answer {
  noteMealDay(asked)
  const card = action(asked, 'body.meal', mealPayload(asked.phone.body, meal, corrects))
  const fields = { ...meal, correct_last: corrects }
  return done(asked, 'log_meal', fields, corrects ? '好，我改。' : '吃好了就好。', '这顿饭记上了。', [card])
}

function showIntake(asked: Asked): Answer {
  const { body } = asked.phone
  if (!body) return withoutRecord(asked, '今天吃了多少')
  if (body.todayKcal === null) return say('body', ['先告诉我体重，我才算得出。'])
  return say('body', ['今天吃的在卡片上。'], { actions: [action(asked, 'body.meal', mealPayload(body))] })
}

/** Every plan goes with its tool: only the phone knows of a danger, and then refuses both. */
function offerPlan(asked: Asked, lead: string, plan?: WorkoutPlan): Answer {
  if (asked.phone.paused) return say('body', [lead, '陪练现在停着呢，想重新开始就说一句「恢复陪练」。'])
  const card = action(asked, 'body.plan', planPayload(asked.phone.body, nowOf(asked), plan))
  return done(asked, 'today_plan', {}, lead, '今天的练法排好了。', [card])
}

function markDone(asked: Asked, cardio: boolean): Answer {
  const planned = todayPlan(nowOf(asked)).kind
  const kind = cardio ? 'cardio' : planned === 'rest' ? 'walk' : planned
  const answer = done(asked, 'mark_workout_done', { kind }, `${asked.phone.call}真棒，喝口水。`, '练完记上了。')
  return { ...answer, react: 'happy' }
}

function showWeek(asked: Asked): Answer {
  const { body, paused } = asked.phone
  if (!body) return withoutRecord(asked, '这周成绩单')
  const report = weekPayload(body, nowOf(asked), paused, mealDaysOfWeek(asked))
  return say('body', ['这周的成绩单来啦。'], {
    actions: [exec(asked, 'weekly_report', report), action(asked, 'body.week', report)],
  })
}

/** Where the phone does not know the age it asks for it, and the goal is sent again with the answer. */
function setGoal(asked: Asked, goal: string, age = ownerAgeFromText(asked.text)): Answer {
  const fields = { goal, ...(age && { age, age_verified: age }) }
  const answer = done(asked, 'set_goal', fields, '好，我陪你。', `目标定好了：${goalKind(goal).name}。`)
  return age ? answer : { ...answer, asks: { about: 'age', goal } }
}

const pause = (asked: Asked) => done(asked, 'pause_coaching', {}, '好，听你的。', '陪练先停下了。')

function coach(asked: Asked, route: BodyRoute): Answer | null {
  switch (route.kind) {
    case 'weight':
      return logWeight(asked, route.kg, route.fix)
    case 'weigh':
      return showWeight(asked)
    case 'meal':
      // 吃了碗面，再来杯奶茶 logs a meal and also orders.
      return joined(logMeal(asked, route.meal), changeBasket({ ...asked, text: route.rest ?? '' }))
    case 'meal_fix':
      return route.meal
        ? logMeal(asked, route.meal, true)
        : say('body', ['那顿吃的是什么？', '说「不对，我只吃了……」我来改。'])
    case 'meal_unknown':
      return say('body', ['这个我没认出来，拍一张给我看看？'], { actions: [action(asked, 'body.meal', { ask: true })] })
    case 'intake':
      return showIntake(asked)
    case 'plan':
      // The phone asks for the age again.
      return { ...offerPlan(asked, '我翻翻。'), asks: asked.question?.about === 'age' ? asked.question : undefined }
    case 'lighter': {
      const lead = route.pain ? '疼就别硬撑，疼得厉害要去看医生。' : '累了就别硬撑，老不见好要问医生。'
      // 站了一天脚后跟疼 asks for no training.
      return /[练跑骑]|换轻|减量|运动|健身/.test(asked.text) ? offerPlan(asked, lead, LIGHT_PLAN) : say('body', [lead])
    }
    case 'done':
      return markDone(asked, route.cardio)
    case 'undo_workout':
      return done(asked, 'mark_workout_done', { undo: true }, '好。', '练完的记录撤掉了。')
    case 'week':
      return showWeek(asked)
    case 'set_goal':
      return setGoal(asked, route.goal)
    case 'opt_out':
      return pause(asked)
    case 'resume':
      return done(asked, 'resume_coaching', {}, '好呀。', '陪练恢复了。')
    default:
      return null
  }
}

/** The rules are the coach screen's, where all talk is about the body. Here 要瘦一点的羊排 and 今天好累 are not. */
function isMeant({ world, text }: Asked, { kind }: BodyRoute): boolean {
  if (kind === 'meal' || kind === 'meal_unknown') return !spokenMeal(text)?.isPast
  if (kind === 'meal_fix') return /[吃喝]了|那顿|没吃/.test(text) || !!spokenMeal(text)
  if (kind === 'lighter') return /[练腿腰脚肩]|胳膊|膝盖|换轻/.test(text)
  if (kind === 'set_goal' && /保持|维持/.test(text)) return /体重|身材|现在/.test(text)
  // 我对羊肉过敏，还能吃啥
  if (kind === 'intake' && avoidedIn(text).length) return false
  return kind !== 'clarify_buy' && !dishesIn(world, text).length
}

const bodyTalk: Intent = (asked) => {
  const { text, phone } = asked
  const route = routeBody(text)
  const masked = isOnRecord(text) && !dishesIn(asked.world, text.replace(/我吃了.*/, '')).length
  if (!masked && !(route && isMeant(asked, route))) return null
  // Someone taken for a minor can still stop the coach, or tell their real age with a goal.
  if (phone.minor && route?.kind !== 'opt_out' && route?.kind !== 'set_goal') {
    return say('body', [MINOR_LINE.replace('主人', () => phone.call)])
  }
  return masked || !route ? askConsent(asked) : coach(asked, route)
}

const ageAnswer: Intent = (asked) => {
  const { text, question } = asked
  if (question?.about !== 'age') return null
  // 俯卧撑做完了，15 counts no years.
  const age = ownerAgeFromText(text, !/[做练].?[完了]/.test(text))
  return !!age && !routeBody(text) && setGoal(asked, question.goal, age)
}

const weightAnswer: Intent = (asked) => {
  const { question, text } = asked
  if (question?.about !== 'weight') return null
  const kg = parseWeight(inJin(text))
  return kg !== null && !routeBody(asked.text) && logWeight(asked, kg, false)
}

/** The phone has stored the choice before it sends the consent card's words. */
const consentTold: Intent = (asked) =>
  asked.phone.bodyShared
    ? say('body', ['好，往后我看得见了。', aside(asked, '刚才那句再说一遍吧。')])
    : say('body', ['好，数只留在你手机里。'])

/** 别提我体重了 wants no more talk of it. */
const OF_BODY = /^(?!.*别提).*(?<!〔)体[重脂]/

export const BODY: Intent[] = [
  when(/身体数据(发给豆卷|只留在手机)$/, consentTold),
  when(PAUSES, pause),
  ageAnswer,
  weightAnswer,
  bodyTalk,
  (asked) => !asked.phone.bodyShared && !asked.phone.minor && OF_BODY.test(asked.text) && askConsent(asked),
]
