import { type ExecReceipt, execPayloadOf, isExecAction } from '@/companion/honesty/receipts'
import { type Fields, textOf } from '@/lib/shape'
import { shortened } from '@/lib/shortened'
import { GUEST, type Identity } from '@/services/account/identity'

// The server does not see what the phone did with its actions. This short memory goes with every
// request, so that the next reply can be truthful about the last few minutes.

export interface RecentAction {
  name: string
  ok: boolean
  label: string
  /** ISO time. */
  at: string
}

type Noted = Omit<RecentAction, 'at'> & { at: number }

const WINDOW_MS = 15 * 60_000
const MOST = 6

export const VOICE_ZH = { boy: '男孩', girl: '女孩' } as const

const REASONS = new Map([
  ['permission', '没通知权限'],
  ['denied', '没通知权限'],
  ['no_permission', '没通知权限'],
  ['write', '手机里存不进去'],
  ['offline', '没网'],
  ['cancelled', '主人取消了'],
  ['not_installed', '手机上没装这个 App'],
  ['overtaken', '被后面那句改掉了'],
])

/** The first of the values that holds a text, on one line and cut short. */
function short(length: number, ...values: unknown[]): string {
  const text = (values.map(textOf).find(Boolean) ?? '').replace(/\s+/g, ' ').trim()
  return shortened(text, length)
}

const LABELS = new Map<string, (args: Fields, result: Fields) => string>(
  Object.entries({
    set_alarm: (args, result) => {
      const what = args.kind === 'bed' || result.kind === 'bed' ? '睡前提醒' : '叫起床'
      return `定${what} ${short(8, args.time, result.time)}`.trim()
    },
    cancel_alarm: ({ kind }) => `取消${kind === 'bed' ? '睡前提醒' : kind === 'wake' ? '叫起床' : '闹钟'}`,
    remember_note: (args, result) => `记事「${short(12, args.title, result.title)}」`,
    forget_note: (args) => `删记事「${short(12, args.title)}」`,
    log_weight: () => '记体重',
    log_meal: () => '记一顿饭',
    mark_workout_done: () => '记练完',
    set_goal: () => '改身体目标',
    pause_coaching: () => '暂停陪练',
    resume_coaching: () => '恢复陪练',
    set_city: (args, result) => `把城市记成${short(8, args.city, result.city)}`,
    phone_sms: () => '打开短信（内容填好）',
    phone_call: () => '打开拨号',
    shop_search: (args) => `打开购物搜「${short(10, args.query, args.keyword)}」`,
    navigate_to: (args) => `打开导航去${short(10, args.place, args.dest, args.to)}`,
    open_app: (args) => `打开${short(8, args.app, args.name, 'App')}`,
  } satisfies Record<string, (args: Fields, result: Fields) => string>),
)

const labelFor = (tool: string, args: Fields = {}, result: Fields = {}): string =>
  LABELS.get(tool)?.(args, result) ?? (tool || '一件事')

/** A code that has no phrase would mean nothing to the model, and is left out. */
function failed(label: string, reason: string): string {
  const why = REASONS.get(reason) ?? (/[\u4e00-\u9fa5]/.test(reason) ? short(14, reason) : '')
  return why ? `${label}没成：${why}` : `${label}没成`
}

const lists = new Map<Identity, Noted[]>()

const youngerOnes = (identity: Identity, now: number) =>
  (lists.get(identity || GUEST) ?? []).filter(({ at }) => now - at < WINDOW_MS)

export function noteAction(
  identity: Identity,
  { name, ok = true, label, reason = '' }: { name: string; ok?: boolean; label: string; reason?: string },
  at = Date.now(),
): void {
  if (!label) return
  const noted = { name, ok, label: ok ? label : failed(label, reason), at }
  lists.set(identity || GUEST, [...youngerOnes(identity, at), noted].slice(-MOST))
}

/** `actions`: all of a reply's. The receipts come in their order, one for each action that the executor runs. */
export function noteReceipts(
  identity: Identity,
  actions: readonly unknown[],
  receipts: readonly ExecReceipt[],
  at = Date.now(),
): void {
  actions.filter(isExecAction).forEach((action, index) => {
    const receipt = receipts[index]
    // A replayed action was noted when it first ran.
    if (!receipt || receipt.replay) return
    const { tool, args, result } = execPayloadOf(action)
    const name = tool || receipt.tool
    const ok = receipt.ok && !receipt.superseded
    const reason = receipt.superseded ? '被后面那下改掉了' : receipt.reason
    noteAction(identity, { name, ok, label: labelFor(name, args, result), reason }, at)
  })
}

/** Oldest first. */
export const recentActionsFor = (identity: Identity, now = Date.now()): RecentAction[] =>
  youngerOnes(identity, now).map((noted) => ({ ...noted, at: new Date(noted.at).toISOString() }))
