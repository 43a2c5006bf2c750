import type { FastifyInstance, FastifyRequest } from 'fastify'
import { textOf } from '@/lib/shape'
import { type Action, type Answer, EXEC } from '../../companion/reply'
import { bodyOf, memberOf, Refusal } from '../../http'
import { cartOf, linesOf } from '../../ordering/carts'
import { keptFor, type Member, type World } from '../../world'

// The server's half of a real-time call. No voice service stands behind it, so no sound passes: what the
// user says in the room is told to the agent with `POST /control/call`.

interface Caller {
  sessionId: string
  member: Member | null
}

interface Call extends Caller {
  /** The agent asks the companion in the caller's name. */
  token: string
  order?: object
  actions: Action[]
  nav_events: { event_id: string; route: string }[]
}

/** The tickets that are not used yet, and the calls that run. */
export const rtcOf = keptFor<World, { tickets: Map<string, Caller>; calls: Map<string, Call> }>(() => ({
  tickets: new Map(),
  calls: new Map(),
}))

const NOT_IN_A_CALL = '这个通话里办不了，挂了电话再跟我说一遍吧。'

export function addRtc(app: FastifyInstance, world: World) {
  const { tickets, calls } = rtcOf(world)

  const callerOf = (request: FastifyRequest): Caller => ({
    sessionId: textOf(bodyOf(request).sessionId),
    member: memberOf(world, request),
  })

  app.post('/api/rtc/token', async (request) => {
    const caller = callerOf(request)
    if (!caller.sessionId) throw new Refusal(400, '没有会话编号')
    const ticket = world.newId('ticket-')
    tickets.set(ticket, caller)
    const [roomId, userId, token] = ['room-', 'user-', 'token-'].map(world.newId)
    return { appId: 'stand-in', roomId, userId, token, ticket }
  })

  app.post('/api/rtc/start', async (request) => {
    const caller = callerOf(request)
    const ticket = textOf(bodyOf(request).ticket)
    const holder = tickets.get(ticket)
    if (holder?.sessionId !== caller.sessionId || holder.member !== caller.member) {
      throw new Refusal(403, '通话凭证不对，重新拨一次', 'RTC_TICKET_INVALID')
    }
    tickets.delete(ticket)
    const callId = world.newId('call-')
    calls.set(callId, { ...caller, token: textOf(request.headers['x-token']), actions: [], nav_events: [] })
    return { callId, agentUserId: `agent-${callId}`, taskId: world.newId('task-') }
  })

  app.post('/api/rtc/state', async (request) => {
    const { sessionId, member } = callerOf(request)
    const call = calls.get(textOf(bodyOf(request).callId))
    if (call?.sessionId !== sessionId || call.member !== member) {
      throw new Refusal(404, '这通电话已经结束了', 'RTC_CALL_NOT_FOUND')
    }
    const { order, actions, nav_events } = call
    return { cart: linesOf(world, cartOf(world, sessionId, member)), order, actions, nav_events }
  })

  /** Asks for no sign-in: a call also ends because its caller has signed out. */
  app.post('/api/rtc/stop', async (request) => {
    const callId = textOf(bodyOf(request).callId)
    if (calls.get(callId)?.sessionId === callerOf(request).sessionId) calls.delete(callId)
    return { ok: true }
  })

  /** The user says `text` in the newest call. Gives what the agent answers. */
  app.post('/control/call', async (request) => {
    const call = [...calls.values()].at(-1)
    if (!call) throw new Refusal(404, '现在没有人在通话', 'RTC_CALL_NOT_FOUND')
    const asked = await app.inject({
      method: 'POST',
      url: '/api/chat',
      headers: { 'x-token': call.token },
      payload: { sessionId: call.sessionId, text: textOf(bodyOf(request).text) },
    })
    const { reply, order, actions = [], nav } = asked.json<Answer & { reply: string }>()
    // The phone does none of its own work in such a call, so the agent promises none.
    if (actions.some(({ type }) => type === EXEC)) return { reply: NOT_IN_A_CALL }
    call.order = order ?? call.order
    call.actions.push(...actions)
    if (nav) call.nav_events.push({ event_id: world.newId('nav-'), route: typeof nav === 'string' ? nav : nav.route })
    return { reply }
  })
}
