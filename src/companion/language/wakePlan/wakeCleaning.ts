import { CN_NUMERALS } from '../numerals'
import { everyOf } from '../patterns'
import { onlyTimesAskedFor } from '../times/timeClauses'

// Before a wake plan is read, what the speaker takes back or rules out is cut from the words,
// and a comma goes wherever a new thought begins.

export const BED_REMINDER = /(?:提醒|叫)[我俺]?\S{0,4}(?:睡|躺下|上床)/
const BED_REFUSAL = /(?:别|不要|不用|甭)\s*再?提醒[我俺]?\S{0,2}(?:睡|躺下|上床)/

const FIGURE = `[\\d${CN_NUMERALS}]`
const ANY_TIME = `(?<!${FIGURE})${FIGURE}+\\s*[点:：][\\d${CN_NUMERALS}半刻分钟]*`
/** The time that follows is no longer wanted: 别记七点, 不要再按刚才的七点. */
const LET_GO = '(?:别|不要|不用|甭)再?[记按照留]着?(?:那个)?'
/** The bedtime was taken for a wake-up call: 听成起床, 当成叫醒了. */
const TAKEN_FOR_WAKING = '(?:当成?|听成|理解成|弄成)(?:起床|叫醒)了?'

interface Rewrite {
  words: RegExp
  /** A comma, unless given. */
  to?: string
  /** The words say that no wake-up call is wanted. */
  noWake?: true
}

const ALWAYS: Rewrite[] = [
  // 别设起床闹钟, 别把睡觉当成起床, 我没让你叫醒我
  {
    words: everyOf(
      '(?:别|不要|不用|莫)\\s*(?:误|再|给[我俺]|另外)?\\s*[排设定开加]个?\\s*起床(?:闹钟)?',
      '这一?句只管睡',
      `(?:别|不要|不是|莫)把睡觉${TAKEN_FOR_WAKING}`,
      '[俺我]?没有?让你(?:[叫喊]醒|叫[我俺]起[床来]?)[俺我]?',
    ),
    noWake: true,
  },
  // 别按刚才的七点
  { words: everyOf(`${LET_GO}(?:旧|原来|刚才|之前)的?[\\d${CN_NUMERALS}:：点半刻分钟]+`) },
  // 起床那件事不用你管
  {
    words:
      /(?:起床|叫醒|叫[俺我]起)(?:[那这][件个项条]|[的那]事)?事?\s*(?:没让你|不用|别|不要|不必|甭|用不着)你?[办管设排弄定动碰改加]/g,
    noWake: true,
  },
  // 别把那个听成起床
  { words: everyOf(`(?:别|不要|莫|不是)把(?:它|[这那][个条])${TAKEN_FOR_WAKING}`) },
  // 别记七点
  { words: everyOf(LET_GO + ANY_TIME) },
  // 刚才说的七点是口误
  {
    words: everyOf(`(?:刚才)?[说讲]?的?(?:早上|上午|下午|晚上)?${ANY_TIME}(?:是|那个是)?(?:口误|说错了|说岔了|听错了)`),
  },
  // 只管睡觉, 只提醒我睡觉
  { words: /只管睡觉?|只[办排设定]睡觉?(?:的事|那件)?|只提醒[俺我]?去?睡觉?/g, noWake: true },
  // 只提醒我躺下: only the 只 goes, since the words behind it ask for the reminder.
  { words: /只(?=提醒[俺我]?去?(?:躺下|上床))/g, to: '', noWake: true },
  // 七点叫我睡前提醒十一点: a comma goes before 睡前.
  { words: /(?<=[^，,。])(?<!取消|[关停删撤掉了把将的和跟与个])睡前(?:那[件个项条]|这项|的|提醒)/g, to: '，$&' },
  // 七点叫我另一个十一点睡觉
  { words: /另外?一[个件]|另一条/g, to: '，$&' },
]

const WITH_A_BED_REMINDER: Rewrite[] = [
  // 不用叫醒我, 也别管叫起床的事
  {
    words:
      /也?(?:别|不要|不用|甭|莫|不)再?(?:[给帮替][我俺])?[办管排设定加动碰改]?(?:[叫喊]醒|叫起[床来]?)[我俺]?(?:的事|那件|这件|那项)?/g,
    noWake: true,
  },
  // 只设睡前提醒
  { words: /[仅只][办排设定管改]?睡前(?:那件|那项|提醒)?/g, to: '，睡前，', noWake: true },
  // Words that admit a slip (说错了, 口误) become 改成, the one correction word that is read later.
  { words: /(?:刚才|前面|头一句)?[报说讲]错[了啦]?(?:重说|重新说|再说一遍)是?/g, to: '，改成' },
  { words: /(?:[说讲报]错|说岔|口误)[了啦]?(?:是|改[成到为]?)?/g, to: '，改成' },
  // 十点改晚上十一点
  { words: everyOf(`(?<=[点分半刻]|${FIGURE})改(?=凌晨|半夜|夜里|深夜|晚上|今晚|${FIGURE}{1,3}点)`), to: '，改成' },
]

export function cleanWakeTalk(said: string): { text: string; noWake: boolean } {
  // Each run of blanks becomes one: patterns that allow blanks in two places are very slow on a long run.
  let text = onlyTimesAskedFor(said.replace(/\s+/g, ' '))
  let noWake = false
  function apply(rewrite: Rewrite) {
    const next = text.replace(rewrite.words, rewrite.to ?? '，')
    if (rewrite.noWake && next !== text) noWake = true
    text = next
  }

  ALWAYS.forEach(apply)
  if (BED_REMINDER.test(text) && !BED_REFUSAL.test(text)) WITH_A_BED_REMINDER.forEach(apply)
  return { text, noWake }
}
