import type { WritingDraft } from '@/api/drafts'
import { errorText } from '@/lib/errorText'
import { textOf } from '@/lib/shape'
import { except, withAddition } from '@/services/writing/additions'
import type { ContentOp, OutboxEvent, OutboxOp, OutboxResult, SaveOp } from '@/services/writing/outbox/outbox'
import type { Desk } from './desk'
import { chapterOf, sameWords, shapeDraft } from './rules'
import type { Saving } from './saving'

// What the server made of the open draft's ops comes back into the fields, around whatever is being typed.
// The one rule: `base` moves on only to a copy that the fields hold all of. As long as it stays behind, the
// server puts back what a save lacks; once it has moved, what is missing counts as deleted by the writer.

const MOVED = '原来那篇收不了新字了。后写的都在，存成了这封新的信。'

export function createResults(desk: Desk, saving: Saving) {
  const isForFields = (op: ContentOp) => op.chapter_idx === null || op.chapter_idx === desk.get().chapter
  /** A book's `body` is that of the chapter which the server takes for the current one. */
  const bodyOf = (draft: WritingDraft) => (chapterOf(draft) === desk.get().chapter ? (draft.body ?? '') : null)
  /** The list that the draft was opened from may be newer than an answer that comes after it. */
  const isKnown = ({ rev }: WritingDraft) => rev !== undefined && rev <= desk.sheet().base.rev

  function moveBase(draft: WritingDraft) {
    const sheet = desk.sheet()
    sheet.base = { rev: draft.rev ?? sheet.base.rev, body: bodyOf(draft), known: [] }
  }

  /** Puts the server's text into the field, unless something typed would go. */
  function takeBody(draft: WritingDraft): boolean {
    const body = bodyOf(draft)
    if (body === null || !saving.isClean()) return false
    moveBase(draft)
    desk.set({ body })
    return true
  }

  function add(text: string) {
    const sheet = desk.sheet()
    sheet.base = { ...sheet.base, known: [...sheet.base.known, text] }
    saving.write({ body: withAddition(desk.get().body, text) })
  }

  function saved(op: SaveOp, draft: WritingDraft, duplicate = false) {
    const merged = draft.merged ?? []
    const { title, body } = desk.get()
    const { base } = desk.sheet()
    // This save was made on an earlier visit, and the copy that was opened did not have it yet.
    if (saving.isClean() && (op.body !== body || op.title !== title)) return saving.applyDraft(draft)
    const asSent = sameWords(op.body, bodyOf(draft) ?? '')
    if ((merged.length || (duplicate && !asSent)) && takeBody(draft)) return
    // The field's text builds on another copy than this save did: what the save had or lacked says nothing about it.
    if ((op.base_rev ?? 0) !== base.rev) return
    for (const text of except(merged, base.known)) if (!desk.get().body.includes(text)) add(text)
    if (bodyOf(draft) !== null && (asSent || merged.length)) moveBase(draft)
  }

  /** `text` is what a recording or a file has added at the end; a repeat adds nothing. */
  function appended(draft: WritingDraft, text: string) {
    if (takeBody(draft) || !text) return
    const [before, after] = [desk.sheet().base.body, bodyOf(draft)]
    add(text)
    if (before !== null && after !== null && sameWords(before + text, after)) moveBase(draft)
  }

  /**
   * Another device may have moved the chapters: the op's is then the one shown, under a new number. The server would
   * take the op's words for deleted if the next save from here lacked them.
   */
  function movedHere(draft: WritingDraft) {
    const [before, after] = [desk.sheet().base.body, bodyOf(draft)]
    if (takeBody(draft) || before === null || after === null) return
    const added = except(after.split('\n'), before.split('\n'))
    for (const text of added) if (!desk.get().body.includes(text)) add(text)
  }

  function addedBy(op: OutboxOp, { asr, appended_chars, duplicate }: OutboxResult, draft: WritingDraft): string {
    if (duplicate) return ''
    if (op.type === 'audio') return textOf(asr)
    return appended_chars && appended_chars > 0 ? (bodyOf(draft) ?? '').slice(-appended_chars) : ''
  }

  function done(op: OutboxOp, result: OutboxResult) {
    const draft = shapeDraft(result.draft)
    if (!draft || op.type === 'delete' || (op.type !== 'create' && isKnown(draft))) return
    desk.set({ draft })
    if (op.type === 'create') {
      desk.sheet().draftKey = draft.id
      // Behind a lost answer, another device may have written on in the new draft.
      if (sameWords(op.body, bodyOf(draft) ?? '')) moveBase(draft)
      else takeBody(draft)
    } else if (isForFields(op)) {
      if (op.type === 'save') saved(op, draft, result.duplicate)
      else appended(draft, addedBy(op, result, draft))
    } else if (op.type === 'save') movedHere(draft)
    saving.remember()
  }

  function dropped(op: OutboxOp, error: unknown) {
    const hint = `有一段没存上（${errorText(error, '服务器不收')}）。`
    desk.set({ hint })
    const sheet = desk.sheet()
    const heldFields = op.type === 'create' || (op.type === 'save' && isForFields(op))
    if (!heldFields || !saving.isClean() || sameWords(op.body, sheet.base.body ?? '')) return
    // These words are now nowhere but in the field: no answer may replace them, and the next save tries again.
    sheet.dirty = true
    sheet.refusal = hint
  }

  function moved(op: ContentOp, draftKey: string) {
    if (!isForFields(op)) return
    saving.moveOn(draftKey)
    desk.set({ info: MOVED })
  }

  /** Hears the events of the open draft. */
  return (event: OutboxEvent) => {
    if (event.kind === 'done') done(event.op, event.result)
    if (event.kind === 'moved') moved(event.op, event.draftKey)
    if (event.kind === 'dropped') dropped(event.op, event.error)
  }
}
