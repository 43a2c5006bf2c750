import { menuItemOf } from '@/api/menu'
import type { WritingPhoto } from '@/api/writing'
import { fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'

// A post as the reader trusts it: every field is there, and ids are texts.

export type Author = ReturnType<typeof authorOf>
export type Remark = ReturnType<typeof commentOf>
export type Care = ReturnType<typeof careOf>
export type Post = ReturnType<typeof postOf>

const countOf = (value: unknown) => numberOf(value) ?? 0

function authorOf(value: unknown) {
  const { id, name, persona, tag, avatar, avatar_url } = fieldsOf(value)
  const { initial, seed } = fieldsOf(avatar)
  return {
    id: textOf(id),
    name: textOf(name),
    persona: textOf(persona),
    tag: textOf(tag),
    avatar: { initial: textOf(initial), seed: textOf(seed) },
    avatar_url: textOf(avatar_url),
  }
}

export function commentOf(value: unknown) {
  const { id, parent_id, body, is_ai, author } = fieldsOf(value)
  return {
    id: textOf(id),
    parent_id: textOf(parent_id || ''),
    body: textOf(body),
    is_ai: Boolean(is_ai),
    author: authorOf(author),
  }
}

/** Each id once: a comment that came twice could be its own answer. */
export const eachOnce = (comments: Remark[]): Remark[] => [
  ...new Map(comments.filter(({ id }) => id).map((comment) => [comment.id, comment])).values(),
]

function photoOf(value: unknown): WritingPhoto {
  const { id, url, caption, width, height, tilt } = fieldsOf(value)
  return {
    id: textOf(id),
    url: textOf(url),
    caption: textOf(caption),
    width: countOf(width),
    height: countOf(height),
    tilt: numberOf(tilt) ?? undefined,
  }
}

function careOf(value: unknown) {
  const { kind, line, item, action } = fieldsOf(value)
  return {
    kind: textOf(kind),
    line: textOf(line),
    item: menuItemOf(item),
    action: isFields(action) ? { label: textOf(action.label), say: textOf(action.say) } : null,
  }
}

export function postOf(value: unknown) {
  const post = fieldsOf(value)
  return {
    id: textOf(post.id),
    title: textOf(post.title),
    body: textOf(post.body),
    excerpt: textOf(post.excerpt),
    chars: countOf(post.chars),
    created_at: textOf(post.created_at),
    photos: listOf(post.photos).map(photoOf),
    photo_count: countOf(post.photo_count),
    author: authorOf(post.author),
    is_ai: Boolean(post.is_ai),
    mine: Boolean(post.mine),
    liked: Boolean(post.liked),
    likes: countOf(post.likes),
    ai_likes: countOf(post.ai_likes),
    readers_today: countOf(post.readers_today),
    ai_notice: textOf(post.ai_notice),
    share_url: textOf(post.share_url),
    comments: eachOnce(listOf(post.comments).map(commentOf)),
    care: isFields(post.doujuan_care) ? careOf(post.doujuan_care) : null,
  }
}
