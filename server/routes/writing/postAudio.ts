import type { FastifyInstance } from 'fastify'
import { NIGHT_FROM, NIGHT_TO } from '@/constants/nightHours'
import { numberOf } from '@/lib/shape'
import { piecesFrom } from '@/services/writing/ttsPieces'
import { paramsOf, queryOf, Refusal, sendSound } from '../../http'
import { LONGEST, speak, type VoiceName, voiceOf } from '../../media/voice'
import { keptFor, type World } from '../../world'
import { type Post, postById } from '../../writing/posts'

// A post read aloud, in parts of about a minute. A book would fill the memory, so only the first parts are
// made beforehand, the others when a player asks for them, and few are kept.

const MADE_AHEAD = 3
const KEPT_PARTS = 24

const LABELS: Record<VoiceName, string> = { doujuan: '女声朗读', pro: '男声朗读', night: '温柔小雅' }

const textsOf = keptFor<Post, string[]>(({ title, body }) => {
  const texts: string[] = []
  for (const piece of piecesFrom(title, body)) {
    const joined = `${texts.at(-1)}\n${piece}`
    if (texts.length > 0 && joined.length <= LONGEST) texts[texts.length - 1] = joined
    else texts.push(piece)
  }
  return texts
})

/** How many parts have been made ahead, for each voice that was asked for. */
const progressOf = keptFor<Post, Map<VoiceName, number>>(() => new Map())

/** The one that was used last comes last. */
const soundsIn = keptFor<World, Map<string, Promise<Buffer>>>(() => new Map())

const addressOf = (post: Post, voice: VoiceName, index: number) =>
  `/media/readings/${encodeURIComponent(post.id)}/${voice}/${index}.wav`

function soundOf(world: World, post: Post, voice: VoiceName, index: number): Promise<Buffer> {
  const text = textsOf(post)[index]
  if (text === undefined) throw new Refusal(404, '没有这一段', 'NO_PART')
  const sounds = soundsIn(world)
  const address = addressOf(post, voice, index)
  const sound = sounds.get(address) ?? speak(text, voice)
  sounds.delete(address)
  sounds.set(address, sound)
  for (const old of [...sounds.keys()].slice(0, -KEPT_PARTS)) sounds.delete(old)
  return sound
}

async function makeAhead(world: World, post: Post, voice: VoiceName, total: number) {
  for (let index = 0; index < total; index++) {
    progressOf(post).set(voice, index)
    await soundOf(world, post, voice, index)
  }
  progressOf(post).set(voice, total)
}

export function addPostAudio(app: FastifyInstance, world: World) {
  app.get('/api/writing/posts/:id/audio', async (request) => {
    const post = postById(world, paramsOf(request).id)
    const { h, g, host } = queryOf(request)
    const hour = numberOf(h) ?? NIGHT_TO
    const voice = hour >= NIGHT_FROM || hour < NIGHT_TO ? 'night' : voiceOf(host ?? g)
    const texts = textsOf(post)
    if (texts.length === 0) return { audio: { status: 'failed', error: '这封信里没有可以念的字' } }

    const total = Math.min(MADE_AHEAD, texts.length)
    if (!progressOf(post).has(voice)) void makeAhead(world, post, voice, total)
    const progress = progressOf(post).get(voice)
    if (progress !== total) return { audio: { status: 'preparing', progress, total } }
    const parts = texts.map((_, index) => ({ index, url: addressOf(post, voice, index) }))
    return { audio: { status: 'ready', url: parts[0]?.url, parts, voice_label: LABELS[voice] } }
  })

  app.get('/media/readings/:id/:voice/:index.wav', async (request, reply) => {
    const { id, voice, index } = paramsOf(request)
    const sound = await soundOf(world, postById(world, id), voiceOf(voice), Number(index))
    return sendSound(request, reply, sound)
  })
}
