import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { test } from 'vitest'
import type { Registration } from '@/api/account'
import { lateCode } from '@/lib/lateCode'
import { parseJson } from '@/lib/shape'
import type { Http, HttpReply, Notifications, ScheduledNotification } from '@/platform/contract'
import type { AudioPlayer, PlayerStatus } from '@/platform/sound/contract'

// Someone in a hurry talks to the home chat, the face and the butler in turn, while the server is slow and replies are
// lost. Every wake call has a minute of its own, 10 to 59, by which the test knows it.

const STEPS = 14
const LONGEST_TURN_MS = 400_000
const OFF = '不用叫我了'
const SAYINGS = [
  () => '讲讲草原',
  () => '来一份手把肉',
  () => '来一份手把肉',
  (minute: number) => `明早7点${minute}分叫我`,
  (minute: number) => `明早7点${minute}分叫我`,
  () => OFF,
]
const NOT_DONE = /没办成|没办完|没收到|再说一[次遍]|稍后再试|办不了|没想好/g

/** It does each request that it gets once, also when nobody waits for the answer any more. */
function createServer({ below, chance, pick, wait, note }: SimulatedPhone) {
  const held = { dishes: 0 }
  const answers = new Map<string, Promise<object>>()
  /** The older server names no path, and the face then does all that it can by itself. */
  const path = pick(['talk', 'talk', undefined])
  const cart = () => (held.dishes ? [{ id: 'meat', name: '手把肉', qty: held.dishes }] : [])

  async function answer(id: string, text: string) {
    await wait(below(pick([100, 2000, 6000, 20_000])))
    const isOrder = text.includes('来一份')
    if (isOrder) held.dishes++
    const [, minute] = /7点(\d\d)分/.exec(text) ?? []
    const deed = (tool: string, args: object) => [
      { protocol: 'lanhe.actions.v1', action_id: id, type: 'companion.exec', payload: { tool, args } },
    ]
    const call = minute ? deed('set_alarm', { kind: 'wake', time: `07:${minute}` }) : []
    note(`  the server has done ${text}, and holds ${held.dishes}`)
    return {
      actions: text === OFF ? deed('cancel_alarm', { kind: 'wake' }) : call,
      path,
      cart: isOrder || chance(0.7) ? cart() : null,
    }
  }

  const fetch: Http['fetch'] = async (url, { body = '', signal, method } = {}) => {
    const { pathname } = new URL(url)
    await wait(below(300))
    if (pathname === '/api/cart' && method !== 'POST') {
      const text = JSON.stringify({ items: cart() })
      return { ok: true, status: 200, headers: new Headers(), body: null, text: async () => text } satisfies HttpReply
    }
    const way = pick(['whole', 'whole', 'whole', 'whole', 'lost', 'cut', 'never'] as const)
    if (!pathname.startsWith('/api/chat') || way === 'lost') throw new TypeError('Network request failed')
    const { client_msg_id: id, text } = parseJson(body) as Record<string, string>
    const done = answers.get(id!) ?? answer(id!, text!)
    answers.set(id!, done)
    if (way === 'never') {
      return new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new Error('aborted'))))
    }
    if (pathname === '/api/chat') return Response.json({ reply: '好的。', ...(await done) })
    const start = async (pipe: ReadableStreamDefaultController) => {
      const send = (event: object) => pipe.enqueue(new TextEncoder().encode(`${JSON.stringify(event)}\n`))
      const end = await done
      if (signal?.aborted) return
      if (chance(0.5)) send({ type: 'say', text: '好的。' })
      await wait(below(pick([10, 1000, 12_000])))
      if (signal?.aborted) return
      if (way === 'whole') send({ type: 'end', ...end })
      pipe.close()
    }
    return new Response(new ReadableStream({ start: (pipe) => void start(pipe) }))
  }
  return { held, fetch }
}

