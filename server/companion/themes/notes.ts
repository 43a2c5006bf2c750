import { asksForSeveral, deletionIn, findToDelete } from '@/companion/language/bookTalk'
import { butlerIntent, NO_REMINDER, parseNote, parsePerson } from '@/companion/language/noteTalk'
import { NOTE_WORDS } from '@/companion/language/orderTalk'
import { fmtWhen } from '@/companion/language/times/when'
import { type Asked, action, claim, exec, type Intent, say, when } from '../reply'
import { dishesIn } from '../wishes'
import { CALLS_ONCE, NEVER_MIND } from './alarms'

// Notes and people's yearly dates. The phone keeps them, and names the newest with each request.

/** The phone sends no more than this many notes, and as many people; there may be others. */
const MOST_NAMED = 6

const LIST = /记(了|着|下了)(什么|啥|哪些)|有(什么|哪些|啥)(提醒|待办|记事)/
const DELETE = /删|划掉|忘掉|(不用|不要|别)再?(记了|提醒)|取消.{0,20}提醒|(提醒|[那这][个条]).{0,2}(取消|不要)/

const keepPerson: Intent = (asked) => {
  const person = butlerIntent(asked.text) === 'person' && parsePerson(asked.text)
  if (!person) return null
  const { name, kind, month, day } = person
  const lines = [`${name}的${kind}，${month}月${day}号。`, claim('remember_note', '记下了，提前三天和一天提醒你。')]
  return say('note', lines, { actions: [exec(asked, 'remember_note', { title: `${name}的${kind}`, person })] })
}

/** Nothing but another time: 改成五点, 还是明天吧. */
const OTHER_TIME =
  /^(?:不对|不是|错了|还是|那就?|改|[成到为是]|[，,])*([今明后早上下午晚天\d一二两三四五六七八九十点半刻分:：]+)[吧。！!]*$/

/** 十分钟后叫我 becomes 十分钟后提醒我起来, so that the note has something to say. */
const asReminder = (text: string) =>
  CALLS_ONCE.test(text)
    ? text.replace(/[叫喊]我(一下|一声)?(?=[，,。！!]|$)/, '叫我起来').replace(/[叫喊]我/, '提醒我')
    : text

const keepNote: Intent = (asked) => {
  const { now, isoOf } = asked.phone
  const text = asReminder(asked.text)
  const bare = /^(帮我)?记个?事$/.test(text)
  if (!bare && butlerIntent(text) !== 'note') return null
  const note = !bare && parseNote(text, now)
  if (!note) return say('note', ['记什么？', '连着说，比如「提醒我明天八点吃药」。'])
  const { title, at, unclear } = note
  const lines = [
    `「${title}」，我往本子上写。`,
    !!at && title.includes('每') && '它只响一回，下回再跟我说。',
    claim('remember_note', at ? `记下了，${fmtWhen(at, now)} 提醒你。` : '记下了。'),
    !!unclear && NO_REMINDER,
  ]
  return say('note', lines, {
    actions: [exec(asked, 'remember_note', { title, at: at && isoOf(at) })],
    ...(at && { asks: { about: 'note', said: text, title } }),
  })
}

/** 改成五点 or 算了 right after 四点叫我 */
const correct: Intent = async (asked) => {
  const { question, text, phone } = asked
  if (question?.about !== 'note') return null
  const { said, title } = question
  // The phone removes all that holds the title.
  if (phone.notes.filter((note) => note.title.includes(title)).length > 1) return null
  const removal = exec(asked, 'forget_note', { title })
  if (NEVER_MIND.test(text)) return say('note', ['好。', claim('forget_note', '删掉了。')], { actions: [removal] })

  const [, time] = OTHER_TIME.exec(text) ?? []
  const corrected = `提醒我${said.replace('提醒我', '')}，不对，${time}`
  const note = time ? parseNote(corrected, phone.now) : null
  if (!note?.at || note.title !== title) return null
  const kept = await keepNote({ ...asked, text: corrected })
  return kept && { ...kept, actions: [removal, ...(kept.actions ?? [])] }
}

const namesOf = ({ notes, people }: Pick<Asked['phone'], 'notes' | 'people'>) => [
  ...notes.map(({ title }) => title),
  ...people.map(({ name }) => name),
]

const forget: Intent = (asked) => {
  const { text, phone, cart, world } = asked
  const target = !/^提醒我/.test(text) && deletionIn(text)
  if (!target) return null
  const kept = namesOf(phone)
  const aboutNotes = NOTE_WORDS.test(text) || kept.includes(target)
  // 把牛奶删了 means the milk in the basket, not the note 买牛奶.
  if (!aboutNotes && dishesIn(world, text).some(({ id }) => cart.quantities.has(id))) return null

  const mayBeUnnamed = aboutNotes && phone.notes.length >= MOST_NAMED
  const found = namesOf(findToDelete(target, phone))
  if (found.length > 1 && !asksForSeveral(text))
    return say('note', [`「${target}」像是好几条，我先不动。`, '要删哪条，说全一点。'])
  const titles = found.length || !mayBeUnnamed ? found : [target]
  if (!titles.length) return aboutNotes && say('note', ['本子上没有这一条。'])
  // The phone removes all that holds the title.
  const tooShort = titles.find((title) => kept.some((other) => !titles.includes(other) && other.includes(title)))
  if (tooShort) return say('note', [`还有别的也带着「${tooShort}」，一划就都没了，我先不动。`])
  return say('note', [`「${titles.join('」「')}」，我去划掉。`, claim('forget_note', '删掉了。')], {
    actions: titles.map((title) => exec(asked, 'forget_note', { title })),
  })
}

/** The notes stand on a card: in a spoken line, 关了火再走 would pass for a claim. */
const list: Intent = (asked) => {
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
  if (!rows.length) return say('note', ['本子还是空的。', '想记什么，说一句就行。'])
  const card = { icon: '📒', eyebrow: '豆卷的本子', title: '你交代我的事', rows }
  return say('note', ['都在这儿。'], { actions: [action(asked, 'notice', card)] })
}

export const NOTES: Intent[] = [correct, when(LIST, list), when(DELETE, forget), keepPerson, keepNote]
