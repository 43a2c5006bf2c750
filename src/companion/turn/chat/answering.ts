import { chatWithLanhe, voiceChat } from '@/api/companion'
import { AiConsentError, aiAllowed } from '@/api/consent'
import { ApiError } from '@/api/request'
import { ChatStreamError } from '@/api/stream'
import { logEvent } from '@/api/track'
import { withoutServer } from '@/companion/butler/butlerVoice/butlerVoice'
import { WEATHER_OFFER } from '@/companion/butler/routeButler'
import { CONSENT_GIVEN, CONSENT_REFUSED } from '@/companion/coach/consentTalk'
import { standsAlone } from '@/companion/language/besides'
import { withPausesMarked } from '@/companion/language/clauses'
import { createChain } from '@/lib/chain'
import { errorText } from '@/lib/errorText'
import { messageOf } from '@/lib/messageOf'
import { textOf } from '@/lib/shape'
import { askForWhole } from '../askForWhole'
import { createBasketKeeper } from '../deeds'
import { mayBeCry, unheardLine } from '../leftToModel'
import {
  clearedAnswer,
  heardWithdrawal,
  type LocalAnswer,
  type Origin,
  type SafetyGate,
  safetyGateFor,
} from '../localAnswers'
import { behave, mannerIn } from '../manners'
import { privateAnswer, recordAnswer, recordBeside } from '../privateAnswer'
import { requestFor } from '../request'
import { answerTold, type BasketBefore } from '../requestsUnderWay'
import { asksToType, CALL_WORDS } from './call'
import type { Stage, Turn } from './halves'
import { menuAnswer } from './menuAnswer'
import type { MessageContent } from './messages'
import { createStreamTurn, type StreamTurn } from './streamTurn'
import { createTelling, type Scene } from './telling'
import { applyWholeReply } from './wholeReply'

// The half of the home chat that answers: on the phone where it can, else by the server's stream, and
// when that fails by one request for the whole reply.

const SWITCH_TEXT_LINE = '好，切成打字。说吧，想吃啥。'

const ERRANDS = ['wake', 'wake_off', 'note', 'person', 'delete'] as const

/**
 * Without the server an alarm or a reminder is set all the same, and a weight recorded. null: nothing of the kind was
 * asked for.
 */
async function errandAnswer(turn: Turn, text: string): Promise<MessageContent | null> {
  const done = await withoutServer(text, { ...turn, only: ERRANDS }).catch(() => null)
  if (done) return { text: unheardLine(text, done.line.replace(WEATHER_OFFER, '')) }
  const recorded = await recordAnswer(turn, text)
  return recorded && { text: unheardLine(text, recorded.shown), actions: recorded.cards }
}

/** Newer words have settled an alarm that was overtaken, and there is nothing to tell of it. */
const tellErrand = (turn: Turn, errand: MessageContent) => void (errand.text && turn.add('ai', errand))

export type Answering = ReturnType<typeof createAnswering>

