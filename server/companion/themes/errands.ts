import { askedIn } from '@/companion/language/asking'
import { titlesOf } from '@/companion/language/bookTalk'
import { clausesOf, withPausesMarked } from '@/companion/language/clauses'
import { meansEntry } from '@/companion/language/errands/deletions'
import { type Errand, type Part, partsOf, type WakePlan, withheldIn } from '@/companion/language/errands/errands'
import { TITLE_LENGTH } from '@/companion/language/errands/notes'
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
  const isTime = text.length <= 8 && timePhrasesOf(text, phone.now).some(({ clock }) => clock)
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
  `^(?:算了[，,]?)?(?:算了|取消提醒|(?:${JUST_THAT})?(?:(?:不用|不要|别)(?:再?(?:[叫喊]|提醒)我?)?|取消掉?|删掉?)了?)[吧啊]?[。！!]?$`,
)

/** 不用了, right behind a request or a question of an alarm. It goes before the basket, of which 不要了 would be said, too. */
export const callOff: Intent = (asked) => {
  const { question, text, phone } = asked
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
  const isEnded = !question.was || /[叫喊]/.test(text)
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

/** 改成七点 or 还是明天吧 right after 明早六点半叫我 or 四点提醒我开会 */
const correct: Intent = (asked) => {
  const { question, text, phone } = asked
  if (question?.about !== 'alarm' && question?.about !== 'note') return null
  const [{ errand: made } = { errand: null }, behind] = partsOf(question.said, phone.now)
  const isNote = question.about === 'note'
  if (made?.kind === 'alarm' && !made.plan.off && made.plan.hour !== null && TOO_EARLY.test(text)) return askTime()
  // The phone removes all that holds the title.
  if (!made || (isNote && phone.notes.filter(({ title }) => title.includes(question.title)).length > 1)) return null
  const removal = isNote ? [exec(asked, 'forget_note', { title: question.title })] : []
  // 晚上八点, behind 提醒我吃药, is the time that was still to come.
  const isAwaited = made.kind === 'note' && !made.note.at && isOnlyTime(text, phone.now)
  const [part, other] = partsOf(isAwaited ? `${text}${question.said}` : `${question.said}，不对，${text}`, phone.now)
  if (!part?.errand || other || partsOf(text, phone.now).some(({ errand }) => errand)) return null
  const changed = carryOut({ ...asked, text: part.text }, withDetails(part.errand, behind, phone.now))
  return changed && { ...changed, actions: [...removal, ...(changed.actions ?? [])] }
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

export const ERRANDS: Intent[] = [tellTimes, tellNotes, askThing, forgetAll, correct, tellDay, errands, unclearAlarm]
