import { aiAllowed } from '@/api/consent'
import { type ButlerNote, peekButler, removeNote } from '@/companion/butler/butlerBook'
import { butlerVoice, comboVoice, correctionOf, undoneLine } from '@/companion/butler/butlerVoice/butlerVoice'
import { alarmsMeant } from '@/companion/butler/butlerVoice/whichAlarm'
import { type ButlerRoute, routeButler, splitCombo, WEATHER_CARE, WEATHER_OFFER } from '@/companion/butler/routeButler'
import { bodyVoice } from '@/companion/coach/bodyCommands/bodyCommands'
import { asksForWeight } from '@/companion/coach/bodyCommands/weight'
import { besideRefusal, consentIn } from '@/companion/coach/consentTalk'
import { besideRecord } from '@/companion/coach/rules/besideRecord'
import { type BodyPending, type BodyRoute, routeBody, wantsToSeeWeight } from '@/companion/coach/rules/routeBody'
import { spokenMeal } from '@/companion/coach/rules/spokenMeal'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { NOT_CALLED_LINE } from '@/companion/honesty/lines'
import { askedIn, isQuestion } from '@/companion/language/asking'
import { besides } from '@/companion/language/besides'
import { findToDelete } from '@/companion/language/bookTalk'
import { clausesOf } from '@/companion/language/clauses'
import { deletesAll } from '@/companion/language/errands/deletions'
import { type Part, partsOf, withheldIn } from '@/companion/language/errands/errands'
import { keepLetter, keepLetterReply, LETTER_WORDS, letterKeepOf } from '@/companion/language/letterKeep'
import { NO_REMINDER } from '@/companion/language/noteTalk'
import { ordersDishes } from '@/companion/language/orderTalk'
import { inJin } from '@/companion/language/spokenWeight/spokenWeight'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { namedTime } from '@/companion/language/times/namedTime'
import { asksToRing } from '@/companion/language/wakePlan/wakePlan'
import { petText } from '@/companion/mascot/activity'
import {
  type LocalOnlyPlan,
  localCardAction,
  localOnlyPlan,
  noEgressPlan,
  phoneOnlyCard,
} from '@/companion/notes/localOnly'
import type { PhoneNoteDraft } from '@/companion/notes/note'
import { addPhoneNoteDetailed, phoneLocalRecall, replacePhoneNote } from '@/companion/notes/phoneNotes/phoneNotes'
import { phoneNoteOf, phoneNoteReplaceOf, phoneNoteReplyOf, plainNoteOf } from '@/companion/notes/phoneNoteTalk'
import { askedBeside, withoutWish } from '@/companion/notes/privacy'
import { announces, keepInMind, moreOfKept } from '@/companion/notes/toldInPieces'
import { simplified } from '@/lib/simplified'
import type { Identity } from '@/services/account/identity'
import type { Speaker } from './bodyProfile'
import { isLeftToModel, unheardLine } from './leftToModel'
import { askForBodyConsent, inWriting, type LocalAnswer, type Origin, saveBodyConsent } from './localAnswers'
import { answersNoToConsent, openQuestion } from './openQuestion'

// Must these words stay on the phone? Every screen asks this right behind the safety gate, before anything else could
// send them. Such words are read as if there were no server: the phone sets the alarm or the reminder, keeps a note
// where it was asked to keep something, or shows the words on a card.

export interface PrivateAnswer extends LocalAnswer {
  /** The consent to share body data that the text gave or withdrew. */
  consent?: boolean
  /** It reads out old notes, and can be as long as they are. */
  recalls?: true
  /** It tells what someone in danger must hear. */
  warns?: true
  /** What the coach has asked. */
  pending?: BodyPending | null
}

interface Who extends Speaker {
  /** That of the turn. */
  number?: number
}

interface Way extends Origin {
  /** Without cards, the lines that are to be seen stand in the answer itself. */
  drawsCards?: boolean
}

function planAnswer(plan: LocalOnlyPlan, drawsCards: boolean): LocalAnswer {
  const { kind, lines, reply, speak, speakCloudOk } = plan
  return {
    shown: petText(drawsCards || kind === 'phone_only_card' ? reply : lines.join('\n')),
    spoken: speakCloudOk ? (speak ?? '') : '',
    ok: true,
    cards: [localCardAction(plan)],
  }
}

/** What was asked for in words that were not sent. Said by itself, it can be done. */
const notDone = (asked: string[]): string =>
  asked.length ? `「${asked.join('」「')}」就没办成，单说这${asked.length > 1 ? '几' : ''}句我就去办。` : ''

