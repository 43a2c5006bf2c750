import { dayKey } from '@/companion/coach/rules/units'
import { fieldsOf, numberOf, textOf } from '@/lib/shape'

// 豆卷 grows with use: what earns experience, the levels that it adds up to, and what each level brings.

/** `perDay`: how many awards of one day earn points. */
export const XP_RULES = Object.freeze({
  learn_skill: { xp: 30, perDay: 3, label: '学会一个新本事' },
  adopt_skill: { xp: 15, perDay: 3, label: '从广场学了个本事' },
  use_skill: { xp: 3, perDay: 5, label: '主人用了一次本事' },
  open_app: { xp: 5, perDay: 1, label: '主人来看它' },
  touch: { xp: 2, perDay: 8, label: '摸摸它' },
  chat: { xp: 2, perDay: 10, label: '跟它说话' },
  note: { xp: 5, perDay: 3, label: '让它记事' },
  listen: { xp: 3, perDay: 3, label: '听它念信' },
  weather: { xp: 2, perDay: 1, label: '听它报天气' },
  share_skill: { xp: 10, perDay: 2, label: '把本事分享到广场' },
})

export type XpRule = keyof typeof XP_RULES

/** The experience at which each level begins. There is no level 0. */
export const LEVELS: readonly number[] = Object.freeze([0, 0, 60, 150, 300, 500, 800, 1200, 1700, 2300, 3000])
export const MAX_LEVEL = LEVELS.length - 1

export interface Unlock {
  key: string
  label: string
}

/** By level. */
export const UNLOCKS: Readonly<Record<number, Unlock>> = Object.freeze({
  2: { key: 'dance', label: '开心时会跳舞' },
  3: { key: 'scarf', label: '一条小围巾' },
  4: { key: 'beret', label: '一顶小贝雷帽' },
  5: { key: 'star', label: '头顶一颗小星星' },
  6: { key: 'wave', label: '会跟主人招手' },
  7: { key: 'bell', label: '脖子上挂个小铃铛' },
  8: { key: 'glow', label: '身上带点金光' },
  9: { key: 'spin', label: '高兴了转个圈' },
  10: { key: 'crown', label: '小金冠（满级）' },
})

export interface GrowthState {
  xp: number
  /** The phone's own date that `counts` belong to, as 2026-01-05; "" before the first award. */
  day: string
  /** Awards of that day by rule, also those that came past its cap. */
  counts: Record<string, number>
}

export interface XpResult {
  state: GrowthState
  gained: number
  leveledUp: boolean
  level: number
  unlocked: Unlock[]
}

export interface LevelProgress {
  level: number
  xp: number
  /** Experience gathered within this level, out of `need`. */
  into: number
  need: number
  /** From 0 to 1. */
  pct: number
}

const amountOf = (value: unknown) => Math.max(0, numberOf(value) ?? 0)

/** A sound record from whatever was stored. */
export function growthOf(stored: unknown): GrowthState {
  const { xp, day, counts } = fieldsOf(stored)
  const counted = Object.entries(fieldsOf(counts)).map(([rule, count]) => [rule, amountOf(count)])
  return { xp: amountOf(xp), day: textOf(day), counts: Object.fromEntries(counted) }
}

export const levelFor = (xp: number): number => Math.max(1, LEVELS.filter((from) => xp >= from).length - 1)

export function progress(xp: number): LevelProgress {
  const level = levelFor(xp)
  const [from = 0, next] = LEVELS.slice(level)
  if (next === undefined) return { level, xp, into: 0, need: 0, pct: 1 }
  const into = Math.max(0, xp - from)
  return { level, xp, into, need: next - from, pct: into / (next - from) }
}

/** What the levels above `from`, up to `to`, bring; the lowest first. */
export const unlocksBetween = (from: number, to: number): Unlock[] =>
  LEVELS.flatMap((_, level) => (level > from && level <= to ? (UNLOCKS[level] ?? []) : []))

export const unlockedAt = (level: number): string[] => unlocksBetween(0, level).map(({ key }) => key)

export function applyXp(growth: unknown, rule: XpRule, now = Date.now()): XpResult {
  const before = growthOf(growth)
  const day = dayKey(now)
  const counts = before.day === day ? before.counts : {}
  let gained = 0
  if (Object.hasOwn(XP_RULES, rule)) {
    const used = counts[rule] ?? 0
    if (used < XP_RULES[rule].perDay) gained = XP_RULES[rule].xp
    counts[rule] = used + 1
  }
  const xp = before.xp + gained
  const [was, level] = [levelFor(before.xp), levelFor(xp)]
  return { state: { xp, day, counts }, gained, leveledUp: level > was, level, unlocked: unlocksBetween(was, level) }
}

/** Still to go through `petText`. It names what is new, never the level's number. */
export function levelUpLine(_level: number, unlocked: readonly Unlock[] = []): string {
  const newest = unlocked.at(-1)
  return newest ? `主人！豆卷又长大了一点，${newest.label}！` : '主人！豆卷又长大了一点！'
}
