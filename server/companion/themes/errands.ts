import { askedIn } from '@/companion/language/asking'
import { isNamed, titlesOf } from '@/companion/language/bookTalk'
import { CLAUSE_MARKS, clausesOf, clausesWithMarks, withPausesMarked } from '@/companion/language/clauses'
import { meansEntry } from '@/companion/language/errands/deletions'
import {
  type Errand,
  hasErrand,
  type Part,
  partsOf,
  type WakePlan,
  withheldIn,
} from '@/companion/language/errands/errands'
import { TITLE_LENGTH } from '@/companion/language/errands/notes'
import { withoutSmallWords } from '@/companion/language/smallWords'
import type { TimePhrase } from '@/companion/language/times/findTimeWords'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { dayAt } from '@/companion/language/times/moment'
import { namedTime } from '@/companion/language/times/namedTime'
import { speaksOfAlarm } from '@/companion/language/wakePlan/wakePlan'
import { cutText } from '@/lib/text'
import { COUNT, FOR_KITCHEN, MEASURE, TASTE } from '../formula'
import { type Answer, type Asked, exec, type Intent, joined, say } from '../reply'
import { askTime, changeAlarms, SINGLE_CALL, tellTimes, unclearAlarm } from './alarms'
import { askThing, forget, forgetAll, keepNote, keepPerson, tellNotes } from './notes'

// What is asked of the phone: alarms, reminders, notes and dates. Each errand that is understood is done, and the rest is
// named.

function carryOut(asked: Asked, errand: Errand): Answer | null {
  switch (errand.kind) {
    case 'alarm':
      return errand.once ? keepNote(asked, errand.once) : changeAlarms(asked, errand.plan)
    case 'ask_wake':
      return askTime()
    case 'note':
      return keepNote(asked, errand.note)
    case 'person':
      return keepPerson(asked, errand.person)
    case 'delete':
      return forget(asked, errand.target)
  }
}

const IS_OPEN = [
  // Of 周末晚一点, 叫不醒就多叫几回 and 到时候看情况 nobody can tell what becomes of the call.
  /[叫喊催闹响关改换]|停(?![电水])|提醒|提前|推迟|[早晚](?:一?[点些]|[了吧]*$)|分钟|(?<!了.*)小时|[周末假休]|礼拜|星期|再说|情况|不过|但是|[别甭]|(?<!得)不[用要行对]|算了|如果|要是/,
  // 你先陪我说会儿话, 想听故事, 顺便把药拿了
  /^(?:豆卷)?[你您]|^顺便|[给帮替陪]我|下[次回]|想[听看要学买查玩]/,
  // 肉切大块点
  FOR_KITCHEN,
  TASTE,
]

/** 两斤羊肉 that isn't on the menu is no order, but part of a list. */
const COUNTED = new RegExp(`^${COUNT}${MEASURE}`)
const isOpenAt = (now: Date) => (clause: string) =>
  IS_OPEN.some((words) => words.test(clause)) ||
  askedIn(clause).some((wish) => !COUNTED.test(wish)) ||
  timePhrasesOf(clause, now).some(({ clock }) => clock)

/** 我老忘事, 今天好冷 */
const TALKS = /[我你您了呢这好太真]/

/** What a note goes on with belongs to its title: 带身份证，户口本，结婚证. */
function withDetails(errand: Errand, behind: Part | undefined, now: Date): Errand {
  if (errand.kind !== 'note' || errand.note.title === SINGLE_CALL || !behind || behind.errand) return errand
  const isOpen = isOpenAt(now)
  const details = clausesOf(withPausesMarked(behind.text)).filter((clause) => !TALKS.test(clause) && !isOpen(clause))
  const title = cutText([errand.note.title, ...details].join('，'), TITLE_LENGTH)
  return { ...errand, note: { ...errand.note, title } }
}

