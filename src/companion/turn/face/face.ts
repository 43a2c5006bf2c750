import type { ActionEnvelope } from '@/api/companion'
import { getToken } from '@/api/server'
import { probeServerCaps } from '@/companion/actions/serverCaps'
import { markSeen } from '@/companion/mascot/activity'
import { getFaceLog } from '@/companion/mascot/faceLog'
import { stillSame } from '@/lib/stillSame'
import { appStates } from '@/platform/appStates'
import { auth, identityNow } from '@/services/account/auth'
import { onLateReturn } from '@/services/speaking/lateReturn'
import { createBasketKeeper } from '../deeds'
import type { Origin } from '../localAnswers'
import { moodAt } from '../mood'
import { setQuietSession } from '../quietSession'
import type { TalkBarState } from '../talkStates'
import { type Target, targetOf } from '../target'
import { createTurns } from '../turns'
import { FACE_ROUTES } from './afterReply'
import { answerText } from './answering'
import { watchBasket } from './basketWatch'
import { createFaceState, NOTHING_SAID } from './faceState'
import { createIdling } from './idling'
import { greet } from './opening'
import { createReactions } from './reactions'
import { freshTalk, type Scene, type Turn, type Way } from './scene'
import { createTelling } from './telling'
import { createVoice, stopRecorder } from './voice'

export { bodyOf, type Phase } from './faceState'

interface Surroundings {
  open(target: Target): void
  /** Hears of every reply's cards as they arrive, also of those that are never drawn. */
  onCards(cards: ActionEnvelope[]): void
  /** The screen was opened to order food. */
  afterOrder?: boolean
}

export type Face = ReturnType<typeof createFace>

/** The face-to-face conversation. The screen draws it and tells it what the user does. */
export function createFace({ open, onCards, afterOrder = false }: Surroundings) {
  const state = createFaceState(moodAt(new Date()).state)
  const voice = createVoice(state)
  const talk = freshTalk()
  const tell = createTelling(state, voice, talk)
  const turns = createTurns()
  const scene: Scene = { state, voice, tell, talk, basket: createBasketKeeper(), go: lead, onCards, sendText }
  const idling = createIdling(scene)
  /** The talk bar was pressed, and has given no text yet. */
  let awaitsText = false
  let sayHandledAt = 0

  /** Nothing that was under way speaks, paints or navigates after this. What was asked for is still done. */
  function leaveFace() {
    turns.leave()
    voice.stopAudio()
    talk.pendingBasketLine = ''
    state.change({ phase: 'off', face: 'idle' })
  }

  function go(target: Target) {
    leaveFace()
    open(target)
  }

  /** The companion opens a screen by itself, but never while the user is holding the talk bar. */
  function lead(target: Target) {
    if (state.phase() !== 'hearing') go(target)
  }

  async function sendText(text: string, how: Way = {}): Promise<void> {
    if (!text || !state.getSnapshot().active) return
    const turn: Turn = { ...turns.begin({ warn: (line) => tell.warnNow(turn, line) }), words: text }
    voice.stopAudio()
    idling.stir()
    talk.pendingBasketLine = ''
    // An answer of the phone's own comes so soon that a thinking face would only flash.
    state.pose({ phase: 'thinking', face: state.getSnapshot().face === 'think' ? 'think' : 'idle' })
    await answerText(scene, turn, text, how)
  }

  /** Clears the talk for another user. Any new sign-in ends the turn under way, which would never be answered. */
  function followUser() {
    let sameUser = stillSame(identityNow)
    let sameSignIn = stillSame(identityNow, getToken)
    return auth.subscribe(() => {
      if (sameSignIn()) return
      turns.abort()
      leaveFace()
      if (!sameUser()) {
        Object.assign(talk, freshTalk())
        state.change(NOTHING_SAID)
      }
      sameUser = stillSame(identityNow)
      sameSignIn = stillSame(identityNow, getToken)
    })
  }

  return {
    state,
    mouth: voice.mouth,
    ...createReactions(scene, idling.stir),
    go,
    leaveFace,
    sendText: (text: string, origin?: Origin) => sendText(text, origin),

    /** Opens a screen that a card's button names. A press on one that names none still stops the talk. */
    navigateFromAction(route: string, params?: unknown) {
      const target = targetOf({ route, params }, FACE_ROUTES)
      if (target) go(target)
      else leaveFace()
    },

    pay() {
      state.change({ basketLine: '' })
      go({ route: 'Cart' })
    },

    /** Says the words that came with the route, once for each stamp `at`. Words that open the screen need no stamp. */
    handOver(say: string, at = state.phase() === 'boot' ? 1 : 0) {
      if (!at || at === sayHandledAt) return
      sayHandledAt = at
      void sendText(say, { handedOver: true })
    },

    onTalkBar(now: TalkBarState) {
      if (now === 'rec') {
        awaitsText = true
        setQuietSession(false)
        tell.hush()
        state.change({ phase: 'hearing', face: 'listen' })
      } else if (awaitsText) {
        awaitsText = now === 'asr'
        // An earlier turn's answer has begun to sound while the words were being recognised. It ends by itself.
        if (state.phase() === 'speaking') return
        voice.stopAudio()
        idling.stir()
        state.change(awaitsText ? { phase: 'thinking', face: 'think' } : { phase: 'off', face: 'idle' })
      }
    },

    onPartial: (heard: string) => heard && state.change({ heard }),

    onTalkText(text: string) {
      awaitsText = false
      if (state.phase() === 'hearing') state.change({ phase: 'thinking', face: 'think' })
      return sendText(text)
    },

    /** `x` runs from -1 (left) to 1 (right). */
    lookAt: (x: number) => state.change({ gaze: { x: Math.min(1, Math.max(-1, x)) } }),

    openLog: () => void getFaceLog().then((logLines) => state.change({ logLines })),
    closeLog: () => state.change({ logLines: null }),

    /** Call this when the screen is built. Gives the function to call when it is removed. */
    start(): () => void {
      const stops = [watchBasket(scene), followUser()]
      return () => {
        for (const stop of stops) stop()
      }
    },

    /** Call this when the screen comes to the front. Gives the function to call when it no longer is there. */
    focus(): () => void {
      state.change({ active: true })
      void probeServerCaps()
      if (state.phase() === 'boot') void greet(scene, afterOrder)
      else markSeen()
      const stopIdling = idling.start()
      voice.followApp(appStates.current())
      const stopFollowingApp = appStates.onChange(voice.followApp)
      const stopFollowingReturns = onLateReturn(() => {
        voice.comeBackLate()
        // An idle word would come at once, and take the answer from whoever wants to read it.
        idling.stir()
      })
      return () => {
        stopFollowingApp()
        stopFollowingReturns()
        stopIdling()
        awaitsText = false
        state.change({ active: false })
        leaveFace()
        void stopRecorder(state)
      }
    },
  }
}
