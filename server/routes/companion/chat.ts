import { Readable } from 'node:stream'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { textOf } from '@/lib/shape'
import type { Forecast } from '../../companion/reply'
import { type Asking, companionOf, tell, wholeReply } from '../../companion/turns'
import { bodyOf, memberOf, Refusal } from '../../http'
import { ordersOf } from '../../ordering/orders'
import type { World } from '../../world'

/** From this many orders in the kitchen on, guests who eat in have to wait. */
const BUSY_FROM = 5
const MINUTES_PER_ORDER = 3

export function addCompanion(app: FastifyInstance, world: World) {
  /** Sends the phone's own request, so that both get the same weather, even when that reply was planned. */
  async function forecastOf(city: string): Promise<Forecast | null> {
    const weather = (await app.inject({ url: '/api/doujuan/weather', query: { city } })).json()
    return weather.ok ? weather : null
  }

  const askingOf = (request: FastifyRequest): Asking => {
    const { sessionId, client_msg_id, text, audio, context } = bodyOf(request)
    if (typeof text !== 'string' && typeof audio !== 'string') throw new Refusal(400, '没有话，也没有录音')
    return {
      sessionId: textOf(sessionId),
      messageId: textOf(client_msg_id),
      text: textOf(text),
      spoken: typeof text !== 'string',
      member: memberOf(world, request),
      context,
      forecastOf,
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

  /** `fact_judge` is left out: this server can't judge whether talk about fasting is meant. */
  app.get('/api/ai-health', async () => ({ ok: true, ...(!companionOf(world).older && { doujuan: 'v3' }) }))

  /** The app reads only the state of the dining room from it. */
  app.get('/api/chips', async () => {
    const cooking = ordersOf(world).all.filter(({ status }) => status === 'making').length
    const busy = cooking >= BUSY_FROM
    return {
      chips: [],
      dine_in: { status: busy ? 'busy' : 'open', wait_minutes: busy ? cooking * MINUTES_PER_ORDER : 0 },
    }
  })
}
