import { keptFor, type World } from './world'

// This server can't understand speech. Whatever is said to it, it "hears" the next of these
// sentences, or the one that was set with `POST /control/hear`.

const SENTENCES = [
  '来一份羊肉焖面，不要放辣',
  '今天有什么好吃的？',
  '再来一杯咸奶茶',
  '明早七点叫我起床',
  '两分钟后提醒我喝水',
  '你会什么？',
  '帮我看看购物车里有什么',
  '北京明天天气怎么样？',
  '今天练什么？',
  '你记了什么？',
]

interface Hearing {
  /** Heard every time until it is set to null again; "" is speech that nobody could make out. */
  text: string | null
  /** How long the answer to streamed speech takes. */
  finalAfterMs: number
  count: number
}

export const hearingOf = keptFor<World, Hearing>(() => ({ text: null, finalAfterMs: 120, count: 0 }))

export function hear(world: World): string {
  const hearing = hearingOf(world)
  return hearing.text ?? SENTENCES[hearing.count++ % SENTENCES.length] ?? ''
}
