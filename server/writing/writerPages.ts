import { bjDate } from '@/lib/bjDate'
import { Refusal } from '../http'
import { packetsOf } from '../ordering/promotions'
import { MEMBER_RATE } from '../seed/menu'
import { AGENTS, type Agent, agentOf } from '../seed/writingAgents'
import { type Member, numberOfMember, type World } from '../world'
import { commentsOn, refuseAcrossBlock } from './discussion'
import { charsOf, type Draft, openDraftsOf, titleOf } from './drafts'
import { hiddenFrom, type Post, postsBy, postsFor } from './posts'
import { cardOf, excerptOf, summaryOf } from './postViews'
import { authorOf, displayNameOf, everyWriter, writerOf } from './writers'

// The pages about one writer: their own, an author's as others see it, and an AI commenter's.

const AI_NOTICE = '这是一位 AI 网友，不是真人。它的评论都由 AI 生成。'
const FIRST_NUMBER = 100_000

const hasCommented = (world: World, agent: Agent, post: Post) =>
  commentsOn(world, post, null).some(({ by }) => by === agent.key)

const showAgent = ({ key, name }: Agent) => ({ key, name, avatar: { initial: [...name][0], seed: key } })

/** An AI commenter receives the letters of everyone it has answered. */
function aiRecipientsOf(world: World, author: Member): Agent[] {
  const posts = postsBy(world, author)
  return AGENTS.filter((agent) => posts.some((post) => hasCommented(world, agent, post)))
}

const follows = (world: World, reader: Member, author: Member) =>
  writerOf(reader).follows.has(author.id) && !hiddenFrom(world, reader, author.id)

const followedBy = (world: World, reader: Member) => everyWriter(world).filter((other) => follows(world, reader, other))

function followersOf(world: World, author: Member, reader: Member | null) {
  const people = everyWriter(world).filter((other) => follows(world, other, author))
  const agents = aiRecipientsOf(world, author).length
  return {
    following: people.some((other) => other === reader),
    followers: people.length + agents,
    followers_human: people.length,
    followers_ai: agents,
  }
}

/** A second call ends the following. */
export function follow(world: World, reader: Member, author: Member) {
  if (reader === author) throw new Refusal(400, '不用给自己当收信人', 'SELF_FOLLOW')
  refuseAcrossBlock(world, reader, author)
  const followed = writerOf(reader).follows
  if (!followed.delete(author.id)) followed.add(author.id)
  return followersOf(world, author, reader)
}

export function authorPage(world: World, author: Member, reader: Member | null) {
  refuseAcrossBlock(world, reader, author)
  const posts = postsBy(world, author)
  return {
    ...authorOf(author),
    ...followersOf(world, author, reader),
    mine: author === reader,
    ai_followers: aiRecipientsOf(world, author).map(showAgent),
    posts_count: posts.length,
    posts: posts.map((post) => summaryOf(world, post, reader)),
  }
}

export function agentPage(world: World, key: string | undefined, reader: Member | null) {
  const agent = agentOf(key)
  if (!agent) throw new Refusal(404, '没有这位 AI 网友', 'NO_AGENT')
  const { label, bio, interests } = agent
  const commented_posts = postsFor(world, reader)
    .filter((post) => hasCommented(world, agent, post))
    .map((post) => summaryOf(world, post, reader))
  return { ...showAgent(agent), label, bio, interests, ai_notice: AI_NOTICE, commented_posts }
}

const listedDraft = (draft: Draft) => ({
  id: draft.id,
  kind: draft.kind,
  title: draft.title,
  body: draft.current.body,
  chars: charsOf(draft),
  updated_at: new Date(draft.updatedAt).toISOString(),
  ...(draft.kind === 'book' && {
    book_title: draft.title,
    chapters_count: draft.chapters.length,
    published_chapters: draft.chapters.filter(({ post }) => post).length,
    last_spoken_at: draft.lastSpokenAt && new Date(draft.lastSpokenAt).toISOString(),
  }),
})

export function ownPage(world: World, member: Member) {
  const { nickname } = writerOf(member)
  const { followers, followers_human, followers_ai } = followersOf(world, member, null)
  const [posts, drafts] = [postsBy(world, member), openDraftsOf(member)]
  return {
    nickname,
    display_name: displayNameOf(member),
    posts: posts.length,
    drafts: drafts.length,
    recipients: followers,
    followers_human,
    followers_ai,
    following_count: followedBy(world, member).length,
    drafts_list: drafts.map(listedDraft),
    posts_list: posts.map((post) => summaryOf(world, post, member)),
  }
}

/** A member's own page in the square. */
export function squarePage(world: World, member: Member) {
  const { nickname, bio, avatarUrl } = writerOf(member)
  const { followers_human, followers_ai } = followersOf(world, member, null)
  const cards = postsFor(world, member).map((post) => cardOf(world, post, member))
  const posts = cards.filter(({ author }) => author.id === member.id)
  const total = (count: 'likes' | 'ai_likes') => posts.reduce((sum, card) => sum + card[count], 0)
  const packet = packetsOf(world, member).find(({ status }) => status === 'claimed')
  return {
    name: displayNameOf(member),
    nickname,
    bio,
    avatar_url: avatarUrl,
    lanhe_no: FIRST_NUMBER + numberOfMember(member),
    stats: {
      posts: posts.length,
      likes: total('likes'),
      followers: followers_human,
      following: followedBy(world, member).length,
      ai_likes: total('ai_likes'),
      ai_followers: followers_ai,
    },
    member: {
      points: member.points,
      discount_rate: MEMBER_RATE,
      coupon: packet ? { name: packet.title, text: packet.expires_text } : null,
    },
    posts,
    favs: cards.filter(({ faved }) => faved),
    liked: cards.filter(({ liked }) => liked),
    drafts: openDraftsOf(member)
      .map(listedDraft)
      .map(({ id, title, body, chars, updated_at }) => ({ id, title, excerpt: excerptOf(body), chars, updated_at })),
  }
}

const draftText = (draft: Draft) =>
  draft.kind === 'book'
    ? draft.chapters.flatMap((chapter) => [`### ${titleOf(draft, chapter)}`, chapter.body])
    : [draft.current.body]

/** All that a member has written; empty when there is nothing. */
export const markdownOf = (world: World, member: Member): string =>
  [
    ...postsBy(world, member).flatMap((post) => [`## ${post.title}`, `发布于 ${bjDate(post.createdAt)}`, post.body]),
    ...openDraftsOf(member).flatMap((draft) => [`## ${draft.title || '无题'}（草稿）`, ...draftText(draft)]),
  ]
    .filter(Boolean)
    .join('\n\n')
