import { type MyWritingSummary, writingExport, writingMyProfile, writingSetNickname } from '@/api/writing'
import { errorText, INCOMPLETE, ToldError } from '@/lib/errorText'
import { textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'
import { cutText } from '@/lib/text'
import { outbox } from '@/services/writing/outbox/outbox'
import { loadOwnPage } from '@/services/writing/writerPages'

const LONGEST_NAME = 20

interface State {
  summary: MyWritingSummary | null
  /** The text of the name field. */
  nickname: string
  saving: boolean
  avatarUrl: string | null
}

interface Effects {
  tell(title: string, message: string): void
  share(text: { text: string; title: string }): Promise<unknown>
}

export type Mine = ReturnType<typeof createMine>

/** One writer's own page. */
export function createMine({ tell, share }: Effects) {
  const state = createStore<State>({ summary: null, nickname: '', saving: false, avatarUrl: null })
  const set = (part: Partial<State>) => state.update((now) => ({ ...now, ...part }))
  let exporting = false

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    type: (nickname: string) => set({ nickname }),

    /** The returned function drops the answers that are still to come. */
    load(): () => void {
      let wanted = true
      const untouched = stillSame(() => state.getSnapshot().nickname)
      let last: Promise<unknown> = loadOwnPage().then(
        (summary) => wanted && set({ summary, ...(untouched() && { nickname: textOf(summary.nickname) }) }),
        (error) => wanted && tell('没拉到', errorText(error)),
      )
      writingMyProfile().then(
        (profile) => wanted && set({ avatarUrl: textOf(profile.avatar_url) || null }),
        () => {},
      )
      // What was written last may still have been on its way. By now someone may be typing a name, so that stays.
      const stop = outbox.onArrival(() => {
        last = last.then(loadOwnPage).then(
          (summary) => wanted && set({ summary }),
          () => {},
        )
      })
      return () => {
        wanted = false
        stop()
      }
    },

    async saveNick() {
      const { nickname, saving } = state.getSnapshot()
      const name = cutText(nickname.trim(), LONGEST_NAME)
      if (!name || saving) return
      set({ saving: true })
      try {
        await writingSetNickname(name)
        // The new name is saved by now, whether or not the page can be read again.
        const read = await loadOwnPage().catch(() => null)
        const summary = read ?? { ...state.getSnapshot().summary, nickname: name, display_name: name }
        set({ summary })
        tell('好了', `以后大家看到的就是「${summary.display_name || name}」`)
      } catch (error) {
        tell('这个网名不行', errorText(error))
      }
      set({ saving: false })
    },

    async exportAll() {
      // A second tap on a slow network would open a second share sheet.
      if (exporting) return
      exporting = true
      try {
        const { markdown } = await writingExport().finally(() => {
          exporting = false
        })
        if (typeof markdown !== 'string') throw new ToldError(INCOMPLETE)
        await share({ text: markdown, title: '我的文字（岚禾导出）' })
      } catch (error) {
        tell('导出失败', errorText(error))
      }
    },
  }
}
