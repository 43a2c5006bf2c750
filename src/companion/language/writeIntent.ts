import { trimMarksEnd } from './clauses'
import { anyOf, upTo } from './patterns'
import { timePhrasesOf } from './times/joinTimeWords'

// "帮我写一篇文章，讲讲我的奶奶": whether a sentence asks to write or upload something, and how the editor opens.

/** Its fields are parameters of the editor's route. */
export interface WriteIntent {
  mode: 'upload' | 'type'
  kind?: 'book'
  /** The whole sentence, when it names what an article is to be about. */
  seed?: string
  seedKind?: 'article'
}

/** Anything longer is someone telling a story, not giving an order. */
const LONGEST = 40

const ALREADY_WRITTEN = '写好的|写完的|已经写[好完]'
/** 写一篇关于孤独的文章, 写个睡前故事 */
const NAMED_BEFORE = `(?:(?<=写一?[个篇本])(${upTo(16)}的)?${upTo(2)})`
export const WRITE = anyOf(
  `(?:发|写|上传|传|投)(?:一?[个篇本点封])?${NAMED_BEFORE}?(?:文章|文档|稿子?|书|日记|小说|回忆录|故事)`,
  ALREADY_WRITTEN,
  '(?:上传|传上来|发给你).{0,6}(?:文件|文档|稿|word|txt)',
  '^投稿',
)
const READ = anyOf('(?:看|读|听|念|找|搜|推荐|有没有|别人|大家).{0,4}(?:文章|书|故事)', '写信|信给我|念封信')

const REMINDER = /提醒|闹钟|别忘了/
const CALL_ME = /[叫喊]我/

const POLITE = /^(?:豆卷|卷卷)?[\s，,]*(?:帮我|给我|替我|请|你帮我|我要|我想|想|来|咱|我们)/
const UNWILLING = /不想|不要|不用|不打算|别|懒得|没空/
const REFUSAL = /(?:不想|不要|不用|不打算|不会|别|没空|懒得|不愿意?|不写|不发|没法)再?.{0,3}(?:写|发|上传|传|投)/
const QUESTION = /为什么|为啥|咋这么|怎么这么|好难|太难|难不难|难吗|有什么用|是什么|啥意思|[吗？?]$/
const PAST = /昨天|上次|以前|之前|那篇|写过|写的那/

const UPLOAD = anyOf('上传|传上来|文档|文件|word|txt', ALREADY_WRITTEN)
const BOOK = /书|回忆录|小说/

const NAMES_A_TOPIC = /主题|题目|关于|讲|说说|《/
const TOPIC_LEAD = /^(?:(?:主题|题目)[是叫]?|关于|讲讲?|说说|写写?)/
const NO_TOPIC = /^(?:可以吗|行吗|好吗|行不行)$|不知道|写啥|写什么|没想好|想不出|但是|可是|不过/

const withoutMarks = (text: string) => trimMarksEnd(text.replace(/^[\s，,。.！!：:、]+/, ''), ' ，,。.！!？?')

/** 提醒我晚上八点写日记 asks for a reminder; the writing is for later. */
const asksForReminder = (before: string) =>
  REMINDER.test(before) || (CALL_ME.test(before) && timePhrasesOf(before, new Date()).length > 0)

function hasTopic(rest: string, polite: boolean): boolean {
  const topic = withoutMarks(rest.replace(TOPIC_LEAD, ''))
  return (polite || NAMES_A_TOPIC.test(rest)) && [...topic].length >= 2 && !NO_TOPIC.test(topic)
}

/** What is said before the wish to write. */
export function beforeWriting(text: string): string {
  const said = text.trim().toLowerCase()
  return said.slice(0, WRITE.exec(said)?.index)
}

export function writeIntentOf(text: string): WriteIntent | null {
  const seed = text.trim()
  if (seed.length > LONGEST) return null
  const said = seed.toLowerCase()
  const write = WRITE.exec(said)
  if (!write || READ.test(said) || asksForReminder(said.slice(0, write.index))) return null

  const head = said.slice(0, write.index + write[0].length)
  const polite = POLITE.test(head) && !UNWILLING.test(head)
  if (!polite && [REFUSAL, QUESTION, PAST].some((sign) => sign.test(said))) return null

  if (UPLOAD.test(said)) return { mode: 'upload' }
  if (BOOK.test(said)) return { mode: 'type', kind: 'book' }
  const rest = withoutMarks(write[1] ?? said.slice(head.length))
  return hasTopic(rest, polite) ? { mode: 'type', seed, seedKind: 'article' } : { mode: 'type' }
}
