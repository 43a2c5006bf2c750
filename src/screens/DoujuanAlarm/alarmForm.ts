import {
  type AlarmPatch,
  type AlarmPlan,
  type AlarmResult,
  applyAlarm,
  DEFAULTS,
  hasError,
  loadAlarm,
} from '@/companion/alarms/alarmPlan/alarmPlan'
import { ALARM_CHANNEL } from '@/constants/notificationKinds'
import { createStore } from '@/lib/store'
import { channelMutedLine, channelOffLine, NOT_PERMITTED, silencedLine } from '@/services/reminders/byKind'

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

const CHANNEL_OFF = channelOffLine(ALARM_CHANNEL)
const SILENCED = [NOT_PERMITTED, CHANNEL_OFF, channelMutedLine(ALARM_CHANNEL)]
const isSilenced = (status: string) => SILENCED.includes(status)

const messagesOf = ({ errors = [] }: AlarmResult) => errors.map(({ message }) => message).join('；')

function statusOf(result: AlarmResult): string {
  const { bedOn, wakeOn } = result
  if (hasError(result, 'permission')) return NOT_PERMITTED
  if (hasError(result, 'channel')) return CHANNEL_OFF
  if (result.errors?.length) {
    return `${messagesOf(result)}。现在的状态：睡觉提醒${bedOn ? '已开' : '未开'}，叫醒${wakeOn ? '已开' : '未开'}。`
  }
  return bedOn || wakeOn ? result.muted || '已记住，到点豆卷叫你。' : '提醒都关了，一条都不弹。'
}

/** What the screen shows: each change at once, and then what the phone really holds. */
export function createAlarmForm() {
  const state = createStore<AlarmFormState>({ plan: DEFAULTS, status: '', trouble: false })
  let calls = 0
  let changing = false

  const show = (result: AlarmResult, status: string) =>
    state.set({ plan: result, status, trouble: isSilenced(status) || Boolean(result.errors?.length) })

  async function load() {
    const mine = ++calls
    const result = await loadAlarm()
    const silenced = await silencedLine(...(result.bedOn || result.wakeOn ? [ALARM_CHANNEL] : []))
    if (mine === calls) show(result, silenced || messagesOf(result))
  }

  /** Call this when the screen is on top: the plan may have changed elsewhere. A running change shows it anyway. */
  async function open() {
    if (!changing) await load()
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    open,
    /** Call this when the app is back in front: notifications may have been allowed or forbidden in the settings. */
    async back() {
      const silenced = await silencedLine(ALARM_CHANNEL)
      const { status } = state.getSnapshot()
      if (silenced ? silenced !== status : isSilenced(status)) await open()
    },
    async change(patch: AlarmPatch) {
      const mine = ++calls
      changing = true
      state.update((now) => ({ ...now, plan: { ...now.plan, ...patch } }))
      const result = await applyAlarm(patch)
      // An older answer would turn the dials back under the user's finger.
      if (mine !== calls) return
      changing = false
      if (result.errors) show(result, statusOf(result))
      // Without `errors`, a newer change from elsewhere carries this one out as well: loading waits for both.
      else await load()
    },
  }
}
