import { bjDate } from '@/lib/bjDate'
import { type Fields, textOf } from '@/lib/shape'
import { Refusal } from '../http'
import { agentOf } from '../seed/writingAgents'
import type { Member, World } from '../world'
import { answerComment } from './commenters'
import { type Comment, hiddenFrom, type Post } from './posts'
import { anyoneById, authorOf, refuseAds } from './writers'

// What readers leave on a post. That of a deleted account goes with it.

const LONGEST_COMMENT = 500

/** Oldest first. An answer is left out with the comment that it answers. */
export function commentsOn(world: World, post: Post, reader: Member | null): Comment[] {
  const shown = new Map<string, Comment>()
  for (const comment of post.comments) {
    const { id, parentId, by, createdAt } = comment
    const there = createdAt <= world.now() && anyoneById(world, by) && !hiddenFrom(world, reader, by)
    if (there && (parentId === null || shown.has(parentId))) shown.set(id, comment)
  }
  return [...shown.values()].sort((one, other) => one.createdAt - other.createdAt)
}

export function showComment(world: World, { id, parentId, by, body, createdAt }: Comment) {
  const writer = anyoneById(world, by)
  return {
    id,
    parent_id: parentId,
    body,
    is_ai: Boolean(agentOf(by)),
    author: writer && authorOf(writer),
    created_at: new Date(createdAt).toISOString(),
  }
}

export function refuseAcrossBlock(world: World, reader: Member | null, writer: Member) {
  if (hiddenFrom(world, reader, writer.id)) throw new Refusal(403, '你和这位写信人之间有拉黑', 'BLOCKED')
}

export function addComment(world: World, post: Post, member: Member, given: Fields): Comment {
  refuseAcrossBlock(world, member, post.author)
  const body = textOf(given.body).trim()
  const parentId = textOf(given.parent_id) || null
  const opId = textOf(given.op_id) || undefined
  const known = opId && post.comments.find((comment) => comment.by === member.id && comment.opId === opId)
  if (known) return known
  if (!body) throw new Refusal(400, '还没写字', 'EMPTY_COMMENT')
  if (body.length > LONGEST_COMMENT) throw new Refusal(400, `最多写 ${LONGEST_COMMENT} 个字`, 'TOO_LONG')
  refuseAds(body)
  if (parentId && !commentsOn(world, post, member).some(({ id }) => id === parentId)) {
    throw new Refusal(404, '要回复的那条评论不在了', 'NO_COMMENT')
  }
  const comment = { id: world.newId('c'), opId, parentId, by: member.id, body, createdAt: world.now() }
  post.comments.push(comment)
  answerComment(world, post, comment)
  return comment
}

const peopleAmong = (world: World, ids: string[]) => ids.filter((id) => !agentOf(id) && anyoneById(world, id)).length

/** AI commenters are counted apart; one that has commented on the post itself likes it. */
export function marksOn(world: World, post: Post, reader: Member | null) {
  const commenters = commentsOn(world, post, null).flatMap(({ parentId, by }) => (parentId ? [] : by))
  return {
    liked: reader !== null && post.likedBy.includes(reader.id),
    likes: peopleAmong(world, post.likedBy),
    ai_likes: new Set([...post.likedBy, ...commenters].filter(agentOf)).size,
    faved: reader !== null && post.favedBy.includes(reader.id),
    favs: peopleAmong(world, post.favedBy),
  }
}

/** Without `on` a second call takes the mark back. */
export function setMark(world: World, post: Post, member: Member, list: 'likedBy' | 'favedBy', on?: unknown) {
  const isOn = post[list].includes(member.id)
  if (on === isOn) return marksOn(world, post, member)
  if (isOn) post[list] = post[list].filter((id) => id !== member.id)
  else {
    refuseAcrossBlock(world, member, post.author)
    post[list].push(member.id)
  }
  return marksOn(world, post, member)
}

export const readersToday = (world: World, post: Post): number =>
  [...post.readOn].filter(([reader, day]) => day === bjDate(world.now()) && !agentOf(reader)).length