/** With this question open the butler takes no reminder for an order: 提醒我明天去拿化验单. */
const pendingFor = (text: string) => (text.includes('提醒我') ? 'note' : null)

/** A reminder without a time never rings, and is kept as a note instead. */
function isErrand(text: string, understood?: Part['errand']): boolean {
  const route = routeButler(text, pendingFor(text), [], new Date(), { alone: true, understood })
  return route.kind === 'wake' || route.kind === 'wake_off' || (route.kind === 'note' && route.note.at !== null)
}

/** 明天八点提醒我去复查，别上传 */
async function errandAnswer(who: Who, text: string): Promise<LocalAnswer | null> {
  const plain = plainNoteOf(text)
  // The server knows nothing of a reminder that stays here, and would take 不对，八点半 for a correction of its own.
  const isCorrection = who.number && correctionOf(text, who.number, who.identity)?.stays
  if (!plain && !noEgressPlan(text) && !isCorrection) return null
  const isWhole = plain !== null || isCorrection
  const left = withoutWish(plain?.text ?? text)
  const parts = partsOf(left)
  // What is told beside an errand is not to be done: 别上传，我失业了，明早七点叫我
  const isTold = !isWhole && parts.length > 1 && withheldIn(parts).length === 0
  const asked = (isTold && askedIn(left).join('，')) || left
  const understood = parts.find((part) => part.text === asked)?.errand
  const only = ['wake', 'wake_off', 'note'] as const
  const how = { ...who, only, stays: true, alone: true, pending: pendingFor(asked), understood } as const
  const clauses = splitCombo(asked)
  // In a note, one errand beside other words may be what is to be noted.
  const several = clauses.length > 1 && clauses.filter((clause) => isErrand(clause)).length > (plain ? 1 : 0)
  const one = isCorrection || isErrand(asked, understood)
  const reply = several ? await comboVoice(asked, how) : one ? await butlerVoice(asked, how) : null
  if (!reply) return null
  const line = reply.line.replace(WEATHER_OFFER, '')
  const done = inWriting(line, reply.mood !== 'thinking')
  // The time of the daily call is no secret.
  return 'kind' in reply && reply.kind !== 'note' ? { ...done, spoken: done.shown } : done
}

const notDeleted = () => inWriting('这条没删掉，手机里存不进去，等会儿再跟我说一次。', false)

async function deleteAll(identity: Identity, notes: readonly ButlerNote[]): Promise<LocalAnswer> {
  for (const { id } of notes) await removeNote(identity, id)
  return inWriting(`好，删掉了：${notes.map(({ title }) => title).join('、')}。`, true)
}

/**
 * The server knows the titles of the reminders and not when they ring. So only the phone finds the one of 把三点的提醒取消,
 * tells today's 接孩子 from last week's, and knows of a single call that is ahead when the alarm is to go.
 */
async function isMeantByTime(route: ButlerRoute, text: string, { identity, number = 0 }: Who): Promise<boolean> {
  if (route.kind === 'wake_off') return (await alarmsMeant(text, route, identity, number)).entries.length > 0
  if (route.kind !== 'delete') return false
  const book = await peekButler(identity)
  const { rest } = namedTime(route.target)
  // With a note of tomorrow, 把后天买牛奶删了 deletes nothing. The server would delete that one.
  const meant = [route.target, rest].map((target) => findToDelete(target, book).notes).find(({ length }) => length > 0)
  return meant?.some(({ at }) => at) ?? false
}

/**
 * The server knows nothing of a reminder that stays here, so only the phone can delete it, or read out or delete all of
 * them. Where the text must stay too, that holds for every reminder.
 */
async function bookAnswer(who: Who, said: string): Promise<PrivateAnswer | null> {
  const { notes } = await peekButler(who.identity)
  const textStays = noEgressPlan(said) !== null
  const open = notes.filter(({ done }) => !done)
  const known = open.filter(({ stays }) => stays || textStays)
  if (open.length === 0 && !said.includes('天气')) return null
  const text = textStays ? withoutWish(said) : said
  const reminders = open.filter(({ at }) => at)
  if (known.length > 0 && reminders.length > 0 && deletesAll(text))
    return deleteAll(who.identity, reminders).catch(notDeleted)
  // Whatever has a name and a time may be any of them: 把明天15:00买牛奶删了
  const named = timePhrasesOf(text, new Date()).length > 0 ? open : known
  const route = routeButler(
    text,
    null,
    named.map(({ title }) => title),
  )
  const isPrivate =
    (known.length > 0 && route.kind === 'list') ||
    (route.kind === 'delete' && findToDelete(route.target, { notes: known }).notes.length > 0)
  // The server has no tool that ends the daily weather.
  const endsWeather = route.kind === 'delete' && WEATHER_CARE.test(route.target)
  if (!isPrivate && !endsWeather && !(await isMeantByTime(route, text, who))) return null
  const reply = await butlerVoice(text, { ...who, only: [route.kind] }).catch(() => 'failed' as const)
  if (reply === 'failed') return notDeleted()
  if (!reply) return null
  const answer = inWriting(reply.line, reply.mood !== 'thinking')
  if (!isPrivate) return { ...answer, spoken: answer.shown }
  return { ...answer, ...(route.kind === 'list' && { recalls: true }) }
}

