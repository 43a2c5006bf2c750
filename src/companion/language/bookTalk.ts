import { fmtClock } from '@/lib/clock'
import { fmtWhen, nextOccurrence } from './times/when'

// Reading out what the butler keeps, and finding in it what the user wants deleted.

interface Note {
  title: string
  at?: Date | string | null
  done?: boolean
}

interface Person {
  name: string
  kind: string
  month: number
  day: number
}

interface Kept {
  alarm?: { wakeOn: boolean; wakeHour: number; wakeMinute?: number } | null
  notes?: readonly Note[]
  people?: readonly Person[]
  city?: string
}

export function listReply({ alarm, notes = [], people = [], city }: Kept, now = new Date()): string {
  const items = [
    alarm?.wakeOn && `每天${fmtClock(alarm.wakeHour, alarm.wakeMinute ?? 0)}叫你起床`,
    ...notes.map(({ title, at, done }) => !done && fmtWhen(at, now).replace(' ', '') + title),
    ...people.map(({ name, kind, month, day }) => {
      const today = nextOccurrence(month, day, now).inDays === 0
      return `${name}的${kind}${month}月${day}号${today ? '（就是今天）' : ''}`
    }),
    city && `每天替你看${city}的天气`,
  ].filter(Boolean)

  return items.length
    ? `我替你记着：${items.join('；')}。要删哪个，跟我说「把××删了」。`
    : '现在什么都没让我记。想让我记什么，说一句就行。'
}

const titlesOf = ({ name, kind }: Person) => [name, `${name}的${kind}`, `${name}${kind}`]

/** Deleting can't be undone, so the closest matches shut out the looser ones. */
export function findToDelete<N extends Note, P extends Person>(
  spokenTarget: string,
  book: { notes?: readonly N[]; people?: readonly P[] },
): { notes: N[]; people: P[] } {
  const target = spokenTarget.trim()
  if (!target) return { notes: [], people: [] }
  const notesWhere = (fits: (title: string) => boolean) =>
    (book.notes ?? []).filter(({ title, done }) => !done && title && fits(title))
  const peopleWhere = (fits: (title: string) => boolean) =>
    (book.people ?? []).filter((person) => person.name && titlesOf(person).some(fits))

  const isTarget = (title: string) => title === target
  const exact = { notes: notesWhere(isTarget), people: peopleWhere(isTarget) }
  if (exact.notes.length || exact.people.length) return exact

  const notes = notesWhere((title) => title.includes(target) || target.includes(title))
  // 给妈妈买药 means the note, not her birthday.
  return { notes, people: peopleWhere((title) => title.includes(target) || (!notes.length && target.includes(title))) }
}
