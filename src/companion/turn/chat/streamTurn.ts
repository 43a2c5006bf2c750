import { type ChatStreamEvent, chatStreamReq } from '@/api/stream'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import type { ExecReceipt } from '@/companion/honesty/receipts'
import { ToldError } from '@/lib/errorText'
import { textOf } from '@/lib/shape'
import { tellsAll } from '../askForWhole'
import { carryOut } from '../deeds'
import { createGatedReply } from '../gatedReply'
import { mayBeCry } from '../leftToModel'
import { heardWithdrawal, type SafetyGate } from '../localAnswers'
import { cardsOf } from '../replyCards'
import { sayEventOf, type TurnEnd, turnEndOf } from '../replyShape'
import { requestFor, type Utterance } from '../request'
import { asksToType } from './call'
import { createReplyBubble } from './replyBubble'
import type { Scene } from './telling'

export interface StreamTurn {
  /** Resolves when the reply is over, or was never asked for. Rejects when the turn still needs an answer. */
  run(utterance: Utterance): Promise<void>
  /** The recognised words ask to type instead. */
  switchText(): boolean
  /** The recognised words, which already show in the chat; empty without a recording. */
  heard(): string
  /** If nothing more comes, its bubble will say that something was not done. */
  ownsUp(): boolean
  /** Its bubble says all there is to say, though the end got lost. */
  tellsAll(): boolean
  /** A whole reply has come in place of the rest of the stream. */
  giveWay(): void
  /** Nothing more will come. Resolves when the actions have settled. */
  close(): Promise<void>
}

/** One reply of the server, event by event: deltas are painted, `say` lines spoken, the end carried out. */
export function createStreamTurn({ stage, turn, basket, before, tell }: Scene, gate: SafetyGate): StreamTurn {
  const reply = createGatedReply()
  const bubble = createReplyBubble(stage, turn)
  let recorded = false
  let switchText = false
  let failure: string | null = null
  /** The end event, the safety gate or a whole reply has answered: later events no longer count. */
  let answered = false
  let stopWaiting = () => {}
  const whenAnswered = new Promise<void>((resolve) => {
    stopWaiting = resolve
  })
  let settling: Promise<void> | undefined

  const paint = () => bubble.paint(reply.shown(), reply.withholds())

  function settle(lastLine = '') {
    if (turn.belongs()) bubble.settle(lastLine)
  }

  function finish() {
    answered = true
    stopWaiting()
  }

  function giveWay() {
    finish()
    settle()
  }

  function onHeard(text: string) {
    reply.hear(text)
    if (turn.isLatest()) stage.caption({ userSubtitle: text })
    if (!text) return
    turn.add('me', { text })
    const answer = gate('chat.asr', text)
    if (!answer) turn.noteWords(text)
    const withdrawal = answer ? null : heardWithdrawal(turn, text)
    if (answer) {
      giveWay()
      tell.localAnswer(answer)
    } else if (withdrawal) {
      giveWay()
      settling = withdrawal.then(tell.localAnswer)
    } else if (asksToType(text)) {
      switchText = true
      turn.aloud = false
    }
  }

  function onEnd(end: TurnEnd) {
    finish()
    const { released, missLine } = reply.end(end.actions)
    if (end.correctedReply) {
      const speakable = reply.correct(end.correctedReply)
      if (turn.aloud) turn.floor.sayInstead(speakable)
    } else released.forEach(tell.aloud)
    bubble.attach({ order: end.order, actions: cardsOf(end.actions) })
    paint()
    // Who may be in danger hears the answer also behind 喂？
    if (turn.aloud && !turn.isLatest() && mayBeCry(reply.said())) stage.speakLate(reply.shown())
    tell.line(missLine)

    const { refusal, receipts } = basket.apply(end, before, recorded ? reply.said() : '')
    if (refusal) {
      tell.line(refusal.line)
      tell.restoreReport(refusal)
    }
    // Without a basket of its own, an answer hides none that another may have filled meanwhile.
    if (end.cart || before.alone) stage.caption({ showsBasket: end.cart !== null })
    if (end.order) stage.caption({ currentOrder: end.order })
    stage.onCards(cardsOf(end.actions))

    settling = followUp(end, receipts)
    tell.open(end)
  }

  async function followUp({ actions, order }: TurnEnd, done: ExecReceipt[]) {
    const outcome = await carryOut(actions, reply, turn, done).catch(() => null)
    bubble.attach({ order, actions: cardsOf(actions, outcome?.receipts) })
    settle()
    if (outcome) tell.line(outcome.followUp)
    else tell.alone({ text: TURN_FAIL_LINE })
  }

  function onEvent(event: ChatStreamEvent) {
    turn.hear(event)
    if (answered || turn.stale()) return
    const text = textOf(event.text)
    if (event.type === 'end') onEnd(turnEndOf(event))
    else if (event.type === 'error') {
      failure = textOf(event.error)
      stopWaiting()
    } else if (event.type === 'asr' && recorded) onHeard(text.trim())
    else if (event.type === 'delta' && text) {
      reply.delta(text)
      paint()
    } else if (event.type === 'say' && text) {
      const speakable = reply.say(sayEventOf(event))
      paint()
      tell.aloud(speakable)
    }
  }

  return {
    async run(utterance) {
      recorded = 'audio' in utterance
      if ('text' in utterance) reply.hear(utterance.text)
      if (turn.isLatest()) turn.floor.takeParked()
      const shown = stage.messages.getSnapshot().filter(({ from }) => from === 'ai')
      const body = await requestFor(turn, utterance, shown.at(-1)?.getSnapshot().text)
      if (turn.stale()) return
      try {
        // The server may leave the connection open long after its answer.
        await Promise.race([chatStreamReq(body, onEvent, { signal: turn.signal }), whenAnswered])
      } catch (error) {
        if (!answered) throw error
      }
      if (failure !== null && !answered && reply.isEmpty()) throw new ToldError(failure)
    },

    switchText: () => switchText,
    heard: () => (recorded ? reply.said() : ''),
    ownsUp: reply.withholds,
    tellsAll: () => !reply.withholds() && tellsAll(reply.said(), reply.shown()),

    giveWay,

    async close() {
      if (answered) return settling
      // The user must learn that the claimed work was not done.
      settle(reply.withholds() ? TURN_FAIL_LINE : '')
    },
  }
}
