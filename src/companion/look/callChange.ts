import type { TuningVersion } from '@/api/tuning'
import { type ActivityPref, getActivityPref, setCall } from '@/companion/mascot/activity'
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

function adoptCall(form: string) {
  const { call, ownCall } = getActivityPref()
  if (!form) setCall('')
  else if (cleanCall(form) !== call) setCall(form, ownCall ?? call)
}

export type CallChange = { before: ActivityPref; now: string } | 'refused' | null

/** Takes over the form that a rewrite chose, if it chose one. One that the phone can't use changes nothing. */
export function takeCall(diff: unknown): CallChange {
  const wished = callIn(diff, '+')
  if (wished === null) return null
  if (wished && !cleanCall(wished)) return 'refused'
  const before = getActivityPref()
  adoptCall(wished)
  return { before, now: getActivityPref().call }
}

/** Takes `takeCall` back. A form of address that the user has chosen since then stays. */
export function giveCallBack(change: CallChange): void {
  if (change && change !== 'refused' && getActivityPref().call === change.now) {
    setCall(change.before.call, change.before.ownCall)
  }
}

/**
 * After a roll-back, with all versions, newest first: the phone uses the form of address that the newest one holds. If
 * that holds none, the user's own one counts again.
 */
export function followCall(versions: TuningVersion[]): void {
  const held = versions.map(({ diff }) => callIn(diff, '+')).find((form) => form !== null)
  const gone = callIn(versions[0]?.diff, '-')
  const { call, ownCall } = getActivityPref()
  if (held && cleanCall(held)) adoptCall(held)
  // Where the chat has chosen the version's form for the user, nobody noted the one before it.
  else if (ownCall !== undefined || (gone && cleanCall(gone) === call)) setCall(ownCall ?? '')
}
