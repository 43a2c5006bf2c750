import { getSlimRemind, type SlimRemindState, setSlimRemind } from '@/companion/coach/slimRemind'
import { ALARM_CHANNEL } from '@/constants/notificationKinds'
import { isFields } from '@/lib/shape'
import { createStore } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import { silencedLine } from '@/services/reminders/byKind'

export const REMIND_TIMES = [
  { hour: 6, minute: 30 },
  { hour: 7, minute: 0 },
  { hour: 7, minute: 30 },
  { hour: 8, minute: 0 },
]

export const remindsAt = (state: SlimRemindState | null, hour: number, minute: number) =>
  state?.on === true && state.hour === hour && state.minute === minute

/** The weigh-in reminder as it is stored, never as it was asked for. */
export function createReminder() {
  const state = createStore<(SlimRemindState & { silenced: string }) | null>(null)
  async function read() {
    const reminder = await getSlimRemind()
    state.set(reminder && { ...reminder, silenced: await silencedLine(...(reminder.on ? [ALARM_CHANNEL] : [])) })
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    read,
    async set(on: boolean, hour: number, minute: number) {
      const result = await setSlimRemind(on, hour, minute)
      if (isFields(result)) void dialogs.show({ title: '没关掉', message: '原来那个提醒撤不下来，过会儿再点一次。' })
      await read()
    },
  }
}
