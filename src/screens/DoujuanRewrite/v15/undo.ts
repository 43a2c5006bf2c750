import type { TuningState } from '@/api/tuning'
import type { UndoStatus } from '@/companion/look/cocreate'
import { sameLook } from '@/companion/look/lookRules'
import { labelOf } from '@/companion/persona/records'
import type { UndoRecord } from '@/companion/persona/shareCard'
import { adoptLook, type Tuner } from '@/companion/persona/tuner'
import { errorText } from '@/lib/errorText'
import type { Outcome } from './results'

// Not the chat's `undoCheck46`, on purpose: this undo always wants the old look to compare with, stores
// nothing before it has compared, and names the versions in what it says.

export interface Undone {
  undo: UndoStatus
  undone: UndoRecord | null
}

const failed = (text: string): Undone => ({ undo: { state: 'fail', text }, undone: null })

/** Why the record's look is not the one from before the rewrite; null when it is, or when the look wasn't changed. */
async function lookProblem(tuner: Tuner, rewrite: Outcome, record: TuningState, old: string): Promise<string | null> {
  if (!(rewrite.ui_changed ?? rewrite.ui)) return null
  const now = labelOf(record)
  if (!rewrite.before_ui) {
    return `服务端说撤了（现在 ${now}），可我手里没有 ${old} 原来的样子可比，先不算撤成。去「版本史」看一眼。`
  }
  if (!sameLook(record.ui, rewrite.before_ui)) {
    return `读回来的样子（${now}）和 ${old} 原来的不一样，先不算撤成；去「版本史」看一眼，再撤一次。`
  }
  const undoneLook = rewrite.ui || (await tuner.storedLook())
  return undoneLook && sameLook(record.ui, undoneLook)
    ? `读回来还是被撤的那一版的样子，先不算撤成（现在显示 ${now}）。等一下再撤一次，或去「版本史」看。`
    : null
}

async function takeBack(tuner: Tuner, rewrite: Outcome, version: number): Promise<Undone> {
  const { to_label = '' } = rewrite
  const old = labelOf({ version })
  const reply = await tuner.rollBack(version)
  if (!reply.ok) return failed(`没撤成：${reply.reply || '服务端没确认'}（豆卷还是 ${to_label}）`)

  const record = await tuner.read()
  if (!record || ((rewrite.ui || rewrite.ui_changed) && !record.ui)) {
    return failed(`服务端说撤了，可我读不回现在是哪一版，先不算撤成（豆卷可能还是 ${to_label}）。去「版本史」看一眼。`)
  }
  const problem = await lookProblem(tuner, rewrite, record, old)
  if (problem) return failed(problem)
  if (record.ui && !(await adoptLook(tuner, record))) {
    return failed(
      `服务端撤回了（${labelOf(record)}），可手机这边没存住，这只豆卷还没变回去；回首页看一眼，不对再撤一次。`,
    )
  }

  const label = labelOf({ label: record.label, version: reply.version })
  return {
    undo: { state: 'ok', text: `已撤回：现在是 ${label}（内容和 ${old} 一样）` },
    undone: { undone: true, label },
  }
}

/** Rolls a rewrite back to `version`. It counts as undone when the server's record and the phone both show it. */
export const undoRewrite = (tuner: Tuner, rewrite: Outcome, version: number): Promise<Undone> =>
  takeBack(tuner, rewrite, version).catch((error) =>
    failed(`没撤成：${errorText(error)}。去「版本史」看看现在是哪一版。`),
  )