const ORDERS = /^(?:再|顺便|然后|[帮给]我)*[来点]/

async function keepNote(identity: Identity, draft: PhoneNoteDraft): Promise<LocalAnswer> {
  const added = await addPhoneNoteDetailed(identity, draft)
  return inWriting(phoneNoteReplyOf(draft, added), added.ok)
}

/** Words that were handed over can neither release a note from the phone nor replace one. */
async function noteAnswer({ identity }: Speaker, text: string, handedOver: boolean): Promise<LocalAnswer | null> {
  const number = handedOver ? null : phoneNoteReplaceOf(text)
  const replaced = number ? await replacePhoneNote(identity, number) : null
  if (replaced && replaced.reason !== 'no_draft') {
    return inWriting(phoneNoteReplyOf({ scope: 'device' }, replaced), replaced.ok)
  }
  const asked = phoneNoteOf(text)
  if (!asked) return null
  const draft = handedOver ? { ...asked, egress: false } : asked
  if (draft.scope === 'device') keepInMind(identity, { text: draft.text, isNote: true })
  const added = await keepNote(identity, draft)
  // The note holds it all, but nobody cooks or rings by it: 只在手机记一下门禁码2580，来碗奶茶
  const undone = clausesOf(draft.text)
    .slice(1)
    .filter((clause) => (ORDERS.test(clause) && ordersDishes(clause)) || isErrand(clause) || isQuestion(clause))
  // Who asks to be reminded must not wait in vain.
  const reminder = added.ok && draft.text.includes('提醒我') ? NO_REMINDER : ''
  return { ...added, shown: added.shown + reminder + notDone(undone) }
}

const OF_RECORD: BodyRoute['kind'][] = ['weight', 'meal', 'meal_fix', 'weigh', 'intake']

async function askCoach({ user }: Speaker, text: string, asked: BodyPending | null): Promise<PrivateAnswer | null> {
  const reply = await bodyVoice(text, { user, pending: asked })
  if (!reply) return null
  const { line, speak, failed, cards, pending } = reply
  return { shown: line, spoken: speak, ok: !failed, cards, pending }
}

/** What the phone's own record has to do or to tell: 我今天130斤, 我体重多少. null when the text holds anything else. */
export async function recordAnswer(who: Speaker, text: string): Promise<LocalAnswer | null> {
  const route = routeBody(text)
  return route && OF_RECORD.includes(route.kind) && !besideRecord(text, route.kind) ? askCoach(who, text, null) : null
}

interface OwnWeight {
  answer(): Promise<PrivateAnswer | null>
  /** What else was said. */
  beside: string
  /** The coach's is the whole answer. Behind the weight of someone who was never asked, the server asks for the consent. */
  isPrivate: boolean
}

/** What the phone's own coach must do with a text, as long as the server may not know the user's weight. */
async function ownWeight(who: Speaker, text: string): Promise<OwnWeight | null> {
  const { cloudBodyConsent: consent } = (await loadSlim(who.user)).profile
  if (consent || isLeftToModel(text)) return null
  const pending = asksForWeight(await openQuestion(text)) ? 'weight' : null
  const said = pending ? inJin(text) : text
  const route = routeBody(said, pending)
  if (route?.kind !== 'weight' && route?.kind !== 'weigh') return null
  const beside = besideRecord(said, route.kind)
  const isForCoach = consent === false || pending !== null || (route.kind === 'weigh' && !wantsToSeeWeight(text))
  const isPrivate = !beside && isForCoach
  const answer = () => askCoach(who, said, pending)
  return isPrivate || route.kind === 'weight' ? { answer, beside, isPrivate } : null
}

/**
 * Writes down the weight in a text that goes on to the server without it, and a meal where no server will. `beside`: what
 * is left to be answered.
 */
