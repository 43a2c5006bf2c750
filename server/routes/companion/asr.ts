import type { FastifyInstance } from 'fastify'
import { hearingOf, hearOnScreen, noteTalkBar } from '../../hearing'
import { bodyOf } from '../../http'
import type { World } from '../../world'

/** Raw audio of one second: 16 000 samples of two bytes. */
const BYTES_PER_SECOND = 32_000
const CHARACTERS_PER_SECOND = 6

/** Speech recognition while the user speaks: audio comes in, the words so far and at last the whole text go out. */
export function addAsr(app: FastifyInstance, world: World) {
  app.post('/control/hear', async (request) => {
    const { text, finalAfterMs } = bodyOf(request)
    const hearing = hearingOf(world)
    if (text === null || typeof text === 'string') hearing.text = text
    if (typeof finalAfterMs === 'number') hearing.finalAfterMs = finalAfterMs
    return { ok: true }
  })

  app.get('/ws/doujuan/asr', { websocket: true }, (socket) => {
    const say = (message: object) => socket.send(JSON.stringify(message))
    let text: ReturnType<typeof hearOnScreen> | null = null
    let bytes = 0
    let shown = 0

    const startAnew = () => {
      text = null
      bytes = 0
      shown = 0
    }

    const listen = (audio: Buffer) => {
      text ??= hearOnScreen(world, 'stream')
      bytes += audio.length
      // Until the server knows which screen the speech belongs to, it sends no words.
      if (typeof text !== 'string') return
      const characters = Math.floor((bytes / BYTES_PER_SECOND) * CHARACTERS_PER_SECOND)
      if (characters <= shown || shown >= text.length) return
      shown = characters
      say({ partial: text.slice(0, shown) })
    }

    socket.on('message', (data: Buffer, isBinary: boolean) => {
      if (isBinary) return listen(data)
      const message = String(data)
      if (message.includes('"cancel"')) startAnew()
      if (!message.includes('"end"')) return
      const final = text ?? ''
      startAnew()
      setTimeout(async () => say({ final: await final }), hearingOf(world).finalAfterMs)
    })
    socket.on('close', () => noteTalkBar(world))
    noteTalkBar(world)
    say({ ready: true })
  })
}
