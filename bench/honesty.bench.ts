/*
 * Times the check of a reply's claims together with the matching of its sentences to receipts.
 * Both run as one rule, so the goal covers their sum, and the slowest text decides the figure.
 */
import { bindSentences } from '@/companion/honesty/binding'
import { gateReply } from '@/companion/honesty/gate'
import type { ExecReceipt } from '@/companion/honesty/receipts'
import type { Figure } from './figure'
import { filled, slowestText } from './hostileTexts'

const RECEIPTS: ExecReceipt[] = [
  { tool: 'set_alarm', ok: true, receipt: { kind: 'wake', time: '07:00' } },
  { tool: 'remember_note', ok: true },
  { tool: 'log_meal', ok: true },
  { tool: 'navigate_to', ok: true },
]

/**
 * The last text repeats nothing: 1,250 claims of 8 units, numbered from 1000, make 10,000 as well,
 * so remembering an earlier claim doesn't help.
 */
const AIMED_AT_THE_GATE = {
  'reminders before a bedtime': filled('提醒你', '记下了', '睡'),
  'digits before 到': filled('1', '闹钟定好了去', '到'),
  'blanks after 你': filled(' ', '要不要你', '闹钟定好了'),
  'blanks after 吗': filled(' ', '微信打开了吗', '了'),
  'blanks after a connective': filled(' ', '闹钟定好了然后', '了'),
  'short claims': filled('撤了，'),
  'short topics': filled('饭。'),
  'short claims in one clause': filled('七点叫你然后饭记下了然后'),
  'all claims different': Array.from({ length: 1250 }, (_, index) => `${1000 + index}记下了。`).join(''),
}

/** The worst way for a text to come: as a held line, with a phone action expected. */
function gateAndBind(text: string) {
  // The binding works on what the gate lets through, so its share depends on the gate's result.
  const { done } = gateReply(text, { held: [text], types: ['navigate_to'] })
  bindSentences(done, RECEIPTS)
}

export const measure = (): Figure[] => [slowestText('honesty gate and binding', gateAndBind, AIMED_AT_THE_GATE)]
