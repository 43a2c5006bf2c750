import { getActivityPref, setCall } from '@/companion/mascot/activity'
import { cleanCall } from '@/companion/mascot/mascotRules'
import { fieldsOf, listOf, parseJson, textOf } from '@/lib/shape'

// A rewrite may choose another form of address. The server keeps it with the companion, but every line is made with
// the one that lies on the phone.

/** `"call": "阿墨"`, or `call: 阿墨` for a record without a look. */
const CALL_LINE = /^"?call"?:\s*(.*)$/
const USUAL = ['default', '(无)']

/** The form of address before (-) or after (+) a change; "" is the usual one, null says nothing of it. */
function callIn(diff: unknown, side: '-' | '+'): string | null {
  for (const { op, line } of listOf(diff).map(fieldsOf)) {
    const value = op === side && CALL_LINE.exec(textOf(line))?.[1]
    if (!value) continue
    const quoted = parseJson(value)
    const call = quoted === undefined ? value : textOf(quoted)
    return USUAL.includes(call) ? '' : call
  }
  return null
}

export type CallChange = { before: string; now: string } | 'refused' | null

/** Takes over the form that a rewrite chose, if it chose one. One that the phone can't use changes nothing. */
export function takeCall(diff: unknown): CallChange {
  const wished = callIn(diff, '+')
  if (wished === null) return null
  if (wished && !cleanCall(wished)) return 'refused'
  const before = getActivityPref().call
  setCall(wished)
  return { before, now: getActivityPref().call }
}

/** Takes `takeCall` back. A form of address that the user has chosen since then stays. */
export function giveCallBack(change: CallChange): void {
  if (change && change !== 'refused' && getActivityPref().call === change.now) setCall(change.before)
}

/** After a roll-back, with the lines that it changed: if the form of address in use is gone, the phone follows. */
export function followCall(diff: unknown): void {
  const gone = callIn(diff, '-')
  if (gone && cleanCall(gone) === getActivityPref().call) takeCall(diff)
}
