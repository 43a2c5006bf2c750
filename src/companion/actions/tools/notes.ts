import { fmt } from '@/companion/alarms/alarmPlan/alarmPlan'
import { newestNumber, unanswered } from '@/companion/alarms/messageNumbers'
import {
  addNote,
  addPerson,
  type ButlerNote,
  isNewer,
  NoteSaveFailed,
  peekButler,
  removeNote,
  removePerson,
  settledButler,
} from '@/companion/butler/butlerBook'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { scrubBodyText, unmasked } from '@/companion/language/bodyNumbers/bodyNumbers'
import { isNamed } from '@/companion/language/bookTalk'
import { partsOf, withheldIn } from '@/companion/language/errands/errands'
import { personUnreminded } from '@/companion/language/noteTalk'
import { NOTE_WORDS } from '@/companion/language/orderTalk'
import { fmtWhen } from '@/companion/language/times/when'
import { type Fields, fieldsOf, numberOf, textOf } from '@/lib/shape'
import type { Identity } from '@/services/account/identity'
import { NO_ROOM } from '@/services/reminders/byKind'
import { type ExecItem, failure, firstText, remark, type Tool, type ToolRun } from '../toolRun'

const NOTIFICATIONS_OFF = '可是通知没打开，到点我叫不了你；去设置里打开岚禾的通知，再跟我说一次。'
const NOT_SCHEDULED = '可是手机没让排提醒，到点我叫不了你，过会儿再跟我说一次。'

const countsUpTo = (most: number, value: number | null): value is number =>
  value !== null && Number.isInteger(value) && value >= 1 && value <= most

async function keepPerson(identity: Identity, name: string, person: Fields): Promise<ExecItem[]> {
  const [month, day] = [numberOf(person.month), numberOf(person.day)]
  if (!countsUpTo(12, month) || !countsUpTo(31, day)) return failure(TURN_FAIL_LINE)
  const { item, reminded, reason } = await addPerson(identity, { name, kind: textOf(person.kind), month, day })
  return reminded ? [] : failure(personUnreminded(item, reason))
}

function notKeptLine(title: string, error: unknown): string {
  const residualAt = error instanceof NoteSaveFailed && error.residualAt
  if (!residualAt) return `「${title}」没记上，手机里存不进去，等会儿再跟我说一次。`
  const at = new Date(residualAt)
  const time = fmt(at.getHours(), at.getMinutes())
  return `「${title}」没记进本子，手机里存不进去；可是 ${time} 那条提醒已经排在系统里撤不掉了，到点可能还会响。`
}

/** An earlier attempt may have kept the note already. The new one takes its place, with a reminder that is known. */
async function removeTwins(identity: Identity, { id, title, at }: ButlerNote) {
  const { notes } = await peekButler(identity)
  const twins = notes.filter((note) => note.id !== id && note.title === title && note.at === at && !note.done)
  for (const twin of twins) await removeNote(identity, twin.id)
}

/** What was to be forgotten, with the number of the words that asked for it. */
const forgotten: { identity: Identity; isMeant: (title: string) => boolean; number: number }[] = []

/** By the notes' ids, the number of the words that asked for each, and the newest one when it was kept. */
const kept = new Map<string, { number: number; newest: number }>()

/** The answers to a reminder and to 不对，八点 come in any order, and only the newer time is to ring. */
const isOvertaken = ({ identity, number }: ToolRun, title: string): boolean =>
  forgotten.some((one) => one.number > number && one.identity === identity && one.isMeant(title))

/** Empty where nothing is amiss. The book gives a reason only for a reminder that is still to come. */
function whyUnreminded({ item, reminded, reason }: Awaited<ReturnType<typeof addNote>>, said: string): string {
  if (reminded) return ''
  if (reason === NO_ROOM) return `可是${reason}`
  if (reason) return reason.includes('通知没打开') ? NOTIFICATIONS_OFF : NOT_SCHEDULED
  // 两分钟后提醒我关火, answered three minutes later.
  const isLate = item.at !== null && /提醒|[叫喊]/.test(said)
  return isLate ? `可是${fmtWhen(item.at)} 已经过了，叫不了你；换个时间再跟我说一次。` : ''
}

async function keepNote(run: ToolRun, title: string, at: string | number | null): Promise<ExecItem[]> {
  if (isOvertaken(run, title)) return [{ refusal: 'overtaken' }]
  try {
    const added = await addNote(run.identity, { title, at }, run.number)
    const { item } = added
    kept.set(item.id, { number: run.number, newest: newestNumber() })
    if (run.retry) await removeTwins(run.identity, item).catch(() => {})
    const why = whyUnreminded(added, run.text)
    if (why) return failure(`「${item.title}」记下了，${why}`)
    return added.reason ? [remark(added.reason)] : []
  } catch (error) {
    return failure(notKeptLine(title, error))
  }
}

export const rememberNote: Tool = async (args, result, run) => {
  const person = fieldsOf(result.person)
  const name = firstText(person.name)
  if (name) return keepPerson(run.identity, name, person)
  // The server may have heard 老婆身高〔数〕. What is kept here holds the user's own words.
  const title = unmasked(firstText(result.title, args.title), run.text)
  if (!title) return failure(TURN_FAIL_LINE)
  return keepNote(run, title, typeof result.at === 'number' ? result.at : textOf(result.at) || null)
}

/** Removes every note and every person that holds the title. */
export const forgetNote: Tool = async (args, result, run) => {
  const { identity, number } = run
  const needle = firstText(result.title, args.title)
  if (!needle) return failure(TURN_FAIL_LINE)
  forgotten.push({ identity, isMeant: (title) => title.includes(needle), number })
  // Some of it may be in the midst of being kept.
  const book = await settledButler(identity)
  // The server knows the titles with their body numbers masked.
  const found = book.notes.filter(({ title }) => title.includes(needle) || scrubBodyText(title).includes(needle))
  const notes = found.filter((note) => !isNewer(note, number))
  const people = book.people.filter(({ name }) => name.includes(needle))
  if (!notes.length && !people.length) {
    if (found.length || isOvertaken(run, needle)) return [{ refusal: 'overtaken' }]
    // It may be on its way with an older answer, which then no longer brings it.
    const mayCome = [...unanswered].some(([older, words]) => older < number && (!words || words.includes(needle)))
    if (!mayCome) return failure(TURN_FAIL_LINE)
  }
  for (const { id } of notes) await removeNote(identity, id)
  for (const { id } of people) await removePerson(identity, id)
  return []
}

/**
 * Calls off a reminder whose answer was still on its way when the user said so: the server could not know of it, and has
 * nothing to forget.
 */
export async function callOffNotes(said: string, identity: Identity, number: number): Promise<void> {
  const parts = partsOf(said)
  const withheld = withheldIn(parts)
  for (const part of parts) {
    const { errand, text } = part
    // 牛奶不要了 is said of a dish.
    if (errand?.kind !== 'delete' || withheld.includes(part) || !NOTE_WORDS.test(text)) continue
    const isMeant = (title: string) => isNamed(title, errand.target)
    forgotten.push({ identity, isMeant, number })
    const { notes } = await settledButler(identity)
    for (const { id, title } of notes) {
      const asked = kept.get(id)
      if (asked && asked.number < number && asked.newest >= number && isMeant(title)) await removeNote(identity, id)
    }
  }
}
