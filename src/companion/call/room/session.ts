import { rtcStart, rtcStop, rtcToken } from '@/api/companion'
import { getClientId } from '@/api/server'
import { logEvent } from '@/api/track'
import { messageOf } from '@/lib/messageOf'
import { pause, within } from '@/lib/pause'
import { textOf } from '@/lib/shape'
import { timeLimit } from '@/lib/timeLimit'
import type { VoiceRoom } from '@/native/voiceRoom'

const SHORTEST_RING_MS = 700
const TOKEN_WITHIN_MS = 6000
const START_WITHIN_MS = 15_000
const STOP_WITHIN_MS = 5000

/** A call as the server knows it. */
export interface ServerCall {
  sessionId: string
  callId: string
  agentUserId: string
  taskId: string
}

/** The phone has one room. A session that is over must not leave it once the next one has gone in. */
let lastToJoin: object | null = null

/** A place in the room and a call on the server. Whatever is granted after `close` is given back at once. */
export function createSession(room: VoiceRoom) {
  const me = {}
  const sessionId = getClientId()
  let callId = ''
  let closed = false

  async function leave() {
    // A room that does not answer must not keep the server's call running.
    if (lastToJoin === me) await within(STOP_WITHIN_MS, room.leaveRtcRoom()).catch(() => {})
  }

  async function stopCall() {
    const running = callId
    callId = ''
    if (!running) return
    await timeLimit(rtcStop(sessionId, running), STOP_WITHIN_MS, 'RTC_STOP_TIMEOUT').catch((error) =>
      logEvent('rtc_stop_fail', messageOf(error)),
    )
  }

  /** Also handles a reply that comes after the time limit: a call that was started too late is stopped. */
  async function startCall(ticket: string): Promise<ServerCall> {
    const reply = await rtcStart(sessionId, ticket)
    callId = textOf(reply.callId)
    // The sign-in page of a public network answers everything with "200".
    if (!callId) throw new Error('RTC_START_EMPTY')
    const call = { sessionId, callId, agentUserId: textOf(reply.agentUserId), taskId: textOf(reply.taskId) }
    if (closed) void stopCall()
    return call
  }

  return {
    /** null when the session was closed meanwhile. After a failure the caller still has to close it. */
    async open(): Promise<ServerCall | null> {
      const token = timeLimit(rtcToken(sessionId), TOKEN_WITHIN_MS, 'RTC_TOKEN_TIMEOUT')
      const [admission] = await Promise.all([token, pause(SHORTEST_RING_MS)])
      if (closed) return null

      lastToJoin = me
      await room.joinRtcRoom(admission).finally(() => closed && leave())
      if (closed) return null

      return timeLimit(startCall(textOf(admission.ticket)), START_WITHIN_MS, 'RTC_START_TIMEOUT')
    },

    /** Never rejects. */
    async close() {
      closed = true
      await leave()
      await stopCall()
    },
  }
}
