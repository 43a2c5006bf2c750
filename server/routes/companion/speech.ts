import type { FastifyInstance } from 'fastify'
import { hearOnScreen } from '../../hearing'
import { bodyOf, queryOf, Refusal, sendSound } from '../../http'
import { speak, voiceOf } from '../../media/voice'
import type { World } from '../../world'

export function addSpeech(app: FastifyInstance, world: World) {
  world.say(
    'This server can not hear: whatever you say, it takes for the next sample sentence of the screen. ' +
      'To choose one: POST /control/hear {"text": "……"}',
  )

  app.get('/api/tts', async (request, reply) => {
    const { text, host } = queryOf(request)
    if (!text?.trim()) throw new Refusal(400, '没有要念的字')
    return sendSound(request, reply, await speak(text, voiceOf(host)))
  })

  app.post('/api/transcribe', async (request) => {
    if (!bodyOf(request).audio) throw new Refusal(400, '没有录音')
    return { asr: await hearOnScreen(world, 'file') }
  })
}
