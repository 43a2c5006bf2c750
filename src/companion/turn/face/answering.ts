import { ChatStreamError } from '@/api/stream'
import { logEvent } from '@/api/track'
import { isServerV3, serverKnown } from '@/companion/actions/serverCaps'
import { dineModeFrom } from '@/companion/butler/cartGuard'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { hasBodyNumbers } from '@/companion/language/bodyNumbers/bodyNumbers'
import { keepLetter, keepLetterReply, letterKeepOf } from '@/companion/language/letterKeep'
import { firstTaskOf } from '@/companion/language/times/firstTask'
import { addFaceLog } from '@/companion/mascot/faceLog'
import { phoneNoteOf } from '@/companion/notes/phoneNoteTalk'
import type { EntryPoint } from '@/companion/safety/safetyGate/safetyGate'
import { loadSkills } from '@/companion/skills/skillsStore'
import { messageOf } from '@/lib/messageOf'
import { cart } from '@/services/ordering/cart'
import { readBodyProfile } from '../bodyProfile'
import {
  inWriting,
  type LocalAnswer,
  localPlanAnswer,
  privateAnswer,
  type SafetyGate,
  safetyGateFor,
} from '../localAnswers'
import { coachNumbers, fallbackLocal } from './fallback'
import { handleLocally } from './intents'
import { noteFail } from './menuOffer'
import type { Said, Scene, Turn, Way } from './scene'
import { runStream } from './streamTurn'
import { stopRecorder } from './voice'

// The way of one utterance: whatever the phone can answer it answers, in a fixed order, and only the rest
// goes to the server.

const SILENT_SMILE_MS = 1500

function hear({ state, talk }: Scene, text: string) {
  state.change({ heard: text, voiceMissHint: '' })
  talk.prevUserText = talk.lastUserText
  talk.lastUserText = text
}

function stoppedByGate({ text, turn, tell }: Said, gate: SafetyGate, entry: EntryPoint): boolean {
  const verdict = gate(entry, text)
  if (verdict) tell.answer(turn, verdict, verdict.kind === 'minor' ? 'shy' : 'think')
  return Boolean(verdict)
}

/** The answer to what must stay on the phone: quoted lines, a letter to keep, a phone-only note. */
async function confidence({ text, turn, handedOver }: Said): Promise<LocalAnswer | null> {
  const plan = localPlanAnswer(text)
  if (plan) return plan
  if (letterKeepOf(text) && !phoneNoteOf(text)) return inWriting(keepLetterReply(keepLetter()), false)
  return privateAnswer(turn.identity, text, { handedOver })
}

function tellInConfidence({ turn, tell, state }: Said, answer: LocalAnswer) {
  if (answer.spoken) return tell.answer(turn, answer, answer.ok ? 'happy' : 'think')
  state.change({ cards: answer.cards ?? [] })
  tell.showWith('happy', SILENT_SMILE_MS, answer.shown)
}

/** Tries to answer without the server. Also true when a newer turn has begun meanwhile: nothing may be sent then. */
async function answeredOnPhone(said: Said): Promise<boolean> {
  if (handleLocally(said)) return true
  const answer = await confidence(said)
  if (said.turn.stale()) return true
  if (answer) {
    tellInConfidence(said, answer)
    return true
  }
  if (!said.bodyConsent && hasBodyNumbers(said.text) && coachNumbers(said)) return true
  return serverKnown() && !isServerV3() && fallbackLocal(said)
}

async function askServer(said: Said, gate: SafetyGate) {
  const { text, turn, tell } = said

  function takesHeard(heard: string): boolean {
    hear(said, heard)
    const mode = dineModeFrom(heard)
    if (mode) cart.setDineMode(mode)
    const again = { ...said, text: heard, handedOver: true }
    return stoppedByGate(again, gate, 'face.asr') || handleLocally(again)
  }

  try {
    await runStream(said, turn, text, takesHeard)
  } catch (error) {
    logEvent('face_chat_fail', messageOf(error))
    if (noteFail(said)) return
    // The server may have received the text and acted on it, so the phone must not do the same again.
    if (error instanceof ChatStreamError && error.sent)
      tell.say(turn, '网络断了一下，这句没办完，你再说一次。', 'think')
    else if (!fallbackLocal({ ...said, text: firstTaskOf(text) || text })) tell.show('网络打了个盹，再说一遍。')
  }
}

/** Resolves when the phone or the server has an answer, not when it has been spoken. Never rejects. */
export async function answerText(scene: Scene, turn: Turn, text: string, { force, handedOver }: Way): Promise<void> {
  const { state, talk, tell } = scene
  hear(scene, text)
  void addFaceLog('me', text)
  try {
    const [gate, { consent }, { skills }] = await Promise.all([
      safetyGateFor(turn),
      readBodyProfile(turn),
      loadSkills(turn.identity),
      stopRecorder(state),
    ])
    const said = { ...scene, text, turn, handedOver, skills, bodyConsent: consent && !talk.bodyWithheld }
    // A text that a newer one has overtaken passes the gate too: what the gate makes of the newer one depends on it.
    if (stoppedByGate(said, gate, 'face.text') || turn.stale()) return
    if (force || !(await answeredOnPhone(said))) await askServer(said, gate)
  } catch {
    tell.say(turn, TURN_FAIL_LINE, 'think')
  }
}
