import { fmtClock } from '@/lib/clock'
import { withoutSmallWords } from './smallWords'
import { namedTime } from './times/namedTime'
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

/** 明天15:00买牛奶 */
const withTime = ({ title, at }: Note, now: Date): string => fmtWhen(at, now).replace(' ', '') + title

export function listReply({ alarm, notes = [], people = [], city }: Kept, now = new Date()): string {
  const items = [
    alarm?.wakeOn && `每天${fmtClock(alarm.wakeHour, alarm.wakeMinute ?? 0)}叫你起床`,
    ...notes.map((note) => !note.done && withTime(note, now)),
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

/** What the open entries are called. */
export const titlesOf = ({ notes = [], people = [] }: Kept): string[] => [
  ...notes.flatMap(({ title, done }) => (done ? [] : title)),
  ...people.map(({ name, kind }) => name + kind),
]

// ---- Finding what is to be deleted. It can't be undone, so a doubt leaves everything as it is.

/** A longer text names no entry. */
const LONGEST_TARGET = 100

/** The words of a target that may name an entry: the 牛奶 of 牛奶那条. */
const leftOf = withoutSmallWords(
  '[一两三四几][个条件]|[个条件]|全部?|所有|都|和|跟|记[着过的]?|记事|备忘|提醒|事[情儿]?|[我俺]',
)

/** 我妈 is 妈妈; 老王的生日 and 老王过生日 are 老王生日. */
const asCalled = (words: string) =>
  words
    .toLowerCase()
    .replace(/我([妈爸爷奶哥姐弟妹])(?!\1)/g, '$1$1')
    .replace(/我(?=老|媳|女|儿|孩)/g, '')
    .replace(/[过的]?(?:结婚)?(?=生日|纪念日)/, '')

export const isSameName = (keptAs: string, said: string): boolean => asCalled(keptAs) === asCalled(said)

/** A title inside longer words counts only when these name nothing more than a time: 妈妈的航班 is not her birthday. */
export function isNamed(keptAs: string, said: string): boolean {
  const title = asCalled(keptAs)
  function isIn(words: string): boolean {
    const target = asCalled(words)
    const isPart =
      title.includes(target) ||
      (target.includes(title) && !leftOf(target.replace(title, '').replace(/生日|纪念日/, '')))
    return isPart && leftOf(target) !== ''
  }
  return isIn(said) || isIn(namedTime(said).rest)
}

/** What has rung doesn't compete with what is still to come: 接孩子 is today's, and none of last week's. */
export function stillToCome<N extends Note>(notes: readonly N[]): N[] {
  const coming = notes.filter(({ at }) => !at || new Date(at) > new Date())
  return coming.length > 0 ? coming : [...notes]
}

/** Several may match; then only the user can say which is meant, unless they `asksForSeveral`. */
export function findToDelete<N extends Note, P extends Person>(
  spokenTarget: string,
  { notes = [], people = [] }: { notes?: readonly N[]; people?: readonly P[] },
  now = new Date(),
): { notes: N[]; people: P[] } {
  function matching(target: string) {
    const { rest, mayBe } = namedTime(target, now)
    // 明天开会 is no meeting of Friday.
    const open = notes.filter(({ title, at, done }) => !done && (!at || title === target || mayBe(new Date(at))))
    // 明天的提醒
    if (target && !rest) return { notes: open.filter(({ at }) => at), people: [] }
    // Read out as 明天08:00吃药, it is not the one of the evening.
    const asRead = open.filter((note) => note.at && withTime(note, now) === target)
    if (asRead.length) return { notes: asRead, people: [] }
    // If one has exactly this title, those that only hold the words don't count.
    const isExact = (title: string) => [target, rest].some((said) => isSameName(title, said))
    const exact = {
      notes: open.filter(({ title, at }) => (at || rest === target) && isExact(title)),
      people: people.filter(({ name, kind }) => isExact(name + kind)),
    }
    if (exact.notes.length || exact.people.length) return exact
    const fits = (title: string) => isNamed(title, target)
    return {
      notes: open.filter(({ title }) => fits(title)),
      people: people.filter(({ name, kind }) => fits(name + kind) || fits(name)),
    }
  }
  const found = matching(spokenTarget.trim().replace(/^俺/, '我'))
  const parts = spokenTarget.split(/[和跟与、]/)
  if (found.notes.length || found.people.length || parts.length < 2 || spokenTarget.length > LONGEST_TARGET)
    return found
  // 牛奶和电费 names two entries.
  const each = parts.map((part) => matching(part.trim()))
  if (each.some((one) => one.notes.length + one.people.length !== 1)) return found
  return { notes: each.flatMap((one) => one.notes), people: each.flatMap((one) => one.people) }
}

export const asksForSeveral = (text: string): boolean => /都|全部?|所有|[和跟与、]|[两三四几][个条件]/.test(text)