async function load({ wait, below }: SimulatedPhone, fetch: Http['fetch']) {
  let planned: ScheduledNotification[] = []
  const callsSet: number[] = []
  const permission = async () => ({ granted: true, canAskAgain: false })
  Object.assign((await import('@/platform/notifications')).notifications, {
    permission,
    requestPermission: permission,
    scheduled: async () => planned,
    async cancel(gone) {
      await wait(below(50))
      planned = planned.filter(({ id }) => id !== gone)
    },
    async schedule(content, trigger, id = `n${below(1e9)}`) {
      await wait(below(600))
      if (trigger.type === 'daily') callsSet.push(trigger.minute)
      planned = [...planned.filter((other) => other.id !== id), { id, content, trigger }]
      return id
    },
  } satisfies Partial<Notifications>)
  const { audio } = await import('@/platform/sound/audio')
  audio.createPlayer = () => {
    const player: Partial<AudioPlayer> = {
      play() {},
      remove() {},
      onStatus(listener) {
        void wait(below(900)).then(() => listener({ finished: true, playing: true } as PlayerStatus))
        return () => {}
      },
    }
    return player as AudioPlayer
  }
  Object.assign((await import('@/platform/appStates')).appStates, { current: () => 'active', onChange: () => () => {} })
  Object.assign((await import('@/platform/http')).http, { fetch })

  const { auth } = await import('@/services/account/auth')
  const { setAiConsent } = await import('@/api/consent')
  const { markServer } = await import('@/companion/actions/serverCaps')
  const { cart } = await import('@/services/ordering/cart')
  const { createChat } = await import('@/companion/turn/chat/chat')
  const answering = await import('@/companion/turn/chat/answering')
  const { createFace } = await import('@/companion/turn/face/face')
  const { createButler } = await import('./butler')

  function signIn() {
    void setAiConsent(true)
    void auth.loginDone({ id: '1', token: 't1' } as Registration)
    cart.follow({ id: '1' })
    markServer({ path: 'talk' })
  }
  const surroundings = { open() {}, onCards() {}, routes: [] }
  const lateCall = lateCode(() => Promise.reject(new Error('nobody calls here')))
  const chat = createChat({ ...surroundings, lateCall, fetchAnswering: async () => answering })
  const face = createFace(surroundings)
  const butler = createButler(surroundings)
  const ringing = () => planned.filter(({ content }) => content.data?.kind === 'wake').length
  return { signIn, cart, callsSet, ringing, chat, face, butler }
}

async function play(phone: SimulatedPhone) {
  const { below, pick, chance, note, fault } = phone
  localStorage.clear()
  const { held, fetch } = createServer(phone)
  const { signIn, cart, callsSet, ringing, chat, face, butler } = await phone.start(() => load(phone, fetch))
  signIn()
  face.leaveFace()
  await phone.pass(1000)

  /** How often the butler has owned up to something that was not done. */
  let ownedUp = 0
  let box = ''
  butler.voice.subscribe(() => {
    const { sayText } = butler.voice.getSnapshot()
    const news = sayText.startsWith(box) ? sayText.slice(box.length) : sayText
    ownedUp += news.match(NOT_DONE)?.length ?? 0
    box = sayText
  })

  const SCREENS = {
    chat: { focus: chat.focus, say: (text: string) => chat.sendChatText(text) },
    face: { focus: face.focus, say: (text: string) => face.sendText(text) },
    butler: { focus: butler.focus, say: (text: string) => butler.onText(text) },
  }
  const names = Object.keys(SCREENS) as (keyof typeof SCREENS)[]
  let at = pick(names)
  let leave = SCREENS[at].focus()
  let running = 0
  const wanted: { minute: number; on: string }[] = []
  let last = ''

  for (let minute = 10; minute < 10 + STEPS; minute++) {
    if (chance(0.2)) {
      leave()
      at = pick(names)
      leave = SCREENS[at].focus()
    }
    const text = pick(SAYINGS)(minute)
    if (text.includes('7点')) wanted.push({ minute, on: at })
    if (/叫我/.test(text)) last = at + text
    note(`${at}: ${text}`)
    running++
    void SCREENS[at].say(text).then(() => running--)
    await phone.pass(below(pick([5, 300, 3000, 30_000])))
  }
  await phone.pass(LONGEST_TURN_MS)

  const bubbles = chat.messages.getSnapshot().map((message) => message.getSnapshot().text)
  note(bubbles.join(' | '))
  const thinks = chat.state.getSnapshot().busy || butler.voice.stillThinking() || face.state.phase() === 'thinking'
  if (running || thinks) fault(`not at rest: ${running} turns`)
  const { count } = cart.getSnapshot()
  if (count !== held.dishes) fault(`the basket shows ${count} dishes, and the server holds ${held.dishes}`)
  if (callsSet.some((minute, index) => index > 0 && minute <= callsSet[index - 1]!)) {
    fault(`calls were set twice or out of order: ${callsSet}`)
  }
  if (last === `butler${OFF}` && ringing()) fault('a call rings that was taken back')
  // The face tells nothing once its screen was left, but in the log.
  const undone = wanted.filter(({ minute, on }) => on !== 'face' && !callsSet.includes(minute))
  const told = ownedUp + bubbles.filter((text) => text.match(NOT_DONE)).length
  if (undone.length > told) fault(`${undone.length} calls were not set, and ${told} of them told of`)
}

test('whatever screen it was said on, what was asked first is done first, and once', { timeout: 600_000 }, () =>
  onPhones(30, play),
)
