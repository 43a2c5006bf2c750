import { hasError, loadAlarm, peekAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
import { nextNumber } from '@/companion/alarms/messageNumbers'
import { toneIn } from '@/companion/alarms/morning'
import { quietNudges } from '@/companion/alarms/stories'
import { unchangedBy } from '@/companion/alarms/unchanged'
import { refreshWeatherCare } from '@/companion/alarms/weather'
import { asksForSeveral, findToDelete, listReply, stillToCome, titlesOf } from '@/companion/language/bookTalk'
import { hasErrand, type Part, partsOf, type WakeTimes, withheldIn } from '@/companion/language/errands/errands'
import type { ParsedNote } from '@/companion/language/errands/notes'
import type { ParsedPerson } from '@/companion/language/errands/people'
import { askWhichTime, noteConfirm, personConfirm, personUnreminded } from '@/companion/language/noteTalk'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { fmtWhen } from '@/companion/language/times/when'
import { askBeforeMoving, STAYS_MOVED } from '@/companion/language/wakePlan/wakePlan'
import { getActivityPref, petText, setActivityLevel, setCity, whenLoaded } from '@/companion/mascot/activity'
import { besideDoubt } from '@/companion/safety/plainWish'
import { ALARM_CHANNEL, BUTLER_CHANNEL } from '@/constants/notificationKinds'
import { GUEST, type Identity } from '@/services/account/identity'
import { NO_ROOM, silencedLine } from '@/services/reminders/byKind'
import {
  addNote,
  addPerson,
  type ButlerBook,
  type ButlerNote,
  NoteSaveFailed,
  peekButler,
  removeNote,
  removePerson,
} from '../butlerBook'
import {
  type ButlerPending,
  type ButlerRoute,
  isLocalButler,
  type LocalButlerRoute,
  routeButler,
  splitCombo,
  WEATHER_OFFER,
} from '../routeButler'
import { setAlarm, turnAlarmOff } from './alarmErrands'
import { type Answer, type ButlerMood, troubled } from './answer'
import { takeCity, tellWeather } from './weatherErrands'

// Carries out on the phone what the router recognises, and words 豆卷's answer.

export type { ButlerMood }

type Kind = ButlerRoute['kind']

export interface ButlerReply extends Answer {
  pending: ButlerPending
  mood: ButlerMood
  weather: string
  kind: Kind
}

export type ComboReply = Pick<ButlerReply, 'line' | 'pending' | 'mood'> & { weather: string | null; combo: true }

interface Caller {
  identity?: Identity
  /** That of the turn. */
  number?: number
  /** The kinds of request that this caller lets the butler answer; all when absent. */
  only?: readonly Kind[] | null
  /** No server can be asked; see `routeButler`. */
  alone?: boolean
  /** What is noted must stay on the phone. */
  stays?: true
  /** All that was said in one breath, where the text is a clause of it. 轻一点 may stand behind another errand. */
  sentence?: string
  /** What the clause asks for in that sentence. */
  understood?: Part['errand']
}

/** An errand that has just been done, for whoever corrects it: 不对，八点. */
interface Done {
  /** That of the turn. Once anything newer is said, on whichever screen, nobody corrects it any more. */
  number: number
  identity: Identity
  /** The words that asked for it. */
  words: string
  stays?: true
  noteId?: string
}

let lastDone: Done | null = null

/** For a screen that keeps a note in its own words. */
export function mayBeCorrected(done: Done): void {
  lastDone = done
}

async function keepNote({ number, text, identity, stays, corrects }: Errand, note: ParsedNote): Promise<Answer> {
  const { title } = note
  if (note.open) return troubled(askWhichTime(note.open))
  try {
    const { item, reminded, reason } = await addNote(identity, { ...note, stays }, number)
    lastDone = { number, identity, words: text, stays, noteId: item.id }
    const isLeft = corrects?.noteId && (await removeNote(identity, corrects.noteId).catch(() => 'left'))
    if (isLeft) return troubled(`${noteConfirm(note)}不过原来那条没删掉，到点也会响。`)
    if (!note.at || reminded) return { line: noteConfirm(note) + reason }
    return { line: `记下了：${title}。不过${reason === NO_ROOM ? reason : '通知没开，到点叫不了你。'}` }
  } catch (error) {
    const residue = error instanceof NoteSaveFailed && fmtWhen(error.residualAt)
    return troubled(
      residue
        ? `「${title}」没记进本子，手机里存不进去；可是${residue}那条提醒已经排在系统里撤不掉了，到点可能还会响。`
        : `「${title}」没记上，手机里存不进去，等会儿再跟我说一次。`,
    )
  }
}

async function keepPerson(identity: Identity, person: ParsedPerson): Promise<Answer> {
  const { item, reminded, reason } = await addPerson(identity, person)
  return { line: reminded ? personConfirm(person) : personUnreminded(item, reason) }
}

interface Errand {
  number: number
  text: string
  sentence: string
  identity: Identity
  book: ButlerBook
  pending: ButlerPending
  stays?: true
  corrects: Done | null
}

async function forget({ text, identity, book }: Errand, target: string): Promise<Answer> {
  const isForSeveral = asksForSeveral(text)
  const found = findToDelete(target, book)
  const { people } = found
  const notes = isForSeveral ? found.notes : stillToCome(found.notes)
  const dates = people.map(({ name, kind }) => `${name}的${kind}`)
  const names = [...notes.map(({ title }) => title), ...dates]
  if (names.length > 1 && !isForSeveral) {
    // Two notes may differ in nothing but their time.
    const timed = notes.map(({ title, at }) => fmtWhen(at).replace(' ', '') + title)
    return troubled(`有好几条像是「${target}」：${[...timed, ...dates].join('、')}。要删哪条，说全一点。`)
  }
  if (names.length > 0) {
    for (const { id } of notes) await removeNote(identity, id)
    for (const { id } of people) await removePerson(identity, id)
    return { line: `好，删掉了：${names.join('、')}。` }
  }
  if (!/天气|城市/.test(target)) return troubled(`没找到「${target}」这件事。你说「我都让你记了什么」，我念给你听。`)
  setCity('')
  void quietNudges()
  void refreshWeatherCare()
  return { line: '好，不替你看天气了。' }
}

async function readOut({ notes, people }: ButlerBook): Promise<Answer> {
  const plan = await loadAlarm()
  const alarm = hasError(plan, 'read') ? null : plan
  const isToRing = ({ at, done }: ButlerNote) => !done && new Date(at ?? 0) > new Date()
  const silenced = await silencedLine(
    ...(alarm?.wakeOn ? [ALARM_CHANNEL] : []),
    ...(people.length > 0 || notes.some(isToRing) ? [BUTLER_CHANNEL] : []),
  )
  return { line: listReply({ alarm, notes, people, city: getActivityPref().city }) + silenced, mood: 'talking' }
}

async function wake(route: WakeTimes, { text, sentence, identity, number, stays, corrects }: Errand): Promise<Answer> {
  const { hour, minute } = route
  const { wakeOn, wakeHour, wakeMinute } = await peekAlarm()
  const was = { hour: wakeHour, minute: wakeMinute }
  const question = wakeOn && hour !== null && askBeforeMoving(was, { hour, minute: minute ?? 0 })
  if (question) return troubled(question)
  const answer = await setAlarm(route, number, toneIn(sentence))
  const both = hour !== null && route.bed
  // To 几点叫你？ the answer may have been 七点.
  const words = hasErrand(text) ? text : `${text}叫我`
  if (answer.pending === 'weather_offer' && !both) lastDone = { number, identity, words, stays }
  // Behind 七点叫我，不对，八点 nobody needs to hear that seven is over.
  return corrects ? { ...answer, line: answer.line.replace(STAYS_MOVED, '') } : answer
}

async function carryOut(route: LocalButlerRoute, errand: Errand): Promise<Answer | null> {
  const { identity, book, pending } = errand
  switch (route.kind) {
    case 'wake':
      return wake(route, errand)
    case 'wake_off':
      return turnAlarmOff(route, errand)
    case 'ask_wake':
      return { line: '几点叫你？', pending: 'wake', mood: 'listening' }
    case 'ask_note':
      return { line: '要我记什么？', pending: 'note', mood: 'listening' }
    case 'note':
      return keepNote(errand, route.note)
    case 'person':
      return keepPerson(identity, route.person)
    case 'yes':
      return tellWeather('tomorrow')
    case 'no':
      return { line: '好嘞。' }
    case 'weather':
      return tellWeather(route.day, route.city)
    case 'city':
      return takeCity(route.city, { asked: pending === 'city' })
    case 'quiet':
      setActivityLevel('quiet')
      void quietNudges()
      return { line: '好，豆卷乖乖待着，你叫我我再出声。', mood: 'shy' }
    case 'lively':
      setActivityLevel('lively')
      void refreshWeatherCare()
      return { line: '耶！那我多陪你说说话。' }
    case 'list':
      return readOut(book)
    case 'delete':
      return forget(errand, route.target)
  }
}

/** Right behind a note these go on with it: 还有面包, 在人民医院. Others may ask for something of their own: 会员卡, 外卖. */
const GOES_ON = /^(?:还有|带上|[在是]).{2}/

/** Behind a new alarm or reminder, 不对，六点半 names another time for it. Gives that errand, with all its words. */
export function correctionOf(said: string, number: number, identity: Identity): Done | null {
  if (lastDone?.number !== number - 1 || lastDone.identity !== identity) return null
  if (!GOES_ON.test(said) && timePhrasesOf(said, new Date()).length === 0) return null
  const words = `${lastDone.words}，${said}`
  const [part, other] = partsOf(said)
  // 不对，九点提醒我吃药 says all of it again.
  const mayCorrect = part && !other && (!part.errand || part.errand.kind === 'note')
  return mayCorrect && partsOf(words).length === 1 ? { ...lastDone, words } : null
}

/**
 * null: this is nothing for the phone to answer, and the caller goes on. Rejects when a person, or a
 * deletion, could not be saved.
 */
export async function butlerVoice(
  said: string,
  {
    identity = GUEST,
    number = nextNumber(),
    pending = null,
    only = null,
    alone,
    stays,
    sentence,
    understood,
  }: Caller & {
    pending?: ButlerPending
  } = {},
): Promise<ButlerReply | null> {
  const [book] = await Promise.all([peekButler(identity), whenLoaded()])
  const titles = titlesOf(book)
  const corrects = correctionOf(said, number, identity)
  const text = corrects?.words ?? said
  const route = routeButler(text, corrects ? 'wake' : pending, titles, new Date(), { alone, understood })
  if (!isLocalButler(route) || (only && !only.includes(route.kind))) return null
  const answer = await carryOut(route, {
    number,
    text,
    sentence: sentence ?? text,
    identity,
    book,
    pending,
    stays,
    corrects,
  })
  return (
    answer && { pending: null, weather: '', mood: 'happy', ...answer, line: petText(answer.line), kind: route.kind }
  )
}

export const undoneLine = (errands: string[]): string =>
  `「${errands.join('」「')}」这${errands.length > 1 ? '几' : ''}件我这会儿办不了，等会儿再跟我说。`

/**
 * Several errands said in one breath, done in the order spoken, without a server. The rest is named. null unless at least
 * one of them was done.
 */
export async function comboVoice(
  text: string,
  { identity, number, only, stays }: Caller = {},
): Promise<ComboReply | null> {
  const clauses = splitCombo(text)
  if (clauses.length < 2) return null
  const combined: ComboReply = { line: '', pending: null, mood: 'happy', weather: null, combo: true }
  const parts = partsOf(text)
  // 别叫我 is for now beside 我在开会, and would be for good on its own.
  const isUnclear = (part: Part) => !part.errand && hasErrand(part.text)
  const withheld = [...withheldIn(parts), ...parts.filter(isUnclear)].map((part) => part.text)
  const undone: string[] = []
  for (const [at, clause] of clauses.entries()) {
    const how = { identity, number, only, stays, alone: true, sentence: text, understood: parts[at]?.errand }
    const reply = !withheld.includes(clause) && (await butlerVoice(clause, how).catch(() => null))
    if (!reply) {
      undone.push(clause)
      continue
    }
    combined.line += reply.line.replace(WEATHER_OFFER, '')
    if (reply.weather) combined.weather = reply.weather
    if (reply.pending && reply.pending !== 'weather_offer') combined.pending = reply.pending
  }
  // 不对，八点 may mean any of them.
  lastDone = null
  if (!combined.line) return null
  if (undone.length === 0) return combined
  return { ...combined, line: combined.line + undoneLine(undone), mood: 'thinking' }
}

/**
 * What the phone does of a text when no server can be asked. An alarm that it leaves as it is gets named. What may be a cry
 * is no errand, and hides none.
 */
export async function withoutServer(text: string, caller: Parameters<typeof butlerVoice>[1]) {
  const asked = besideDoubt(text)
  const done = (await comboVoice(asked, caller)) ?? (await butlerVoice(asked, { ...caller, alone: true }))
  const line = done ? null : await unchangedBy(text)
  return line ? { line, pending: null, weather: '', mood: 'thinking' as const } : done
}
