import { clausesOf } from '../clauses'
import { BED_WORDS, CLOCK_TIME } from '../times/timeClauses'

// Reads which is to stop: the wake-up call, the bedtime reminder, or both.

export interface WakeOff {
  off: true
  /** The bedtime reminder is to stop. */
  bedOff?: boolean
  /** The wake-up call stays all the same. */
  wakeKeep?: boolean
}

const REFUSE = '(?:别|不要|不用|不必|不需要|用不着|甭|莫)\\s*[再老总]?'
const TO_BED = '(?:早点|上床|该|去)*(?:睡|躺下|上床|休息)'
// 别叫太大声 refuses no call.
const DONT_CALL = new RegExp(`${REFUSE}[叫喊](?=\\s*$|[了啦我俺醒起])(?![我俺]${TO_BED})|不叫了`)
const DONT_SEND_TO_BED = new RegExp(`${REFUSE}(?:提醒|[叫喊催撵])[我俺]?${TO_BED}|睡觉?${REFUSE}(?:提醒|催)`)

const ALARM = '(?:闹[钟铃]|睡[觉前]的?提醒)'
/** 闹钟关了, 闹钟不用了, 不用定闹钟 */
const TURN_OFF = new RegExp(
  `取消|[关停删撤]|${ALARM}[就都]?(?:不用|不要|不必|不需要)|(?:别|不用|不想?要|不必|不需要)[定设开]?个?${ALARM}`,
)
/** Without one of these, nothing is switched off. */
const OFF_SIGN = /取消|[关停删撤别甭莫不]|用不着/
const KEEP = /(?:[别莫甭]|不要|不用|不许|不能|不是)\s*(?:再|给我)?\s*(?:把.{0,8}?)?(?:取消|[关停删撤])/
const BOTH = /都|全部|所有/
/** The wake-up call is meant. 闹钟 alone does not say so, since people also speak of 睡觉的闹钟. */
const WAKING = /起|叫醒|叫[我俺]|闹钟[和跟与]|[和跟与]闹钟/
const WAKE_CONTEXT = /闹[钟铃]|起[床来]|早起|叫醒|[叫喊]我起|叫我[了啦]|叫了|明天|明早|早上|早晨/

const hasTime = (text: string) => text.search(CLOCK_TIME) >= 0

/** A new time for the same reminder: 改成十点. But 改成十点叫我 asks for another. */
const MOVED = /^(?!.*[叫起])[改换]/

interface Off {
  wake: boolean
  bed: boolean
}

/** `goesOn`: what the clauses before were about, for one that names nothing (睡觉提醒，取消吧). */
function switchedOff(clause: string, goesOn: Off): Off {
  if (KEEP.test(clause)) return { wake: false, bed: false }
  if (!TURN_OFF.test(clause)) return { wake: DONT_CALL.test(clause), bed: DONT_SEND_TO_BED.test(clause) }
  const [wake, bed] = [WAKING.test(clause), BED_WORDS.test(clause)]
  if (wake || bed) return { wake, bed }
  if (BOTH.test(clause)) return { wake: true, bed: true }
  return clause.includes('闹') ? { wake: true, bed: false } : goesOn
}

/**
 * `text` holds what is asked of the alarms, `said` also the reasons, such as 明天放假.
 * The times that count are left in `rest`: none when something just goes off, and those of the other clauses
 * when one time takes the place of another (七点的闹钟取消，八点叫我).
 */
export function readOff(text: string, said: string): { off: WakeOff | null; rest: string } {
  if (!OFF_SIGN.test(text)) return { off: null, rest: text }
  const total = { wake: false, bed: false }
  let goesOn = { wake: true, bed: false }
  let rest = ''
  for (const clause of clausesOf(text.replace(/(?=改[成到为]|换成)/g, '，'))) {
    const off = switchedOff(clause, goesOn)
    const [wake, bed] = [WAKE_CONTEXT.test(clause), BED_WORDS.test(clause)]
    if (wake || bed) goesOn = { wake: wake && !bed, bed }
    // 把闹钟关了，哎，闹钟别关 takes the first clause back.
    if (KEEP.test(clause)) total[goesOn.bed ? 'bed' : 'wake'] = false
    if (!off.wake && !off.bed) {
      rest += `${clause}，`
      continue
    }
    // 七点叫我，算了，别叫了 leaves open whether the old call stays.
    if (off.wake && !hasTime(clause) && hasTime(rest) && /[叫喊]/.test(rest)) return { off: null, rest: '' }
    total.wake ||= off.wake
    total.bed ||= off.bed
  }
  // 睡前提醒取消，改成十点 moves the reminder.
  if (total.bed && !total.wake && MOVED.test(rest) && hasTime(rest)) return { off: null, rest: `睡觉，${rest}` }
  if (total.bed) return { off: { off: true, bedOff: true, ...(!total.wake && { wakeKeep: true }) }, rest: '' }
  if (!total.wake || hasTime(rest) || !WAKE_CONTEXT.test(said)) return { off: null, rest }
  return { off: { off: true }, rest: '' }
}
