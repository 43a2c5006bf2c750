import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { test } from 'vitest'
import { KIND_BED, KIND_WAKE } from '@/constants/notificationKinds'
import { parseJson } from '@/lib/shape'
import type { Http, HttpReply } from '@/platform/contract'
import { loadScreens } from './screens.testing'

// Someone in a hurry talks to the face, and in half of the stories also to the home chat and the butler, while the
// server is slow, and answers overtake each other, hang or get lost. Every alarm and reminder has a minute of its own,
// 10 to 59, by which the test knows the words that asked for it.

const STEPS = 10
const LONGEST_TURN_MS = 400_000
const DISH = { id: 'meat', name: '手把肉' }

type Kind = 'wake' | 'bed'
/** The minute at which an alarm rings; null when it is off. */
type Alarms = Partial<Record<Kind, number | null>>

interface Saying {
  text(minute: number): string
  claim?: string
  does?(minute: number): Alarms
  /** It asks for a reminder, beside the earlier ones or in their place. */
  reminds?: 'too' | 'instead'
}

const WAKE: Saying = { text: (m) => `明早7点${m}分叫我`, claim: '闹钟定好了。', does: (m) => ({ wake: m }) }
const REMINDERS: Saying[] = [
  { text: (m) => `明天8点${m}分提醒我吃药`, claim: '记下了。', reminds: 'too' },
  { text: (m) => `不对，9点${m}分`, claim: '记下了。', reminds: 'instead' },
]
const SAYINGS: Saying[] = [
  { text: () => '谢谢' },
  { text: () => '来一份手把肉', claim: '手把肉放篮子里了。' },
  { text: () => '来一份手把肉', claim: '手把肉放篮子里了。' },
  WAKE,
  WAKE,
  { text: (m) => `晚上10点${m}分提醒我睡觉`, claim: '睡前提醒定好了。', does: (m) => ({ bed: m }) },
  { text: () => '不用叫我了', claim: '叫醒关掉了。', does: () => ({ wake: null }) },
  { text: () => '都关了', claim: '闹钟和睡前提醒都关掉了。', does: () => ({ wake: null, bed: null }) },
]

interface Said extends Saying {
  /** That of its request, once it was sent. */
  id?: string
  minute: number
  on: string
  /** The server answers it in full, and in time. */
  answered: boolean
}

/** It does each request that it gets once, also when nobody waits for the answer any more. */
function createServer({ below, chance, pick, wait, note, fault }: SimulatedPhone, said: Said[]) {
  const held = { dishes: 0 }
  const answers = new Map<string, Promise<object>>()
  const cart = () => (held.dishes ? [{ ...DISH, qty: held.dishes }] : [])

  function deedsOf({ does, reminds, minute }: Said, id: string) {
    const deed = (tool: string, args: object, result?: object) => ({
      protocol: 'lanhe.actions.v1',
      action_id: `${id}${tool}${JSON.stringify(args)}`,
      type: 'companion.exec',
      payload: { tool, args, result },
    })
    const pills = { title: '吃药' }
    const kept = reminds && deed('remember_note', pills, { at: new Date().setHours(33, minute, 0, 0) })
    if (kept) return reminds === 'instead' ? [deed('forget_note', pills), kept] : [kept]
    const asked = Object.entries(does?.(minute) ?? {})
    if (asked.length > 1) return [deed('cancel_alarm', { kind: 'all' })]
    return asked.map(([kind, at]) =>
      at === null
        ? deed('cancel_alarm', { kind })
        : deed('set_alarm', { kind, time: `${kind === 'bed' ? 22 : '07'}:${at}` }),
    )
  }

  async function answer(id: string, one: Said) {
    const text = one.text(one.minute)
    if (text.includes('来一份')) held.dishes++
    await wait(below(pick([100, 2000, 6000, 12_000])))
    note(`  the server has done ${text}, and holds ${held.dishes}`)
    return { actions: deedsOf(one, id), path: 'talk', cart: cart() }
  }

  async function talk(pathname: string, body: string, signal?: AbortSignal | null): Promise<HttpReply> {
    const way = pick(['whole', 'whole', 'whole', 'whole', 'lost', 'cut', 'never'] as const)
    const { client_msg_id: id = '', text } = parseJson(body) as Record<string, string>
    const mine = said.find((one) => one.id === id) ?? said.find((one) => !one.id && one.text(one.minute) === text)
    if (!mine) throw new Error(`nobody said ${text}`)
    mine.id = id
    note(`  the server hears ${text}: ${way}`)
    if (way === 'lost') throw new TypeError('Network request failed')
    const done = answers.get(id) ?? answer(id, mine)
    answers.set(id, done)
    if (way === 'never') {
      return new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new Error('aborted'))))
    }
    mine.answered ||= way === 'whole' || pathname === '/api/chat'
    const reply = mine.claim ?? '好的。'
    if (pathname === '/api/chat') return Response.json({ reply, ...(await done) })
    const start = async (pipe: ReadableStreamDefaultController) => {
      const send = (event: object) => pipe.enqueue(new TextEncoder().encode(`${JSON.stringify(event)}\n`))
      send({ type: 'ping' })
      const end = await done
      if (signal?.aborted) return
      if (chance(0.5)) send({ type: 'say', text: '好的。' })
      await wait(below(pick([10, 2000])))
      if (signal?.aborted) return
      if (way === 'whole') {
        send({ type: 'say', text: reply, pending: Boolean(mine.claim) })
        // The basket is as it was when the answer was made, and others may have changed it since.
        send({ type: 'end', ...end })
        note(`  answered: ${text}`)
        await wait(below(pick([10, 20_000])))
      }
      pipe.close()
    }
    return new Response(new ReadableStream({ start: (pipe) => void start(pipe) }))
  }

  const fetch: Http['fetch'] = async (url, { body = '', signal, method } = {}) => {
    const { pathname } = new URL(url)
    await wait(below(300))
    if (pathname === '/api/cart') {
      if (method === 'POST') fault(`the phone has changed the basket by itself: ${body}`)
      const text = JSON.stringify({ items: cart() })
      return { ok: true, status: 200, headers: new Headers(), body: null, text: async () => text } satisfies HttpReply
    }
    if (!pathname.startsWith('/api/chat')) throw new TypeError('Network request failed')
    return talk(pathname, body, signal)
  }
  return { held, fetch }
}