/** Mere talk beside an errand is left in peace: 嗓子都哑了. What asks for something or may change the errand is named. */
function notDone(parts: Part[], now: Date): Answer | null {
  const open = parts.flatMap(({ text, errand }) =>
    errand ? text : clausesOf(withPausesMarked(text)).filter(isOpenAt(now)).join('，') || [],
  )
  return open.length ? say('unclear', [`「${open.join('」「')}」我没听准，先没办。`]) : null
}

const errands: Intent = (asked) => {
  const { question, phone, text } = asked
  const said = partsOf(text, phone.now)
  // 六点半, to the question 想几点起？
  const tellsHour = /^[^就]*[点半刻分][了啦咯喽]/.test(text)
  const isTime = text.length <= 8 && !tellsHour && timePhrasesOf(text, phone.now).some(({ clock }) => clock)
  const answersTime = question?.about === 'wake' && isTime && !said.some(({ errand }) => errand)
  const parts = answersTime ? partsOf(`${text}${question.mayEnd === 'bed' ? '提醒我睡觉' : '叫我'}`, phone.now) : said
  const withheld = withheldIn(parts)
  const left: Part[] = []
  const answers = parts.flatMap((part, at) => {
    const { text } = part
    const errand = part.errand && withDetails(part.errand, parts[at + 1], phone.now)
    // To 想几点起？ 八点 sets the daily call. 下午两点 is for once.
    const isAlarm = answersTime && errand?.kind === 'alarm' && !errand.plan.off && (errand.plan.hour ?? 0) < 12
    const isDone = errand && !withheld.includes(part)
    const done = isDone && carryOut({ ...asked, text }, isAlarm ? { ...errand, once: undefined } : errand)
    if (!done) left.push(part)
    return done || []
  })
  const [first, ...more] = answers
  if (first) return joined(more.reduce(joined, first), notDone(left, phone.now))
  // 洋葱也不要 is about a dish.
  const isOfBook = withheld.some(({ errand, text }) =>
    errand?.kind === 'delete' ? meansEntry(text, errand.target, titlesOf(phone)) : errand && errand.kind !== 'alarm',
  )
  return isOfBook && !speaksOfAlarm(text) && say('unclear', ['这句我没听准，本子先不动。', '要记要删，单说那一句。'])
}

const JUST_THAT = '[把将]?刚?才?[那这]?[条个]?(?:的|提醒)?'
/** All that is said right after a request, to take it back. */
const NEVER_MIND = new RegExp(
  `^(?:算了[，,]?|还是|先(?=不))?(?:算了|取消提醒|(?:${JUST_THAT})?(?:(?:不用|不要|别)(?:再?(?:[叫喊]|提醒)我?)?|(?:取消|[删关])掉?)[了啦]?)[吧啊]?[。！!]?$`,
)
/** 不用了谢谢, 取消吧，晚安. 不用谢 and 算了晚安 take nothing back. */
const POLITE_END = /^(.*(?:(?<!算)[了啦]|(?<!算了)吧))[，,。！!\s]*(?:多?谢谢?[你您啦了啊]*|麻烦你?了|晚安)[。！!]?$/

/** 不用了, right behind a request or a question of an alarm. It goes before the basket, of which 不要了 would be said, too. */
export const callOff: Intent = (asked) => {
  const { question, phone } = asked
  const text = asked.text.replace(POLITE_END, '$1')
  if (!question || !NEVER_MIND.test(text)) return null
  if (question.about === 'wake') {
    // 算了 leaves the alarm as it is.
    if (!question.mayEnd || text.startsWith('算了')) return null
    return changeAlarms(asked, { off: true, ...(question.mayEnd === 'bed' && { bedOff: true, wakeKeep: true }) })
  }
  if (question.about === 'note') {
    // The phone removes all that holds the title.
    if (phone.notes.filter(({ title }) => title.includes(question.title)).length > 1) return null
    return { ...say('note', ['好，删掉了。']), actions: [exec(asked, 'forget_note', { title: question.title })] }
  }
  if (question.about !== 'alarm') return null
  const made = partsOf(question.said, phone.now)[0]?.errand
  if (made?.kind !== 'alarm' || made.plan.off) return null
  // The call that rang before is not to be lost with the new time, unless there is to be none: 别叫我了.
  const [hour, minute] = question.was.split(':').map(Number)
  // 不用了 ends also the call that was only asked for again, and 算了 doesn't.
  const isSame = hour === made.plan.hour && minute === made.plan.minute && !text.startsWith('算了')
  const isEnded = !question.was || isSame || /[叫喊关]/.test(text)
  const before: WakePlan = isEnded ? { off: true } : { hour: hour!, minute: minute! }
  const wake = made.plan.hour === null ? null : changeAlarms(asked, before)
  const bed = made.plan.bed ? changeAlarms(asked, { off: true, bedOff: true, wakeKeep: true }) : null
  return wake ? joined(wake, bed) : bed
}

