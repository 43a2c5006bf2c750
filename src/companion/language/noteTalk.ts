import { clauseBefore } from './clauses'
import { partsOf } from './errands/errands'
import type { ParsedNote } from './errands/notes'
import type { ParsedPerson } from './errands/people'
import { cleanUtterance } from './orderTalk'
import { dayAt } from './times/moment'
import { fmtWhen, tooLateThisTime } from './times/when'

// What the butler is asked to keep: notes, people's yearly dates, and the user's city.

export const BUTLER_ITEMS = Object.freeze([
  { key: 'wake', label: '叫醒', icon: 'alarm', ask: '你说吧，我听着呢。几点叫你？' },
  { key: 'note', label: '随手记', icon: 'notebook-outline', ask: '你说吧，我听着呢。要我记什么？' },
  { key: 'person', label: '重要的人', icon: 'cake-variant-outline', ask: '你说吧，我听着呢。谁的生日？几月几号？' },
  { key: 'weather', label: '天气', icon: 'weather-cloudy', ask: '你说吧，我听着呢。你在哪个城市？' },
] as const)

export type ButlerIntent = 'note' | 'person' | null

/** What a text asks to keep, if it asks for nothing else. */
function keptIn(text: string, now?: Date) {
  const [part, ...others] = partsOf(text, now)
  return others.length ? null : (part?.errand ?? null)
}

export function butlerIntent(text: string): ButlerIntent {
  const kind = keptIn(text)?.kind
  return kind === 'note' || kind === 'person' ? kind : null
}

export function parseNote(text: string, now = new Date()): ParsedNote | null {
  const errand = keptIn(text, now)
  return errand?.kind === 'note' ? errand.note : null
}

const WEATHER_TALK = /天气|怎么|什么|今天|明天|下雨|冷不冷|几度/
const NO_ANSWER = /^不|算了|不用了|晚安|再见|拜拜|不知道|不想说|跳过|随便|你猜|好的|谢谢/
/** No place's name holds these: 提醒我买盐, 有点饿了. */
const OTHER_TALK = /[我你吃喝买想帮叫睡饿累困吗]|提醒|记[得住下一]|了$/
const PLACE = /^([\u4e00-\u9fa5]{2,8}?)[市县区]?$/

/** The city of an utterance that is a bare place name; else the empty text. */
export function cityFrom(text: string): string {
  const place = text
    .replace(/[\s，。！？!?,.]/g, '')
    .replace(/^我?(?:住|人|现在)?在/, '')
    .replace(/[呢啊呀吧]$/, '')
    .replace(/的天气$/, '')
  if ([WEATHER_TALK, NO_ANSWER, OTHER_TALK].some((talk) => talk.test(place))) return ''
  return PLACE.exec(place)?.[1] ?? ''
}

export const WEATHER_WORDS = /天气|下[雨雪]|冷不冷|热不热|(?:几|多少)度(?!的)|降温|带伞|气温/
/** What is left of a question about the weather without these is its city. */
const NO_PLACE =
  /另外|这破|顺便|然后|对了|(?:帮我|给我)?[查看](?:[查看]|一下)?|听说|告诉我?|我?想(?:知道|问一?下?)|今晚|[今明后][天早晚]|最[高低]|[早晚]上|[中上下]午|最近|这[两几]天|[等待]?一?会儿?(?!不)|现在|外[面头]|室外|[家屋]里|出门|[上下]班|上学|路上|[这那][里边儿]|[你我咱]们?|孩子|会不会|要不要|用不用|是不是|需要|应该|会|要|得|还|的$/g

/** The 上海 of 上海明天冷不冷; empty when the question names no place. */
export const weatherCityIn = (text: string): string =>
  cityFrom(cleanUtterance(clauseBefore(text, text.search(WEATHER_WORDS))).replace(NO_PLACE, ''))

export const NO_REMINDER = '没定几点提醒，想定就带上几号几点再说一遍。'

export const askWhichTime = (open: 'day' | 'half', now = new Date()): string =>
  open === 'half'
    ? '是早上还是下午？带上早上、下午再说一遍。'
    : `过了零点了，「明天」是${now.getDate()}号还是${dayAt(now, 1).getDate()}号？带上几号再说一遍。`

export function noteConfirm({ title, at, unclear }: ParsedNote, format: (at: Date) => string = fmtWhen): string {
  if (!at) return `好，记下了：${title}。${unclear ? NO_REMINDER : ''}`
  // A note rings once. Who said 每天 would rely on it tomorrow as well.
  const once = title.includes('每') ? '只提醒这一次，下回要再跟我说。' : ''
  return `好，记下了，${format(at).replace(' ', '')}提醒你${title}。${once}`
}

export const personConfirm = ({ name, kind, month, day }: ParsedPerson, now = new Date()): string =>
  `好，记下了，${name}的${kind}是${month}月${day}号，提前三天和一天提醒你。${tooLateThisTime(month, day, now)}`

/** For a date that was kept while its reminders could not be set, for whatever reason. */
export const personUnreminded = (
  { name, kind, month, day }: Omit<ParsedPerson, 'kind'> & { kind: string },
  reason: string,
): string => `记下了，${name}的${kind}是${month}月${day}号。${reason || '通知没开，到时候叫不了你。'}`

export const noteReminderText = ({ title }: { title: string }): string => `主人，该${title}了。豆卷记着呢。`
