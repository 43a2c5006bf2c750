import { Readable } from 'node:stream'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { textOf } from '@/lib/shape'
import { type Asking, tell, wholeReply } from '../companion/turns'
import { bodyOf, memberOf, Refusal } from '../http'
import type { World } from '../world'

export function addCompanion(app: FastifyInstance, world: World) {
  const askingOf = (request: FastifyRequest): Asking => {
    const { sessionId, client_msg_id, text, audio } = bodyOf(request)
    if (typeof text !== 'string' && typeof audio !== 'string') throw new Refusal(400, '没有话，也没有录音')
    return {
      sessionId: textOf(sessionId),
      messageId: textOf(client_msg_id),
      text: textOf(text),
      spoken: typeof text !== 'string',
      member: memberOf(world, request),
    }
  }

  app.post('/api/chat-stream', async (request, reply) =>
    reply
      .type('application/x-ndjson; charset=utf-8')
      .header('cache-control', 'no-store')
      .send(Readable.from(tell(world, askingOf(request)))),
  )

  app.post('/api/chat', async (request) => wholeReply(world, askingOf(request)))
  app.post('/api/voice-chat', async (request) => wholeReply(world, askingOf(request)))

  /** `fact_judge` stays out: this server can't weigh what someone says about fasting. */
  app.get('/api/ai-health', async () => ({ ok: true, doujuan: 'v3' }))
}