export async function recordBeside(
  who: Speaker,
  text: string,
): Promise<{ answer: LocalAnswer; beside: string } | null> {
  const own = await ownWeight(who, text)
  const weighed = own && (await own.answer())
  const left = weighed ? own.beside : text
  const eaten = aiAllowed() ? null : spokenMeal(left)
  const logged = eaten && !eaten.isPast ? await askCoach(who, eaten.words, null) : null
  const answer = logged ?? weighed
  if (!answer) return null
  const shown = (logged && weighed ? weighed.shown : '') + answer.shown
  return { answer: { ...answer, shown }, beside: logged && eaten ? eaten.beside : left }
}

/** 别上传，我才101斤: what tells nobody is still written down. */
async function withRecord(who: Who, text: string, answer: PrivateAnswer): Promise<PrivateAnswer> {
  const kind = routeBody(text)?.kind
  const recorded =
    kind === 'weight' || kind === 'meal' || kind === 'meal_unknown' ? await askCoach(who, text, null) : null
  return recorded ? { ...answer, shown: recorded.shown + answer.shown } : answer
}

/** No model hears what was kept, and it may hide a cry for help that no list of words knows. */
const UNHEARD_LINE = '心里难受，可以拨 12356；有危险，打 110。'

async function answerTo(
  who: Who,
  text: string,
  handedOver: boolean,
  drawsCards: boolean,
): Promise<PrivateAnswer | null> {
  const more = handedOver ? null : moreOfKept(who.identity, text, isErrand)
  if (more) {
    const answer = more.isNote
      ? await keepNote(who.identity, more.draft)
      : planAnswer(phoneOnlyCard([text]), drawsCards)
    const own = more.tellsOfSomeone ? { ...answer, shown: answer.shown + UNHEARD_LINE, warns: true as const } : answer
    return withRecord(who, text, own)
  }
  const quoted = localOnlyPlan(text)
  if (quoted) {
    keepInMind(who.identity, { text, isNote: false })
    return planAnswer(quoted, drawsCards)
  }
  const isNote = plainNoteOf(text) !== null
  const beside = letterKeepOf(text) && !isNote ? besides(text, LETTER_WORDS) : null
  const others = beside && [beside.asked, ...beside.undone].filter(Boolean)
  if (others?.length === 0) return inWriting(keepLetterReply(keepLetter()), false)

  const done = (await errandAnswer(who, text)) ?? (await bookAnswer(who, text))
  const unsent = noEgressPlan(text)
  // A weight is corrected in the record.
  if (unsent ? routeBody(text)?.kind !== 'weight' : announces(text)) keepInMind(who.identity, { text, isNote: false })
  if (done) return unsent ? withRecord(who, text, done) : done
  // 把这封信留在手机里 asks for no note.
  if (others) return unsent ? inWriting(keepLetterReply(keepLetter()) + undoneLine(others), false) : null
  // Before the notes: 手机里记着的钥匙在哪 asks for an old one.
  const recalled = isNote ? null : await phoneLocalRecall(who.identity, text)
  if (recalled) return { ...inWriting(recalled, true), recalls: true }
  const noted = await noteAnswer(who, text, handedOver)
  if (noted) return unsent ? withRecord(who, text, noted) : noted
  if (unsent) {
    const answer = planAnswer(unsent, drawsCards)
    const left = withoutWish(text)
    const undone = notDone(askedIn(left)) || (asksToRing(left) ? NOT_CALLED_LINE : '')
    return withRecord(who, text, { ...answer, shown: answer.shown + undone })
  }
  const own = await ownWeight(who, text)
  return own?.isPrivate ? own.answer() : null
}

/** null: the text may be sent. */
export async function privateAnswer(
  who: Who,
  said: string,
  { handedOver = false, drawsCards = true }: Way = {},
): Promise<PrivateAnswer | null> {
  const consent = consentIn(said) ?? ((await answersNoToConsent(said)) ? false : null)
  if (consent && handedOver) return askForBodyConsent()
  if (consent !== null) {
    const beside = consent ? '' : besideRefusal(said)
    return { ...(await saveBodyConsent(who, consent)), consent, ...(beside && { beside }) }
  }
  const text = simplified(said)
  const asked = askedBeside(text)
  const rest = asked.reduce((left, clause) => left.replace(clause, ''), text)
  const kept = rest === text ? text : clausesOf(rest).join('，')
  const answer = await answerTo(who, kept, handedOver, drawsCards)
  const shown = answer && !answer.recalls ? unheardLine(text, answer.shown) : ''
  const own = answer && shown && shown !== answer.shown ? { ...answer, shown, warns: true as const } : answer
  return own && asked.length > 0
    ? { ...own, spoken: own.spoken || inWriting('', true).spoken, beside: asked.join('，') }
    : own
}
