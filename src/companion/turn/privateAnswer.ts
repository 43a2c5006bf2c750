import { type ButlerNote, peekButler, removeNote } from '@/companion/butler/butlerBook'
import { butlerVoice, comboVoice, correctionOf } from '@/companion/butler/butlerVoice/butlerVoice'
import { routeButler, splitCombo, WEATHER_OFFER } from '@/companion/butler/routeButler'
import { bodyVoice } from '@/companion/coach/bodyCommands/bodyCommands'
import { consentIn } from '@/companion/coach/consentTalk'
import { routeBody } from '@/companion/coach/rules/routeBody'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { findToDelete } from '@/companion/language/bookTalk'
import { clausesWithMarks } from '@/companion/language/clauses'
import { deletesAll } from '@/companion/language/errands/deletions'
import { keepLetter, keepLetterReply, letterKeepOf } from '@/companion/language/letterKeep'
import { NO_REMINDER } from '@/companion/language/noteTalk'
import { petText } from '@/companion/mascot/activity'
import { type LocalOnlyPlan, localCardAction, localOnlyPlan, noEgressPlan } from '@/companion/notes/localOnly'
import { addPhoneNoteDetailed, phoneLocalRecall, replacePhoneNote } from '@/companion/notes/phoneNotes/phoneNotes'
import { phoneNoteOf, phoneNoteReplaceOf, phoneNoteReplyOf, plainNoteOf } from '@/companion/notes/phoneNoteTalk'
import { withoutWish } from '@/companion/notes/privacy'
import { simplified } from '@/lib/simplified'
import type { Identity } from '@/services/account/identity'
import type { Speaker } from './bodyProfile'
import { isLeftToModel, unheardLine } from './leftToModel'
import { askForBodyConsent, inWriting, type LocalAnswer, type Origin, saveBodyConsent } from './localAnswers'

// Must these words stay on the phone? Every screen asks this right behind the safety gate, before anything else could
// send them. Such words are read as if there were no server: the phone sets the alarm or the reminder, keeps a note
// where it was asked to keep something, or shows the words on a card.

