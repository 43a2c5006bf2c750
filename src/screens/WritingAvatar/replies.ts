import type { AvatarCandidate, AvatarTags } from '@/api/writing'
import { DEFAULT_AVATAR_TAGS } from '@/constants/avatarTags'
import { fieldsOf, listOf, textOf } from '@/lib/shape'

/** A list that the server's reply lacks stays the built-in one. */
export function tagsOf(reply: unknown): AvatarTags {
  const list = (group: keyof AvatarTags) => {
    const given = [...new Set(listOf(fieldsOf(reply)[group]).map(textOf))].filter(Boolean)
    return given.length ? given : DEFAULT_AVATAR_TAGS[group]
  }
  return { gender: list('gender'), era: list('era'), hobbies: list('hobbies'), style: list('style') }
}

/** Ids stay as they came, because they go back to the server. */
export const candidatesOf = (reply: unknown) =>
  listOf(reply).filter(
    (one): one is AvatarCandidate => textOf(fieldsOf(one).id) !== '' && typeof fieldsOf(one).url === 'string',
  )
