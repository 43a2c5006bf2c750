import { setTimeout as pause } from 'node:timers/promises'
import { type Cart, type CartLine, cartOf, linesOf } from '../carts'
import { hear } from '../hearing'
import { keptFor, type Member, type World } from '../world'
import { type Answer, answer } from './answer'

export interface Asking {
  sessionId: string
  /** The phone repeats a turn under the same id when it did not get the whole answer. */
  messageId: string
  text: string
  /** There was a recording in place of a text. */
  spoken: boolean
  member: Member | null
}

interface Turn {
  heard: string | null
  answer: Answer
  cart: Cart
  /** The basket's version right after the answer. */
  version: number
}

interface Companion {
  turns: Map<string, Turn>
  /** 1 is a person's pace; a journey in a hurry sets 0. */
  pace: number
}

const TURNS_KEPT = 500
const MS_PER_CHARACTER = 45
const SEARCH_MS = 900
const PIECE = 3

export const companionOf = keptFor<World, Companion>(() => ({ turns: new Map(), pace: 1 }))

/** Answers a turn once: whoever asks again under the same id gets the same answer, and no dish twice. */
function turnOf(world: World, { sessionId, messageId, text, spoken, member }: Asking): Turn {
  const { turns } = companionOf(world)
  const key = `${member?.id ?? ''}:${sessionId}:${messageId}`
  const known = messageId && turns.get(key)
  if (known) return known

  const heard = spoken ? hear(world) : null
  const cart = cartOf(world, sessionId, member)
  const turn = { heard, cart, answer: answer({ world, cart, member, text: heard ?? text }), version: cart.version }
  if (messageId) turns.set(key, turn)
  const [oldest] = turns.keys()
  if (turns.size > TURNS_KEPT && oldest) turns.delete(oldest)
  return turn
}

const listed = (lines: CartLine[]) => lines.map(({ name, qty }) => `${name} ${qty} 份`).join('、') || '空的'

const event = (fields: object) => `${JSON.stringify(fields)}\n`

/** One event a line, at the pace of someone who speaks. */
export async function* tell(world: World, asking: Asking): AsyncGenerator<string> {
  try {
    yield* tellTurn(world, asking)
  } catch (error) {
    world.say(`豆卷没答上来：${error instanceof Error ? error.message : error}`)
    yield event({ type: 'error', error: '豆卷走神了，再说一遍？' })
  }
}

async function* tellTurn(world: World, asking: Asking): AsyncGenerator<string> {
  const wait = (ms: number) => pause(ms * companionOf(world).pace)

  yield event({ type: 'ping' })
  const { heard, answer, cart, version } = turnOf(world, asking)
  if (heard !== null) yield event({ type: 'asr', text: heard })

  for (const line of answer.lines) {
    // The phone decides when a pending line is shown, and a filler only bridges the wait after it.
    if (!line.filler && !line.pending) {
      for (let at = 0; at < line.text.length; at += PIECE) {
        const text = line.text.slice(at, at + PIECE)
        await wait(text.length * MS_PER_CHARACTER)
        yield event({ type: 'delta', text })
      }
    }
    yield event({ type: 'say', ...line })
    if (line.filler) {
      await wait(SEARCH_MS)
      yield event({ type: 'ping' })
    }
  }

  const { lines: _, ...end } = answer
  const lines = linesOf(world, cart)
  const changed = cart.version !== version
  yield event({
    type: 'end',
    ...end,
    cart: lines,
    ...(changed && { cart_changed_meanwhile: true, final_reply: `篮子刚才又变了，现在是：${listed(lines)}。` }),
  })
}

/** The same turn in one piece. */
export function wholeReply(world: World, asking: Asking): object {
  const { heard, answer, cart } = turnOf(world, asking)
  const { lines, ...end } = answer
  const reply = lines
    .filter(({ filler }) => !filler)
    .map(({ text }) => text)
    .join('')
  return { reply, ...(heard !== null && { asr: heard }), ...end, cart: linesOf(world, cart) }
}
