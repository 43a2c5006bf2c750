import { logEvent } from '@/api/track'
import { heardWithdrawal } from '@/companion/turn/localAnswers'
import type { Indicator } from '@/companion/turn/talkStates'
import { messageOf } from '@/lib/messageOf'
import { type Fields, textOf } from '@/lib/shape'
import { RTC_NATIVE_UNAVAILABLE } from '@/native/voiceRoom'
import { auth, identityNow } from '@/services/account/auth'
import { cart } from '@/services/ordering/cart'
import type { Surroundings, Way } from '../way'
import { createSession, type ServerCall } from './session'
import { createStatePoll, type StatePoll } from './statePoll'
import { createSubtitles } from './subtitles'
import { indicatorOfAgent, indicatorOfAudio } from './turnTaking'

const POLL_AFTER_AGENT_MS = 250
/** The agent is heard again after this long, also when it never said that it was interrupted. */
const BARGE_IN_MS = 8000

export interface RoomWay extends Way {
  /** Resolves when the call is live, broken or stopped. Never rejects. */
  connect(bluetoothOk: boolean): Promise<void>
}

interface OfCall {
  isMuted(): boolean
  unmute(): void
  onLive(): void
  /** The room can't go on, so the call must go on as the loop. Never called after `stop`. */
  onBroken(reason: string, wasLive: boolean): void
}

/** The call in the real-time room: the user and the server's agent talk, and the phone follows what comes of it. */
export function createRoomWay(surroundings: Surroundings, { isMuted, unmute, onLive, onBroken }: OfCall): RoomWay {
  const { chat, room } = surroundings
  const session = createSession(room)
  const subtitles = createSubtitles(({ role, text, definite }) => {
    chat.captions.change(role === 'assistant' ? { aiSubtitle: text } : { userSubtitle: text })
    if (role === 'user' && definite) void tellWithdrawal(text)
  })
  /** Everyone who has left the room. The agent may leave before the server has said who it is. */
  const whoLeft = new Set<string>()
  let step: 'joining' | 'joined' | 'live' | 'stopped' = 'joining'
  let subscriptions: { remove(): void }[] = []
  let poll: StatePoll | undefined
  let bargeInTimer: ReturnType<typeof setTimeout> | undefined
  let agentUserId: string | null = null
  let agentState: unknown

  const indicate = (indicator: Indicator) => chat.state.change({ indicator })

  async function tellWithdrawal(heard: string) {
    const speaker = { user: auth.getSnapshot().user, identity: identityNow() }
    const answer = await heardWithdrawal(speaker, heard)
    if (!answer || step === 'stopped') return
    chat.captions.change({ aiSubtitle: answer.shown })
    chat.messages.add('ai', { text: answer.shown })
  }

  function fail(reason: unknown) {
    if (step !== 'stopped') onBroken(messageOf(reason), step === 'live')
  }

  function resumeAgent() {
    clearTimeout(bargeInTimer)
    room.resumeRtcAudio().catch(() => {})
  }

  function onAgentState({ state }: Fields) {
    if (step !== 'live') return
    agentState = state
    poll?.schedule(POLL_AFTER_AGENT_MS)
    const indicator = indicatorOfAgent(state)
    if (indicator === 'listening') resumeAgent()
    if (indicator) indicate(indicator)
  }

  function onAudioActivity(levels: Fields) {
    if (step === 'live' && !isMuted()) indicate(indicatorOfAudio(levels, agentState))
  }

  function onRoomState({ state, code, userId }: Fields) {
    if (state === 'joined' && step === 'joining') {
      step = 'joined'
      if (isMuted()) followMute()
    }
    // An error during the join makes the join itself fail.
    if (state === 'error' && step !== 'joining') fail(`room:${textOf(code)}`)
    if (state === 'remote-left') whoLeft.add(textOf(userId))
    if (agentUserId && whoLeft.has(agentUserId)) fail('agent-left')
  }

  function goLive(call: ServerCall) {
    agentUserId = call.agentUserId
    if (whoLeft.has(agentUserId)) return fail('agent-left')
    step = 'live'
    subtitles.meetAgent(agentUserId)
    onLive()
    indicate('listening')
    logEvent('rtc_connected', call.taskId || 'ok')
    poll = createStatePoll(surroundings, call, fail)
    poll.schedule(0)
  }

  function followMute() {
    if (step === 'joined' || step === 'live') room.setRtcMuted(isMuted()).catch(fail)
    if (step === 'live') indicate('listening')
  }

  return {
    followMute,

    async connect(bluetoothOk) {
      if (!bluetoothOk) return fail('RTC_BLUETOOTH_PERMISSION_REQUIRED')
      if (!room.isRtcNativeAvailable()) return fail(RTC_NATIVE_UNAVAILABLE)
      try {
        subscriptions = [
          room.addRtcListener('onAgentState', onAgentState),
          room.addRtcListener('onAudioActivity', onAudioActivity),
          room.addRtcListener('onRtcSubtitle', subtitles.apply),
          room.addRtcListener('onRoomState', onRoomState),
          room.addRtcListener('onRtcError', ({ code }) => fail(`engine:${textOf(code) || 'unknown'}`)),
        ]
        const call = await session.open()
        if (call && step !== 'stopped') goLive(call)
      } catch (error) {
        fail(error)
      }
    },

    bargeIn() {
      if (step !== 'live') return
      // Breaking in makes the room open the microphone, so the call can't stay muted.
      unmute()
      indicate('listening')
      room.beginRtcBargeIn().catch(fail)
      clearTimeout(bargeInTimer)
      bargeInTimer = setTimeout(resumeAgent, BARGE_IN_MS)
    },

    stop() {
      const wasLive = step === 'live'
      step = 'stopped'
      poll?.stop()
      clearTimeout(bargeInTimer)
      for (const subscription of subscriptions.splice(0)) {
        try {
          subscription.remove()
        } catch {
          // A component that has broken down is left all the same.
        }
      }
      const closed = session.close()
      // What was ordered in the last moment is in no state that was polled.
      if (wasLive) void closed.then(cart.hydrate)
      return closed
    },
  }
}