/** To 是要改时间，还是不用叫了？ */
const OTHER_TIME = /^(?:是|我?[想要])*改(?:一?下)?(?:个?时间|个?点)?[的吧啊。！!]*$/

export const otherTime: Intent = ({ question, text }) =>
  question?.about === 'wake' && OTHER_TIME.test(text) && askTime()

const isOnlyTime = (text: string, now: Date): boolean => /^[吧。！!]*$/.test(namedTime(text, now).rest)

const TOO_EARLY = /^[这那还也是]*(?:太|有点|有些)[早晚]了?[点些吧]?[。！!]?$/
/** 早半小时吧, 推迟二十分钟. 提前十分钟 is worked out. */
const SHIFTS = /^(?:再|能不能)*(?:[早晚]|推[迟后])[\d个半一二两三四五六七八九十]+(?:小时|钟头|刻钟|分钟)(?:叫我)?吧?$/

/** What is said beside 太早了 or 早半小时吧. null: nobody says so, or the new hour is told, too. */
function besideShift(text: string, now: Date): string | null {
  if (TOO_EARLY.test(text)) return ''
  const clauses = clausesOf(text)
  const others = clauses.filter((clause) => !SHIFTS.test(clause))
  const isOpen = others.length < clauses.length && !timePhrasesOf(text, now).some(({ clock }) => clock)
  return isOpen ? others.join('，') : null
}

/** □ is a new time only where its clause begins, or behind 太晚了. Before it may stand what is moved to it. */
const NEW_TIME = new RegExp(
  [
    `(?:^|[${CLAUSE_MARKS}]|了(?=\\s|改|还是)|(?:太.|不[及来]|[错死对算])了)([^□了${CLAUSE_MARKS}]{0,30}?)`,
    // 十点半啦 tells the hour, and 八点到 somebody's. 那就六点半了 sets a new one.
    '(?:([改调换挪定设订][成到为在]?|(?:推迟?|提前)到|还是|不对)□(?!了[吗没么])|(?<!大概)□(?!(?<!那就□)[了啦咯喽]|到))',
    // 九点的火车, 八点那场电影
    `(?!的[^，]|[那前后太?？])(吧?)(?=([^${CLAUSE_MARKS}]*))`,
  ].join(''),
)
const nameIn = withoutSmallWords(
  '不[对是如]|要不|干脆|还是|太?[早晚]一?[点些]?|我[想看觉]|每天|[你您它]|时间|提醒|[那这]条',
)

const HALF_A_DAY = 12 * 60

/** 十点半，该睡了, said at about half past ten, tells how late it is. */
function isNow({ clock, days, period }: TimePhrase, now: Date): boolean {
  if (!clock || days || period) return false
  const ahead = (clock.hour - now.getHours()) * 60 + clock.minute - now.getMinutes()
  return (ahead + 2 * HALF_A_DAY + 10) % HALF_A_DAY <= 20
}