export function createAnswering(stage: Stage) {
  const basket = createBasketKeeper()
  const sceneOf = (turn: Turn, before: BasketBefore): Scene => ({
    stage,
    turn,
    basket,
    before,
    tell: createTelling(stage, turn),
  })
  /** The gate must see the texts in the order they were said: what it makes of one depends on those before it. */
  const inOrder = createChain()
  const gateFor = (turn: Turn) => inOrder(() => safetyGateFor(turn))

  /** The text that goes on to the server, or the phone's own answer. */
  async function beforeServer(turn: Turn, text: string, origin: Origin): Promise<string | LocalAnswer> {
    if (basket.confirmClear(origin.handedOver ? '' : text)) {
      turn.add('ai', { text: clearedAnswer({ hadLines: true }).shown })
      // The server's cart must be cleared too, so this request goes on to the server.
      const clear = '清空购物车'
      turn.add('me', { text: clear })
      return clear
    }
    const kept = await privateAnswer(turn, text, origin)
    // The server is sent the consent card's own sentence, and replies to it. Without the AI the phone replies.
    if (kept?.consent !== undefined && kept.ok && !kept.beside && aiAllowed())
      return kept.consent ? CONSENT_GIVEN : CONSENT_REFUSED
    return kept ?? text
  }

  /** However `ask` ends, the chat is no longer busy after it, and no bubble keeps its "working" mark. */
  async function serverTurn(turn: Turn, gate: SafetyGate, ask: (stream: StreamTurn, scene: Scene) => Promise<void>) {
    turn.think()
    await turn.ask(async (before) => {
      const scene = sceneOf(turn, before)
      const stream = createStreamTurn(scene, gate)
      try {
        await ask(stream, scene)
      } finally {
        turn.rest()
        await stream.close()
      }
    })
  }

  /** `left`: what of the text nobody has answered yet. */
  async function askServer(scene: Scene, stream: StreamTurn, text: string, left: string) {
    const { turn, before } = scene
    const utterance = { text, client_msg_id: before.messageId }
    let isReached = true
    try {
      return await stream.run(utterance)
    } catch (error) {
      if (turn.stale() || error instanceof AiConsentError) throw error
      isReached = !(error instanceof ChatStreamError) || error.sent === true
    }
    const body = await requestFor(turn, utterance)
    const whole = await askForWhole(turn, () =>
      chatWithLanhe(body.sessionId, body.text, body.client_msg_id, body.context),
    ).catch(async (error) => {
      // What the server may have received is not done again.
      const mayBeDone = isReached || error instanceof ApiError
      const errand = mayBeDone ? null : await errandAnswer(turn, left)
      if (errand && !turn.stale()) tellErrand(turn, errand)
      else if (stream.tellsAll()) answerTold(before)
      else if (left && !stream.ownsUp()) throw error
    })
    if (!whole) return
    stream.giveWay()
    await applyWholeReply(scene, whole, { said: text, recorded: false })
  }

  async function answerText(turn: Turn, text: string, origin: Origin = {}): Promise<void> {
    const tell = createTelling(stage, turn)
    const gate = await gateFor(turn)
    // Someone in a crisis often sends the next message at once, so this answer shows even when it was overtaken.
    const verdict = turn.belongs() && gate('chat.text', text)
    if (verdict) return tell.localAnswer(verdict)
    if (turn.stale()) return
    turn.noteWords(text)
    await answerSafe(turn, gate, withPausesMarked(text), origin)
  }

  /** Each part of a message that the phone answers by itself leaves the rest to be answered. */
  async function answerSafe(turn: Turn, gate: SafetyGate, text: string, origin: Origin): Promise<void> {
    const tell = createTelling(stage, turn)
    const next = await beforeServer(turn, text, origin)
    if (turn.stale()) return
    if (typeof next !== 'string') {
      tell.localAnswer(next)
      if (next.beside) await answerSafe(turn, gate, next.beside, origin)
      return
    }
    const heard = mayBeCry(next) ? null : mannerIn(next, { muted: stage.isSilent() })
    if (heard) {
      if (heard.wish === 'silent' || heard.wish === 'aloud') stage.setSilent(heard.wish === 'silent')
      tell.line(await behave(heard, turn.user))
      return heard.asked ? answerSafe(turn, gate, heard.asked, origin) : undefined
    }

    const recorded = await recordBeside(turn, next)
    if (recorded) tell.localAnswer(recorded.answer)
    const left = recorded ? recorded.beside : next
    const errand = aiAllowed() ? null : await errandAnswer(turn, left)
    if (turn.stale()) return
    if (errand) return tellErrand(turn, errand)
    if (!left && !aiAllowed()) return
    await serverTurn(turn, gate, (stream, scene) =>
      askServer(scene, stream, next, left).catch(async (error) => {
        if (!(error instanceof AiConsentError)) throw error
        const answer = await menuAnswer(left)
        if (!turn.stale()) turn.add('ai', answer)
      }),
    )
  }

  /** The words that ask for a call pass the safety gate like any others. */
  async function startCall(turn: Turn, text: string): Promise<void> {
    if (!standsAlone(text, CALL_WORDS)) {
      turn.add('me', { text })
      return answerText(turn, text)
    }
    const gate = await gateFor(turn)
    const verdict = turn.belongs() && gate('chat.text', text)
    if (verdict) {
      turn.add('me', { text })
      return createTelling(stage, turn).localAnswer(verdict)
    }
    if (turn.stale()) return
    if (!stage.lateCall.getSnapshot()) turn.think()
    const call = await stage.lateCall.load()
    // The user may have done something else while the call's code was loading: then no microphone may open.
    const isWanted = turn.isLatest() && !turn.stale() && !turn.floor.interrupted() && !stage.isTyping()
    if (isWanted) void call.startCall()
  }

  function switchToTyping() {
    stage.switchToTyping()
    stage.messages.add('ai', { text: SWITCH_TEXT_LINE })
  }

  /** Not while the answer to something newer is on its way. */
  function listenAgain(turn: Turn) {
    if (turn.isLatest()) stage.listenAgain()
  }

  async function askWithRecording(scene: Scene, gate: SafetyGate, stream: StreamTurn, audio: string) {
    const { turn, before } = scene
    const utterance = { audio, format: 'm4a', client_msg_id: before.messageId } as const
    try {
      await stream.run(utterance)
      if (stream.switchText() && !turn.stale()) switchToTyping()
      return
    } catch (error) {
      if (turn.stale()) return
      logEvent('stream_fallback', messageOf(error))
    }
    const body = await requestFor(turn, utterance)
    const whole = await askForWhole(turn, () =>
      voiceChat(body.sessionId, audio, body.format, body.context, body.client_msg_id),
    ).catch((error) => {
      if (stream.tellsAll()) return answerTold(before)
      // Nobody else will answer what may have been a cry.
      const warning = unheardLine(stream.heard(), '')
      if (!warning || turn.stale()) throw error
      // It is the whole answer: a line about the network would take its place, and the microphone would cut it off.
      scene.tell.localAnswer({ shown: warning, spoken: warning, ok: false })
      return null
    })
    if (!whole) return
    stream.giveWay()

    const heard = textOf(whole.asr).trim()
    if (turn.isLatest()) stage.caption({ userSubtitle: heard })
    if (!heard) return listenAgain(turn)
    const answer = gate('chat.voiceChat', heard) ?? (await heardWithdrawal(turn, heard))
    if (!answer) turn.noteWords(heard)
    if (!answer && asksToType(heard)) return switchToTyping()
    if (!stream.heard()) turn.add('me', { text: heard })
    if (answer) scene.tell.localAnswer(answer)
    else await applyWholeReply(scene, whole, { said: heard, recorded: true })
  }

  async function answerRecording(turn: Turn, read: () => Promise<string>): Promise<void> {
    if (turn.stale()) return
    turn.think()
    try {
      const [audio, gate] = await Promise.all([read(), gateFor(turn)])
      if (!turn.stale()) await serverTurn(turn, gate, (stream, scene) => askWithRecording(scene, gate, stream, audio))
    } catch (error) {
      if (turn.stale()) return
      logEvent('voice_chat_fail', messageOf(error))
      stage.caption({ aiSubtitle: `网络打了个盹(${errorText(error)})，再说一遍`, failed: true })
      listenAgain(turn)
    }
  }

  return { answerText, startCall, answerRecording }
}
