import { aiAllowed, askAiConsent } from '@/api/consent'
import { logEvent } from '@/api/track'
import type { ChatCall } from '@/companion/turn/chat/chat'
import type { InputMode } from '@/companion/turn/talkStates'
import { createStore, type Readable } from '@/lib/store'
import { audio } from '@/platform/sound/audio'
import { putOffNotifyQuestion } from '@/services/reminders/byKind'
import { askForDevices } from './devices'
import { createLoopWay, type LoopWay } from './loop/loop'
import { createRoomWay } from './room/room'
import { createSounds } from './sounds'
import type { Surroundings, Way } from './way'

export interface CallState {
  muted: boolean
  /** Since the call was answered. */
  callSeconds: number
  captionsOn: boolean
}

export interface Call extends ChatCall, Readable<CallState> {
  toggleMute(): void
  toggleCaptions(): void
  /** A tap on the companion while it speaks. */
  interruptCallSpeech(): void
}

/** Each phase is a new object: code that has waited compares it to see whether the call has moved on meanwhile. */
type Phase = { is: 'off' } | { is: 'asking' } | { is: 'room'; way: Way } | { is: 'loop'; way: LoopWay }

const FRESH: CallState = { muted: false, callSeconds: 0, captionsOn: false }

/**
 * The home chat's hands-free call. It tries the real-time room; when that can't be reached or breaks,
 * the same call goes on as a loop of recordings and replies.
 */
export function createCall(surroundings: Surroundings): Call {
  const { chat } = surroundings
  const store = createStore(FRESH)
  const change = (part: Partial<CallState>) => store.update((now) => ({ ...now, ...part }))
  const isMuted = () => store.getSnapshot().muted
  const sounds = createSounds()
  let phase: Phase = { is: 'off' }
  let callTimer: ReturnType<typeof setInterval> | undefined
  let allowNotifyQuestion = () => {}
  let letSoundGo = () => {}

  const way = () => ('way' in phase ? phase.way : null)
  const loop = () => (phase.is === 'loop' ? phase.way : null)

  async function startCall() {
    if (phase.is !== 'off') return
    // Asked here, because the sound of the room does not go through the requests that check the consent.
    if (!aiAllowed()) return askAiConsent()
    chat.interrupt()
    const asking: Phase = { is: 'asking' }
    phase = asking
    // A first sign-in, an order or a booked meal brings the question about notifications.
    allowNotifyQuestion = putOffNotifyQuestion()
    const devices = await askForDevices(() => phase === asking)
    if (phase !== asking) return
    if (!devices) hangup()
    else if ('refusal' in devices) giveUp(devices.refusal, 'text')
    else await ring(devices.bluetoothOk)
  }

  function ring(bluetoothOk: boolean): Promise<void> {
    const room = createRoomWay(surroundings, {
      isMuted,
      unmute: () => change({ muted: false }),
      onLive: answered,
      onBroken: (reason, resumed) => void fallBackToLegacy(reason, resumed),
    })
    phase = { is: 'room', way: room }
    letSoundGo = audio.hold()
    chat.interrupt()
    store.set(FRESH)
    chat.captions.change({ aiSubtitle: '', userSubtitle: '', currentOrder: null, showsBasket: true })
    chat.state.change({ inputMode: 'call', indicator: 'ringing' })
    sounds.ring()
    return room.connect(bluetoothOk)
  }

  /** A call that moves from the room to the loop keeps its running time. */
  function answered() {
    sounds.connect()
    callTimer ??= setInterval(() => change({ callSeconds: store.getSnapshot().callSeconds + 1 }), 1000)
  }

  async function fallBackToLegacy(reason: string, resumed: boolean) {
    const broken = phase
    logEvent('rtc_fallback', reason || 'unknown')
    // The room has the microphone until it is left.
    await way()?.stop()
    if (phase !== broken) return
    const legacy = createLoopWay(chat, { isMuted, sounds, giveUp })
    phase = { is: 'loop', way: legacy }
    answered()
    legacy.greet(resumed)
  }

  function hangup() {
    const ended = way()
    phase = { is: 'off' }
    allowNotifyQuestion()
    if (!ended) return
    void ended.stop().then(letSoundGo)
    clearInterval(callTimer)
    callTimer = undefined
    sounds.stop()
    chat.state.change({ inputMode: 'ptt' })
    chat.interrupt()
  }

  /** The call's screen is gone by then, so the chat says why. */
  function giveUp(line: string, inputMode: InputMode) {
    hangup()
    chat.state.change({ inputMode })
    chat.messages.add('ai', { text: line })
  }

  return {
    getSnapshot: store.getSnapshot,
    subscribe: store.subscribe,
    startCall,
    hangup,
    asksPermission: () => phase.is === 'asking',
    inRoom: () => phase.is === 'room',
    listen: () => loop()?.listen(),
    listenAfterCue: () => loop()?.listenAfterCue(),
    stopListening: () => loop()?.stopListening(),
    toggleCaptions: () => change({ captionsOn: !store.getSnapshot().captionsOn }),

    toggleMute() {
      change({ muted: !isMuted() })
      way()?.followMute()
    },

    interruptCallSpeech() {
      if (chat.state.getSnapshot().indicator === 'speaking') way()?.bargeIn()
    },
  }
}
