import { type Besides, besides } from '@/companion/language/besides'
import { hasBodyNumbers } from '@/companion/language/bodyNumbers/bodyNumbers'
import { clausesOf } from '@/companion/language/clauses'
import { withoutPunctuation } from '@/companion/language/orderTalk'
import { anyOf } from '@/companion/language/patterns'
import {
  DND_REQUEST,
  isDndRequest,
  isQuietRequest,
  isResumeRequest,
  QUIET_REQUEST,
  RESUME_REQUEST,
} from '@/companion/mascot/mascotRules'
import { END_PHRASE, QUIET_SESSION_RE, quietSessionIntent, quietSessionOn } from './quietSession'

// How 豆卷 is to behave. The phone sees to that at once, whatever else is asked for: someone may be asleep beside it.

/** 安静点 also counts at the head of a clause of a long text. That a shop was 太吵了 is told there, too. */
const BEGINS_QUIET = new RegExp(`^(?:豆卷|你|请|先|现在|嘘)*(?![太好])(?:${QUIET_REQUEST.source})`)
const wishesQuiet = (text: string) =>
  isQuietRequest(text) || clausesOf(text).some((clause) => BEGINS_QUIET.test(clause.trim()))

const MANNERS = {
  silent: { words: QUIET_SESSION_RE, isWished: (text: string) => quietSessionIntent(text) === 'start' },
  aloud: { words: END_PHRASE, isWished: (text: string) => quietSessionOn() && quietSessionIntent(text) === 'end' },
  away: { words: DND_REQUEST, isWished: isDndRequest },
  back: { words: RESUME_REQUEST, isWished: isResumeRequest },
  quiet: { words: QUIET_REQUEST, isWished: wishesQuiet },
}

export type Manner = keyof typeof MANNERS

/** Besides errands and orders that are understood: others, questions, and what 豆卷 is to do. */
const ASKS = anyOf(
  '吗$|多少|几[点度号]|怎么样|(?<!不)[想要][吃喝]|饿',
  '^(?!.*(?:别|不[用要必动])).*(?:闹钟|提醒|[点半刻]要?[叫喊]我)',
  '^(?:[再先那就]|请|麻烦你?)*(?:[帮给替]我|[把将]|打开|取消|[放讲念唱查搜写跳教删关]|看看|导航|打电话)',
)

/** What else is asked for beside such a wish, and any weight that is told. null: the text holds none. */
export function besidesManner(manner: Manner, said: string): Besides | null {
  const { words, isWished } = MANNERS[manner]
  if (!isWished(said)) return null
  // Speech may pause inside the words: 让我 安静
  const joined = withoutPunctuation(said)
  const text = !words.test(said) && words.test(joined) ? joined : said
  const beside = besides(text, words, ASKS)
  if (!beside || hasBodyNumbers(beside.asked)) return beside
  // 我回来了，刚称了129斤
  const told = clausesOf(text.replace(words, '，')).filter(hasBodyNumbers)
  return { ...beside, asked: [...told, beside.asked].filter(Boolean).join('，') }
}

/** 安静点，来两份手把肉 */
export const hasManner = (text: string): boolean => Object.values(MANNERS).some(({ isWished }) => isWished(text))
