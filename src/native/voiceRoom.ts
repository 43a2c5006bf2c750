/*
 * Wraps the voice component, or its absence, in the functions that a call uses. Joining takes
 * several steps: check that the component is available, listen for room states, send the request,
 * wait for both under one limit, then stop listening however it ended.
 */
import { type Fields, fieldsOf, textOf } from '@/lib/shape'
import { timeLimit } from '@/lib/timeLimit'
import type { VoiceRoomBridge, VoiceRoomEvent } from './contract'

export const RTC_NATIVE_UNAVAILABLE = 'RTC_NATIVE_UNAVAILABLE'

const JOIN_WITHIN_MS = 8000

interface Admission {
  appId?: string
  roomId?: string
  userId?: string
  token?: string
}

export type VoiceRoom = ReturnType<typeof createVoiceRoom>

/** The voice room as a call uses it. Without the component, only joining, muting and cutting in fail. */
export function createVoiceRoom(bridge: VoiceRoomBridge | null) {
  function present(): VoiceRoomBridge {
    if (!bridge) throw new Error(RTC_NATIVE_UNAVAILABLE)
    return bridge
  }

  function isRtcNativeAvailable(): boolean {
    try {
      // Only a plain `true` counts; another value, a throw or no component gives false.
      return bridge?.isAvailable() === true
    } catch {
      return false
    }
  }

  const addRtcListener = (event: VoiceRoomEvent, handler: (payload: Fields) => void) =>
    bridge?.addListener(event, (payload) => handler(fieldsOf(payload))) ?? { remove() {} }

  /** Resolves with the room's "joined" event. The limit covers the request and the wait for that. */
  async function joinRtcRoom({ appId, roomId, userId, token }: Admission, limitMs = JOIN_WITHIN_MS): Promise<Fields> {
    if (!isRtcNativeAvailable()) throw new Error(RTC_NATIVE_UNAVAILABLE)
    let subscription: { remove(): void } | undefined
    // The function given to `Promise` runs at once, so the listener is in place before the request
    // goes out and an early "joined" is not missed.
    const outcome = new Promise<Fields>((resolve, reject) => {
      subscription = addRtcListener('onRoomState', (event) => {
        if (event.state === 'joined') resolve(event)
        // Code 5 gives "RTC_JOIN_5"; a missing or empty code gives "RTC_JOIN_ERROR".
        if (event.state === 'error') reject(new Error(`RTC_JOIN_${textOf(event.code) || 'ERROR'}`))
      })
    })
    // Being async, it turns a throw into a rejection. Missing fields go out as empty texts.
    const request = async () => present().join(textOf(appId), textOf(roomId), textOf(userId), textOf(token))
    try {
      // Either failure ends the wait at once, but success needs both: the event alone is not
      // enough while the request is open.
      const [joined] = await timeLimit(Promise.all([outcome, request()]), limitMs, 'RTC_JOIN_TIMEOUT')
      return joined
    } finally {
      subscription?.remove()
    }
  }

  return {
    isRtcNativeAvailable,
    addRtcListener,
    joinRtcRoom,
    // `async` makes the missing component a rejection here, not a throw at the caller.
    setRtcMuted: async (on: boolean) => present().setMuted(on),
    beginRtcBargeIn: async () => present().beginBargeIn(),
    resumeRtcAudio: async () => (bridge ? bridge.resumeRemoteAudio() : { ok: true }),
    leaveRtcRoom: async () => (bridge ? bridge.leave() : { ok: true }),

    rtcSdkVersion(): string | null {
      try {
        return textOf(bridge?.sdkVersion?.()) || null
      } catch {
        return null
      }
    },
  }
}
