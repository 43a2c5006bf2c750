import { type Figure, timeOf } from './figure'

const LENGTH = 10_000

/** A text of 10,000 units: `piece` over and over, between `head` and `tail`. */
export const filled = (piece: string, head = '', tail = ''): string =>
  head + piece.repeat(Math.ceil(LENGTH / piece.length)).slice(0, LENGTH - head.length - tail.length) + tail

/** Texts on which a careless pattern starts anew at every character, or tries every way to share out a run. */
export const HOSTILE_TEXTS: Record<string, string> = {
  'digits': filled('1'),
  'decimals': filled('1.'),
  'Chinese numerals': filled('一二十'),
  'opening quote marks': filled('“「『‘《'),
  'straight quote marks': filled('"\''),
  'short quotations': filled('“删”'),
  'opening brackets': filled('（('),
  'blanks': filled(' ', '我', '我'),
  'blanks after a refusal': filled(' ', '别', '睡'),
  'blanks after an hour': filled(' ', '提醒我睡觉7点', '了'),
  'line ends': filled('\n', '我', '我'),
  'commas': filled('，', '记住', '我'),
  'short clauses': filled('我，'),
  'short sentences': filled('好。'),
  'half emoji': filled('\ud83d'),
  'emoji': filled('🐫', '', '\ud83d'),
  'no punctuation': filled('今天路上的人很多我们慢慢走回家'),
  'negations': filled('不要别没'),
  'fillers': filled('嗯'),
  'a laugh': filled('哈'),
  'thanks': filled('谢'),
  'clock times': filled('七点'),
  'corrected times': filled('7点不对', '提醒我睡觉'),
  'wake words': filled('明早七点叫我起床提醒我睡觉'),
  'note words': filled('提醒我记一下单子错了'),
  'basket words': filled('不要了换成清空篮子'),
  'body words': filled('我体重120斤吃了瘦到'),
  'age words': filled('我今年25岁说错了'),
  'danger words': filled('我不是想死他说断食'),
  'claims': filled('闹钟定好了打开微信'),
}

/** The time that `rule` takes on the text that is worst for it. `more` adds texts aimed at this one rule. */
export function slowestText(what: string, rule: (text: string) => unknown, more: Record<string, string> = {}): Figure {
  const [name, value] = Object.entries({ ...HOSTILE_TEXTS, ...more })
    .map(([name, text]) => [name, timeOf(() => rule(text))] as const)
    .reduce((slowest, next) => (next[1] > slowest[1] ? next : slowest))
  return { what: `${what}, 10,000 characters (${name})`, value, goal: 20, unit: 'ms' }
}
