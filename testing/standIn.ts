import { vi } from 'vitest'
import { createApp } from '../server/app'

interface Sent {
  method: string
  path: string
  body: Record<string, unknown>
}

/**
 * For unit tests: the stand-in server, reached by the phone's own modules as if over the network.
 * Time is the test's: it passes only in `until`.
 */
export async function standIn() {
  const { app, world } = await createApp()
  await app.ready()
  // Always in the morning: a story that runs past midnight would mean another day by 今天.
  const now = new Date().setHours(10, 0, 0, 0)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now })

  const sent: Sent[] = []
  /** What happens to a request on its way: to wait makes it slow, to throw loses it. */
  let onTheWay: (request: Sent) => Promise<void> | void = () => {}

  vi.stubGlobal(
    'fetch',
    async (url: string, init: { method?: 'GET' | 'POST'; headers?: object; body?: string } = {}) => {
      const { pathname, search } = new URL(url)
      const { method = 'GET', headers, body } = init
      const request = { method, path: pathname, body: body ? JSON.parse(body) : {} }
      await onTheWay(request)
      sent.push(request)
      const reply = await app.inject({ method, url: pathname + search, headers: { ...headers }, payload: body })
      return new Response(reply.payload, { status: reply.statusCode })
    },
  )

  vi.stubGlobal(
    'WebSocket',
    class {
      onmessage: ((event: { data: string }) => void) | null = null
      private readonly line = app.injectWS(
        '/ws',
        {},
        {
          onInit: (line) => line.on('message', (data) => this.onmessage?.({ data: String(data) })),
        },
      )
      close() {
        void this.line.then((line) => line.terminate())
      }
    },
  )

  return {
    app,
    world,
    sent,
    meddle: (step: typeof onTheWay) => {
      onTheWay = step
    },
    /** Holds the next request of a method back; later ones pass. */
    hold: (method: string) => {
      let letGo = () => {}
      const gone = new Promise<void>((resolve) => {
        letGo = resolve
      })
      const held = { arrived: false, letGo }
      onTheWay = (request) => {
        if (held.arrived || request.method !== method) return
        held.arrived = true
        return gone
      }
      return held
    },
    /** Lets time pass until something holds. */
    until: async (holds: () => boolean) => {
      for (let turn = 0; turn < 2000; turn++) {
        if (holds()) return
        await vi.advanceTimersByTimeAsync(25)
        await new Promise((resolve) => setImmediate(resolve))
      }
      throw new Error(`never came true: ${holds}`)
    },
    stop: async () => {
      vi.useRealTimers()
      vi.unstubAllGlobals()
      vi.restoreAllMocks()
      await app.close()
    },
  }
}
