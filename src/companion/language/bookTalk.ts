import { fmtClock } from '@/lib/clock'
import { isConditional, isQuestion, mattersIn, vocabulary } from './accounted'
import { cleanUtterance } from './orderTalk'
import { negatedIn } from './stance'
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

// ---- Deleting. It can't be undone, so a doubt leaves everything as it is.

const DELETE =
  '删(?:[了掉除喽]|一下)?|清掉|去掉|划掉|不要了|取消掉?|(?:(?<![要用])不[用要]|(?<![特分])别)再?(?:记了|提醒(?!我[妈爸老哥姐弟妹也])我?)|忘掉|撤了'
const DELETE_WORD = new RegExp(DELETE)
/** The delete word that ends the clause. In 把取消会员那条删了 the 取消 belongs to the note. */
const FINAL_DELETE_WORD = new RegExp(`(?:${DELETE}){1,2}(?:[了吧啊呀哈喽咯吗]|[好行](?=吗)|可以)*$`)

/** The words of a clause that may name an entry: the 牛奶 of 把牛奶那条删了. */
const leftOf = vocabulary(
  '[一两三四几][个条件]|[个条件]|全部?|所有|记[着过的]?|记事|备忘|提醒|事[情儿]?|还是|算了|留着?|保留|等等|等一下|[不先动]|别(?!的)|删掉?|取消',
)
/** 牛奶那条留着, 别删牛奶那条 */
const KEEPS = /留着|保留|(?:别|不要|不能|不用|不许|甭|不)(?:再|给我|把)?(?:删|取消|去掉|划掉|动|撤)/
/** Behind a request to delete: 把牛奶那条删了，算了. */
const TAKES_BACK = /算了|等等|等一下|不对|不是|错了/

/** The words before and behind a target that name nothing: 帮我把 and 那条 in 帮我把牛奶那条删了. */
const BEFORE_TARGET = /^(?:麻烦|请|[你您]|帮我|给我|能不能|可不可以|可以|能|再|也|就|是)*[把将]?(?:[这那]?[两三几]个)?/
const BEHIND_TARGET =
  /(?:[那这][一两三几]?[个条件]事?|你?[给帮][我俺]|的?(?:提醒|备忘|记事|事)|(?<!记)的|全部|可以|[都也就]|[了吧])+$/

const nameIn = (clause: string) => clause.replace(BEFORE_TARGET, '').replace(BEHIND_TARGET, '')

/**
 * What is to be deleted, in the user's words; empty when they name nothing (删了吧). null when no clause asks for
 * a deletion, or another one may take it back. A clause that only gives a reason is passed over.
 */
export function deletionIn(text: string): string | null {
  if (isConditional(text)) return null
  let target: string | null = null
  let before = ''
  for (const marked of mattersIn(text)) {
    const clause = cleanUtterance(marked)
    const keeps = KEEPS.test(clause) || negatedIn(clause, DELETE_WORD)
    if (target !== null && (TAKES_BACK.test(clause) || (keeps && !leftOf(clause)))) return null
    if (keeps || !DELETE_WORD.test(clause)) {
      // 洗车那条，不要了: this clause names the entry, the next one asks for the deletion.
      before = /[那这]一?[个条件]$/.test(clause) && !keeps ? nameIn(clause) : ''
      continue
    }
    // 王姐把我微信删了 tells of someone else.
    if (isQuestion(marked) || leftOf(/^(.*?)[把将]/.exec(clause)?.[1] ?? '')) return null

    const word = FINAL_DELETE_WORD.test(clause) ? FINAL_DELETE_WORD : DELETE_WORD
    const named = nameIn(clause.replace(word, '')) || before
    if (target && named) return null
    target ||= named
  }
  return target
}

/** 我妈 is 妈妈. */
const asCalled = (words: string) => words.replace(/我([妈爸爷奶哥姐弟妹])(?!\1)/g, '$1$1')

/** A title inside longer words counts only when these name nothing more: 妈妈的航班 is not her birthday. */
export function isNamed(keptAs: string, said: string): boolean {
  const [title, target] = [asCalled(keptAs), asCalled(said)]
  return (
    leftOf(target) !== '' && (title.includes(target) || (target.includes(title) && !leftOf(target.replace(title, ''))))
  )
}

const fullTitlesOf = ({ name, kind }: Person) =>
  [kind, kind.replace('结婚', '')].flatMap((said) => [`${name}的${said}`, `${name}${said}`])
const PRONOUN = /^(?:我们?|俺|咱们?)$/

/** The entries that a target may mean. If one has exactly this title, those that only hold the words don't count. */
function matching<N extends Note, P extends Person>(target: string, notes: readonly N[], people: readonly P[]) {
  const find = (fits: (title: string) => boolean, nameFits = fits) => ({
    notes: notes.filter(({ title, done }) => !done && title && fits(title)),
    people: people.filter(
      (person) =>
        person.name && (fullTitlesOf(person).some(fits) || (!PRONOUN.test(person.name) && nameFits(person.name))),
    ),
  })
  const exact = find(
    (title) => title === target,
    () => false,
  )
  return exact.notes.length || exact.people.length ? exact : find((title) => isNamed(title, target))
}

/** Several may match; then only the user can say which is meant, unless they `asksForSeveral`. */
export function findToDelete<N extends Note, P extends Person>(
  spokenTarget: string,
  { notes = [], people = [] }: { notes?: readonly N[]; people?: readonly P[] },
): { notes: N[]; people: P[] } {
  const found = matching(spokenTarget.trim().replace(/^俺/, '我'), notes, people)
  if (found.notes.length || found.people.length) return found
  // 牛奶和电费 names two entries.
  const parts = spokenTarget.split(/[和跟与、]/).map((part) => matching(part.trim(), notes, people))
  const complete = parts.length > 1 && parts.every((part) => part.notes.length + part.people.length === 1)
  return complete ? { notes: parts.flatMap((part) => part.notes), people: parts.flatMap((part) => part.people) } : found
}

export const asksForSeveral = (text: string): boolean => /都|全部?|所有|[和跟与、]|[两三四几][个条件]/.test(text)
