/*
 * Rebuilds an untyped reply as a `Profile`, copying named fields and leaving the rest behind.
 * `profileIn` is the way in and hands the card lists and the membership to the helpers. The `me`
 * store calls it on the answers to both reading and writing, and turns what it throws into a
 * message.
 */
import type { SquareCard, SquareProfile } from '@/api/writing'
import { fieldsOf, isFields, textOf } from '@/lib/shape'
import { counts, named, present, texts } from '@/services/writing/writerPages'

/**
 * A cover without a URL becomes null, which makes `Grid` draw a coloured tile instead.
 */
const cardsOf = (list: unknown): SquareCard[] =>
  named(list).map(({ cover, author, ...card }) => ({
    ...texts(card, 'id', 'title', 'excerpt', 'created_at'),
    ...counts(card, 'tone', 'ai_comments', 'human_comments', 'likes'),
    just_published: Boolean(card.just_published),
    coming: Boolean(card.coming),
    cover: textOf(fieldsOf(cover).url) ? { ...texts(cover, 'url'), ...counts(cover, 'w', 'h') } : null,
    author: { ...texts(author, 'name'), ai: Boolean(fieldsOf(author).ai) },
  }))

/**
 * Null hides the member strip, and a null coupon leaves out its third box.
 */
const memberOf = (member: unknown): SquareProfile['member'] =>
  isFields(member)
    ? {
        ...counts(member, 'points', 'discount_rate'),
        coupon: isFields(member.coupon) ? texts(member.coupon, 'name', 'text') : null,
      }
    : null

/** The writer's record in a reply, shaped so that nothing in it can break the page. Throws when there is none. */
export function profileIn(reply: unknown) {
  const me = present(fieldsOf(reply).me)
  // A field not named here does not reach the page, so a new one has to be added here as well as
  // to the API type.
  return {
    ...texts(me, 'name', 'nickname', 'bio', 'avatar_url', 'lanhe_no'),
    stats: counts(me.stats, 'posts', 'likes', 'followers', 'following', 'ai_likes', 'ai_followers'),
    member: memberOf(me.member),
    posts: cardsOf(me.posts),
    favs: cardsOf(me.favs),
    liked: cardsOf(me.liked),
    drafts: named(me.drafts).map((draft) => ({
      ...texts(draft, 'id', 'title', 'excerpt', 'updated_at'),
      ...counts(draft, 'chars'),
    })),
  } satisfies SquareProfile
}

/**
 * Taken from what is really built, so the type cannot drift from the function.
 */
export type Profile = ReturnType<typeof profileIn>
