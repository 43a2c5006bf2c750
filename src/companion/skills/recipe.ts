import type { SkillRecipe, SkillStep } from '@/api/skills'
import { fmtClock } from '@/lib/clock'
import { fieldsOf, listOf, numberOf, textOf } from '@/lib/shape'
import type { RouteName } from '@/services/navigation'

// A recipe is kept and shared as it came, and one from the square was written by a stranger.
// So nobody reads its fields directly: these readers give something sound for anything.
// They need nothing of the phone, so the stand-in server can use them too.

export type { SkillRecipe, SkillStep }

export const MOST_TRIGGERS = 5
export const LONGEST_TRIGGER = 12

const STEP_KINDS = ['say', 'remind', 'weather', 'memo', 'read_article', 'open_page', 'voice_order', 'set_wake'] as const

export type StepKind = (typeof STEP_KINDS)[number]

/** A step of a known kind. A field that is missing, or of the wrong type, is undefined. */
export type Step = SkillStep & { do: StepKind }

export const ALLOWED: ReadonlySet<string> = new Set(STEP_KINDS)

/** The steps after which a skill has left the screen. */
export const LEAVES: ReadonlySet<string> = new Set<StepKind>(['open_page', 'read_article'])

/** The pages that a skill may open, under the names by which 豆卷 mentions them. */
export const PAGE_NAMES = {
  WritingHome: '广场',
  WritingEditor: '说给豆卷听',
  DoujuanButler: '豆卷管家',
  DoujuanAlarm: '豆卷闹钟',
  DoujuanMorning: '早安',
  Menu: '看图点餐',
  Cart: '篮子',
  Profile: '我的',
  MemberCard: '会员卡',
  Checkin: '打卡',
  Pickup: '取餐进度',
  DoujuanSkills: '豆卷的本事',
} as const satisfies Partial<Record<RouteName, string>>

export type SkillPage = keyof typeof PAGE_NAMES

export const PAGES: ReadonlySet<string> = new Set(Object.keys(PAGE_NAMES))

export const isPage = (page: string | undefined): page is SkillPage => PAGES.has(page ?? '')

const someText = (value: unknown) => (textOf(value).trim() ? textOf(value) : undefined)
const someNumber = (value: unknown) => numberOf(value) ?? undefined

export const triggersOf = (recipe: unknown): string[] =>
  listOf(fieldsOf(recipe).triggers).flatMap((trigger) => someText(trigger) ?? [])

export const firstTrigger = (recipe: unknown): string => triggersOf(recipe)[0] ?? ''

export const stepsOf = (recipe: unknown): Step[] =>
  listOf(fieldsOf(recipe).steps)
    .map(fieldsOf)
    .filter((step) => ALLOWED.has(textOf(step.do)))
    .map((step) => ({
      do: step.do as StepKind,
      text: someText(step.text),
      title: someText(step.title),
      at: someText(step.at),
      in_minutes: someNumber(step.in_minutes),
      day: someText(step.day),
      page: someText(step.page),
      hour: someNumber(step.hour),
      minute: someNumber(step.minute),
    }))

const isBelow = (limit: number, value: number) => Number.isInteger(value) && value >= 0 && value < limit

/** null unless a clock can show it. */
export const clockAt = (hour?: number, minute?: number): { hour: number; minute: number } | null =>
  hour !== undefined && minute !== undefined && isBelow(24, hour) && isBelow(60, minute) ? { hour, minute } : null

const PHRASES: Record<StepKind, (step: Step) => string> = {
  say: ({ text = '' }) => `说「${text}」`,
  remind: ({ at, in_minutes, title = '' }) => `${at ?? (in_minutes ? `${in_minutes}分钟后` : '')}提醒${title}`,
  weather: ({ day }) => (day === 'tomorrow' ? '报明天天气' : '报今天天气'),
  memo: ({ title = '' }) => `记下「${title}」`,
  read_article: () => '念一封信',
  open_page: ({ page }) => `打开${isPage(page) ? PAGE_NAMES[page] : '页面'}`,
  voice_order: () => '陪你点吃的',
  set_wake: ({ hour, minute }) => {
    const clock = clockAt(hour, minute)
    return `叫醒定到${clock ? fmtClock(clock.hour, clock.minute) : '--:--'}`
  },
}

/** 说「早上好」 → 报明天天气 → 打开看图点餐 */
export const describeRecipe = (recipe: unknown): string =>
  stepsOf(recipe)
    .map((step) => PHRASES[step.do](step))
    .join(' → ')
