import { aiAllowed } from '@/api/consent'
import { logEvent } from '@/api/track'
import { isServerV3, probeServerCaps } from '@/companion/actions/serverCaps'
import { type ButlerMood, butlerVoice, withoutServer } from '@/companion/butler/butlerVoice/butlerVoice'
import { BUTLER_ASK, type ButlerPending } from '@/companion/butler/routeButler'
import { spokenMeal } from '@/companion/coach/rules/spokenMeal'
import { withPausesMarked } from '@/companion/language/clauses'
import { isCartClear } from '@/companion/language/orderTalk'
import { type QuietWish, quietWishIn } from '@/companion/language/quietWish'
import { petText } from '@/companion/mascot/activity'
import { mayAskToPay } from '@/companion/safety/askToPay'
import { createBasketKeeper } from '@/companion/turn/deeds'
import { isLeftToModel, unheardLine } from '@/companion/turn/leftToModel'
import { clearedAnswer, safetyGateFor } from '@/companion/turn/localAnswers'
import { behave, leftAloneLine, staysAway } from '@/companion/turn/manners'
import { type PrivateAnswer, privateAnswer, recordAnswer, recordBeside } from '@/companion/turn/privateAnswer'
import type { TalkBarState } from '@/companion/turn/talkStates'
import { createTurns, type Turn } from '@/companion/turn/turns'
import { fixedLine } from '@/lib/fixedLine'
import { messageOf } from '@/lib/messageOf'
import { createStore } from '@/lib/store'
import { cart } from '@/services/ordering/cart'
import { askServer, type Surroundings } from './askServer'
import { createVoice } from './voice'

const OPENING_AFTER_MS = 400
/** Each of these sets something for which 豆卷 will speak up by itself one day, so it says once how to stop that. */
const KINDS_THAT_REMIND = ['wake', 'note', 'person']

/** The butler has a way of its own to be quiet and to be lively. Its rules know it by these words. */
const OWN_MANNERS: Partial<Record<QuietWish, string>> = { quiet: '安静点', aloud: '不用安静了' }

/** True when it has answered the text. */
type Stage = (turn: Turn, text: string) => boolean | Promise<boolean>

export type Butler = ReturnType<typeof createButler>

