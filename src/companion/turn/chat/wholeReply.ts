import type { WholeReply } from '@/api/companion'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { fieldsOf, textOf } from '@/lib/shape'
import { carryOut } from '../deeds'
import { createGatedReply } from '../gatedReply'
import { cardsOf } from '../replyCards'
import { turnEndOf } from '../replyShape'
import type { Turn } from './halves'
import type { Scene } from './telling'

/** Asks for the reply in one piece; null as soon as the turn is stale. Rejects when no reply comes. */
export async function askForWhole(turn: Turn, request: () => Promise<WholeReply>): Promise<WholeReply | null> {
  if (turn.stale()) return null
  const aborted = new Promise<null>((resolve) => turn.signal.addEventListener('abort', () => resolve(null)))
  const whole = await Promise.race([request(), aborted])
  if (!whole || turn.stale()) return null
  // An empty object is no reply: taken for one, it would leave the user's words without any answer.
  if (!Object.keys(fieldsOf(whole)).length) throw new Error('empty reply')
  return whole
}

/** A reply that came in one piece is told as one bubble, after its actions have run. */
export async function applyWholeReply(
  { stage, turn, basket, before, tell }: Scene,
  whole: WholeReply,
  { said, recorded }: { said: string; recorded: boolean },
): Promise<void> {
  const end = turnEndOf(whole)
  const reply = createGatedReply(said)
  reply.delta(textOf(whole.reply))
  const { missLine } = reply.end(end.actions)

  const { refusal, receipts } = basket.apply(end, before, recorded ? said : '')
  if (end.cart) stage.caption({ showsBasket: true })
  if (end.order) stage.caption({ currentOrder: end.order })
  stage.onCards(cardsOf(end.actions))

  const outcome = await carryOut(end.actions, reply.claims(), turn, said, receipts).catch(() => null)
  const told = outcome ? reply.shown() + outcome.followUp + missLine : reply.shown() || TURN_FAIL_LINE
  const text = refusal ? refusal.line + (told && `（${told}）`) : told
  const actions = cardsOf(end.actions, outcome?.receipts)
  if (text || end.order || actions.length) tell.alone({ text, order: end.order, actions })
  if (refusal) tell.restoreReport(refusal)
  tell.open(end)
}
