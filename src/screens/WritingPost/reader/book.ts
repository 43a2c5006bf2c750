import { createStore } from '@/lib/store'
import { pageForOffset, type ReadingPage } from '@/services/writing/pagination'
import { pagesOf, type Size } from './layout'
import type { Post } from './post'

export type Book = ReturnType<typeof createBook>

interface State {
  pages: ReadingPage[]
  size: Size
  index: number
}

const sameOffsets = (one: ReadingPage[], other: ReadingPage[]) =>
  one.length === other.length && one.every((page, index) => page.offset === other[index]?.offset)

/** The pages of a post, and which of them lies open. */
export function createBook() {
  const state = createStore<State>({ pages: [], size: { width: 0, height: 0 }, index: 0 })
  /** The first character of the page that was last turned to. New pages don't move it: it would creep backwards. */
  let place = 0
  let laidOut = { body: '', rest: '' }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    /** Does nothing for a post that was only liked or commented on. */
    layOut(post: Pick<Post, 'body' | 'photos'>, size: Size) {
      const wanted = { body: post.body, rest: JSON.stringify([post.photos, size]) }
      if (wanted.body === laidOut.body && wanted.rest === laidOut.rest) return
      laidOut = wanted
      const pages = pagesOf(post, size)
      state.update((before) => {
        const stays = before.pages.length === 0 || sameOffsets(before.pages, pages)
        return { pages, size, index: stays ? before.index : pageForOffset(pages, place) }
      })
    },

    show(index: number) {
      const now = state.getSnapshot()
      const page = now.pages[index]
      if (!page || index === now.index) return
      place = page.offset
      state.set({ ...now, index })
    },
  }
}
