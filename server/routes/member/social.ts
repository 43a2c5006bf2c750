import type { FastifyInstance } from 'fastify'
import { textOf } from '@/lib/shape'
import { bodyOf, paramsOf, Refusal, signedIn } from '../../http'
import { VIEWERS } from '../../seed/live'
import { keptFor, type Member, type World } from '../../world'
import { displayNameOf, everyWriter } from '../../writing/writers'
import { tellFeeds } from '../feeds'

// Reports and blocks, for the live chat and the writing community alike.

const TARGETS = ['live_message', 'user', 'writing_comment', 'writing_post']

interface Report {
  by: string
  target_type: string
  target_id: string
  reason: string
  detail: string
}

/** Reports outlast a block that is lifted. */
export const reportsOf = keptFor<World, Report[]>(() => [])

/** When a member blocked whom, by the other's id. */
export const blocksOf = keptFor<Member, Map<string, number>>(() => new Map())

/** A block works both ways: whoever made it, neither sees the other. Takes ids. */
export function blockedBetween(world: World, one: string, other: string): boolean {
  const blocks = (who: string, whom: string) => {
    const member = world.members.get(who)
    return member !== undefined && blocksOf(member).has(whom)
  }
  return blocks(one, other) || blocks(other, one)
}

/** A member goes by the name they write under: the one of their account may hold digits of their phone number. */
function nameOf(world: World, id: string): string | undefined {
  if (Object.hasOwn(VIEWERS, id)) return VIEWERS[id as keyof typeof VIEWERS]
  const writer = everyWriter(world).find((member) => member.id === id)
  return writer && displayNameOf(writer)
}

export function addSocial(app: FastifyInstance, world: World) {
  app.post('/api/moderation/reports', async (request) => {
    const member = signedIn(world, request)
    const body = bodyOf(request)
    const report = {
      by: member.id,
      target_type: textOf(body.target_type),
      target_id: textOf(body.target_id),
      reason: textOf(body.reason),
      detail: textOf(body.detail),
    }
    if (!TARGETS.includes(report.target_type) || !report.target_id || !report.reason) {
      throw new Refusal(400, '举报的对象或原因不对', 'BAD_REPORT')
    }
    reportsOf(world).push(report)
    world.say(`${member.name} reported ${report.target_type} ${report.target_id}: ${report.reason}`)
    return { ok: true }
  })

  app.get('/api/social/blocks', async (request) => ({
    users: [...blocksOf(signedIn(world, request))].reverse().flatMap(([id, at]) => {
      const name = nameOf(world, id)
      return name === undefined ? [] : { id, name, blocked_at: new Date(at).toISOString() }
    }),
  }))

  app.post('/api/social/blocks/:id', async (request) => {
    const member = signedIn(world, request)
    const { id = '' } = paramsOf(request)
    if (id === member.id) throw new Refusal(400, '不能拉黑自己', 'SELF_BLOCK')
    if (nameOf(world, id) === undefined) throw new Refusal(404, '没有这个用户', 'NO_USER')
    if (!blocksOf(member).has(id)) blocksOf(member).set(id, world.now())
    tellFeeds(world, { type: 'live_chat_changed' })
    return { ok: true }
  })

  app.delete('/api/social/blocks/:id', async (request) => {
    blocksOf(signedIn(world, request)).delete(paramsOf(request).id ?? '')
    tellFeeds(world, { type: 'live_chat_changed' })
    return { ok: true }
  })
}
