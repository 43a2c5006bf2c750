import type { ActionEnvelope } from '@/api/companion'
import { AiConsentError } from '@/api/consent'
import { ChatStreamError } from '@/api/stream'
import { logEvent } from '@/api/track'
import { basketGot } from '@/companion/butler/cartGuard'
import { GIVEN_UP_LINE, NO_CONSENT_LINE, TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { rewriteActionOf, showChatRewrite } from '@/companion/look/cocreate'
import { petText } from '@/companion/mascot/activity'
import { askBrain, type BrainReply, BrainTimeout } from '@/companion/turn/askBrain'
import { type BasketKeeper, carryOut } from '@/companion/turn/deeds'
import { createGatedReply, type GatedReply } from '@/companion/turn/gatedReply'
import { unheardLine } from '@/companion/turn/leftToModel'
import { cardsOf } from '@/companion/turn/replyCards'
import { requestFor } from '@/companion/turn/request'
import { answerTold, type BasketBefore } from '@/companion/turn/requestsUnderWay'
import { type Target, targetOf } from '@/companion/turn/target'
import type { Turn } from '@/companion/turn/turns'
import { fixedLine } from '@/lib/fixedLine'
import { messageOf } from '@/lib/messageOf'
import { fieldsOf, textOf } from '@/lib/shape'
import type { RouteName } from '@/services/navigation'
import type { CartLine } from '@/services/ordering/cart'
import type { Voice } from './voice'

const NAVIGATE_AFTER_MS = 1800

const TOO_SLOW = fixedLine('网络有点慢，我没听清楚，再说一遍？')
const NO_NETWORK = fixedLine('网络打了个盹，再说一遍？')

export interface Surroundings {
  /** The screens that a reply may open. */
  routes: readonly RouteName[]
  open(target: Target): void
  /** Hears of every reply's cards. None is drawn here, but a notice may have a reminder to book. */
  onCards(cards: ActionEnvelope[]): void
}

interface Scene extends Surroundings {
  voice: Voice
  basket: BasketKeeper
  offerToPay(): void
  /** Does what the phone can do without the server; true when that was something. */
  answerAlone(): Promise<boolean>
}

function leadsToPaying({ actions, cart: after }: BrainReply, before: CartLine[]): boolean {
  const has = (type: string) => actions.some((action) => action.type === type)
  return has('checkout.open') || (has('cart.updated') && basketGot(before, after) !== '')
}

/** Does what the answer asks of the phone, and tells what is still to be told. */
async function conclude(scene: Scene, turn: Turn, before: BasketBefore, reply: GatedReply, answer: BrainReply) {
  const { voice } = scene
  const cameWhole = answer.says.length === 0
  if (cameWhole) reply.delta(answer.reply)
  const { released, missLine } = reply.end(answer.actions)
  for (const line of cameWhole ? [reply.shown()] : released) voice.add(turn, line)

  const { receipts } = scene.basket.apply(answer, before)
  scene.onCards(cardsOf(answer.actions))
  const outcome = await carryOut(answer.actions, reply, turn, receipts).catch(() => null)
  const followUp = missLine + (outcome?.followUp ?? TURN_FAIL_LINE)
  if (!turn.belongs()) return
  voice.add(turn, followUp)
  const isOvertaken = outcome?.receipts.some(({ reason }) => reason === 'overtaken')
  if (!reply.shown() && !followUp && !isOvertaken) {
    voice.tell(turn, petText(fixedLine('我没想好怎么说，再问我一次？')), 'thinking')
  }

  function onLine(line: string) {
    if (turn.stale()) return
    // The box may show what came of a deed. That must stay readable, so the line is added to it.
    if (followUp || !turn.isLatest()) voice.add(turn, petText(line))
    else voice.speak(petText(line), 'happy')
  }
  const { user, identity } = turn
  showChatRewrite(rewriteActionOf(answer.actions), {
    user,
    identity,
    onLine,
    onSheet: turn.isLatest() && !voice.silenced(),
  })
}

function failureLine(error: unknown): string {
  if (error instanceof AiConsentError) return NO_CONSENT_LINE
  return error instanceof BrainTimeout ? TOO_SLOW : NO_NETWORK
}

function followNav({ routes, open, voice }: Scene, turn: Turn, nav: unknown) {
  const target = targetOf(nav, routes)
  if (!target || target.route === 'DoujuanButler') return
  // The screen is not taken from under a finger on the talk bar.
  setTimeout(() => turn.isLatest() && !turn.stale() && !voice.silenced() && open(target), NAVIGATE_AFTER_MS)
}

async function converse(scene: Scene, turn: Turn, before: BasketBefore, text: string) {
  const { voice } = scene
  const reply = createGatedReply(text)
  const request = await requestFor(turn, { text, client_msg_id: before.messageId }, voice.lastAnswer())
  if (turn.stale()) return
  const answer = await askBrain(request, {
    signal: turn.signal,
    onEvent: turn.hear,
    onSay: (sentence) => !turn.stale() && voice.add(turn, reply.say(sentence)),
  })
  if (turn.stale()) return
  if (answer.isCut) return answerTold(before)
  await conclude(scene, turn, before, reply, answer)
  if (!turn.belongs()) return
  if (leadsToPaying(answer, before.lines)) scene.offerToPay()
  followNav(scene, turn, answer.nav)
}

/** One question to the server's companion, for what the phone can't answer. False when none came back. Never rejects. */
export async function askServer(scene: Scene, turn: Turn, text: string): Promise<boolean> {
  const { voice } = scene
  try {
    await turn.ask((before) => converse(scene, turn, before, text))
    return true
  } catch (error) {
    if (turn.stale()) return true
    logEvent('butler_brain_fail', textOf(fieldsOf(error).code) || messageOf(error))
    // What the server may have received is not done again.
    const mayBeDone = error instanceof BrainTimeout || (error instanceof ChatStreamError && error.sent)
    if (!mayBeDone && (await scene.answerAlone())) return true
    if (turn.isLatest()) voice.fail(turn, unheardLine(turn.warned() ? '' : text, petText(failureLine(error))))
    // Of several answers that never came the user is told once.
    else if (!voice.getSnapshot().sayText.includes(GIVEN_UP_LINE)) voice.add(turn, unheardLine(text, GIVEN_UP_LINE))
    return false
  }
}
