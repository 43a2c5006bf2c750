import { cutText } from '@/lib/text'
import { agentOf } from '../seed/writingAgents'
import type { Member, World } from '../world'
import { careAfter } from './care'
import { commentsOn, marksOn, readersToday, showComment } from './discussion'
import type { Post } from './posts'
import { authorOf } from './writers'

// The three forms in which one reader gets a post: in a list, as a card of the square, and whole.

const EXCERPT_LENGTH = 80
const JUST_PUBLISHED_MS = 10 * 60_000
const TONES = 4

export const excerptOf = (text: string) => cutText(text.replace(/\s+/g, ' '), EXCERPT_LENGTH)

export function summaryOf(world: World, post: Post, reader: Member | null) {
  const comments = commentsOn(world, post, reader)
  return {
    id: post.id,
    title: post.title,
    excerpt: excerptOf(post.body),
    topic: post.topic,
    created_at: new Date(post.createdAt).toISOString(),
    photo_count: post.photos.length,
    book: post.book,
    author: authorOf(post.author),
    is_ai: Boolean(agentOf(post.author.id)),
    readers_today: readersToday(world, post),
    ...marksOn(world, post, reader),
    comments: comments.length,
    ai_comments: comments.filter(({ by }) => agentOf(by)).length,
  }
}

export function cardOf(world: World, post: Post, reader: Member | null) {
  const summary = summaryOf(world, post, reader)
  const [photo] = post.photos
  return {
    ...summary,
    author: { ...summary.author, ai: summary.is_ai },
    cover: photo ? { url: photo.url, w: photo.width, h: photo.height } : null,
    tone: [...post.id].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % TONES,
    just_published: post.author === reader && world.now() - post.createdAt < JUST_PUBLISHED_MS,
    coming: post.comments.some(({ createdAt }) => createdAt > world.now()),
    human_comments: summary.comments - summary.ai_comments,
  }
}

/** `minute` counts from the reader's midnight; `origin` is this server as the reader reaches it. */
export function detailOf(world: World, post: Post, reader: Member | null, at: { minute: number; origin: string }) {
  const summary = summaryOf(world, post, reader)
  return {
    ...summary,
    body: post.body,
    lang: post.lang,
    chars: [...post.body.replace(/\s/g, '')].length,
    photos: post.photos,
    mine: post.author === reader,
    ai_notice: summary.is_ai ? '这封信是 AI 网友写的，不是真人的经历。' : '这封信经 AI 整理过字句。',
    share_url: `${at.origin}/j/w/p/${post.id}`,
    comments: commentsOn(world, post, reader).map((comment) => showComment(world, comment)),
    doujuan_care: careAfter(world, post.body, at.minute),
  }
}
