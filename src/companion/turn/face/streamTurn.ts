import type { ChatStreamEvent } from '@/api/stream'
import { logEvent } from '@/api/track'
import { markServer } from '@/companion/actions/serverCaps'
import { noPraiseOf, smallWinFrom } from '@/companion/actions/smallWin'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { addFaceLog } from '@/companion/mascot/faceLog'
import type { FaceName } from '@/companion/mascot/stageFace'
import { phoneNotesContext } from '@/companion/notes/phoneNotes/phoneNotes'
import { scrubOutgoing } from '@/companion/safety/bodyPrivacy'
import { messageOf } from '@/lib/messageOf'
import { fieldsOf, textOf } from '@/lib/shape'
import { streamToTheEnd } from '../askForWhole'
import { carryOut } from '../deeds'
import { createGatedReply } from '../gatedReply'
import { mayBeCry } from '../leftToModel'
import { cardsOf } from '../replyCards'
import { sayEventOf, type TurnEnd, turnEndOf } from '../replyShape'
import { requestWith } from '../request'
import { buildClientSummary } from '../requestContext'
import { answerTold, type BasketBefore } from '../requestsUnderWay'
import { afterCutReply, afterReply, cardsToShow, unseen } from './afterReply'
import { noteFail } from './menuOffer'
import type { Scene, Turn } from './scene'
import { createSentences } from './sentences'

/** This screen itself asks for the consent to share body data, so the request does not tell the server to ask. */
async function faceRequest({ talk }: Scene, turn: Turn, client_msg_id: string, text: string, left: string) {
  const { bodyConsentNeeded, ...summary } = fieldsOf(await buildClientSummary(turn.user, left).catch(() => null))
  const notes = await phoneNotesContext(turn.identity).catch(() => null)
  const body = await requestWith(turn, { text, client_msg_id }, { ...summary, ...notes })
  return {
    body: talk.bodyWithheld ? scrubOutgoing(body, false, { question: '' }) : body,
    consentNeeded: bodyConsentNeeded === true,
  }
}

/**
 * One reply of the server: painted through the honesty gate, spoken sentence by sentence, and its end
 * carried out. A touch stops the speech, and nothing else. Rejects when the turn still needs an answer.
 * `left`: what of the text the phone has not answered itself. `takesHeard` may answer words that the server says it
 * heard; the reply then counts for nothing.
 */
