import { asksForSeveral, findToDelete, titlesOf } from '@/companion/language/bookTalk'
import { deletesAll, meansEntry } from '@/companion/language/errands/deletions'
import type { ParsedNote } from '@/companion/language/errands/notes'
import type { ParsedPerson } from '@/companion/language/errands/people'
import { askWhichTime, NO_REMINDER } from '@/companion/language/noteTalk'
import { fmtWhen, tooLateThisTime } from '@/companion/language/times/when'
import { type Answer, type Asked, action, claim, exec, type Intent, say, when } from '../reply'

// Notes and people's yearly dates. The phone keeps them, and names the newest with each request.

/** The phone sends no more than this many notes, and as many people; there may be others. */
const MOST_NAMED = 6

export function keepPerson(asked: Asked, person: ParsedPerson): Answer {
  const { name, kind, month, day } = person
  const lines = [
    `${name}的${kind}，${month}月${day}号。${tooLateThisTime(month, day, asked.phone.now)}`,
    claim('remember_note', '记下了，提前三天和一天提醒你。'),
  ]
  return say('note', lines, { actions: [exec(asked, 'remember_note', { title: `${name}的${kind}`, person })] })
}

export const askThing = when(/^(帮我)?记个?事$/, () =>
  say('note', ['记什么？', '连着说，比如「提醒我明天八点吃药」。']),
)

export function keepNote(asked: Asked, { title, at, unclear, open }: ParsedNote): Answer {
  const { now, isoOf } = asked.phone
  if (open) return say('note', [askWhichTime(open, now)], { asks: { about: 'day', said: asked.text } })
  const lines = [
    `「${title}」，我往本子上写。`,
    !!at && title.includes('每') && '它只响一回，下回再跟我说。',
    claim('remember_note', at ? `记下了，${fmtWhen(at, now)} 提醒你。` : '记下了。'),
    (unclear || (!at && asked.text.includes('提醒'))) && NO_REMINDER,
  ]
  return say('note', lines, {
    actions: [exec(asked, 'remember_note', { title, at: at && isoOf(at) })],
    asks: { about: 'note', said: asked.text, title },
  })
}

const namesOf = ({ notes, people }: Pick<Asked['phone'], 'notes' | 'people'>) => [
  ...notes.map(({ title }) => title),
  ...people.map(({ name }) => name),
]

/** null: the words are of a dish in the basket. */
export function forget({ question, ...asked }: Asked, target: string): Answer | null {
  const { text } = asked
  // The phone may not have kept the newest yet when it is called off.
  const newest = question?.about === 'note' && !namesOf(asked.phone).includes(question.title) && question.title
  const phone = newest ? { ...asked.phone, notes: [...asked.phone.notes, { title: newest }] } : asked.phone
  if (!meansEntry(text, target, titlesOf(phone))) return null
  const kept = namesOf(phone)
  const mayBeUnnamed = phone.notes.length >= MOST_NAMED
  const found = namesOf(findToDelete(target, phone))
  if (found.length > 1 && !asksForSeveral(text))
    return say('note', [`「${target}」像是好几条，我先不动。`, '要删哪条，说全一点。'])
  const titles = found.length || !mayBeUnnamed ? found : [target]
  if (!titles.length) return say('note', ['本子上没有这一条。'])
  // The phone removes all that holds the title.
  const tooShort = titles.find((title) => kept.some((other) => !titles.includes(other) && other.includes(title)))
  if (tooShort) return say('note', [`还有别的也带着「${tooShort}」，一划就都没了，我先不动。`])
  return say('note', [`「${titles.join('」「')}」，我去划掉。`, claim('forget_note', '删掉了。')], {
    actions: titles.map((title) => exec(asked, 'forget_note', { title })),
  })
}

/** The notes stand on a card: in a spoken line, 关了火再走 would pass for a claim. */
function showNotes(asked: Asked, ...lines: string[]): Answer {
  const { wake, bed, notes, people, city } = asked.phone
  const rows = [
    { label: '叫醒', value: wake && `每天 ${wake}` },
    { label: '睡觉', value: bed && `每天 ${bed}` },
    { label: '记事', value: notes.map(({ title }) => title).join('、'), lines: 6 },
    {
      label: '日子',
      value: people.map((one) => `${one.name}的${one.kind} ${one.month}月${one.day}号`).join('、'),
      lines: 6,
    },
    { label: '天气', value: city },
  ].filter(({ value }) => value)
  if (!rows.length) return say('note', ['本子还是空的，只留手机里的我看不见。', '想记什么，说一句就行。'])
  const card = { icon: '📒', eyebrow: '豆卷的本子', title: '你交代我的事', rows }
  return say('note', lines, { actions: [action(asked, 'notice', card)] })
}

export const tellNotes: Intent = when(
  /记(了|着|下了)(什么|啥|哪些)|有(什么|哪些|啥)(提醒|待办|记事)|提醒.{0,6}(?:[定设]好?了|还?在)[吗没吧]|会提醒我.*[吗吧？?]$|几点提醒我|^(?!.*(体重|[饭练])).+记[下好上]了[吗没]/,
  (asked) => showNotes(asked, '都在这儿。'),
)

/** The phone doesn't say which notes are reminders. */
export const forgetAll: Intent = (asked) =>
  deletesAll(asked.text) ? showNotes(asked, '一下全删，我怕删多了。', '哪条不要了，说它的名字。') : null
