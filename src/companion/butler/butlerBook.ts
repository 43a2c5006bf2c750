import { useEffect, useState } from 'react'
import { noteReminderText } from '@/companion/language/noteTalk'
import {
  PERSON_REMIND_DAYS,
  PERSON_REMIND_HOUR,
  personReminderText,
  yearlyBefore,
} from '@/companion/language/times/when'
import { petText } from '@/companion/mascot/activity'
import { invalidateSummaryCache } from '@/companion/safety/bodyPrivacy'
import { BUTLER_CHANNEL, KIND_NOTE, KIND_PERSON } from '@/constants/notificationKinds'
import { errorText } from '@/lib/errorText'
import { randomPart, timePart } from '@/lib/ids'
import { type Fields, fieldsOf, listOf, numberOf, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { useAuth } from '@/services/account/auth'
import { GUEST, type Identity, identityOf } from '@/services/account/identity'
import { createPerIdentity, SaveFailed } from '@/services/account/perIdentity'
import { mutedLine, remindersOf, withdrawAll } from '@/services/reminders/byKind'
import { ringBeside, withdrawOwn } from '@/services/reminders/handOver'

// What each user has asked 豆卷 to remember: things to do, and people's yearly dates. It stays on the phone.
// New reminders are placed before the save and old ones cancelled after it, so an entry that a failed
// save brings back still has its reminders.

const MOST_NOTES = 200
const LONGEST_TITLE = 60
const LONGEST_NAME = 12

export interface ButlerNote {
  id: string
  title: string
  /** When to remind, as ISO text. */
  at: string | null
  done: boolean
  created_at: string
  /** Ids of the scheduled reminders. */
  notif: string[]
  /** The user asked that it stay on the phone: no request tells of it. */
  stays?: true
}

export interface ButlerPerson {
  id: string
  name: string
  /** 生日, 结婚纪念日 or 纪念日. */
  kind: string
  /** From 1. */
  month: number
  day: number
  notif: string[]
}

/** Both newest first. */
export interface ButlerBook {
  notes: ButlerNote[]
  people: ButlerPerson[]
}

/** The note was not kept. `residualAt` is the time of its reminder when that could not be withdrawn. */
export class NoteSaveFailed extends Error {
  constructor(
    cause: SaveFailed,
    readonly residualAt: string | null,
  ) {
    super(`note_save_failed:${cause.message}`)
  }
}

/** An entry without an id gets a new one, or ticking it off or deleting it would touch other entries too. */
const entryOf = (stored: Fields) => ({ id: textOf(stored.id) || newId(), notif: listOf(stored.notif).map(textOf) })

const noteOf = (stored: Fields): ButlerNote => ({
  ...entryOf(stored),
  title: textOf(stored.title),
  at: textOf(stored.at) || null,
  done: stored.done === true,
  created_at: textOf(stored.created_at),
  ...(stored.stays === true && { stays: true }),
})

const personOf = (stored: Fields): ButlerPerson => ({
  ...entryOf(stored),
  name: textOf(stored.name),
  kind: textOf(stored.kind) || '生日',
  month: numberOf(stored.month) ?? 1,
  day: numberOf(stored.day) ?? 1,
})

const books = createPerIdentity<ButlerBook>({
  key: 'lanhe_butler_v1',
  empty: { notes: [], people: [] },
  shape: (value) => ({
    notes: listOf(fieldsOf(value).notes)
      .map(fieldsOf)
      .map(noteOf)
      .filter(({ title }) => title),
    people: listOf(fieldsOf(value).people)
      .map(fieldsOf)
      .map(personOf)
      .filter(({ name }) => name),
  }),
  failureCode: 'butler_save_failed',
})
books.subscribe(invalidateSummaryCache)

const noteReminders = remindersOf(KIND_NOTE, BUTLER_CHANNEL)
const personReminders = remindersOf(KIND_PERSON, BUTLER_CHANNEL)

const newId = () => timePart() + randomPart(4)

const without = <Entry extends { id: string }>(entries: Entry[], id: string) => entries.filter((one) => one.id !== id)

const isOver = ({ done, at }: ButlerNote) => done || (at !== null && Date.parse(at) <= Date.now())

/** A full book gives up its oldest note for a new one, but first those that are done or have rung. */
function withRoom(notes: ButlerNote[]): ButlerNote[] {
  if (notes.length < MOST_NOTES) return notes
  const spare = notes.filter(isOver).at(-1) ?? notes.at(-1)
  return notes.filter((note) => note !== spare)
}

const remindersIn = (entries: { id: string; notif: string[] }[], id: string) =>
  entries.find((one) => one.id === id)?.notif ?? []

/** By the notes' ids, the numbers of the words that asked for them. */
const askedBy = new Map<string, number>()

export const isAskedBy = ({ id }: ButlerNote, number: number): boolean => askedBy.get(id) === number

/** Newer words than these have asked for the note. */
export const isNewer = ({ id }: ButlerNote, number: number): boolean => (askedBy.get(id) ?? 0) > number

/** The numbers of words whose note has been removed since. */
const withdrawn = new Set<number>()

/** Nothing is left of the notes that these words asked for: 下午三点提醒我喝水, once 不对，四点 was done. */
export const isWithdrawn = (number: number): boolean => withdrawn.has(number)

function withdraw(id: string) {
  const number = askedBy.get(id)
  askedBy.delete(id)
  if (number && ![...askedBy.values()].includes(number)) withdrawn.add(number)
}

/** `reason` says why a note that needs a reminder has none, or one that won't be heard. */
async function remindOfNote(owner: Identity, note: ButlerNote): Promise<{ notif: string[]; reason: string }> {
  const at = note.at ? Date.parse(note.at) : 0
  if (at <= Date.now()) return { notif: [], reason: '' }
  if ((await noteReminders.ready({ ask: true })) !== 'ready') {
    return { notif: [], reason: '通知没打开，到点叫不了你（记下了）' }
  }
  const content = {
    title: petText('豆卷提醒主人'),
    body: petText(noteReminderText(note)),
    data: { id: note.id, owner },
  }
  return noteReminders.schedule(content, { type: 'date', at }).then(
    async (id) => ({ notif: [id], reason: await mutedLine(BUTLER_CHANNEL) }),
    (error) => ({ notif: [], reason: errorText(error, '手机没让排提醒') }),
  )
}

/**
 * A reminder takes the place of the same one: people ask again on a bad network. Rejects with `NoteSaveFailed`, or at
 * once for a time that is none. `number` is that of the words that ask for it.
 */
export async function addNote(
  identity: Identity,
  { title, at = null, stays }: { title: string; at?: Date | string | number | null; stays?: true },
  number = 0,
): Promise<{ item: ButlerNote; reminded: boolean; reason: string }> {
  const note: ButlerNote = {
    id: newId(),
    title: cutText(title, LONGEST_TITLE),
    at: at ? new Date(at).toISOString() : null,
    done: false,
    created_at: new Date().toISOString(),
    notif: [],
    ...(stays && { stays }),
  }
  askedBy.set(note.id, number)
  let placed: string[] = []
  try {
    return await books.change(identity, async (book, save) => {
      const { notif, reason } = await remindOfNote(identity, note)
      placed = notif
      const item = { ...note, notif }
      const same = book.notes.find(
        (one) => notif.length > 0 && !one.done && one.title === item.title && one.at === item.at,
      )
      await save({ ...book, notes: [item, ...withRoom(without(book.notes, same?.id ?? ''))] })
      await withdrawOwn(identity, same?.notif ?? [])
      return { item, reminded: notif.length > 0, reason }
    })
  } catch (error) {
    const residue = await withdrawAll(placed)
    throw error instanceof SaveFailed ? new NoteSaveFailed(error, residue.length > 0 ? note.at : null) : error
  }
}

/** A note that is done loses its reminder, and does not get it back when it is opened again. */
export const toggleNote = (identity: Identity, id: string): Promise<void> =>
  books.change(identity, async (book, save) => {
    const notes = book.notes.map((note) => (note.id === id ? { ...note, done: !note.done, notif: [] } : note))
    await save({ ...book, notes })
    await withdrawOwn(identity, remindersIn(book.notes, id))
  })

/** What rings on this phone stands in the book of whoever uses it, who can delete it there. */
async function withRinging(identity: Identity, own: ButlerBook): Promise<ButlerBook> {
  const others = await Promise.all((await ringBeside(identity).catch(() => [])).map(books.load))
  const isAhead = ({ notif, at }: ButlerNote) => notif.length > 0 && Date.parse(at ?? '') > Date.now()
  return {
    notes: [...own.notes, ...others.flatMap(({ notes }) => notes.filter(isAhead))],
    people: [...own.people, ...others.flatMap(({ people }) => people.filter(({ notif }) => notif.length > 0))],
  }
}

async function removeFound(identity: Identity, id: string, removeFrom: (owner: Identity) => Promise<void>) {
  const isIn = async (owner: Identity) => {
    const { notes, people } = await books.load(owner)
    return [...notes, ...people].some((one) => one.id === id)
  }
  const isOwn = await isIn(identity)
  await removeFrom(identity)
  // The phone need not tell what rings for others.
  if (isOwn) return
  for (const owner of await ringBeside(identity)) if (await isIn(owner)) await removeFrom(owner)
}

export const removeNote = (identity: Identity, id: string): Promise<void> =>
  removeFound(identity, id, (owner) =>
    books.change(owner, async (book, save) => {
      await save({ ...book, notes: without(book.notes, id) })
      withdraw(id)
      await withdrawOwn(owner, remindersIn(book.notes, id))
    }),
  )

async function remindOfPerson(owner: Identity, person: ButlerPerson): Promise<{ notif: string[]; reason: string }> {
  if ((await personReminders.ready({ ask: true })) !== 'ready') return { notif: [], reason: '' }
  const ids: string[] = []
  for (const daysBefore of PERSON_REMIND_DAYS) {
    const { month, day } = yearlyBefore(person.month, person.day, daysBefore)
    const body = petText(personReminderText(person, daysBefore))
    const content = { title: `豆卷：${person.name}的${person.kind}`, body, data: { id: person.id, owner } }
    const trigger = { type: 'yearly', month: month - 1, day, hour: PERSON_REMIND_HOUR, minute: 0 } as const
    try {
      ids.push(await personReminders.schedule(content, trigger))
    } catch (error) {
      const reason = errorText(error, '')
      // Without room for both, neither takes the last place.
      if (reason) return { notif: await withdrawAll(ids), reason }
    }
  }
  return { notif: ids, reason: '' }
}

/** Takes the place of the entry with the same name and kind. `reason` says why it has no reminders, unless they are off. */
export const addPerson = (
  identity: Identity,
  given: { name: string; kind?: string; month: number; day: number },
): Promise<{ item: ButlerPerson; reminded: boolean; reason: string }> =>
  books.change(identity, async (book, save) => {
    const name = cutText(given.name, LONGEST_NAME)
    const kind = given.kind || '生日'
    const old = book.people.find((one) => one.name === name && one.kind === kind)
    const person = { id: old?.id ?? newId(), name, kind, month: given.month, day: given.day, notif: [] }
    let reminders = await remindOfPerson(identity, person)
    if (reminders.reason && old?.notif.length) {
      // The old ones hold the room that these need.
      await withdrawOwn(identity, old.notif)
      reminders = await remindOfPerson(identity, person)
    }
    const { notif, reason } = reminders
    const item = { ...person, notif }
    try {
      await save({ ...book, people: [item, ...without(book.people, item.id)] })
    } catch (error) {
      await withdrawAll(item.notif)
      throw error
    }
    await withdrawOwn(identity, old?.notif ?? [])
    return { item, reminded: notif.length > 0, reason }
  })

export const removePerson = (identity: Identity, id: string): Promise<void> =>
  removeFound(identity, id, (owner) =>
    books.change(owner, async (book, save) => {
      await save({ ...book, people: without(book.people, id) })
      await withdrawOwn(owner, remindersIn(book.people, id))
    }),
  )

/** For a deleted account. Only the book knows its reminders, so it stays for another try while one may ring. */
export async function forgetButler(identity: Identity): Promise<void> {
  const left = await books.change(identity, ({ notes, people }) =>
    withdrawAll([...notes, ...people].flatMap(({ notif }) => notif)),
  )
  if (left.length > 0) throw new Error('reminders_left')
  await Promise.all([books.forget(identity), noteReminders.dismissShown(), personReminders.dismissShown()])
}

/** Never rejects: a book that can't be read looks empty. */
export const peekButler = async (identity: Identity = GUEST): Promise<ButlerBook> =>
  withRinging(identity, await books.load(identity))

/** The book after all earlier changes. Rejects when it can't be read. */
export const settledButler = (identity: Identity): Promise<ButlerBook> =>
  books.change(identity, (book) => withRinging(identity, book))

export const subscribeButler = books.subscribe

/** The book of whoever uses the app now. */
export function useButler(): ButlerBook & { identity: Identity } {
  const identity = useAuth((state) => identityOf(state.user))
  const [read, setRead] = useState<{ identity: Identity; book: ButlerBook }>()
  useEffect(() => {
    // Of two reads only the later one shows, though the earlier may take longer.
    let newest = 0
    const show = () => {
      const number = ++newest
      void peekButler(identity).then((book) => number === newest && setRead({ identity, book }))
    }
    const stop = books.subscribe(show)
    show()
    return () => {
      newest++
      stop()
    }
  }, [identity])
  return { identity, ...(read?.identity === identity ? read.book : books.current(identity)) }
}
