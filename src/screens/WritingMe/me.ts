import { errorText } from '@/lib/errorText'
import { createStore } from '@/lib/store'
import { cutText } from '@/lib/text'
import { type Profile, profileIn } from './profile'

export interface Edits {
  nickname: string
  bio: string
}

interface Form extends Edits {
  /** Opened before the profile had arrived: an empty field then means "unknown", not "erase it". */
  blind: boolean
}

interface State {
  profile: Profile | null
  error: string
  refreshing: boolean
  /** While the edit sheet is open. */
  form: Form | null
  saving: boolean
}

interface Effects {
  read(): Promise<unknown>
  write(patch: Partial<Edits>): Promise<unknown>
  tell(title: string, message: string): void
}

const POLL_MS = 30_000
const LONGEST_NAME = 20

function patchOf({ nickname: typed, bio, blind }: Form): Partial<Edits> {
  const nickname = cutText(typed.trim(), LONGEST_NAME)
  return blind ? { ...(nickname && { nickname }), ...(bio.trim() && { bio }) } : { nickname, bio }
}

export type Me = ReturnType<typeof createMe>

/** One member's own page in the square. Loads may overlap; the answer that comes last is shown. */
export function createMe({ read, write, tell }: Effects) {
  const state = createStore<State>({ profile: null, error: '', refreshing: false, form: null, saving: false })
  const set = (part: Partial<State>) => state.update((now) => ({ ...now, ...part }))
  /** Counts the sheet's openings: a slow save ends only its own wait. */
  let opening = 0

  async function load() {
    set({ error: '' })
    try {
      set({ profile: profileIn(await read()), refreshing: false })
    } catch (error) {
      set({ error: errorText(error, '没拉到，下拉再试'), refreshing: false })
    }
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    /** The page has come to the front. `fresh`: AI commenters are expected. The returned function ends the watch. */
    watch(fresh: boolean): () => void {
      void load()
      const timer = fresh ? setInterval(load, POLL_MS) : undefined
      return () => clearInterval(timer)
    },

    refresh() {
      set({ refreshing: true })
      return load()
    },

    openForm() {
      const { profile } = state.getSnapshot()
      const nickname = profile?.nickname || profile?.name || ''
      opening++
      set({ form: { nickname, bio: profile?.bio ?? '', blind: !profile }, saving: false })
    },

    edit: (part: Partial<Edits>) => state.update((now) => ({ ...now, form: now.form && { ...now.form, ...part } })),
    closeForm: () => set({ form: null }),

    async save() {
      const { form, saving } = state.getSnapshot()
      if (!form || saving) return
      const own = opening
      set({ saving: true })
      try {
        set({ profile: profileIn(await write(patchOf(form))) })
        // What was typed since is not saved yet.
        if (form === state.getSnapshot().form) set({ form: null })
      } catch (error) {
        tell('没改成', errorText(error))
      }
      if (own === opening) set({ saving: false })
    },
  }
}