async function load(phone: SimulatedPhone, fetch: Http['fetch']) {
  const screens = await loadScreens(phone, fetch)
  const { peekButler } = await import('@/companion/butler/butlerBook')

  function ringing(kind: Kind): number | null {
    const name = { wake: KIND_WAKE, bed: KIND_BED }[kind]
    const own = screens
      .planned()
      .filter(({ content, trigger }) => content.data?.kind === name && trigger.type === 'daily')
    const minutes = own.map(({ trigger }) => (trigger.type === 'daily' ? trigger.minute : 0))
    return minutes.length > 1 ? Number.NaN : (minutes[0] ?? null)
  }
  const reminders = async () => (await peekButler('u:1')).notes.map(({ at }) => new Date(at ?? 0).getMinutes())
  return { ...screens, ringing, reminders }
}

/** The last words on an alarm count, whichever answer comes first. Newer ones that got no answer may count too. */
function alarmFault(kind: Kind, said: Said[], rings: number | null): string {
  const about = said.filter(({ does, minute }) => kind in (does?.(minute) ?? {})).reverse()
  // The butler leaves only 都关了 to the server.
  const isSure = ({ answered, on, text, minute }: Said) => answered || (on === 'butler' && /我/.test(text(minute)))
  const sure = about.findIndex(isSure)
  const counting = sure < 0 ? about : about.slice(0, sure + 1)
  const allowed = [...counting.map(({ does, minute }) => does?.(minute)[kind] ?? null), ...(sure < 0 ? [null] : [])]
  return allowed.includes(rings) ? '' : `${kind} rings at ${rings}, not ${allowed.join(' or ')}`
}

async function play(phone: SimulatedPhone) {
  const { below, pick, chance, note, fault, seed } = phone
  localStorage.clear()
  const said: Said[] = []
  const { held, fetch } = createServer(phone, said)
  const { signIn, cart, ringing, reminders, chat, face, butler } = await phone.start(() => load(phone, fetch))
  signIn()
  face.leaveFace()
  await phone.pass(1000)

  const SCREENS = {
    chat: { focus: chat.focus, say: (text: string) => chat.sendChatText(text) },
    face: { focus: face.focus, say: (text: string) => face.sendText(text) },
    butler: { focus: butler.focus, say: (text: string) => butler.onText(text) },
  }
  const names = Object.keys(SCREENS) as (keyof typeof SCREENS)[]
  const staysOnFace = seed % 2 === 0
  let at = staysOnFace ? 'face' : pick(names)
  let leave = SCREENS[at].focus()
  let running = 0
  const told: string[] = []
  butler.voice.subscribe(() => told.push(butler.voice.getSnapshot().sayText))

  for (let minute = 10; minute < 10 + STEPS; minute++) {
    if (!staysOnFace && chance(0.2)) {
      leave()
      at = pick(names)
      leave = SCREENS[at].focus()
    }
    // The butler would keep a reminder by itself.
    const saying = pick(at !== 'butler' && chance(0.3) ? REMINDERS : SAYINGS)
    said.push({ ...saying, minute, on: at, answered: false })
    note(`${at}: ${saying.text(minute)}`)
    running++
    void SCREENS[at].say(saying.text(minute)).then(() => running--)
    await phone.pass(below(pick([5, 300, 3000, 12_000])))
  }
  await phone.pass(LONGEST_TURN_MS)

  const bubbles = chat.messages.getSnapshot().map((message) => message.getSnapshot().text)
  const { caption } = face.state.getSnapshot()
  note(`${bubbles.join(' | ')} — ${caption}`)
  const thinks = chat.state.getSnapshot().busy || butler.voice.stillThinking() || face.state.phase() === 'thinking'
  if (running || thinks) fault(`not at rest: ${running} turns`)
  const { count } = cart.getSnapshot()
  if (count !== held.dishes) fault(`the basket shows ${count} dishes, and the server holds ${held.dishes}`)

  for (const kind of ['wake', 'bed'] as const) {
    const wrong = alarmFault(kind, said, ringing(kind))
    if (wrong) fault(wrong)
  }
  const asked = said.filter((one) => one.reminds)
  const first = asked.findLastIndex((one) => one.reminds === 'instead')
  const wanted = asked.slice(Math.max(0, first)).map((one) => one.minute)
  const kept = (await reminders()).sort()
  if (asked.every((one) => one.answered) && `${kept}` !== `${wanted}`) fault(`reminders at ${kept}, not ${wanted}`)

  if (!staysOnFace) return
  const { wake, bed } = { wake: ringing('wake'), bed: ringing('bed') }
  const lies =
    (/闹钟定好/.test(caption) && wake === null) ||
    (/睡前提醒定好/.test(caption) && bed === null) ||
    (/叫醒关掉/.test(caption) && wake !== null) ||
    (/都关掉/.test(caption) && (wake !== null || bed !== null))
  if (lies) fault(`the last word is ${caption}, with ${wake} and ${bed}`)
}

test(
  'whatever the server does, the last words on an alarm count, and the basket is the server’s',
  { timeout: 600_000 },
  () => onPhones(60, play),
)
