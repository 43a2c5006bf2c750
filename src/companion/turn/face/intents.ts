import { aiAllowed } from '@/api/consent'
import { noteAction } from '@/companion/actions/recentActions'
import { besides, isAlone, standsAlone } from '@/companion/language/besides'
import { heardRoute, type QuietWish } from '@/companion/language/quietWish'
import { petText } from '@/companion/mascot/activity'
import type { FaceName } from '@/companion/mascot/stageFace'
import { looksLikeTeach, matchSkill } from '@/companion/skills/teachTalk'
import { fixedLine } from '@/lib/fixedLine'
import { cart } from '@/services/ordering/cart'
import { mayBeCry } from '../leftToModel'
import { clearedAnswer } from '../localAnswers'
import { behave, mannerIn } from '../manners'
import { writeWishIn } from '../writeWish'
import { ASKS_FOR_MENU, asksToDance, cannotOrder, DANCE, DECLINES, offerAnswer } from './intentWords'
import { offerMenu } from './menuOffer'
import type { Intent, Said } from './scene'
import { confirmSkill, runTaughtSkill, teachSkill } from './skillIntents'

const EDITOR_AFTER_MS = 1200
/** Whom to call has to be read before the editor covers it. */
const WARNING_READ_MS = 7000
const DANCE_MS = 19_400

const write: Intent = ({ text, warning, turn, tell, voice, go }) => {
  const intent = writeWishIn(text)
  if (!intent) return false
  const upload = intent.mode === 'upload'
  const line = petText(
    upload
      ? fixedLine('好，带你去上传，手机里写好的 txt、Word 都行。')
      : fixedLine('好，带你去写，说给我听、打字、上传写好的都行。'),
  )
  const shown = aiAllowed() ? line : warning + line
  tell.answer(turn, { shown })
  const editorAfter = shown === line ? EDITOR_AFTER_MS : WARNING_READ_MS
  voice.later(editorAfter, () => go({ route: 'WritingEditor', params: { ...intent, at: Date.now() } }))
  return true
}

const dance: Intent = ({ text, turn, state, tell, voice }) => {
  if (!asksToDance(text) || !standsAlone(text, DANCE)) return false
  voice.stopAudio()
  state.change({ cards: [], caption: '看我的！蒙古舞《走马》～' })
  state.pose({ phase: 'speaking', face: 'dance' })
  noteAction(turn.identity, { name: 'dance', label: '跳了蒙古舞《走马》' })
  voice.later(DANCE_MS, () => tell.show('跳完啦，怎么样？'))
  return true
}

/** Gives what else was asked for and is still to be answered; false when the text holds no such wish. */
type Behaviour = (said: Said) => string | false

const MANNERLY: Partial<Record<QuietWish, FaceName>> = { silent: 'listen', away: 'shy', quiet: 'shy' }

/** The line that tells of it follows the answer to whatever else was asked for. */
const behaveAsWished: Behaviour = ({ text, turn, tell, skills }) => {
  const heard = mannerIn(text)
  // 以后我说晚安，你就安静点 is a lesson, and after it 晚安 does what was taught.
  if (!heard || looksLikeTeach(text) || matchSkill(text, skills)) return false
  const face = MANNERLY[heard.wish]
  // An answer that is only written shows the silence, and a line about that would soon take its place.
  void behave(heard, turn.user, ['back', 'silent']).then((shown) => {
    if (heard.asked && shown) tell.whenQuiet(turn, { shown }, face)
    else if (shown) tell.answer(turn, { shown }, face)
  })
  return heard.asked
}

const stop: Intent = ({ text, turn, tell, voice }) => {
  if (heardRoute(text) !== 'stop') return false
  tell.hush()
  tell.noMoreOf(turn)
  voice.rest()
  return true
}

/** What is neither yes nor no leaves the offer open. 不用了，明早七点叫我 says more than no. */
const answerOffer: Behaviour = ({ text, turn, tell, talk, sendText }) => {
  const offer = talk.pendingOffer
  const answer = offer && offerAnswer(text)
  const beside = answer === 'no' ? besides(text, DECLINES) : null
  if (!answer || (answer === 'no' && !beside)) return false
  talk.pendingOffer = null
  if (answer === 'yes') void sendText(offer, { force: true })
  else if (beside && isAlone(beside)) tell.say(turn, '好，先不加。')
  else return beside?.asked || false
  return ''
}

const confirmClear: Intent = ({ text, turn, tell, basket, handedOver }) => {
  const cleared = basket.confirmClear(handedOver ? '' : text)
  if (cleared) tell.answer(turn, clearedAnswer(cleared))
  return cleared !== null
}

const showMenu: Intent = (said) => {
  const before = { ...said.talk, basketFilled: cart.getSnapshot().lines.length > 0 }
  if (!cannotOrder(said.text, before) || !standsAlone(said.text, ASKS_FOR_MENU)) return false
  offerMenu(said, '没事，我把店里的菜单给你打开，点着点就行。')
  return true
}

/**
 * The first intent that takes a text answers it. `confirmClear` and `confirmSkill` ask once: any text that reaches
 * them closes their question.
 */
const INTENTS: (Intent | Behaviour)[] = [
  write,
  dance,
  stop,
  behaveAsWished,
  answerOffer,
  confirmClear,
  showMenu,
  confirmSkill,
  teachSkill,
  runTaughtSkill,
]

/** Only the user's own words may say yes here, not a text that a link or another screen handed over. */
const ANSWERS: readonly (Intent | Behaviour)[] = [answerOffer, confirmSkill]

/**
 * Gives what is still to be answered: nothing, or what was asked for beside an intent. null when no intent takes the
 * text. Beside what may be a cry the phone does none of this.
 */
export function handleLocally(said: Said): string | null {
  for (const intent of mayBeCry(said.text) ? [write] : INTENTS) {
    const taken = !(said.handedOver && ANSWERS.includes(intent)) && intent(said)
    if (taken !== false) return taken === true ? '' : taken
  }
  return null
}
