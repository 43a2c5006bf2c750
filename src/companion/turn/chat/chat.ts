import type { ActionEnvelope } from '@/api/companion'
import { petText } from '@/companion/mascot/activity'
import { addFaceLog } from '@/companion/mascot/faceLog'
import { dangerReply, distressIn } from '@/companion/safety/distress'
import { type LateCode, lateCode } from '@/lib/lateCode'
import type { Fields } from '@/lib/shape'
import { appStates } from '@/platform/appStates'
import { screenReader } from '@/platform/screenReader'
import { auth, identityNow } from '@/services/account/auth'
import { GUEST } from '@/services/account/identity'
import { isCoveredByQuestion } from '@/services/reminders/byKind'
import { CHAT_ROUTES } from '../chatRoutes'
import type { Origin } from '../localAnswers'
import { createSpeechQueue } from '../speechQueue'
import type { TalkBarState } from '../talkStates'
import { type Target, targetOf } from '../target'
import type { Answering } from './answering'
import { asksForCall, type ChatCall } from './call'
import { createCaptions } from './captions'
import { createChatState } from './chatState'
import { createChatTurns } from './chatTurns'
import { type Stage, type Turn, unreachableLine } from './halves'
import { createMessages } from './messages'

export type { ChatCall } from './call'
export type { ChatMessage, MessageContent } from './messages'

interface Surroundings {
  open(target: Target): void
  /** Hears of every reply's cards as they arrive, also of those that are never drawn. */
  onCards(cards: ActionEnvelope[]): void
  lateCall: LateCode<ChatCall>
  /** Fetches the half that answers. */
  fetchAnswering?: () => Promise<typeof import('./answering')>
}

export type Chat = ReturnType<typeof createChat>

