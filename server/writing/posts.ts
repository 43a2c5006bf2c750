import { bjDate } from '@/lib/bjDate'
import { Refusal } from '../http'
import { blockedBetween } from '../routes/member/social'
import { SEED_PHOTO_PATH } from '../seed/reviews'
import { partsOf, type Shot } from '../seed/shots'
import { type Letter, readLetters } from '../seed/writing'
import { keptFor, type Member, type World } from '../world'
import { answerPost } from './commenters'
import { photosOf, type ShownPhoto, TILTS } from './photos'
import { anyoneById } from './writers'

// What has been published: letters, single chapters and whole books.

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS

export interface Comment {
  id: string
  /** By which a sender who got no answer repeats it. */
  opId?: string
  parentId: string | null
  /** Here and in a post's lists: a writer's id or an AI commenter's key. */
  by: string
  body: string
  /** An AI commenter's comment may be dated ahead; `commentsOn` gives those that can be seen by now. */
  createdAt: number
}

interface Written {
  author: Member
  title: string
  body: string
  lang: string
  topic: string
  photos: ShownPhoto[]
  /** null for a letter. */
  book:
    | { title: string; whole: true; chapters_count: number }
    | { title: string; chapter_idx: number; chapter_title: string }
    | null
}

export interface Post extends Written {
  id: string
  /** No two posts share one: it is the feed's cursor. */
  createdAt: number
  likedBy: string[]
  favedBy: string[]
  /** The day on which each reader last opened it. */
  readOn: Map<string, string>
  comments: Comment[]
}

function bookOf({ title, book, chapter, chapters }: Letter): Post['book'] {
  if (chapters) return { title, whole: true, chapters_count: chapters }
  return book ? { title: book, chapter_idx: chapter, chapter_title: title } : null
}

function seeded(world: World, letter: Letter, now: number): Post {
  const { id, title, body, lang, topic, likedBy } = letter
  const author = anyoneById(world, letter.by)
  if (!author) throw new Error(`The letter ${id} is by nobody`)
  const createdAt = now - letter.hoursAgo * HOUR_MS
  const photos = letter.photos.map(([shot = '', caption = ''], index) => {
    const { w, h } = partsOf(shot as Shot)
    return { id: shot, url: `${SEED_PHOTO_PATH}/${shot}.jpg`, caption, width: w, height: h, tilt: TILTS[index] ?? 0 }
  })
  const comments = letter.comments.map(({ depth, name, words }, index, all) => {
    const parent = all.slice(0, index).findLastIndex((earlier) => earlier.depth < depth)
    const parentId = parent < 0 ? null : `${id}-${parent}`
    return { id: `${id}-${index}`, parentId, by: name, body: words, createdAt: createdAt + (index + 1) * 7 * MINUTE_MS }
  })
  const readOn = new Map(likedBy.map((reader) => [reader, bjDate(now)]))
  const book = bookOf(letter)
  return { id, author, title, body, lang, topic, photos, book, createdAt, likedBy, favedBy: [], readOn, comments }
}

const seededIn = keptFor<World, Post[]>((world) => {
  const now = world.now()
  return readLetters().map((letter) => seeded(world, letter, now))
})

const publishedIn = keptFor<World, Post[]>(() => [])

/** What members published, newest first. A deleted account's posts are gone with it. */
export const postsOf = (world: World): Post[] =>
  publishedIn(world).filter(({ author }) => world.members.get(author.id) === author)

/** The seeded ones too, newest first. */
export const everyPost = (world: World): Post[] => [...postsOf(world), ...seededIn(world)]

export const hiddenFrom = (world: World, reader: Member | null, writerId: string): boolean =>
  reader !== null && blockedBetween(world, reader.id, writerId)

/** Those that may be listed for this reader. */
export const postsFor = (world: World, reader: Member | null): Post[] =>
  everyPost(world).filter(({ author }) => !hiddenFrom(world, reader, author.id))

export const postsBy = (world: World, author: Member): Post[] =>
  everyPost(world).filter((post) => post.author === author)

/** Ignores blocks: any guest may read the post, and whoever blocks its author in mid-letter can read on. */
export function postById(world: World, id: string | undefined): Post {
  const post = everyPost(world).find((post) => post.id === id)
  if (!post) throw new Refusal(404, '这封信不在了', 'NO_POST')
  return post
}

export function addPost(world: World, written: Written): Post {
  const createdAt = Math.max(world.now(), (publishedIn(world)[0]?.createdAt ?? 0) + 1)
  const post = {
    ...written,
    id: world.newId('p'),
    createdAt,
    likedBy: [],
    favedBy: [],
    readOn: new Map(),
    comments: [],
  }
  publishedIn(world).unshift(post)
  answerPost(world, post)
  return post
}

export function deletePost(world: World, member: Member, id: string | undefined) {
  const post = postById(world, id)
  if (post.author !== member) throw new Refusal(403, '只能删自己写的', 'NOT_MINE')
  publishedIn(world).splice(publishedIn(world).indexOf(post), 1)
  for (const photo of post.photos) photosOf(world).delete(photo.id)
}
