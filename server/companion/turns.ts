import { setTimeout as pause } from 'node:timers/promises'
import { hear } from '../hearing'
import { noteTurn } from '../memory'
import { type Cart, type CartLine, cartOf, linesOf, setQty } from '../ordering/carts'
import { latestOf, PLAIN } from '../tuning/tuning'
import { keptFor, type Member, type World } from '../world'
import { answer } from './answer'
import { phoneOf } from './context'
import { type Answer, type Asked, EXEC } from './reply'
import { noteAvoided } from './themes/likings'
import { noteMeals } from './themes/mealDays'
import { shownIn } from './themes/menu'

export interface Asking extends Pick<Asked, 'forecastOf'> {
  sessionId: string
  /** The phone repeats a turn under the same id when it did not get the whole answer. */
  messageId: string
  text: string
  /** There was a recording in place of a text. */
  spoken: boolean
  member: Member | null
  context: unknown
}

/** What is to go wrong in one turn. */
export interface Mishaps {
  /** The phone's work is claimed, but no action for it is sent. */
  claimOnly?: boolean
  /** The stream stops before its end event. */
  cut?: boolean
  /** While the reply is streamed, the basket gets so many of this dish. */
  cartMeanwhile?: { id: string; qty: number }
}

interface Turn {
  heard: string | null
  answer: Omit<Answer, 'asks' | 'spokenOf' | 'path'> & { path?: string }
  cart: Cart
  /** The basket's version right after the answer. */
  version: number
  mishaps: Mishaps
}

interface Companion {
  turns: Map<string, Promise<Turn>>
  /** 1 is a person's pace; a journey in a hurry sets 0. */
  pace: number
  /** Plays the server of the older generation. */
  older: boolean
  next: Mishaps
}

const TURNS_KEPT = 500
const MS_PER_CHARACTER = 45
const SEARCH_MS = 900
const PIECE = 3

export const companionOf = keptFor<World, Companion>(() => ({ turns: new Map(), pace: 1, older: false, next: {} }))

/** A conversation belongs to whoever owns the basket. */
const conversationOf = keptFor<Cart, Pick<Asked, 'question' | 'spokenOf' | 'turn'>>(() => ({ spokenOf: [], turn: 0 }))

async function newTurn(world: World, { sessionId, text, spoken, member, context, forecastOf }: Asking): Promise<Turn> {
  const companion = companionOf(world)
  const mishaps = companion.next
  companion.next = {}

  const heard = spoken ? hear(world, 'call') : null
  const cart = cartOf(world, sessionId, member)
  const conversation = conversationOf(cart)
  const habits = member ? latestOf(world, member).persona : PLAIN
  const phone = phoneOf(context, text, world.now(), habits.call)
  const { spokenOf } = conversation
  const asked = { ...conversation, world, cart, member, text: heard ?? text, spoken, phone, habits, forecastOf }
  conversation.turn++
  // A phone that was started anew has forgotten 打包.
  cart.wasToLeave ||= cart.quantities.size > 0 && cart.mode !== 'dine_in'
  cart.mode = phone.mode ?? cart.mode
  noteMeals(asked)
  noteAvoided(asked, cartOf(world, sessionId, null))
  const { asks, path, spokenOf: about, ...rest } = await answer(asked)
  conversation.question = asks
  conversation.spokenOf = about ?? shownIn(rest.actions) ?? spokenOf
  if (member) noteTurn(world, member, path)

  const actions = mishaps.claimOnly ? rest.actions?.filter(({ type }) => type !== EXEC) : rest.actions
  return {
    heard,
    cart,
    version: cart.version,
    mishaps,
    answer: { ...rest, actions, ...(!companion.older && { path }) },
  }
}

/** Answers a turn once: whoever asks again under the same id gets the same answer, and no dish twice. */
function turnOf(world: World, asking: Asking): Promise<Turn> {
  const { turns } = companionOf(world)
  const key = `${asking.member?.id ?? ''}:${asking.sessionId}:${asking.messageId}`
  const turn = turns.get(key) ?? newTurn(world, asking)
  if (asking.messageId) turns.set(key, turn)
  // A failure is no answer: the next try gets its own.
  turn.catch(() => turns.delete(key))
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
    world.say(`豆卷 failed to answer: ${error instanceof Error ? error.message : error}`)
    yield event({ type: 'error', error: '豆卷走神了，再说一遍？' })
  }
}

async function* tellTurn(world: World, asking: Asking): AsyncGenerator<string> {
  const { pace } = companionOf(world)
  // Even a timer of no length takes real time, while a test's own clock races on.
  const wait = async (ms: number) => pace > 0 && pause(ms * pace)

  yield event({ type: 'ping' })
  const { heard, answer, cart, version, mishaps } = await turnOf(world, asking)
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

  if (mishaps.cartMeanwhile) setQty(world, cart, mishaps.cartMeanwhile.id, mishaps.cartMeanwhile.qty)
  if (mishaps.cut) return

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

/** The same turn as one answer, not as a stream of events. */
export async function wholeReply(world: World, asking: Asking): Promise<object> {
  const { heard, answer, cart } = await turnOf(world, asking)
  const { lines, ...end } = answer
  const reply = lines
    .filter(({ filler }) => !filler)
    .map(({ text }) => text)
    .join('')
  return { reply, ...(heard !== null && { asr: heard }), ...end, cart: linesOf(world, cart) }
}