/** The home chat's conversation. The screen draws it and tells it what the user does. */
export function createChat({ open, onCards, lateCall, fetchAnswering = () => import('./answering') }: Surroundings) {
  const state = createChatState()
  const messages = createMessages((who, text, saidAloud) => {
    void addFaceLog(who, text)
    // The screen reader would talk over 豆卷, and a call's microphone would hear it.
    const isHeard = inCall() || (saidAloud && !state.getSnapshot().silent)
    if (who === 'dj' && focused && !inBackground && !isHeard) screenReader.read(text)
  })
  const captions = createCaptions()
  const call = lateCall.getSnapshot
  const inCall = () => state.getSnapshot().inputMode === 'call'
  let focused = false
  let inBackground = false
  let talkBar: TalkBarState = 'idle'
  let silentKnown = Promise.resolve()
  /** The user has typed since the last turn began. */
  let typing = false

  const voice = createSpeechQueue({
    owner: 'chat',
    muted: () => !focused || inBackground || call()?.inRoom() || (state.getSnapshot().silent && !inCall()),
    userOwnsTurn: () => ['listening', 'hearing'].includes(state.getSnapshot().indicator),
    onLine() {
      call()?.stopListening()
      state.change({ indicator: 'speaking' })
    },
    onQuiet: () => (inCall() ? call()?.listenAfterCue() : state.over('speaking')),
  })

  function onBusy(busy: boolean) {
    state.change({ busy })
    // While the talk bar records or recognises words, the indicator shows that instead.
    if (talkBar === 'idle') {
      if (busy) state.change({ indicator: 'thinking' })
      else state.over('thinking')
    }
  }
  const turns = createChatTurns(messages, onBusy, (aiSubtitle) => captions.change({ aiSubtitle }))

  const stage: Stage = {
    messages,
    caption: captions.change,
    speakLate: voice.speakLate,
    isSilent: () => state.getSnapshot().silent,
    // Silence that was asked for in words ends with the app. Only the button's is stored.
    setSilent: (silent) => (silent ? state.change({ silent }) : state.setSilent(false)),
    isTyping: () => typing,
    navigateToTarget,
    onCards,
    lateCall,
    switchToTyping() {
      call()?.hangup()
      state.change({ inputMode: 'text' })
    },
    listenAgain() {
      interrupt()
      call()?.listen()
    },
  }
  const answering = lateCode(async () => (await fetchAnswering()).createAnswering(stage))

  /** The user acted: the companion stops speaking, and opens no screen. It writes on, and does what it was asked to do. */
  function interrupt() {
    voice.stop()
    call()?.stopListening()
    if (!inCall()) state.change({ indicator: state.getSnapshot().busy ? 'thinking' : 'off' })
  }

  /** The user types: the companion stops speaking. Whoever writes on while it answers still wants to read the answer. */
  function hush() {
    voice.hush()
    state.over('speaking')
  }

  function takeTheFloor() {
    call()?.hangup()
    interrupt()
  }

  /** A recording has no text yet. */
  async function runTurn(aloud: boolean, answer: (half: Answering, turn: Turn) => Promise<void>, text = '') {
    typing = false
    const turn = turns.begin(voice.takeFloor(), aloud, !text)
    // Words that start a call leave no bubble.
    if (text && !asksForCall(text)) turn.add('me', { text })
    try {
      if (!answering.getSnapshot()) turn.think()
      const [half] = await Promise.all([answering.load(), silentKnown])
      if (turn.belongs()) await answer(half, turn)
    } catch (error) {
      // In a browser without a network the safety gate may never load. Someone in danger is answered even then.
      const reply = turn.warned() ? '' : petText(dangerReply(text))
      if (turn.belongs() && distressIn(text)) turn.add('ai', { text: reply })
      else if (!turn.stale()) turn.add('ai', { text: reply + unreachableLine(error) })
    } finally {
      turn.rest()
      turn.end()
      turn.floor.finish()
    }
  }

  /** One turn. Resolves when it is over, its actions included; failures become bubbles. */
  async function sendChatText(
    text: string,
    { voice: aloud = false, ...origin }: Origin & { voice?: boolean } = {},
  ): Promise<void> {
    // Someone has pressed Enter twice.
    if (!text) return hush()
    if (!focused) return
    // What was asked before is still answered in writing.
    hush()
    call()?.stopListening()
    const answer = (half: Answering, turn: Turn) =>
      asksForCall(text) ? half.startCall(turn, text) : half.answerText(turn, text, origin)
    await runTurn(aloud, answer, text)
  }

  /** Opens a screen that the app itself names. */
  function go(route: Target['route'], params?: Fields) {
    takeTheFloor()
    open({ route, params })
  }

  /** Opens a screen that a reply names. One that is not allowed changes nothing: the companion speaks on. */
  function navigateToTarget(named: unknown) {
    const target = targetOf(named, CHAT_ROUTES)
    if (target) go(target.route, target.params)
  }

  function forgetConversation() {
    interrupt()
    voice.dropParked()
    messages.clear()
    turns.forget()
  }

  return {
    state,
    messages,
    captions,
    interrupt,
    speak: voice.speak,
    onCards,
    sendChatText,
    go,
    navigateToTarget,

    /** Opens a screen that a card's button names. */
    navigateFromAction(route: string, params?: unknown) {
      takeTheFloor()
      navigateToTarget({ route, params })
    },

    /** One utterance of the record-and-reply call; `read` gives the recording as base64. */
    sendRecording: (read: () => Promise<string>) => runTurn(true, (half, turn) => half.answerRecording(turn, read)),

    setDraft(draft: string) {
      typing = true
      hush()
      state.change({ draft })
    },

    sendDraft(): Promise<void> {
      const text = state.getSnapshot().draft.trim()
      if (text) state.change({ draft: '' })
      return sendChatText(text)
    },

    switchInputMode() {
      interrupt()
      talkBar = 'idle'
      state.change({ inputMode: state.getSnapshot().inputMode === 'text' ? 'ptt' : 'text' })
    },

    onTalkBar(now: TalkBarState) {
      if (now === talkBar) return
      talkBar = now
      if (now === 'rec') interrupt()
      if (now !== 'idle') state.change({ indicator: now === 'rec' ? 'hearing' : 'thinking' })
      else if (state.getSnapshot().busy) state.change({ indicator: 'thinking' })
      else {
        // A recording without words starts no turn, so nothing else would switch the indicator off.
        state.over('hearing')
        state.over('thinking')
      }
    },

    toggleSilent() {
      const silent = !state.getSnapshot().silent
      state.setSilent(silent)
      if (silent && !inCall()) interrupt()
    },

    newChat() {
      forgetConversation()
      state.change({ draft: '' })
    },

    /** Loads the answering half ahead of the first message. If that fails, the first message tries again. */
    warmUp: () => void answering.load().catch(() => {}),

    /** Call this when the screen is built. Gives the function to call when it is removed. */
    start(): () => void {
      silentKnown = state.restoreSilent()
      let identity = identityNow()
      const stopFollowingUser = auth.subscribe(() => {
        if (identityNow() === identity) return
        // A guest who signs in is still the same person, so the draft stays.
        if (identity !== GUEST) state.change({ draft: '' })
        identity = identityNow()
        call()?.hangup()
        forgetConversation()
        captions.clear()
      })
      const stopFollowingOrder = captions.followOrderWatch()
      return () => {
        stopFollowingUser()
        stopFollowingOrder()
      }
    },

    /** Call this when the screen comes to the front. Gives the function to call when it no longer is there. */
    focus(): () => void {
      focused = true
      inBackground = appStates.current() === 'background'
      const stopFollowingApp = appStates.onChange((now) => {
        inBackground = now === 'background' && !isCoveredByQuestion()
        if (inBackground && !call()?.asksPermission()) takeTheFloor()
      })
      return () => {
        stopFollowingApp()
        focused = false
        takeTheFloor()
      }
    },
  }
}
