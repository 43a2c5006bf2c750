import { Readable } from 'node:stream'
import type { FastifyInstance } from 'fastify'
import { textOf } from '@/lib/shape'
import { bodyOf, Refusal, signedIn } from '../../http'
import { cameraStream } from '../../media/camera'
import { QUESTIONS, VIEWERS } from '../../seed/live'
import { keptFor, type World } from '../../world'
import { displayNameOf } from '../../writing/writers'
import { tellFeeds } from '../feeds'
import { blockedBetween } from '../member/social'

const CAMERA_PATH = '/media/live/grill.mp4'
const KEPT_MESSAGES = 60
const LONGEST_TEXT = 80

const UNFIT_TEXTS: [RegExp, string][] = [
  [/\d{7}|https?:|www\.|加我?(微信|vx|qq)/i, '咨询里不能放链接和联系方式'],
  [/傻[逼比]|去死|滚蛋|刷单|赌博/, '这句话不太合适，换个说法吧'],
]

interface Message {
  id: string
  name: string
  text: string
  author_id: string
}

export const liveOf = keptFor<World, { onAir: boolean; messages: Message[] }>((world) => ({
  onAir: true,
  messages: QUESTIONS.map(([author_id, text]) => ({
    id: world.newId('lm'),
    name: VIEWERS[author_id],
    text,
    author_id,
  })),
}))

/** Adds to the chat; every open phone hears of it. */
export function sayInChat(world: World, author: { id: string; name: string }, text: string): Message {
  const live = liveOf(world)
  const message = { id: world.newId('lm'), name: author.name, text, author_id: author.id }
  live.messages = [...live.messages, message].slice(-KEPT_MESSAGES)
  tellFeeds(world, { type: 'live_chat_changed' })
  return message
}

export function addLive(app: FastifyInstance, world: World) {
  app.get('/api/live/cams', async () => ({ cams: liveOf(world).onAir ? [{ url: CAMERA_PATH }] : [] }))

  app.post('/control/live', async (request) => {
    liveOf(world).onAir = bodyOf(request).onAir !== false
    return { ok: true }
  })

  app.get(CAMERA_PATH, { exposeHeadRoute: false }, async (_request, reply) => {
    if (!liveOf(world).onAir) throw new Refusal(404, '现在没在直播')
    const left = new AbortController()
    reply.raw.on('close', () => left.abort())
    const stream = Readable.from(cameraStream(left.signal), { objectMode: false })
    return reply.type('video/mp4').header('cache-control', 'no-store').send(stream)
  })

  app.get('/api/live/chat', async (request) => {
    const member = signedIn(world, request)
    // A deleted account takes its messages with it.
    const stillHere = (id: string) => Object.hasOwn(VIEWERS, id) || world.members.has(id)
    const shown = ({ author_id }: Message) => stillHere(author_id) && !blockedBetween(world, member.id, author_id)
    return { msgs: liveOf(world).messages.filter(shown) }
  })

  app.post('/api/live/chat', async (request) => {
    const member = signedIn(world, request)
    const text = textOf(bodyOf(request).text).trim()
    if (!text || text.length > LONGEST_TEXT) throw new Refusal(400, `写 1 到 ${LONGEST_TEXT} 个字`, 'BAD_TEXT')
    const [, unfit] = UNFIT_TEXTS.find(([pattern]) => pattern.test(text)) ?? []
    if (unfit) throw new Refusal(400, unfit, 'CONTENT_REJECTED')
    return { msg: sayInChat(world, { id: member.id, name: displayNameOf(member) }, text) }
  })
}
