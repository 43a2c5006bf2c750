import { errorText } from '@/lib/errorText'
import { numberOf, textOf } from '@/lib/shape'
import type { PickedDocument } from '@/platform/contract'
import { type ImportEnd, importBusyEnd, importBusyEndSnap } from '@/services/writing/importBusy'
import type { OutboxEvent, OutboxSnapshot } from '@/services/writing/outbox/outbox'
import type { Desk } from './desk'
import type { Effects } from './effects'
import { isOccupied } from './rules'
import type { Saving } from './saving'

// A file that was written elsewhere joins the draft. It goes through the outbox, so it can wait for a network.

/** A PDF can be picked, so that the writer learns what to do with it. */
const OFFERED = [
  'text/plain',
  'text/markdown',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'application/pdf',
]
const MAX_BYTES = 3 * 1024 * 1024

function refusalOf({ name, size }: PickedDocument): string | null {
  if (/\.pdf$/i.test(name)) return 'PDF 暂不支持，先转成 Word 或文本再传。'
  if (!/\.(txt|md|docx)$/i.test(name)) return '只收 .txt .md .docx 文件。'
  return (size ?? 0) > MAX_BYTES ? '文件太大，最多 3MB。' : null
}

export function createFileImport(desk: Desk, saving: Saving, { outbox, documents, files }: Effects) {
  /** What was last said about a file that has to wait. */
  let waitingLine = ''

  function endIf({ end, info }: ImportEnd) {
    if (!end || desk.get().busy !== 'import') return
    waitingLine = info ?? ''
    desk.set(info ? { busy: '', info } : { busy: '' })
  }

  async function queue({ uri, name }: PickedDocument, same: () => boolean) {
    desk.set({ busy: 'import', hint: '', info: '' })
    await outbox.addImport({ ...(await saving.placeOn(desk.sheet())), uri, name })
    // While the outbox waits for a sign-in it tries nothing, and so has nothing to tell.
    if (same()) endIf(importBusyEndSnap(outbox.snapshot()))
  }

  return {
    async pickFile() {
      if (desk.get().busy) return
      const same = desk.mark()
      try {
        const file = await documents.pick(OFFERED)
        if (!file) return
        const refusal = refusalOf(file)
        if (same() && !refusal && !isOccupied(desk.get())) return await queue(file, same)
        if (same() && refusal) desk.set({ hint: refusal })
        await files.remove(file.uri).catch(() => {})
      } catch (error) {
        if (!same()) return
        endIf({ end: true })
        desk.set({ hint: `没传上（${errorText(error, '文件打不开')}）。` })
      }
    },

    /** `mine`: the event is about the open draft. */
    hear(snapshot: OutboxSnapshot, event: OutboxEvent | null, mine: boolean) {
      if (event) endIf(importBusyEnd({ kind: event.kind, mine, type: event.op?.type }))
      endIf(importBusyEndSnap(snapshot))
      if (!mine || event?.op?.type !== 'import' || (event.kind !== 'done' && event.kind !== 'dropped')) return
      if (desk.get().info === waitingLine) desk.set({ info: '' })
      if (event.kind !== 'done' || event.result.duplicate) return
      const chars = numberOf(event.result.appended_chars) ?? 0
      const filename = textOf(event.result.filename) || event.op.name
      desk.set({ info: `已导入 ${chars} 字，来自 ${filename}。可以接着说、接着改，好了再让豆卷整理。` })
    },
  }
}
