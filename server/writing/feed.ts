import { bjDate } from '@/lib/bjDate'
import { type Fields, listOf, numberOf, textOf } from '@/lib/shape'
import { keptFor, type Member, type World } from '../world'
import { isLate } from './care'
import { marksOn } from './discussion'
import { type Post, postsFor } from './posts'
import { summaryOf } from './postViews'
import { writerOf } from './writers'

// The lists of posts that a reader is offered, and what the reader has read.

const PAGE = 20
const LARGEST_PAGE = 50
const RECOMMENDED = 3
const BEDTIME_TOPIC = '睡前'

/** Ids of posts: those that are no news in the inbox, and those read to the end. */
const readingOf = keptFor((_member: Member) => ({ seen: new Set<string>(), finished: new Set<string>() }))

function pageOf(world: World, posts: Post[], reader: Member | null, { before, limit }: Fields) {
  const size = Math.min(Math.max(Math.floor(numberOf(limit) ?? PAGE), 1), LARGEST_PAGE)
  const older = before ? posts.filter(({ createdAt }) => createdAt < Date.parse(textOf(before))) : posts
  const page = older.slice(0, size).map((post) => summaryOf(world, post, reader))
  return { posts: page, next_before: older.length > size ? (page.at(-1)?.created_at ?? null) : null }
}

/** The best liked that the reader has not finished; late at night, bedtime stories before them. */
function recommendedFor(world: World, reader: Member | null, hour: number): Post[] {
  const suits = (post: Post) => Number(isLate(hour * 60) && post.topic === BEDTIME_TOPIC)
  const likes = (post: Post) => marksOn(world, post, null).likes
  return postsFor(world, reader)
    .filter((post) => !reader || (post.author !== reader && !readingOf(reader).finished.has(post.id)))
    .sort((one, other) => suits(other) - suits(one) || likes(other) - likes(one))
    .slice(0, RECOMMENDED)
}

export function feedFor(world: World, reader: Member | null, query: Fields) {
  const recommended = query.before ? [] : recommendedFor(world, reader, numberOf(query.h) ?? 12)
  return {
    recommended: recommended.map((post) => summaryOf(world, post, reader)),
    ...pageOf(world, postsFor(world, reader), reader, query),
  }
}

const receivedBy = (world: World, member: Member) =>
  postsFor(world, member).filter(({ author }) => writerOf(member).follows.has(author.id))

export const followingFeed = (world: World, member: Member, query: Fields) =>
  pageOf(world, receivedBy(world, member), member, query)

/** The letters of those whom the member follows, until they are opened or marked as seen. */
export function inboxOf(world: World, member: Member) {
  const unseen = receivedBy(world, member).filter(({ id }) => !readingOf(member).seen.has(id))
  return { unread: unseen.length, posts: unseen.map((post) => summaryOf(world, post, member)) }
}

/** All of them when none are named. */
export function markSeen(world: World, member: Member, ids: unknown) {
  const named = new Set(listOf(ids).map(textOf))
  for (const { id } of receivedBy(world, member)) {
    if (ids === undefined || named.has(id)) readingOf(member).seen.add(id)
  }
}

/** A guest is known by the phone's client id. */
export function noteRead(world: World, post: Post, reader: Member | null, { completed, cid }: Fields) {
  post.readOn.set(reader?.id ?? `guest ${textOf(cid)}`, bjDate(world.now()))
  if (!reader) return
  readingOf(reader).seen.add(post.id)
  if (completed === true) readingOf(reader).finished.add(post.id)
}
