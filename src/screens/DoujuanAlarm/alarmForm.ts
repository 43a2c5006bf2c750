import {
  type AlarmPatch,
  type AlarmPlan,
  type AlarmResult,
  applyAlarm,
  DEFAULTS,
  hasError,
  loadAlarm,
} from '@/companion/alarms/alarmPlan/alarmPlan'
import { createStore } from '@/lib/store'

export interface AlarmFormState {
  plan: AlarmPlan
  status: string
  /** The status tells of something that went wrong. */
  trouble: boolean
}

/** One step up or down. Beyond either end it goes on at the other. */
export function stepped(value: number, by: number, max: number): number {
  const next = value + by
  return next > max ? 0 : next < 0 ? max : next
}

const messagesOf = ({ errors = [] }: AlarmResult) => errors.map(({ message }) => message).join('；')

function statusOf(result: AlarmResult): string {
  const { bedOn, wakeOn } = result
  if (hasError(result, 'permission')) return '手机没给通知权限，去系统设置里打开「岚禾」的通知再来。'
  if (result.errors?.length) {
    return `${messagesOf(result)}。现在的状态：睡觉提醒${bedOn ? '已开' : '未开'}，叫醒${wakeOn ? '已开' : '未开'}。`
  }
  return bedOn || wakeOn ? '已记住，到点豆卷叫你。' : '提醒都关了，一条都不弹。'
}

/** What the screen shows: each change at once, and then what the phone really holds. */
export function createAlarmForm() {
  const state = createStore<AlarmFormState>({ plan: DEFAULTS, status: '', trouble: false })
  let calls = 0

  /** An older call's answer would turn the dials back under the user's finger. */
  async function show(call: Promise<AlarmResult>, statusFor: (result: AlarmResult) => string) {
    const mine = ++calls
    const result = await call
    if (mine === calls) state.set({ plan: result, status: statusFor(result), trouble: Boolean(result.errors?.length) })
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    open: () => show(loadAlarm(), messagesOf),
    change(patch: AlarmPatch) {
      state.update((now) => ({ ...now, plan: { ...now.plan, ...patch } }))
      return show(applyAlarm(patch), statusOf)
    },
  }
}
