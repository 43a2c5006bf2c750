import { dayOf } from '@/lib/clock'
import { fieldsOf, numberOf, textOf } from '@/lib/shape'

// When 豆卷 may ask to live on the phone's home screen, as its widget.

export interface WidgetInviteState {
  visits: number
  /** How often the user put it off. */
  declines: number
  done: boolean
  /** Day key of the last invitation, or empty. */
  lastShownDay: string
}

export const INVITE_KEY = 'lanhe_widget_invite_v1'
export const INVITE_LINE = '我不仅可以在这里陪你，我想住到你的桌面上，带你去？'
export const EMPTY: Readonly<WidgetInviteState> = Object.freeze({
  visits: 0,
  declines: 0,
  done: false,
  lastShownDay: '',
})

/** The local date, as in 2026-1-5. */
export const dayKey = (date = new Date()) => dayOf(date.getTime())

function shaped(record: unknown): WidgetInviteState {
  const { visits, declines, done, lastShownDay } = fieldsOf(record)
  return {
    visits: numberOf(visits) ?? 0,
    declines: numberOf(declines) ?? 0,
    done: Boolean(done),
    lastShownDay: textOf(lastShownDay),
  }
}

export function recordVisit(record: unknown): WidgetInviteState {
  const now = shaped(record)
  return { ...now, visits: now.visits + 1 }
}

export function shouldInvite(record: unknown, { days = 0, platform = 'ios', now = new Date() } = {}): boolean {
  const { visits, declines, done, lastShownDay } = shaped(record)
  // The app has a widget only on iOS.
  if (platform !== 'ios') return false
  return !done && declines < 2 && lastShownDay !== dayKey(now) && (days >= 3 || visits >= 5)
}

export const markShown = (record: unknown, date = new Date()): WidgetInviteState => ({
  ...shaped(record),
  lastShownDay: dayKey(date),
})

export const accept = (record: unknown): WidgetInviteState => ({ ...shaped(record), done: true })

export function decline(record: unknown): WidgetInviteState {
  const now = shaped(record)
  return { ...now, declines: now.declines + 1 }
}

/** How a widget gets onto the home screen, shown step by step on a small drawn phone. */
export const DEMO_STEPS = Object.freeze([
  { key: 'press', caption: '长按桌面空白处', x: 120, y: 290 },
  { key: 'edit', caption: '点左上角「编辑」', x: 32, y: 34 },
  { key: 'add', caption: '点「添加小组件」', x: 70, y: 82 },
  { key: 'search', caption: '搜「岚禾」', x: 105, y: 132 },
  { key: 'pick', caption: '选小号的豆卷', x: 105, y: 250 },
  { key: 'confirm', caption: '点「添加小组件」', x: 105, y: 372 },
  { key: 'done', caption: '豆卷住进来啦', x: 60, y: 110 },
] as const)
export type DemoStep = (typeof DEMO_STEPS)[number]
export const DEMO_STEP_MS = 520
