import { unchangedBy } from '@/companion/alarms/unchanged'
import { addNote, addPerson, NoteSaveFailed } from '@/companion/butler/butlerBook'
import {
  type ButlerReply,
  butlerVoice,
  comboVoice,
  correctionOf,
  mayBeCorrected,
  undoneLine,
} from '@/companion/butler/butlerVoice/butlerVoice'
import { type ButlerRoute, isLocalButler, routeButler, splitCombo } from '@/companion/butler/routeButler'
import { bodyVoice } from '@/companion/coach/bodyCommands/bodyCommands'
import { besideRecord } from '@/companion/coach/rules/besideRecord'
import { type BodyPending, type BodyRoute, routeBody } from '@/companion/coach/rules/routeBody'
import { parsePerson } from '@/companion/language/errands/people'
import { askWhichTime, butlerIntent, parseNote } from '@/companion/language/noteTalk'
import { isOrderTalk, ordersDishes } from '@/companion/language/orderTalk'
import { fmtWhen, tooLateThisTime } from '@/companion/language/times/when'
import type { FaceName } from '@/companion/mascot/stageFace'
import { besideDoubt } from '@/companion/safety/plainWish'
import { strayReminderLine } from '@/companion/skills/runSkill'
import { fixedLine } from '@/lib/fixedLine'
import type { Intent, Said } from './scene'
import { award } from './skillIntents'

// What the coach and the butler answer on the phone when the server is not to be asked, or can't be reached.

const BODY_NUMBER_KINDS: BodyRoute['kind'][] = ['weight', 'meal', 'meal_fix', 'weigh', 'intake']
const FACE_BUTLER_KINDS: ButlerRoute['kind'][] = [
  'wake',
  'wake_off',
  'ask_wake',
  'list',
  'delete',
  'lively',
  'weather',
  'city',
  'yes',
  'no',
]

/** The coach's open question, brought up again after the butler has answered. */
const BODY_ASK_LINES: Partial<Record<BodyPending, string>> = {
  age: '对了，刚才问到年龄，今年多大了？',
  height: '对了，刚才问到身高，多高呀？',
  sex: '对了，刚才问到性别，男生还是女生？',
  goal: '对了，刚才问到目标，想瘦、练薄肌还是保持？',
  weight: '对了，刚才说到称体重，多少斤？',
}

const FACE_OF_MOOD: Partial<Record<string, FaceName>> = { listening: 'listen', thinking: 'think' }

const NO_ANSWER = fixedLine('网络打了个盹，这句先没办成。')
const NOT_KEPT = fixedLine('这个没记上，再说一次？')

/** `follows`: something else that was asked for is answered first. */
async function askCoach({ text, warning, turn, tell, talk }: Said, follows: boolean) {
  if (!follows) tell.think(turn)
  const reply = await bodyVoice(text, { user: turn.user, pending: talk.pendingBodyAsk })
  if (turn.stale()) return
  talk.pendingBodyAsk = reply?.pending ?? null
  if (!reply) return tell.say(turn, NO_ANSWER, 'think')
  if (reply.pending === 'order_offer' && reply.rest) talk.pendingOffer = reply.rest
  const before = follows ? '' : warning
  const told = { shown: before + reply.line, spoken: before + reply.speak, cards: reply.cards }
  const say = follows ? tell.whenQuiet : tell.answer
  say(turn, told, FACE_OF_MOOD[reply.mood])
}

/** `noAnswer` and `failed`: what is said when the butler gives nothing, and when it fails. */
async function tellErrand(
  { warning, turn, tell, talk, voice }: Said,
  errand: Promise<Pick<ButlerReply, 'line' | 'pending' | 'mood'> | null>,
  { noAnswer, failed }: { noAnswer: string; failed: string },
) {
  tell.think(turn)
  const reply = await errand.catch(() => 'failed' as const)
  if (turn.stale()) return
  if (reply === 'failed') return tell.tellBack(turn, warning + failed, 'think')
  if (turn.isLatest()) talk.pendingButlerAsk = reply?.pending ?? null
  if (!reply) return tell.tellBack(turn, warning + noAnswer, 'think')
  if (!reply.line) return turn.isLatest() ? voice.rest() : undefined
  const reminder = (talk.pendingBodyAsk && BODY_ASK_LINES[talk.pendingBodyAsk]) ?? ''
  tell.answer(turn, { shown: warning + reply.line + reminder }, reply.mood === 'thinking' ? 'think' : 'happy')
}

/** For when nobody could be asked: whoever spoke of an alarm must know that it is as it was. */
export const tellAlarm: Intent = (said) => {
  const line = unchangedBy(said.text)
  if (!line) return false
  const unchanged = line.then((line) => ({ line, pending: null, mood: 'thinking' as const }))
  void tellErrand(said, unchanged, { noAnswer: NO_ANSWER, failed: NO_ANSWER })
  return true
}