/** One user's talk with the butler. The screen draws it and tells it what the user does. */
export function createButler(surroundings: Surroundings) {
  let focused = false
  let pendingAsk: ButlerPending = null
  const turns = createTurns()
  const basket = createBasketKeeper()
  const voice = createVoice(() => focused)
  const weatherText = createStore('')
  const payShown = createStore(false)
  let offersPaying = false
  /** How loud the user speaks. It changes many times a second, and only the mascot follows it. */
  const level = createStore(0)

  /** `spoken` differs where the text must not reach the speech service. */
  const answer = (turn: Turn, shown: string, mood: ButlerMood, spoken = shown) => {
    if (!turn.isLatest() || !turn.belongs()) return true
    if (voice.stillThinking()) voice.speak(shown, mood, spoken)
    else voice.add(turn, shown, spoken)
    return true
  }

  const safety: Stage = async (turn, text) => {
    // The gate hears this text even when a newer one has overtaken it: its verdict on the newer one depends on both.
    const verdict = (await safetyGateFor(turn))('butler.text', text)
    if (!verdict) turn.noteWords(text)
    else if (turn.belongs()) voice.warn(turn, verdict.shown, verdict.kind === 'minor' ? 'shy' : 'thinking')
    return verdict !== null
  }

  const confirmedClear: Stage = (turn, text) => {
    const cleared = basket.confirmClear(text)
    return cleared !== null && answer(turn, clearedAnswer(cleared).shown, 'happy')
  }

  const tellOwn = (turn: Turn, kept: PrivateAnswer | null) => {
    // Behind the answer to something newer it is only shown.
    if (kept?.warns && turn.belongs()) voice.warn(turn, kept.shown, 'thinking', kept.spoken)
    else if (kept && turn.belongs() && !turn.isLatest()) voice.add(turn, kept.shown)
    else if (kept) answer(turn, kept.shown, kept.ok ? 'happy' : 'thinking', kept.spoken)
    return kept !== null
  }

  /** The newer server clears the basket itself. */
  const clearQuestion: Stage = (turn, text) => {
    if (isServerV3() || !isCartClear(text)) return false
    basket.armClear()
    const filled = cart.getSnapshot().lines.length > 0
    return answer(
      turn,
      filled ? fixedLine('要把篮子清空吗？说「确认清空」我就清。') : fixedLine('篮子本来就是空的。'),
      'thinking',
    )
  }

  const errand = async (turn: Turn, text: string, ask: typeof butlerVoice | typeof withoutServer) => {
    const { identity, number } = turn
    // Only the newest words answer 几点叫你？
    const pending = turn.isLatest() ? pendingAsk : null
    const reply = await ask(text, { identity, number, pending }).catch((error) => {
      logEvent('butler_local_fail', messageOf(error))
      return null
    })
    if (turn.stale()) return true
    if (turn.isLatest()) pendingAsk = reply?.pending ?? null
    if (!reply) return false
    if (reply.weather) weatherText.set(reply.weather)
    turn.answers()
    voice.tell(turn, unheardLine(text, reply.line), reply.mood)
    if ('kind' in reply && KINDS_THAT_REMIND.includes(reply.kind)) void voice.quietTipOnce()
    return true
  }

  /** An older answer may come when newer words have emptied the basket. */
  const showPaying = () => payShown.set(offersPaying && cart.getSnapshot().lines.length > 0)
  function offerPaying(offers: boolean) {
    offersPaying = offers
    showPaying()
  }

  function offerToPay() {
    if (!mayAskToPay()) return
    offerPaying(true)
    if (!voice.silenced()) voice.setMood('happy')
  }

  /** Resolves when the answer stands in the speech box, not when it has been spoken. False when none came. */
  async function onText(text: string): Promise<boolean> {
    if (!focused) return true
    const turn: Turn = turns.begin({ warn: (line) => voice.warn(turn, line, 'thinking') })
    const answered = await answerText(turn, text).finally(turn.end)
    // The sign-in has changed meanwhile: the "…" would wait for an answer that no longer comes.
    if (turn.isLatest() && voice.stillThinking()) voice.speak(petText(BUTLER_ASK), 'idle')
    return answered
  }

  async function answerText(turn: Turn, text: string) {
    voice.begin('thinking', turn.number)
    offerPaying(false)
    voice.think()
    if ((await safety(turn, text)) || turn.stale() || (await confirmedClear(turn, text))) return true
    return answerSafe(turn, withPausesMarked(text))
  }

  /**
   * Each part of a message that the phone answers by itself leaves the rest to be answered. False when none of it was
   * answered, so that the whole can be sent again.
   */
  async function answerSafe(turn: Turn, text: string): Promise<boolean> {
    const kept = await privateAnswer(turn, text, { drawsCards: false })
    if (turn.stale()) return true
    if (kept) {
      tellOwn(turn, kept)
      if (kept.beside) await answerSafe(turn, kept.beside)
      return true
    }
    if (await clearQuestion(turn, text)) return true
    const heard = isLeftToModel(text) ? null : quietWishIn(text)
    if (heard) {
      const line = await behave(heard, turn.user)
      const own = staysAway(heard) ? undefined : OWN_MANNERS[heard.wish]
      if (own) {
        await errand(turn, own, butlerVoice)
        voice.add(turn, await leftAloneLine(heard))
      } else if (line) answer(turn, line, 'shy')
      if (heard.asked) await answerSafe(turn, heard.asked)
      return true
    }
    const recorded = await recordBeside(turn, text)
    if (turn.stale()) return true
    if (recorded) tellOwn(turn, recorded.answer)
    const left = recorded ? recorded.beside : text

    const answerAlone = async () =>
      !left ||
      (!turn.stale() && ((await errand(turn, left, withoutServer)) || tellOwn(turn, await recordAnswer(turn, left))))
    // Only the server hears both halves of 刚吃了碗面，三点提醒我开会.
    const isForServer = isLeftToModel(left) || spokenMeal(left) !== null
    const isDone = aiAllowed() ? !isForServer && (await errand(turn, left, butlerVoice)) : await answerAlone()
    const scene = { ...surroundings, voice, basket, offerToPay, answerAlone }
    return isDone || turn.stale() || (await askServer(scene, turn, text)) || recorded !== null
  }

  return {
    voice,
    weatherText,
    payShown,
    level,
    onText,

    /** Asks the opening question in a moment, unless the user is quicker. Gives the function that calls it off. */
    greet: (ask: string) =>
      voice.later(OPENING_AFTER_MS, () => {
        const asksForWake = ask === 'wake'
        if (asksForWake) pendingAsk = 'wake'
        voice.begin('idle')
        voice.speak(petText(asksForWake ? fixedLine('几点叫你？') : BUTLER_ASK), asksForWake ? 'listening' : 'talking')
      }),

    onTalkBar(now: TalkBarState) {
      if (now === 'rec') voice.stopVoice()
      if (now !== 'idle') voice.setMood(now === 'rec' ? 'listening' : 'thinking')
      // The press gave no text.
      else if (voice.silenced()) voice.setMood('idle')
    },

    pay() {
      offerPaying(false)
      surroundings.open({ route: 'Cart' })
    },

    /** The screen is on top. Gives the function for when it no longer is. */
    focus(): () => void {
      focused = true
      void probeServerCaps()
      showPaying()
      const stopWatching = cart.subscribe(showPaying)
      return () => {
        stopWatching()
        focused = false
        voice.stopVoice()
        voice.setMood('idle')
      }
    },
  }
}