/** The last new time in a text, what is moved to it, and what else is said. */
function newTimeIn(text: string, now: Date, ofCall: boolean) {
  for (const phrase of timePhrasesOf(text, now).reverse()) {
    const { start: from, end } = phrase
    // The day in 周末改成九点 tells which call is meant, and in 晚上改成八点, behind a reminder, its new time.
    const day = ofCall ? /^[^点:：]*改[成到]/.exec(text.slice(from, end)) : null
    const start = from + (day?.[0].length ?? 0)
    const covered = `${text.slice(0, start)}□${text.slice(end)}`
    const [own, moved = '', changes, proposes, tail = ''] = NEW_TIME.exec(covered) ?? []
    if (!own || !(changes || proposes || !nameIn(tail))) continue
    const [before = '', behind = ''] = covered.split(own)
    // 两份手把肉，六点吧 and 六点，来两份手把肉 are of the order.
    const others = /^[，,\s]?□$/.test(own) ? `${before}，${behind}` : before
    const tellsHour = isNow(phrase, now) && /该|[睡走困]了|晚安/.test(others)
    if (!changes && (tellsHour || askedIn(others).length > 0)) continue
    return { time: text.slice(start, end), moved, changes, before, behind }
  }
  return null
}

/** The phone doesn't say when its reminders ring, so only the newest can be moved. */
const cannotMove = (title: string): Answer =>
  say('note', [`「${title}」哪天几点响，我这儿看不到，挪不了。`, `先说「删掉${title}」，再带上哪天几点，重说一遍。`])

/** Whether the words before a new time, as 明天早上 or 周末, speak of this call. */
function isOfCall({ plan, once }: Extract<Errand, { kind: 'alarm' }>, words: string, now: Date): boolean {
  const { mayBe } = namedTime(words, now)
  if (once?.at || plan.off) return !!once?.at && mayBe(once.at)
  const { hour, minute } = plan.bed ?? plan
  return [0, 1].some((days) => mayBe(dayAt(now, days, hour ?? 0, minute ?? 0)))
}

/** null: it sets no alarm. */
const isOfBedtime = (errand: Errand | null): boolean | null =>
  errand?.kind === 'alarm' && !errand.plan.off ? !!errand.plan.bed : null

const ALARM_STAYS = say('alarm', ['这句我没听准，闹钟先不动。'])

/** 改成七点 right after 明早六点半叫我 or 四点提醒我开会, and what else is said: 还是六点半吧我睡了. */
export function correct(asked: Asked): [told: Answer, beside: string] | null {
  const { question, phone } = asked
  const text = withPausesMarked(asked.text.replace(/^等(?:一?下|等|会儿?)/, ''))
  const said = question?.about === 'alarm' || question?.about === 'note' ? question.said : ''
  const title = question?.about === 'note' ? question.title : ''
  const [{ errand: made } = { errand: null }, details] = partsOf(said, phone.now)
  const isWake = made?.kind === 'alarm' && !made.plan.off && made.plan.hour !== null
  const besides = isWake ? besideShift(text, phone.now) : null
  if (besides !== null) return [askTime(), besides]
  const heard = newTimeIn(text, phone.now, made?.kind === 'alarm')
  if (!heard) return null
  const { time, moved, changes, before } = heard
  const isBedtime = isOfBedtime(made)
  // In 还是八点叫我吧 the words behind the time are of the call, too. 十点半提醒我睡觉 is for another alarm.
  const [again] = partsOf(time + heard.behind, phone.now)
  const isSaidAgain = isBedtime !== null && !!again && isOfBedtime(again.errand) !== null
  if (isSaidAgain && isOfBedtime(again.errand) !== isBedtime) return null
  const behind = isSaidAgain ? (time + heard.behind).replace(again.text, '') : heard.behind
  const words = moved.replace(time, '')
  const name = nameIn(`${namedTime(words, phone.now).rest}□`).replace('□', '')
  const isNewest = isNamed(title, name)
  // 吃药还是早点好，八点吧, behind another reminder
  const isMeant = (kept: string) => isNamed(kept, name) || (!!title && title !== kept && before.includes(kept))
  const other = isNewest ? null : phone.notes.find((note) => isMeant(note.title))
  if (other) return [cannotMove(other.title), behind]
  if ((name && !isNewest) || (made?.kind === 'alarm' && !isOfCall(made, words, phone.now))) {
    const isOpen = changes && isWake && !hasErrand(text)
    return isOpen ? [ALARM_STAYS, `${before}，${behind}`] : null
  }
  // 明早八点, behind 十一点提醒我睡觉, may be of the call before it.
  if (isBedtime && /早(?!点)/.test(time)) return [ALARM_STAYS, `${before}，${behind}`]
  const isTakenBack = clausesOf(behind).some((clause) => NEVER_MIND.test(clause) || /不[改换]了/.test(clause))
  // The phone removes all that holds the title.
  if (!made || isTakenBack || (title && phone.notes.filter((note) => note.title.includes(title)).length > 1))
    return null
  // 晚上八点, behind 提醒我吃药, is the time that was still to come.
  const isAwaited = made.kind === 'note' && !made.note.at
  const [part, more] = partsOf(isAwaited ? `${time}${said}` : `${said}，不对，${time}`, phone.now)
  if (!part?.errand || more) return null
  const changed = carryOut({ ...asked, text: part.text }, withDetails(part.errand, details, phone.now))
  const removal = title ? [exec(asked, 'forget_note', { title })] : []
  // 明天不用早起 is only the reason.
  const isReason = (clause: string) => speaksOfAlarm(clause) && !hasErrand(clause)
  const beside = clausesOf(`${before}，${behind}`).filter((clause) => !isReason(clause))
  return changed && [{ ...changed, actions: [...removal, ...(changed.actions ?? [])] }, beside.join('，')]
}

