import { CN_NUMERALS } from '../numerals'
import { everyOf } from '../patterns'
import { onlyTimesAskedFor } from '../times/timeClauses'

// Before a wake plan is read, what the speaker takes back or rules out is cut from the words,
// and a comma goes wherever a new thought begins.

export const BED_REMINDER = /(?:提醒|叫)[我俺]?\S{0,4}(?:睡|躺下|上床)/
const BED_REFUSAL = /(?:别|不要|不用|甭)\s*再?提醒[我俺]?\S{0,2}(?:睡|躺下|上床)/

const FIGURE = `[\\d${CN_NUMERALS}]`
const ANY_TIME = `(?<!${FIGURE})${FIGURE}+\\s*[点:：][\\d${CN_NUMERALS}半刻分钟]*`
const LET_GO = '(?:别|不要|不用|甭)再?[记按照留]着?(?:那个)?'
const TAKEN_FOR_WAKING = '(?:当成?|听成|理解成|弄成)(?:起床|叫醒)了?'

interface Rewrite {
  words: RegExp
  /** A comma, unless given. */
  to?: string
  /** The words say that no wake-up call is wanted. */
  noWake?: true
}

const ALWAYS: Rewrite[] = [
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
  { words: everyOf(`(?:别|不要|莫|不是)把(?:它|[这那][个条])${TAKEN_FOR_WAKING}`) },
  // 别记七点
  { words: everyOf(LET_GO + ANY_TIME) },
  // 刚才说的七点是口误
  {
    words: everyOf(`(?:刚才)?[说讲]?的?(?:早上|上午|下午|晚上)?${ANY_TIME}(?:是|那个是)?(?:口误|说错了|说岔了|听错了)`),
  },
  { words: /只管睡觉?|只[办排设定]睡觉?(?:的事|那件)?|只提醒[俺我]?去?睡觉?/g, noWake: true },
  { words: /只(?=提醒[俺我]?去?(?:躺下|上床))/g, to: '', noWake: true },
  { words: /(?<=[^，,。])(?<!取消|[关停删撤掉了把将的和跟与个])睡前(?:那[件个项条]|这项|的|提醒)/g, to: '，$&' },
  { words: /另外?一[个件]|另一条/g, to: '，$&' },
]

const WITH_A_BED_REMINDER: Rewrite[] = [
  {
    words:
      /也?(?:别|不要|不用|甭|莫|不)再?(?:[给帮替][我俺])?[办管排设定加动碰改]?(?:[叫喊]醒|叫起[床来]?)[我俺]?(?:的事|那件|这件|那项)?/g,
    noWake: true,
  },
  { words: /[仅只][办排设定管改]?睡前(?:那件|那项|提醒)?/g, to: '，睡前，', noWake: true },
  // Every way to own a slip becomes the one correction word.
  { words: /(?:刚才|前面|头一句)?[报说讲]错[了啦]?(?:重说|重新说|再说一遍)是?/g, to: '，改成' },
  { words: /(?:[说讲报]错|说岔|口误)[了啦]?(?:是|改[成到为]?)?/g, to: '，改成' },
  { words: everyOf(`(?<=[点分半刻]|${FIGURE})改(?=凌晨|半夜|夜里|深夜|晚上|今晚|${FIGURE}{1,3}点)`), to: '，改成' },
]

export function cleanWakeTalk(said: string): { text: string; noWake: boolean } {
  // With one blank for each run, patterns that allow blanks in two places can't run away.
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
