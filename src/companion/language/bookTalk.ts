import { fmtClock } from '@/lib/clock'
import { isConditional, isQuestion, mattersIn, vocabulary } from './accounted'
import { cleanUtterance } from './orderTalk'
import { negatedIn } from './stance'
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
  '删(?:[了掉除喽]|一下)?|清掉|去掉|划掉|不要[了咯啦]|(?<=提醒|[那这][个条])不用了|取消掉?|(?:(?<![要用])不[用要]|(?<![特分])别)(?:再|每天|天天)*(?:记了|提醒(?!我[妈爸老哥姐弟妹也])我?)|忘掉|撤[了掉]'
const DELETE_WORD = new RegExp(DELETE)
/** The delete word that ends the clause. In 把取消会员那条删了 the 取消 belongs to the note. */
const FINAL_DELETE_WORD = new RegExp(`(?:${DELETE}){1,2}(?:[了吧啊呀哈喽咯吗]|一下|[好行](?=吗)|可以)*$`)

/** The words of a clause that may name an entry: the 牛奶 of 把牛奶那条删了. */
const leftOf = vocabulary(
  '[一两三四几][个条件]|[个条件]|全部?|所有|记[着过的]?|记事|备忘|提醒|事[情儿]?|还是|算了|留着?|保留|等等|等一下|[不先动]|别(?!的)|删掉?|取消',
)
/** 牛奶那条留着, 先不删 */
const KEEPS = /留着|保留|[就只]留|留下|还要|[不别](?:删|动|取消)/
/** 我把牛奶那条删了 */
const TOLD =
  /(?:上[次回]|昨[天晚]|前天)[^，,。]{0,4}(?:删|取消)了|(?:被(?!子)[^，,。]{1,3}|(?<![帮给替]|(?<!的)提醒)我(?:已经|刚[才刚]?|早就?|都){0,2}(?:把.{1,12})?)(?:删|取消)/
/** Behind a request to delete, this asks for something else too: 牛奶那条删了，提醒我买米. */
const ASKS_FOR_MORE = /再(?!说)|重新|改[成到为]|换成|(?<=[^的])提醒我|记一下|帮我记/
/** 周末别提醒我 */
const ONLY_THEN = /(?:别|不[用要])[^，,。]{0,2}提醒/
/** Behind a request to delete: 把牛奶那条删了，算了. */
const TAKES_BACK = /算了|等等|等一下|不对|不是|错了/

/** The words before and behind a target that name nothing: 帮我把 and 那条 in 帮我把牛奶那条删了. */
const BEFORE_TARGET =
  /^(?:麻烦|请|[你您]|帮我|给我|能不能|可不可以|可以|能|再|先|也|就|是|[以往今]后)*(?:我?[把将])?(?:刚[才刚]?(?:[说记]的?)?的?|[这那]?[两三几]个)?/
const BEHIND_TARGET =
  /(?:[那这][一两三几]?[个条件]事?|你?[给帮][我俺]|的?(?:提醒|备忘|记事|事)|的|全部|所有|可以|[我都也就先了吧])+$/

/** 牛奶的提醒, 牛奶那条 */
const ENTRY = /^.*(?:提醒|[那这]一?[个条件])(?!我)/

/** A longer text names no entry. */
const LONGEST_TARGET = 100

const nameIn = (words: string) => words.replace(BEFORE_TARGET, '').replace(BEHIND_TARGET, '')

/** The words that a deletion names, without a reason: 会不开了把开会的提醒删了, 喝水的提醒太烦了给我取消. */
function namedIn(clause: string): string {
  const [told = '', behind = ''] = clause.split(FINAL_DELETE_WORD.test(clause) ? FINAL_DELETE_WORD : DELETE_WORD)
  const entry = ENTRY.exec(told)?.[0]
  const before = (entry ?? told).replace(/^.*了/, '')
  const isComplete = nameIn(before) && (entry || /[把将]/.test(before) || /^(?:[了吧]|$)/.test(behind))
  return nameIn(isComplete ? before : before + behind.replace(/(?<=.)(?:的?提醒|[那这]一?[个条件]|[了吧]).*/, ''))
}

/**
 * What is to be deleted, in the user's words; empty when they name nothing (删了吧). null when no clause asks for
 * a deletion, or another one may take it back. A clause that only gives a reason is passed over.
 */
export function deletionIn(text: string): string | null {
  if (isConditional(text)) return null
  if (TOLD.test(text) || ASKS_FOR_MORE.test(text.split(DELETE_WORD).slice(1).join(''))) return ''
  const isAll = asksForSeveral(text)
  let target: string | null = null
  let before = ''
  // 会取消了把吃药的提醒删了 tells of the one, and asks for the other.
  for (const marked of mattersIn(text.replace(/(?<=取消了)(?=[^，,。]{0,20}(?:删|取消|不要))/g, '，'))) {
    const clause = cleanUtterance(marked)
    const keeps = KEEPS.test(clause) || negatedIn(clause, DELETE_WORD)
    // 今天的都取消，吃药的留着
    if (keeps && isAll) return null
    if (target !== null && (TAKES_BACK.test(clause) || (keeps && !leftOf(clause)))) return null
    if (keeps || !DELETE_WORD.test(clause)) {
      // 洗车那条，不要了: this clause names the entry, the next one asks for the deletion.
      before = /[那这]一?[个条件]$/.test(clause) && !keeps ? nameIn(clause) : ''
      continue
    }
    // 王姐把我微信删了 tells of someone else.
    const doer = clause.slice(0, Math.max(0, clause.search(/[把将]/))).replace(/^.*了/, '')
    if (isQuestion(marked) || leftOf(doer)) return null

    const named = namedIn(clause) || before
    if (target && named) return null
    target ||= named
  }
  if (target && target.length > LONGEST_TARGET) return null
  // 周末别提醒我 names no entry, and asks for quiet at that time only.
  return target && ONLY_THEN.test(text) && !namedTime(target).rest ? '' : target
}

/** 我妈 is 妈妈; 老王的生日 and 老王过生日 are 老王生日. */
const asCalled = (words: string) =>
  words
    .toLowerCase()
    .replace(/我([妈爸爷奶哥姐弟妹])(?!\1)/g, '$1$1')
    .replace(/[过的]?(?:结婚)?(?=生日|纪念日)/, '')

/** A title inside longer words counts only when these name nothing more than a time: 妈妈的航班 is not her birthday. */
export function isNamed(keptAs: string, said: string): boolean {
  const title = asCalled(keptAs)
  function isIn(words: string): boolean {
    const target = asCalled(words)
    const isPart = title.includes(target) || (target.includes(title) && !leftOf(target.replace(title, '')))
    return isPart && leftOf(target) !== ''
  }
  return isIn(said) || isIn(namedTime(said).rest)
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
    // If one has exactly this title, those that only hold the words don't count.
    const isExact = (title: string) => [target, rest].some((said) => asCalled(said) === asCalled(title))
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
