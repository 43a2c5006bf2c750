import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Journey } from './app'

/**
 * The companion's next reply is the server's own, but its events reach the phone only when the journey
 * lets them through. So "in the middle of a turn" is a state to act in, not a moment to hit.
 */
export async function slowStream({ page }: Journey) {
  const relay = createServer().listen(0, '127.0.0.1').unref()
  await once(relay, 'listening')
  const asked = once(relay, 'request') as Promise<[unknown, ServerResponse]>
  let events: string[] = []
  await page.route(
    '**/api/chat-stream',
    async (route) => {
      events = (await (await route.fetch()).text()).split(/(?<=\n)/)
      await route.continue({ url: `http://127.0.0.1:${(relay.address() as AddressInfo).port}/api/chat-stream` })
    },
    { times: 1 },
  )

  return {
    /** Lets the events through, up to and including the first that holds this text. */
    async upTo(text: string) {
      const [, reply] = await asked
      const count = events.findIndex((event) => event.includes(text)) + 1
      if (!count) throw new Error(`no ${text} among ${events.join('')}`)
      if (!reply.headersSent) reply.setHeader('content-type', 'application/x-ndjson')
      reply.write(events.splice(0, count).join(''))
    },

    async toTheEnd() {
      const [, reply] = await asked
      reply.end(events.join(''))
      relay.close()
    },
  }
}
