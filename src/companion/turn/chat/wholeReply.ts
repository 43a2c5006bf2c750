import type { WholeReply } from '@/api/companion'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { textOf } from '@/lib/shape'
import { carryOut } from '../deeds'
import { createGatedReply } from '../gatedReply'
import { cardsOf } from '../replyCards'
import { turnEndOf } from '../replyShape'
import type { Scene } from './telling'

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

  const outcome = await carryOut(end.actions, reply, turn, receipts).catch(() => null)
  const told = outcome ? reply.shown() + outcome.followUp + missLine : reply.shown() || TURN_FAIL_LINE
  const text = refusal ? refusal.line + (told && `（${told}）`) : told
  const actions = cardsOf(end.actions, outcome?.receipts)
  if (text || end.order || actions.length) tell.alone({ text, order: end.order, actions })
  if (refusal) tell.restoreReport(refusal)
  tell.open(end)
}
