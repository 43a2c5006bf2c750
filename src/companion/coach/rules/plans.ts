import type { SlimProfile } from './record'
import { dayKey } from './units'

export interface Move {
  name: string
  sets: number
  reps: string
  tip: string
}

export interface WorkoutPlan {
  kind: 'rest' | 'strength' | 'cardio' | 'light'
  title: string
  line: string
  moves: readonly Move[]
}

export const STRENGTH: readonly Move[] = [
  { name: '深蹲（举哑铃或水桶）', sets: 3, reps: '8–12 下', tip: '屁股往后坐，膝盖跟脚尖一个方向；最后两下要吃力' },
  { name: '俯卧撑（跪着也行）', sets: 3, reps: '8–12 下', tip: '身体一条直线，胸口贴近地面' },
  { name: '哑铃划船（没有就用水桶）', sets: 3, reps: '每边 8–12 下', tip: '背挺直，往肚子方向拉，肩胛骨夹紧' },
  { name: '臀桥 / 哑铃硬拉', sets: 3, reps: '8–12 下', tip: '用屁股发力，腰别塌；硬拉背要平' },
  { name: '平板支撑', sets: 3, reps: '30–45 秒', tip: '别塌腰，正常呼吸' },
]

const REST_PLAN: WorkoutPlan = {
  kind: 'rest',
  title: '今天歇着',
  line: '饭后散步 30 分钟，肌肉在休息的时候长。',
  moves: [],
}

const STRENGTH_PLAN: WorkoutPlan = {
  kind: 'strength',
  title: '今天练力量（长肌肉）',
  line: '五个全身动作，中等重量 8–12 下，最后两下吃力就对了；每组歇 60 秒，约 30 分钟。',
  moves: STRENGTH,
}

const CARDIO_PLAN: WorkoutPlan = {
  kind: 'cardio',
  title: '今天骑车（掉脂肪）',
  line: '骑 40–60 分钟，能说话但唱不了歌的速度最燃脂。',
  moves: [{ name: '骑行', sets: 1, reps: '40–60 分钟', tip: '心跳快一点、还能说话' }],
}

export const LIGHT_PLAN: WorkoutPlan = {
  kind: 'light',
  title: '今天轻一点',
  line: '散步 20 分钟，再拉伸 10 分钟，就算练了。',
  moves: [
    { name: '散步', sets: 1, reps: '20 分钟', tip: '慢慢走，别赶' },
    { name: '拉伸', sets: 1, reps: '10 分钟', tip: '疼的地方轻一点' },
  ],
}

/** The weekday's plan: strength on Monday, Wednesday and Friday, a ride on the days between, rest on Sunday. */
export function todayPlan(now = Date.now()): WorkoutPlan {
  const weekday = new Date(now).getDay()
  if (weekday === 0) return REST_PLAN
  return weekday % 2 === 1 ? STRENGTH_PLAN : CARDIO_PLAN
}

/** Unlike `todayPlan`, it knows of a lighter day. The chat's plan card uses this one, the coach screen the other. */
export const effectivePlan = (profile: SlimProfile = {}, now = Date.now()): WorkoutPlan =>
  profile.lightDay === dayKey(now) ? LIGHT_PLAN : todayPlan(now)
