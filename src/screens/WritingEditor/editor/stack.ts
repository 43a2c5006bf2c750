import type { Sheet } from './desk'

// A reminder or 豆卷 can open an editor above another one, and on the same draft. Two that hold it would save
// over each other's words. So only the top one opens drafts, and takes them from those below, which load
// theirs again when they return.

export interface StackedEditor {
  sheet(): Sheet
  /** Resolves when all that was typed is in the outbox. */
  handOver(): Promise<void>
  /** There are words that lie nowhere but here. */
  mustKeep(): boolean
  giveUp(): void
}

const editors = new Set<StackedEditor>()
let top: StackedEditor | null = null

export const stack = {
  /** Gives whether another one was on top before. */
  enter(editor: StackedEditor): boolean {
    const returns = top !== editor
    top = editor
    editors.add(editor)
    return returns
  },

  /** The one below must not open the draft before the last words have reached the outbox. */
  leave(editor: StackedEditor) {
    if (top === editor) top = null
    void editor.handOver().then(() => top !== editor && editors.delete(editor))
  },

  isTop: (editor: StackedEditor) => top === editor,
  othersThan: (editor: StackedEditor) => [...editors].filter((other) => other !== editor),
}
