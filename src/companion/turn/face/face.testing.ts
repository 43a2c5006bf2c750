import { vi } from 'vitest'
import { markServer } from '@/companion/actions/serverCaps'
import { clearQuiet, setActivityLevel, setCall } from '@/companion/mascot/activity'
import { haptics } from '@/platform/haptics'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer, PlayerStatus } from '@/platform/sound/contract'
import { microphone } from '@/platform/sound/microphone'
import { companionOf } from '../../../../server/companion/turns'
import { setQuietSession } from '../quietSession'
import type { Target } from '../target'
import { LINE_MS, watchedPhone } from '../turn.testing'
import { createFace } from './face'

// The face screen with all its real modules, the stand-in server, and a speaker that can be listened to.

const FIRST_SOUND_MS = 100

/** A recorded line of the app's own is "♪". */
function fakeSpeaker() {
  const speaker = { fetched: [] as string[], sounded: [] as string[], players: 0, broken: false }
  vi.spyOn(audio, 'createPlayer').mockImplementation((source) => {
    const text = new URL(String(source), 'http://phone').searchParams.get('text') ?? '♪'
    const listeners = new Set<(status: PlayerStatus) => void>()
    const report = (change: Partial<PlayerStatus>) => {
      const status = { loaded: true, playing: true, finished: false, currentTime: 0, duration: 1, error: null }
      for (const listener of [...listeners]) listener({ ...status, ...change })
    }
    let timer: ReturnType<typeof setTimeout>
    speaker.fetched.push(text)
    speaker.players++
    const player: Partial<AudioPlayer> = {
      play() {
        if (speaker.broken) return
        timer = setTimeout(() => {
          speaker.sounded.push(text)
          timer = setTimeout(() => report({ finished: true, playing: false }), LINE_MS)
          report({})
        }, FIRST_SOUND_MS)
      },
      remove() {
        clearTimeout(timer)
        speaker.players--
      },
      onStatus(listener) {
        listeners.add(listener)
        return () => listeners.delete(listener)
      },
    }
    return player as AudioPlayer
  })
  return speaker
}

interface Options {
  /** Without this, the greeting is already over. */
  greets?: boolean
  afterOrder?: boolean
  /** Hour and minute of the phone's clock. */
  at?: [number, number]
  /** Runs before the screen is built. */
  before?: () => unknown
}

export async function openFace({ greets = false, afterOrder, at: [hour, minute] = [10, 0], before }: Options = {}) {
  const phone = await watchedPhone()
  vi.setSystemTime(new Date(2031, 4, 20, hour, minute))
  const speaker = fakeSpeaker()
  const mic = vi.spyOn(microphone, 'permission').mockResolvedValue({ granted: true, canAskAgain: false })
  vi.spyOn(haptics, 'vibrate').mockReturnValue()
  companionOf(phone.server.world).pace = 0
  markServer({ path: 'talk' })
  setQuietSession(false)
  setActivityLevel('gentle')
  clearQuiet()
  setCall('')
  await before?.()

  const opened: Target[] = []
  const face = createFace({ open: (target) => opened.push(target), onCards() {}, afterOrder })
  if (!greets) face.leaveFace()
  const tearDown = face.start()
  const blur = face.focus()
  phone.atTheEnd(blur, tearDown)
  const view = face.state.getSnapshot

  /** Waits until the face has rested for a second, and so has nothing more to say. */
  async function rested() {
    let busyAt = Date.now()
    await phone.until(() => {
      if (view().phase !== 'off') busyAt = Date.now()
      return Date.now() - busyAt > 1000
    })
  }

  return {
    ...phone,
    face,
    view,
    speaker,
    mic,
    opened,
    blur,
    rested,
    cards: () => view().cards.map(({ type }) => type),
    streamed: () => phone.asked('/api/chat-stream').map(({ text }) => text),

    /** Gives the caption that stands when all is said. */
    async send(text: string) {
      void face.sendText(text)
      await rested()
      return view().caption
    },

    /** Sends a text, and gives the stream of its reply to write. */
    async ask(text: string) {
      const script = phone.script()
      void face.sendText(text)
      await phone.until(() => script.asked)
      return script
    },
  }
}

export type OpenFace = Awaited<ReturnType<typeof openFace>>
