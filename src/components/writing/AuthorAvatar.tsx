import type { PostAuthor } from '@/api/writing'
import { Avatar } from '@/components/basic/Avatar'

/** The picture of whoever wrote a post or a comment. An AI never shows a photo. */
export function AuthorAvatar({ author, ai, size }: { author?: PostAuthor | null; ai?: boolean; size: number }) {
  return (
    <Avatar
      size={size}
      initial={author?.avatar?.initial || author?.name}
      seed={author?.avatar?.seed || author?.id || author?.name}
      uri={ai ? null : author?.avatar_url}
      ai={ai}
    />
  )
}
