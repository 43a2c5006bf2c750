// The coach's standing lines. Callers put the user's own form of address in place of 主人.

import { fixedLine } from '@/lib/fixedLine'
import { todayPlan } from './plans'
import type { Goal, MealEntry, SlimProfile, WorkoutEntry } from './record'
import { dailyTargets, isGoal, todayIntake } from './targets'
import { isMonday, onDay, variant } from './units'

const AMOUNT = '\\d+(?:\\.\\d+)?\\s*'
/**
 * The amount goes but the verb before it stays, so 又轻了 0.2 斤 becomes 又轻了一点. A line that begins
 * with the number, such as 1 斤没了, has no verb in front to hold on to and needs the two patterns
 * below.
 */
const CHANGE = new RegExp(`([轻重多涨掉少没]了)\\s*${AMOUNT}公?斤`, 'g')
const OPENS_WITH_LOSS = new RegExp(`^${AMOUNT}斤没了`)
const OPENS_WITH_GAIN = new RegExp(`^${AMOUNT}斤而已`)
/**
 * Each clause is matched together with its closing mark, so a dropped clause takes its mark along.
 * An ASCII full stop doesn't end a clause, which keeps 65.5 in one piece.
 */
const CLAUSE = /[^，。！？；,!?]*[，。！？；,!?]?/g
const CLOCK_TIME = /(?<![\d.])\d{1,2}:\d\d(?![\d.])/g

/** A line as it may be spoken. The voice is made on a server, so the user's numbers stay on the card. */
export function voiceSafe(line: string): string {
  // The softening has to come before the clauses are sifted. Otherwise the digit in 又轻了 0.2 斤
  // would cost the whole clause, good news included.
  const vague = line
    .replace(CHANGE, '$1一点')
    .replace(OPENS_WITH_LOSS, '又少了一点')
    .replace(OPENS_WITH_GAIN, '一点点而已')
  // Clock times are removed for the digit test only: 早上07:30 那个没关掉 is spoken whole, while 还差 3 个点
  // is dropped.
  const kept = vague.replace(CLAUSE, (clause) => (/\d/.test(clause.replace(CLOCK_TIME, '')) ? '' : clause))
  return kept.replace(/^[，,]/, '').trim() || '记下了，数在卡片上。'
}

export interface OnboardAsk {
  pending: 'goal' | 'sex' | 'height' | 'age'
  line: string
}

/** The next thing that the coach needs to know, or null. */
export function nextOnboardAsk(profile: SlimProfile = {}): OnboardAsk | null {
  if (!profile.goal) return { pending: 'goal', line: '主人想要哪种？减脂瘦下来、练出薄肌（有线条）、还是保持现在？' }
  if (!profile.sex) return { pending: 'sex', line: '主人是男生还是女生？豆卷好算你一天吃多少。' }
  // A skipped height counts as settled through heightAsked, and the age below works the same way.
  // Goal and sex have no such flag, so they come up until they are set.
  if (!profile.heightCm && !profile.heightAsked) {
    return { pending: 'height', line: '多高呀？比如 175。不想说就说「跳过」。' }
  }
  return profile.age || profile.ageAsked ? null : { pending: 'age', line: '今年多大了？不想说也行。' }
}

export const NOTHING_TO_UNDO = '今天还没记过练完呢，没什么可撤的。'

export function workoutDoneLine(kind: string): string {
  if (kind === 'strength') return fixedLine('练完了！主人的肌肉今天又长了一点点，豆卷看见了。')
  return kind === 'cardio'
    ? fixedLine('骑完啦！今天的脂肪在哭。喝点水，别马上大吃。')
    : fixedLine('动完啦！记上了，喝点水歇一歇。')
}

const isCoached = ({ goal, paused }: SlimProfile) => Boolean(goal) && !paused

function morningPlan(now: number): string {
  // todayPlan yields rest, cardio or strength, so the last branch below means strength. A lighter
  // day is known to effectivePlan alone.
  const { kind } = todayPlan(now)
  if (kind === 'rest') return '今天歇着，饭后散散步。'
  return kind === 'cardio' ? '今天骑车 40 分钟。' : '今天练力量，回来跟我练 30 分钟。'
}

export function morningBodyLine(profile: SlimProfile = {}, now = Date.now(), weighedToday = false): string {
  if (!isCoached(profile)) return ''
  const weigh = weighedToday ? '' : '先上秤称一下，'
  return weigh + morningPlan(now) + (isMonday(now) ? '这周成绩单也出来了，等你看。' : '')
}

export function eveningRecap(
  profile: SlimProfile = {},
  meals: MealEntry[] = [],
  workouts: WorkoutEntry[] = [],
  kg: number | null = null,
  now = Date.now(),
): string {
  if (!isCoached(profile)) return ''
  const pieces: string[] = []
  const { count, protein } = todayIntake(meals, now)
  const targets = dailyTargets(kg, profile)
  // Protein is mentioned only if a meal was counted today and a target can be worked out; without
  // a usable weight there is none.
  if (count > 0 && targets) {
    // Nine tenths of the target will do: with a target of 70 g, 63 g is enough.
    const enough = protein >= targets.protein * 0.9
    pieces.push(enough ? `今天蛋白质吃够了（${protein} 克）` : `今天蛋白质吃了 ${protein} 克，明天早饭加个鸡蛋`)
  }
  if (todayPlan(now).kind !== 'rest') {
    pieces.push(onDay(workouts, now).length > 0 ? '也练了，真棒' : '今天没练也没关系，明天补上')
  }
  // On a Sunday without meals nothing was collected, and the recap stays empty instead of being a
  // bare closing sentence.
  return pieces.length > 0 ? `${pieces.join('，')}。睡够了，肌肉才长、秤才好看。` : ''
}

const GREETINGS: Record<Goal, string[]> = {
  cut: ['今天也一起轻一点点～', '饿了先喝口水，豆卷陪着你。'],
  lean: ['今天的肌肉也在悄悄长。', '离薄肌又近一天了。'],
  keep: ['今天也稳稳的，好好吃饭。', '多走走路，身体会谢谢你。'],
}

/**
 * isGoal narrows the goal to a key of GREETINGS before the lookup. The seed picks the line, so the
 * same seed gives the same greeting.
 */
export const goalGreeting = ({ goal, paused }: SlimProfile = {}, seed = Date.now()): string =>
  isGoal(goal) && !paused ? variant(GREETINGS[goal], seed) : ''
