import { noteAction } from '@/companion/actions/recentActions'
import { quietNudges } from '@/companion/alarms/stories'
import { doNotDisturb, resumeFromDnd } from '@/companion/coach/doNotDisturb'
import { partsOf } from '@/companion/language/errands/errands'
import { writeIntentOf } from '@/companion/language/writeIntent'
import { quietFor24h } from '@/companion/mascot/activity'
import {
  DND_REPLY,
  isDndRequest,
  isQuietRequest,
  isResumeRequest,
  QUIET_REPLY,
  RESUME_REPLY,
} from '@/companion/mascot/mascotRules'
import { cart } from '@/services/ordering/cart'
import { mayBeCry } from '../leftToModel'
import { clearedAnswer } from '../localAnswers'
import { quietSessionIntent, quietSessionOn, setQuietSession } from '../quietSession'
import { asksToDance, cannotOrder, isStopWord, offerAnswer } from './intentWords'
import { offerMenu } from './menuOffer'
import type { Intent, Said } from './scene'
import { confirmSkill, runTaughtSkill, teachSkill } from './skillIntents'

const EDITOR_AFTER_MS = 1200
const DANCE_MS = 19_400
const NOD_MS = 1200

const write: Intent = ({ text, turn, tell, voice, go }) => {
  const intent = writeIntentOf(text)
  if (!intent) return false
  const upload = intent.mode === 'upload'
  tell.say(
    turn,
    upload ? '好，带你去上传，手机里写好的 txt、Word 都行。' : '好，带你去写，说给我听、打字、上传写好的都行。',
  )
  voice.later(EDITOR_AFTER_MS, () => go({ route: 'WritingEditor', params: { ...intent, at: Date.now() } }))
  return true
}

const dance: Intent = ({ text, turn, state, tell, voice }) => {
  if (!asksToDance(text)) return false
  voice.stopAudio()
  state.change({ cards: [], caption: '看我的！蒙古舞《走马》～' })
  state.pose({ phase: 'speaking', face: 'dance' })
  noteAction(turn.identity, { name: 'dance', label: '跳了蒙古舞《走马》' })
  voice.later(DANCE_MS, () => tell.show('跳完啦，怎么样？'))
  return true
}

const quietSession: Intent = ({ text, turn, tell }) => {
  const wish = quietSessionIntent(text)
  if (!wish || (wish === 'end' && !quietSessionOn())) return false
  if (setQuietSession(wish === 'start')) tell.showWith('listen', NOD_MS, '好，这次我安静陪着你，只用字。')
  else tell.say(turn, '好，我可以出声了。')
  return true
}

const stop: Intent = ({ text, turn, tell, voice }) => {
  if (!isStopWord(text)) return false
  tell.hush()
  tell.noMoreOf(turn)
  voice.rest()
  return true
}

/** What is neither yes nor no leaves the offer open. */
const answerOffer: Intent = ({ text, turn, tell, talk, sendText }) => {
  const offer = talk.pendingOffer
  const answer = offer && offerAnswer(text)
  if (!answer) return false
  talk.pendingOffer = null
  if (answer === 'yes') void sendText(offer, { force: true })
  else tell.say(turn, '好，先不加。')
  return true
}

const leaveAlone: Intent = ({ text, turn, tell }) => {
  if (!isDndRequest(text)) return false
  void doNotDisturb(turn.user).then(({ quiet }) => tell.say(turn, quiet ? DND_REPLY : '好，我先不找你。', 'shy'))
  return true
}

const comeBack: Intent = ({ text, turn, tell }) => {
  if (!isResumeRequest(text)) return false
  void resumeFromDnd(turn.user).then(() => tell.say(turn, RESUME_REPLY))
  return true
}

const confirmClear: Intent = ({ text, turn, tell, basket, handedOver }) => {
  const cleared = basket.confirmClear(handedOver ? '' : text)
  if (cleared) tell.answer(turn, clearedAnswer(cleared))
  return cleared !== null
}

const showMenu: Intent = (said) => {
  // 明早七点叫我，看看菜单 asks for two things, which only the server can do.
  if (partsOf(said.text).some(({ errand }) => errand)) return false
  if (!cannotOrder(said.text, { ...said.talk, basketFilled: cart.getSnapshot().lines.length > 0 })) return false
  offerMenu(said, '没事，我把店里的菜单给你打开，点着点就行。')
  return true
}

const beQuiet: Intent = ({ text, turn, tell }) => {
  if (!isQuietRequest(text)) return false
  quietFor24h()
  void quietNudges()
  tell.say(turn, QUIET_REPLY, 'shy')
  return true
}

/**
 * The first intent that takes a text answers it. `confirmClear` and `confirmSkill` ask once: any text that reaches
 * them closes their question.
 */
const INTENTS: Intent[] = [
  write,
  dance,
  quietSession,
  stop,
  answerOffer,
  leaveAlone,
  comeBack,
  confirmClear,
  showMenu,
  confirmSkill,
  teachSkill,
  runTaughtSkill,
  beQuiet,
]

/** Only the user's own words may say yes here, not a text that a link or another screen handed over. */
const ANSWERS: readonly Intent[] = [answerOffer, confirmSkill]

export const handleLocally = (said: Said): boolean =>
  !mayBeCry(said.text) && INTENTS.some((intent) => !(said.handedOver && ANSWERS.includes(intent)) && intent(said))
