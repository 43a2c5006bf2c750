import { wasRefused } from '@/api/request'
import type { RewriteResult, TuningState } from '@/api/tuning'
import { BEHAVIOUR_ONLY, type ClientVerifyResult, clientVerify } from '@/companion/look/checks'
import { sameLook } from '@/companion/look/lookRules'
import { intentMet } from '@/companion/look/wish'
import { labelOf } from '@/companion/persona/records'
import type { Tuner } from '@/companion/persona/tuner'
import { errorText } from '@/lib/errorText'

// What became of a rewrite, as far as the phone can establish it.

export interface Outcome extends RewriteResult {
  /** Nobody can tell whether the change took. */
  unknown?: boolean
  /** The reply was lost, and the record showed the change. */
  recovered?: boolean
  /** The look on the phone was not the one that the server started from. */
  local_before_stale?: boolean
}

export const lockedOutcome = (name: string, said: string): Outcome => ({
  v15: true,
  ok: false,
  reply: `这个我改不了——${name}是锁着的，谁说都改不了，所以这次整段都没改。`,
  steps: [
    { name: '手机端安全校验', ok: false, ms: 0, note: name, lines: [`✗ 🔒 ${name}  这块是锁着的（没发给服务端）`] },
  ],
  refused: [{ text: said, reason: `${name}是锁着的`, locked: true }],
})

export interface LostRequest {
  error: unknown
  text: string
  /** Label and version that the user started from. */
  from: string
  start: number | undefined
  /** The record, read afterwards. */
  record: TuningState | null
  ms: number
}

/** Settles a failed request by the record. A higher version alone proves nothing: it may be another change's. */
export function recoveredOutcome({ error, text, from, start, record, ms }: LostRequest): Outcome {
  const message = errorText(error)
  const label = record ? labelOf(record) : from
  const sent = (note: string) => ({ name: '发给服务端', ok: false, ms, note })
  const looked = (note: string) => ({ name: '回服务端查这一版', ok: true, ms, note })
  const failed = { v15: true, ok: false }

  const kept = `这次没改上（还是 ${label}）`
  const unchanged = {
    ...failed,
    reply: wasRefused(error) ? `${message}。${kept}。` : `网络断了一下；我查过了，${kept}，再说一次就行。`,
    steps: record ? [sent(message), looked('版本没变')] : [sent(message)],
  }
  if (wasRefused(error)) return unchanged
  if (!record) {
    const reply = '网络断了，没收到回执，也查不到——还没确认改没改成，等网好了去「版本史」看一眼。'
    return { ...failed, unknown: true, reply, steps: [sent(message)] }
  }
  const { version, ui, card } = record
  if (start === undefined || version === undefined || version <= start) return unchanged

  const lost = sent(`回执丢了：${message}`)
  const rise = `v1.${start} → ${label}`
  const met = ui ? intentMet(text, ui) : true
  if (!met) {
    const missing = met === false ? '（这次要的那样还不在）' : ''
    return {
      ...failed,
      unknown: true,
      reply: `网络断了一下，回执丢了。现在是 ${label}，可我核不上里面有这次要的改动${missing}，先不算改好；去「版本史」看一眼，不对就再说一次。`,
      steps: [lost, looked(`${rise}，这次的改动没核上`)],
    }
  }
  return {
    v15: true,
    ok: true,
    recovered: true,
    reply: `网络断了一下，回执丢了；我查过了，其实改上了（现在是 ${label}）。`,
    steps: [lost, looked(rise)],
    from_label: `v1.${start}`,
    to_label: label,
    version,
    previous_version: start,
    ui,
    ui_changed: Boolean(ui),
    card,
  }
}

/** Notes the look that an undo must bring back: the server's word for it, else what the phone held. */
export function withLookBefore(outcome: Outcome, held: unknown): Outcome {
  const { ok, previous_ui, before_ui } = outcome
  if (!ok) return outcome
  if (!previous_ui) return { ...outcome, before_ui: before_ui || held }
  return { ...outcome, before_ui: previous_ui, local_before_stale: Boolean(held) && !sameLook(held, previous_ui) }
}

/** Stores the new look and reads it back; null when nothing was changed. */
export async function saveAndVerify(tuner: Tuner, { ok, ui, version }: Outcome): Promise<ClientVerifyResult | null> {
  if (!ok) return null
  if (!ui) return BEHAVIOUR_ONLY
  const stored = await tuner.storeLook(ui, version)
  const check = clientVerify(ui, await tuner.storedLook())
  if (stored || !check.ok) return check
  return { ok: false, lines: [...check.lines.slice(0, 1), '✗ 手机这边没存住（写进本机失败）'] }
}

export const notOnPhone = (outcome: Outcome): Outcome => ({
  ...outcome,
  reply: `服务端改好了（${outcome.to_label ?? ''}），可手机这边没存住，这只豆卷现在还不是新样子；回首页看一眼，不对就再说一次。`,
})
