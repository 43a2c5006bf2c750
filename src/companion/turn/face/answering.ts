import { AiConsentError, aiAllowed } from '@/api/consent'
import { ChatStreamError } from '@/api/stream'
import { logEvent } from '@/api/track'
import { isServerV3, serverKnown } from '@/companion/actions/serverCaps'
import { undoneLine } from '@/companion/butler/butlerVoice/butlerVoice'
import { dineModeFrom } from '@/companion/butler/cartGuard'
import { GIVEN_UP_LINE, NO_CONSENT_LINE, TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { hasBodyNumbers } from '@/companion/language/bodyNumbers/bodyNumbers'
import { withPausesMarked } from '@/companion/language/clauses'
import { addFaceLog } from '@/companion/mascot/faceLog'
import type { EntryPoint } from '@/companion/safety/safetyGate/safetyGate'
import { loadSkills } from '@/companion/skills/skillsStore'
import { fixedLine } from '@/lib/fixedLine'
import { messageOf } from '@/lib/messageOf'
import { cart } from '@/services/ordering/cart'
import { readBodyProfile } from '../bodyProfile'
import { mayBeCry, unheardLine } from '../leftToModel'
import { heardWithdrawal, type SafetyGate, safetyGateFor } from '../localAnswers'
import { type PrivateAnswer, privateAnswer } from '../privateAnswer'
import { coachTakes, fallbackLocal, tellAlarm } from './fallback'
import { handleLocally } from './intents'
import { noteFail } from './menuOffer'
import type { Said, Scene, Turn, Way } from './scene'
import { runStream } from './streamTurn'
import { stopRecorder } from './voice'

// The way of one utterance: whatever the phone can answer it answers, in a fixed order, and only the rest
// goes to the server.

const SILENT_SMILE_MS = 1500
const CUT_OFF = fixedLine('网络断了一下，这句没办完，你再说一次。')

function hear({ state, talk }: Scene, turn: Turn, text: string) {
  turn.words = text
  if (turn.isLatest()) state.change({ heard: text, voiceMissHint: '' })
  talk.prevUserText = talk.lastUserText
  talk.lastUserText = withPausesMarked(text)
}

function stoppedByGate({ text, turn, tell }: Said, gate: SafetyGate, entry: EntryPoint): boolean {
  const verdict = gate(entry, text)
  if (verdict) tell.warn(turn, verdict, verdict.kind === 'minor' ? 'shy' : 'think')
  return Boolean(verdict)
}

function tellPrivately({ turn, tell, state, talk }: Said, answer: PrivateAnswer) {
  const { shown, spoken, ok, consent, warns, pending } = answer
  if (consent !== undefined) talk.bodyWithheld = !consent
  if (pending !== undefined) talk.pendingBodyAsk = pending
  // What can't be read aloud is not told behind a newer answer either, unless it went wrong.
  if (!turn.isLatest() && spoken !== shown && ok && !warns) return
  const say = answer.beside ? tell.whenQuiet : tell.answer
  if (spoken) return say(turn, answer, !ok ? 'think' : consent === false ? 'shy' : 'happy')
  state.change({ cards: answer.cards ?? [] })
  tell.showWith(warns ? 'think' : 'happy', SILENT_SMILE_MS, shown)
}

/** Answers what it can without the server, and gives what is left; empty also when the turn is over meanwhile. */
async function leftForServer(said: Said): Promise<string> {
  const answer = await privateAnswer(said.turn, said.text, said)
  if (said.turn.stale()) return ''
  if (answer) {
    tellPrivately(said, answer)
    said.text = answer.beside ?? ''
    return said.text && leftForServer(said)
  }
  const rest = handleLocally(said)
  if (rest !== null && rest !== said.text) {
    // From here on, only this was said: the server must not hear the words that an intent has taken.
    said.text = rest
    return rest && leftForServer(said)
  }
  if (mayBeCry(said.text)) return said.text
  const isOlder = serverKnown() && !isServerV3()
  const numbersStay = !said.bodyConsent && hasBodyNumbers(said.text)
  const beside = isOlder || numbersStay ? coachTakes(said, { numbersOnly: !isOlder }) : null
  const text = beside ?? said.text
  return text && (isOlder || !aiAllowed()) && (await fallbackLocal({ ...said, text })) ? '' : text
}

/** The server hears the whole text, and so what the words that are `left` to be answered are about. */
async function askServer(said: Said, gate: SafetyGate, left: string) {
  const { text, warning, turn, tell, talk } = said

  function takesHeard(heard: string): boolean {
    hear(said, turn, heard)
    const mode = dineModeFrom(heard)
    if (mode) cart.setDineMode(mode)
    const again = { ...said, text: heard, handedOver: true }
    if (stoppedByGate(again, gate, 'face.asr')) return true
    const withdrawal = heardWithdrawal(turn, heard)
    void withdrawal?.then((answer) => tellPrivately(again, { ...answer, consent: false }))
    return withdrawal !== null || handleLocally(again) === ''
  }

  try {
    await turn.ask((before) => runStream(said, turn, before, text, left, takesHeard))
  } catch (error) {
    if (turn.stale()) return
    logEvent('face_chat_fail', messageOf(error))
    if (!warning && turn.isLatest() && noteFail(said)) return
    // The server may have received the text and acted on it, so the phone must not do the same again.
    const maybeDone = error instanceof ChatStreamError && error.sent
    if (!maybeDone && (await fallbackLocal({ ...said, text: left }))) return
    if (turn.stale()) return
    if (warning && aiAllowed()) {
      if (maybeDone || !tellAlarm(said)) tell.answer(turn, { shown: warning + CUT_OFF }, 'think')
    } else if (!turn.isLatest()) tell.say(turn, GIVEN_UP_LINE, 'think')
    else if (maybeDone) tell.answer(turn, { shown: tell.belowWarning(CUT_OFF), spoken: CUT_OFF }, 'think')
    // The rest of what was said has its own answer on the way.
    else if (left !== talk.lastUserText) tell.answer(turn, { shown: undoneLine([left]) }, 'think')
    else if (!tellAlarm(said)) {
      const why = error instanceof AiConsentError ? NO_CONSENT_LINE : '网络打了个盹，再说一遍。'
      tell.show(tell.belowWarning(warning + why))
    }
  }
}

/** Resolves when the phone or the server has an answer, not when it has been spoken. Never rejects. */
export async function answerText(scene: Scene, turn: Turn, text: string, { force, handedOver }: Way): Promise<void> {
  const { state, talk, tell } = scene
  hear(scene, turn, text)
  void addFaceLog('me', text)
  try {
    const [gate, { consent }, { skills }] = await Promise.all([
      safetyGateFor(turn),
      readBodyProfile(turn),
      loadSkills(turn.identity),
      stopRecorder(state),
    ])
    const warning = unheardLine(text, '')
    const said = { ...scene, text, warning, turn, handedOver, skills, bodyConsent: consent && !talk.bodyWithheld }
    // A text that a newer one has overtaken passes the gate too: what the gate makes of the newer one depends on it.
    if (stoppedByGate(said, gate, 'face.text') || turn.stale()) return
    turn.noteWords(text)
    said.text = withPausesMarked(text)
    const left = force ? said.text : await leftForServer(said)
    if (left) await askServer(said, gate, left)
  } catch {
    tell.say(turn, TURN_FAIL_LINE, 'think')
  } finally {
    turn.end()
  }
}