export interface PrivateAnswer extends LocalAnswer {
  /** The consent to share body data that the text gave or withdrew. */
  consent?: boolean
  /** It reads out old notes, and can be as long as they are. */
  recalls?: true
  /** It begins with what someone in danger must hear. */
  warns?: true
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

/** With this question open the butler takes no reminder for an order: 提醒我明天去拿化验单. */
const pendingFor = (text: string) => (text.includes('提醒我') ? 'note' : null)

/** A reminder without a time never rings, and is kept as a note instead. */
function isErrand(text: string): boolean {
  const route = routeButler(text, pendingFor(text), [], new Date(), { alone: true })
  return route.kind === 'wake' || route.kind === 'wake_off' || (route.kind === 'note' && route.note.at !== null)
}

/** 明天八点提醒我去复查，别上传 */
async function errandAnswer(who: Who, text: string): Promise<LocalAnswer | null> {
  const plain = plainNoteOf(text)
  // The server knows nothing of a reminder that stays here, and would take 不对，八点半 for a correction of its own.
  const isCorrection = who.number && correctionOf(text, who.number, who.identity)?.stays
  if (!plain && !noEgressPlan(text) && !isCorrection) return null
  const asked = withoutWish(plain?.text ?? text)
  const only = ['wake', 'wake_off', 'note'] as const
  const how = { ...who, only, stays: true, alone: true, pending: pendingFor(asked) } as const
  const clauses = splitCombo(asked)
  // In a note, one errand beside other words may be what is to be noted.
  const several = clauses.length > 1 && clauses.filter(isErrand).length > (plain ? 1 : 0)
  const one = isCorrection || isErrand(asked)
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
 * The server knows nothing of a reminder that stays here, so only the phone can delete it, or read out or delete all of
 * them. Where the text must stay too, that holds for every reminder.
 */
async function bookAnswer(who: Speaker, said: string): Promise<PrivateAnswer | null> {
  const { notes } = await peekButler(who.identity)
  const textStays = noEgressPlan(said) !== null
  const open = notes.filter(({ done }) => !done)
  const known = open.filter(({ stays }) => stays || textStays)
  if (known.length === 0) return null
  const text = textStays ? withoutWish(said) : said
  const reminders = open.filter(({ at }) => at)
  if (reminders.length > 0 && deletesAll(text)) return deleteAll(who.identity, reminders).catch(notDeleted)
  const route = routeButler(
    text,
    null,
    known.map(({ title }) => title),
  )
  const isMeant =
    route.kind === 'list' || (route.kind === 'delete' && findToDelete(route.target, { notes: known }).notes.length > 0)
  if (!isMeant) return null
  const reply = await butlerVoice(text, { ...who, only: [route.kind] }).catch(() => 'failed' as const)
  if (reply === 'failed') return notDeleted()
  return (
    reply && { ...inWriting(reply.line, reply.mood !== 'thinking'), ...(route.kind === 'list' && { recalls: true }) }
  )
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
  const added = await addPhoneNoteDetailed(identity, draft)
  const line = phoneNoteReplyOf(draft, added)
  // Who asks to be reminded must not wait in vain.
  return inWriting(added.ok && draft.text.includes('提醒我') ? line + NO_REMINDER : line, added.ok)
}

const isOfRecord = (text: string) =>
  ['weight', 'meal', 'meal_fix', 'weigh', 'intake'].includes(routeBody(text, null)?.kind ?? '')

/** What the phone's own record has to do or to tell: 我今天130斤, 我体重多少. null when the text holds anything else. */
export async function recordAnswer({ user }: Speaker, text: string): Promise<LocalAnswer | null> {
  const reply = clausesWithMarks(text).every(isOfRecord) ? await bodyVoice(text, { user }) : null
  return reply && { shown: reply.line, spoken: reply.speak, ok: !reply.failed, cards: reply.cards }
}

const keepsBodyData = async ({ user }: Speaker) => (await loadSlim(user)).profile.cloudBodyConsent === false

async function answerTo(
  who: Who,
  text: string,
  handedOver: boolean,
  drawsCards: boolean,
): Promise<PrivateAnswer | null> {
  const quoted = localOnlyPlan(text)
  if (quoted) return planAnswer(quoted, drawsCards)
  const isNote = plainNoteOf(text) !== null
  if (letterKeepOf(text) && !isNote) return inWriting(keepLetterReply(keepLetter()), false)

  const done = (await errandAnswer(who, text)) ?? (await bookAnswer(who, text))
  if (done) return done
  // Before the notes: 手机里记着的钥匙在哪 asks for an old one.
  const recalled = isNote ? null : await phoneLocalRecall(who.identity, text)
  if (recalled) return { ...inWriting(recalled, true), recalls: true }
  const noted = await noteAnswer(who, text, handedOver)
  if (noted) return noted
  const unsent = noEgressPlan(text)
  if (unsent) return planAnswer(unsent, drawsCards)
  // 今天吃的太咸了 sounds like a meal, and is none to log.
  const isOfWeight = /^weigh/.test(routeBody(text, null)?.kind ?? '')
  return isOfWeight && !isLeftToModel(text) && (await keepsBodyData(who)) ? recordAnswer(who, text) : null
}

/** null: the text may be sent. */
export async function privateAnswer(
  who: Who,
  said: string,
  { handedOver = false, drawsCards = true }: Way = {},
): Promise<PrivateAnswer | null> {
  const consent = consentIn(said)
  if (consent && handedOver) return askForBodyConsent()
  if (consent !== null) return { ...(await saveBodyConsent(who, consent)), consent }
  const text = simplified(said)
  const answer = await answerTo(who, text, handedOver, drawsCards)
  const shown = answer && !answer.recalls ? unheardLine(text, answer.shown) : ''
  return answer && shown && shown !== answer.shown ? { ...answer, shown, warns: true } : answer
}