/**
 * Has the coach answer, and gives what the text asks for besides. null when it holds nothing for the coach. With
 * `numbersOnly` the coach takes only what it records or looks up.
 */
export function coachTakes(said: Said, { numbersOnly = false } = {}): string | null {
  const route = routeBody(said.text, said.talk.pendingBodyAsk)
  if (!route || route.kind === 'chat' || (numbersOnly && !BODY_NUMBER_KINDS.includes(route.kind))) return null
  // 要瘦一点的羊排 sets no goal.
  if (route.kind === 'set_goal' && isOrderTalk(said.text)) return null
  const beside = besideRecord(said.text, route.kind)
  void askCoach(said, beside !== '')
  return beside
}

const severalErrands: Intent = (said) => {
  const isErrand = (clause: string) =>
    isLocalButler(routeButler(clause, null, [], new Date(), { alone: true })) ||
    butlerIntent(clause) !== null ||
    ordersDishes(clause)
  const clauses = splitCombo(said.text)
  if (clauses.length < 2 || !clauses.some(isErrand)) return false
  const { identity, number } = said.turn
  const only = [...FACE_BUTLER_KINDS, 'note', 'ask_note', 'person'] as const
  void tellErrand(said, comboVoice(said.text, { identity, number, only }), {
    noAnswer: fixedLine('网络打了个盹，这几件先没办成。'),
    failed: fixedLine('这几件没办成，再说一次？'),
  })
  return true
}

/** Only the butler knows what its book holds, and what 不对，八点 corrects. */
async function oneErrand(said: Said): Promise<boolean> {
  const { identity, number } = said.turn
  // Only the newest words answer 几点叫你？
  const pending = said.turn.isLatest() ? said.talk.pendingButlerAsk : null
  // The butler asked what to note, or has just noted it, so it takes the answer too.
  const takesNote = pending === 'note' || correctionOf(said.text, number, identity) !== null
  const only = takesNote ? [...FACE_BUTLER_KINDS, 'note' as const] : FACE_BUTLER_KINDS
  const errand = butlerVoice(said.text, { identity, number, pending, only, alone: true })
  if ((await errand.catch(() => 'failed')) === null) return false
  void tellErrand(said, errand, { noAnswer: NO_ANSWER, failed: fixedLine('这个没办成，再说一次？') })
  return true
}

const keepIntentOf = (text: string) => (isOrderTalk(text) ? null : butlerIntent(text))

const keepPerson: Intent = ({ text, turn, tell }) => {
  const person = keepIntentOf(text) === 'person' && parsePerson(text)
  if (!person) return false
  award('note', turn.identity)
  const { name, kind, month, day } = person
  addPerson(turn.identity, person).then(
    ({ reminded, reason }) => {
      const reminder = reminded
        ? `提前三天和一天我都会叫主人。${tooLateThisTime(month, day)}`
        : reason || '主人把通知打开，我到时候才叫得了你。'
      tell.tellBack(turn, `记住啦！${name}的${kind}，${month}月${day}号。${reminder}`)
    },
    () => tell.say(turn, NOT_KEPT, 'think'),
  )
  return true
}

const keepNote: Intent = ({ text, warning, turn, tell }) => {
  const note = keepIntentOf(text) === 'note' && parseNote(text)
  if (!note) return false
  if (note.open) {
    tell.tellBack(turn, warning + askWhichTime(note.open), 'think')
    return true
  }
  award('note', turn.identity)
  const { title, at } = note
  addNote(turn.identity, note, turn.number).then(
    ({ item, reminded, reason }) => {
      mayBeCorrected({ number: turn.number, identity: turn.identity, words: text, noteId: item.id })
      const rings =
        at && (reminded ? `好嘞，${fmtWhen(at)}我叫主人${title}。豆卷记着呢。${reason}` : `记下了。${reason}`)
      tell.tellBack(turn, warning + (rings ?? `记下了：${title}。主人想让我几点提醒，再说一声。`))
    },
    (error) => {
      const residualAt = error instanceof NoteSaveFailed && error.residualAt
      tell.tellBack(turn, residualAt ? strayReminderLine(title, residualAt) : NOT_KEPT, 'think')
    },
  )
  return true
}

async function butler(whole: Said): Promise<boolean> {
  const said = { ...whole, text: besideDoubt(whole.text) }
  return severalErrands(said) || (await oneErrand(said)) || keepPerson(said) || keepNote(said)
}

/** True when it takes the text; its answer may follow later. */
export async function fallbackLocal(said: Said): Promise<boolean> {
  const beside = coachTakes(said)
  if (beside === null) return butler(said)
  if (beside && !(await butler({ ...said, text: beside }))) {
    said.tell.answer(said.turn, { shown: undoneLine([beside]) }, 'think')
  }
  return true
}
