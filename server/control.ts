import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { isFields, numberOf, textOf } from '@/lib/shape'
import { companionOf } from './companion/turns'
import { bodyOf, paramsOf, Refusal } from './http'
import type { World } from './world'

// What a journey or a curious person can set with one request, to see how the app takes it.

interface Planned {
  /** Beginning of the path that the next request must have. */
  path: string
  method?: string
  /** How many requests get this reply; one when absent. */
  times?: number
  /** Wait before the reply's head. */
  delayMs?: number
  /** Close the connection in the midst of the reply; with `after`, only once the request has been carried out. */
  drop?: boolean | 'after'
  status?: number
  body?: unknown
}

/** Judged by the matched route, since an address can be spelt in many ways, as `/%63ontrol/`. */
const isControl = ({ routeOptions }: FastifyRequest) => routeOptions.url?.startsWith('/control/') === true

const isThisMachine = (address: string) => /^(?:::ffff:)?127\.|^::1$/.test(address)

/** The reply begins and ends there: a browser repeats a request by itself when its connection closes in silence. */
function breakOff(reply: FastifyReply) {
  reply.hijack()
  reply.raw.writeHead(200, { 'content-length': 1 })
  reply.raw.flushHeaders()
  reply.raw.socket?.end()
}

export function addControl(app: FastifyInstance, world: World) {
  const planned: Planned[] = []

  // `/control/` tells SMS codes, and with HOST set the whole network reaches the server.
  app.addHook('onRequest', async (request) => {
    if (isControl(request) && !isThisMachine(request.ip)) throw new Refusal(403, '只有这台电脑能用')
  })

  /** The next requests to a path get this reply, in the order in which they were planned. */
  app.post('/control/reply', async (request) => {
    planned.push(bodyOf(request) as unknown as Planned)
    return { ok: true }
  })

  /** `older` and `pace` last until they are set again; the mishaps befall the companion's next turn only. */
  app.post('/control/companion', async (request) => {
    const { older, pace, claimOnly, cut, cartMeanwhile: dish } = bodyOf(request)
    const companion = companionOf(world)
    if (typeof older === 'boolean') companion.older = older
    if (typeof pace === 'number') companion.pace = pace
    if (claimOnly === true) companion.next.claimOnly = true
    if (cut === true) companion.next.cut = true
    if (isFields(dish)) companion.next.cartMeanwhile = { id: textOf(dish.id), qty: numberOf(dish.qty) ?? 1 }
    return { ok: true }
  })

  app.get('/control/sms/:phone', async (request) => {
    const sent = world.codes.get(paramsOf(request).phone ?? '')
    if (!sent) throw new Refusal(404, '还没有给这个号码发过验证码')
    return { code: sent.code }
  })

  app.addHook('preHandler', async (request, reply) => {
    if (isControl(request)) return
    const index = planned.findIndex(
      (plan) => request.url.startsWith(plan.path) && (!plan.method || plan.method === request.method),
    )
    const plan = planned[index]
    if (!plan) return
    plan.times = (plan.times ?? 1) - 1
    if (plan.times <= 0) planned.splice(index, 1)
    if (plan.delayMs) await new Promise((resolve) => setTimeout(resolve, plan.delayMs))
    if (plan.drop === true) {
      breakOff(reply)
    } else if (plan.drop === 'after') {
      Object.assign(request, { dropReply: true })
    } else if (plan.status !== undefined || plan.body !== undefined) {
      return reply.status(plan.status ?? 200).send(plan.body ?? {})
    }
  })

  app.addHook('onSend', async (request, reply, payload) => {
    if ((request as { dropReply?: boolean }).dropReply) breakOff(reply)
    return payload
  })
}