export async function runStream(
  scene: Scene,
  turn: Turn,
  before: BasketBefore,
  text: string,
  left: string,
  takesHeard: (heard: string) => boolean,
): Promise<void> {
  const { state, voice, tell, talk, basket } = scene
  const { lastLine } = talk
  if (turn.isLatest()) {
    tell.hush()
    tell.think(turn)
    state.change({ cards: [] })
  }

  const reply = createGatedReply(text)
  const sentences = createSentences(voice, turn, () => {
    writeOn()
    closeWhenSaid()
  })
  const isSilenced = () => turn.isLatest() && sentences.interrupted()
  let sawDelta = false
  let begun = false
  /** What came of the deeds. */
  let told = ''
  /** The reply is over: later events no longer count. */
  let done = false
  let settling: Promise<void> | undefined
  let stopWaiting = () => {}
  const whenAnswered = new Promise<void>((resolve) => {
    stopWaiting = resolve
  })
  /** Runs after the last sentence, or after the touch that cut it off. Set once the reply's deeds have settled. */
  let close: (() => void) | null = null
  let closed = false

  function closeWhenSaid() {
    if (!close || closed || sentences.playing()) return
    closed = true
    close()
  }

  function closeWith(last: () => void) {
    close = last
    closeWhenSaid()
  }

  /** After a touch there is no voice to wait for: all that has come so far stands there at once. */
  function writeOn() {
    if (isSilenced()) state.change({ caption: tell.belowWarning(reply.shown() + told) })
  }

  // Without deltas the caption grows with the sentences, as each begins to sound.
  function paint() {
    if (sentences.interrupted()) return writeOn()
    if (sawDelta) state.change({ caption: reply.shown() })
    else if (!begun) state.change({ caption: '' })
    begun = true
  }

  const speak = (sentence: string) => sentences.add({ text: sentence, captionShown: () => sawDelta })

  /** Tells what came of the deeds. After newer words this is still told, only later. */
  function followUp(line: string, face?: FaceName) {
    if (!line) return
    told += line
    const later = () => isSilenced() || tell.aside(turn, line, face)
    if (!isSilenced() && (closed || sentences.interrupted())) return later()
    void addFaceLog('dj', line)
    sentences.add({ text: line, onDropped: later })
    writeOn()
  }

  async function onEnd(end: TurnEnd, react: string) {
    const { released, missLine } = reply.end(end.actions)
    paint()
    void addFaceLog('dj', reply.shown())
    released.forEach(speak)
    talk.failCount = 0
    if (turn.isLatest()) talk.lastLine = reply.shown()

    // Who may be in danger is answered also behind 喂？, and whose order stands must know it also behind 算了.
    if (!turn.isLatest() && (end.order || mayBeCry(text))) tell.answer(turn, { shown: reply.shown() }, 'think')
    const actions = unseen(talk, end.actions)
    talk.isSilenced = isSilenced()
    const { refusal, receipts } = basket.apply(end, before, reply.said(), lastLine)
    talk.isSilenced = false
    scene.onCards(cardsOf(actions))
    const outcome = await carryOut(actions, reply, turn, receipts).catch(() => null)
    if (!turn.belongs()) return

    if (turn.isLatest()) state.change({ cards: cardsToShow(actions, outcome, consentNeeded) })
    const failure = reply.withholds() ? TURN_FAIL_LINE : ''
    const line = missLine + (refusal?.line ?? '') + (outcome ? outcome.followUp : failure)
    const mayPraise = !noPraiseOf(reply.said())
    followUp(line, outcome && !outcome.explained ? 'happy' : 'think')
    if (!line && mayPraise && !sentences.interrupted()) followUp(smallWinFrom(actions, outcome?.receipts)?.line ?? '')
    void refusal?.report.then((report) => followUp(report, 'think'))
    closeWith(() => {
      writeOn()
      if (sentences.interrupted()) afterCutReply(turn, actions, followUp)
      else
        afterReply(scene, turn, { ...end, actions }, { shown: reply.shown(), pleased: mayPraise && react === 'happy' })
    })
  }

  function onError(message: string) {
    if (!turn.isLatest()) followUp(TURN_FAIL_LINE, 'think')
    else if (sentences.playing()) {
      // The user must learn that the claimed work was not done.
      if (reply.withholds()) followUp(TURN_FAIL_LINE, 'think')
      closeWith(() => sentences.interrupted() || voice.rest())
    } else if (!noteFail(scene)) tell.show(message || '开小差了')
  }

  /** Only the end is missing. */
  function onCut() {
    answerTold(before)
    // Behind newer words nothing of it has shown yet.
    if (!turn.isLatest()) return tell.answer(turn, { shown: reply.shown() })
    void addFaceLog('dj', reply.shown())
    talk.lastLine = reply.shown()
    closeWith(() => sentences.interrupted() || voice.rest())
  }

  function onEvent(event: ChatStreamEvent) {
    turn.hear(event)
    if (done || turn.stale()) return
    const words = textOf(event.text)
    if (event.type === 'delta' && words) {
      sawDelta = true
      reply.delta(words)
      paint()
    } else if (event.type === 'say' && words) {
      const speakable = reply.say(sayEventOf(event))
      paint()
      speak(speakable)
    } else if (event.type === 'asr' && words.trim()) {
      reply.hear(words.trim())
      done = takesHeard(words.trim())
    } else if (event.type === 'end') {
      done = true
      markServer(event)
      settling = onEnd(turnEndOf(event), textOf(event.react))
      stopWaiting()
    } else if (event.type === 'error') {
      done = true
      onError(textOf(event.error))
    }
  }

  const { body, consentNeeded } = await faceRequest(scene, turn, before.messageId, text, left)
  if (turn.stale()) return
  if (turn.isLatest()) talk.writing = turn
  const streamed = streamToTheEnd(body, onEvent, turn.signal).then(
    (cameToEnd) => cameToEnd || onCut(),
    (error) => {
      if (!turn.belongs()) return
      if (!done) throw error
      logEvent('face_stream_tail_err', messageOf(error))
    },
  )
  try {
    // The server may leave the connection open long after its answer.
    await Promise.race([streamed, whenAnswered])
    await settling
  } finally {
    if (talk.writing === turn) talk.writing = null
  }
}
