import type { RewriteResult } from '@/api/tuning'
import { isFields } from '@/lib/shape'
import type { CallChange } from './callChange'
import { sameLook, UI } from './lookRules'

export interface ClientVerifyResult {
  ok: boolean
  /** Each begins with ✓ or ✗. */
  lines: string[]
  /** What was stored, but changes nothing that the user sees yet. */
  waits?: string
}

/** The verdict on a rewrite that left the look alone. */
export const BEHAVIOUR_ONLY: ClientVerifyResult = {
  ok: true,
  lines: ['✓ 这次只改了行为（叫法/习惯/规则），界面不用动'],
}

/** Whether a look that was saved is sound and reads back the same. */
export function clientVerify(look: unknown, readBack: unknown): ClientVerifyResult {
  const { ok: valid, errors } = UI.validate(look)
  const kept = valid && Boolean(readBack) && sameLook(look, readBack)
  return {
    ok: kept,
    lines: [
      `${valid ? '✓' : '✗'} 手机端 schema 校验（同一份 uiSpec）${valid ? '' : `：${errors.join('；')}`}`,
      `${kept ? '✓' : '✗'} 写进本机渲染器并读回一致`,
    ],
  }
}

export const CALL_REFUSED = '新称呼手机上用不了，还照原来的叫你'

const homeOf = (look: unknown) => JSON.stringify(UI.normalize(look).home)

/** The first screen is not drawn from the look yet: a wish about it is stored, but must not be told as done. */
const changesHome = ({ ui, ui_changed, previous_ui, before_ui }: RewriteResult) =>
  Boolean(ui) && ui_changed !== false && homeOf(ui) !== homeOf(previous_ui ?? before_ui)

/** Adds to the verdict on a rewrite which of its changes have no effect on the phone. */
export function withWaiting(check: ClientVerifyResult, result: RewriteResult, call: CallChange): ClientVerifyResult {
  const waits = [...(changesHome(result) ? ['首页还没跟着变'] : []), ...(call === 'refused' ? [CALL_REFUSED] : [])]
  return waits.length ? { ...check, waits: waits.join('；') } : check
}

/** How far a verified rewrite has come. */
export const effectOf = (check: ClientVerifyResult | null | undefined, inEffect = '已生效到你这只豆卷'): string =>
  check?.waits ? `已存好，${check.waits}` : inEffect

export const UNDO_FAIL_TEXT46 = Object.freeze({
  no_target: '服务端说撤了，可我手里没有那一版界面的完整样子，核不了是不是真变回去了，先不算撤成；去「版本史」看一眼。',
  no_readback: '服务端说撤了，可我读不回现在是哪一版，先不算撤成；去「版本史」看一眼。',
  no_ui: '服务端说撤了，可读回来没有界面，先不算撤成；去「版本史」看一眼。',
  third: '读回来的样子和改之前那一版不一样，先不算撤成；去「版本史」看一眼，再撤一次。',
  still_new: '读回来还是被撤的那一版的样子，先不算撤成；等一下再撤一次。',
  local_not_saved: '服务端撤回了，可手机这边没存住，这只豆卷还没变回去；回首页看一眼，不对再撤一次。',
})
export type UndoFailure = keyof typeof UNDO_FAIL_TEXT46

export type UndoCheckResult = { ok: true; reason: 'ui' | 'behavior_only' } | { ok: false; reason: UndoFailure }

/** Whether an undo really brought back the look that it should. */
export function undoCheck46(undo: {
  /** The tuning state read back after the undo. */
  d: { ui?: unknown } | null | undefined
  /** The look that the undo should restore. */
  target?: unknown
  /** The look of the version undone. */
  undoneUi?: unknown
  /** Whether that version changed the look; null when nobody said. */
  uiChanged?: boolean | null
  /** Whether the look read back was stored on the phone. */
  saved?: boolean | 'skip'
  requireTarget?: boolean
}): UndoCheckResult {
  const { d, target, undoneUi, uiChanged = null, saved, requireTarget = false } = undo
  const failed = (reason: UndoFailure): UndoCheckResult => ({ ok: false, reason })
  if (!d) return failed('no_readback')

  const lookMatters = uiChanged ?? Boolean(undoneUi)
  if (lookMatters) {
    if (!d.ui) return failed('no_ui')
    if (isFields(target)) {
      if (!sameLook(d.ui, target)) return failed('third')
    } else if (undoneUi) {
      if (sameLook(d.ui, undoneUi)) return failed('still_new')
    } else if (requireTarget) return failed('no_target')
  }
  if (d.ui && saved !== true && saved !== 'skip') return failed('local_not_saved')
  return { ok: true, reason: lookMatters ? 'ui' : 'behavior_only' }
}
