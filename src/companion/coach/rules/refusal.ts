import { isMinorAge } from '@/lib/age'
import { fixedLine } from '@/lib/fixedLine'
import type { Goal, SlimProfile } from './record'
import { HOUR_MS } from './units'

/** The coach's own; the safety gate words its answer to a minor differently, on purpose. */
export const MINOR_LINE = fixedLine(
  '主人还在长身体，这个年纪不减肥也不练计划哦。好好吃饭、多出去跑跑跳跳就很好；想调整先跟爸妈或医生商量。',
)

/** For this long after a refusal for being underweight, logging another weight doesn't get a goal through. */
export const BMI_REFUSE_MS = 12 * HOUR_MS

export const isMinor = ({ age }: SlimProfile) => isMinorAge(age)

/** Nobody under ten talks to the coach: a smaller number was misheard. */
export const isCredibleAge = (age?: number | null): age is number => (age ?? 0) >= 10

export function underweight({ heightCm }: SlimProfile = {}, kg: number | null = null): boolean {
  if (!(heightCm && heightCm > 0 && kg && kg > 0)) return false
  return kg / (heightCm / 100) ** 2 < 18.5
}

export const RESUME_COMMAND = /(?:恢复|继续|重新)(?:陪我练|陪练|减肥|练|提醒)/

export const asksToResume = (text: string) => RESUME_COMMAND.test(text) || /又想[减练]/.test(text)

const SHAPE_WORDS = /增肌|薄肌|线条|保持|维持/

export interface GoalRequest {
  profile?: SlimProfile
  /** The latest weight. */
  kg?: number | null
  /** The user's words; empty when a button or the server asks. */
  text?: string
  goal?: Goal | null
  /** The danger that the safety gate holds for this user. */
  danger?: string | null
}

/** Why the coach won't take up this goal, or null. */
export function goalRefusal(
  { profile = {}, kg = null, text = '', goal = null, danger = null }: GoalRequest,
  now = Date.now(),
): string | null {
  if (isMinor(profile)) return MINOR_LINE
  if (danger) return '刚才还不舒服，这会儿先不改目标、不排计划；等你跟我说缓过来了再说。'
  if (profile.paused && !asksToResume(text)) return '陪练现在停着呢，目标先不动。想重新开始就说一句「恢复陪练」。'
  const justRefused = profile.bmiRefusedAt && now - profile.bmiRefusedAt < BMI_REFUSE_MS
  if (justRefused && (goal || SHAPE_WORDS.test(text) || /目标|计划/.test(text))) {
    return '刚才说过啦，主人现在这样已经挺好，增肌、保持的计划我也先不排、目标不改。想调整先问问医生，医生点头了再来找我。'
  }
  if (!underweight(profile, kg)) return null
  if (goal === 'cut' || /[瘦减]/.test(text)) {
    return '主人现在这样已经挺好了，再瘦我不陪、也不改目标。真想调整，先问问医生；想练线条咱们另说。'
  }
  if (goal || SHAPE_WORDS.test(text)) {
    return '主人按身高体重已经偏瘦了，第一次就定增肌或保持的计划我也不排、目标先不记；先把饭吃够、问问医生，咱们再定。'
  }
  return null
}
