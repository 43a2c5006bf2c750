import { writingFeed } from '@/api/writing'
import { scheduleStoriesNudge } from '@/companion/alarms/stories'
import { type Fields, fieldsOf, isFields, listOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'
import { cutText } from '@/lib/text'

// The newest posts: their titles float over the stage, and the reader goes through them in their order.

const PAGE_SIZE = 12
const MOST_TITLES = 20
const LONGEST_TITLE = 28
const UNTITLED = '无题'

export interface FlowingPostItem {
  id: string
  who: string
  text: string
}

export interface Feed {
  titles: FlowingPostItem[]
  queue: string[]
}

const postsIn = (list: unknown) => listOf(list).filter(isFields)

const firstOfEach = <T>(all: T[], keyOf: (one: T) => string): T[] =>
  all.filter((one, index) => keyOf(one) && all.findIndex((other) => keyOf(other) === keyOf(one)) === index)

function titleOf(post: Fields): FlowingPostItem {
  const title = textOf(post.title).trim()
  const text = title && title !== UNTITLED ? title : textOf(post.excerpt).trim()
  return {
    id: textOf(post.id),
    who: textOf(fieldsOf(post.author).name) || '有人',
    text: cutText(text.replace(/\s+/g, ' '), LONGEST_TITLE),
  }
}

export function feedOf({ recommended, posts, items }: Fields): Feed {
  const listed = firstOfEach([...postsIn(recommended), ...postsIn(posts)], (post) => textOf(post.id))
  const floating = (Array.isArray(items) ? postsIn(items) : listed).filter((post) => post.title || post.excerpt)
  return {
    titles: firstOfEach(floating.slice(0, MOST_TITLES).map(titleOf), ({ text }) => text),
    queue: listed.map((post) => textOf(post.id)),
  }
}

export function createFeed(userId: () => string | undefined) {
  const { getSnapshot, subscribe, set } = createStore<Feed>({ titles: [], queue: [] })

  /** When it fails, the titles stay as they were. */
  async function load(): Promise<void> {
    const same = stillSame(userId)
    const page = await writingFeed(undefined, PAGE_SIZE).then(fieldsOf, () => null)
    if (!page || !same()) return
    set(feedOf(page))
    await scheduleStoriesNudge(postsIn(page.posts), userId())
  }

  return { getSnapshot, subscribe, load }
}
