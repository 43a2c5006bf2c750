import { fetchBlockedUsers, unblockSocialUser } from '@/api/community'
import { bjDateTime } from '@/lib/bjDate'
import { errorText } from '@/lib/errorText'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { createStore } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import { attempt, tell } from '@/services/asking'

export interface Blocked {
  id: string
  name: string
  /** Day and time, as the page shows them. */
  since: string
}

const blockedOf = (users: unknown): Blocked[] =>
  listOf(users)
    .map(fieldsOf)
    .map(({ id, name, blocked_at }) => ({ id: textOf(id), name: textOf(name), since: bjDateTime(textOf(blocked_at)) }))
    .filter(({ id }) => id !== '')

/** One member's list. Another member gets another: a failed read must not leave the first one's names standing. */
export function createBlockList() {
  const state = createStore({ users: [] as Blocked[], loading: true })

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    /** Reads the list; the returned function drops an answer that is still on its way. */
    load(): () => void {
      let wanted = true
      state.update((now) => ({ ...now, loading: true }))
      fetchBlockedUsers().then(
        ({ users }) => wanted && state.set({ users: blockedOf(users), loading: false }),
        (error) => {
          if (!wanted) return
          state.update((now) => ({ ...now, loading: false }))
          tell('加载失败', errorText(error))
        },
      )
      return () => {
        wanted = false
      }
    },

    async confirmUnblock({ id, name }: Blocked): Promise<void> {
      const answer = await dialogs.show({
        title: '解除拉黑',
        message: `确认解除对 ${name} 的拉黑？解除后，你们可以再次看到彼此的直播咨询和牧场好友状态。`,
        buttons: [{ text: '取消', style: 'cancel' }, { text: '解除拉黑' }],
      })
      if (answer !== 1 || !(await attempt('操作失败', () => unblockSocialUser(id)))) return
      state.update((now) => ({ ...now, users: now.users.filter((user) => user.id !== id) }))
    },
  }
}
