import { rewriteActionOf, showChatRewrite } from '@/companion/look/cocreate'
import { petText } from '@/companion/mascot/activity'
import type { BasketKeeper, CartRefusal } from '../deeds'
import type { LocalAnswer } from '../localAnswers'
import type { TurnEnd } from '../replyShape'
import type { BasketBefore } from '../requestsUnderWay'
import type { Stage, Turn } from './halves'
import type { MessageContent } from './messages'

/** All that the steps of one turn work with. */
export interface Scene {
  stage: Stage
  turn: Turn
  basket: BasketKeeper
  before: BasketBefore
  tell: ReturnType<typeof createTelling>
}

/** The ways in which a turn tells the user something. An interrupted turn tells it without a sound. */
export function createTelling(stage: Stage, turn: Turn) {
  function show(content: MessageContent) {
    if (!turn.belongs()) return
    turn.add('ai', { saidAloud: turn.speaks(), ...content })
    if (turn.isLatest()) stage.caption({ aiSubtitle: content.text })
  }

  function aloud(line: string) {
    if (turn.aloud && line) turn.floor.say(line)
  }

  /** A bubble of its own, spoken in place of everything else. */
  function alone(content: MessageContent, spoken = content.text) {
    // What is too private for the server's voice is left to the phone's screen reader.
    show(spoken === content.text ? content : { ...content, saidAloud: false })
    if (turn.aloud) turn.floor.sayAlone(spoken)
  }

  return {
    aloud,
    alone,

    /** A bubble of its own, spoken after what the turn has said so far. */
    line(text: string) {
      if (!text) return
      show({ text })
      aloud(text)
    },

    localAnswer: ({ shown, spoken, cards }: LocalAnswer) => alone({ text: shown, actions: cards }, spoken),

    /** Tells what came of putting the server's cart back, as soon as that is known. */
    restoreReport({ report }: CartRefusal) {
      void report.then((text) => {
        if (!text || !turn.belongs()) return
        show({ text })
        if (turn.aloud && !turn.floor.interrupted()) stage.speakLate(text)
      })
    },

    /**
     * Opens what the turn's end asks for: a screen, or the sheet of a rewrite, whose closing line is only shown.
     * After an interruption or a newer message nothing opens, nor over someone who types or may need help. The look that the
     * server has stored is put on all the same.
     */
    open({ nav, actions }: TurnEnd) {
      const mayOpen = turn.isLatest() && !turn.floor.interrupted() && !stage.isTyping() && !turn.mayBeCry()
      if (mayOpen) stage.navigateToTarget(nav)
      const { user, identity } = turn
      const onLine = (line: string) => show({ text: petText(line), saidAloud: false })
      showChatRewrite(rewriteActionOf(actions), { user, identity, onLine, onSheet: mayOpen })
    },
  }
}
