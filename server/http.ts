import type { FastifyReply, FastifyRequest } from 'fastify'
import { fieldsOf } from '@/lib/shape'
import type { Member, World } from './world'

/** A refusal in the shape that the app reads. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string,
    readonly more: Record<string, unknown> = {},
  ) {
    super(message)
  }
}

export function sendRefusal(reply: FastifyReply, refusal: Refusal) {
  return reply.status(refusal.status).send({ error: refusal.message, code: refusal.code, ...refusal.more })
}

export const bodyOf = (request: FastifyRequest) => fieldsOf(request.body)
export const queryOf = (request: FastifyRequest) => request.query as Record<string, string | undefined>
export const paramsOf = (request: FastifyRequest) => request.params as Record<string, string>

export function memberOf(world: World, request: FastifyRequest): Member | null {
  const token = request.headers['x-token']
  const id = typeof token === 'string' ? world.sessions.get(token) : undefined
  return (id && world.members.get(id)) || null
}

export function signedIn(world: World, request: FastifyRequest): Member {
  const member = memberOf(world, request)
  if (!member) throw new Refusal(401, '请先登录', 'AUTH_REQUIRED')
  return member
}

/** Sends a sound, or only the bytes that were asked for: without that no player can seek, and Apple's plays nothing. */
export function sendSound(request: FastifyRequest, reply: FastifyReply, sound: Buffer) {
  const { length } = sound
  reply.type('audio/wav').headers({ 'accept-ranges': 'bytes', 'cache-control': 'public, max-age=3600' })
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '') ?? []
  if (!first && !last) return reply.send(sound)
  const start = first ? Number(first) : Math.max(0, length - Number(last))
  const end = first && last ? Math.min(length, Number(last) + 1) : length
  if (start >= end) return reply.status(416).header('content-range', `bytes */${length}`).send()
  return reply
    .status(206)
    .header('content-range', `bytes ${start}-${end - 1}/${length}`)
    .send(sound.subarray(start, end))
}
