/*
 * Handles body weight in conversation: it asks for it, records it, and reports the day, the week
 * and the distance to the lean goal. A new weight is compared with the day's earlier one before
 * `saveWeight` may store it, and the answer is then built from `body.state` as it stands after the
 * save.
 */
import { weightAfter } from '@/companion/language/spokenWeight/spokenWeight'
import { weekCard, weightCard } from '../bodyCards'
import { saveWeight } from '../guard'
import { isMinor, underweight } from '../rules/refusal'
import { leanGoal } from '../rules/targets'
import { round1, toJin } from '../rules/units'
import { weighLine } from '../rules/weights'
import { ask, type Command, refuse } from './command'

/** From this difference on, a second weight of the day is another weighing and not the same one said again. */
const OTHER_READING_KG = 0.2

/**
 * `asksForWeight` finds these two questions by their wording, also inside a longer line. A
 * question worded elsewhere would not be recognised.
 */
const WEIGHT_QUESTION = '多少斤？说个数就行。'
const SCALE_QUESTION = '秤上的数还没过来，多少斤？直接告诉我也行。'

/** 豆卷's last question is the coach's, and not the butcher's. */
export const asksForWeight = (question: string) =>
  [WEIGHT_QUESTION, SCALE_QUESTION].some((ours) => question.includes(ours))

export const weigh: Command<'weigh'> = ({ body: { state, profile } }) => {
  const { sum } = state
  if (!sum?.today) return ask(profile.healthOn ? SCALE_QUESTION : WEIGHT_QUESTION, 'weight')
  // With no previous weight to compare, the difference counts as zero and the mood stays neutral.
  return { line: weighLine(sum, sum.at), cards: [weightCard(state)], mood: (sum.vsPrev ?? 0) < 0 ? 'happy' : 'talking' }
}

export const logWeight: Command<'weight'> = async ({ text, body, now }, { kg: heard, fix }) => {
  const earlier = body.state.sum
  // The words are first read against the latest weight. Without an earlier weight, or when that
  // reading gives nothing, the number heard counts.
  const kg = (earlier && weightAfter(text, earlier.kg)) ?? heard
  let line: string
  // Nothing is stored in this branch; the user has to ask for the change, which arrives with
  // `fix`. Rounding matters at the limit: 60.3 − 60.1 comes out just under 0.2 in floating point,
  // yet must count as 0.2. A difference of 0.1 goes on to be saved.
  if (!fix && earlier?.today && round1(Math.abs(kg - earlier.kg)) >= OTHER_READING_KG) {
    const jin = toJin(kg)
    line = `秤上今天早上是 ${earlier.jin} 斤，豆卷按早上空腹那次算；要改成 ${jin} 斤就说「改成 ${jin} 斤」。`
  } else {
    const refusal = await saveWeight(body, { t: now, v: kg, ...(fix && { fix }) })
    // The card goes along with the refusal and is built after `saveWeight`, so it shows the state
    // which that call left behind.
    if (refusal) return { ...refuse(refusal), cards: [weightCard(body.state)] }
    line = (fix ? '改好了。' : '') + weighLine(body.state.sum, now)
  }
  const { state, profile } = body
  // Invites to a goal only those who have none and who are neither minors nor underweight, judged
  // by the weight after the save.
  const invites = !profile.goal && !isMinor(profile) && !underweight(profile, body.kg)
  return {
    line: invites ? `${line}想瘦还是想练出薄肌？跟我说，我陪你。` : line,
    pending: invites ? 'goal' : null,
    cards: [weightCard(state)],
    mood: (state.sum?.vsPrev ?? 0) > 0 ? 'talking' : 'happy',
  }
}

export const week: Command<'week'> = ({ body }) => {
  const card = weekCard(body.state)
  const { line = '', lostJin } = card.payload
  return { line, cards: [card], mood: (lostJin ?? 0) > 0 ? 'happy' : 'talking' }
}

export const goalStatus: Command<'goal_status'> = ({ body: { state, profile } }) => {
  const lean = leanGoal(state.fatNow, profile.sex)
  if (!lean) return { line: '连上体脂秤（小米体脂秤就行），我就知道你离薄肌还差几个点。' }
  const standing = lean.reached ? '已经是薄肌啦！' : `离薄肌还差 ${lean.gap} 个点。一个点一个点来。`
  return { line: `体脂 ${lean.now}%，${standing}`, cards: [weightCard(state)] }
}
