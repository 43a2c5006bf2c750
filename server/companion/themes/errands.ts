import { type Errand, type Part, partsOf, withheldIn } from '@/companion/language/errands/errands'
import { NOTE_WORDS } from '@/companion/language/orderTalk'
import { type Answer, type Asked, exec, type Intent, joined, say } from '../reply'
import { askTime, changeAlarms, tellTimes, unclearAlarm } from './alarms'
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

const notDone = (parts: Part[]) =>
  parts.length ? say('unclear', [`「${parts.map(({ text }) => text).join('」「')}」我没听准，先没办。`]) : null

const errands: Intent = (asked) => {
  const { question, phone, text } = asked
  const said = partsOf(text, phone.now)
  // 六点半, to the question 想几点起？
  const answersTime = question?.about === 'wake' && text.length <= 8 && !said.some(({ errand }) => errand)
  const parts = answersTime ? partsOf(`${text}叫我`, phone.now) : said
  const withheld = withheldIn(parts)
  const left: Part[] = []
  const answers = parts.flatMap((part) => {
    const { text, errand } = part
    const isAlarm = answersTime && errand?.kind === 'alarm'
    const isDone = errand && !withheld.includes(part)
    const done = isDone && carryOut({ ...asked, text }, isAlarm ? { ...errand, once: undefined } : errand)
    if (!done) left.push(part)
    return done || []
  })
  const [first, ...more] = answers
  // 洋葱也不要 is about a dish.
  const isErrand = withheld.some(({ errand, text }) => errand?.kind !== 'delete' || NOTE_WORDS.test(text))
  if (!first) return isErrand ? notDone(parts) : null
  return joined(more.reduce(joined, first), notDone(left))
}

/** All that is said right after a request, to take it back. */
const NEVER_MIND = /^(算了[，,]?)?((不用|不要|别)(再?[叫喊]我?)?了?|算了|取消提醒)[吧啊]?[。！!]?$/

/** 改成七点, 还是明天吧 or 算了 right after 明早六点半叫我 or 四点提醒我开会 */
const correct: Intent = (asked) => {
  const { question, text, phone } = asked
  if (question?.about !== 'alarm' && question?.about !== 'note') return null
  const made = partsOf(question.said, phone.now)[0]?.errand
  const isNote = question.about === 'note'
  // The phone removes all that holds the title.
  if (!made || (isNote && phone.notes.filter(({ title }) => title.includes(question.title)).length > 1)) return null
  const removal = isNote ? [exec(asked, 'forget_note', { title: question.title })] : []
  if (NEVER_MIND.test(text)) {
    if (isNote) return { ...say('note', ['好，删掉了。']), actions: removal }
    if (made.kind !== 'alarm' || made.plan.off) return null
    const { hour, bed } = made.plan
    return changeAlarms(asked, { off: true, ...(bed && { bedOff: true }), ...(hour === null && { wakeKeep: true }) })
  }
  const [part, other] = partsOf(`${question.said}，不对，${text}`, phone.now)
  if (!part?.errand || other || partsOf(text, phone.now).some(({ errand }) => errand)) return null
  const changed = carryOut({ ...asked, text: part.text }, part.errand)
  return changed && { ...changed, actions: [...removal, ...(changed.actions ?? [])] }
}

export const ERRANDS: Intent[] = [tellTimes, tellNotes, askThing, forgetAll, correct, errands, unclearAlarm]
