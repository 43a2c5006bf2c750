import type { FastifyInstance } from 'fastify'
import { vi } from 'vitest'
import type { Http, HttpReply, KeyValueStore } from '@/platform/contract'

// A phone for seeded simulations of the real modules: its clock, its luck, its storage and its network
// all follow one number, so a seed that fails does so again.
//
//     SEEDS=1000 npx vitest run <file>    more seeds than the test asks for
//     SEED=417 npx vitest run <file>      one of them again

/** How often things go wrong, from 0 to 1. A simulation may change them at any time. */
export interface Trouble {
  /** The storage refuses a call, or does a write and loses its answer. */
  storage: number
  /** The storage says it has written, and has not. */
  droppedWrites: number
  /** A request meets one of `MISHAPS`. */
  network: number
}

const MISHAPS = ['lost', 'arrives late', 'reply lost', 'reply late', 'reply never ends', 'bad gateway'] as const

export interface SentRequest {
  method: string
  path: string
  headers: Record<string, string>
  body: string
  mishap: (typeof MISHAPS)[number] | null
}

/** What a garbled key reads as. */
const GARBAGE = '[{'
const SWITCHED_ON_AT = Date.UTC(2026, 2, 5, 4)

const never = () => new Promise<never>(() => {})

function createDice(seed: number) {
  let state = seed
  const random = () => {
    state = (state + 0x9e3779b9) | 0
    let mixed = Math.imul(state ^ (state >>> 16), 0x21f0aaad)
    mixed = Math.imul(mixed ^ (mixed >>> 15), 0x735a2d97)
    return ((mixed ^ (mixed >>> 15)) >>> 0) / 2 ** 32
  }
  const below = (limit: number) => Math.floor(random() * limit)
  return {
    random,
    below,
    chance: (rate: number) => random() < rate,
    pick: <T>(list: readonly T[]): T => list[below(list.length)]!,
  }
}

/** Time passes only in `pass` and `settled`, and stands still while the world outside the phone works. */
function createClock() {
  vi.useFakeTimers({
    now: SWITCHED_ON_AT,
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  })
  const { setTimeout: after } = globalThis
  const due: (() => Promise<void>)[] = []
  const appTimers: ReturnType<typeof setTimeout>[] = []
  let outside = false
  for (const name of ['setTimeout', 'setInterval'] as const) {
    const set = globalThis[name]
    vi.stubGlobal(name, (step: () => void, ms?: number) => {
      const timer = set(step, ms)
      if (!outside) appTimers.push(timer)
      return timer
    })
  }

  async function runUntil(over: () => boolean) {
    await vi.advanceTimersByTimeAsync(0)
    while (!over()) {
      if (!vi.getTimerCount()) throw new Error('waits for something that will never come')
      await vi.advanceTimersToNextTimerAsync()
      if (!due.length && vi.getTimerCount()) continue
      // The app comes to rest first, or its own timers would pass for the world's and outlive it,
      // and work that is still under way for work that waits for nothing.
      await vi.advanceTimersByTimeAsync(0)
      outside = true
      for (const work of due.splice(0)) await work()
      outside = false
    }
  }
  const wait = (ms: number) => new Promise<void>((resolve) => after(resolve, ms))

  async function settled<T>(work: Promise<T>): Promise<T> {
    let over = false
    void Promise.allSettled([work]).then(() => {
      over = true
    })
    await runUntil(() => over)
    return work
  }

  return {
    wait,
    settled,
    pass: (ms: number) => settled(wait(ms)),
    /** Happens also when the app is gone by then. */
    outsideAfter: (ms: number, work: () => Promise<void>) => void after(() => due.push(work), ms),
    dropAppTimers: () => {
      for (const timer of appTimers.splice(0)) clearTimeout(timer)
    },
  }
}

