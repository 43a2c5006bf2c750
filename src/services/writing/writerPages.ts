import {
  type AgentProfile,
  type AuthorProfile,
  type FollowReply,
  type MyWritingSummary,
  type PostSummary,
  writingAgent,
  writingAuthor,
  writingFollow,
  writingMe,
} from '@/api/writing'
import { INCOMPLETE, ToldError } from '@/lib/errorText'
import { type Fields, fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'
import { toggled } from '@/lib/toggled'

// What the pages about one writer show, shaped so that no reply can break their drawing.

const fieldsAs =
  <T>(shape: (value: unknown) => T) =>
  <Key extends string>(value: unknown, ...keys: Key[]) =>
    Object.fromEntries(keys.map((key) => [key, shape(fieldsOf(value)[key])])) as Record<Key, T>

export const texts = fieldsAs(textOf)
/** A count that the server leaves out stays absent: it is not shown as 0. */
export const counts = fieldsAs((value) => numberOf(value) ?? undefined)

/** The entries of a list that can be opened. */
export const named = (list: unknown, by = 'id'): Fields[] =>
  listOf(list)
    .map(fieldsOf)
    .filter((entry) => textOf(entry[by]))

export function present(record: unknown): Fields {
  if (!isFields(record)) throw new ToldError(INCOMPLETE)
  return record
}

const faceOf = (someone: unknown) => ({
  ...texts(someone, 'name'),
  avatar: texts(fieldsOf(someone).avatar, 'initial', 'seed'),
})

const postsOf = (list: unknown): PostSummary[] =>
  named(list).map(({ book, author, ...post }) => ({
    ...texts(post, 'id', 'title', 'excerpt', 'created_at'),
    ...counts(post, 'photo_count', 'readers_today', 'likes', 'comments', 'ai_comments'),
    is_ai: Boolean(post.is_ai),
    author: { ...faceOf(author), ...texts(author, 'id', 'avatar_url') },
    book: isFields(book)
      ? {
          ...texts(book, 'title', 'chapter_title'),
          ...counts(book, 'chapters_count', 'chapter_idx'),
          whole: Boolean(book.whole),
        }
      : null,
  }))

const followersOf = (record: FollowReply | Fields): FollowReply => ({
  ...counts(record, 'followers', 'followers_human', 'followers_ai'),
  following: Boolean(record.following),
})

export async function loadAuthor(id: string): Promise<AuthorProfile> {
  const author = present((await writingAuthor(id)).author)
  return {
    ...texts(author, 'id', 'name', 'avatar_url'),
    ...counts(author, 'posts_count', 'recipients'),
    ...followersOf(author),
    mine: Boolean(author.mine),
    ai_followers: named(author.ai_followers, 'key').map((agent) => ({ ...faceOf(agent), ...texts(agent, 'key') })),
    posts: postsOf(author.posts),
  }
}

export const toggleFollow = async (id: string, following: boolean): Promise<FollowReply> =>
  followersOf(await toggled({ id, field: 'following', wasOn: following, press: writingFollow, look: loadAuthor }))

export async function loadAgent(key: string): Promise<AgentProfile> {
  const agent = present((await writingAgent(key)).agent)
  return {
    ...faceOf(agent),
    ...texts(agent, 'label', 'bio', 'ai_notice'),
    interests: listOf(agent.interests).map(textOf).filter(Boolean),
    commented_posts: postsOf(agent.commented_posts),
  }
}

export async function loadOwnPage(): Promise<MyWritingSummary> {
  const me = await writingMe()
  return {
    ...texts(me, 'nickname', 'display_name'),
    ...counts(me, 'posts', 'drafts', 'recipients', 'followers_human', 'followers_ai', 'following_count'),
    drafts_list: named(me.drafts_list).map((draft) => ({
      ...texts(draft, 'id', 'kind', 'title', 'body', 'book_title', 'updated_at', 'last_spoken_at'),
      ...counts(draft, 'chars', 'chapters_count', 'published_chapters'),
    })),
    posts_list: postsOf(me.posts_list),
  }
}
