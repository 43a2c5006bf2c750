import { standIn } from '@testing/standIn'
import { afterEach, vi } from 'vitest'
import type { Registration } from '@/api/account'
import { setAiConsent } from '@/api/consent'
import { setFaceLogOwner } from '@/companion/mascot/faceLog'
import { pause } from '@/lib/pause'
import { appStates } from '@/platform/appStates'
import type { AppStateName, ScheduledNotification } from '@/platform/contract'
import { http } from '@/platform/http'
import { notifications } from '@/platform/notifications'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer, PlayerStatus } from '@/platform/sound/contract'
import { auth } from '@/services/account/auth'
import { cart } from '@/services/ordering/cart'
import { orderWatch } from '@/services/ordering/orderWatch'

// A phone that can be watched, with the stand-in server behind it: for the tests of every kind of turn.

/** How long a line sounds. */
export const LINE_MS = 400

/** Every line that is given to the speech service; a sound of the app's own is "♪". */
export function listenToSpeaker(): string[] {
  const spoken: string[] = []
  vi.spyOn(audio, 'createPlayer').mockImplementation((source) => {
    let listener = (_status: PlayerStatus) => {}
    const status = { loaded: true, playing: false, finished: true, currentTime: 1, duration: 1, error: null }
    spoken.push(new URL(String(source), 'http://phone').searchParams.get('text') ?? '♪')
    const player: Partial<AudioPlayer> = {
      play: () => void setTimeout(() => listener(status), LINE_MS),
      remove() {},
      onStatus(next) {
        listener = next
        return () => {}
      },
    }
    return player as AudioPlayer
  })
  return spoken
}

function fakeNotifications() {
  const tray = { granted: true, planned: [] as ScheduledNotification[], made: 0 }
  const permission = async () => ({ granted: tray.granted, canAskAgain: false })
  vi.spyOn(notifications, 'permission').mockImplementation(permission)
  vi.spyOn(notifications, 'requestPermission').mockImplementation(permission)
  vi.spyOn(notifications, 'scheduled').mockImplementation(async () => tray.planned)
  vi.spyOn(notifications, 'cancel').mockImplementation(async (gone) => {
    tray.planned = tray.planned.filter(({ id }) => id !== gone)
  })
  vi.spyOn(notifications, 'schedule').mockImplementation(async (content, trigger, id = `n${tray.made}`) => {
    await new Promise((resolve) => setTimeout(resolve, 100))
    tray.made++
    tray.planned = [...tray.planned.filter((other) => other.id !== id), { id, content, trigger }]
    return id
  })
  return tray
}

/** A reply's stream that the test writes line by line. */
function createScript() {
  let pipe: ReadableStreamDefaultController<Uint8Array>
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      pipe = controller
    },
  })
  const line = (event: unknown) => `${typeof event === 'string' ? event : JSON.stringify(event)}\n`
  const script = {
    body,
    asked: false,
    send(...events: unknown[]) {
      pipe.enqueue(new TextEncoder().encode(events.map(line).join('')))
      return script
    },
    /** Without an end event before it, the stream is cut. */
    close: () => pipe.close(),
    end: (fields: object = {}) => script.send({ type: 'end', ...fields }).close(),
  }
  return script
}

let lastId = 0
let stop = async () => {}
afterEach(() => stop())

export const delta = (text: string) => ({ type: 'delta', text })
export const say = (text: string, more: object = {}) => ({ type: 'say', text, ...more })
export const exec = (tool: string, args: object, action_id = `a${++lastId}`, result?: object) => ({
  protocol: 'lanhe.actions.v1',
  action_id,
  type: 'companion.exec',
  payload: { tool, args, result },
})

/** A member's phone, without a screen on it yet. */
export async function watchedPhone() {
  const server = await standIn()
  const spoken = listenToSpeaker()
  const tray = fakeNotifications()

  let appState: AppStateName = 'active'
  const appListeners = new Set<(state: AppStateName) => void>()
  vi.spyOn(appStates, 'current').mockImplementation(() => appState)
  vi.spyOn(appStates, 'onChange').mockImplementation((listener) => {
    appListeners.add(listener)
    return () => void appListeners.delete(listener)
  })

  const requests: { path: string; body: Record<string, unknown> }[] = []
  const scripts: ReturnType<typeof createScript>[] = []
  const wholeReplies: object[] = []
  vi.spyOn(http, 'fetch').mockImplementation(async (url, request) => {
    const path = new URL(url).pathname
    requests.push({ path, body: JSON.parse(request?.body ?? '{}') })
    const script = path === '/api/chat-stream' && scripts.shift()
    if (script) {
      script.asked = true
      return new Response(script.body)
    }
    const whole = /^\/api\/(voice-)?chat$/.test(path) && wholeReplies.shift()
    if (whole instanceof Error) throw whole
    return whole ? Response.json(whole) : fetch(url, request)
  })

  /** Someone new each time: nothing that the modules remember of an earlier test is theirs. */
  async function signIn() {
    const id = String(++lastId)
    server.world.members.set(id, { id, name: '牧民', phone: `1380000${id.padStart(4, '0')}`, points: 0, extra: {} })
    server.world.sessions.set(`t${id}`, id)
    await auth.loginDone({ id, token: `t${id}` } as Registration)
    setFaceLogOwner(id)
    cart.follow({ id })
    orderWatch.setUser({ id })
    await cart.hydrate()
    return id
  }
  await setAiConsent(true)
  const userId = await signIn()

  const lastSteps: (() => void)[] = []
  stop = async () => {
    for (const step of lastSteps) step()
    // The next test's first message would wait for this one's last, whose time stands still from now on.
    await through(pause(1000))
    orderWatch.dismiss()
    await server.stop()
  }

  /** Lets time pass until a promise has settled. */
  async function through(step: Promise<unknown>) {
    let over = false
    const watched = step.finally(() => {
      over = true
    })
    await server.until(() => over)
    await watched
  }

  return {
    server,
    userId,
    spoken,
    tray,
    requests,
    wholeReplies,
    signIn,
    through,
    atTheEnd: (...steps: (() => void)[]) => void lastSteps.push(...steps),
    until: server.until,
    wait: (ms: number) => through(new Promise((resolve) => setTimeout(resolve, ms))),
    /** The next turn's stream is this one, not the server's. */
    script() {
      const script = createScript()
      scripts.push(script)
      return script
    },
    asked: (path: string) => requests.filter((request) => request.path === path).map(({ body }) => body),
    alarms: () => tray.planned.filter(({ content }) => content.data?.kind === 'wake').map(({ trigger }) => trigger),
    setAppState(next: AppStateName) {
      appState = next
      for (const tell of [...appListeners]) tell(next)
    },
  }
}