function createPhone(seed: number) {
  const dice = createDice(seed)
  const { chance, below, pick } = dice
  const clock = createClock()
  vi.spyOn(Math, 'random').mockImplementation(createDice(~seed).random)

  const trouble: Trouble = { storage: 0, droppedWrites: 0, network: 0 }
  const disk = new Map<string, string>()
  const garbled = new Set<string>()
  const story: string[] = []
  const faults: string[] = []
  let server: { app: FastifyInstance; onSend(request: SentRequest): void } | undefined
  let run = 0

  const note = (line: string) => void story.push(`${((Date.now() - SWITCHED_ON_AT) / 1000).toFixed(3)} s  ${line}`)
  const fault = (line: string) => {
    faults.push(line)
    note(`FAULT: ${line}`)
  }

  /** A wait of the app's. It never ends when the app is killed meanwhile. */
  async function wait(ms: number) {
    const from = run
    await clock.wait(ms)
    if (run !== from) await never()
  }

  /** The way to one of the phone's facilities: it takes a moment, calls overtake each other, and some are refused. */
  async function reach(refusals = trouble.storage) {
    await wait(below(20))
    if (chance(refusals)) throw new Error('refused')
  }

  const storage: KeyValueStore = {
    async get(key) {
      await reach()
      return garbled.has(key) ? GARBAGE : (disk.get(key) ?? null)
    },
    async set(key, value) {
      await reach()
      if (garbled.has(key)) fault(`wrote over the unreadable ${key}`)
      if (!chance(trouble.droppedWrites)) disk.set(key, value)
      await reach()
    },
    async remove(...keys) {
      await reach()
      for (const key of keys) disk.delete(key)
    },
  }

  /** A request that has left reaches the server whether or not the app still waits for it. */
  const fetch: Http['fetch'] = (url, { method = 'GET', headers = {}, body = '', signal } = {}) =>
    new Promise<HttpReply>((resolve, reject) => {
      const from = run
      const { pathname: path, search } = new URL(url)
      const mishap = chance(trouble.network) ? pick(MISHAPS) : null
      const way = (late: boolean) => (late ? 15_000 + below(45_000) : 10 + below(pick([100, 100, 3000])))
      const [there, back] = [way(mishap === 'arrives late'), way(mishap === 'reply late')]
      note(`${method} ${path} ${headers['Idempotency-Key'] ?? ''} ${body} ${mishap ?? ''}`)
      server?.onSend({ method, path, headers, body, mishap })
      signal?.addEventListener('abort', () => reject(new Error('aborted')))

      const answer = async (status: number | null, text = '') => {
        await clock.wait(back)
        if (run !== from) return
        if (status === null) return reject(new TypeError('Network request failed'))
        const read = mishap === 'reply never ends' ? never : async () => text
        resolve({ ok: status < 300, status, headers: new Headers(), body: null, text: read })
      }
      clock.outsideAfter(there, async () => {
        if (!server || mishap === 'lost') return void answer(null)
        const reply = await server.app.inject({ method: method as 'GET', url: path + search, headers, payload: body })
        if (mishap === 'bad gateway') void answer(502)
        else void answer(mishap === 'reply lost' ? null : reply.statusCode, reply.payload)
      })
    })

  return {
    seed,
    ...dice,
    trouble,
    /** What outlasts a restart. */
    disk,
    /** Keys that read as garbage for now; to write over one is a fault. */
    garbled,
    faults,
    story,
    /** A line of the story that is told when the seed fails. */
    note,
    /** Something that must never happen has happened. */
    fault,
    wait,
    reach,
    pass: clock.pass,
    /** Lets time pass until the work is done, and gives its outcome. */
    settled: clock.settled,

    /** Without a server every request is lost. Replies come whole, not streamed. */
    connect(app: FastifyInstance, onSend: (request: SentRequest) => void = () => {}) {
      server = { app, onSend }
    },

    /** Kills the app if it runs, and starts it anew: `load` imports its modules, which know nothing but the disk. */
    async start<App>(load: () => Promise<App>): Promise<App> {
      await vi.advanceTimersByTimeAsync(0)
      note(run++ ? 'killed and started again' : 'started')
      clock.dropAppTimers()
      vi.resetModules()
      Object.assign((await import('@/platform/storage')).storage, storage)
      Object.assign((await import('@/platform/http')).http, { fetch })
      return load()
    },
  }
}

export type SimulatedPhone = ReturnType<typeof createPhone>

/** Plays a story on one phone for each seed. Fails with every seed that met a fault, and the story of the first. */
export async function onPhones(count: number, play: (phone: SimulatedPhone) => Promise<void>): Promise<void> {
  const { SEED, SEEDS } = process.env
  const seeds = SEED ? [Number(SEED)] : Array.from({ length: Number(SEEDS) || count }, (_seed, index) => index + 1)
  const failed: SimulatedPhone[] = []
  for (const seed of seeds) {
    const phone = createPhone(seed)
    await play(phone).catch((error) => phone.fault(error?.stack ?? String(error)))
    vi.unstubAllGlobals()
    vi.restoreAllMocks()
    vi.useRealTimers()
    if (phone.faults.length) failed.push(phone)
  }
  const [first] = failed
  if (!first) return
  const list = failed.map(({ seed, faults }) => `SEED=${seed}: ${faults[0]}`)
  throw new Error([`${failed.length} of ${seeds.length} seeds failed`, ...list, '', ...first.story].join('\n'))
}