const HOUR = /[\d一二两三四五六七八九十]+(?=[点:：])/

/** 今天 or 12号, to the question which day was meant, and 早上 to 明天四点叫我喂羊. */
const tellDay: Intent = (asked) => {
  const { question, text, phone } = asked
  const [day] = question?.about === 'day' ? timePhrasesOf(text, phone.now) : []
  if (question?.about !== 'day' || !day || (day.clock && !isOnlyTime(text, phone.now))) return null
  const { days, period } = day
  if (days == null && !period) return null
  const dated =
    days == null ? question.said : question.said.replace(/明[天日儿]?个?/, `${dayAt(phone.now, days).getDate()}号`)
  return errands({ ...asked, text: period ? dated.replace(HOUR, `${period}$&`) : dated })
}

export const ERRANDS: Intent[] = [tellTimes, tellNotes, askThing, forgetAll, tellDay, errands, unclearAlarm]

const ASKS_IF_DONE = /^\s*(?:闹[钟铃]|提醒|[你都])*[办定设记][成好上下]?了(?:吗|没有?)\P{L}*$/u
/** 让你七点叫我, 七点的闹钟 and 七点叫我那个 only name what is asked about. */
const REQUESTS =
  /^(?!.*(?:让你|说[了好的])).*(?:[定设订改记]|生日|(?:[叫喊催]醒?[我俺]|提醒)(?!.*(?:的|闹[钟铃]|[那这][个条])\P{L}*$))/u

/** Behind a request 闹钟定好了吗 only asks for a yes, as 记住了吗 does. 提醒我关火，记下了吗 asks about a note that is there. */
export function withoutAskingForYes(text: string, { notes, now }: Asked['phone']): string {
  const clauses = clausesWithMarks(withPausesMarked(text))
  const at = clauses.findIndex((clause) => ASKS_IF_DONE.test(clause))
  const request = clauses.slice(0, Math.max(at, 0)).join('')
  const isNew = ({ errand }: Part) =>
    errand?.kind === 'note'
      ? !notes.some(({ title }) => errand.note.title.includes(title))
      : errand?.kind === 'person' || (errand?.kind === 'alarm' && !errand.plan.off)
  return REQUESTS.test(request) && partsOf(request, now).some(isNew) ? request + clauses.slice(at + 1).join('') : text
}
