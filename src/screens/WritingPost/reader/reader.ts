import { writingPost, writingRead } from '@/api/writing'
import { markOpened } from '@/companion/alarms/stories'
import { isNight } from '@/constants/nightHours'
import { READING_FONT } from '@/constants/reading'
import { createChanges } from '@/lib/changes'
import { errorText, INCOMPLETE, ToldError } from '@/lib/errorText'
import { keepTrying } from '@/lib/pause'
import { listOf, textOf } from '@/lib/shape'
import { createStore, type Readable } from '@/lib/store'
import { succeeds } from '@/lib/succeeds'
import { createTimers } from '@/lib/timers'
import type { RouteParams, SleepTimer } from '@/services/navigation'
import { nextReadingFont, type ReadingFont } from '@/services/writing/readingFonts'
import { createBook } from './book'
import { mayOffer } from './care'
import { createDiscussion, type DiscussionEffects, isGone } from './discussion'
import { pageSize, type Size } from './layout'
import { type Post, postOf } from './post'

/** The first AI commenters come within these. */
const LOOK_AGAIN_MS = [4000, 12_000]

export type ReaderParams = RouteParams['WritingPost']

interface State {
  post: Post | null
  /** Why there is no letter to show; "" while there is one, also when only a reload fails. */
  error: string
  font: ReadingFont
  night: boolean
  /** The read-aloud bar is shown. */
  listening: boolean
  /** When that was wanted: as the letter opened, or later by a tap. */
  wantedAt: number
  /** The timer that came along from the letter before; it ends with the bar. */
  sleep?: SleepTimer
  careShown: boolean
}

interface Effects extends DiscussionEffects {
  /** Puts the reader of another post in this one's place. */
  replace(params: ReaderParams): void
  /** Whether somebody looks at this post. */
  seen: Readable<boolean>
}

export type Reader = ReturnType<typeof createReader>

/** One post on the screen. `screen` is the window without its safe insets. */
export function createReader(params: ReaderParams, screen: Size, { replace, seen, leave, ...effects }: Effects) {
  const id = textOf(params.id)
  const queue = listOf(params.queue).map(textOf)
  const nextId = queue.includes(id) ? queue[queue.indexOf(id) + 1] : undefined

  const state = createStore<State>({
    post: null,
    error: '',
    font: READING_FONT,
    night: isNight(),
    listening: Boolean(params.autoListen),
    wantedAt: Date.now(),
    sleep: params.sleep,
    careShown: false,
  })
  const timers = createTimers()
  const book = createBook()
  const post = () => state.getSnapshot().post
  const changes = createChanges<Post>()
  let room = screen
  let open = false
  let completed = false
  let careAsked = false
  let stopTrying = () => {}

  const discussion = createDiscussion(id, {
    ...effects,
    post,
    ask,
    reload: load,
    after: timers.after,
    leave: () => open && leave(),
    change(how) {
      const change = changes.note((shown) => ({ ...shown, ...how(shown) }))
      const now = post()
      if (now) set({ post: change(now) })
    },
  })

  function set(part: Partial<State>) {
    if (!open) return
    state.update((now) => ({ ...now, ...part }))
    const now = state.getSnapshot()
    if (now.post) book.layOut(now.post, pageSize(room, now.listening))
    noticeEnd()
  }

  async function ask(): Promise<Post> {
    const loaded = postOf((await writingPost(id)).post)
    if (!loaded.id) throw new ToldError(INCOMPLETE)
    return loaded
  }

  async function tryToLoad(): Promise<boolean> {
    // Unseen, it may be the next letter of a listener. No timer runs on their locked phone, so the second try is at once.
    const answer = ask().catch((error) => {
      if (seen.getSnapshot()) throw error
      return ask()
    })
    try {
      set({ post: await changes.madeTo(answer), error: '' })
      return true
    } catch (error) {
      const gone = isGone(error)
      if (gone || !post()) set({ error: errorText(error) })
      return gone
    }
  }

  function load() {
    if (!open) return
    stopTrying()
    stopTrying = keepTrying(tryToLoad, seen)
  }

  function noticeEnd() {
    const { pages, index } = book.getSnapshot()
    if (index !== pages.length - 1) return
    if (!completed) void succeeds(writingRead(id, true))
    completed = true
    const care = post()?.care
    if (!care || careAsked) return
    careAsked = true
    void mayOffer(care).then((careShown) => set({ careShown }))
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    book,
    discussion,
    reload: load,

    /** Gives the function that closes it. */
    open(): () => void {
      open = true
      const stopWatching = book.subscribe(noticeEnd)
      load()
      void succeeds(writingRead(id, false))
      void markOpened(id)
      if (params.justPublished) for (const ms of LOOK_AGAIN_MS) timers.after(ms, load)
      return () => {
        open = false
        stopTrying()
        stopWatching()
        timers.clear()
      }
    },

    resize(to: Size) {
      room = to
      set({})
    },

    /** For the bar, at the end of the letter. Both are absent when no letter follows. */
    nextId,
    onNext: nextId ? (sleep?: SleepTimer) => replace({ id: nextId, queue, autoListen: true, sleep }) : undefined,

    listen: (listening: boolean) => set({ listening, wantedAt: Date.now(), sleep: undefined }),
    nextFont: () => set({ font: nextReadingFont(state.getSnapshot().font) }),
    toggleNight: () => set({ night: !state.getSnapshot().night }),
    hideCare: () => set({ careShown: false }),
  }
}
