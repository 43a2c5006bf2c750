import { afterEach, vi } from 'vitest'
import { openChat } from '@/companion/turn/chat/chat.testing'
import { pause } from '@/lib/pause'
import type { VoiceRoomBridge, VoiceRoomEvent } from '@/native/contract'
import { createVoiceRoom } from '@/native/voiceRoom'
import { files } from '@/platform/files'
import { audio } from '@/platform/sound/audio'
import type { Recorder } from '@/platform/sound/contract'
import { microphone } from '@/platform/sound/microphone'
import { companionOf } from '../../../server/companion/turns'
import { hearingOf } from '../../../server/hearing'
import { rtcOf } from '../../../server/routes/companion/rtc'
import { createCall } from './call'

// A call in the real chat against the stand-in server, with a microphone and a room that the test plays.

/** What every step of the phone takes, so that something can happen during each. */
export const STEP_MS = 50

const QUIET_DB = -60
const VOICE_DB = -20

function playMicrophone() {
  const mic = {
    /** Readied or recording. */
    open: false,
    recordingMode: false,
    recorders: 0,
    level: QUIET_DB as number | null,
    files: new Set<string>(),
    made: 0,
    mishap: null as 'prepare' | 'record' | 'read' | null,
  }
  async function step(name: string) {
    await pause(STEP_MS)
    if (mic.mishap === name) throw new Error(`${name} failed`)
  }

  vi.spyOn(microphone, 'permission').mockImplementation(async () => {
    await step('permission')
    return { granted: true, canAskAgain: true }
  })
  vi.spyOn(microphone, 'createRecorder').mockImplementation(() => {
    mic.recorders++
    const recorder = {
      recording: false as boolean,
      uri: null as string | null,
      async prepare() {
        await step('prepare')
        recorder.uri = `file://cache/${++mic.made}.m4a`
        mic.files.add(recorder.uri)
        mic.open = true
      },
      record() {
        recorder.recording = mic.mishap !== 'record'
      },
      async stop() {
        await step('stop')
        recorder.recording = false
        mic.open = false
      },
      level: () => mic.level,
      remove: () => void mic.recorders--,
    } satisfies Recorder
    return recorder
  })
  vi.spyOn(audio, 'setMode').mockImplementation(async ({ recording }) => {
    await step('mode')
    mic.recordingMode = recording
  })
  vi.spyOn(files, 'readBase64').mockImplementation((uri) => step('read').then(() => btoa(uri)))
  vi.spyOn(files, 'remove').mockImplementation(async (uri) => void mic.files.delete(uri))
  return mic
}

function playRoom() {
  const listeners = new Set<{ event: VoiceRoomEvent; handler(payload: unknown): void }>()
  const room = {
    joined: false,
    muted: false,
    agentAudible: true,
    /** How long the next joins take; a `leave` meanwhile does not stop one. */
    joinMs: [] as number[],
    refuses: null as keyof VoiceRoomBridge | null,
    listeners,
    emit(event: VoiceRoomEvent, payload: object) {
      for (const listener of [...listeners]) if (listener.event === event) listener.handler(payload)
    },
  }
  async function step(name: keyof VoiceRoomBridge, change: Partial<typeof room>) {
    await pause(STEP_MS)
    if (room.refuses === name) throw new Error(`${name} refused`)
    Object.assign(room, change)
  }
  const bridge: VoiceRoomBridge = {
    isAvailable: () => true,
    addListener(event, handler) {
      const listener = { event, handler }
      listeners.add(listener)
      return { remove: () => void listeners.delete(listener) }
    },
    async join() {
      await step('join', {})
      void pause(room.joinMs.shift() ?? STEP_MS).then(() => {
        room.joined = true
        room.emit('onRoomState', { state: 'joined' })
      })
    },
    setMuted: (muted) => step('setMuted', { muted }),
    beginBargeIn: () => step('beginBargeIn', { agentAudible: false, muted: false }),
    resumeRemoteAudio: () => step('resumeRemoteAudio', { agentAudible: true }),
    leave: () => step('leave', { joined: false }),
  }
  return { room, bridge }
}

// A call that is still closing would do so with the next test's microphone.
let endCall = async () => {}
afterEach(() => endCall())

export async function openCall({ hasRoom = false } = {}) {
  const app = await openChat({ fetchCall: async () => call })
  const { chat, server } = app
  const mic = playMicrophone()
  const { room, bridge } = playRoom()
  const voiceRoom = createVoiceRoom(hasRoom ? bridge : null)
  const call = createCall({ chat, room: voiceRoom, hasCards: (cards) => cards.length > 0 })
  companionOf(server.world).pace = 0
  server.meddle(() => pause(STEP_MS))

  endCall = () => {
    call.hangup()
    return app.wait(10 * STEP_MS)
  }

  const state = chat.state.getSnapshot
  const untilIt = (is: ReturnType<typeof state>['indicator']) => app.until(() => state().indicator === is)
  const serverCalls = rtcOf(server.world).calls

  return {
    ...app,
    call,
    mic,
    room,
    serverCalls,
    state,
    untilIt,
    captions: chat.captions.getSnapshot,
    agentId: () => `agent-${[...serverCalls.keys()].at(-1)}`,
    logged: (type: string) => app.asked('/api/client-log').flatMap((log) => (log.type === type ? [log.detail] : [])),

    async dial() {
      await app.send('语音通话')
      await untilIt('listening')
    },

    /** Speaks into the loop's microphone. */
    async utter(text: string, ms = 1000) {
      hearingOf(server.world).text = text
      await app.until(() => mic.open)
      mic.level = VOICE_DB
      await app.wait(ms)
      mic.level = QUIET_DB
    },

    /** Speaks in the room. Gives the agent's answer. */
    async tellAgent(text: string): Promise<string> {
      const told = await server.app.inject({ method: 'POST', url: '/control/call', payload: { text } })
      await app.wait(1000)
      return told.json().reply
    },

    /** The names of all that a call holds now. */
    held() {
      const all = {
        microphone: mic.open,
        recordingMode: mic.recordingMode,
        recorder: mic.recorders,
        file: mic.files.size,
        room: room.joined,
        listener: room.listeners.size,
        serverCall: serverCalls.size,
        screen: state().inputMode === 'call',
      }
      return Object.entries(all).flatMap(([name, isHeld]) => (isHeld ? [name] : []))
    },
  }
}

export type OpenCall = Awaited<ReturnType<typeof openCall>>
